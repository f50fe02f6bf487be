#include <benchmark/benchmark.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <numeric>
#include <string>

#include "ppl.h"

/// How long each chain takes, as a multiple of the fastest thing that could correct a frame: one table look-up for
/// every sample.
namespace {

constexpr int width = 1280;
constexpr int height = 1024;

struct Free {
  void operator()(uint8_t* memory) const { std::free(memory); }
};
using Buffer = std::unique_ptr<uint8_t[], Free>;

Buffer allocate(size_t bytes) { return Buffer(static_cast<uint8_t*>(std::aligned_alloc(64, bytes))); }

/// Soft gradients with some noise and an edge every 64 columns.
Buffer raw_frame() {
  Buffer frame = allocate(width * height);
  uint32_t noise = 1;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      noise = noise * 1664525 + 1013904223;
      frame[y * width + x] = static_cast<uint8_t>(40 + x / 16 + y / 12 + x / 64 % 2 * 40 + (noise >> 28));
    }
  }
  return frame;
}

/// Aligned, because a loop that happens to lie across a boundary of the instruction cache takes twice as long and would
/// flatter the chains.
[[gnu::noinline, gnu::aligned(64)]] void look_up(const uint8_t* from, const std::array<uint8_t, 256>& table,
                                                 uint8_t* to) {
  for (int i = 0; i < width * height; ++i) to[i] = table[from[i]];
}

std::array<uint8_t, 256> identity() {
  std::array<uint8_t, 256> table;
  std::iota(table.begin(), table.end(), uint8_t{0});
  return table;
}

using Clock = std::chrono::steady_clock;

/// Seconds of the quickest of many look-up passes.
double look_up_time() {
  static const double fastest = [] {
    const Buffer from = raw_frame();
    const Buffer to = allocate(width * height);
    const auto table = identity();
    double best = 1;
    for (int i = 0; i < 500; ++i) {
      const auto start = Clock::now();
      look_up(from.get(), table, to.get());
      benchmark::DoNotOptimize(to[0]);
      best = std::min(best, std::chrono::duration<double>(Clock::now() - start).count());
    }
    return best;
  }();
  return fastest;
}

using Process = decltype(&ppl_process_blrtoi420);

struct Case {
  const char* name;
  int quality;
  bool median;
};

void convert(benchmark::State& state, Process process, const Case& c, bool p3_only) {
  ppl_context* const context = ppl_init();
  ppl_set_quality(context, c.quality);
  if (c.median) ppl_enable_medium_filter(context);
  ppl_set_P3_only(context, p3_only);
  // Frames are rewritten with their corrected samples; so they stay the same.
  ppl_copy_rgb_gamma_table(context, identity().data());

  const Buffer frame = raw_frame();
  const Buffer picture = allocate(width * height * 4);
  const auto start = Clock::now();
  for (auto _ : state) process(context, frame.get(), picture.get(), width, height, width);
  const double seconds =
      std::chrono::duration<double>(Clock::now() - start).count() / static_cast<double>(state.iterations());
  state.counters["look_ups"] = seconds / look_up_time();
  ppl_free(context);
}

void register_all() {
  const std::pair<const char*, Process> formats[] = {
      {"i420", ppl_process_blrtoi420},   {"yuyv", ppl_process_blrtoyuyv},   {"uyvy", ppl_process_blrtouyvy},
      {"rgb24", ppl_process_blrtorgb24}, {"rgb32", ppl_process_blrtorgb32},
  };
  const Case cases[] = {
      {"3", 3, false}, {"2", 2, false},       {"1", 1, false},   {"11", 11, false}, {"10", 10, false},
      {"0", 0, false}, {"0_median", 0, true}, {"14", 14, false}, {"12", 12, false},
  };
  for (const auto& [format, process] : formats) {
    for (const Case& c : cases) {
      if (c.quality == 14 && std::string(format).starts_with("rgb")) continue;
      for (const bool p3_only : {false, true}) {
        const std::string name = std::string(format) + "/quality_" + c.name + (p3_only ? "/p3" : "/sse2");
        benchmark::RegisterBenchmark(name.c_str(), convert, process, c, p3_only)->Unit(benchmark::kMillisecond);
      }
    }
  }
}

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  register_all();
  benchmark::RunSpecifiedBenchmarks();
}
