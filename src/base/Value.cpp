#include "base/Value.h"

#include <atomic>
#include <cmath>
#include <luajit-2.1/lua.hpp>
#include <unordered_map>

#include "base/Fiber.h"
#include "base/Heap.h"
#include "base/NumberText.h"

namespace kirvane {

namespace {

constexpr size_t THREAD_STACK = 512 * 1024;  // what calls may use of it; platforms give a thread 1 MiB or more
constexpr int LONGEST_LINE = 100;            // of tables that inherit from one another
constexpr Name INDEX{"__index"};
constexpr const char* LEFT_ITS_THREAD = "a Value has left its thread";

struct Heap {
  unsigned id;
  Place place;
  unsigned changes;
  std::unordered_map<const char*, int> names;
  std::vector<unsigned> holders;  // how many Values share each registry slot
  std::vector<int> emptied;       // registry slots to use again
  std::string trace;              // of the last failure that mod code did not catch
};

thread_local Heap* mine = nullptr;  // a plain pointer: Values may outlive every other object of the thread

struct Closer {
  ~Closer() {
    lua_close(mine->place.lua);
    delete std::exchange(mine, nullptr);
  }
};

void open() {
  static std::atomic<unsigned> heaps = 0;
  lua_State* lua = luaL_newstate();
  luaL_openlibs(lua);
  lua_atpanic(lua, [](lua_State* failed) -> int { throw std::runtime_error(lua_tostring(failed, -1)); });
  mine = new Heap{++heaps, {lua, static_cast<char*>(__builtin_frame_address(0)) - THREAD_STACK}, 0, {}, {}, {}, {}};
  static thread_local Closer closer;
}

Heap& heap() {
  if (!mine) open();
  return *mine;
}

// Takes the top of the stack into the registry. An emptied slot holds false, so that luaL_ref never gives it out.
int hold(lua_State* lua) {
  auto& [id, place, changed, names, holders, emptied, trace] = heap();
  int slot;
  if (emptied.empty()) {
    slot = luaL_ref(lua, LUA_REGISTRYINDEX);
    if (holders.size() <= static_cast<size_t>(slot)) holders.resize(slot + 64);
  } else {
    slot = emptied.back();
    emptied.pop_back();
    lua_rawseti(lua, LUA_REGISTRYINDEX, slot);
  }
  holders[slot] = 1;
  return slot;
}

void mustExist(const Table& table) {
  if (table.absent()) throw Error("writing to a table that is not there");
}

Value take(lua_State* lua, int below = 0) {
  Value value = Value::fromStack(lua, -1);
  lua_pop(lua, 1 + below);
  return value;
}

}  // namespace

Place& place() {
  return heap().place;
}
bool heapOpen() {
  return mine;
}
unsigned& changes() {
  return heap().changes;
}

StackMark::StackMark() : lua_(currentLua()), top_(lua_gettop(lua_)) {}
StackMark::~StackMark() {
  lua_settop(lua_, top_);
}

void Name::push(lua_State* lua) const {
  int& slot = heap().names[text_];
  if (!slot) {
    lua_pushstring(lua, text_);
    slot = luaL_ref(lua, LUA_REGISTRYINDEX);
  }
  lua_rawgeti(lua, LUA_REGISTRYINDEX, slot);
}

Value::Value(std::string_view value) : kind_(Kind::text), heap_(heap().id) {
  lua_pushlstring(currentLua(), value.data(), value.size());
  hold_ = hold(currentLua());
}
Value::Value(const Value& other) : kind_(other.kind_), heap_(other.heap_), number_(other.number_), hold_(other.hold_) {
  if (!hold_) return;
  if (heap_ != heap().id) {
    hold_ = 0;
    throw std::logic_error(LEFT_ITS_THREAD);
  }
  heap().holders[hold_]++;
}
Value::Value(Value&& other) noexcept
    : kind_(std::exchange(other.kind_, Kind::absent)),
      heap_(other.heap_),
      number_(other.number_),
      hold_(std::exchange(other.hold_, 0)) {}
Value& Value::operator=(Value other) noexcept {
  std::swap(kind_, other.kind_);
  std::swap(heap_, other.heap_);
  std::swap(number_, other.number_);
  std::swap(hold_, other.hold_);
  return *this;
}
// Static objects may outlive the heap, and what it held went with it.
Value::~Value() {
  if (!hold_ || !mine || mine->id != heap_ || --mine->holders[hold_]) return;
  lua_pushboolean(currentLua(), 0);
  lua_rawseti(currentLua(), LUA_REGISTRYINDEX, hold_);
  mine->emptied.push_back(hold_);
}

int Value::integer(int otherwise) const {
  return kind_ == Kind::number && std::abs(number_) < 2147483648.0 ? static_cast<int>(std::floor(number_)) : otherwise;
}

std::optional<double> Value::numeric() const {
  if (kind_ == Kind::number) return number_;
  if (kind_ != Kind::text) return std::nullopt;
  lua_State* lua = currentLua();
  push(lua);
  std::optional<double> spelled;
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
  std::string result(bytes, size);
  lua_pop(lua, 1);
  return result;
}

bool Value::is(const Value& other) const {
  if (kind_ != other.kind_) return false;
  if (!hold_) return kind_ == Kind::absent || number_ == other.number_;
  lua_State* lua = currentLua();
  push(lua);
  other.push(lua);
  bool same = lua_rawequal(lua, -1, -2);
  lua_pop(lua, 2);
  return same;
}

void Value::push(lua_State* lua) const {
  if (hold_ && heap_ != heap().id) throw std::logic_error(LEFT_ITS_THREAD);
  luaL_checkstack(lua, 4, "too many values");
  switch (kind_) {
    case Kind::absent:
      lua_pushnil(lua);
      break;
    case Kind::boolean:
      lua_pushboolean(lua, number_ != 0);
      break;
    case Kind::number:
      lua_pushnumber(lua, number_);
      break;
    default:
      lua_rawgeti(lua, LUA_REGISTRYINDEX, hold_);
  }
}

Value Value::fromStack(lua_State* lua, int index) {
  Value value;
  switch (lua_type(lua, index)) {
    case LUA_TNIL:
    case LUA_TNONE:
      return value;
    case LUA_TBOOLEAN:
      return Value(lua_toboolean(lua, index) != 0);
    case LUA_TNUMBER:
      return Value(lua_tonumber(lua, index));
    case LUA_TSTRING:
      value.kind_ = Kind::text;
      break;
    case LUA_TTABLE:
      value.kind_ = Kind::table;
      break;
    case LUA_TFUNCTION:
      value.kind_ = Kind::function;
      break;
    default:
      value.kind_ = Kind::handle;
  }
  lua_pushvalue(lua, index);
  value.heap_ = heap().id;
  value.hold_ = hold(lua);
  return value;
}

const Value& Values::operator[](size_t index) const {
  static const Value absent;
  return index < size() ? at(index) : absent;
}

const char* kindName(Kind kind) {
  static constexpr const char* NAMES[] = {"nil", "boolean", "number", "string", "table", "function", "userdata"};
  return NAMES[static_cast<int>(kind)];
}

Error::Error(Value raised, std::string calls)
    : std::runtime_error(raised.kind() == Kind::table ? "error" : raised.shown()),
      value(std::move(raised)),
      trace(std::move(calls)) {}

Table::Table(Value value) : Value(value.kind() == Kind::table ? std::move(value) : Value()) {}
Table Table::make() {
  lua_newtable(currentLua());
  return Table(take(currentLua()));
}
Table Table::make(std::initializer_list<std::pair<Name, Value>> fields) {
  Table table = make();
  for (const auto& [name, value] : fields) table.set(name, value);
  return table;
}
Table Table::list(std::initializer_list<Value> values) {
  Table table = make();
  int index = 0;
  for (const Value& value : values) table.set(++index, value);
  return table;
}
Value Table::get(const Name& key) const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  key.push(lua);
  lua_rawget(lua, -2);
  return take(lua, 1);
}
Value Table::get(int index) const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  lua_rawgeti(lua, -1, index);
  return take(lua, 1);
}
Value Table::get(const Value& key) const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  key.push(lua);
  lua_rawget(lua, -2);
  return take(lua, 1);
}
void Table::set(const Name& key, const Value& value) {
  mustExist(*this);
  if (value.kind() == Kind::function || value.kind() == Kind::absent) changes()++;
  lua_State* lua = currentLua();
  push(lua);
  key.push(lua);
  value.push(lua);
  lua_rawset(lua, -3);
  lua_pop(lua, 1);
}
void Table::set(int index, const Value& value) {
  mustExist(*this);
  lua_State* lua = currentLua();
  push(lua);
  value.push(lua);
  lua_rawseti(lua, -2, index);
  lua_pop(lua, 1);
}
void Table::set(const Value& key, const Value& value) {
  mustExist(*this);
  if (key.kind() == Kind::absent || std::isnan(key.number())) throw Error("a field needs a key");
  if (value.kind() == Kind::function || value.kind() == Kind::absent) changes()++;
  lua_State* lua = currentLua();
  push(lua);
  key.push(lua);
  value.push(lua);
  lua_rawset(lua, -3);
  lua_pop(lua, 1);
}
int Table::length() const {
  if (absent()) return 0;
  push(currentLua());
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
  if (!lua_next(lua, -2)) {
    lua_pop(lua, 1);
    return {};
  }
  std::pair<Value, Value> entry{fromStack(lua, -2), fromStack(lua, -1)};
  lua_pop(lua, 3);
  return entry;
}
void Table::insert(int index, const Value& value) {
  for (int i = length(); i >= index; i--) set(i + 1, get(i));
  set(index, value);
}
Value Table::remove(int index) {
  const int last = length();
  if (index < 1 || index > last) return {};
  Value removed = get(index);
  for (int i = index; i < last; i++) set(i, get(i + 1));
  set(last, {});
  return removed;
}

