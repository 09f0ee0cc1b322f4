/*
 * Runs short scripts, written as Lua row lists, through a ScriptRunner attached to a TestGame and
 * checks what they leave behind. Verbs put into game.data.commands append words to the Lua global
 * told, and a script.ended listener appends completed or failed, so one string shows both order
 * and outcome. run() starts a script and drains that string. A script that waits goes on only when
 * updates or resume() move the runner, and told() then fetches the rest. Command lookup and row
 * validation are also tested directly, without a run.
 */
#include "script/ScriptRunner.h"

#include <gmock/gmock.h>

#include "base/Logger.h"
#include "core/Flags.h"
#include "script/Commands.h"
#include "script/ScriptRows.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct ScriptRunnerTest : testing::Test {
  TestGame game;
  Held<ScriptRunner> runner = Held<ScriptRunner>::make(game.face(), Table());

  // The runner global must exist before any test script names it. The call verb returns what its
  // function returns, so a callback can also choose the next row, while tell returns nothing and
  // falls through.
  ScriptRunnerTest() {
    game.globals.set("runner"_n, runner.face());
    game.lua(R"(
      told = ''
      function tell(what) told = told .. tostring(what) .. ' ' end
      game.data.commands = {
        tell = function(ctx, what) tell(what) end,
        check = function(ctx) tell(ctx.lastCheck) end,
        give = function(ctx, result) return result end,
        call = function(ctx, f) return f(ctx) end,
        screen = {fn = function() end, foreground = true},
      })");
    game.events->on("script.ended", game.lua("return function(e) tell(e.completed and 'completed' or 'failed') end"));
  }
  // Stopping a run reports it as failed through the Lua listener. This body runs before game and
  // runner are destroyed, so the listener still has everything it uses.
  ~ScriptRunnerTest() override { runner->stop(); }

  // Reads and clears in one chunk, so each call yields only the words added since the last one.
  std::string told() { return game.lua("local all = told; told = '' return all").text(); }
  std::string run(const std::string& rows, const std::string& extras = "") {
    game.lua("runner:run({" + rows + "}, {" + extras + "})");
    return told();
  }
  // The cap of 100 turns a wait that never ends into a wrong count instead of a hanging test.
  int updatesUntilIdle() {
    int updates = 0;
    for (; runner->isRunning() && updates < 100; updates++) runner->update();
    return updates;
  }
};

TEST_F(ScriptRunnerTest, WhatAVerbReturnsChoosesTheNextRow) {
  struct Case {
    const char* result;
    const char* expected;
  };
  // A label jumps to its first occurrence: 'there' goes to row 3, then tells 4 and 6. 'end'
  // finishes the script even though row 5 is a label of that name. With seven rows, 8 is one past
  // the last and completes, as infinity does, whereas 0, 2.5 and NaN fail.
  for (const Case& c :
       {Case{"nil", "2 4 6 completed "}, Case{"false", "2 4 6 completed "}, Case{"{}", "2 4 6 completed "},
        Case{"'there'", "4 6 completed "}, Case{"'end'", "completed "}, Case{"6", "6 completed "},
        Case{"8", "completed "}, Case{"1/0", "completed "}, Case{"0", "failed "}, Case{"2.5", "failed "},
        Case{"0/0", "failed "}, Case{"'nowhere'", "failed "}}) {
    EXPECT_EQ(run(std::string("{'give', ") + c.result +
                  "}, {'tell', 2}, {'label', 'there'}, {'tell', 4}, {'label', 'end'}, {'tell', 6}, {'label', 'there'}"),
              c.expected)
        << c.result;
    EXPECT_FALSE(runner->isRunning());
  }
  // 'nowhere' must stay the last case, because only the newest log line is compared.
  EXPECT_EQ(Logger::history().back(), "[error] script error: jump to missing label 'nowhere' at row 1");
}

TEST_F(ScriptRunnerTest, CallbacksFollowTheLastRowWhileTheRunnerIsStillBusy) {
  // The second function is appended while the list is being worked through and still runs. onDone
  // comes next, with the runner still busy, and the ended event comes last.
  EXPECT_EQ(run(R"({'call', function(ctx)
                     ctx.afterScript = {function() tell(1) table.insert(ctx.afterScript, function() tell(2) end) end}
                   end}, {'tell', 'row'})",
                "onDone = function() tell(runner:isRunning()) end"),
            "row 1 2 true completed ");
  EXPECT_EQ(run("", "onDone = function() runner:run({}) end"), "failed ");
  EXPECT_THAT(Logger::history().back(), HasSubstr("script already running"));
}

