/*
 * Turns heap values into JSON text and JSON text back into values. Encoding walks a value
 * recursively and appends to one string; a value it refuses raises Error. Decoding descends the
 * same way over a view of the input with a single position. It throws Failure from whatever depth
 * it has reached, and decode turns that into a failed Result. Both directions pass the depth along
 * as a parameter, so that siblings don't add up.
 */
#include "base/text/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/NumberText.h"
#include "base/text/ShortLine.h"
#include "base/text/Utf8.h"

namespace kirvane {

namespace {

constexpr int DEEPEST_WRITTEN = 200;  // where a table that contains itself is stopped
// Enough for any finite double to be read back as the same one.
constexpr int NUMBER_DIGITS = 17;
constexpr size_t PREVIEW_BYTES = 60;
// The two run in step: a backslash and the letter at an index stand for the byte at that index.
// The five that are also written have to come first.
constexpr std::string_view JSON_ESCAPE_LETTERS = "\"\\nrtbf/", JSON_ESCAPED_BYTES = "\"\\\n\r\t\b\f/";
constexpr size_t WRITTEN_ESCAPES = 5;  // the rest is only read

class JsonWriter {
 public:
  std::string text;

  void write(const Value& value, int depth) {
    switch (value.kind()) {
      case Kind::absent:
        text += "null";
        return;
      case Kind::boolean:
        text += value.shown();
        return;
      case Kind::number:
        text += std::isfinite(value.number()) ? numberText(value.number(), NUMBER_DIGITS) : "null";
        return;
      case Kind::text:
        return writeText(value.text());
      case Kind::table:
        // The null marker is itself an empty table, so it has to be recognised before writeTable,
        // which would make [] of it.
        return value.is(Json::null()) ? write({}, depth) : writeTable(Table(value), depth + 1);
      default:
        refuse(value);
    }
  }

 private:
  [[noreturn]] static void refuse(const Value& value) {
    throw Error(std::string("cannot encode ") + kindName(value.kind()));
  }

  void writeText(std::string_view bytes) {
    text += '"';
    for (const char c : bytes) {
      if (const size_t escape = JSON_ESCAPED_BYTES.find(c); escape < WRITTEN_ESCAPES)
        text += {'\\', JSON_ESCAPE_LETTERS[escape]};
      else if (isControl(c))
        text += formatText("\\u%04x", static_cast<int>(c));
      else
        text += c;
    }
    text += '"';
  }

  void writeTable(const Table& table, int depth) {
    if (depth > DEEPEST_WRITTEN) throw Error("cannot encode a table that contains itself");
    if (table.get(1).absent() && !table.empty()) return writeObject(table, depth);
    text += '[';
    Value element;
    // Stops at the first gap: with 1, 2 and 4 filled, two elements are written.
    for (int index = 1; !(element = table.get(index)).absent(); index++) {
      if (index > 1) text += ',';
      write(element, depth);
    }
    text += ']';
  }

  void writeObject(const Table& table, int depth) {
    std::vector<std::pair<std::string, Value>> members;
    for (auto& [key, value] : table.entries()) {
      // Relies on the order of Kind, where whatever can be a name comes no later than text.
      if (key.kind() > Kind::text) refuse(key);
      members.emplace_back(key.shown(), std::move(value));
    }
    std::sort(members.begin(), members.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    // The opening brace goes out in place of a first comma, so there must be a member; writeTable
    // keeps empty tables away.
    char before = '{';
    for (const auto& [name, value] : members) {
      text += std::exchange(before, ',');
      writeText(name);
      text += ':';
      write(value, depth);
    }
    text += '}';
  }
};

class JsonReader {
 public:
  explicit JsonReader(std::string_view text) : text_(text) {}

  Value read(int depth) {
    // Scalars take a level too: in [[1]] the number is at level 3.
    if (++depth > Json::MAX_DEPTH) throw Failure{"json nested too deeply"};
    skipBlanks();
    if (take("\"")) return readText();
    if (take("{")) return readObject(depth);
    if (take("[")) return readArray(depth);
    if (take("true")) return true;
    if (take("false")) return false;
    if (take("null")) return {};
    if (next() == 't' || next() == 'f' || next() == 'n') throw Failure{"expected true, false or null"};
    return readNumber();
  }

 private:
  // The zero at the end is no digit and no escape letter, so callers need no check of their own
  // for the end.
  char next() const { return at_ < text_.size() ? text_[at_] : '\0'; }
  bool take(std::string_view word) {
    if (!text_.substr(at_).starts_with(word)) return false;
    at_ += word.size();
    return true;
  }
  // Without the min, trailing blanks would set the position to npos, and the next substr would
  // raise.
  void skipBlanks() { at_ = std::min(text_.find_first_not_of(" \t\r\n", at_), text_.size()); }
  bool takeMark(std::string_view mark) {
    skipBlanks();
    return take(mark);
  }
  bool takeDigits() {
    const size_t start = at_;
    while (isDigit(next())) at_++;
    return at_ > start;
  }