Table Table::meta() const {
  if (absent()) return {};
  lua_State* lua = currentLua();
  push(lua);
  if (!lua_getmetatable(lua, -1)) lua_pushnil(lua);
  return Table(take(lua, 1));
}
void Table::meta(const Table& meta) {
  mustExist(*this);
  changes()++;
  lua_State* lua = currentLua();
  push(lua);
  meta.push(lua);
  lua_setmetatable(lua, -2);
  lua_pop(lua, 1);
}

Value Table::look(const Name& key) const {
  if (absent()) return {};
  push(currentLua());
  lookField(currentLua(), key);
  return take(currentLua());
}
Values Table::call(const Name& method, const Values& arguments) const {
  Function function(look(method));
  if (function.absent()) return {};
  Values all{*this};
  all.insert(all.end(), arguments.begin(), arguments.end());
  return function(all);
}

namespace {

// Mod code calls one of our functions. C++ exceptions stop here and go on as errors of the mod language; every C++
// object of this frame is gone before lua_error leaves it.
int enterNative(lua_State* lua) {
  auto* native = *static_cast<Function::Native**>(lua_touserdata(lua, lua_upvalueindex(1)));
  changes()++;
  bool raised = false;
  int count = 0;
  {
    const CalledFrom caller(lua);
    Values results;
    Value error;
    try {
      if (static_cast<char*>(__builtin_frame_address(0)) < place().stackLimit) throw Error("stack overflow");
      if (Fiber::ends()) Fiber::wait();
      Values arguments;
      for (int i = 1, last = lua_gettop(lua); i <= last; i++) arguments.push_back(Value::fromStack(lua, i));
      results = (*native)(arguments);
      if (!lua_checkstack(lua, static_cast<int>(results.size()) + 4)) throw Error("too many results");
    } catch (const Error& failure) {
      raised = true;
      error = failure.value;
    } catch (const std::exception& failure) {
      raised = true;
      error = Value(failure.what());
    } catch (const RunEnded&) {
      raised = true;
      error = Value("the run has ended");
    }
    if (raised) {
      error.push(lua);
    } else {
      for (const Value& result : results) result.push(lua);
      count = static_cast<int>(results.size());
    }
  }
  return raised ? lua_error(lua) : count;
}

// Runs while the calls that led to a failure are still there.
int keepTrace(lua_State* lua) {
  luaL_traceback(lua, lua, nullptr, 1);
  heap().trace = lua_tostring(lua, -1);
  lua_pop(lua, 1);
  return 1;
}

int dropNative(lua_State* lua) {
  const CalledFrom collector(lua);
  delete *static_cast<Function::Native**>(lua_touserdata(lua, 1));
  return 0;
}

}  // namespace

