/*
 * Runs mod code against the engine where ownership is hardest: inside a fiber that is suspended,
 * on coroutines that have ended, and with the garbage collector run in between. Shop counts its
 * living objects, so a screen freed too early or never shows up in the count.
 */
#include <gmock/gmock.h>

#include "base/Fiber.h"
#include "base/Logger.h"
#include "hooks/Runtime.h"
#include "support/Lua.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

class Shop : public Screen {
 public:
  static inline int alive = 0;
  Shop() { alive++; }
  ~Shop() override { alive--; }
  void update(double) override { set("sold"_n, get("sold"_n).integer() + 1); }
};

// All that a mod may do to the engine in one go, for the sanitizers to watch.
TEST(AMod, ChangesRecordsAndScreensWaitsInARunAndFailsWithoutHarm) {
  {
    TestGame game(Table::make(), literal("{money = 10}"));
    game.globals.set("wait"_n, Function([](const Values&) { return Fiber::wait(), Values{}; }));
    game.hooks->wrap("script.command", game.lua(R"(return function(next, shop)
      game.save.money = game.save.money * 2
      local sell = shop.update
      function shop:update(step) sell(self, step) sell(self, step) end
      kept = game.stack:pop()
      assert(pcall(wait))
      game.stack:push(kept)
      error("out of stock", 0)
    end)"),
                     0, "market");

    int builtInRuns = 0;
    const auto builtIn = [&](const Values&) { return Values{++builtInRuns}; };
    // The first resume stops inside the mod's pcall(wait), with the money doubled and the shop
    // taken off the stack. The second lets the mod push the shop back and fail, after which the
    // built-in command runs once in its place. One game step then sells 2, because the mod's
    // update calls the old one twice.
    Fiber run([&] {
      const Table shop = Held<Shop>::make().face();
      game.stack().push(shop);
      Runtime::call("script.command"_n, builtIn, {shop});
    });
    run.resume();
    EXPECT_EQ(game.save().get("money"_n).integer(), 20);
    EXPECT_EQ(game.stack().count(), 0);
    collectAllGarbage();

    run.resume();
    EXPECT_TRUE(run.done());
    EXPECT_EQ(builtInRuns, 1);
    EXPECT_EQ(Logger::history().back(), "[warn] [market] hook script.command failed: out of stock -- link skipped");
    game.step();
    EXPECT_EQ(game.stack().pop().get("sold"_n).integer(), 2);
    collectAllGarbage();
    EXPECT_EQ(Shop::alive, 1) << "the mod still has it";
    game.lua("kept = nil");
  }
  collectAllGarbage();
  EXPECT_EQ(Shop::alive, 0);
}

TEST(AMod, MayCallUsFromCoroutinesThatAreLongGoneWhenTheCollectorRuns) {
  const Function make(
      [](const Values&) { return Values{Function([held = Table::make()](const Values&) { return Values{held}; })}; });
  const Values answers = Function::compile(R"(
    local make, total = ..., 0
    for round = 1, 200 do
      coroutine.wrap(make)()
      local litter = {}
      for at = 1, 3 do
        collectgarbage()
        for size = 1, 400, 8 do litter[#litter + 1] = string.rep(string.char(round), size) end
      end
      total = total + #litter
    end
    return total)",
                                           "=mod")({make});
  // Sizes 1, 9, ... 393 make 50 strings, three times a round, hence 150. They are there to reuse
  // memory that the collector has just freed, so a stale reference would be overwritten.
  EXPECT_EQ(answers[0].integer(), 200 * 150);
}

}  // namespace
}  // namespace kirvane
