/*
 * Passes rows of the corrected mosaic on pixel by pixel, as luma with neutral chroma through
 * `line` or as three equal colours through `colours`.
 */
#pragma once

#include <cstdint>
#include <cstring>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "bayer/studio.h"
#include "lanes/lanes.h"
#include "rows/row_ring.h"

/// Quality 13 shows the corrected mosaic itself, without colour.
namespace ppl {

/// A stage: the mosaic as lines.
template <class P>
class GreyLines {
 public:
  using Path = P;

  explicit GreyLines(Mosaic<P>& mosaic)
      : frame(mosaic.frame),
        mosaic_(mosaic),
        luma_(frame.workspace, frame.width),
        no_colour_(frame.workspace.take_row(frame.width)) {
    // 128 stands for zero chroma; one fill serves every line, since nothing here writes to the row
    // again.
    std::memset(no_colour_, 128, frame.width);
  }

  StudioLine line(int y) {
    const auto& [luma] = luma_.get(y, [&](const auto& to) {
      const uint8_t* const samples = mosaic_.row(y);
      for (int x = 0; x < frame.width; x += P::block) {
        // Samples are shifted, not scaled: 0 becomes 16, 100 becomes 116, and all from 219 up
        // become 235.
        add_saturated(min(Bytes<P>::load(samples + x), Bytes<P>::all(219)), Bytes<P>::all(16)).store(to[0] + x);
      }
    });
    return {luma, no_colour_};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
  RowRing<1> luma_;
  uint8_t* no_colour_;
};

/// A stage: the mosaic as finished red, green and blue.
template <class P>
class GreyColours {
 public:
  using Path = P;

  explicit GreyColours(Mosaic<P>& mosaic) : frame(mosaic.frame), mosaic_(mosaic) {}

  Colours colours(int y) {
    // The three colours share the mosaic's own row without a copy, so they last only as long as it
    // does.
    const uint8_t* const grey = mosaic_.row(y);
    return {grey, grey, grey};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
};

}  // namespace ppl
