/*
 * Turns saved text back into heap values with a recursive descent parser, so the text is read but
 * never run. decode checks the size, lets StateReader walk the text once and takes the result from
 * the top of the Lua stack. The methods for values and keys start at at_, leave it behind what
 * they took and push one value each; readTable then joins key and value into the table beneath
 * them. What the reader refuses is thrown as a Failure, which decode catches and returns.
 */
#include <algorithm>

#include "base/Heap.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/NumberText.h"
#include "base/text/SaveSerializer.h"

namespace kirvane {

namespace {

constexpr int SMALL_LIST = 4, SMALL_RECORD = 8;
// The character after a backslash is looked up in the first string and the byte at the same index
// is taken from the second, so both must keep the same length and order. The n at index 2 gives
// the line feed at index 2; an escaped line feed or carriage return gives a line feed too.
constexpr std::string_view ESCAPE_LETTERS = "\"\\nrtabfv\n\r", ESCAPED_BYTES = "\"\\\n\r\t\a\b\f\v\n\n";

// Takes what fits from the front of a token; false when nothing does.
bool takeAll(std::string_view& token, bool (*fits)(char)) {
  const size_t count = std::find_if_not(token.begin(), token.end(), fits) - token.begin();
  token.remove_prefix(count);
  return count > 0;
}

bool takeOneOf(std::string_view& token, std::string_view bytes) {
  if (token.empty() || bytes.find(token[0]) == bytes.npos) return false;
  token.remove_prefix(1);
  return true;
}

// Expects the sign to be gone already. Digits are needed on at least one side of the point, so 5.
// and .5 pass and a lone point does not; 1e fails for want of an exponent.
bool isNumeral(std::string_view token) {
  if (token.starts_with("0x") || token.starts_with("0X")) {
    token.remove_prefix(2);
    return takeAll(token, isHexDigit) && token.empty();
  }
  const bool whole = takeAll(token, isDigit), fraction = takeOneOf(token, ".") && takeAll(token, isDigit);
  if (!whole && !fraction) return false;
  if (!takeOneOf(token, "eE")) return token.empty();
  takeOneOf(token, "+-");
  return takeAll(token, isDigit) && token.empty();
}

// One pass over the text. Every value it reads lands on top of the heap's stack.
class StateReader {
 public:
  StateReader(std::string_view text, const SerializerLimits& limits) : text_(text), limits_(limits) {}

  void readWhole() {
    skipBlanks();
    const size_t start = at_;
    if (readName() != "return") failAt(start, "expected return");
    readValue(0);
    skipBlanks();
    if (at_ < text_.size()) fail("trailing content");
  }

 private:
  [[noreturn]] static void failAt(size_t at, const std::string& reason) {
    throw Failure{formatText("parse error at byte %d: %s", at + 1, reason)};
  }
  [[noreturn]] void fail(const std::string& reason) const { failAt(at_, reason); }
  // A zero byte stands for the end, but the text may hold one as well, which is why readText also
  // compares at_ with the size.
  char next() const { return at_ < text_.size() ? text_[at_] : '\0'; }

  void skipBlanks() {
    for (;;) {
      const char c = next();
      if (c == ' ' || c == '\n' || c == '\t' || c == '\r')
        at_++;
      else if (limits_.allowComments && text_.substr(at_, 2) == "--")
        at_ = std::min(text_.find('\n', at_), text_.size());
      else
        return;
    }
  }

  bool take(char mark) {
    skipBlanks();
    if (next() != mark) return false;
    at_++;
    return true;
  }

  // Bracketed keys count too, since readKey reads them through readValue.
  void countNode() {
    if (++nodes_ > limits_.maxNodes) fail("too many values");
  }

  std::string_view readName() {
    const size_t start = at_;
    while (isNamePart(next())) at_++;
    return text_.substr(start, at_ - start);
  }

  void readValue(size_t depth) {
    skipBlanks();
    const char c = next();
    if (isNameStart(c)) return readBoolean();
    if (c != '"' && c != '{' && c != '-' && c != '.' && !isDigit(c))
      fail(at_ < text_.size() ? "unexpected character" : "unexpected end of input");
    countNode();
    if (c == '{') return readTable(depth + 1);
    c == '"' ? readText() : readNumber();
  }

  void readBoolean() {
    const size_t start = at_;
    const std::string_view name = readName();
    if (name != "true" && name != "false") failAt(start, formatText("unexpected name '%s'", name));
    countNode();
    lua_pushboolean(lua_, name == "true");
  }

