/*
 * Checks how a mod's replacement of an engine method is asked from C++. The engine's method first
 * calls byMod; an answer is returned as it is, and without one the method's own body runs. A
 * replacement can call the original, which enters the same C++ method again without asking that
 * replacement a second time. If it fails after the original ran, the original's result stands, so
 * the effect happens once.
 */
#include <gmock/gmock.h>

#include <array>

#include "base/Fiber.h"
#include "base/Method.h"
#include "base/SparseLog.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

struct Coins {
  int gold, silver;
};
// Spreads a Coins over two arguments for mod code, gold and then silver.
std::array<int, 2> forMods(Coins coins) {
  return {coins.gold, coins.silver};
}

class Till : public Object {
 public:
  Till() : Object(type()) {}

  // Gives what it then holds.
  int add(int amount) {
    // Must come before any effect: when a mod answers, this call itself adds nothing, and held
    // changes only through the original if the mod called it.
    if (const auto total = byMod<int>("add"_n, amount)) return *total;
    if (amount < 0) throw Error("no debts");
    held += amount;
    // Emptied before it is called, because the callback may call add again and would otherwise run
    // itself without end.
    if (const auto more = std::exchange(meanwhile, {})) more();
    return held;
  }
  int addTwo() { return add(2); }

  static const ObjectClass& type() {
    static thread_local const ObjectClass shown{{"add"_n, method(&Till::add)}, {"addTwo"_n, method(&Till::addTwo)}};
    return shown;
  }

  int held = 0;
  std::function<void()> meanwhile;
};

// The body has `self`, `n`, the method as it was as `own`, and `wait`.
void replaceAdd(const Table& where, const std::string& body) {
  const Function wait([](const Values&) { return Fiber::wait(), Values{}; });
  // own is read before the new method is stored, so replacements stack: each one calls the one
  // before it.
  Function::compile("local where, wait = ... local own = where.add function where:add(n) " + body + " end",
                    "=mod")({where, wait});
}

TEST(Replacements, AnswerTheEnginesCallsAndOursRunsAtMostOnceUnasked) {
  const struct {
    const char* body;
    // add(5) is called each time. A failure before the original ran, or an answer that is no int
    // such as 0/0 or 2^40, makes the engine's body run with 5. After own(self, 3) its result 3 is
    // used instead. An original that raised, as with -1, does not count as having run.
    int answer, held;
  } cases[] = {{"return 7", 7, 0},
               {"return own(self, n * 10) + 1", 51, 50},
               {"own(self, n) return own(self, n)", 10, 10},
               {"return coroutine.wrap(function() return own(self, n) end)()", 5, 5},
               {"return self:addTwo()", 2, 2},
               {"error('before')", 5, 5},
               {"own(self, 3) error('after')", 3, 3},
               {"pcall(own, self, -1) own(self, 3) error('after')", 3, 3},
               {"return pcall(own, self, -1) and 1 or 9", 9, 0},
               {"return 0/0", 5, 5},
               {"return 2^40", 5, 5},
               {"own(self, 3) return 'three'", 3, 3},
               {"own(self, 3)", 3, 3}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.body);
    Till till;
    replaceAdd(till.face(), c.body);
    EXPECT_EQ(till.add(5), c.answer);
    EXPECT_EQ(till.held, c.held);
  }
}

TEST(Replacements, StackUpAndRunOnceWhoeverCalls) {
  Till till;
  replaceAdd(till.face(), "return own(self, n + 1)");
  replaceAdd(till.face(), "return own(self, n * 10)");
  // The later replacement is asked first: 1 * 10 = 10, then 10 + 1 = 11. The call through the face
  // adds the same 11 and gives 22.
  EXPECT_EQ(till.add(1), 11);
  EXPECT_EQ(till.face().call("add"_n, {1})[0].integer(), 22);
  // A value that is no function replaces nothing, so the engine's body adds 1 to 22.
  till.face().set("add"_n, false);
  EXPECT_EQ(till.add(1), 23);
}

TEST(Replacements, SeeWhatOursGoesOnToCall) {
  Till till;
  replaceAdd(till.face(), "return own(self, n * 10)");
  // This call happens inside the original, yet it is a new call and is asked of the mod too: 1 *
  // 10 + 2 * 10 = 30.
  till.meanwhile = [&] { till.add(2); };
  EXPECT_EQ(till.add(1), 30);
}

TEST(Replacements, LetWhatOursRaisesReachTheCaller) {
  Till till;
  // The original raises on -1. That error is the engine's own, so it goes to the caller and is not
  // logged as a mod's failure.
  replaceAdd(till.face(), "return own(self, -n)");
  EXPECT_THAT([&] { till.add(1); }, testing::ThrowsMessage<Error>("no debts"));
  EXPECT_EQ(till.held, 0);
  EXPECT_EQ(timesLogged("no debts"), 0);
}

TEST(Replacements, ThatFailAreLoggedOnceForAWholeClassAndAskedAgain) {
  Table methods = Till::type().methods();
  const Value original = methods.get("add"_n);
  // Replaces add for the whole class. Both failing calls fall back to the engine's body but share
  // one log line, and add(2) shows that the replacement is still asked after failing.
  replaceAdd(methods, "if n == 1 then error('no small change') end return -1");
  SparseLog::forget();
  Till first, second;
  EXPECT_EQ(first.add(1), 1);
  EXPECT_EQ(second.add(1), 1);
  EXPECT_EQ(first.add(2), -1);
  EXPECT_EQ(timesLogged("a mod's add failed: mod:1: no small change"), 1);
  // Other tests use the same class table.
  methods.set("add"_n, original);
}

TEST(Replacements, ThatWaitInOneRunStillServeTheOthers) {
  Till till;
  replaceAdd(till.face(),
             "if n == 1 then wait() end own(self, n * 10) if n == 1 then wait() error('late') end return 0");
  int answer = 0;
  // The run stops before own, and add(2) from outside makes held 20. Resumed, it adds 10 and gets
  // 30, then waits again while add(3) brings held to 60. Its late error leaves the answer at the
  // 30 its own call returned.
  Fiber run([&] { answer = till.add(1); });
  run.resume();
  till.add(2);
  run.resume();
  till.add(3);
  run.resume();
  EXPECT_EQ(answer, 30);
  EXPECT_EQ(till.held, 60);
}

TEST(Replacements, InARunThatIsDroppedAreNotMadeUpFor) {
  Till till;
  replaceAdd(till.face(), "wait()");
  // The temporary fiber is destroyed while the replacement waits. That is no failure, so the
  // engine's body must not run in its place.
  Fiber([&] { till.add(1); }).resume();
  EXPECT_EQ(till.held, 0);
}

TEST(Replacements, GetArgumentsThatAreMadeOnlyForThem) {
  Till till;
  int made = 0;
  const auto ask = [&] {
    return till.byMod<std::string>("add"_n, Coins{1, 2}, std::optional<int>(), Values{"a", true},
                                   [&] { return ++made; });
  };
  // With no replacement the callable is not run, so made stays 0 and the call below gives 1.
  EXPECT_EQ(ask(), std::nullopt);
  // select(2, ...) skips self. An empty optional arrives as nil and a Values is spread over
  // several arguments.
  till.face().set("add"_n, Function::compile("return ('%s %s %s %s %s %s'):format(select(2, ...))", "=mod"));
  EXPECT_EQ(ask(), "1 2 nil a true 1");
}

}  // namespace
}  // namespace kirvane
