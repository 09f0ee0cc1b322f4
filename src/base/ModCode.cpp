#include "base/ModCode.h"

#include "base/Heap.h"

namespace kirvane {

namespace {

Table claimedGlobals() {
  static thread_local const Table ids = [] {
    Table weak = Table::make();
    weak.meta(Table::make({{"__mode"_n, "k"}}));
    return weak;
  }();
  return ids;
}

Value globalsOf(const Function& function) {
  lua_State* lua = currentLua();
  function.push(lua);
  lua_getfenv(lua, -1);
  return take(lua, 1);
}

}  // namespace

Table ModCode::ourGlobals() {
  static thread_local const Table none = Table::make();
  return none;
}

void ModCode::claim(const Function& chunk, const std::string& modId) {
  claimedGlobals().set(globalsOf(chunk), modId);
}

static std::string ownerOf(const Function& function) {
  return claimedGlobals().get(globalsOf(function)).text();
}

std::string ModCode::tagOf(const Function& function) {
  const std::string id = ownerOf(function);
  return id.empty() ? "" : "[" + id + "] ";
}

std::string ModCode::caller() {
  lua_State* lua = currentLua();
  lua_Debug call;
  for (int level = 0; lua_getstack(lua, level, &call); level++) {
    lua_getinfo(lua, "f", &call);
    if (const std::string id = ownerOf(Function(take(lua))); !id.empty()) return id;
  }
  return "";
}

}  // namespace kirvane
