/*
 * Checks how the scripts of one map are put together from a base, attached in C++, and a chain of
 * contributions by mods, read from the game's data. Talks, named scripts and plain keys get one
 * winner by priority, while the entry and step hooks of several contributors run one after
 * another. The base is static and outlives a game, so the fixture clears it before and after each
 * test; the chain belongs to the test's own game. Hooks append their names to a Lua global, which
 * shows who ran and in what order.
 */
#include "script/MapScripts.h"

#include <gmock/gmock.h>

#include "base/Logger.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

struct MapScriptsTest : testing::Test {
  TestGame game;

  MapScriptsTest() {
    MapScripts::clear();
    game.lua(R"(told = ''
      function hook(name, answer) return function() told = told .. name .. ' ' return answer end end)");
    base("talk = {A = 'base', B = 'base'}, city = 'base', onEnter = hook('base'), onStep = hook('base', false)");
  }
  ~MapScriptsTest() override { MapScripts::clear(); }

  void base(const std::string& fields) { MapScripts::attachBase("TOWN", Table(game.lua("return {" + fields + "}"))); }
  // Replaces the whole chain. The contributions in `fields` are matched to `owners` by position:
  // the first belongs to 'one', the second to 'two'.
  void chain(const std::string& fields) {
    game.lua("game.data.map_scripts = {TOWN = {owners = {{modId = 'one', strict = true}, {modId = 'two'}}, " + fields +
             "}}");
  }
  Table view() { return MapScripts::get(game.data(), "TOWN"); }
  std::string talk(const char* constant) { return MapScripts::talkScript(game.data(), "TOWN", constant).shown(); }
  std::string call(const Name& hook) {
    const Value answer = MapScripts::callHook(game.data(), "TOWN", hook, {});
    return game.lua("local all = told; told = '' return all").text() + answer.shown();
  }
};

TEST_F(MapScriptsTest, ALaterBaseAddsTalksAndReplacesTheRest) {
  const Table first = view();
  base("talk = {B = 'later', C = 'later'}, onEnter = hook('later')");
  // The view stays the same table after a second attachBase, so whoever holds it sees the new
  // talks.
  EXPECT_TRUE(view().is(first));
  EXPECT_EQ(talk("A") + talk("B") + talk("C"), "baselaterlater");
  EXPECT_EQ(call("onEnter"_n), "later nil");
}

TEST_F(MapScriptsTest, TheStrongestContributionThatNamesATalkDecidesIt) {
  struct Case {
    const char *chain, *winner, *owner;
  };
  // At equal priority the later contribution wins, and -1 falls behind the base. 0/0 is NaN, which
  // has no place in an order; it must not beat priority 1. `false` removes the talk, so neither
  // 'one' nor the base shows through.
  for (const Case& c : {Case{"{talk = {A = 'one'}}, {talk = {A = 'two'}}", "two", "two"},
                        Case{"{priority = 1, talk = {A = 'one'}}, {talk = {A = 'two'}}", "one", "one"},
                        Case{"{priority = -1, talk = {A = 'one'}}", "base", "nil"},
                        Case{"{priority = 1, talk = {A = 'one'}}, {priority = 0/0, talk = {A = 'two'}}", "one", "one"},
                        Case{"{talk = {A = 'one'}}, {talk = {A = false}}", "nil", "nil"},
                        Case{"replacesBase = true, {talk = {B = 'one'}}", "nil", "nil"}}) {
    SCOPED_TRACE(c.chain);
    chain(c.chain);
    EXPECT_EQ(talk("A"), c.winner);
    EXPECT_EQ(MapScripts::talkSource(game.data(), "TOWN", "A").get("modId"_n).shown(), c.owner);
    EXPECT_EQ(MapScripts::baseTalk("TOWN", "A").text(), "base");
  }
  chain("replacesBase = true");
  EXPECT_TRUE(view().absent());
}

TEST_F(MapScriptsTest, NamedScriptsAndOtherKeysHaveOneWinnerToo) {
  const Value ownHook = view().get("onEnter"_n);
  chain("{city = false, scripts = {patrol = 'rows'}}, {priority = -1, city = 'two', leader = 'two'}");
  EXPECT_TRUE(view().get("city"_n).absent());
  EXPECT_TRUE(view().get("priority"_n).absent());
  EXPECT_EQ(view().get("leader"_n).text(), "two");
  // With no contribution to onEnter, the view holds the base's very function, not a wrapper around
  // it.
  EXPECT_TRUE(view().get("onEnter"_n).is(ownHook));
  EXPECT_TRUE(view().is(view()));
  EXPECT_EQ(MapScripts::namedScript(game.data(), "TOWN", "patrol").text(), "rows");
  EXPECT_EQ(MapScripts::namedSource(game.data(), "TOWN", "patrol").get("hook"_n).text(), "scripts.patrol");
}

TEST_F(MapScriptsTest, EntryHooksAllRunAndStepHooksUntilOneTakesTheStep) {
  chain("{onEnter = hook('one', true), onStep = hook('one', true)}, {onEnter = error, onStep = hook('two')}");
  // 'two' goes first and fails, for its hook is Lua's own `error`. That is logged, the others
  // still run, and the `true` from 'one' is dropped.
  EXPECT_EQ(call("onEnter"_n), "one base nil");
  EXPECT_THAT(Logger::history().back(), testing::StartsWith("[error] map script TOWN.onEnter [two]: "));
  EXPECT_EQ(game.modErrors.length(), 1);
  // 'two' answers nil, which passes the step on; 'one' answers true, so the base is not asked.
  EXPECT_EQ(call("onStep"_n), "two one true");
  chain("{onStep = hook('one')}");
  EXPECT_EQ(call("onStep"_n), "one base false");
}

TEST_F(MapScriptsTest, ValidationSaysWhereAProblemStands) {
  // B and C bring no complaint: `false` removes a talk and a function has no rows to check.
  EXPECT_THAT(MapScripts::validateContribution(game.lua(R"(return {
                talk = {A = {{'dance'}}, B = false, C = print}, scripts = {patrol = {{'jump'}}},
                dozmundWake = {script = {{'label'}}}})")),
              testing::ElementsAre("talk.A: row 1: unknown command 'dance'",
                                   "scripts.patrol: row 1: jump needs a label or row number",
                                   "dozmundWake: row 1: label needs a string name"));
}

}  // namespace
}  // namespace kirvane