void callProtected(lua_State* lua, int arguments, int results) {
  const Place before = place();
  const int below = lua_gettop(lua) - arguments - 1;
  lua_pushcfunction(lua, keepTrace);
  lua_insert(lua, below + 1);
  const int failure = lua_pcall(lua, arguments, results, below + 1);
  place() = before;
  changes()++;
  lua_remove(lua, below + 1);
  if (Fiber::ends()) throw RunEnded{};
  if (!failure) return;
  Value error = Value::fromStack(lua, -1);
  lua_settop(lua, below);
  throw Error(std::move(error), std::exchange(heap().trace, {}));
}

// Walks up the tables it inherits from. Only a function in the way, which a mod may have written, needs a call.
void lookField(lua_State* lua, const Name& key) {
  for (int i = 0; i < LONGEST_LINE && lua_istable(lua, -1); i++) {
    key.push(lua);
    lua_rawget(lua, -2);
    if (!lua_isnil(lua, -1) || !lua_getmetatable(lua, -2)) return lua_remove(lua, -2);
    INDEX.push(lua);
    lua_rawget(lua, -2);
    lua_replace(lua, -3);
    lua_pop(lua, 1);  // leaves the table and what it inherits from
    if (lua_isfunction(lua, -1)) {
      lua_insert(lua, -2);
      key.push(lua);
      return callProtected(lua, 2, 1);
    }
    lua_remove(lua, -2);
  }
  lua_pop(lua, 1);
  lua_pushnil(lua);
}

