/*
 * Checks the text that values are written as, and that nothing is stored which could not be read
 * back. Values come from Lua source, are encoded and compared literally; the last tests write into
 * a memory store and look at the error and at what was left there.
 */
#include "import/LuaWriter.h"

#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "support/Raised.h"

namespace kirvane {
namespace {

Value made(const std::string& source) {
  return ModCode::run(Function::compile("return " + source, "=test"), {})[0];
}

// Keys that run from 1 without gaps are left out; any other key makes them all explicit, numbers
// first and then texts in byte order. Reserved words such as end are quoted, and numbers keep 14
// significant digits.
TEST(LuaWriter, WritesEachValueInOneForm) {
  struct Case {
    const char* source;
    std::string text;
  };
  for (const Case& c : {
           Case{"{}", "{}"},
           {"{[3] = 'c', [1] = 'a', [2] = 'b'}", "{\n  \"a\",\n  \"b\",\n  \"c\",\n}"},
           {"{[3] = 3, [1] = 1}", "{\n  [1] = 1,\n  [3] = 3,\n}"},
           {"{1, [0] = 0}", "{\n  [0] = 0,\n  [1] = 1,\n}"},
           {"{x = 1, 7, [0.5] = 2}", "{\n  [0.5] = 2,\n  [1] = 7,\n  x = 1,\n}"},
           {"{['end'] = 1, ['goto'] = 2, _a1 = 3, ['1a'] = 4, ['a-b'] = 5, B = 6, [''] = 7}",
            "{\n  [\"\"] = 7,\n  [\"1a\"] = 4,\n  B = 6,\n  _a1 = 3,\n  [\"a-b\"] = 5,\n  [\"end\"] = 1,\n"
            "  [\"goto\"] = 2,\n}"},
           {"{a = {b = {true}}}", "{\n  a = {\n    b = {\n      true,\n    },\n  },\n}"},
           {R"('\0\7\27\127\200 \\ " \' \r\n\t')", "\"\\000\\007\\027\x7f\xc8 \\\\ \\\" ' \\r\\n\\t\""},
           {"{0.1, 1/3, 1e15, 0.00001, -1, 0.0001, 99999999999999}",
            "{\n  0.1,\n  0.33333333333333,\n  1e+15,\n  1e-05,\n  -1,\n  0.0001,\n  99999999999999,\n}"},
           {"-1 * 0", "-0"},
           {"nil", "nil"},
       }) {
    SCOPED_TRACE(c.source);
    EXPECT_EQ(LuaWriter::encode(made(c.source)), "return " + c.text + "\n");
  }
}

// A table used twice loses its identity but is still written. A cycle would never end, and
// functions, infinities, NaN and boolean keys are refused.
TEST(LuaWriter, WritesASharedTableTwiceAndRefusesWhatCannotBeReadBack) {
  EXPECT_EQ(LuaWriter::encode(made("(function() local t = {1} return {t, t} end)()")),
            "return {\n  {\n    1,\n  },\n  {\n    1,\n  },\n}\n");
  for (const char* source : {"(function() local t = {} t.inner = {t} return t end)()", "{print}", "{1/0}", "{0/0}",
                             "{[true] = 1}", "{[1/0] = 1}"}) {
    SCOPED_TRACE(source);
    EXPECT_THROW(LuaWriter::encode(made(source)), Error);
  }
}

TEST(LuaWriter, RefusesAModuleThatTheGameWouldNotRead) {
  MemoryStore files;
  // The loop wraps the innermost table 32 times, giving 33 levels. The refusal must come before a
  // file exists.
  const Value deep = made("(function() local t = {} for _ = 1, 32 do t = {t} end return t end)()");
  EXPECT_THAT(raised([&] { LuaWriter::write(CacheFs("", files), "deep.lua", deep); }),
              testing::StartsWith("could not write deep.lua"));
  EXPECT_FALSE(files.info("deep.lua"));
}

TEST(LuaWriter, TellsWhichFileCouldNotBeWritten) {
  MemoryStore files;
  // A file named oxa takes the place of the folder, so the folder cannot be created.
  ASSERT_TRUE(files.write("oxa", "in the way"));
  EXPECT_THAT(raised([&] { LuaWriter::write(CacheFs("oxa/", files), "data/generated/maps.lua", Table::make()); }),
              testing::StartsWith("could not write data/generated/maps.lua: could not create "));
}

}  // namespace
}  // namespace kirvane
