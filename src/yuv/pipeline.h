#pragma once

#include <cstdint>
#include <cstring>
#include <utility>

#include "context/context.h"
#include "rows/workspace.h"
#include "yuv/convert.h"
#include "yuv/line.h"
#include "yuv/picture.h"
#include "yuv/scale.h"
#include "yuv/source.h"
#include "yuv/unpack.h"
#include "yuv/weave.h"

/// The way of a frame: its lines are unpacked, woven, scaled and written, each while it is still in the cache.
namespace ppl::yuv {

/// 2:1 shows the even lines and 4:1 every second one of them, so there is nothing to weave.
template <class P, class Write>
void write_smaller(const Source& source, int decimation, Workspace& workspace, Write write) {
  const Line line = take_line(workspace, source.pixels);
  const Line smaller = take_line(workspace, source.pixels);
  const int step = decimation == 1 ? 1 : 2;
  for (int i = 0; i + step <= source.field_lines; i += step) {
    unpack<P>(source.input, source.even + i * source.line_distance, line);
    write(decimation == 1 ? halve<P>(line, smaller) : halve<P>(keep_half<P>(line, smaller), line));
  }
}

/// 1:2 puts a new line between any two, and the first one has a copy above it.
template <class P, class Write>
void write_larger(const Source& source, int threshold, Workspace& workspace, Write write) {
  Line above = take_line(workspace, 2 * source.pixels);
  Line below = take_line(workspace, 2 * source.pixels);
  const Line middle = take_line(workspace, 2 * source.pixels);
  bool first = true;
  weave<P>(source, threshold, workspace, [&](const Line& line) {
    below = widen<P>(line, below);
    write(first ? below : between<P>(above, below, middle));
    write(below);
    std::swap(above, below);
    first = false;
  });
}

struct BlackLines {
  int above;
  int below;
};

/// Pictures of interlaced frames stand between black lines, if the frame has room for all of them.
template <class P>
BlackLines black_lines(const ppl_context& context, const Source& source) {
  const BlackLines wanted = {context.decimation_top_black_lines, context.decimation_bottom_black_lines};
  if (!source.interlaced || context.decimation < 0 || wanted.above < 0 || wanted.below < 0) return {0, 0};
  const int picture = 2 * source.field_lines >> context.decimation;
  return int64_t{wanted.above} + picture + wanted.below <= context.out_height ? wanted : BlackLines{0, 0};
}

template <class P, class Picture>
void write_picture(const ppl_context& context, const Source& source, Workspace& workspace, Picture picture) {
  int row = 0;
  const auto write = [&](const Line& line) { picture.write(row++, line); };

  Line black = take_line(workspace, context.out_width);
  black.pixels = context.out_width / 2 * 2;
  std::memset(black.luma, 16, black.pixels);
  std::memset(black.chroma, 128, black.pixels);
  const BlackLines frame = black_lines<P>(context, source);

  for (int i = 0; i < frame.above; ++i) write(black);
  if (context.decimation > 0) {
    write_smaller<P>(source, context.decimation, workspace, write);
  } else if (context.decimation == 0) {
    weave<P>(source, context.intl_3T_threshold, workspace, write);
  } else {
    write_larger<P>(source, context.intl_3T_threshold, workspace, write);
  }
  for (int i = 0; i < frame.below; ++i) write(black);
}

template <class P>
void convert(ppl_context& context, const Source& source, Output output, uint8_t* destination) {
  Workspace workspace(context);
  switch (output) {
    case Output::yuyv:
    case Output::uyvy:
      write_picture<P>(context, source, workspace, PackedPicture<P>(context, output, destination));
      break;
    case Output::i420: {
      const bool h_mirror = context.h_mirror && !source.interlaced;
      const bool v_mirror = context.v_mirror && !source.interlaced;
      write_picture<P>(context, source, workspace, I420Picture<P>(context, h_mirror, v_mirror, workspace, destination));
      break;
    }
    case Output::rgb24:
      write_picture<P>(context, source, workspace, Rgb24Picture<P>(context, workspace, destination));
      break;
  }
  P::finish();
}

}  // namespace ppl::yuv
