/*
 * Checks the text form of saved data, a restricted Lua table after the word return, that is parsed
 * and not run. Encoding must give the same text for the same data, and decoding must give the data
 * back or name the byte where reading stopped. Depth, size and number of values are limited, and
 * comments and lists without keys are read only when the caller allows them.
 */
#include "base/text/SaveSerializer.h"

#include <gtest/gtest.h>

#include "support/Lua.h"

namespace kirvane {
namespace {

// Gives text with exactly depth tables: nested(3) is {a={a={}}}.
std::string nested(int depth) {
  std::string text;
  for (int level = 1; level < depth; level++) text += "{a=";
  return text + "{" + std::string(depth, '}');
}

TEST(SavedStateText, IsLaidOutTheSameEveryTime) {
  // Keys come in the order booleans, numbers, strings by byte. The tab before 9 is written \009,
  // since \99 would read as another character; before x the short \9 is enough. Numbers are
  // shortened, so 0.1 + 0.2 becomes 0.3.
  const Table data = literal(R"({on = true, ['my-key'] = 'a"b\t9\tx', list = {10, 0.1 + 0.2}, ['end'] = 2^53,
                                 empty = {}, [3] = -2, [true] = 1, ['\255'] = 1e15})");
  EXPECT_EQ(SaveSerializer::encode(data), R"(return {
  [true] = 1,
  [3] = -2,
  empty = {},
  end = 9.007199254741e+15,
  list = {
    [1] = 10,
    [2] = 0.3,
  },
  ["my-key"] = "a\"b\0099\9x",
  on = true,
  [")"
                                          "\xFF"
                                          R"("] = 1e+15,
}
)");
}

TEST(SavedStateText, ReadsBackWhateverWasWritten) {
  std::string bytes;
  // Each byte is followed by a digit or a letter, so escapes are tested both where a digit could
  // be drawn into them and where it could not.
  for (int byte = 0; byte < 256; byte++) bytes += {static_cast<char>(byte), byte % 2 ? '1' : 'x'};
  // 0.3 and 0.1 + 0.2 differ only in their last bits; as keys they must be written in full, or
  // they would collide as duplicates. With the outer table, nested(127) makes 128 levels, the
  // deepest that is accepted.
  Table data = literal("{[0.3] = 1, [0.1 + 0.2] = 2, [1 / 0] = -1 / 0, ['true'] = false, deep = " + nested(127) + "}");
  data.set("bytes"_n, bytes);
  const std::string text = SaveSerializer::encode(data);
  const auto read = SaveSerializer::decode(text);
  ASSERT_TRUE(read) << read.message();
  EXPECT_EQ(read->get("bytes"_n).text(), bytes);
  EXPECT_EQ(read->get(Value(0.1 + 0.2)).number(), 2);
  EXPECT_EQ(SaveSerializer::encode(*read), text);
}

TEST(SavedStateText, RefusesToWriteWhatCouldNotBeRead) {
  const std::string deep = "tables that are nested too deeply or contain themselves";
  // The last table holds itself twice, so the number of paths doubles at each level; the encoder
  // has to stop at the first one that is too deep.
  for (const auto& [source, what] : std::vector<std::pair<std::string, std::string>>{
           {"{a = {print}}", "function"},
           {"{coroutine.create(function() end)}", "thread"},
           {"nil", "nil"},
           {"{0 / 0}", "nan"},
           {"{[{}] = 1}", "a table as a key"},
           {nested(129), deep},
           {"(function(t) t.a, t.b = t, t return t end)({})", deep},
       }) {
    try {
      SaveSerializer::encode(literal(source));
      ADD_FAILURE() << source;
    } catch (const Error& error) {
      EXPECT_EQ(error.what(), "cannot serialize " + what);
    }
  }
}

TEST(SavedStateText, TellsWhereItIsDamaged) {
  struct Case {
    std::string text, message;
    SerializerLimits limits;
  };
  // Positions count from 1. With 129 tables the last brace is byte 7 + 128 * 3 + 1 = 392. In {[2]
  // = 1, 1, 2} the second plain item lands on index 2, which is taken. For maxNodes the table, the
  // key and the value each count, which makes 3.
  for (const Case& c : std::vector<Case>{
           {"", "1: expected return"},
           {" -- a\nreturn {}", "2: expected return"},
           {"return {} x", "11: trailing content"},
           {"return {a = nil}", "13: unexpected name 'nil'"},
           {"return {a = ", "13: unexpected end of input"},
           {"return {a = 'x'}", "13: unexpected character"},
           {"return {[ {}] = 1}", "11: unexpected character"},
           {"return {a = \"x", "15: unterminated string"},
           {"return {a = \"\\256\"}", "14: escape out of range"},
           {"return {a = \"\\x41\"}", "14: bad string escape"},
           {"return {a = 5;}", "13: malformed number"},
           {"return {a = 1e}", "13: malformed number"},
           {"return {a = -}", "13: malformed number"},
           {"return {1}", "9: expected key"},
           {"return {a }", "11: expected ="},
           {"return {[1 = 2}", "12: expected ]"},
           {"return {a = 1 b = 2}", "15: expected , or }"},
           {"return {a = false, a = 2 }", "25: duplicate table key"},
           {"return {[2] = 1, 1, 2}", "22: duplicate table key", {.allowArray = true}},
           {"return " + nested(129), "392: table nesting too deep"},
           {"return {[1] = true}", "19: too many values", {.maxNodes = 2}},
           {"return {a = \"abc\"}", "18: string too long", {.maxStringBytes = 2}},
           {"return {a = 1, b = 2}", "21: too many table entries", {.maxTableEntries = 1}},
       })
    EXPECT_EQ(SaveSerializer::decode(c.text, c.limits).message(), "parse error at byte " + c.message) << c.text;
  EXPECT_EQ(SaveSerializer::decode("return 1").message(), "save root must be a table");
  EXPECT_EQ(SaveSerializer::decode("return {}", {.maxBytes = 8}).message(), "input is 9 bytes (max 8)");
}

TEST(SavedStateText, TakesListsAndCommentsWhenAsked) {
  // The opening --[[ is taken as a comment to the end of the line, so return on the next line is
  // still read. The plain item after [1] becomes item 2. \1234 is byte 123, a brace, followed by
  // the digit 4, and -.5e1 is -5.
  const auto read = SaveSerializer::decode("--[[ a\nreturn{[1]=0x1F, true, --b\n\"\\1234\\n\", -.5e1,}",
                                           {.allowComments = true, .allowArray = true});
  ASSERT_TRUE(read) << read.message();
  EXPECT_EQ(spelled(*read), spelled(literal("{31, true, '{4\\n', -5}")));
}

}  // namespace
}  // namespace kirvane
