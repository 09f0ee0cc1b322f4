#pragma once
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane {

// The little of JSON that failure reports are made of: whole numbers, printable ASCII without escapes, and no key
// twice. It keeps null and the empty object, which the heap's JSON loses, and equal data gives equal bytes.
struct StrictJson {
  enum class Type { null, boolean, number, text, array, object };

  StrictJson() = default;
  StrictJson(bool value) : type(Type::boolean), flag(value) {}
  StrictJson(int value) : StrictJson(int64_t{value}) {}
  StrictJson(int64_t value) : type(Type::number), number(value) {}
  StrictJson(std::string value) : type(Type::text), text(std::move(value)) {}
  StrictJson(const char*) = delete;  // it would be taken for a boolean
  template <class T>
  StrictJson(const std::optional<T>& value) : StrictJson(value ? StrictJson(*value) : StrictJson()) {}
  static StrictJson array(std::vector<StrictJson> elements);
  static StrictJson object(std::initializer_list<std::pair<const char*, StrictJson>> members);

  static std::optional<StrictJson> parse(std::string_view text, size_t maxBytes);
  // Without white space, members sorted by key. Nothing when it holds a text that `parse` would refuse.
  std::optional<std::string> encode() const;

  const StrictJson& operator[](std::string_view key) const;  // null when it has no such member
  bool hasExactly(std::initializer_list<std::string_view> wanted) const;

  Type type = Type::null;
  bool flag = false;
  int64_t number = 0;
  std::string text;
  std::vector<std::string> keys;     // of an object, one for each of its elements
  std::vector<StrictJson> elements;  // of an array or an object
};

}  // namespace kirvane
