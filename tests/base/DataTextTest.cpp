/*
 * Checks the reader that takes data written as Lua tables without running it, then the loading of
 * such files from a store and the compiling of mod code. Most cases compare one line of text,
 * either the table that was read or the message of the refusal. The stores are small doubles that
 * fail or lie in one particular way, which shows which status a caller gets for it.
 */
#include "base/text/DataText.h"

#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "base/ModSource.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

std::string repeated(const std::string& text, size_t times) {
  std::string result;
  for (size_t i = 0; i < times; i++) result += text;
  return result;
}
// The fields of a table in the order of their keys, as "1=a name=b".
std::string shown(const Table& table) {
  // The map sorts the fields by their text, so the result does not depend on the table's own
  // order.
  std::map<std::string, std::string> fields;
  for (const auto& [key, value] : table.entries())
    fields[key.shown()] = value.kind() == Kind::table ? "{" + shown(Table(value)) + "}" : value.shown();
  std::string result;
  for (const auto& [key, value] : fields) result += (result.empty() ? "" : " ") + key + "=" + value;
  return result;
}
// Gives the table or the message as the same kind of text, so a case that unexpectedly fails shows
// its reason.
std::string outcome(const std::string& text, const DataTextLimits& limits = {}) {
  const auto data = DataText::read(text, "data", limits);
  return data ? shown(*data) : data.message();
}

TEST(DataText, ReadsWhatTheModLanguageWrites) {
  struct Case {
    const char* text;
    const char* expected;
  };
  // When a key occurs twice the later field wins, whether it is written out or counted by
  // position. A nil is not stored but takes up its position, so the 2 after it has key 2. A
  // decimal escape takes three digits at most: \0012 is byte 1 followed by the character 2. A line
  // break right after an opening long bracket is dropped.
  for (const Case& c :
       {Case{"return{}", ""}, Case{"-- made by us\n return { } ; --[[ the\nend ]]", ""},
        Case{"return {name = 'a', [\"my key\"] = \"b\", 7, {8; 9}, on = true, goto = false,}",
             "1=7 2={1=8 2=9} goto=false my key=b name=a on=true"},
        Case{"return {[1] = 'key', 'place'}", "1=place"}, Case{"return {'place', [1] = 'key'}", "1=key"},
        Case{"return {nil, 2, a = 1, a = 3}", "2=2 a=3"},
        Case{"return {- \n5, -0x10, .5, 5., 08, 1e3, 0x1F, 1e-999}", "1=-5 2=-16 3=0.5 4=5 5=8 6=1000 7=31 8=0"},
        Case{"return {\"\\65\\0012\\x41\\z \n  \\\"'\\\r\n\"}", "1=A\0012A\"'\n"},
        Case{"return {[==[\r\nx\r\n\ry]]]==], [[\n\n]]}", "1=x\ny]] 2=\n"}}) {
    SCOPED_TRACE(c.text);
    EXPECT_EQ(outcome(c.text), c.expected);
  }
}

TEST(DataText, TellsWhereAndWhyItRefuses) {
  struct Case {
    std::string text, expected;
  };
  // The number in a message is a position in bytes counted from 1, not a line: in "return {,}" the
  // comma is byte 9. Text that ends too early is reported one past its last byte, and a bad escape
  // at the byte after its backslash. Bytecode is refused before reading starts, so its message has
  // no position.
  for (const Case& c : {Case{"", "data:1: expected an identifier"},
                        Case{"give {}", "data:5: data must start with 'return'"},
                        Case{"return 5", "data:9: data chunk did not return a table"},
                        Case{"return nil", "data:11: data chunk did not return a table"},
                        Case{"return {};;", "data:11: unexpected code after the data table"},
                        Case{"return {os.exit()}", "data:11: only literal values are allowed in generated data"},
                        Case{"return {1 + 1}", "data:11: expected ',' or '}' after table field"},
                        Case{"return {,}", "data:9: expected a literal value"},
                        Case{"return {1,", "data:11: unfinished table"},
                        Case{"return {end = 1}", "data:13: Lua keywords cannot be bare table keys"},
                        Case{"return {[true] = 1}", "data:14: table keys must be finite numbers or strings"},
                        Case{"return {[1 = 1}", "data:12: expected ']' after table key"},
                        Case{"return {[1] 1}", "data:13: expected '=' after table key"},
                        Case{"return {'a\nb'}", "data:11: newline in a quoted string"},
                        Case{"return {'a", "data:11: unfinished quoted string"},
                        Case{"return {'\\", "data:11: unfinished string escape"},
                        Case{"return {'\\256'}", "data:11: invalid decimal string escape"},
                        Case{"return {'\\x4'}", "data:11: invalid hexadecimal string escape"},
                        Case{"return {'\\u'}", "data:11: unsupported string escape"},
                        Case{"return {[=[x]]}", "data:9: unfinished long-bracket string"},
                        Case{"return {0x}", "data:9: invalid hexadecimal number"},
                        Case{"return {0x1.8}", "data:12: expected ',' or '}' after table field"},
                        Case{"return {.}", "data:9: invalid number"},
                        Case{"return {- -1}", "data:11: invalid number"},
                        Case{"return {1e}", "data:9: invalid number exponent"},
                        Case{"return {1e999}", "data:9: invalid or non-finite number"},
                        Case{"\x1bLJ", "data: Lua data must be source, not bytecode"}}) {
    SCOPED_TRACE(c.text);
    EXPECT_EQ(outcome(c.text), c.expected);
  }
}

