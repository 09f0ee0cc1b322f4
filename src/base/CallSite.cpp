/*
 * Level 1 makes luaL_where push the position of the running function's caller.
 */
#include "base/CallSite.h"

#include "base/Heap.h"

namespace kirvane {

Error errorAtCaller(const std::string& message) {
  lua_State* lua = currentLua();
  luaL_where(lua, 1);
  return Error(take(lua).text() + message);
}

}  // namespace kirvane
