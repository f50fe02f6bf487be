#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "bayer/coverage.h"
#include "context/context.h"
#include "lanes/lanes.h"

namespace ppl {

/// Two rows of the mosaic that make a row of cells.
struct RowPair {
  const uint8_t* top;
  const uint8_t* bottom;

  RowPair from(int x) const { return {top + x, bottom + x}; }
};

/// A number for each sample of some cells, one cell in each lane.
template <class P>
struct Cells {
  Words<P> b, gb, gr, r;

  static PPL_INLINE Cells of(Bytes<P> top, Bytes<P> bottom) { return {even(top), odd(top), even(bottom), odd(bottom)}; }
  static PPL_INLINE Cells all(int value) {
    return {Words<P>::all(value), Words<P>::all(value), Words<P>::all(value), Words<P>::all(value)};
  }

  friend PPL_INLINE Cells operator+(const Cells& a, const Cells& b) {
    return {a.b + b.b, a.gb + b.gb, a.gr + b.gr, a.r + b.r};
  }
  friend PPL_INLINE Cells operator&(const Cells& a, Words<P> mask) {
    return {a.b & mask, a.gb & mask, a.gr & mask, a.r & mask};
  }
};

/// A window of the controls, ready to test all lanes at once.
template <class P>
class WindowTest {
 public:
  explicit WindowTest(const Window& window)
      : below_(Words<P>::all(window.min - 1)), above_(Words<P>::all(window.max + 1)) {}

  PPL_INLINE Words<P> holds(Words<P> value) const { return (value > below_) & (above_ > value); }
  /// Not all values above the window, and not all below it.
  PPL_INLINE Words<P> reaches(Words<P> smallest, Words<P> largest) const {
    return (above_ > smallest) & (largest > below_);
  }

 private:
  Words<P> below_;
  Words<P> above_;
};

/// Cells that look grey.
template <class P>
class QualTest {
 public:
  explicit QualTest(const ppl_context& c)
      : b_(c.qual_B),
        g_(c.qual_G),
        r_(c.qual_R),
        b_m_gb_(c.qual_BmGb.in_force),
        gr_m_r_(c.qual_GrmR.in_force),
        sum_(c.qual_BmGb_p_GrmR.in_force),
        difference_(c.qual_BmGb_m_GrmR.in_force) {}

  PPL_INLINE Words<P> operator()(const Cells<P>& cells) const {
    const auto b_m_gb = cells.b - cells.gb;
    const auto gr_m_r = cells.gr - cells.r;
    return b_.holds(cells.b) & g_.holds(cells.gb) & g_.holds(cells.gr) & r_.holds(cells.r) & b_m_gb_.holds(b_m_gb) &
           gr_m_r_.holds(gr_m_r) & sum_.holds(b_m_gb + gr_m_r) & difference_.holds(b_m_gb - gr_m_r);
  }

 private:
  WindowTest<P> b_, g_, r_, b_m_gb_, gr_m_r_, sum_, difference_;
};

/// The steps of the correction before the gamma table.
template <class P>
class Levels {
 public:
  explicit Levels(const ppl_context& c)
      : black_top_(black(c, site_b, site_gb)),
        black_bottom_(black(c, site_gr, site_r)),
        blue_(c.nf88_b_gain, c.b_delta),
        green_(c.nf88_g_gain, c.g_delta),
        red_(c.nf88_r_gain, c.r_delta) {}

  PPL_INLINE Cells<P> above_black(Bytes<P> top, Bytes<P> bottom) const {
    return Cells<P>::of(sub_saturated(top, black_top_), sub_saturated(bottom, black_bottom_));
  }
  PPL_INLINE Bytes<P> amplified_top(const Cells<P>& cells) const {
    return join_limited(blue_.apply(cells.b), green_.apply(cells.gb));
  }
  PPL_INLINE Bytes<P> amplified_bottom(const Cells<P>& cells) const {
    return join_limited(green_.apply(cells.gr), red_.apply(cells.r));
  }

