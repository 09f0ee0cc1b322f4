/*
 * Writes a heap value as text that starts with return, in a form that depends on the data and not
 * on the order in which a table happens to list its keys. encode puts the value on the Lua stack
 * and StateWriter works on whatever is on top, calling itself for nested tables and appending to
 * one string. Keys are collected and sorted before a table is written, and equalData builds on
 * that by comparing two encoded texts. What has no written form is refused with an Error.
 */
#include <algorithm>
#include <cmath>

#include "base/Heap.h"
#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "base/text/NumberText.h"
#include "base/text/SaveSerializer.h"

namespace kirvane {

namespace {

struct Key {
  int type;  // as the heap numbers them: booleans, numbers, texts
  double number;
  std::string_view text;  // kept alive by its table
  bool operator<(const Key& other) const {
    return std::tie(type, number, text) < std::tie(other.type, other.number, other.text);
  }
};
// Keys are sorted by these numbers first, so they decide how booleans, numbers and texts follow
// each other in the output.
static_assert(LUA_TBOOLEAN < LUA_TNUMBER && LUA_TNUMBER < LUA_TSTRING);

class StateWriter {
 public:
  std::string text = "return ";

  // The value on top of the heap's stack.
  void write(size_t level) {
    switch (lua_type(lua_, -1)) {
      case LUA_TBOOLEAN:
        return writeBoolean(lua_toboolean(lua_, -1));
      case LUA_TNUMBER:
        return writeNumber(lua_tonumber(lua_, -1));
      case LUA_TSTRING:
        return appendQuoted(text, topText());
      case LUA_TTABLE:
        return writeTable(level);
      default:
        refuse(luaL_typename(lua_, -1));
    }
  }

 private:
  [[noreturn]] static void refuse(const std::string& what) { throw Error("cannot serialize " + what); }

  std::string_view topText() const {
    size_t size = 0;
    const char* bytes = lua_tolstring(lua_, -1, &size);
    return {bytes, size};
  }

  void writeBoolean(bool value) { text += value ? "true" : "false"; }

  void writeNumber(double number, int digits = 14) {
    if (std::isnan(number)) refuse("nan");
    if (std::isinf(number))
      text += number < 0 ? "-1e999" : "1e999";
    else
      appendNumber(text, number, digits);
  }

  std::vector<Key> sortedKeys() const {
    std::vector<Key> keys;
    for (lua_pushnil(lua_); lua_next(lua_, -2);) {
      // Only the value is dropped; lua_next needs the key on top to go on. topText is called for
      // text keys alone, because lua_tolstring would change a number key in place and upset the
      // walk.
      lua_pop(lua_, 1);
      const int type = lua_type(lua_, -1);
      if (type == LUA_TSTRING)
        keys.push_back({type, 0, topText()});
      else if (type == LUA_TNUMBER)
        keys.push_back({type, lua_tonumber(lua_, -1)});
      else if (type == LUA_TBOOLEAN)
        keys.push_back({type, static_cast<double>(lua_toboolean(lua_, -1))});
      else
        refuse(type == LUA_TTABLE ? "a table as a key" : lua_typename(lua_, type));
    }
    std::sort(keys.begin(), keys.end());
    return keys;
  }

  void push(const Key& key) const {
    if (key.type == LUA_TSTRING) return lua_pushlstring(lua_, key.text.data(), key.text.size());
    key.type == LUA_TNUMBER ? lua_pushnumber(lua_, key.number) : lua_pushboolean(lua_, key.number != 0);
  }

  // Two keys that differ only after the 14th digit must not become one.
  void writeNumberKey(double number) {
    const double size = std::abs(number);
    // 17 digits tell any two doubles apart, while 14 keep the text short where they suffice. 0.1 +
    // 0.2 and 0.3 both read 0.3 at 14 digits, so as keys the first gets 17. Values stay at 14.
    writeNumber(number, std::isinf(size) || numeralValue(numberText(size)) == size ? 14 : 17);
  }

  void writeKey(const Key& key) {
    const std::string_view name = key.text;
    if (!name.empty() && isNameStart(name[0]) && std::all_of(name.begin(), name.end(), isNamePart)) {
      text += name;
      return;
    }
    text += '[';
    // push has left this key on top of the stack, where write finds it. It is never a table, so
    // the level does not matter.
    key.type == LUA_TNUMBER ? writeNumberKey(key.number) : write(0);
    text += ']';
  }

  void writeTable(size_t level) {
    // A table that contains itself would go down without end, so the depth limit is what stops it.
    if (level >= deepest_ || !lua_checkstack(lua_, 4))
      refuse("tables that are nested too deeply or contain themselves");
    const std::vector<Key> keys = sortedKeys();
    text += keys.empty() ? "{" : "{\n";
    for (const Key& key : keys) {
      text.append(2 * (level + 1), ' ');
      push(key);
      writeKey(key);
      text += " = ";
      lua_rawget(lua_, -2);
      write(level + 1);
      lua_pop(lua_, 1);
      text += ",\n";
    }
    text.append(keys.empty() ? 0 : 2 * level, ' ') += '}';
  }

  lua_State* lua_ = currentLua();
  size_t deepest_ = SerializerLimits().maxDepth;
};

}  // namespace

std::string SaveSerializer::encode(const Value& value) {
  const StackMark mark;
  value.push(currentLua());
  StateWriter writer;
  writer.write(0);
  return std::move(writer.text += '\n');
}

bool SaveSerializer::equalData(const Value& one, const Value& other) try {
  // A value that cannot be encoded equals nothing, not even itself: a table holding a nan gives
  // false here.
  return encode(one) == encode(other);
} catch (const Error&) {
  return false;
}

}  // namespace kirvane
