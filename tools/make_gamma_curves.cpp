// Writes the library's gamma curves as a source file. Usage: make_gamma_curves FILE

#include <algorithm>
#include <cmath>
#include <cstdio>

namespace {

constexpr int curves = 65;

/// A straight toe up to 0.018, then a power of the brightness. Both go from 0 to 1.
struct Curve {
  // Declaration order matters: each field is initialised from the ones above it.
  double exponent;
  double toe_slope;
  double power_scale;

  // Row 32 gives exponent 0.45, slope 4.5 and scale about 1.099; rows 0 and 64 give exponents of
  // about 2.02 and 0.10.
  explicit Curve(int row)
      : exponent(0.45 * std::exp(-3.0 * (row - 32) / 64)),
        toe_slope(std::pow(4.5, (1 - exponent) / 0.55)),
        power_scale((1 - 0.018 * toe_slope) / (1 - std::pow(0.018, exponent))) {}

  // Yields 1 at brightness 1 and meets the toe at 0.018, where both equal 0.018 * toe_slope.
  double power(double brightness) const { return power_scale * std::pow(brightness, exponent) - power_scale + 1; }
};

int rgb(const Curve& curve, int x) {
  // 4/256 is below 0.018 and 5/256 above it. The 256 scale cancels out, leaving slope times x.
  if (x <= 4) return static_cast<int>(std::floor(curve.toe_slope * x));
  return std::min(255, static_cast<int>(std::floor(256 * curve.power(x / 256.0))));
}

/// From and to 16 .. 235, the range of luma.
int yuv(const Curve& curve, int x) {
  // Inputs below 16 act as 16, those above 236 as 236.
  const int n = std::clamp(x - 16, 0, 220);
  if (n <= 3) return 16 + static_cast<int>(std::floor(curve.toe_slope * n));
  // n = 220 gives 16 + 220 = 236, so the cap is needed.
  return std::min(235, 16 + static_cast<int>(std::floor(220 * curve.power(n / 220.0))));
}

void write_curves(std::FILE* file, const char* name, int (*entry)(const Curve&, int)) {
  std::fprintf(file, "GammaCurves %s = {{\n", name);
  for (int row = 0; row < curves; ++row) {
    std::fprintf(file, "  {");
    for (int x = 0; x < 256; ++x) std::fprintf(file, "%d,", entry(Curve(row), x));
    std::fprintf(file, "},\n");
  }
  std::fprintf(file, "}};\n");
}

}  // namespace

int main(int argc, char** argv) {
  std::FILE* const file = argc == 2 ? std::fopen(argv[1], "w") : nullptr;
  if (!file) {
    std::fprintf(stderr, "usage: make_gamma_curves FILE\n");
    return 1;
  }
  std::fprintf(file, "#include \"context/gamma_curves.h\"\n\nnamespace ppl {\n\n");
  write_curves(file, "ppl_gamma_tables65x256", rgb);
  write_curves(file, "ppl_gamma_tables65x256_16_235", yuv);
  std::fprintf(file, "const std::array<int32_t, gamma_curves> ppl_gamma_exponents = {\n  ");
  // Exponents in 1/4096 units, rounded down: row 32 gives 1843.
  for (int row = 0; row < curves; ++row) std::fprintf(file, "%d,", static_cast<int>(std::floor(4096 * Curve(row).exponent)));
  std::fprintf(file, "\n};\n\n}  // namespace ppl\n");
  // Buffered output may fail only when flushed here, so the result decides the exit status.
  return std::fclose(file) == 0 ? 0 : 1;
}
