/*
 * Runs Lua snippets written against old module names and checks that the gen 2 game's own screens,
 * battle and script machine answer them. Each test hands take the old names it needs, drives the
 * game with key presses, steps or Lua, and compares what answer or expect evaluates. Results
 * travel through Lua globals such as result, calls, screen and runner, so a later expression
 * relies on the ones before it and their order matters.
 */
#include "battle/gen2/screen/Provided.h"
#include "mods/gen2/Facaded.h"

namespace kirvane::gen2 {
namespace {

TEST_F(Facaded, ThePartyMenuTakesTheOldOptionsAndLeavesBeforeItTells) {
  addToParty("PECKIT");
  addToParty("PECKIT", 9);
  take({"src.ui.PartyMenu", "src.core.Game"});
  // picked notes level, stack size and menu index at the moment it is called. "9 0 2" therefore
  // means the level 9 member in slot 2 was chosen, and the menu had already left the stack when
  // the callback ran. The saved index of 2 is why the cursor starts on that member.
  game.lua(R"(function mode(options)
    local menu = PartyMenu.new(Game, options)
    game.stack:push(menu)
    return menu:bottomMessage() end
    function picked(mon, menu) result = mon.level .. ' ' .. #game.stack.states .. ' ' .. menu.index end
    game.partyMenuSavedIndex = 2)");
  struct Mode {
    const char *options, *prompt, *afterA;
  };
  // With forceSwitch, pickOnly or keepOpen, A picks at once and reaches the callback. In the last
  // two rows A opens a submenu instead, whose first entry depends on whether a battle was passed.
  // The third row's 'Who?' leaves the usual prompt in place.
  for (const Mode& each : {Mode{"forceSwitch = true, battle = {}, onSwitch = picked", "Which KIRVANE?", "9 0 2"},
                           {"pickOnly = true, itemUse = true, onSwitch = picked", "Use on which <KR><VN>?", "9 0 2"},
                           {"onSwitch = picked, keepOpen = true, prompt = 'Who?'", "Choose a KIRVANE.", "9 0 2"},
                           {"onSwitch = picked, battle = {}", "Choose a KIRVANE.", "battle_switch"},
                           {"", "Choose a KIRVANE.", "stats"}}) {
    // Clearing result matters because the check after A prefers it to the submenu: a "9 0 2" left
    // from an earlier row would hide that no callback ran. Clearing the stack makes its size count
    // this row's menu alone.
    EXPECT_EQ(answer(formatText("result = nil game.stack:clear() return mode{%s}", each.options)), each.prompt);
    press("A");
    EXPECT_EQ(answer("result or game.stack:top().submenu.items[1].id"), each.afterA) << each.options;
  }
  EXPECT_EQ(timesLogged("PartyMenu opts.keepOpen has no Gen 2 backing"), 1);
  expect({{"game.stack:top():close() return #game.stack.states, PartyMenu.entryY(6)", "0 88"},
          {"PartyMenu.drawIcon", "nil", "[old] src.ui.PartyMenu.drawIcon has no Gen 2 backing"}});
}

TEST_F(Facaded, APatchRunsInTheGamesOwnScreensUntilTheSessionEnds) {
  addToParty("PECKIT");
  take({"src.ui.PartyMenu", "src.ui.BoxMenu"});
  // Each wrapper keeps the former function in a local and calls on to it, so the screens still
  // work while the shared globals made and updated count both classes together.
  game.lua(R"(for _, class in ipairs{PartyMenu, BoxMenu} do
      local new, update = class.new, class.update
      function class.new(...) made = (made or 0) + 1 return new(...) end
      function class.update(...) updated = (updated or 0) + 1 return update(...) end
    end
    PartyMenu.PROMPTS.which, PartyMenu.close = 'WHO?', nil)");
  // Two screens are opened and two presses follow, which gives "2 2" for made and updated; the A
  // in the party menu chooses slot 1.
  const auto openBoth = [&] {
    const Table party = open("Gen2PartyMenu", record("prompt = 'which', onChoose = function(slot) chosen = slot end"));
    press("A");
    open("Gen2PcMenu");
    press(".");
    return party.get("prompt"_n).text() + " " + answer("made, updated, chosen");
  };
  EXPECT_EQ(openBoth(), "WHO? 2 2 1");
  expect({{"PartyMenu.close, next(PartyMenu)", "nil nil"}});
  Gen2Compat::endSession();
  // The counters are plain Lua globals and outlive the session. That they stay at 2 after two more
  // screens shows the wrappers no longer run, and the prompt is back to its own text.
  EXPECT_EQ(openBoth(), "Which KIRVANE? 2 2 1");
}

TEST_F(Facaded, TheStartMenuAndTheOptionsCanBeLeft) {
  take({"src.ui.StartMenu", "src.ui.OptionsMenu"});
  // The three game functions are replaced by recorders that note their row argument or, when
  // called without one, their own name. That is why calls begins with "save", while the two option
  // functions appear under their names.
  game.lua(R"(calls = {}
    for _, name in ipairs{'openStartMenuItem', 'applyOptions', 'persistOptions'} do
      game[name] = function(_, row) table.insert(calls, row or name) end end
    game.save.startMenuIndex = 2
    game.stack:push(StartMenu.new()))");
  press("dAB");
  game.lua(
      "game.stack:push(OptionsMenu.new(game, {onCancel = function() table.insert(calls, #game.stack.states) end}))");
  press("B");
  // The final 0 is the stack size seen by onCancel, so the options menu had already gone. The
  // cursor went from 2 to 3, which the class remembers while the save keeps its 2.
  expect({{"table.concat(calls, ' ')", "save applyOptions persistOptions 0"},
          {"StartMenu.lastIndex, game.save.startMenuIndex", "3 2"}});
}

TEST_F(Facaded, ABattleAnswersToTheOldNames) {
  provideBattleScreens();
  addToParty("PECKIT", 50);
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  take({"src.battle.BattleState", "src.world.OverworldController"});
  game.lua("OverworldController.queueScript{{'start_battle', 'wild', 'PECKIT', 2}}");
  // The bound of 3000 steps turns a condition that never comes true into a failed check instead of
  // an endless loop. Conditions may also assign: the first one sets the global screen that the
  // later expressions use.
  const auto stepUntil = [&](const std::string& holds) {
    for (int steps = 0; steps < 3000 && answer(holds) != "true"; steps++) step();
    return answer(holds) == "true";
  };
  ASSERT_TRUE(stepUntil("screen = game.stack:top() return screen ~= nil and screen.phase == 'menu'"));
  game.lua("screen:say('Hark!')");
  EXPECT_TRUE(stepUntil("screen.message == 'Hark!'"));
  expect({{"BattleState.makeSafari", "nil", "src.battle.BattleState.makeSafari has no Gen 2 backing"},
          {"BattleState.StatBox", "nil", "src.battle.BattleState.StatBox has no Gen 2 backing"},
          {"BattleState.tryRun({})", "nil", "BattleState:tryRun"},
          {"screen.battle.enemy.level, screen.stampOT, screen:tryRun()", "2 nil true"}});
  EXPECT_TRUE(stepUntil("world:acceptsMenuInput()"));
}

TEST_F(Facaded, ARunnerIsAHandleOnTheWorldsMachine) {
  take({"src.script.ScriptRunner"});
  // Asked for with an argument and before a world has begun, a runner is refused; further down,
  // new() without arguments succeeds after begin.
  EXPECT_THAT(answer("pcall(ScriptRunner.new, game)"),
              testing::StartsWith("false src.script.ScriptRunner: Orvo has one script frame"));
  addMap("YARD", {"..", ".."});
  begin("YARD", {0, 0});
  // The rows run in order on one runner. Its script waits at 4 frames, and a refused update leaves
  // that number at 4, so the world and not the caller moves the script on. The refused run with an
  // extra table must not replace the script either, which is why "Done" is what finally shows.
  expect(
      {{"game.data.commands = {mine = print} return ScriptRunner.validate{{'mine'}, {'show_text', 'Hi'}}[1]",
        "row 2: unknown command 'show_text'"},
       {"ScriptRunner.scanLabels{{'mine'}, {'label', 'here'}}.here, ScriptRunner.isRunning", "2 nil"},
       {"runner = ScriptRunner.new() return runner:isRunning(), runner.game == game, runner.overworld == world",
        "false true true"},
       {"runner:run{{op = 'pause', frames = 2}, say 'Done'}, runner:isRunning(), runner.waitingFrames", "true true 4"},
       {"runner:run({say 'Never'}, {})", "false", "runner:run's `extra` is unserved"},
       {"runner:update(), runner.waitingFrames", "nil 4", "src.script.ScriptRunner.runner:update has no Gen 2"},
       {"runner.parallel", "nil", "runner.parallel has no Gen 2 backing"}});
  EXPECT_EQ(settle(), "Done");
  resume();
  // After resume the old runner belongs to a world that is over: it declines new scripts, and its
  // machine's functions raise an error.
  expect({{"runner:run{say 'Never'}, pcall(runner.vm.getMoneyFn, 0)", "false false this world has ended"}});
}

}  // namespace
}  // namespace kirvane::gen2
