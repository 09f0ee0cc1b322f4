#include "base/InstructionLimit.h"

#include "base/Heap.h"

namespace kirvane {

static void refuseToGoOn(lua_State* lua, lua_Debug*) {
  // From here on at every instruction, so that catching it leads nowhere.
  lua_sethook(lua, refuseToGoOn, LUA_MASKCOUNT, 1);
  lua_pushliteral(lua, "it runs for too long");
  lua_error(lua);
}

Result<Value> callWithin(int mostInstructions, const Function& code) {
  // Compiled code counts no instructions.
  struct Counted {
    lua_State* lua = currentLua();
    ~Counted() {
      lua_sethook(lua, nullptr, 0, 0);
      luaJIT_setmode(lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_ON);
    }
  } counted;
  luaJIT_setmode(counted.lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
  lua_sethook(counted.lua, refuseToGoOn, LUA_MASKCOUNT, mostInstructions);
  try {
    return code({})[0];
  } catch (const Error& raised) {
    return Failure{raised.what()};
  }
}

}  // namespace kirvane
