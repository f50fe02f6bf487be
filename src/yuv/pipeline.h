#pragma once

#include <cstdint>
#include <cstring>

#include "context/context.h"
#include "rows/workspace.h"
#include "yuv/convert.h"
#include "yuv/line.h"
#include "yuv/picture.h"
#include "yuv/scale.h"
#include "yuv/source.h"

/// The way of a frame: each line of the picture is unpacked, woven, scaled and written before the next one, so that all
/// of it stays in the cache.
namespace ppl::yuv {

/// Lines above, in and below the picture.
struct Layout {
  int black_above;
  int picture;
  int black_below;
};

/// Pictures of interlaced frames that are not enlarged stand between black lines, if the frame has room for all of
/// them.
inline Layout layout(const ppl_context& context, const Source& source) {
  const int picture = scaled(2 * source.field_lines, context.decimation);
  const int64_t above = context.decimation_top_black_lines;
  const int64_t below = context.decimation_bottom_black_lines;
  const bool has_room = above >= 0 && below >= 0 && above + picture + below <= context.out_height;
  if (!source.interlaced || context.decimation < 0 || !has_room) return {0, picture, 0};
  return {context.decimation_top_black_lines, picture, context.decimation_bottom_black_lines};
}

inline Line take_black_line(Workspace& workspace, int pixels) {
  const Line line = take_line(workspace, pixels);
  std::memset(line.luma, 16, pixels);
  std::memset(line.chroma, 128, pixels);
  return line;
}

template <class P, class Picture>
void draw(const ppl_context& context, const Source& source, Workspace& workspace, Picture picture) {
  ScaledLines<P> lines(source, context.intl_3T_threshold, context.decimation, workspace);
  const Line black = take_black_line(workspace, context.out_width / 2 * 2);
  const Layout rows = layout(context, source);
  int row = 0;
  for (int i = 0; i < rows.black_above; ++i) picture.write(row++, black);
  for (int i = 0; i < rows.picture; ++i) picture.write(row++, lines.line(i));
  for (int i = 0; i < rows.black_below; ++i) picture.write(row++, black);
}

template <class P>
void convert(ppl_context& context, const Source& source, Output output, uint8_t* destination) {
  Workspace workspace = Workspace::for_path<P>(context);
  switch (output) {
    case Output::yuyv:
    case Output::uyvy: draw<P>(context, source, workspace, PackedPicture<P>(context, output, destination)); break;
    case Output::i420:
      draw<P>(context, source, workspace, I420Picture<P>(context, !source.interlaced, workspace, destination));
      break;
    case Output::rgb24: draw<P>(context, source, workspace, Rgb24Picture<P>(context, destination)); break;
  }
  P::finish();
}

}  // namespace ppl::yuv
