/*
 * Finds whose a function is by its environment table, which claim files under the mod's id. To
 * name the mod behind a call, caller walks the Lua stack outwards until it meets claimed code or
 * another native function.
 */
#include "base/ModCode.h"

#include "base/Heap.h"

namespace kirvane {

namespace {

Table claimedGlobals() {
  static thread_local const Table ids = [] {
    // Weak keys let a mod's global table be collected once nothing else holds it.
    Table weak = Table::make();
    weak.meta(Table::make({{"__mode"_n, "k"}}));
    return weak;
  }();
  return ids;
}

}  // namespace

Table ModCode::ourGlobals() {
  static thread_local const Table none = Table::make();
  return none;
}

Table ModCode::globalsOf(const Function& function) {
  lua_State* lua = currentLua();
  function.push(lua);
  lua_getfenv(lua, -1);
  return Table(take(lua, 1));
}

void ModCode::claim(const Function& chunk, const std::string& modId) {
  claimedGlobals().set(globalsOf(chunk), modId);
}

static std::string ownerOf(const Function& function) {
  return claimedGlobals().get(ModCode::globalsOf(function)).text();
}

std::string ModCode::tagOf(const Function& function) {
  const std::string id = ownerOf(function);
  return id.empty() ? "" : "[" + id + "] ";
}

std::string ModCode::caller() {
  lua_State* lua = currentLua();
  lua_Debug call;
  // Level 0 is the function of ours that is running, so the walk begins at its caller.
  for (int level = 1; lua_getstack(lua, level, &call); level++) {
    lua_getinfo(lua, "f", &call);
    const bool isOverOurs = isNative(lua, -1);
    const Function function(take(lua));
    // Mod code beyond another function of ours called that one, not this.
    if (isOverOurs) break;
    if (const std::string id = ownerOf(function); !id.empty()) return id;
  }
  // One that has called ours as its last words is no longer there.
  return place().called ? ownerOf(Function(*place().called)) : "";
}

}  // namespace kirvane
