#pragma once

namespace ppl {

/// What a raw frame can become.
enum class Format { i420, yuyv, uyvy, rgb24, rgb32 };

inline bool is_rgb(Format format) { return format == Format::rgb24 || format == Format::rgb32; }
inline bool is_packed(Format format) { return format == Format::yuyv || format == Format::uyvy; }

}  // namespace ppl
