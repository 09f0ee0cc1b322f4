/*
 * Plays the second generation's game from its opening to its failure screen and checks what the
 * ways in, the saves, the menus and the hotkeys leave behind. The tests change the game through
 * Lua snippets and keys, then read back the screen stack, the told events, the save or the options
 * block. f1 saves and f2 loads. Files outlive a boot within a test, so one boot can leave a save
 * or a damaged cache for the next.
 */
#include "app/gen2/SecondGame.h"
#include "core/gen2/Clock.h"
#include "display/Tilt.h"
#include "save/gen2/SaveFile.h"
#include "support/Lua.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using gen2::SaveFile;

// The screens of the opening are a mod's, which only keep their options.
constexpr const char* HOLLOW_OPENING = R"(on('game.ready', function()
  game.data.screens = game.data.screens or {}
  for _, name in ipairs({'CopyrightSplash', 'HarbekPresents', 'BelmireSplash', 'OrvoNuvrinIntro', 'BelmireIntro',
                         'TitleState', 'TobrinSpeech'}) do
    game.data.screens['Gen2' .. name] = function(_, options) options.update = function() end return options end
  end
end))";

TEST_F(SecondGame, TheOpeningIsTheEditionsOwnAndGoesRoundUntilSomebodyPresses) {
  lua(HOLLOW_OPENING);
  // The comma runs the callback first and drops its result, then returns the screens it has led
  // to.
  const auto after = [&](const char* callback) { return lua(std::string("game.stack:top().") + callback), screens(); };
  for (const auto& [edition, splash, movie] : {std::array{"nuvrin", "Gen2HarbekPresents", "Gen2OrvoNuvrinIntro"},
                                               std::array{"belmire", "Gen2BelmireSplash", "Gen2BelmireIntro"}}) {
    boot({}, edition);
    EXPECT_EQ(screens(), "Gen2CopyrightSplash");
    EXPECT_EQ(after("onDone()"), splash);
    // The splash passes on whether it was cut short. false leads to the movie, while true, on the
    // second round below, goes straight to the title.
    EXPECT_EQ(after("onDone(false)"), movie);
    EXPECT_EQ(after("onDone()"), "Gen2TitleState");
    EXPECT_EQ(after("onTimeout()"), "Gen2CopyrightSplash");
    after("onDone()");
    EXPECT_EQ(after("onDone(true)"), "Gen2TitleState");
    EXPECT_EQ(after("onContinue()"), "Gen2MainMenu");
    EXPECT_EQ(after("onOption()"), "Gen2MainMenu Gen2OptionsMenu");
    // right changes the text speed and b goes back. The check after the loop finds the change in
    // the options block, though f1 writes no save here.
    tap("right"), tap("b");
    EXPECT_EQ(screens(), "Gen2MainMenu");
    EXPECT_EQ(after("onNewGame()"), "Gen2TobrinSpeech");
    key("f1");
    EXPECT_FALSE(SaveFile().exists()) << "a blank save replaces nobody's";
    EXPECT_EQ(after("onDone()"), "");
    EXPECT_EQ(lua("return game.phase .. ' ' .. game.world.map.id").text(), "play PLAYERS_HOUSE_2F");
  }
  EXPECT_EQ(stored("textSpeed"_n).text(), "FAST");
  lua("function game:showHarbek() tell('theirs') end game:showCopyright() game.stack:top().onDone()");
  EXPECT_EQ(told(), "theirs");
}

TEST_F(SecondGame, ANewGameBeginsAtTenOrAtTheHourThatIsAskedFor) {
  // The hour wraps round the day: 25 - 24 = 1 and -1 + 24 = 23. Text that is no number falls back
  // to ten.
  for (const auto& [asked, hour] : {std::pair{"25", 1}, {"-1", 23}, {"soon", 10}}) {
    const TempVariable forced("OSTREVAN_ORVO_HOUR", asked);
    begin();
    EXPECT_EQ(gen2::Clock::hour(Table(lua("return game.save"))), hour) << asked;
  }
}

