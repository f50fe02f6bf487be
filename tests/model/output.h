#pragma once

#include <array>
#include <cstdint>

#include "model/plane.h"
#include "model/settings.h"

namespace model {

/// The finished bytes of every pixel: Y, U and V, or B, G and R. Chroma counts at even columns only.
using Picture = std::array<Plane<int>, 3>;

/// Scales, mirrors and packs the picture into the caller's frame. What is no part of the picture keeps its bytes.
void write_picture(const Settings& settings, const Picture& picture, uint8_t* destination);

/// The raw samples as a grey picture, where the quality has no chain.
void write_grey_fallback(const Settings& settings, const uint8_t* source, uint8_t* destination);

/// A white block in the chroma of the I420 fallback. It moves on with every frame that shows it.
void draw_moving_block(const Settings& settings, int& position, uint8_t* destination);

}  // namespace model
