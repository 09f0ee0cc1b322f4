/*
 * Reads a literal table from text by recursive descent, without running it as code. `read` turns
 * away bytecode and oversized text, then has a `DataTextReader` walk the source: each value is
 * pushed onto the Lua stack and then stored in the table beneath it, so the finished table ends on
 * top. A refusal at any depth is thrown, and `read` turns it into a failure with the position.
 * Counters for fields, escapes and text bytes run across the whole text, not per table. `readFile`
 * is separate: it fetches the source text within a size limit and parses nothing.
 */
#include "base/text/DataText.h"

#include <algorithm>
#include <cmath>

#include "base/Heap.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/NumberText.h"

namespace kirvane {

namespace {

constexpr std::string_view RESERVED[] = {"and", "break",    "do",     "else", "elseif", "end",   "false",
                                         "for", "function", "if",     "in",   "local",  "nil",   "not",
                                         "or",  "repeat",   "return", "then", "true",   "until", "while"};

// The length of a long bracket's opening, such as "[==[", or 0 when there is none.
size_t longOpening(std::string_view text, size_t at) {
  if (at >= text.size() || text[at] != '[') return 0;
  size_t end = at + 1;
  while (end < text.size() && text[end] == '=') end++;
  // For "[==[" this is 4, so the level, the number of '=' signs, is the result less 2.
  return end < text.size() && text[end] == '[' ? end + 1 - at : 0;
}

std::string withPlainLineBreaks(std::string text) {
  // Pairs go first: were a lone '\r' replaced before them, "\r\n" would become two line breaks.
  for (std::string_view lineBreak : {"\r\n", "\n\r", "\r"}) {
    std::string result;
    size_t from = 0;
    for (size_t at; (at = text.find(lineBreak, from)) != text.npos; from = at + lineBreak.size())
      result.append(text, from, at - from) += '\n';
    text = result.append(text, from);
  }
  return text;
}

// One pass over the text. Every value it reads lands on top of the heap's stack.
class DataTextReader {
 public:
  DataTextReader(std::string_view text, const DataTextLimits& limits) : text_(text), limits_(limits) {}

  // Leaves the recursion from any depth. The reason is not copied, so pass a string literal.
  struct Refused {
    const char* reason;
  };
  size_t position() const { return at_ + 1; }

  void readChunk() {
    skipTrivia();
    if (readName() != "return") refuse("data must start with 'return'");
    readValue(1);
    if (!lua_istable(lua_, -1)) refuse("data chunk did not return a table");
    skipTrivia();
    if (next() == ';') at_++;
    skipTrivia();
    if (at_ < text_.size()) refuse("unexpected code after the data table");
  }

 private:
  [[noreturn]] void refuse(const char* reason) { throw Refused{reason}; }
  [[noreturn]] void refuseAt(size_t at, const char* reason) {
    at_ = at;
    refuse(reason);
  }
  // The '\0' at the end is in none of the classes that the scanning loops look for, so they stop
  // there. A zero byte in the text looks the same, so compare `at_` with the size where the end
  // itself matters.
  char next() const { return at_ < text_.size() ? text_[at_] : '\0'; }

  void skipTrivia() {
    while (at_ < text_.size()) {
      if (isSpace(text_[at_])) {
        at_++;
      } else if (text_.substr(at_, 2) == "--") {
        at_ += 2;
        if (longOpening(text_, at_))
          readLongBracket();
        else
          at_ = std::min(text_.find_first_of("\n\r", at_), text_.size());
      } else {
        return;
      }
    }
  }

  std::string_view readName() {
    if (!isNameStart(next())) refuse("expected an identifier");
    const size_t start = at_;
    while (isNamePart(next())) at_++;
    return text_.substr(start, at_ - start);
  }

  // Pushes exactly one value or throws. `depth` is the level that a table found here would have.
  void readValue(size_t depth) {
    skipTrivia();
    const char c = next();
    if (c == '{') return readTable(depth);
    if (c == '"' || c == '\'') return readQuoted();
    if (c == '-') {
      at_++;
      skipTrivia();
      return lua_pushnumber(lua_, -readNumeral());
    }
    if (isDigit(c) || c == '.') return lua_pushnumber(lua_, readNumeral());
    if (isNameStart(c)) return readWord();
    if (!longOpening(text_, at_)) refuse("expected a literal value");
    const std::string content = withPlainLineBreaks(std::string(readLongBracket()));
    countText(content.size());
    lua_pushlstring(lua_, content.data(), content.size());
  }

  void readWord() {
    const std::string_view word = readName();
    if (word != "true" && word != "false" && word != "nil") refuse("only literal values are allowed in generated data");
    word == "nil" ? lua_pushnil(lua_) : lua_pushboolean(lua_, word == "true");
  }

