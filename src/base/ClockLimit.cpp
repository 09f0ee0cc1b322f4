/*
 * Runs code under a count hook that compares the clock with a deadline kept for each thread, and
 * raises a Lua error once it has passed. The JIT is off meanwhile; the destructor of Timed removes
 * the hook and turns the JIT on again, on return and on exception alike.
 */
#include "base/ClockLimit.h"

#include <chrono>

#include "base/Heap.h"
#include "base/ModCode.h"

namespace kirvane {

using Clock = std::chrono::steady_clock;

static thread_local Clock::time_point deadline;

static void lookAtTheClock(lua_State* lua, lua_Debug*) {
  if (Clock::now() < deadline) return;
  // From here on at every step, so that catching it leads nowhere.
  lua_sethook(lua, lookAtTheClock, LUA_MASKCOUNT, 1);
  lua_pushliteral(lua, "it runs for too long");
  lua_error(lua);
}

Values callWithin(double seconds, const Function& code) {
  constexpr int STEPS_BETWEEN_LOOKS = 100'000;
  // Compiled code counts no steps.
  struct Timed {
    lua_State* lua = currentLua();
    ~Timed() {
      lua_sethook(lua, nullptr, 0, 0);
      luaJIT_setmode(lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_ON);
    }
  } timed;
  luaJIT_setmode(timed.lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
  // Set before the hook is, because lookAtTheClock reads it.
  deadline = Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
  lua_sethook(timed.lua, lookAtTheClock, LUA_MASKCOUNT, STEPS_BETWEEN_LOOKS);
  return ModCode::run(code, {});
}

}  // namespace kirvane
