#pragma once
#include <gtest/gtest.h>

#include <iostream>

// For tests that run in a process of their own, inside EXPECT_EXIT.
namespace kirvane {

// Only what such a process writes to its error stream reaches the test's report.
[[noreturn]] inline void exitWithFindings() {
  const testing::TestResult& result = *testing::UnitTest::GetInstance()->current_test_info()->result();
  for (int at = 0; at < result.total_part_count(); at++) std::cerr << result.GetTestPartResult(at);
  std::_Exit(result.Failed());
}

}  // namespace kirvane
