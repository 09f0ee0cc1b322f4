#include "base/ClockLimit.h"

#include <algorithm>
#include <chrono>
#include <limits>

#include "base/Heap.h"
#include "base/ModCode.h"

namespace kirvane {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int STEPS_BETWEEN_LOOKS = 100'000;
thread_local Clock::time_point deadline = Clock::time_point::max();

void lookAtTheClock(lua_State* lua, lua_Debug*) {
  if (Clock::now() < deadline) return;
  // From here on at every step, so that catching it leads nowhere.
  lua_sethook(lua, lookAtTheClock, LUA_MASKCOUNT, 1);
  lua_pushliteral(lua, "it runs for too long");
  lua_error(lua);
}

// Compiled code counts no steps, so nothing is compiled meanwhile.
struct Limit {
  explicit Limit(double seconds)
      : before(std::exchange(deadline, Clock::now() + std::chrono::duration_cast<Clock::duration>(
                                                          std::chrono::duration<double>(seconds)))) {
    luaJIT_setmode(lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_FLUSH);
    luaJIT_setmode(lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);
    lua_sethook(lua, lookAtTheClock, LUA_MASKCOUNT, STEPS_BETWEEN_LOOKS);
  }
  ~Limit() {
    deadline = before;
    if (before != Clock::time_point::max()) return;
    lua_sethook(lua, nullptr, 0, 0);
    luaJIT_setmode(lua, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_ON);
  }
  Limit(const Limit&) = delete;

  lua_State* lua = currentLua();
  Clock::time_point before;
};

}  // namespace

Values callWithin(double seconds, const Function& code, const Values& arguments) {
  const Limit limit(seconds);
  return ModCode::run(code, arguments);
}

double secondsLeft() {
  if (deadline == Clock::time_point::max()) return std::numeric_limits<double>::infinity();
  return std::max(0.0, std::chrono::duration<double>(deadline - Clock::now()).count());
}

}  // namespace kirvane
