/*
 * Runs small shell commands to check how arguments, input, output and exit status pass between the
 * program and its children.
 */
#include "host/Process.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

TEST(Process, GetsItsArgumentsUntouchedAndTellsItsEnd) {
  EXPECT_EQ(runProcess({"printf", "%s", "a; $(b) 'c"})->output, "a; $(b) 'c");
  // Output beyond the limit of 4 is dropped, yet the child still reaches its own exit 3.
  const auto talkative = runProcess({"sh", "-c", "yes | head -c 200000; exit 3"}, 4);
  EXPECT_EQ(talkative->output, "y\ny\n");
  EXPECT_EQ(talkative->status, 3);
}

TEST(Process, GetsAWholeTextAsItsInputAndMayLeaveItUnread) {
  EXPECT_EQ(*feedProcess({"sh", "-c", "test \"$(cat)\" = 'a secret'"}, "a secret"), 0);
  // An unread input is no failure at 50000 bytes, but 100000 are refused even for cat, which reads
  // everything.
  EXPECT_EQ(*feedProcess({"sh", "-c", "exit 3"}, std::string(50000, 'x')), 3);
  EXPECT_FALSE(feedProcess({"cat"}, std::string(100000, 'x')));
  EXPECT_FALSE(feedProcess({"/no/such/program"}, ""));
}

TEST(Process, ThatIsNotThereFailsToStart) {
  EXPECT_FALSE(runProcess({"/no/such/program"}));
  EXPECT_FALSE(startDetached({"/no/such/program"}));
  EXPECT_TRUE(startDetached({"true"}));
}

}  // namespace
}  // namespace kirvane
