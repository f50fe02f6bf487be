/*
 * Times conversions from packed YUV, whole frames or separate fields, to I420, YUYV or RGB24. main
 * registers a benchmark for every combination of a row in `conversions`, a scale and a setting of
 * `p3_only`, and Google Benchmark then calls convert for the selected ones. convert prepares
 * buffers and context outside the measured loop; in each round it times the conversion and then
 * plain copies of the same data. The conversion alone becomes the benchmark's time, and the ratio
 * of both sums becomes the counter.
 */
#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string>
#include <vector>

#include "ppl.h"
#include "yuv/process.h"

/// Each conversion of a 1280 x 1024 frame that is already YUV. The counter `copies` says how many times longer it takes
/// than copying its input and its picture.
namespace {

using namespace ppl::yuv;
using Clock = std::chrono::steady_clock;

constexpr int width = 1280;
constexpr int height = 1024;

struct Conversion {
  const char* name;
  Input input;
  int fields;  ///< 1 is a progressive frame, 2 go without the motion test, 3 bring the reference
  Output output;
};

const Conversion conversions[] = {
    {"yuyvtoi420", Input::yuyv, 1, Output::i420},
    {"yuyvtorgb24", Input::yuyv, 1, Output::rgb24},
    {"uyvyyyyytoi420", Input::uyvyyyyy, 1, Output::i420},
    {"intlyuyvtoyuyv_no_motion", Input::yuyv, 2, Output::yuyv},
    {"intlyuyvtoi420_no_motion", Input::yuyv, 2, Output::i420},
    {"intlyuyvtorgb24_no_motion", Input::yuyv, 2, Output::rgb24},
    {"intlyuyvtoyuyv", Input::yuyv, 3, Output::yuyv},
    {"intlyuyvtoi420", Input::yuyv, 3, Output::i420},
    {"intlyuyvtorgb24", Input::yuyv, 3, Output::rgb24},
};

struct Free {
  void operator()(uint8_t* memory) const { std::free(memory); }
};
using Buffer = std::unique_ptr<uint8_t[], Free>;

// The pattern depends on the index alone, so the fields of a frame hold equal data: byte 100 is
// 10000 >> 7 = 78. aligned_alloc wants a multiple of 64, which all sizes in convert are.
Buffer filled_buffer(size_t size) {
  Buffer buffer(static_cast<uint8_t*>(std::aligned_alloc(64, size)));
  for (size_t i = 0; i < size; ++i) buffer[i] = static_cast<uint8_t>(i * i >> 7);
  return buffer;
}

void convert(benchmark::State& state, const Conversion& conversion, int decimation, bool p3_only) {
  // A negative decimation doubles both sides, here to 2560 x 2048. Otherwise it is a shift: 2
  // gives 320 x 256.
  const Sizes sizes = {width, height, decimation < 0 ? 2 * width : width >> decimation,
                       decimation < 0 ? 2 * height : height >> decimation};
  const size_t pixels = static_cast<size_t>(sizes.output_width) * static_cast<size_t>(sizes.output_height);
  const size_t picture_size = conversion.output == Output::i420    ? pixels * 3 / 2
                              : conversion.output == Output::rgb24 ? pixels * 3
                                                                   : pixels * 2;
  // UYVYYYYY takes 12 bits for a pixel, 1966080 bytes in all; YUYV takes 16, or 2621440. A field
  // has half of the rows.
  const size_t frame_size = width * height * (conversion.input == Input::uyvyyyyy ? 3 : 4) / 2;
  const size_t input_size = conversion.fields == 1 ? frame_size : frame_size / 2;
  std::vector<Buffer> inputs;
  for (int i = 0; i < conversion.fields; ++i) inputs.push_back(filled_buffer(input_size));
  const Buffer picture = filled_buffer(picture_size);
  const Buffer copy = filled_buffer(std::max(input_size, picture_size));

  ppl_context* const context = ppl_init();
  ppl_set_P3_only(context, p3_only);
  ppl_reset_decimation(context);
  ppl_new_frame_size(context, width, height, width);
  ppl_set_decimation(context, decimation, 0, 0);

  // With one input all three pointers are equal, so `even` is the whole frame. With two, the first
  // pointer repeats inputs[1]; with three it is inputs[2], the reference.
  const Fields fields = {inputs.back().get(), inputs[0].get(), inputs[conversion.fields > 1].get()};
  Clock::duration converting = {};
  Clock::duration copying = {};
  for (auto _ : state) {
    const auto start = Clock::now();
    if (conversion.fields == 1) {
      process_packed(*context, conversion.input, fields.even, conversion.output, picture.get(), sizes);
    } else {
      const auto motion_test = conversion.fields == 3 ? MotionTest::on : MotionTest::off;
      process_fields(*context, conversion.input, fields, motion_test, conversion.output, picture.get(), sizes);
    }
    const auto converted = Clock::now();
    // All copies go to one buffer, which therefore has the size of the larger side. Nothing reads
    // it, so without the barriers the compiler could drop the memcpy calls.
    for (const Buffer& from : inputs) std::memcpy(copy.get(), from.get(), input_size);
    benchmark::DoNotOptimize(copy.get());
    benchmark::ClobberMemory();
    std::memcpy(copy.get(), picture.get(), picture_size);
    benchmark::DoNotOptimize(copy.get());
    benchmark::ClobberMemory();
    copying += Clock::now() - converted;
    converting += converted - start;
    state.SetIterationTime(std::chrono::duration<double>(converted - start).count());
  }
  state.counters["copies"] = std::chrono::duration<double>(converting) / std::chrono::duration<double>(copying);
  ppl_free(context);
}

}  // namespace

int main(int argc, char** argv) {
  const struct {
    const char* name;
    int decimation;
  } scales[] = {{"full", 0}, {"2:1", 1}, {"4:1", 2}, {"1:2", -1}};
  for (const auto& scale : scales) {
    for (const Conversion& conversion : conversions) {
      for (const bool p3_only : {false, true}) {
        const std::string name = std::string(conversion.name) + "/" + scale.name + (p3_only ? "/p3" : "/sse2");
        // Without manual time the copies in each round would count, too.
        benchmark::RegisterBenchmark(name.c_str(), convert, conversion, scale.decimation, p3_only)
            ->UseManualTime()
            ->Unit(benchmark::kMicrosecond);
      }
    }
  }
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