 private:
  struct Amplifier {
    Amplifier(const Setting<int32_t>& nf88_gain, const Setting<int32_t>& delta)
        : gain(Words<P>::all(nf88_gain.in_force >> 3)), offset(Words<P>::all(delta.in_force)) {}
    PPL_INLINE Words<P> apply(Words<P> sample) const {
      return add_saturated(shift_right_unsigned(sample * gain, 5), offset);
    }

    Words<P> gain;
    Words<P> offset;
  };

  static Bytes<P> black(const ppl_context& c, Site even, Site odd) {
    const auto& levels = c.optical_black_b_gb_gr_r.in_force;
    return join(Words<P>::all(static_cast<int>(levels[even])), Words<P>::all(static_cast<int>(levels[odd])));
  }

  Bytes<P> black_top_, black_bottom_;
  Amplifier blue_, green_, red_;
};

/// Adds up what a frame tells about exposure and white balance, while its rows are corrected.
///
/// The cells of a row are taken in groups, two blocks wide. Every second cell of a group is sampled, so a group fills
/// the lanes of a register.
template <class P>
class StatisticsCollector {
 public:
  StatisticsCollector(ppl_context& context, const Coverage& coverage, int width, int height)
      : enabled_(context.mean_collection != 0),
        record_(context.statistics),
        coverage_(coverage),
        width_(width),
        window_blocks_(width / P::visible_block / sub_window_columns),
        window_row_pairs_(height / 2 / sub_window_rows),
        levels_(context),
        qual_(context),
        qAE_(context.qAE_RGB) {
    uint8_t first_half[P::visible_block] = {};
    std::memset(first_half, 0xff, P::visible_block / 2);
    left_block_ = Bytes<P>::load(first_half);
  }

  /// `raw` still holds the caller's samples of row pair `r`, `corrected` what became of them.
  void collect(int r, RowPair raw, RowPair corrected) {
    if (!enabled_) return;
    const int i = r - coverage_.row_pairs_down;
    if (i < 0 || i % 2 == 0) return;
    if (coverage_.has_windows) {
      collect_windows(i, raw, corrected);
    } else {
      collect_row(raw, corrected);
    }
  }

 private:
  static_assert(P::visible_block == P::block, "a group fills the lanes of a register");
  static constexpr int group_width = 2 * P::visible_block;
  static constexpr int group_cells = P::visible_block / 2;

  void collect_windows(int i, RowPair raw, RowPair corrected) {
    const int end = width_ / P::visible_block - coverage_.blocks_left_out;
    for (int j = 1; j < end;) {
      const bool inside = i < sub_window_rows * window_row_pairs_ && j < sub_window_columns * window_blocks_;
      const int record = inside ? sub_window_columns * (i / window_row_pairs_) + j / window_blocks_ : sub_windows;
      const int window_end = inside ? std::min(end, (j / window_blocks_ + 1) * window_blocks_) : end;
      const int groups = (window_end - j + 1) / 2;
      const int x = (j - 1 + coverage_.blocks_right) * P::visible_block;
      add(record_.rgb_means_sub_windows[record], collect_groups(raw.from(x), corrected.from(x), groups, group_cells),
          1);
      j += 2 * groups;
    }
  }

  void collect_row(RowPair raw, RowPair corrected) {
    const int groups = width_ / group_width;
    add(record_.rgb_means_whole_frame, collect_groups(raw, corrected, groups, group_cells), 4);

    // The right edge may cut off the last group.
    const int x = groups * group_width;
    const int cells = (width_ - x) / 4;
    if (cells == 0) return;
    const Padded raw_top(raw.top + x, width_ - x), raw_bottom(raw.bottom + x, width_ - x);
    const Padded top(corrected.top + x, width_ - x), bottom(corrected.bottom + x, width_ - x);
    add(record_.rgb_means_whole_frame,
        collect_groups({raw_top.samples, raw_bottom.samples}, {top.samples, bottom.samples}, 1, cells), 4);
  }

