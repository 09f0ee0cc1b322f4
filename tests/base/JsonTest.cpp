/*
 * Checks how Lua values become JSON text and back, and the messages for input that cannot be read.
 * The reading cases encode the decoded value again, so one table of text and outcome covers both
 * results and errors. The last test covers the wording for a reply that is not JSON at all.
 */
#include "base/text/Json.h"

#include <gtest/gtest.h>

#include "support/Lua.h"

namespace kirvane {
namespace {

using Case = std::pair<std::string, std::string>;

TEST(Json, WritesValues) {
  // An empty table becomes [], and a table with an item 1 becomes a list that ends at the first
  // nil and drops named keys. Other tables are written with sorted keys, turned to text where they
  // are not strings. Infinity becomes null.
  for (const auto& [source, text] : std::vector<Case>{
           {"{}", "[]"},
           {"{1, 2, name = 3}", "[1,2]"},
           {"{1, nil, 3}", "[1]"},
           {"{0.1, 1e21, -1 / math.huge, 1 / 0}", "[0.10000000000000001,1e+21,-0,null]"},
           {"{b = false, [0.1] = 1, [true] = 2}", R"({"0.1":1,"b":false,"true":2})"},
           {R"({'"\\/\n\r\t\b\127\195\169'})", R"(["\"\\/\n\r\t\u0008\u007fé"])"},
       })
    EXPECT_EQ(Json::encode(literal(source)), text);
  EXPECT_EQ(Json::encode(Table::list({1, Json::null(), 3})), "[1,null,3]");
}

TEST(Json, RefusesToWriteWhatIsNoData) {
  EXPECT_THROW(Json::encode(literal("{a = {print}}")), Error);
  // A table that contains itself must raise instead of recursing forever.
  Table ring = Table::make();
  ring.set("self"_n, ring);
  EXPECT_THROW(Json::encode(ring), Error);
}

TEST(Json, ReadsValuesAndTellsWhatIsWrong) {
  // 64 nested arrays are accepted, but a number inside the innermost is a 65th level and is
  // refused.
  const std::string opened(64, '['), closed(64, ']');
  // Text after the first complete value is ignored. Nulls vanish from lists and objects, so [1,
  // null, 3] comes back as [1,3], and a later duplicate member wins, even a null one that removes
  // the key.
  for (const auto& [text, outcome] : std::vector<Case>{
           {" [1, null ,3] and more", "[1,3]"},
           {R"({"a":1,"a":2,"b":1,"b":null,"1":{}})", R"({"1":[],"a":2})"},
           {"[01,1.,-0,1E+2,1.e1]", "[1,1,-0,100,10]"},
           {R"("\ud83d\ude00\u00E9\u20ac\/\f")", "\"\xF0\x9F\x98\x80é€/\\u000c\""},
           {"null", "null"},
           {opened + closed, opened + closed},
           {opened + "1" + closed, "json nested too deeply"},
           {R"("\udc00")", "unpaired low surrogate"},
           {R"("\ud800x")", "unpaired high surrogate"},
           {R"("\ud800\u0041")", "unpaired high surrogate"},
           {R"("\ud800\u00")", "invalid low surrogate escape"},
           {R"("\u12)", "invalid Unicode escape"},
           {"\"\\", "invalid string escape"},
           {"\"a", "unterminated string"},
           {"\"\xC0\x80\"", "invalid UTF-8 string"},
           {"\"\xED\xA0\x80\"", "invalid UTF-8 string"},
           {"\"\xF4\x90\x80\x80\"", "invalid UTF-8 string"},
           {"\"\xE2\x82\"", "invalid UTF-8 string"},
           {".5", "unexpected character '.'"},
           {"[1,", "unexpected character ''"},
           {"1e", "malformed number"},
           {"1-2", "malformed number"},
           {"[1 2]", "expected , or ]"},
           {R"({"a" 1})", "expected :"},
           {R"({"a":1)", "expected , or }"},
           {"{a:1}", "expected a member name"},
           {"tru", "expected true, false or null"},
       }) {
    const auto value = Json::decode(text);
    EXPECT_EQ(value ? Json::encode(*value) : value.message(), outcome) << text;
  }
  // The limit counts bytes of input: these are 11.
  EXPECT_EQ(Json::decode("[1,2,3,4,5]", 10).message(), "json input is 11 bytes (max 10)");
}

TEST(Json, WordsAReplyThatIsSomethingElse) {
  // Text that starts like JSON gets no description, even when it is broken.
  EXPECT_EQ(Json::describeUnexpected(" [oops"), std::nullopt);
  EXPECT_EQ(Json::describeUnexpected(" \n"), "the response was empty, not JSON");
  EXPECT_EQ(Json::describeUnexpected("  <a b=\"c\">\r\n x "),
            R"(the response was an HTML page, not JSON (it starts with "<a b=\"c\"> x"))");
  // The excerpt is cut to 60 characters: 57 of the reply and three dots.
  EXPECT_EQ(Json::describeUnexpected(std::string(61, 'x')),
            "the response was plain text, not JSON (it starts with \"" + std::string(57, 'x') + "...\")");
}

}  // namespace
}  // namespace kirvane
