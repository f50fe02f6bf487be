/*
 * Takes one frame from raw samples to finished bytes. process_frame either runs the full chain,
 * which corrects the samples, gathers statistics, builds the picture for the quality and writes
 * it, or writes a grey substitute for qualities without one. The statistics are cleared first and
 * normalised last, while the scale, the frame counter and the block positions live on in State
 * from frame to frame.
 */
#include "model/frame.h"

#include <algorithm>

#include "model/colour.h"
#include "model/interpolation.h"
#include "model/quality_14.h"

namespace model {

namespace {

Plane<int> chroma_bytes(const Plane<int>& chroma) {
  // Signed chroma ends up within 16 to 240, with 128 for no colour.
  return {chroma.rows(), chroma.columns(), [&](int y, int x) { return std::clamp(chroma(y, x), -112, 112) + 128; }};
}

Picture to_bytes(const Yuv& yuv) { return {yuv.y, chroma_bytes(yuv.u), chroma_bytes(yuv.v)}; }

Picture to_bytes(const Plane<Rgb>& colours) {
  const auto channel = [&](int Rgb::*c) {
    return Plane(colours.rows(), colours.columns(), [&](int y, int x) { return colours(y, x).*c; });
  };
  // The planes go in the order blue, green, red, in which pack_rgb lays out the bytes of a pixel.
  return {channel(&Rgb::b), channel(&Rgb::g), channel(&Rgb::r)};
}

/// Quality 3 takes luma and green from the colours of the pixels, and everything else from those of the cells.
Picture single_pass(const Settings& s, const Plane<int>& mosaic) {
  const Plane<Rgb> pixels = cell_colours(mosaic);
  const Plane<Rgb> cells = mean_cell_colours(mosaic);
  const Matrices matrices = make_matrices(s);
  if (s.is_yuv()) {
    const Yuv chroma = to_studio_yuv(cells, matrices);
    return to_bytes({to_studio_yuv(pixels, matrices).y, chroma.u, chroma.v});
  }
  const Picture picture = to_bytes(to_output_rgb(cells, matrices));
  return {picture[0], to_bytes(to_output_rgb(pixels, matrices))[1], picture[2]};
}

/// Quality 13 shows the mosaic itself.
Picture grey_view(const Settings& s, const Plane<int>& mosaic) {
  if (!s.is_yuv()) return {mosaic, mosaic, mosaic};
  // Bright samples are cut off, not scaled: 219 and 255 both become 235.
  const Plane luma(mosaic.rows(), mosaic.columns(), [&](int y, int x) { return 16 + std::min(mosaic(y, x), 219); });
  const Plane chroma(mosaic.rows(), mosaic.columns(), [](int, int) { return 128; });
  return {luma, chroma, chroma};
}

Plane<Rgb> interpolate(const Settings& s, const Plane<int>& mosaic) {
  switch (s.quality) {
    case 2: return interpolate_by_average(mosaic, false);
    case 10: return interpolate_with_flat_cells(mosaic, s.CFA_T1_threshold, s.CFA_T0_threshold, 1);
    case 11: return interpolate_with_flat_cells(mosaic, s.CFA_T1_threshold, s.CFA_T0_threshold, 0);
    case 12: {
      const Plane<int> grey = enhance_edges(s, mosaic);
      return {grey.rows(), grey.columns(), [&](int y, int x) { return Rgb{grey(y, x), grey(y, x), grey(y, x)}; }};
    }
    case 14: return interpolate_by_average(mosaic, true);
    // Qualities 0 and 1 arrive here; make_picture has dealt with 3 and 13 before.
    default: return interpolate_by_gradient(mosaic, s.CFA_T1_threshold);
  }
}

// Qualities 5 to 8 have neither fallback nor chain, as do 13 and 14 in formats that has_chain
// rejects. For those process_frame leaves source and destination alone and still returns true.
bool has_fallback(int quality) { return quality < 0 || quality == 4 || quality == 9 || quality > 14; }

bool has_chain(const Settings& s) {
  switch (s.quality) {
    case 0:
    case 1:
    case 2:
    case 3:
    case 10:
    case 11:
    case 12: return true;
    case 13: return s.format == Format::i420 || s.format == Format::rgb24;
    case 14: return s.is_yuv();
    default: return false;
  }
}

void run_chain(const Settings& s, uint8_t* source, uint8_t* destination, State& state) {
  const Correction samples = correct(s, source);
  const Plane<int> mosaic = s.filters_hot_and_dead_pixels() ? median_filter(s, samples.mosaic) : samples.mosaic;
  // The statistics see the samples before the median filter, whereas the picture and the rewritten
  // source get the filtered ones.
  gather(s, samples, state.statistics);
  state.chain_stats_scale = chain_stats_scale(s);

  write_picture(s, make_picture(s, mosaic), destination);
  // This has to come after correct has read the source. Only the pixels are replaced; bytes
  // between the last column and the stride keep their values.
  for (int y = 0; y < s.rows(); ++y) {
    for (int x = 0; x < s.columns(); ++x) source[y * s.stride + x] = static_cast<uint8_t>(mosaic(y, x));
  }
}

}  // namespace

Picture make_picture(const Settings& s, const Plane<int>& mosaic) {
  if (s.quality == 3) return single_pass(s, mosaic);
  if (s.quality == 13) return grey_view(s, mosaic);

  const Plane<Rgb> colours = interpolate(s, mosaic);
  const Matrices matrices = make_matrices(s);
  const bool enhances_luma = s.quality == 0 || s.quality == 10;
  if (!s.is_yuv()) {
    if (!enhances_luma) return to_bytes(to_output_rgb(colours, matrices));
    // RGB has no luma of its own to sharpen, so it goes through full-range YUV and back.
    const Yuv yuv = to_full_range_yuv(colours, matrices);
    return to_bytes(to_rgb({enhance_edges(s, yuv.y), yuv.u, yuv.v}));
  }

  const Yuv yuv = to_studio_yuv(colours, matrices);
  if (enhances_luma) return to_bytes({enhance_edges(s, yuv.y), yuv.u, yuv.v});
  if (s.quality == 14) return to_bytes({sharpen_luma(s, yuv.y), smooth_chroma(s, yuv.u), smooth_chroma(s, yuv.v)});
  return to_bytes(yuv);
}

bool process_frame(const Settings& s, uint8_t* source, uint8_t* destination, State& state) {
  state.statistics = {};
  ++state.n_frame;
  // No quality has both a chain and a fallback, so at most one of the two writes the picture.
  if (has_chain(s)) run_chain(s, source, destination, state);
  if (has_fallback(s.quality)) {
    write_grey_fallback(s, source, destination);
    // The block goes on top of the neutral chroma that the fallback has just filled in, and each
    // path moves its own block.
    if (s.format == Format::i420) draw_moving_block(s, state.fallback_anim[s.path == Path::p3 ? 0 : 1], destination);
  }
  // Without a chain in this frame, the scale is still that of the last frame that had one.
  normalise(s, state.chain_stats_scale, state.statistics);
  return !has_fallback(s.quality);
}

}  // namespace model
