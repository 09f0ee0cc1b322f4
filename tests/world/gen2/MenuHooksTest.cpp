/*
 * Drives menus opened by scripts and specials with simulated buttons and checks what they hand
 * back. The fixture puts two species in the party and publishes the script and special hooks as
 * Lua globals, beside a Lua function done that collects answers. The tests then pass a line of Lua
 * and a string of buttons to answersTo, which empties the collection, makes the call, presses the
 * buttons and returns what has gathered. Where a menu also changes the world or the save, the test
 * reads that afterwards.
 */
#include "core/StateStack.h"
#include "support/Gen2WorldTest.h"
#include "world/gen2/Warps.h"
#include "world/gen2/hooks/Hooks.h"

namespace kirvane::gen2 {
namespace {

class Gen2MenuHooks : public Gen2WorldTest {
 protected:
  Gen2MenuHooks() {
    addMap("CABIN", {"..", ".."});
    begin("CABIN", {0, 0});
    for (const char* species : {"NIBBIN", "PECKIT"}) addToParty(species);
    game.options().set("textSpeed"_n, "FAST");
    const Hooks hooks = Hooks::of(*world);
    game.globals.set("script"_n, hooks.forScripts);
    game.globals.set("special"_n, hooks.forSpecials);
    // Answers are appended, so a callback that fires twice leaves <2><2> where <2> is expected and
    // fails the comparison.
    game.lua("function done(answer) answers = (answers or '') .. '<' .. tostring(answer) .. '>' end");
  }

  // Each button has time to take effect. B answers whatever is asked after them.
  std::string answersTo(const std::string& call, std::string_view buttons) {
    game.lua("answers = nil; " + call);
    for (const char button : buttons) press(std::string(45, '.') + button);
    // The limit of nine keeps a screen that B cannot close from looping forever; the check of the
    // stack below then names the call.
    for (int tries = 0; tries < 9 && game.stack().count() > 0; tries++) press(std::string(45, '.') + 'B');
    EXPECT_EQ(game.stack().count(), 0) << call;
    return game.globals.get("answers"_n).text();
  }
};

TEST_F(Gen2MenuHooks, EachScreenAnswersItsScriptOnceAndIsGone) {
  // The buttons run from the cursor's first place, so dA takes row 2. Backing out with B answers 0
  // from scriptMenu but nil from selectPartyMon. For the deposit, l goes to the tens and u raises
  // them by one, hence 10. openPc is given no callback, so its answer stays empty and only its
  // closing is checked.
  const struct {
    const char *call, *buttons, *answers;
  } CASES[] = {{"script.openMart(0, 0, done)", "", "<nil>"},
               {"script.npcTrade(0, done)", "", "<nil>"},
               {"script.openMenu({items = {'A', 'B'}}, 'vertical', done)", "dA", "<2>"},
               {"special.scriptMenu({items = {'A', 'B'}}, done)", "B", "<0>"},
               {"special.selectPartyMon('choose', done)", "dA", "<2>"},
               {"special.selectPartyMon('choose', done)", "B", "<nil>"},
               {"special.chooseMoveToDelete(special.party()[1], done)", "A", "<1>"},
               {"special.renameMon(special.party()[1], done)", "BSA", "<NIBBI>"},
               {"special.renameMon(special.party()[1], done, {blank = true})", "ASA", "<A>"},
               {"special.playersHousePc(done)", "", "<false>"},
               {"special.dayCare('outside', done)", "A", "<0>"},
               {"special.bankOfMomAmount('deposit', 0, 50, done)", "luA", "<10>"},
               {"script.openPc()", "AB", ""}};
  for (const auto& [call, buttons, answers] : CASES) EXPECT_EQ(answersTo(call, buttons), answers) << call;
}

TEST_F(Gen2MenuHooks, TheElevatorsDoorLeadsToTheFloorThatWasChosen) {
  const std::string ride =
      "script.elevator({{floorId = 1, destMap = 'LOW', destWarp = 3}, {floorId = 2, destMap = 'HIGH', destWarp = 2}}, "
      "function(floor) done(floor and floor.destMap) end)";
  EXPECT_EQ(answersTo(ride, "dA"), "<nil>") << "it was entered from none of its floors";
  // The backup warp tells the ride where it was entered. From LOW, A picks the floor already stood
  // on and answers nil, while dA picks HIGH and moves the backup warp to HIGH, warp 2.
  world->warps().setBackupWarp("LOW", 3);
  EXPECT_EQ(answersTo(ride, "A"), "<nil>");
  EXPECT_EQ(answersTo(ride, "dA"), "<HIGH>");
  EXPECT_EQ(world->warps().backupMap(), "HIGH");
  EXPECT_EQ(Table(world->get("backupWarp"_n)).get("warp"_n).integer(), 2);
}

TEST_F(Gen2MenuHooks, TheRivalHasANameWhateverIsEntered) {
  // With r the cursor goes from A to B before the letter is entered; SA alone accepts an empty
  // entry, which becomes SLATE.
  for (const auto& [buttons, name] : {std::pair{"rASA", "B"}, {"SA", "SLATE"}}) {
    answersTo("script.nameRival(done)", buttons);
    EXPECT_EQ(save().rival().get("name"_n).text(), name);
  }
}

TEST_F(Gen2MenuHooks, AGivenLetterIsTakenOnlyFromItsBearer) {
  game.lua("script.giveVoskMail({item = 'KITE_MAIL', message = 'FOR HOB'})");
  // The successful answer has to come last, because it takes the bearer out of the party: B
  // declines (2), A offers NIBBIN without the letter (3), and dA hands over PECKIT with it (1).
  const std::string deliver = "script.checkVoskMail({message = 'FOR HOB'}, done)";
  EXPECT_EQ(answersTo(deliver, "B"), "<2>");
  EXPECT_EQ(answersTo(deliver, "A"), "<3>");
  EXPECT_EQ(answersTo(deliver, "dA"), "<1>");
  EXPECT_EQ(save().party().length(), 1);
}

}  // namespace
}  // namespace kirvane::gen2
