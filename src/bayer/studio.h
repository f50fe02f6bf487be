#pragma once

#include <cstdint>
#include <utility>

#include "bayer/frame.h"
#include "bayer/matrix.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// Studio-range YCbCr, the colours of I420, UYVY and YUYV.
namespace ppl {

/// A row of a picture as luma and chroma: a byte of luma for each pixel, and U and V in turn, one pair for two pixels.
/// Chroma 128 is no colour.
struct StudioLine {
  const uint8_t* luma;
  const uint8_t* chroma;
};

/// The bytes that U and V may have.
struct ChromaRange {
  int least;
  int most;

  template <class P>
  PPL_INLINE Bytes<P> limit(Bytes<P> chroma) const {
    return min(max(chroma, Bytes<P>::all(least)), Bytes<P>::all(most));
  }
};
inline constexpr ChromaRange studio_chroma{16, 240};
inline constexpr ChromaRange unlimited_chroma{0, 255};

enum class ChromaUse {
  picture,   ///< only the rows that the picture shows, within the studio range
  smoothing  ///< every row, and limited later
};

template <class MatrixRow>
class StudioMatrix {
 public:
  using P = typename MatrixRow::Path;

  StudioMatrix(const ppl_context& context, ChromaRange range)
      : y_(context.yuv_matrix[0], context.matrix_offset),
        u_(context.yuv_matrix[1], chroma_constant),
        v_(context.yuv_matrix[2], chroma_constant),
        range_(range) {}

  /// Before its limits and its black level, which `finished_luma` adds to a block.
  PPL_INLINE Words<P> luma(const Pixels<P>& pixels) const { return y_(pixels); }
  /// From 16 to 235.
  static PPL_INLINE Bytes<P> finished_luma(Words<P> even, Words<P> odd) {
    return add_saturated(min(join_limited(even, odd), Bytes<P>::all(219)), Bytes<P>::all(16));
  }
  /// U and V in turn.
  PPL_INLINE Bytes<P> chroma(const Pixels<P>& pixels) const {
    return range_.limit(join_limited(add_saturated(u_(pixels), no_colour), add_saturated(v_(pixels), no_colour)));
  }

 private:
  const Words<P> no_colour = Words<P>::all(128);

  MatrixRow y_, u_, v_;
  ChromaRange range_;
};

inline bool studio_fits_narrow_rows(const ppl_context& context) {
  return fits_narrow_rows(context.yuv_matrix, {context.matrix_offset, chroma_constant, chroma_constant});
}

/// U and V are those of the even columns, never a mean. Without a place for them they are left out.
template <class MatrixRow, class PixelRow>
void studio_row(Frame<typename MatrixRow::Path>& frame, PixelRow pixels, ChromaRange range, uint8_t* luma,
                uint8_t* chroma) {
  const StudioMatrix<MatrixRow> studio(frame.context, range);
  frame.samples.for_each_block([=](ptrdiff_t x) PPL_ALWAYS_INLINE {
    const auto [even_columns, odd_columns] = pixels.block(x);
    studio.finished_luma(studio.luma(even_columns), studio.luma(odd_columns)).store(luma + x);
    if (chroma) studio.chroma(even_columns).store(chroma + x);
  });
}

/// A stage: lines from a stage with the sensor's colours.
template <class Source>
class Studio {
 public:
  using Path = typename Source::Path;
  using P = Path;
  static constexpr bool keeps_neighbours = true;

  explicit Studio(Source source, ChromaUse use = ChromaUse::picture)
      : frame(source.frame), source_(source), use_(use), lines_(frame.workspace, frame.width) {
    make_row_ =
        studio_fits_narrow_rows(frame.context) ? studio_row<NarrowRow<P>, PixelRow> : studio_row<WideRow<P>, PixelRow>;
  }

  StudioLine line(int y) {
    const auto& [luma, chroma] = lines_.get(y, [&](const auto& row) {
      const bool for_picture = use_ == ChromaUse::picture;
      const bool has_chroma = !for_picture || frame.chroma_rows.has(y);
      const ChromaRange range = for_picture ? studio_chroma : unlimited_chroma;
      make_row_(frame, source_.pixels(y), range, row[0], has_chroma ? row[1] : nullptr);
      reflect_margins(row[0], frame.width);
    });
    return {luma, chroma};
  }

  Frame<P>& frame;

 private:
  using PixelRow = decltype(std::declval<Source>().pixels(0));

  Source source_;
  ChromaUse use_;
  decltype(&studio_row<WideRow<P>, PixelRow>) make_row_;
  RowRing<3, 2> lines_;  ///< a line and its neighbours
};

}  // namespace ppl
