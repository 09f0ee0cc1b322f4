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

void ModCode::claim(const Function& chunk, const std::string& modId) {
  claimedGlobals().set(globalsOf(chunk), modId);
}

std::string ModCode::tagOf(const Function& function) {
  const Value id = claimedGlobals().get(globalsOf(function));
  return id.absent() ? "" : "[" + id.text() + "] ";
}

}  // namespace kirvane
