#pragma once

#include "bayer/averages.h"
#include "bayer/cells.h"
#include "bayer/edge_steps.h"
#include "bayer/flat_cells.h"
#include "bayer/grey.h"
#include "bayer/interpolation.h"
#include "bayer/mosaic.h"
#include "bayer/picture.h"
#include "bayer/rgb.h"
#include "bayer/sharpen.h"
#include "bayer/studio.h"
#include "output/format.h"

/// Every quality as the list of its stages, from the mosaic on. `draw` takes the last stage and returns true; the
/// result is false for a quality that there is not, at all or in the format.
///
/// The number that `FlatCells` takes is the first row that belongs to a cell.
namespace ppl {

/// I420, UYVY and YUYV.
template <class P, class Draw>
bool run_yuv_chain(int quality, Format format, Mosaic<P>& mosaic, Draw draw) {
  switch (quality) {
    case 0: return draw(Sharpened(Studio(Interpolated(mosaic))));
    case 1: return draw(Studio(Interpolated(mosaic)));
    case 2: return draw(Studio(Averaged(mosaic, GreenAverage::of_four)));
    case 3: return draw(CellLines(mosaic));
    case 10: return draw(Sharpened(Studio(FlatCells(Interpolated(mosaic), mosaic, 1))));
    case 11: return draw(Studio(FlatCells(Interpolated(mosaic), mosaic, 0)));
    case 12: return draw(Studio(SharpenedMosaic(mosaic)));
    case 13: return format == Format::i420 && draw(GreyLines(mosaic));
    case 14: return draw(EdgeStepped(Studio(Averaged(mosaic, GreenAverage::along_smaller_step), ChromaUse::smoothing)));
    default: return false;
  }
}

/// RGB24 and RGB32.
template <class P, class Draw>
bool run_rgb_chain(int quality, Format format, Mosaic<P>& mosaic, Draw draw) {
  switch (quality) {
    case 0: return draw(BackToRgb(Sharpened(FullRange(Interpolated(mosaic)))));
    case 1: return draw(Rgb(Interpolated(mosaic)));
    case 2: return draw(Rgb(Averaged(mosaic, GreenAverage::of_four)));
    case 3: return draw(CellColours(mosaic));
    case 10: return draw(BackToRgb(Sharpened(FullRange(FlatCells(Interpolated(mosaic), mosaic, 1)))));
    case 11: return draw(Rgb(FlatCells(Interpolated(mosaic), mosaic, 0)));
    case 12: return draw(Rgb(SharpenedMosaic(mosaic)));
    case 13: return format == Format::rgb24 && draw(GreyColours(mosaic));
    default: return false;
  }
}

}  // namespace ppl
