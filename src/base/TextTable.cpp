/*
 * Runs a Lua source in a separate heap under limits and copies the text entries of the table it
 * returns into a C++ map. The allowance sits behind the heap's allocator, where both the allocator
 * and the step hook find it. Failures to load or run, a missing table and a spent allowance come
 * back as a Failure.
 */
#include "base/TextTable.h"

#include <chrono>
#include <memory>

#include "base/Heap.h"

namespace kirvane {

namespace {

struct Allowance {
  static constexpr int STEPS_BETWEEN_LOOKS = 50;

  static Allowance& of(lua_State* lua) {
    void* allowance;
    lua_getallocf(lua, &allowance);
    return *static_cast<Allowance*>(allowance);
  }
  static void* allocate(void* self, void* block, size_t before, size_t after) {
    auto& allowance = *static_cast<Allowance*>(self);
    // Shrinking or freeing a block gives negative growth, which returns bytes to the allowance.
    // Lua takes a null answer as being out of memory.
    const int64_t growth = static_cast<int64_t>(after) - static_cast<int64_t>(before);
    if (growth > allowance.bytes) return nullptr;
    allowance.bytes -= growth;
    return allowance.allocator(allowance.allocatorState, block, before, after);
  }
  // The clock counts too, as one step over a long text may take as long as a million others.
  static void look(lua_State* lua, lua_Debug*) {
    Allowance& allowance = of(lua);
    allowance.steps -= STEPS_BETWEEN_LOOKS;
    // The error leaves the running source and ends at lua_pcall, which reports it like any other.
    if (allowance.steps < 0 || std::chrono::steady_clock::now() > allowance.end) luaL_error(lua, "it takes too long");
  }

  int64_t bytes = 64 << 20, steps = 5'000'000;
  std::chrono::steady_clock::time_point end = std::chrono::steady_clock::now() + std::chrono::seconds(2);
  lua_Alloc allocator = nullptr;
  void* allocatorState = nullptr;
};

std::string_view textOnStack(lua_State* lua, int index) {
  size_t size = 0;
  // Numbers are left out because lua_tolstring would turn them into strings in place, and a key
  // changed so would confuse lua_next. An error value that is no string gives an empty message.
  const char* bytes = lua_type(lua, index) == LUA_TSTRING ? lua_tolstring(lua, index, &size) : nullptr;
  return {bytes, size};
}

}  // namespace

// Without its libraries a heap compiles nothing to machine code, in which no step would be counted.
Result<std::map<std::string, std::string>> runForTextTable(std::string_view source) {
  if (source.starts_with('\x1b')) return Failure{"translation catalogs must be Lua source, not bytecode"};
  Allowance allowance;
  const auto close = [&](lua_State* lua) {
    lua_setallocf(lua, allowance.allocator, allowance.allocatorState);
    lua_close(lua);
  };
  // Declared after the allowance, so the heap is closed while its allocator's state still exists.
  const std::unique_ptr<lua_State, decltype(close)> heap(luaL_newstate(), close);
  lua_State* lua = heap.get();
  if (!lua) return Failure{"not enough memory"};
  // The heap's own allocator is kept and called by ours. What the heap took while being created is
  // not counted.
  allowance.allocator = lua_getallocf(lua, &allowance.allocatorState);
  lua_setallocf(lua, Allowance::allocate, &allowance);
  lua_sethook(lua, Allowance::look, LUA_MASKCOUNT, Allowance::STEPS_BETWEEN_LOOKS);

  // Either call answers other than 0 on failure and leaves its message on top of the stack. A
  // source that returns nothing yields nil, which the next check turns down.
  if (luaL_loadbufferx(lua, source.data(), source.size(), "=texts", "t") || lua_pcall(lua, 0, 1, 0))
    return Failure{std::string(textOnStack(lua, -1))};
  if (!lua_istable(lua, -1)) return Failure{"it returns no table"};
  std::map<std::string, std::string> texts;
  // Only the value is popped after each step, as lua_next needs the key to find the next entry.
  for (lua_pushnil(lua); lua_next(lua, -2); lua_pop(lua, 1)) {
    if (lua_type(lua, -2) != LUA_TSTRING || lua_type(lua, -1) != LUA_TSTRING) continue;
    const std::string_view key = textOnStack(lua, -2), text = textOnStack(lua, -1);
    // Many keys may share one text in there, and each gets a copy here.
    if ((allowance.bytes -= key.size() + text.size()) < 0) return Failure{"not enough memory"};
    texts.emplace(key, text);
  }
  return texts;
}

}  // namespace kirvane