  void readNumber() {
    const size_t start = at_;
    while (at_ < text_.size() && next() != ',' && next() != ']' && next() != '}' && !isSpace(next())) at_++;
    std::string_view token = text_.substr(start, at_ - start);
    const bool negative = takeOneOf(token, "-");
    if (!isNumeral(token)) failAt(start, "malformed number");
    lua_pushnumber(lua_, negative ? -numeralValue(token) : numeralValue(token));
  }

  void readText() {
    bytes_.clear();
    for (at_++; next() != '"';) {
      if (at_ >= text_.size()) fail("unterminated string");
      bytes_ += next() == '\\' ? readEscape() : text_[at_++];
    }
    at_++;
    if (bytes_.size() > limits_.maxStringBytes) fail("string too long");
    lua_pushlstring(lua_, bytes_.data(), bytes_.size());
  }

  char readEscape() {
    const size_t start = at_++;
    // Up to three digits belong to the code: \065 is A, \0651 is A and then 1, and \256 is refused
    // because it does not fit into a byte.
    if (isDigit(next())) {
      int code = 0;
      while (at_ <= start + 3 && isDigit(next())) code = code * 10 + text_[at_++] - '0';
      if (code > 255) failAt(start, "escape out of range");
      return static_cast<char>(code);
    }
    const size_t escape = ESCAPE_LETTERS.find(next());
    if (escape == ESCAPE_LETTERS.npos) failAt(start, "bad string escape");
    at_++;
    return ESCAPED_BYTES[escape];
  }

  void readKey(size_t depth, int position) {
    if (take('[')) {
      // What could not be written again is not read either.
      if (take('{')) failAt(at_ - 1, "unexpected character");
      readValue(depth);
      if (!take(']')) fail("expected ]");
      if (!take('=')) fail("expected =");
      return;
    }
    const size_t start = at_;
    if (isNameStart(next())) {
      const std::string_view name = readName();
      if (take('=')) return lua_pushlstring(lua_, name.data(), name.size());
      if (!limits_.allowArray) fail("expected =");
    }
    if (!limits_.allowArray) fail("expected key");
    // A name without = behind it may be a value, such as true in {true, false}, so at_ goes back
    // for readValue to read it again.
    at_ = start;
    lua_pushinteger(lua_, position);
  }

  // Expects table, key and value on the stack. The copied key makes four, so -4 is the table;
  // rawget puts the stored value in place of the copy, and the pop leaves the three as they were.
  bool keyIsTaken() const {
    lua_pushvalue(lua_, -2);
    lua_rawget(lua_, -4);
    const bool taken = !lua_isnil(lua_, -1);
    lua_pop(lua_, 1);
    return taken;
  }

  void readTable(size_t depth) {
    // Each level is a level of C++ recursion too and keeps its table, key and value on the stack,
    // so depth and room are checked before anything is pushed. The outermost table has depth 1.
    if (depth > limits_.maxDepth || !lua_checkstack(lua_, 8)) fail("table nesting too deep");
    at_++;
    skipBlanks();
    // Most tables are small, and growing them step by step is what reading would spend its time on.
    lua_createtable(lua_, next() == '[' ? SMALL_LIST : 0, isNameStart(next()) ? SMALL_RECORD : 0);
    int position = 1;
    for (size_t entries = 1; !take('}'); entries++) {
      readKey(depth, position);
      // A written key that equals the next position uses it up: in {[1] = "a", "b"} the second
      // entry gets key 2 instead of a duplicate 1.
      if (lua_type(lua_, -1) == LUA_TNUMBER && lua_tonumber(lua_, -1) == position) position++;
      readValue(depth);
      if (keyIsTaken()) fail("duplicate table key");
      if (entries > limits_.maxTableEntries) fail("too many table entries");
      lua_rawset(lua_, -3);
      if (!take(',') && next() != '}') fail("expected , or }");
    }
  }

  lua_State* lua_ = currentLua();
  std::string_view text_;
  const SerializerLimits& limits_;
  size_t at_ = 0, nodes_ = 0;
  std::string bytes_;
};

}  // namespace

Result<Table> SaveSerializer::decode(std::string_view text, const SerializerLimits& limits) {
  if (text.size() > limits.maxBytes)
    return Failure{formatText("input is %d bytes (max %d)", text.size(), limits.maxBytes)};
  const StackMark mark;
  try {
    StateReader(text, limits).readWhole();
  } catch (const Failure& failure) {
    return failure;
  }
  Table root(Value::fromStack(currentLua(), -1));
  // readWhole accepts any kind of value, so a lone number or text gets this far and is turned down
  // here.
  if (root.absent()) return Failure{limits.rootName + " root must be a table"};
  return root;
}

}  // namespace kirvane
