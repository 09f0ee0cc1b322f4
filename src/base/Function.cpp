// Calls between C++ and mod code, in both directions.

#include "base/Fiber.h"
#include "base/ForAWhile.h"
#include "base/Heap.h"
#include "base/LentFunction.h"
#include "base/MethodCall.h"
#include "base/ModCode.h"
#include "base/Object.h"
#include "base/SparseLog.h"
#include "base/UntilModsRun.h"

namespace kirvane {

namespace {

constexpr int LONGEST_LINE = 100;  // of tables that inherit from one another
constexpr Name INDEX{"__index"};
using KeptNative = std::list<Function::Native>::iterator;

Values valuesAbove(lua_State* lua, int below) {
  Values values;
  const int top = lua_gettop(lua);
  values.reserve(top - below);
  for (int index = below + 1; index <= top; index++) values.push_back(Value::fromStack(lua, index));
  return values;
}

// Leaves the results on the stack and gives their number; or leaves what was raised, and gives nothing.
std::optional<int> runNative(lua_State* lua, const Function::Native& native) {
  // The arguments lie on the Lua thread that called, which may be a coroutine, so calls made from
  // inside must go through it too.
  const CalledFrom caller(lua);
  // callProtected sets the flag when C++ calls one of ours directly. Otherwise mod code has run
  // and may have replaced a method. Clearing the flag here makes calls from further inside count
  // again.
  if (!std::exchange(heap().callsOurs, false)) changes()++;
  Value error;
  try {
    if (!hasRoomForCalls()) throw Error("stack overflow");
    if (Fiber::ends()) Fiber::wait();
    const Values results = native(valuesAbove(lua, 0));
    if (!lua_checkstack(lua, static_cast<int>(results.size()) + 4)) throw Error("too many results");
    for (const Value& result : results) result.push(lua);
    return static_cast<int>(results.size());
  } catch (const Error& failure) {
    error = failure.value;
  } catch (const std::exception& failure) {
    error = failure.what();
  } catch (const RunEnded&) {
    Fiber::end();
    error = "the run has ended";
  }
  error.push(lua);
  return std::nullopt;
}

// Mod code calls one of our functions. C++ exceptions stop here and go on as errors of the mod language; no C++ object
// is left for lua_error to pass.
int enter(lua_State* lua, const Function::Native& native) {
  const auto results = runNative(lua, native);
  return results ? *results : lua_error(lua);
}

int enterOwned(lua_State* lua) {
  return enter(lua, **static_cast<KeptNative*>(lua_touserdata(lua, lua_upvalueindex(1))));
}
// The same; the other address tells callbacks of ours from what mods may be handed.
int enterCallback(lua_State* lua) {
  return enter(lua, **static_cast<KeptNative*>(lua_touserdata(lua, lua_upvalueindex(1))));
}

// Runs while the calls that led to a failure are still there.
int keepTrace(lua_State* lua) {
  // Some releases of the library can't walk a stack that has run out.
  if (Value::fromStack(lua, 1).text().ends_with("stack overflow")) return 1;
  // The message stays on the stack as it was; the trace travels beside it in the heap, where
  // callProtected picks it up.
  luaL_traceback(lua, lua, nullptr, 1);
  heap().trace = lua_tostring(lua, -1);
  lua_pop(lua, 1);
  return 1;
}

// Made once for each heap and then fetched from its registry slot.
void pushTraceKeeper(lua_State* lua) {
  if (!heap().traceKeeper) {
    lua_pushcfunction(lua, keepTrace);
    heap().traceKeeper = heap().hold(lua);
  }
  lua_rawgeti(lua, LUA_REGISTRYINDEX, heap().traceKeeper);
}

int dropNative(lua_State* lua) {
  const CalledFrom collector(lua);
  heap().natives.erase(*static_cast<KeptNative*>(lua_touserdata(lua, 1)));
  return 0;
}

// Puts `first`, if there is one, before the arguments without copying them. The results are copied
// out before the stack is cut back to its old height.
Values callWith(const Function& function, const Value* first, const Values& arguments) {
  lua_State* lua = currentLua();
  const ForAWhile<const Value*> called(place().called, &function);
  const int top = lua_gettop(lua), count = static_cast<int>(arguments.size()) + (first != nullptr);
  if (!lua_checkstack(lua, count + 4)) throw Error("too many arguments");
  function.push(lua);
  if (first) first->push(lua);
  for (const Value& argument : arguments) argument.push(lua);
  callProtected(lua, count, LUA_MULTRET);
  Values results = valuesAbove(lua, top);
  lua_settop(lua, top);
  return results;
}

}  // namespace

void callProtected(lua_State* lua, int arguments, int results) {
  const Place before = place();
  // With 5 values on the stack and 2 arguments, below is 2 and the function is at 3. The trace
  // keeper goes in at 3 and moves the function to 4, hence below + 2.
  const int below = lua_gettop(lua) - arguments - 1;
  pushTraceKeeper(lua);
  lua_insert(lua, below + 1);
  const bool ours = isNative(lua, below + 2);
  heap().callsOurs = ours;
  place().calls++;
  const int failure = lua_pcall(lua, arguments, results, below + 1);
  place() = before;
  // A lent function whose loan is over raises its error without taking the flag, so it must be
  // cleared here too.
  heap().callsOurs = false;
  if (!ours) changes()++;
  lua_remove(lua, below + 1);
  // Comes before the look at the failure: mod code can catch the error that runNative made of the
  // run's end, but the C++ caller still gets RunEnded.
  if (Fiber::ends()) throw RunEnded{};
  if (!failure) return;
  Value error = Value::fromStack(lua, -1);
  lua_settop(lua, below);
  // Taking the trace out keeps it from being shown with a later failure that has none, such as a
  // stack overflow.
  throw Error(std::move(error), std::exchange(heap().trace, {}));
}

// Walks up the tables it inherits from. Only a function in the way, which a mod may have written, needs a call.
void lookField(lua_State* lua, const Name& key) {
  const int table = lua_gettop(lua);
  key.push(lua);
  const auto answer = [&] {
    lua_replace(lua, table);
    lua_settop(lua, table);
  };
  // The table stays at `table` and the key just above it. Each round puts the next `__index` in
  // the table's place. The limit ends a ring of tables, which gives nil.
  for (int i = 0; i < LONGEST_LINE && lua_istable(lua, table); i++) {
    lua_pushvalue(lua, table + 1);
    lua_rawget(lua, table);
    if (!lua_isnil(lua, -1) || !lua_getmetatable(lua, table)) return answer();
    INDEX.push(lua);
    lua_rawget(lua, -2);
    if (lua_isfunction(lua, -1)) {
      const Function reader(take(lua));
      const Value asked = Value::fromStack(lua, table);
      // The stack is cut below the table before the call, so that the result lands where the table
      // was.
      lua_settop(lua, table - 1);
      return reader({asked, key.text()})[0].push(lua);
    }
    lua_replace(lua, table);
    lua_settop(lua, table + 1);
  }
  lua_pushnil(lua);
  answer();
}

unsigned modRuns() {
  return changes();
}

static Value functionOf(Function::Native native, lua_CFunction entrance) {
  lua_State* lua = currentLua();
  void* room = lua_newuserdata(lua, sizeof(KeptNative));
  // The userdata holds just a list iterator, which stays valid while other functions come and go.
  // Its `__gc` erases the function from the list.
  new (room) KeptNative(heap().natives.insert(heap().natives.end(), std::move(native)));
  if (luaL_newmetatable(lua, "native function")) {
    lua_pushcfunction(lua, dropNative);
    lua_setfield(lua, -2, "__gc");
  }
  lua_setmetatable(lua, -2);
  lua_pushcclosure(lua, entrance, 1);
  return take(lua);
}

// A value of another kind becomes an empty one, so callers need no check of their own.
Function::Function(Value value) : Value(value.kind() == Kind::function ? std::move(value) : Value()) {}
Function::Function(Native native) : Value(functionOf(std::move(native), enterOwned)) {}
Function ModCode::ours(Function::Native native) {
  return Function(functionOf(std::move(native), enterCallback));
}

Values ModCode::run(const Function& function, const Values& arguments) {
  return callWith(function, nullptr, arguments);
}
// Failures of our own functions go on to the caller. Those of mods are logged and give no results,
// as an absent function does. ModCode::run raises both.
Values Function::operator()(const Values& arguments) const {
  if (absent()) return {};
  try {
    return ModCode::run(*this, arguments);
  } catch (const Error& failure) {
    if (ModCode::isOurs(*this)) throw;
    SparseLog::error("%sa mod's function failed: %s", ModCode::tagOf(*this), failure.what());
    return {};
  }
}

Function Function::compile(std::string_view source, const std::string& chunkName, const Table& globals) {
  lua_State* lua = currentLua();
  // "t" admits source text and refuses bytecode. The chunk is compiled here but not run.
  if (luaL_loadbufferx(lua, source.data(), source.size(), chunkName.c_str(), "t")) throw Error(take(lua));
  if (!globals.absent()) {
    globals.push(lua);
    lua_setfenv(lua, -2);
  }
  return Function(take(lua));
}

Value Table::look(const Name& key) const {
  if (absent()) return {};
  push(currentLua());
  lookField(currentLua(), key);
  return take(currentLua());
}
Values Table::call(const Name& method, const Values& arguments) const {
  if (const Object* object = Object::of(*this)) return callMethod(*object, *this, method, arguments);
  return Function(look(method))(argumentsOf(*this, arguments));
}

// A C function is ours only by its entrance, so library functions and those made with enterOwned
// count as not ours. Other functions are told by their globals.
bool ModCode::isOurs(const Function& function) {
  lua_State* lua = currentLua();
  const StackMark mark;
  function.push(lua);
  if (lua_iscfunction(lua, -1)) return lua_tocfunction(lua, -1) == enterCallback;
  return globalsOf(function).is(ourGlobals());
}

// Once the loan is over, the message has taken the function's place.
int LentFunction::enterLent(lua_State* lua) {
  const auto* lent = static_cast<const LentFunction*>(lua_touserdata(lua, lua_upvalueindex(1)));
  if (!lent) {
    lua_pushvalue(lua, lua_upvalueindex(1));
    return lua_error(lua);
  }
  // Another run could wait in there until the loan is over.
  if (Fiber::inside() && place().stackLimit != lent->stack_) return luaL_error(lua, "called from another script");
  return enter(lua, lent->native_);
}

bool isNative(lua_State* lua, int index) {
  const lua_CFunction entrance = lua_tocfunction(lua, index);
  return entrance && (entrance == enterOwned || entrance == enterCallback || entrance == LentFunction::enterLent);
}

LentFunction::LentFunction(Function::Native native, const Name& afterwards)
    : native_(std::move(native)), afterwards_(afterwards), stack_(place().stackLimit) {
  lua_State* lua = currentLua();
  // The closure holds the bare address of this object, which must therefore stay where it is for
  // the whole loan.
  lua_pushlightuserdata(lua, this);
  lua_pushcclosure(lua, enterLent, 1);
  function_ = take(lua);
}

LentFunction::~LentFunction() {
  lua_State* lua = currentLua();
  function_.push(lua);
  afterwards_.push(lua);
  // A mod may have kept the function. With the message in its upvalue, lua_touserdata gives null
  // in enterLent, and a late call raises the message instead of reaching a dead object.
  lua_setupvalue(lua, -2, 1);
  lua_pop(lua, 1);
}

Values LentFunction::lendTo(const Function& borrower, const Values& arguments) const {
  return callWith(borrower, &function_, arguments);
}

}  // namespace kirvane
