/*
 * Runs Thread together with Channel, which carries the values between the test and its workers.
 * Covered are a normal end, an exception kept as the failure text, channels looked up by name and
 * the order of what two senders push.
 */
#include "host/Thread.h"

#include <gmock/gmock.h>

#include "host/Channel.h"

namespace kirvane {
namespace {

TEST(Thread, WorksThroughChannelsUntilItIsToldToEnd) {
  Channel<int> numbers, squares;
  Thread worker("squares", [&] {
    for (;;) {
      // An empty result would mean that an hour went by, so in practice only the negative number
      // ends the worker.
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
  // Waiting for the sender first makes sure that the 1 is there when it is popped below.
  Thread("sender", [] { Channel<int>::named("one").push(1); }).wait();
  EXPECT_EQ(Channel<int>::named("other").pop(), std::nullopt);
  EXPECT_EQ(Channel<int>::named("one").pop(), 1);
}

TEST(Thread, KeepsWhatItsBodyRaised) {
  Channel<bool> go;
  Thread worker("a name longer than the system allows", [&] {
    // Holds the body back, so that running is certain to be true when it is checked.
    go.pop(std::chrono::hours(1));
    throw std::runtime_error("no bank 12");
  });
  EXPECT_TRUE(worker.running());
  EXPECT_EQ(worker.failure(), std::nullopt);
  go.push(true);
  worker.wait();
  EXPECT_EQ(worker.failure(), "no bank 12");
}

TEST(Channel, KeepsTheOrderOfEachOfTwoSenders) {
  static constexpr int EACH = 2000;
  Channel<int> numbers;
  const auto send = [&](int sign) {
    for (int number = 1; number <= EACH; number++) numbers.push(sign * number);
  };
  {
    Thread up("up", [&] { send(1); }), down("down", [&] { send(-1); });
  }
  // The sign tells the sender. Each sender's numbers must arrive in steps of one, however the two
  // mix, and 2000 - (-2000) = 4000 shows that none is lost.
  int highest = 0, lowest = 0;
  while (const std::optional<int> number = numbers.pop(std::chrono::duration<double>(0.001)))
    EXPECT_EQ(*number, *number > 0 ? ++highest : --lowest);
  EXPECT_EQ(highest - lowest, 2 * EACH);
}

}  // namespace
}  // namespace kirvane
