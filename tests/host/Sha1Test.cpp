/*
 * Checks that sha1 writes the digest of a known text in lowercase hexadecimal.
 */
#include "host/Sha1.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

TEST(Sha1, IsWrittenAsLowercaseDigits) {
  EXPECT_EQ(sha1("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
}

}  // namespace
}  // namespace kirvane
