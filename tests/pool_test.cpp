/*
 * Checks the pool behind `ppl_init` and `ppl_free`: its size, what a context keeps between two
 * users, and that threads get separate ones. The pool outlives a single test, so each test hands
 * its contexts back or resets everything with `DriverEntry`.
 */
#include <gtest/gtest.h>

#include <set>
#include <thread>
#include <vector>

#include "ppl.h"

namespace {

TEST(Pool, HandsOutEightContextsAndTakesBackItsOwnOnly) {
  std::set<ppl_context*> contexts;
  for (int i = 0; i < 8; ++i) contexts.insert(ppl_init());
  EXPECT_EQ(contexts.size(), 8u);
  EXPECT_FALSE(contexts.contains(nullptr));
  EXPECT_EQ(ppl_init(), nullptr);

  ppl_context* const one = *std::next(contexts.begin(), 3);
  EXPECT_FALSE(ppl_free(nullptr));
  // An address inside a context is no context. The `ppl_init` that follows still finds nothing, so
  // neither refused call released anything.
  EXPECT_FALSE(ppl_free(reinterpret_cast<ppl_context*>(reinterpret_cast<char*>(one) + 16)));
  EXPECT_EQ(ppl_init(), nullptr);
  EXPECT_TRUE(ppl_free(one));
  // Freeing twice also succeeds. The seven others are still out, so the next `ppl_init` can only
  // return this one.
  EXPECT_TRUE(ppl_free(one));
  EXPECT_EQ(ppl_init(), one);

  EXPECT_EQ(DllUnload(), 0);
  EXPECT_EQ(ppl_init(), nullptr);
  EXPECT_EQ(DriverEntry(nullptr, nullptr), 0);
  EXPECT_TRUE(contexts.contains(ppl_init()));
  DriverEntry(nullptr, nullptr);
}

TEST(Pool, ContextKeepsItsHistoryButNotItsControls) {
  ppl_context* const context = ppl_init();
  ppl_new_frame_size(context, 640, 480, 640);
  ppl_set_sensor_type(context, 0x5948);
  ppl_set_quality(context, 10);
  ppl_free(context);

  ASSERT_EQ(ppl_init(), context);
  EXPECT_EQ(ppl_quality(context), 3);
  EXPECT_EQ(ppl_sensor_type(context), 0x5948u);

  DriverEntry(nullptr, nullptr);
  ASSERT_EQ(ppl_init(), context);
  EXPECT_EQ(ppl_sensor_type(context), 0u);
  ppl_free(context);
}

/// A picture that depends on `mark`.
std::vector<uint8_t> convert(ppl_context* context, int32_t mark) {
  std::vector<uint8_t> raw(64 * 16), picture(64 * 16 * 3);
  // Only the low byte counts: mark 3 at index 100 gives 300, stored as 44.
  for (size_t i = 0; i < raw.size(); ++i) raw[i] = static_cast<uint8_t>(mark * i);
  ppl_set_quality(context, 0);
  EXPECT_TRUE(ppl_process_blrtorgb24(context, raw.data(), picture.data(), 64, 16, 64));
  return picture;
}

TEST(Pool, ThreadsNeverShareAContext) {
  constexpr int32_t marks = 4;
  std::vector<uint8_t> pictures[marks];
  ppl_context* const alone = ppl_init();
  for (int32_t mark = 0; mark < marks; ++mark) pictures[mark] = convert(alone, mark);
  ppl_free(alone);

  const auto use_contexts = [&](int32_t mark) {
    for (int i = 0; i < 2000; ++i) {
      ppl_context* const context = ppl_init();
      ASSERT_NE(context, nullptr);
      // Leaves a mark, lets other threads run, then reads it back; a second user of the same
      // context would overwrite it.
      ppl_set_sensor_matrix_index_upper_bound(context, mark);
      std::this_thread::yield();
      ASSERT_EQ(ppl_sensor_matrix_index_upper_bound(context), mark);
      if (i % 10 == 0) {
        ASSERT_EQ(convert(context, mark), pictures[mark]);
      }
      ppl_free(context);
    }
  };
  // Declared last, so the threads are joined before the lambda and the pictures they refer to go
  // away.
  std::vector<std::jthread> threads;
  for (int32_t mark = 0; mark < marks; ++mark) threads.emplace_back(use_contexts, mark);
}

}  // namespace