  struct Padded {
    Padded(const uint8_t* from, int columns) { std::memcpy(samples, from, columns); }
    uint8_t samples[group_width] = {};
  };

  /// Runs the tests on `groups` groups, of which the first `n` cells exist, and returns the sums of all cells.
  Cells<P> collect_groups(RowPair raw, RowPair corrected, int groups, int n) {
    const auto exist = first_lanes(n);
    auto all = Cells<P>::all(0);
    auto qAE_cells = Cells<P>::all(0);
    auto qAE_passes = Words<P>::all(0);
    auto qual_passes = Words<P>::all(0);
    for (int group = 0; group < groups; ++group) {
      const int x = group * group_width;
      const auto cells = levels_.above_black(sampled(raw.top + x), sampled(raw.bottom + x));
      // The left block shows the samples after the gamma table, the right one those before it.
      const auto mixed =
          Cells<P>::of(select(left_block_, sampled(corrected.top + x), levels_.amplified_top(cells)),
                       select(left_block_, sampled(corrected.bottom + x), levels_.amplified_bottom(cells))) &
          exist;
      all = all + mixed;
      if (!coverage_.has_tests) continue;

      const auto smallest = min(min(mixed.b, mixed.gb), min(mixed.gr, mixed.r));
      const auto largest = max(max(mixed.b, mixed.gb), max(mixed.gr, mixed.r));
      const auto qAE = qAE_.reaches(smallest, largest) & exist;
      qAE_cells = qAE_cells + (mixed & qAE);
      qAE_passes = qAE_passes - qAE;

      const auto qual = qual_(cells) & exist;
      qual_passes = qual_passes - qual;
      add_to_histograms(cells & qual, n);
    }
    add(record_.qAE_rgb_means_whole_frame, qAE_cells, 1);
    record_.n_qAE_2x2_whole_frame += sum(qAE_passes);
    record_.n_qual_2x2_whole_frame += sum(qual_passes);
    return all;
  }

  static PPL_INLINE Words<P> first_lanes(int n) {
    int16_t lanes[group_cells] = {};
    std::fill_n(lanes, n, int16_t{-1});
    return Words<P>::load(lanes);
  }

  static PPL_INLINE Bytes<P> sampled(const uint8_t* group) {
    return last_pairs(Bytes<P>::load(group), Bytes<P>::load(group + P::visible_block));
  }

  /// A group counts with the means of its `n` cells, where those that failed the test are 0.
  PPL_INLINE void add_to_histograms(const Cells<P>& passing, int n) {
    const uint32_t b = sum_of_bytes(passing.b), gb = sum_of_bytes(passing.gb), gr = sum_of_bytes(passing.gr),
                   r = sum_of_bytes(passing.r);
    const auto mean = [n](uint32_t sum) { return n == group_cells ? sum / group_cells : sum / n; };
    record_.r_histogram[mean(r)] += n;
    record_.g_histogram[mean(gb)] += n;
    record_.g_histogram[mean(gr)] += n;
    record_.b_histogram[mean(b)] += n;
    record_.qual_rgb_means_whole_frame[0] += r;
    record_.qual_rgb_means_whole_frame[1] += gb + gr;
    record_.qual_rgb_means_whole_frame[2] += b;
  }

  static void add(Triple& triple, const Cells<P>& cells, uint32_t times) {
    triple[0] += times * sum(cells.r);
    triple[1] += times * (sum(cells.gb) + sum(cells.gr));
    triple[2] += times * sum(cells.b);
  }

  bool enabled_;
  Statistics& record_;
  const Coverage& coverage_;
  int width_;
  int window_blocks_;
  int window_row_pairs_;
  Levels<P> levels_;
  QualTest<P> qual_;
  WindowTest<P> qAE_;
  Bytes<P> left_block_;
};

}  // namespace ppl
