/*
 * Turns a Value into the text of a Lua chunk that returns it, and stores that text in the cache.
 * Encoder walks the value recursively and appends to one string. For each table fieldsOf sorts the
 * entries, which makes the output independent of their stored order, and isList then decides
 * whether keys are written at all.
 */
#include "import/LuaWriter.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/text/Ascii.h"

namespace kirvane {

namespace {

constexpr std::string_view RESERVED[] = {"and",      "break",  "do",   "else", "elseif", "end",  "false", "for",
                                         "function", "goto",   "if",   "in",   "local",  "nil",  "not",   "or",
                                         "repeat",   "return", "then", "true", "until",  "while"};

// Whether a key can stand bare before the equals sign. A reserved word cannot, as end = 1 would
// not parse; addKey writes it as ["end"] instead.
bool isName(std::string_view text) {
  return !text.empty() && isNameStart(text[0]) && std::ranges::all_of(text, isNamePart) &&
         std::ranges::find(RESERVED, text) == std::end(RESERVED);
}

struct Field {
  bool named = false;
  double number = 0;
  std::string name;
  Value value;
};

// Numbers first, then names in the order of their bytes.
std::vector<Field> fieldsOf(const Table& table) {
  std::vector<Field> fields;
  for (auto& [key, value] : table.entries()) {
    const bool named = key.kind() == Kind::text;
    if (!named && (key.kind() != Kind::number || !std::isfinite(key.number())))
      throw Error("cannot serialize a key: " + key.shown());
    fields.push_back({named, key.number(), key.text(), std::move(value)});
  }
  std::ranges::sort(fields, {}, [](const Field& field) { return std::tie(field.named, field.number, field.name); });
  return fields;
}

// The keys are exactly 1 to their count.
bool isList(const std::vector<Field>& fields) {
  // Relies on the sorting in fieldsOf: keys 1, 2, 3 match their positions, while 1, 3 fail at the
  // second, where 2 is expected.
  for (size_t i = 0; i < fields.size(); i++)
    if (fields[i].named || fields[i].number != static_cast<double>(i + 1)) return false;
  return true;
}

struct Encoder {
  std::string text;
  std::vector<Table> open;  // the tables around the current value

  void addText(std::string_view bytes) {
    text += '"';
    // Control bytes get three digits, byte 7 as \007, so that a digit following in the text is not
    // read as part of the escape. The cast to unsigned keeps bytes from 128 up out of that branch
    // where char is signed; they are written as they are.
    for (char c : bytes) {
      if (c == '\\' || c == '"')
        text += {'\\', c};
      else if (c == '\n')
        text += "\\n";
      else if (c == '\r')
        text += "\\r";
      else if (c == '\t')
        text += "\\t";
      else if (static_cast<unsigned char>(c) < 32)
        text += {'\\', '0', static_cast<char>('0' + c / 10), static_cast<char>('0' + c % 10)};
      else
        text += c;
    }
    text += '"';
  }

  void add(const Value& value) {
    switch (value.kind()) {
      case Kind::number:
        // Leaves the switch for the throw at the end.
        if (!std::isfinite(value.number())) break;
        [[fallthrough]];
      case Kind::absent:
      case Kind::boolean:
        text += value.shown();
        return;
      case Kind::text:
        return addText(value.text());
      case Kind::table:
        return addTable(Table(value));
      default:
        break;
    }
    throw Error("cannot serialize " + (value.kind() == Kind::number ? value.shown() : kindName(value.kind())));
  }

  void addTable(const Table& table) {
    // Only the tables around this one count: a table that two fields share is written twice and
    // raises nothing.
    for (const Table& around : open)
      if (around.is(table)) throw Error("cannot serialize a cyclic table");
    const std::vector<Field> fields = fieldsOf(table);
    if (fields.empty()) {
      text += "{}";
      return;
    }
    // The depth also sets the indent. Fields of the outermost table get 2 spaces, and its closing
    // brace, written after the pop, none.
    open.push_back(table);
    const bool list = isList(fields);
    text += "{\n";
    for (const Field& field : fields) {
      text.append(2 * open.size(), ' ');
      if (!list) addKey(field);
      add(field.value);
      text += ",\n";
    }
    open.pop_back();
    text.append(2 * open.size(), ' ');
    text += '}';
  }

  void addKey(const Field& field) {
    if (field.named && isName(field.name)) {
      text += field.name;
    } else {
      text += '[';
      field.named ? addText(field.name) : add(field.number);
      text += ']';
    }
    text += " = ";
  }
};

}  // namespace

std::string LuaWriter::encode(const Value& value) {
  Encoder encoder;
  encoder.text = "return ";
  encoder.add(value);
  return std::move(encoder.text) + "\n";
}

void LuaWriter::write(const CacheFs& cache, const std::string& path, const Value& value) {
  // Encoding and reading back both come before the cache is touched, so a value refused by either
  // is not written.
  const std::string text = encode(value);
  // The game would take a module that is over the reader's limits for one that is not there.
  if (const auto read = DataText::read(text, path); !read) throw Error("could not write " + read.message());
  if (auto written = cache.writeUnflushed(path, text); !written)
    throw Error("could not write " + path + ": " + written.message());
}

}  // namespace kirvane
