/*
 * Checks Base64 in both directions and that decoding accepts only the one spelling that encoding
 * would produce.
 */
#include "base/text/Base64.h"

#include <gtest/gtest.h>

namespace kirvane {
namespace {

using Cases = std::vector<std::pair<std::string, std::string>>;

TEST(Base64, GoesBothWays) {
  for (const auto& [bytes, text] : Cases{{"", ""}, {"f", "Zg=="}, {"fo", "Zm8="}, {"foo\xFB\xFF\xFE", "Zm9v+//+"}}) {
    EXPECT_EQ(Base64::encode(bytes), text);
    EXPECT_EQ(Base64::decode(text).valueOr("refused"), bytes);
  }
}

// Bits that the padding leaves over must be zero. In Zg== the g is 32, binary 100000, and its last
// four bits are unused; h is 33 and sets one of them, so two texts would otherwise decode to the
// same byte.
TEST(Base64, RefusesWhatItWouldNotHaveWritten) {
  for (const auto& [text, message] : Cases{{"!!!!!!", "length must be a multiple of four"},
                                           {"Zg==Zm9v", "holds a character outside the alphabet"},
                                           {"Zm-_", "holds a character outside the alphabet"},
                                           {"Zg=a", "padding is malformed"},
                                           {"Zh==", "padding carries data bits"},
                                           {"Zm9=", "padding carries data bits"}})
    EXPECT_EQ(Base64::decode(text).message(), "base64 " + message);
}

}  // namespace
}  // namespace kirvane
