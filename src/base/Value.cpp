/*
 * Keeps nil, booleans and numbers in the C++ object itself, and everything else as a counted slot
 * in the registry of a Lua heap. Values go onto the Lua stack by push and come back by fromStack
 * or take, and table access is built around these with raw calls, so metamethods do not run. Held
 * values work only with the heap that made them. Writing a function under a Name or Value key, or
 * setting a metatable, also raises changes().
 */
#include "base/Value.h"

#include <cmath>

#include "base/Heap.h"
#include "base/text/NumberText.h"

// Reading and writing a field is what the engine does most. It is to cost the heap's own calls and nothing beside
// them: those functions are flattened, which goes one call deep, and what they call in turn is always inlined. What
// seldom happens is kept out of them. Nobody asks for room on the heap's stack for a few values, as each push makes its
// own.

namespace kirvane {

namespace {

[[noreturn, gnu::noinline]] void leftItsThread() {
  throw std::logic_error("a Value has left its thread");
}

[[noreturn, gnu::noinline]] void refuse(const char* why) {
  throw Error(why);
}

void mustExist(const Table& table) {
  if (table.absent()) refuse("writing to a table that is not there");
}

Kind kindOf(int type) {
  switch (type) {
    case LUA_TNONE:
    case LUA_TNIL:
      return Kind::absent;
    case LUA_TBOOLEAN:
      return Kind::boolean;
    case LUA_TNUMBER:
      return Kind::number;
    case LUA_TSTRING:
      return Kind::text;
    case LUA_TTABLE:
      return Kind::table;
    case LUA_TFUNCTION:
      return Kind::function;
    default:
      // Whatever has no kind of its own, such as userdata or a coroutine, is a handle.
      return Kind::handle;
  }
}

template <class Key>
Value readField(const Table& table, const Key& key) {
  // An absent table reads as absent, so a chain of reads needs no check at each step.
  if (table.absent()) return {};
  lua_State* lua = currentLua();
  table.push(lua);
  key.push(lua);
  lua_rawget(lua, -2);
  return take(lua, 1);
}

template <class Key>
void writeField(const Table& table, const Key& key, const Value& value) {
  mustExist(table);
  lua_State* lua = currentLua();
  table.push(lua);
  key.push(lua);
  // To clear a field, a copy of the key fetches the old value first. If there was none, key and
  // table are popped and nothing is written; if it was a function, its going counts as a change.
  if (value.absent()) {
    lua_pushvalue(lua, -1);
    lua_rawget(lua, -3);
    const int before = lua_type(lua, -1);
    lua_pop(lua, 1);
    if (before == LUA_TNIL) return lua_pop(lua, 2);
    if (before == LUA_TFUNCTION) changes()++;
  }
  // Counts even when the same function was there before, as the old value is not looked at here.
  if (value.kind() == Kind::function) changes()++;
  value.push(lua);
  lua_rawset(lua, -3);
  lua_pop(lua, 1);
}

Table withRoom(size_t elements, size_t fields) {
  // The sizes only reserve room; the table may outgrow them.
  lua_createtable(currentLua(), static_cast<int>(elements), static_cast<int>(fields));
  return Table(take(currentLua()));
}

}  // namespace

[[gnu::always_inline]] void Name::push(lua_State* lua) const {
  // Each known name has a registry slot with its string, which spares making that string again for
  // every access. Slot 0 means that this heap has yet to learn the name.
  const int slot = heap().names.find(text_);
  lua_rawgeti(lua, LUA_REGISTRYINDEX, slot ? slot : heap().learn(lua, text_));
}

Value::Value(std::string_view value) : kind_(Kind::text), heap_(heap().id) {
  lua_pushlstring(currentLua(), value.data(), value.size());
  hold_ = heap().hold(currentLua());
}
Value::Value(const Value& other) : kind_(other.kind_), heap_(other.heap_), number_(other.number_), hold_(other.hold_) {
  // A value without a hold belongs to no heap and is copied freely. A held one must be on its own
  // heap, whose count goes up.
  if (!hold_) return;
  if (heap_ != heap().id) leftItsThread();
  heap().holders[hold_]++;
}
// The hold changes owner, so no count moves. The source is left absent, and its destructor has
// nothing to give back.
Value::Value(Value&& other) noexcept
    : kind_(std::exchange(other.kind_, Kind::absent)),
      heap_(other.heap_),
      number_(other.number_),
      hold_(std::exchange(other.hold_, 0)) {}
// The argument is already a separate Value, so self-assignment does no harm. After the swap it
// carries the old hold, which its destructor gives up.
Value& Value::operator=(Value other) noexcept {
  std::swap(kind_, other.kind_);
  std::swap(heap_, other.heap_);
  std::swap(number_, other.number_);
  std::swap(hold_, other.hold_);
  return *this;
}
// Static objects may outlive the heap, and what it held went with it.
Value::~Value() {
  // The slot is released with its last holder: of two copies, the first to go lowers the count to
  // 1, the second to 0.
  if (hold_ && heapOpen() && heap().id == heap_ && --heap().holders[hold_] == 0) heap().release(hold_);
}

double Value::finite(double otherwise) const {
  return kind_ == Kind::number && std::isfinite(number_) ? number_ : otherwise;
}

int Value::integer(int otherwise) const {
  // Written as a negated "less than" so that NaN fails it too. -2147483648 itself also gives the
  // other answer.
  if (kind_ != Kind::number || !(std::abs(number_) < 2147483648.0)) return otherwise;
  const int cut = static_cast<int>(number_);
  // The cast cuts towards zero, so a negative fraction needs one less: -7.5 is cut to -7, which is
  // greater, and becomes -8. 7.5 stays 7.
  return cut - (cut > number_);
}

std::optional<double> Value::numeric() const {
  if (kind_ == Kind::number) return number_;
  if (kind_ != Kind::text) return std::nullopt;
  lua_State* lua = currentLua();
  push(lua);
  std::optional<double> spelled;
  // For a string this holds when Lua can read it as a number, such as "7.5" or "0x10".
  if (lua_isnumber(lua, -1)) spelled = lua_tonumber(lua, -1);
  lua_pop(lua, 1);
  return spelled;
}

std::string Value::shown() const {
  switch (kind_) {
    case Kind::absent:
      return "nil";
    case Kind::boolean:
      return number_ != 0 ? "true" : "false";
    case Kind::number:
      return numberText(number_);
    case Kind::text:
      return text();
    default: {
      lua_State* lua = currentLua();
      push(lua);
      char address[32];
      std::snprintf(address, sizeof address, ": %p", lua_topointer(lua, -1));
      lua_pop(lua, 1);
      return kindName(kind_) + std::string(address);
    }
  }
}

std::string Value::text(std::string_view otherwise) const {
  if (kind_ != Kind::text) return std::string(otherwise);
  lua_State* lua = currentLua();
  push(lua);
  size_t size = 0;
  const char* bytes = lua_tolstring(lua, -1, &size);
  // Built with the size, so that zero bytes within the text are kept.
  std::string result(bytes, size);
  lua_pop(lua, 1);
  return result;
}

bool Value::is(const Value& other) const {
  if (kind_ != other.kind_) return false;
  // Absence is tested by kind alone, as a Value that was moved from keeps its old number. Booleans
  // compare through the same number, and NaN is not equal to itself, as in Lua.
  if (!hold_) return kind_ == Kind::absent || number_ == other.number_;
  lua_State* lua = currentLua();
  push(lua);
  other.push(lua);
  bool same = lua_rawequal(lua, -1, -2);
  lua_pop(lua, 2);
  return same;
}

[[gnu::always_inline]] void Value::push(lua_State* lua) const {
  if (hold_) {
    if (heap_ != heap().id) leftItsThread();
    return lua_rawgeti(lua, LUA_REGISTRYINDEX, hold_);
  }
  if (kind_ == Kind::number) return lua_pushnumber(lua, number_);
  kind_ == Kind::boolean ? lua_pushboolean(lua, number_ != 0) : lua_pushnil(lua);
}

[[gnu::always_inline]] Value Value::fromStack(lua_State* lua, int index) {
  Value value;
  value.kind_ = kindOf(lua_type(lua, index));
  if (value.kind_ == Kind::number) {
    value.number_ = lua_tonumber(lua, index);
  } else if (value.kind_ == Kind::boolean) {
    value.number_ = lua_toboolean(lua, index);
  } else if (value.kind_ != Kind::absent) {
    // Holding takes the value from the top, so a copy is pushed and the one at the index stays
    // where it was. A negative index would mean another place after this push, so it is not used
    // again.
    lua_pushvalue(lua, index);
    value.heap_ = heap().id;
    value.hold_ = heap().hold(lua);
  }
  return value;
}

const Value& Values::operator[](size_t index) const {
  // Holds nothing of a heap, so one object serves every thread, and the reference stays good after
  // the Values are gone.
  static const Value absent;
  return index < size() ? at(index) : absent;
}

const char* kindName(Kind kind) {
  // Indexed by Kind, so the order must follow that of its enumerators.
  static constexpr const char* NAMES[] = {"nil", "boolean", "number", "string", "table", "function", "userdata"};
  return NAMES[static_cast<int>(kind)];
}

// The message is made before the value is moved away, as a base is initialized ahead of the
// members. For a table it is just "error", and the table itself is in value.
Error::Error(Value raised, std::string calls)
    : std::runtime_error(raised.kind() == Kind::table ? "error" : raised.shown()),
      value(std::move(raised)),
      trace(std::move(calls)) {}

// Any other kind becomes absent, so the methods below need to test only for absence.
[[gnu::flatten]] Table::Table(Value value) : Value(value.kind() == Kind::table ? std::move(value) : Value()) {}
Table Table::make() {
  return withRoom(0, 0);
}
Table Table::make(std::initializer_list<std::pair<Name, Value>> fields) {
  Table table = withRoom(0, fields.size());
  for (const auto& [name, value] : fields) table.set(name, value);
  return table;
}
Table Table::list(std::initializer_list<Value> values) {
  Table table = withRoom(values.size(), 0);
  int index = 0;
  // An absent element still takes up its position, so those after it keep theirs.
  for (const Value& value : values) table.set(++index, value);
  return table;
}
[[gnu::flatten]] Value Table::get(const Name& key) const {
  return readField(*this, key);
}
[[gnu::flatten]] Value Table::get(int index) const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  lua_rawgeti(lua, -1, index);
  return take(lua, 1);
}
[[gnu::flatten]] Value Table::get(const Value& key) const {
  return readField(*this, key);
}
[[gnu::flatten]] void Table::set(const Name& key, const Value& value) {
  writeField(*this, key, value);
}
[[gnu::flatten]] void Table::set(int index, const Value& value) {
  mustExist(*this);
  lua_State* lua = currentLua();
  push(lua);
  value.push(lua);
  lua_rawseti(lua, -2, index);
  lua_pop(lua, 1);
}
[[gnu::flatten]] void Table::set(const Value& key, const Value& value) {
  // Lua accepts neither nil nor NaN as a key and would raise its own error in the write; this
  // refuses before the stack is touched.
  if (key.absent() || std::isnan(key.number())) refuse("a field needs a key");
  writeField(*this, key, value);
}
[[gnu::flatten]] int Table::length() const {
  if (absent()) return 0;
  push(currentLua());
  // In a list with holes, Lua may answer with any position that is followed by nil.
  int length = static_cast<int>(lua_objlen(currentLua(), -1));
  lua_pop(currentLua(), 1);
  return length;
}
std::vector<std::pair<Value, Value>> Table::entries() const {
  lua_State* lua = currentLua();
  std::vector<std::pair<Value, Value>> result;
  if (absent()) return result;
  push(lua);
  lua_pushnil(lua);
  while (lua_next(lua, -2)) {
    // Both are copied out, so the result stays as it is when the table changes later. The order is
    // Lua's own and not to be relied on.
    result.emplace_back(fromStack(lua, -2), fromStack(lua, -1));
    lua_pop(lua, 1);
  }
  lua_pop(lua, 1);
  return result;
}