// Starting 'second' from inside the started event of 'first' puts it ahead: 'first' runs none of
// its rows until 'second' has completed, then goes on by itself.
TEST_F(ScriptRunnerTest, OneThatAListenerOfItsStartHasOvertakenFollows) {
  const Function stop = game.events->on("script.started", game.lua(R"(return function(event)
    tell(event.ctx.name)
    if event.ctx.name == 'first' then runner:run({{'wait', 2}, {'tell', 'quick'}}, {name = 'second'}) end
  end)"));
  EXPECT_EQ(run("{'tell', 'on'}", "name = 'first'"), "first second ");
  updatesUntilIdle();
  EXPECT_EQ(told(), "quick completed on completed ");
}

TEST_F(ScriptRunnerTest, AFailedRunIsBlamedOnItsModAndCallsNobodyBack) {
  // The first wait moves the failure into an update, after run() has returned. The comma closing
  // done lets a source field follow in the same Lua table.
  const std::string rows = "{'wait', 1}, {'dance'}, {'tell', 'on'}", done = "onDone = function() tell('done') end,";
  run(rows, done + "source = {modId = 'demo', strict = true, mapId = 'TOWN', hook = 'talk'}");
  updatesUntilIdle();
  EXPECT_EQ(told(), "failed ");
  EXPECT_EQ(Logger::history().back(), "[error] script error [demo TOWN.talk]: unknown command 'dance' at row 2");
  EXPECT_EQ(game.modErrors.length(), 1);

  // Without strict, the unknown 'dance' is skipped and the script completes, so onDone is called
  // this time.
  run(rows, done + "source = {modId = 'older'}");
  updatesUntilIdle();
  EXPECT_EQ(told(), "on done completed ");
}

TEST_F(ScriptRunnerTest, WaitsEndOnTheirUpdate) {
  struct Case {
    const char* row;
    int updates;
  };
  // Even a wait of 0 takes one update, and so does a flag that is already set. F stays set from
  // the fifth case, so in the sixth the flag wait ends within the update that ended the wait of 2.
  // A resume() before the yield does not cancel the wait, and a waiting check that raises does not
  // hold the runner.
  for (const Case& c :
       {Case{"{'wait', 0}", 1}, Case{"{'wait', 1}", 1}, Case{"{'wait', 5}", 5}, Case{"{'wait_flag', 'NEVER', 3}", 3},
        Case{"{'set_flag', 'F'}, {'wait_flag', 'F'}", 1}, Case{"{'wait', 2}, {'wait_flag', 'F'}", 2},
        Case{"{'call', function() runner:resume() runner:yield() end}", 1},
        Case{"{'call', function() runner.waitingCheck = error runner:yield() end}", 1}}) {
    run(c.row);
    EXPECT_EQ(updatesUntilIdle(), c.updates) << c.row;
  }
}

// The yield happens inside next(), so the hook itself is suspended with the verb and 'after call'
// is told only once the verb has been resumed.
TEST_F(ScriptRunnerTest, AVerbWaitsBelowAModsHookWhichMayChangeItsArguments) {
  game.hooks->wrap("script.command", game.lua(R"(return function(next, ctx, name, arguments)
    local result = next(ctx, name, name == 'tell' and {'changed'} or arguments)
    tell('after ' .. name)
    return result
  end)"));
  EXPECT_EQ(run("{'call', function() tell(runner:yield()) end}, {'tell', 'mine'}"), "");
  EXPECT_THROW(runner->run(Table::make()), Error);
  // The resumed value becomes the return value of the pending yield().
  runner->resume({"answer"});
  EXPECT_EQ(told(), "answer after call changed after tell completed ");
}

// Lua functions set on the runner replace its methods for the C++ side too. Starting a run goes
// through resume(), hence the first 'wakes'; the two updates of the wait add just one more.
TEST_F(ScriptRunnerTest, AModHearsEveryWaitAndMayCallTheRunnerBusy) {
  game.lua(R"(local yield = runner.yield
    function runner:yield() tell('waits') local given = yield(self) tell('goes on') return given end
    local resume = runner.resume
    function runner:resume() tell('wakes') resume(self) end)");
  EXPECT_EQ(run("{'wait', 2}, {'tell', 'after'}"), "wakes waits ");
  updatesUntilIdle();
  EXPECT_EQ(told(), "wakes goes on after completed ");
  game.lua("function runner:isRunning() return true end");
  EXPECT_TRUE(runner->isRunning());
  // run() does not consult the replaced isRunning(), otherwise this script would be refused as
  // already running.
  EXPECT_EQ(run("{'tell', 'still'}"), "wakes still completed ");
}

TEST_F(ScriptRunnerTest, TheCallbackOfAStoppedRunDoesNotWakeTheNextOne) {
  Function late;
  game.globals.set("await"_n,
                   Function([&](const Values&) { return runner->await([&](const Function& done) { late = done; }); }));
  run("{'call', await}, {'tell', 'first'}", "onDone = function() tell('done') end");
  runner->stop();
  // The 'failed' comes from the stop() above, whose word had not been drained yet. The new script
  // is still waiting here.
  EXPECT_EQ(run("{'wait', 9}, {'tell', 'second'}"), "failed ");
  // The callback belongs to the stopped run. If it woke the current one, the count below would
  // fall short of 9.
  late({});
  EXPECT_EQ(updatesUntilIdle(), 9);
}

TEST_F(ScriptRunnerTest, AParallelRunnerRefusesForegroundVerbs) {
  runner.face().set("parallel"_n, true);
  EXPECT_EQ(run("{'tell', 1}, {'screen'}, {'tell', 2}"), "1 failed ");
  EXPECT_THAT(Logger::history().back(), HasSubstr("'screen' is a foreground command"));
}

TEST_F(ScriptRunnerTest, ConditionsAnswerFromTheSave) {
  game.lua("game.save.inventory.POTION = 1 game.save.voskdex.owned = {PECKIT = true} game.save.flags.ODD = 1");
  // A true check jumps to the end, so only a false one tells 'no'. The money pair shows that
  // having exactly the amount is enough. ODD holds 1 rather than true and does not count as set.
  // Flags carry over from case to case because the game is shared.
  for (auto [rows, expected] : {std::pair{"{'check_item', 'POTION'}", true},
                                {"{'check_item', 'REPEL'}", false},
                                {"{'check_money', 3000}", true},
                                {"{'check_money', 3001}", false},
                                {"{'check_dex_owned'}", true},
                                {"{'check_dex_owned', 2}", false},
                                {"{'check_flag', 'ODD'}", false},
                                {"{'set_flag', 'A'}, {'check_flag', 'A'}", true},
                                {"{'clear_flag', 'A'}, {'check_flag', 'A'}", false},
                                {"{'check_battle_result', nil, 'win'}", false},
                                {"{'call', function(c) c.lastBattleResult = 'caught' end},"
                                 "{'check_battle_result', nil, 'win', 'caught'}",
                                 true}}) {
    EXPECT_EQ(run(rows + std::string(", {'jump_if_true', 'end'}, {'tell', 'no'}")),
              expected ? "completed " : "no completed ")
        << rows;
  }
  // With no check before it, the jump is taken, so a run starts out with a false check.
  EXPECT_EQ(run("{'jump_if_false', 3}, {'tell', 'skipped'}, {'set_option', 'animations', true}"), "completed ");
  EXPECT_TRUE(game.options().get("animations"_n).isTrue());
}

TEST_F(ScriptRunnerTest, OnlyAModsScriptHasModFields) {
  const std::string rows =
      "{'set_flag', 'mod:x'}, {'check_flag', 'mod:x'}, {'check'}, {'clear_flag', 'mod:x'}, {'check_flag', 'mod:x'},"
      "{'check'}, {'set_field', 'mod:x', 0}, {'check_flag', 'mod:x'}, {'check'}, {'set_field', 'money'}";
  EXPECT_EQ(run(rows), "failed ");
  EXPECT_TRUE(game.save().get("modData"_n).absent());
  // set_flag stores 'mod:x' as an ordinary flag, while check_flag reads the mod's own field, so
  // the first two answers are false. Once set_field has written 0 the answer is true, since 0 is
  // true in Lua.
  EXPECT_EQ(run(rows, "source = {modId = 'demo'}"), "false false true completed ");
  EXPECT_TRUE(game.lua("return game.save.modData.demo.x == 0 and game.save.money == nil").isTrue());
  EXPECT_EQ(run("{'set_flag', 'mod:x'}", "source = {modId = 'other'}"), "completed ");
  EXPECT_TRUE(Flags::get(game.save(), "mod:x"));
}

TEST_F(ScriptRunnerTest, TheBuiltInTableCountsUntilAModChangesTheRecord) {
  Commands::registerInto(Table(game.lua("return {register = function(_, name, verb) game.data.commands[name] = verb "
                                        "end}")),
                         "engine");
  const Value original = Commands::table().get("jump"_n), patched = game.lua("return function() end");
  Commands::table().set("jump"_n, patched);
  EXPECT_TRUE(Commands::resolve(game.data(), "jump").run.is(patched));
  // The built-in table is shared beyond this fixture, so the original verb has to go back before
  // other tests use it.
  Commands::table().set("jump"_n, original);
  // Now the record differs from what was registered and wins over the built-in table; emptying the
  // entry below brings the built-in verb back.
  game.data().table("commands"_n).set("jump"_n, patched);
  EXPECT_TRUE(Commands::resolve(game.data(), "jump").run.is(patched));
  game.data().table("commands"_n).set("jump"_n, {});
  EXPECT_TRUE(Commands::resolve(game.data(), "jump").run.is(original));
  EXPECT_TRUE(Commands::resolve(game.data(), "meta").run.absent());
}

TEST_F(ScriptRunnerTest, ValidationNamesEveryProblemRowsFirstThenJumps) {
  EXPECT_THAT(ScriptRows::validate(7), ElementsAre("script is not a row list"));
  // The duplicate label still serves as a target for row 11, and infinity and 'end' pass. Row 12
  // is rejected for 13, although at run time a jump one past the last row simply ends the script.
  EXPECT_THAT(ScriptRows::validate(game.lua(R"(return {
                {'jump', 'away'}, 'wait', {'label'}, {'label', 'a'}, {'label', 'a'}, {'dance'}, {'jump_if_true', 2.5},
                {'jump_if_false'}, {'jump', 1/0}, {'jump', 'end'}, {'jump', 'a'}, {'jump', 13}})")),
              ElementsAre("row 2 is not a { \"command\", ... } row", "row 3: label needs a string name",
                          "row 5: duplicate label 'a' (first at row 4)", "row 6: unknown command 'dance'",
                          "row 1: jump to missing label 'away'", "row 7: jump target 2.5 out of range 1..12",
                          "row 8: jump needs a label or row number", "row 12: jump target 13 out of range 1..12"));
}

TEST_F(ScriptRunnerTest, AVerbMayRunRowsOfItsOwnWhichNobodyElseCan) {
  game.lua("inner = {{'tell', 'skipped'}, {'wait', 2}, {'tell', 'inner'}, {'jump', 'end'}, {'tell', 'never'}}");
  // Execution starts at row 2 of inner, and its jump to 'end' leaves only inner. The second outer
  // row then tells 2, the length of the outer script, which is in place again.
  run("{'call', function(ctx) runner:exec(inner, ctx, 2) end}, {'call', function() tell(#runner.script) end}");
  EXPECT_THROW(game.lua("runner:exec(inner, runner.ctx)"), std::exception);
  EXPECT_EQ(updatesUntilIdle(), 2);
  EXPECT_EQ(told(), "inner 2 completed ");
}

TEST_F(ScriptRunnerTest, AWaitOutsideARunLeavesNothingThatWakesTheNextOne) {
  game.globals.set("verbs"_n, Commands::table());
  EXPECT_THROW(game.lua("verbs.wait(runner:makeContext(), 1)"), std::exception);
  // A countdown left behind by the failed call would cut this wait short of its five updates.
  run("{'wait_flag', 'NEVER', 5}");
  EXPECT_EQ(updatesUntilIdle(), 5);
}

}  // namespace
}  // namespace kirvane
