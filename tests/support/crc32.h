#pragma once

#include <cstdint>
#include <span>

/// The checksum of zip and PNG.
uint32_t crc32(std::span<const uint8_t> bytes);