TEST_F(SecondGame, ModsHearOfASaveAsOnTheFirstGenerationAndMayForbidIt) {
  // Tells the number of mods in the event's meta, or nil for an event without one, so the text
  // also shows which events carry it.
  lua(R"(for _, name in ipairs({'save.created', 'game.ready', 'save.writing', 'save.loading', 'save.loaded'}) do
      on(name, function(event) tell(name, event.meta and #event.meta.mods) end)
    end
    hook('save.write', function() return not forbidden end))");
  begin();
  EXPECT_EQ(told(), "save.created nil; game.ready nil");
  // A forbidden save returns false and has to stop before it touches the save table, so position
  // is still nil.
  EXPECT_EQ(lua("forbidden = true return tostring(game:writeSave()) .. tostring(game.save.position)").text(),
            "falsenil");
  lua("forbidden = false game.modStatus.loaded = {{id = 'lamp', version = '1.0.0'}} game.save.player.money = 77");
  // scriptMem holds a value while serializeMem returns nothing. The save has to keep the 7 and not
  // write nil over it.
  lua("game.save.scriptMem = {[5] = 7} game.world.vm.serializeMem = function() end");
  key("f1");
  // Money and world are noted after the save, so the 77 and another world object can come from the
  // load alone.
  lua("game.save.player.money = 0 before = game.world");
  // The colour changes once the save is written. The load has to leave it at dmg, and
  // game.save.options has to be the very table that game.options is.
  key("2");
  key("f2");
  EXPECT_EQ(told(), "save.writing 1; save.loading nil; save.loaded 1");
  EXPECT_TRUE(lua("return game.save.player.money == 77 and game.world ~= before").isTrue());
  EXPECT_TRUE(lua("return game.save.scriptMem[5] == 7").isTrue()) << "a machine that gives nothing costs nothing";
  EXPECT_TRUE(lua("return game.save.options == game.options and game.options.color == 'dmg'").isTrue());
}

TEST_F(SecondGame, TheQuickSaveWaitsUntilThePlayerIsFreeAndSparesAnotherGame) {
  begin();
  // With a message open the player isn't free, so f1 writes nothing.
  lua("game:say('Well.')");
  key("f1");
  EXPECT_FALSE(SaveFile().exists());
  lua("game.stack:clear() game.save.inventory = {POTION = 1}");
  tap("start"), lua("game:openStartMenuItem('pack')"), frames(2), tap("a");  // over USE, GIVE and TOSS
  // Unlike the message above, the pack's choice is no bar to saving.
  key("f1");
  const auto first = SaveFile().load();
  ASSERT_TRUE(first);
  // The ^ 1 flips the lowest bit, so the new id is certain to differ: 500 would become 501, and
  // 501 would become 500. A game with another id must not replace the file.
  lua("game:startNewGame({intro = false}) game.save.player.id = " + std::to_string(*first->save.player().id() ^ 1));
  frames(2);
  key("f1");
  EXPECT_EQ(SaveFile().load()->save.player().id(), first->save.player().id());
}

TEST_F(SecondGame, AGameThatAModBeginsAmidASaveErasesNoneInEitherGeneration) {
  // Begins a new game in the middle of a save, once: moment is cleared first, so a save that
  // follows can't begin another. 'meta' swaps just the meta table, which leaves it the same game.
  // The hook returns nothing, and that lets the save go on.
  lua(R"(function at(now)
      if moment == now then moment = nil game:startNewGame({intro = false}) end
      if moment == 'meta' then game.save.meta = {} end
    end
    hook('save.write', function() at('asked') end)
    on('save.writing', function() at('told') end))");
  for (const bool isFirst : {true, false}) {
    isFirst ? play() : begin();
    lua("ours = game.save");
    key("f1");
    for (const char* moment : {"asked", "told"}) {
      lua(formatText("moment = '%s'", moment));
      // The first press has the new game begin during the save, the second asks to save that new
      // game outright. Neither may replace the file, so f2 still finds the game kept in ours.
      for (int press = 0; press < 2; press++) key("f1"), frames(2);
      EXPECT_TRUE(lua("return game.save.meta.playthroughId ~= ours.meta.playthroughId").isTrue());
      key("f2");
      EXPECT_TRUE(lua("return game.save.meta.playthroughId == ours.meta.playthroughId").isTrue()) << moment;
    }
    EXPECT_TRUE(lua("moment = 'meta' return game:writeSave()").isTrue()) << "the game is still the same";
  }
  // The loop's last pass left the second generation running. Its halloffame command saves, the
  // hook begins another game amid that, and the command has to stop there with nothing on the
  // stack.
  lua("moment = 'asked' game.world.vm:start({{op = 'halloffame'}})");
  frames(2);
  EXPECT_EQ(screens(), "") << "what the last one goes on to show would never close";
}

TEST_F(SecondGame, WhoeverStandsInAWallWakesWhereAWhiteoutEnds) {
  begin();
  key("f1");
  gen2::Save stored = SaveFile().load()->save;
  // Writes a position that can't be stood on into the file itself, so the mending has to happen in
  // the load.
  stored.set("position"_n, Table::make({{"map"_n, "ARDMOOR_VOSKCENTER"}, {"x"_n, 0}, {"y"_n, 0}}));
  ASSERT_TRUE(SaveFile().save(stored));
  key("f2");
  EXPECT_TRUE(
      lua("local world = game.world return world.map:isWalkableCell(world.player.cellX, world.player.cellY)").isTrue());
  EXPECT_EQ(lua("return game.world.map.id").text(), "ARDMOOR_CITY");
  // The line holds 18 characters: a space and 17 of the 18 in ARDMOOR_VOSKCENTER, so the last R is
  // cut off.
  EXPECT_EQ(reported(), "Location reset:| ARDMOOR_VOSKCENTE");
}

TEST_F(SecondGame, WhateverALoadHasMendedIsToldOnEitherWayIntoTheGame) {
  begin();
  key("f1");
  // The second save leaves an earlier one behind as the .bak copy, which the load falls back on
  // once the file itself is cut.
  key("f1");
  files.saves.put(SaveFile().filename(), "cut");
  const std::string told = "Save recovered|from the .bak|backup copy";
  key("f2");
  EXPECT_EQ(reported(), told);
  lua("game:showMainMenu()");
  frames(2);
  // Two presses lead from the main menu into the game. This way in has to give the same report,
  // which one more press closes.
  for (int press = 0; press < 2; press++) tap("a");
  EXPECT_EQ(reported(), told);
  tap("a");
  EXPECT_EQ(screens(), "");
}

TEST_F(SecondGame, StartCountsAtTheEndOfAStepOnlyWhileItIsStillHeld) {
  for (const bool held : {false, true}) {
    begin();
    // Eight frames of down begin a step that is still under way when the button is let go, as the
    // next check makes sure.
    hold("down", true), frames(8), hold("down", false);
    ASSERT_TRUE(lua("return game.world.player.moving").truthy());
    // start goes down in mid-step. In the first round it is up again after one frame, and the step
    // ends without a menu. In the second it is still down when the step ends, and the menu opens.
    hold("start", true), frames(1), hold("start", held);
    frames(20);
    EXPECT_EQ(screens(), held ? "Gen2StartMenu" : "");
  }
  // The last round has left the menu open, so seven more frames must add nothing.
  const double played = lua("return game.save.playTime.frames").number();
  EXPECT_GT(played, 0);
  frames(7);
  EXPECT_EQ(lua("return game.save.playTime.frames").number(), played) << "a menu stops the clock";
}

TEST_F(SecondGame, EachRowOfStartOpensItsScreenAndComesBack) {
  begin();
  tap("start");
  // An id, a label and a screen's name have to be enough for a row that is added from outside.
  lua("table.insert(game.stack:top().ITEMS, {id = 'own', label = 'OWN', screen = 'Gen2TrainerCard'})");
  for (const auto& [row, screen] : {std::pair{"kirvane", "Gen2PartyMenu"},
                                    {"own", "Gen2TrainerCard"},
                                    {"pack", "Gen2PackMenu"},
                                    {"option", "Gen2OptionsMenu"},
                                    {"mods", "ManagerState"}}) {
    lua(formatText("game:openStartMenuItem('%s')", row));
    EXPECT_EQ(screens(), std::string("Gen2StartMenu ") + screen);
    frames(2), picture(), tap("b"), frames(2);
    EXPECT_EQ(screens(), "Gen2StartMenu") << row;
  }
  lua("table.remove(game.stack:top().ITEMS)");
  lua("game:openStartMenuItem('players') game:openStartMenuItem('save')");
  // The number of presses the save takes isn't fixed here, so a is tapped until the stack is
  // empty. The limit of 300 turns a dialogue that never closes into a failed check and not an
  // endless loop.
  for (int tries = 0; tries < 300 && !screens().empty(); tries++) tap("a");
  EXPECT_EQ(screens(), "");
  EXPECT_TRUE(SaveFile().exists());
}

TEST_F(SecondGame, TheResetChordDropsTheWorldAtOnce) {
  lua(HOLLOW_OPENING);
  begin();
  // No frame runs between these, so the game meets all five buttons together in the single frame
  // that follows. By its end the world has to be gone, and writeSave has to refuse.
  for (const char* button : {"up", "a", "b", "start", "select"}) hold(button, true);
  frames(1);
  EXPECT_EQ(screens(), "Gen2CopyrightSplash");
  EXPECT_TRUE(lua("return game.world == nil and game.phase == 'boot' and not game:writeSave()").isTrue());
}

TEST_F(SecondGame, HotkeysAreStoredInTheBlockAndNoScreenButTheBindingsGetsAKey) {
  begin();
  picture({640, 576});
  // Puts a screen that listens for keys on top. Nothing may be told, since the hotkeys are taken
  // before it.
  lua("push({onKeyPressed = function(_, key) tell(key) end})");
  for (const char* pressed : {"1", "2", "2", "3", "kp-"}) key(pressed);
  EXPECT_EQ(told(), "");
  // One press of 1 gives speed 2, two of 2 go by way of dmg to classic, one of 3 gives tilt 1, and
  // kp- gives zoom -1.
  EXPECT_EQ(formatText("%s %s %s %s", stored("speed"_n), stored("color"_n), stored("tilt"_n), stored("zoom"_n)),
            "2 classic 1 -1");
  lua("game.stack:clear() game:wheelmoved(0, -1)");
  // The wheel moves the picture from -1 to -2 without storing it, so the block keeps the -1 that
  // the key set.
  EXPECT_EQ(Zoom::offset, -2);
  EXPECT_EQ(stored("zoom"_n).integer(), -1);

  lua("steps = 0 hook('input.step', function() steps = steps + 1 end)");
  // The hotkey left the speed at 2, so without an override ten frames run 10 * 2 = 20 steps. An
  // override of 0 still runs one step a frame, and 10 runs 10 * 10 = 100.
  for (const auto& [override, steps] : {std::pair{"nil", 20}, {"0", 10}, {"10", 100}}) {
    lua(std::string("steps = 0 game.speedOverride = ") + override);
    frames(10);
    EXPECT_NEAR(lua("return steps").integer(), steps, 2) << override;
  }

  lua("game.speedOverride = 1 game:showOptions() "
      "for _, row in ipairs(game.stack:top().rows) do if row.id == 'controls' then row.activate(game) end end");
  // z picks the first binding, which is up, and q becomes its key. The block gets the changed
  // binding and none of the others.
  frames(2), key("z"), frames(2), key("q"), frames(2);
  EXPECT_EQ(spelled(stored("bindings"_n)), spelled(literal("{up = {key = 'q'}}")));
  lua("game.options.bindings = {b = {key = 'b'}} game:writeOptions()");  // as a mod does
  EXPECT_EQ(spelled(stored("bindings"_n)), spelled(literal("{b = {key = 'b'}}")));

  lua("game.save.options = nil");  // a mod may have taken them away
  // Without those options the keys must do no harm: the block keeps classic, even after another
  // press of 2.
  for (const char* pressed : {"1", "2", "3", "kp-"}) key(pressed);
  EXPECT_EQ(stored("color"_n).text(), "classic");
}

TEST_F(SecondGame, AHotkeyInTheLessonDoesNotKeepTheLessonsTextSpeed) {
  begin();
  lua(R"(game.options.textSpeed = 'FAST'
    game.world.vm:start({{op = 'loadwildmon', args = {'NIBBIN', 2}}, {op = 'catchtutorial', args = {3}}}))");
  // The key writes the options out while the lesson has its own text speed in them, so for now the
  // block holds MID.
  key("1");
  ASSERT_TRUE(stored("textSpeed"_n).is("MID"));
  // A reset in the middle of the lesson has to bring the player's FAST back into the block as
  // well.
  lua("game:softReset()");
  EXPECT_TRUE(stored("textSpeed"_n).is("FAST"));
}

TEST_F(SecondGame, ACacheWithoutMapsEndsOnTheFailureScreenAndLeavesTheSave) {
  begin();
  key("f1");
  const std::string file = SaveFile().filename(), before = *files.saves.read(file);
  // An empty table of maps makes the next boot fail, while the save from the first boot stays
  // where it is.
  files.saves.put("orvo/data/generated/maps.lua", "return {}");
  begin();
  // On the failure screen these keys must neither load, save nor open a menu, or the phase or the
  // file would change.
  key("f2"), key("f1"), tap("start");
  EXPECT_EQ(lua("return game.phase").text(), "error");
  EXPECT_FALSE(lua("return game:writeSave()").truthy());
  EXPECT_EQ(*files.saves.read(file), before);
  frames(240);
  EXPECT_TRUE(looksLike(picture({480, 360}), "app/gen2-failure"));
}

TEST_F(SecondGame, TheGenerationsLeaveOneAnotherNothing) {
  const auto firstGame = [&] {
    play();
    lua("game.save.player.name = 'ARLO'");
    tap("start"), frames(2);
    return picture({480, 432});
  };
  const auto secondGame = [&] {
    begin();
    tap("start"), frames(2);
    return picture({480, 432});
  };
  // Declarators run from left to right, so the second generation's game is the one still running
  // when the options are changed below.
  const PixelData first = firstGame(), second = secondGame();
  lua("game.options.frame = 4 game.options.uiLetterbox = 'white' game:applyOptions()");
  for (const char* pressed : {"2", "3", "-"}) key(pressed);
  frames(30), picture();
  EXPECT_TRUE(samePixels(firstGame(), first));
  EXPECT_EQ(Tilt::level(), 0);

  // Closes the first game's start menu, then changes colour, tilt and zoom from this side.
  lua("game.stack:pop()");
  for (const char* pressed : {"2", "3", "="}) key(pressed);
  // The second generation's own options were changed above and stored, so they go back to their
  // defaults first. Whatever still differed in the picture would come from the first generation.
  ASSERT_TRUE(gen2::OptionsBlock::defaultOptions().saveOptions());
  EXPECT_TRUE(samePixels(secondGame(), second));
}

}  // namespace
}  // namespace kirvane