std::pair<Value, Value> Table::next(const Value& key) const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  key.push(lua);
  // An absent key asks for the first entry; any other must be a key of the table, or Lua raises an
  // error. At the end lua_next has popped the key and pushed nothing, so only the table is left to
  // pop.
  if (!lua_next(lua, -2)) {
    lua_pop(lua, 1);
    return {};
  }
  std::pair<Value, Value> entry{fromStack(lua, -2), fromStack(lua, -1)};
  lua_pop(lua, 3);
  return entry;
}
void Table::insert(int index, const Value& value) {
  // Goes from the end down so that nothing is overwritten before it has moved: inserting x at 2 in
  // a, b, c moves c to 4, then b to 3.
  for (int i = length(); i >= index; i--) set(i + 1, get(i));
  set(index, value);
}
Value Table::remove(int index) {
  const int last = length();
  if (index < 1 || index > last) return {};
  Value removed = get(index);
  // Closes the gap from the front: removing 1 from a, b, c puts b at 1 and c at 2, and then
  // position 3 is cleared.
  for (int i = index; i < last; i++) set(i, get(i + 1));
  set(last, {});
  return removed;
}

Table Table::meta() const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  // Without a metatable Lua pushes nothing, so a nil takes its place and the stack has the same
  // shape either way.
  if (!lua_getmetatable(lua, -1)) lua_pushnil(lua);
  return Table(take(lua, 1));
}
void Table::meta(const Table& meta) {
  mustExist(*this);
  changes()++;
  lua_State* lua = currentLua();
  push(lua);
  // An absent one is pushed as nil, which takes the metatable away.
  meta.push(lua);
  lua_setmetatable(lua, -2);
  lua_pop(lua, 1);
}

}  // namespace kirvane