// What is just within a limit is read, and one more is refused.
TEST(DataText, KeepsItsLimits) {
  struct Case {
    DataTextLimits limits;
    std::string within, beyond, reason;
  };
  // The longest delimiter allowed. The case beyond it adds one more sign and stands in a comment,
  // where the limit holds as well.
  const std::string equals(32, '=');
  // Nodes count nested tables and nil too: {1, {2}} makes 3 and {nil, {2, nil}} makes 4. Escapes
  // are added up over all strings. String bytes are counted after decoding, so ab, \65 and b make
  // 4; a bare key such as a1 is free, but the quoted key a brings the sum to 5.
  for (const Case& c :
       {Case{{.maxBytes = 9}, "return {}", "return { }", "data: data source is too large"},
        Case{{},
             "return " + repeated("{", 32) + repeated("}", 32),
             "return " + repeated("{", 33) + repeated("}", 33),
             "nested too deeply"},
        Case{{.maxNodes = 3}, "return {1, {2}}", "return {nil, {2, nil}}", "too many entries"},
        Case{{.maxEscapes = 2}, "return {'\\n\\z '}", "return {'\\n', '\\n\\n'}", "too many string escapes"},
        Case{{},
             "return {[" + equals + "[a]" + equals + "]}",
             "return {} --[=" + equals + "[a]=" + equals + "]",
             "delimiter is too large"},
        Case{{},
             "return {" + std::string(128, '1') + "}",
             "return {" + std::string(129, '1') + "}",
             "numeric literal is too large"},
        Case{{.maxStringBytes = 4},
             "return {a1 = 'ab', '\\65', [[b]]}",
             "return {['a'] = 'ab', '\\65', [[b]]}",
             "decoded string data is too large"}}) {
    SCOPED_TRACE(c.reason);
    EXPECT_TRUE(DataText::read(c.within, "data", c.limits)) << outcome(c.within, c.limits);
    EXPECT_THAT(outcome(c.beyond, c.limits), HasSubstr(c.reason));
  }
}

// Unavailable is the only status that lets a caller try another place. A file that exists but is
// broken or too large must not be quietly replaced by another copy.
TEST(DataText, OnlyAMissingFileMayBeLookedForElsewhere) {
  struct Unreadable : MemoryStore {
    Result<std::string> read(const std::string&) override { return Failure{"broken disk"}; }
  } unreadable;
  struct Away : MemoryStore {
    // Nothing is ever written to this store, so reading fails, but it does not confirm that the
    // file is missing. That has to count as a read error.
    bool isMissing(const std::string&) override { return false; }
  } away;
  MemoryStore files;
  ASSERT_TRUE(files.createFolder("data"));
  // The cast gives both pointers one type, which the braced list needs.
  for (MemoryStore* store : {&files, static_cast<MemoryStore*>(&unreadable)})
    ASSERT_TRUE(store->write("maps.lua", "return {}"));
  using enum DataSource::Status;
  EXPECT_EQ(DataText::readFile(files, "maps.lua").text, "return {}");
  EXPECT_EQ(DataText::readFile(files, "none.lua").status, unavailable);
  EXPECT_EQ(DataText::readFile(files, "data").status, unavailable);
  // The file has 9 bytes, one more than this limit.
  EXPECT_EQ(DataText::readFile(files, "maps.lua", 8).status, tooLarge);
  EXPECT_EQ(DataText::readFile(unreadable, "maps.lua").status, readError);
  EXPECT_EQ(DataText::readFile(away, "maps.lua").status, readError);
  EXPECT_EQ(DataText::readFile(unreadable, "maps.lua").message, "@maps.lua: broken disk");
}

// The reported size cannot be relied on, so the read itself is capped. It asks for 101 bytes with
// a limit of 100: the extra byte tells a file that is too large from one that just fits. With
// SIZE_MAX that extra byte must not make the count wrap round to 0.
TEST(DataText, NeverReadsMuchOfAFileThatIsLargerThanItSays) {
  struct Lying : MemoryStore {
    size_t handedOut = 0;
    std::optional<FileInfo> info(const std::string&) override { return FileInfo{}; }
    Result<std::string> read(const std::string& path) override { return read(path, 1'000'000, 0); }
    Result<std::string> read(const std::string&, size_t most, size_t) override {
      return std::string(handedOut = std::min<size_t>(most, 1'000'000), ' ');
    }
  } archive;
  EXPECT_EQ(DataText::readFile(archive, "maps.lua", 100).status, DataSource::Status::tooLarge);
  EXPECT_EQ(archive.handedOut, 101u);
  EXPECT_EQ(DataText::readFile(archive, "maps.lua", SIZE_MAX).text.size(), 1'000'000u);
}

// Without globals even print is unknown; the code still compiles and fails only when it runs.
// Errors of the compiler name the file without its @ and give a line, while the refusal of
// bytecode keeps the name as passed.
TEST(ModSource, KnowsOnlyTheNamesItIsGiven) {
  Table globals = Table::make({{"answer"_n, 42}});
  EXPECT_EQ((*compileModSource("return answer", "=mod", globals))({})[0].integer(), 42);
  EXPECT_THROW(ModCode::run(*compileModSource("return print('x')"), {}), Error);
  EXPECT_THAT(compileModSource("x = = 1", "@mods/a.lua").message(), StartsWith("mods/a.lua:1:"));
  EXPECT_EQ(compileModSource("\x1bLJ", "@a.lua", {}, "source only").message(), "@a.lua: source only");
}

}  // namespace
}  // namespace kirvane
