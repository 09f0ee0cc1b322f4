#pragma once

struct lua_State;

namespace kirvane {

// A field's name, kept by the heap under a number: reading a field neither hashes nor copies its name. Only for
// names written in the source, as a constant or on the spot: record.get("hp"_n). A name made at run time is a Value.
class Name {
 public:
  explicit consteval Name(const char* text) : text_(text) {}
  const char* text() const { return text_; }
  void push(lua_State* lua) const;

 private:
  const char* text_;
};

consteval Name operator""_n(const char* text, decltype(sizeof 0)) {
  return Name(text);
}

}  // namespace kirvane