  Table readObject(int depth) {
    Table object = Table::make();
    if (takeMark("}")) return object;
    do {
      if (!takeMark("\"")) throw Failure{"expected a member name"};
      const Value name = readText();
      if (!takeMark(":")) throw Failure{"expected :"};
      object.set(name, read(depth));
    } while (takeMark(","));
    // The takeMark that looked for a comma has already skipped the blanks.
    if (!take("}")) throw Failure{"expected , or }"};
    return object;
  }

  Table readArray(int depth) {
    Table array = Table::make();
    if (takeMark("]")) return array;
    int length = 0;
    do {
      // The index goes up only for what is stored: [1,null,3] puts 3 at 2, without a gap.
      if (const Value element = read(depth); !element.absent()) array.set(++length, element);
    } while (takeMark(","));
    if (!take("]")) throw Failure{"expected , or ]"};
    return array;
  }

  // Also gets whatever begins no other value, hence the complaint about a character. Digits are
  // required before a point but not after it: 1. is read, .5 is refused. The minus is kept apart
  // because numeralValue takes no sign.
  double readNumber() {
    const std::string_view first = text_.substr(at_, 1);
    const bool negative = take("-");
    const size_t start = at_;
    if (!takeDigits()) throw Failure{formatText("unexpected character '%s'", first)};
    if (take(".")) takeDigits();
    // A sign is tried even without an exponent, so that 1+2 is malformed and not a 1 with
    // something behind it.
    const bool exponent = take("e") || take("E"), sign = take("+") || take("-");
    if (exponent ? !takeDigits() : sign) throw Failure{"malformed number"};
    const double size = numeralValue(text_.substr(start, at_ - start));
    return negative ? -size : size;
  }

  std::string readText() {
    std::string bytes;
    for (;;) {
      const size_t end = text_.find_first_of("\"\\", at_);
      if (end == text_.npos) throw Failure{"unterminated string"};
      // Copies the whole run up to the quote or backslash at once.
      bytes += text_.substr(at_, end - at_);
      at_ = end + 1;
      if (text_[end] == '"') break;
      readEscape(bytes);
    }
    if (!isUtf8(bytes)) throw Failure{"invalid UTF-8 string"};
    return bytes;
  }

  void readEscape(std::string& bytes) {
    if (take("u")) {
      bytes += toUtf8(readCodePoint());
      return;
    }
    const size_t escape = JSON_ESCAPE_LETTERS.find(next());
    if (escape == JSON_ESCAPE_LETTERS.npos) throw Failure{"invalid string escape"};
    bytes += JSON_ESCAPED_BYTES[escape];
    at_++;
  }

  // Unsigned differences wrap, so one comparison tests both ends of a range, and the 0 for a
  // missing second half fails it too. D83D and DE00 give 0x10000 + 0x3D * 0x400 + 0x200 = 0x1F600.
  char32_t readCodePoint() {
    constexpr unsigned HIGH = 0xD800, LOW = 0xDC00, SPAN = 0x400;
    const unsigned code = readCodeUnit("invalid Unicode escape");
    if (code - LOW < SPAN) throw Failure{"unpaired low surrogate"};
    if (code - HIGH >= SPAN) return code;
    const unsigned low = take("\\u") ? readCodeUnit("invalid low surrogate escape") : 0;
    if (low - LOW >= SPAN) throw Failure{"unpaired high surrogate"};
    return 0x10000 + (code - HIGH) * SPAN + (low - LOW);
  }

  unsigned readCodeUnit(const char* otherwise) {
    const std::string_view digits = text_.substr(at_, 4);
    unsigned code = 0;
    // Parsing stops at the first byte that is no hex digit, so a distance of 4 means four digits;
    // a view cut short by the end of the text fails likewise.
    if (std::from_chars(digits.data(), digits.data() + digits.size(), code, 16).ptr - digits.data() != 4)
      throw Failure{otherwise};
    at_ += 4;
    return code;
  }

  std::string_view text_;
  size_t at_ = 0;
};

}  // namespace

Table Json::null() {
  static thread_local const Table marker = Table::make();
  return marker;
}

std::string Json::encode(const Value& value) {
  JsonWriter writer;
  writer.write(value, 0);
  // A member isn't moved by a plain return; this spares a copy of the text.
  return std::move(writer.text);
}

Result<Value> Json::decode(std::string_view text, size_t maxBytes) {
  if (text.size() > maxBytes) return Failure{formatText("json input is %d bytes (max %d)", text.size(), maxBytes)};
  try {
    return JsonReader(text).read(0);
  } catch (const Failure& failure) {
    return failure;
  }
}

std::optional<std::string> Json::describeUnexpected(std::string_view body) {
  body = trimmed(body);
  if (body.empty()) return "the response was empty, not JSON";
  // Goes by the first byte alone, so broken JSON that opens with a brace gives nothing too.
  if (body[0] == '{' || body[0] == '[') return std::nullopt;
  return formatText("the response was %s, not JSON (it starts with %q)", body[0] == '<' ? "an HTML page" : "plain text",
                    shortLine(body, PREVIEW_BYTES));
}

}  // namespace kirvane
