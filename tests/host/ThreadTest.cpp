#include "host/Thread.h"

#include <gmock/gmock.h>

#include <atomic>

#include "host/Channel.h"

namespace kirvane {
namespace {

TEST(Thread, WorksThroughChannelsUntilItIsToldToEnd) {
  Channel<int> numbers, squares;
  Thread worker("squares", [&] {
    for (;;) {
      const std::optional<int> number = numbers.pop(std::chrono::hours(1));
      if (!number || *number < 0) return;
      squares.push(*number * *number);
    }
  });
  for (int number : {2, 3, -1}) numbers.push(number);
  EXPECT_EQ(squares.pop(std::chrono::hours(1)), 4);
  EXPECT_EQ(squares.pop(std::chrono::hours(1)), 9);
  worker.wait();
  EXPECT_FALSE(worker.running());
  EXPECT_EQ(worker.failure(), std::nullopt);
}

TEST(Thread, FindsAChannelByItsName) {
  Thread("sender", [] { Channel<int>::named("one").push(1); }).wait();
  EXPECT_EQ(Channel<int>::named("other").pop(), std::nullopt);
  EXPECT_EQ(Channel<int>::named("one").pop(), 1);
}

TEST(Thread, KeepsWhatItsBodyRaised) {
  Channel<bool> go;
  Thread worker("a name longer than the system allows", [&] {
    go.pop(std::chrono::hours(1));
    throw std::runtime_error("no bank 12");
  });
  EXPECT_TRUE(worker.running());
  EXPECT_EQ(worker.failure(), std::nullopt);
  go.push(true);
  worker.wait();
  EXPECT_EQ(worker.failure(), "no bank 12");
}

TEST(Channel, LendsItselfForOneStepThatNobodySeesHalfDone) {
  static constexpr int ROUNDS = 2000;
  Channel<int> next;
  next.push(0);
  auto count = [&] {
    for (int i = 0; i < ROUNDS; i++) next.atomically([](std::deque<int>& waiting) { waiting.front()++; });
  };
  { Thread one("one", count), other("other", count); }
  EXPECT_EQ(next.pop(), 2 * ROUNDS);
  EXPECT_EQ(next.pop(std::chrono::duration<double>(0.001)), std::nullopt);
}

}  // namespace
}  // namespace kirvane
