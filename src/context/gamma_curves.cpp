#include "context/gamma_curves.h"

#include <algorithm>
#include <utility>

/// The compiler computes the curves, so that a build starts no program of its own: it may be for another processor than
/// this machine's.
namespace ppl {
namespace {

// The standard library's own functions cannot be used in constants.

constexpr double exponential(double x) {
  if (x < 0) return 1 / exponential(-x);
  double sum = 1;
  double term = 1;
  for (int n = 1; term > 1e-17 * sum; ++n) sum += term *= x / n;
  return sum;
}

constexpr double logarithm(double x) {
  const double z = (x - 1) / (x + 1);
  double sum = 0;
  double power = z;
  for (int n = 1; power * power > 1e-34; n += 2, power *= z * z) sum += power / n;
  return 2 * sum;
}

constexpr double power(double x, double exponent) { return exponential(exponent * logarithm(x)); }

/// Cut off, but for what the last digits of the calculation lack to a whole number.
constexpr int whole(double x) { return static_cast<int>(x + 1e-9); }

/// A straight toe up to 0.018, then a power of the brightness. Both go from 0 to 1.
struct Curve {
  double exponent;
  double toe_slope;
  double power_scale;

  explicit constexpr Curve(int row)
      : exponent(0.45 * exponential(-3.0 * (row - 32) / 64)),
        toe_slope(power(4.5, (1 - exponent) / 0.55)),
        power_scale((1 - 0.018 * toe_slope) / (1 - power(0.018, exponent))) {}

  constexpr double at(double brightness) const { return power_scale * power(brightness, exponent) - power_scale + 1; }
};

constexpr int rgb(const Curve& curve, int x) {
  if (x <= 4) return whole(curve.toe_slope * x);
  return std::min(255, whole(256 * curve.at(x / 256.0)));
}

/// From and to 16 .. 235, the range of luma.
constexpr int yuv(const Curve& curve, int x) {
  const int n = std::clamp(x - 16, 0, 220);
  if (n <= 3) return 16 + whole(curve.toe_slope * n);
  return std::min(235, 16 + whole(220 * curve.at(n / 220.0)));
}

template <auto entry>
constexpr ToneTable table(int row) {
  const Curve curve(row);
  ToneTable table;
  for (int x = 0; x < 256; ++x) table[x] = static_cast<uint8_t>(entry(curve, x));
  return table;
}

/// A constant for each table, since compilers limit how long they calculate for one.
template <auto entry, int row>
constexpr ToneTable table_of = table<entry>(row);

template <auto entry, int... rows>
constexpr GammaCurves tables(std::integer_sequence<int, rows...>) {
  return {table_of<entry, rows>...};
}

template <int... rows>
constexpr std::array<int32_t, gamma_curves> exponents(std::integer_sequence<int, rows...>) {
  return {whole(4096 * Curve(rows).exponent)...};
}

constexpr auto all_rows = std::make_integer_sequence<int, gamma_curves>{};

}  // namespace

constinit GammaCurves ppl_gamma_tables65x256 = tables<rgb>(all_rows);
constinit GammaCurves ppl_gamma_tables65x256_16_235 = tables<yuv>(all_rows);
constinit const std::array<int32_t, gamma_curves> ppl_gamma_exponents = exponents(all_rows);

}  // namespace ppl