  void readTable(size_t depth) {
    if (depth > limits_.maxDepth) refuse("data is nested too deeply");
    // Each open level keeps its table, and perhaps a key, on the stack while deeper ones are read,
    // so each asks for room of its own.
    if (!lua_checkstack(lua_, 8)) refuse("data is nested too deeply");
    at_++;
    lua_newtable(lua_);
    int position = 0;
    for (skipTrivia(); next() != '}'; skipTrivia()) {
      if (at_ >= text_.size()) refuse("unfinished table");
      if (++nodes_ > limits_.maxNodes) refuse("data has too many entries");
      // Fields are stored as they are read, so of two with the same key the later one stays.
      if (readKey(depth)) {
        readValue(depth + 1);
        lua_rawset(lua_, -3);
      } else {
        readValue(depth + 1);
        // A nil takes up a position too: `{1, nil, 3}` fills 1 and 3.
        lua_rawseti(lua_, -2, ++position);
      }
      skipTrivia();
      if (next() == ',' || next() == ';')
        at_++;
      else if (next() != '}')
        refuse("expected ',' or '}' after table field");
    }
    at_++;
  }

  // False, with nothing read, when the field has none.
  bool readKey(size_t depth) {
    if (next() == '[') return readBracketedKey(depth);
    if (!isNameStart(next())) return false;
    const size_t start = at_;
    const std::string_view name = readName();
    skipTrivia();
    // Without '=' the name is a value, such as the `true` in `{true}`, so it is given back for
    // `readValue` to judge.
    if (next() != '=') {
      at_ = start;
      return false;
    }
    if (std::ranges::find(RESERVED, name) != std::end(RESERVED)) refuse("Lua keywords cannot be bare table keys");
    at_++;
    lua_pushlstring(lua_, name.data(), name.size());
    return true;
  }

  bool readBracketedKey(size_t depth) {
    const char after = at_ + 1 < text_.size() ? text_[at_ + 1] : '\0';
    // Taken as the start of a long string, as in `{[[text]]}`, which is a value and not a key.
    if (after == '[' || after == '=') return false;
    at_++;
    // A table in this place is read in full before its type refuses it, so it too must count
    // towards the depth.
    readValue(depth + 1);
    const int type = lua_type(lua_, -1);
    if (type != LUA_TSTRING && type != LUA_TNUMBER) refuse("table keys must be finite numbers or strings");
    skipTrivia();
    if (next() != ']') refuse("expected ']' after table key");
    at_++;
    skipTrivia();
    if (next() != '=') refuse("expected '=' after table key");
    at_++;
    return true;
  }

  // `at_` stands where the bytes begin, and in the end where they broke the limit.
  void countText(size_t bytes) {
    // `textBytes_` never exceeds the limit, so the subtraction cannot wrap, as a sum of the two
    // sizes could.
    if (bytes > limits_.maxStringBytes - textBytes_) refuse("decoded string data is too large");
    textBytes_ += bytes;
  }

  // Call it only where `longOpening` finds a bracket: with 0, `opening - 2` would wrap. It serves
  // comments too, so counting the text is left to the caller.
  std::string_view readLongBracket() {
    const size_t opening = longOpening(text_, at_);
    if (opening - 2 > limits_.maxLongBracketLevel) refuse("long-bracket delimiter is too large");
    size_t start = at_ + opening;
    const std::string closing = "]" + std::string(opening - 2, '=') + "]";
    const size_t end = text_.find(closing, start);
    if (end == text_.npos) refuse("unfinished long-bracket string");
    at_ = end + closing.size();
    // A line break right after the opening is no part of the text. The cut at `end` keeps this
    // look ahead off the closing bracket.
    const std::string_view first = text_.substr(start, std::min<size_t>(2, end - start));
    if (first == "\r\n" || first == "\n\r")
      start += 2;
    else if (first.starts_with('\n') || first.starts_with('\r'))
      start++;
    return text_.substr(start, end - start);
  }

  void readQuoted() {
    const char quote = text_[at_++];
    std::string decoded;
    for (;;) {
      size_t end = at_;
      while (end < text_.size() && text_[end] != quote && text_[end] != '\\' && text_[end] != '\n' &&
             text_[end] != '\r')
        end++;
      const std::string_view piece = text_.substr(at_, end - at_);
      countText(piece.size());
      at_ = end;
      if (at_ >= text_.size()) refuse("unfinished quoted string");
      if (text_[at_] == quote) {
        at_++;
        // Most texts have no escape and need no copy.
        if (!decoded.empty()) decoded += piece;
        // An empty `decoded` means that nothing, or only `\z` escapes, came before, so this piece
        // is the whole text.
        const std::string_view whole = decoded.empty() ? piece : std::string_view(decoded);
        return lua_pushlstring(lua_, whole.data(), whole.size());
      }
      if (text_[at_] != '\\') refuse("newline in a quoted string");
      decoded += piece;
      readEscape(decoded);
    }
  }

