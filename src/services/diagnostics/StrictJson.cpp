/*
 * Parses and writes a narrow form of JSON. Reading descends recursively over one shrinking view of
 * the text, and a failure at any depth makes the whole parse return nothing. Writing walks the
 * same tree and sorts the keys, so member order does not affect the bytes. Objects keep their keys
 * and elements in two parallel vectors, which must stay equal in length.
 */
#include "services/diagnostics/StrictJson.h"

#include <algorithm>
#include <charconv>

namespace kirvane {

namespace {

using JsonType = StrictJson::Type;

bool needsNoEscape(std::string_view text) {
  // Bytes above 127 fail whether char is signed or not: they are either negative or greater than
  // '~'.
  return std::ranges::all_of(text, [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; });
}

class StrictReader {
 public:
  explicit StrictReader(std::string_view text) : rest_(text) {}

  std::optional<StrictJson> whole() {
    auto read = value(0);
    skipSpace();
    // Anything but white space behind the value spoils it, as in "1 2" or "nullx".
    return rest_.empty() ? read : std::nullopt;
  }

 private:
  // Bounds the recursion. The root has depth 0 and a value at depth 12 is refused.
  static constexpr int TOO_DEEP = 12;

  // When only white space is left the search gives npos, which min turns into the full length.
  void skipSpace() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t\r\n"), rest_.size())); }

  // White space is dropped even when the token does not match, so number() starts directly at its
  // first character.
  bool take(std::string_view token) {
    skipSpace();
    if (!rest_.starts_with(token)) return false;
    rest_.remove_prefix(token.size());
    return true;
  }

  std::optional<StrictJson> value(int depth) {
    if (depth >= TOO_DEEP) return std::nullopt;
    if (take("{")) return container(JsonType::object, "}", depth + 1);
    if (take("[")) return container(JsonType::array, "]", depth + 1);
    if (take("\"")) return text();
    if (take("null")) return StrictJson();
    if (take("true")) return StrictJson(true);
    if (take("false")) return StrictJson(false);
    return number();
  }

  std::optional<StrictJson> text() {
    const size_t end = rest_.find('"');
    const std::string_view content = rest_.substr(0, end);
    // The opening quote is already taken. An escaped quote cannot slip through: in "a\"b" the
    // content ends at the inner quote and holds the backslash, which is refused.
    if (end == rest_.npos || !needsNoEscape(content)) return std::nullopt;
    rest_.remove_prefix(end + 1);
    return StrictJson(std::string(content));
  }

  std::optional<StrictJson> number() {
    int64_t read = 0;
    const auto [end, failure] = std::from_chars(rest_.begin(), rest_.end(), read);
    // Only the one spelling of it: neither 01 nor -0.
    if (failure != std::errc() || std::string_view(rest_.begin(), end) != std::to_string(read)) return std::nullopt;
    // Of "1.5" only the 1 is consumed; the caller then meets ".5" and refuses it. Numbers beyond
    // 64 bits have already failed above.
    rest_ = {end, rest_.end()};
    return StrictJson(read);
  }

  std::optional<StrictJson> container(JsonType type, std::string_view closer, int depth) {
    StrictJson read;
    read.type = type;
    // An empty container can end only here. After a comma a value must follow, so "[1,]" fails.
    if (take(closer)) return read;
    do {
      if (type == JsonType::object) {
        const auto key = take("\"") ? text() : std::nullopt;
        if (!key || std::ranges::count(read.keys, key->text) || !take(":")) return std::nullopt;
        read.keys.push_back(key->text);
      }
      auto element = value(depth);
      if (!element) return std::nullopt;
      read.elements.push_back(std::move(*element));
    } while (take(","));
    if (!take(closer)) return std::nullopt;
    return read;
  }

  std::string_view rest_;
};

// The text is appended even when it is refused, as encode then discards the whole output.
bool writeQuoted(std::string& out, const std::string& text) {
  out += '"' + text + '"';
  return needsNoEscape(text);
}

bool writeStrictly(std::string& out, const StrictJson& json) {
  switch (json.type) {
    case JsonType::null:
      out += "null";
      return true;
    case JsonType::boolean:
      out += json.flag ? "true" : "false";
      return true;
    case JsonType::number:
      out += std::to_string(json.number);
      return true;
    case JsonType::text:
      return writeQuoted(out, json.text);
    case JsonType::array:
    case JsonType::object:
      break;
  }
  const bool keyed = json.type == JsonType::object;
  std::vector<std::string> keys = json.keys;
  // Only the copy is sorted, so elements must be looked up by key below and not by position: keys
  // b, a with values 1, 2 are written as {"a":2,"b":1}.
  std::ranges::sort(keys);
  out += keyed ? '{' : '[';
  for (size_t at = 0; at < json.elements.size(); at++) {
    if (at > 0) out += ',';
    if (keyed && !writeQuoted(out, keys[at])) return false;
    if (keyed) out += ':';
    if (!writeStrictly(out, keyed ? json[keys[at]] : json.elements[at])) return false;
  }
  out += keyed ? '}' : ']';
  return true;
}

}  // namespace

StrictJson StrictJson::array(std::vector<StrictJson> elements) {
  StrictJson made;
  made.type = Type::array;
  made.elements = std::move(elements);
  return made;
}

StrictJson StrictJson::object(std::initializer_list<std::pair<const char*, StrictJson>> members) {
  StrictJson made;
  made.type = Type::object;
  for (const auto& [key, value] : members) {
    made.keys.push_back(key);
    made.elements.push_back(value);
  }
  return made;
}

std::optional<StrictJson> StrictJson::parse(std::string_view text, size_t maxBytes) {
  return text.size() > maxBytes ? std::nullopt : StrictReader(text).whole();
}

std::optional<std::string> StrictJson::encode() const {
  std::string out;
  return writeStrictly(out, *this) ? std::optional(out) : std::nullopt;
}

// A missing key and a stored null look alike here; hasExactly tells them apart. Other types have
// no keys and also give the shared null.
const StrictJson& StrictJson::operator[](std::string_view key) const {
  static const StrictJson NONE;
  const auto found = std::ranges::find(keys, key);
  return found == keys.end() ? NONE : elements[found - keys.begin()];
}

// The order of the keys is free, but a missing or additional one fails, as does anything that is
// not an object.
bool StrictJson::hasExactly(std::initializer_list<std::string_view> wanted) const {
  return type == Type::object && std::is_permutation(keys.begin(), keys.end(), wanted.begin(), wanted.end());
}

}  // namespace kirvane
