#include "base/Heap.h"

#include <atomic>

namespace kirvane {

namespace {

constexpr size_t THREAD_STACK = 512 * 1024;  // how much may be used when mod code calls one of our functions

struct Closer {
  ~Closer() {
    lua_close(Heap::mine->place.lua);
    delete std::exchange(Heap::mine, nullptr);
  }
};

// Mod code that never stops calling itself runs out of its own stack long before the thread's. Through these it would
// not: each call takes much of the thread's, or begins another of its own.
constexpr struct {
  const char *library, *name;
  int more = 0;  // how much more of a thread's 8 MiB may be used than when ours are called
} DEEP_FUNCTIONS[] = {{"string", "gsub", 4 * 1024 * 1024}, {"coroutine", "create"}, {"coroutine", "wrap"}};

// In the place of `tostring`. Some releases of the library die where a `__tostring` never stops calling itself, if C
// code has called theirs. A tail call would come to the same.
constexpr std::string_view TO_STRING = R"lua(
local tostring, select, error = tostring, select, error
function _G.tostring(...)
  if select("#", ...) == 0 then error("bad argument #1 to 'tostring' (value expected)", 2) end
  return (tostring(...))
end)lua";

int callIfThereIsRoom(lua_State* lua) {
  if (!hasRoomForCalls(lua_tointeger(lua, lua_upvalueindex(2)))) return luaL_error(lua, "stack overflow");
  return lua_tocfunction(lua, lua_upvalueindex(1))(lua);
}

void guardDeepFunctions(lua_State* lua) {
  for (const auto& [library, name, more] : DEEP_FUNCTIONS) {
    lua_getglobal(lua, library);
    lua_getfield(lua, -1, name);
    lua_pushinteger(lua, more);
    lua_pushcclosure(lua, callIfThereIsRoom, 2);
    lua_setfield(lua, -2, name);
    lua_pop(lua, 1);
  }
  luaL_loadbuffer(lua, TO_STRING.data(), TO_STRING.size(), "=tostring");
  lua_call(lua, 0, 0);
}

}  // namespace

void NameSlots::add(const char* text, int slot) {
  if (++count_ * 2 > places_.size()) {
    const auto old = std::exchange(places_, std::vector<Entry>(places_.size() * 2));
    for (const Entry& entry : old)
      if (entry.text) places_[placeOf(entry.text)] = entry;
  }
  places_[placeOf(text)] = {text, slot};
}

Heap& Heap::open() {
  static std::atomic<unsigned> heaps = 0;
  lua_State* lua = luaL_newstate();
  luaL_openlibs(lua);
  guardDeepFunctions(lua);
  lua_atpanic(lua, [](lua_State* failed) -> int { throw std::runtime_error(lua_tostring(failed, -1)); });
  mine = new Heap{++heaps, {lua, static_cast<char*>(__builtin_frame_address(0)) - THREAD_STACK}};
  static thread_local Closer closer;
  return *mine;
}

int Heap::hold(lua_State* lua) {
  int slot;
  if (emptied.empty()) {
    slot = luaL_ref(lua, LUA_REGISTRYINDEX);
    if (holders.size() <= static_cast<size_t>(slot)) holders.resize(slot + 64);
  } else {
    slot = emptied.back();
    emptied.pop_back();
    cleared = std::min(cleared, emptied.size());
    lua_rawseti(lua, LUA_REGISTRYINDEX, slot);
  }
  holders[slot] = 1;
  return slot;
}

// Most slots are soon used again, so they let go of their values only before the collector looks. They hold false then:
// luaL_ref would give out one that is free.
void Heap::clearEmptied() {
  for (; cleared < emptied.size(); cleared++) {
    lua_pushboolean(place.lua, 0);
    lua_rawseti(place.lua, LUA_REGISTRYINDEX, emptied[cleared]);
  }
}

int Heap::learn(lua_State* lua, const char* name) {
  lua_pushstring(lua, name);
  const int slot = hold(lua);
  names.add(name, slot);
  return slot;
}

Table globalNames() {
  lua_pushvalue(currentLua(), LUA_GLOBALSINDEX);
  return Table(take(currentLua()));
}
static void letGo() {
  heap().asked = {};
  heap().clearEmptied();
}
// A round goes through the whole heap, most of which is the dataset: it advances only while there is something new.
bool collectGarbage(int step) {
  const int size = lua_gc(currentLua(), LUA_GCCOUNT, 0);
  if (std::exchange(heap().kilobytes, size) >= size) return false;
  letGo();
  return lua_gc(currentLua(), LUA_GCSTEP, step);
}
void collectAllGarbage() {
  // Objects that the first pass found are freed, with what they held, by the second.
  for (int i = 0; i < 2; i++) {
    letGo();
    lua_gc(currentLua(), LUA_GCCOLLECT, 0);
  }
}

}  // namespace kirvane