  void readEscape(std::string& decoded) {
    static constexpr std::string_view LETTERS = "abfnrtv\\\"'", MEANT = "\a\b\f\n\r\t\v\\\"'";
    if (++at_ >= text_.size()) refuse("unfinished string escape");
    if (++escapes_ > limits_.maxEscapes) refuse("data has too many string escapes");
    const char c = text_[at_];
    if (c == 'z') {
      at_++;
      while (isSpace(next())) at_++;
      return;
    }
    countText(1);
    if (const size_t letter = LETTERS.find(c); letter != LETTERS.npos) {
      decoded += MEANT[letter];
      at_++;
    } else if (c == '\n' || c == '\r') {
      decoded += '\n';
      at_++;
      // An unlike pair, such as "\r\n", is one line break. Of two alike only the first is escaped,
      // and the second is refused as a bare newline.
      if ((next() == '\n' || next() == '\r') && next() != c) at_++;
    } else if (isDigit(c)) {
      // Takes three digits at most: `\0651` is 'A' followed by '1'.
      const size_t start = at_;
      int byte = 0;
      while (at_ < start + 3 && isDigit(next())) byte = byte * 10 + text_[at_++] - '0';
      if (byte > 255) refuseAt(start, "invalid decimal string escape");
      decoded += static_cast<char>(byte);
    } else if (c == 'x') {
      const std::string_view digits = text_.substr(at_ + 1, 2);
      if (digits.size() < 2 || !isHexDigit(digits[0]) || !isHexDigit(digits[1]))
        refuse("invalid hexadecimal string escape");
      decoded += static_cast<char>(static_cast<int>(numeralValue("0x" + std::string(digits))));
      at_ += 3;
    } else {
      refuse("unsupported string escape");
    }
  }

  double readNumeral() {
    const size_t start = at_;
    // Setting bit 32 turns 'X' into 'x'. Only whole hexadecimal numbers are read: `0x1.8` ends
    // before the point, which the caller then refuses.
    const bool hexadecimal = next() == '0' && at_ + 1 < text_.size() && (text_[at_ + 1] | 32) == 'x';
    if (hexadecimal) {
      at_ += 2;
      while (isHexDigit(next())) at_++;
      if (at_ == start + 2) refuseAt(start, "invalid hexadecimal number");
    } else {
      readDecimal(start);
    }
    const std::string_view numeral = text_.substr(start, at_ - start);
    if (numeral.size() > limits_.maxNumberBytes) refuseAt(start, "numeric literal is too large");
    const double value = numeralValue(numeral);
    if (!std::isfinite(value)) refuseAt(start, "invalid or non-finite number");
    return value;
  }

  // Digits may be missing on one side of the point but not on both: `5.` and `.5` pass, `.` does
  // not.
  void readDecimal(size_t start) {
    auto skipDigits = [&] {
      const size_t from = at_;
      while (isDigit(next())) at_++;
      return at_ - from;
    };
    size_t digits = skipDigits();
    if (next() == '.') {
      at_++;
      digits += skipDigits();
    }
    if (!digits) refuseAt(start, "invalid number");
    if (next() != 'e' && next() != 'E') return;
    at_++;
    if (next() == '+' || next() == '-') at_++;
    if (!skipDigits()) refuseAt(start, "invalid number exponent");
  }

  std::string_view text_;
  const DataTextLimits& limits_;
  lua_State* lua_ = currentLua();
  size_t at_ = 0, nodes_ = 0, escapes_ = 0, textBytes_ = 0;
};

}  // namespace

Result<Table> DataText::read(std::string_view source, const std::string& name, const DataTextLimits& limits,
                             const std::string& bytecodeMessage) {
  if (source.starts_with('\x1b')) return Failure{name + ": " + bytecodeMessage};
  if (source.size() > limits.maxBytes) return Failure{name + ": data source is too large"};
  // The reader pops nothing when it refuses, so the mark is taken before its first push.
  const StackMark mark;
  DataTextReader reader(source, limits);
  try {
    reader.readChunk();
  } catch (const DataTextReader::Refused& refused) {
    return Failure{formatText("%s:%d: %s", name, reader.position(), refused.reason)};
  }
  return Table(Value::fromStack(currentLua(), -1));
}

DataSource DataText::readFile(FileStore& files, const std::string& path, size_t maxBytes, const std::string& name) {
  using enum DataSource::Status;
  const std::string prefix = (name.empty() ? "@" + path : name) + ": ";
  const DataSource large{tooLarge, "", prefix + "data source is too large"};
  const auto there = files.info(path);
  // Something there that is no file counts as unavailable, and so does a path known to be missing.
  // Any other lack of information is a read error.
  if (!there || there->type != FileInfo::Type::file)
    return {there || files.isMissing(path) ? unavailable : readError, "", prefix + "data source does not exist"};
  if (static_cast<size_t>(there->size) > maxBytes) return large;
  // It may have grown since, or an archive may lie about it. One byte too many tells.
  auto text = files.read(path, std::max(maxBytes, maxBytes + 1));
  if (!text) return {readError, "", prefix + text.message()};
  if (text->size() > maxBytes) return large;
  return {ok, std::move(*text), ""};
}

}  // namespace kirvane