Function::Function(Value value) : Value(value.kind() == Kind::function ? std::move(value) : Value()) {}
Function::Function(Native native) {
  lua_State* lua = currentLua();
  *static_cast<Native**>(lua_newuserdata(lua, sizeof(Native*))) = new Native(std::move(native));
  if (luaL_newmetatable(lua, "native function")) {
    lua_pushcfunction(lua, dropNative);
    lua_setfield(lua, -2, "__gc");
  }
  lua_setmetatable(lua, -2);
  lua_pushcclosure(lua, enterNative, 1);
  static_cast<Value&>(*this) = take(lua);
}

Values Function::operator()(const Values& arguments) const {
  lua_State* lua = currentLua();
  const int top = lua_gettop(lua);
  if (!lua_checkstack(lua, static_cast<int>(arguments.size()) + 4)) throw Error("too many arguments");
  push(lua);
  for (const Value& argument : arguments) argument.push(lua);
  callProtected(lua, static_cast<int>(arguments.size()), LUA_MULTRET);
  Values results;
  for (int i = top + 1, last = lua_gettop(lua); i <= last; i++) results.push_back(fromStack(lua, i));
  lua_settop(lua, top);
  return results;
}

Function Function::compile(std::string_view source, const std::string& chunkName, const Table& globals) {
  lua_State* lua = currentLua();
  if (luaL_loadbufferx(lua, source.data(), source.size(), chunkName.c_str(), "t")) throw Error(take(lua));
  if (!globals.absent()) {
    globals.push(lua);
    lua_setfenv(lua, -2);
  }
  return Function(take(lua));
}

Table globalNames() {
  lua_pushvalue(currentLua(), LUA_GLOBALSINDEX);
  return Table(take(currentLua()));
}
bool collectGarbage(int step) {
  return lua_gc(currentLua(), LUA_GCSTEP, step);
}
void collectAllGarbage() {
  // Objects that the first pass found are freed, with what they held, by the second.
  for (int i = 0; i < 2; i++) lua_gc(currentLua(), LUA_GCCOLLECT, 0);
}
size_t heapBytes() {
  return static_cast<size_t>(lua_gc(currentLua(), LUA_GCCOUNT, 0)) * 1024 + lua_gc(currentLua(), LUA_GCCOUNTB, 0);
}

}  // namespace kirvane
