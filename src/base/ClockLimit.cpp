#include "base/ClockLimit.h"

#include <algorithm>
#include <bit>
#include <chrono>
#include <limits>
#include <string>

#include "base/Heap.h"
#include "base/ModCode.h"
#include "base/text/PatternSearch.h"

namespace kirvane {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int STEPS_BETWEEN_LOOKS = 100'000;
thread_local Clock::time_point deadline = Clock::time_point::max();

// The library's functions that look for a pattern; `next` steps through what "gmatch" has found.
struct Searches {
  lua_CFunction find, match, gsub, next;
  static const Searches& of(lua_State* lua) {
    static const Searches all = [lua] {
      luaL_loadstring(lua, "return string.find, string.match, string.gsub, string.gmatch('', '')");
      lua_call(lua, 0, 4);
      const Searches found{lua_tocfunction(lua, -4), lua_tocfunction(lua, -3), lua_tocfunction(lua, -2),
                           lua_tocfunction(lua, -1)};
      lua_pop(lua, 4);
      return found;
    }();
    return all;
  }
};

struct Late {};

void lookInSearch() {
  static thread_local int steps = 0;
  if (++steps % STEPS_BETWEEN_LOOKS == 0 && Clock::now() >= deadline) throw Late();
}

// The function that is called lies on top of the stack.
void searchAhead(lua_State* lua, lua_Debug* call) {
  const Searches& searches = Searches::of(lua);
  const lua_CFunction called = lua_tocfunction(lua, -1);
  const bool isNext = called == searches.next;
  if (!isNext && called != searches.find && called != searches.match && called != searches.gsub) return;
  const int function = lua_gettop(lua);
  const auto given = [&](int place) {
    if (isNext) return lua_getupvalue(lua, function, place) != nullptr;
    return place < function && lua_getlocal(lua, call, place);  // the function stands behind its arguments
  };
  const auto textAt = [&](int place) {
    size_t length = 0;
    const char* text = given(place) ? lua_tolstring(lua, -1, &length) : nullptr;
    return std::string_view(text, length);
  };
  const auto numberAt = [&](int place, double otherwise) {
    return given(place) && lua_isnumber(lua, -1) ? lua_tonumber(lua, -1) : otherwise;
  };
  const std::string_view subject = textAt(1), pattern = textAt(2);
  if (pattern.find_first_of("*+-?%") == std::string_view::npos) return;       // it can't take long
  if (called == searches.find && given(4) && lua_toboolean(lua, -1)) return;  // a plain text
  // To "gmatch" a "^" is a letter like any other.
  const std::string asked = (isNext && pattern.starts_with('^') ? "%" : "") + std::string(pattern);
  PatternSearch search(subject, asked, lookInSearch);
  if (called == searches.gsub) return search.findAll(numberAt(4, std::numeric_limits<double>::infinity()));
  // "gmatch" keeps its place as the bits of a number.
  const double at = isNext ? std::bit_cast<uint64_t>(numberAt(3, 0)) : numberAt(3, 1) - 1;
  search.find(std::clamp<double>(at < 0 ? subject.size() + at + 1 : at, 0, subject.size()));
}

// The library can't be stopped while it looks for a pattern, which may take for ever. So each search is made ahead by
// ours, which can. False for one that doesn't end in time.
bool endsInTime(lua_State* lua, lua_Debug* call) {
  const int top = lua_gettop(lua);
  bool inTime = true;
  lua_getinfo(lua, "f", call);
  try {
    searchAhead(lua, call);
  } catch (Late) {
    inTime = false;
  }
  lua_settop(lua, top);
  return inTime;
}

void lookAtTheClock(lua_State* lua, lua_Debug* at) {
  if (at->event == LUA_HOOKCALL ? endsInTime(lua, at) : Clock::now() < deadline) return;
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
    Searches::of(lua);  // which must not be asked for the first time in the middle of a call
    lua_sethook(lua, lookAtTheClock, LUA_MASKCOUNT | LUA_MASKCALL, STEPS_BETWEEN_LOOKS);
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
