// The specials, on real saves and the imported practice cartridges.
#include "SavedPlay.h"
#include "base/Tables.h"
#include "core/GameVersion.h"
#include "core/gen2/Clock.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "inventory/Bag.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Roles.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Overheard.h"
#include "support/Practice.h"
#include "support/Rolls.h"
#include "systems/gen2/BattleTower.h"
#include "systems/gen2/BugContest.h"

namespace kirvane::gen2 {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::SizeIs;
// The script variable before a special runs. Getting it back means that the special left the
// variable alone.
constexpr int KEPT = 77;

// The player's id is set before a test joins any monster, so stampOT marks them with it and the
// trainer checks below can tell own from foreign.
class Gen2Specials : public testing::Test, protected SavedPlay {
 protected:
  Gen2Specials() : SavedPlay("belmire") { save().player().set("id"_n, 0x1234); }
  // Party slots count from 1, and the answer carries both the slot and the monster in it.
  void pick(int slot) { world->layOut("selectPartyMon", {{slot, save().party().at(slot)}}); }
  void say(std::initializer_list<bool> answers) {
    for (const bool yes : answers) world->layOut("yesorno", {{yes}});
  }
  int run(const char* name, int scriptVar = KEPT) { return world->special(name, scriptVar); }
  // Runs a special with the given rolls in this order, then takes the dice away so that later
  // specials do not draw from the list.
  int runWith(std::initializer_list<int> rolls, const char* name) {
    const Rolls laidOut(rolls);
    world->vm->dice = laidOut;
    const int answer = run(name);
    world->vm->dice = {};
    return answer;
  }
  std::string buffer() const { return world->vm->state().stringBuffer(); }
  int numberOf(const char* species) const { return *Species::of(data, species).index(); }
  // Positions count from 1, as the item numbers in scripts do.
  int itemNumber(const std::string& item) const {
    return positionIn(Data(data).constants().table("itemOrder"_n), item);
  }
};

// Runs the whole list of specials for both editions. A missing handler, an endless wait or a log
// line fails under the name of the special.
TEST_F(Gen2Specials, EachOfBothDialectsEndsWithAWorldAndWithout) {
  const LogWatch log;
  for (const char* edition : {"orvo", "belmire"}) {
    data = practice::dataset(edition);
    enter(newGame());
    join("PECKIT");
    int turn = 0;
    // Answers run through 0, 1, 2 and so on, wrapped to the number of choices, so repeated
    // questions get different answers without chance.
    world->player = [&turn](int count) { return turn++ % count; };
    ScriptWorld bare(data);
    for (const Value& name : ListOf<Value>(world->vm->state().specialOrder())) {
      SCOPED_TRACE(name.text());
      EXPECT_FALSE(bare.vm->state().specialHandlers().get(name).absent());
      bare.special(name.text().c_str());
      // The script variable starts at 0, 1 and 2, since many specials choose what to do by it.
      for (int asked = 0; asked < 3; asked++) run(name.text().c_str(), asked);
    }
    // The box is eighteen letters wide; an apostrophe may share its letter's place.
    for (const std::string& page : world->pages()) EXPECT_THAT(page, Not(testing::ContainsRegex("[ -&(-z]{19}")));
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

TEST_F(Gen2Specials, TheSmallOnesHandTheirJobToTheWorld) {
  join("PECKIT");
  // For each row, given is the variable before, answer the one after, and asked the full text of
  // what the world was asked for. Palette 0x7f lacks the top bit and asks nothing; 0xb0 has it,
  // and the three bits below it give 3.
  const struct {
    const char* name;
    int given;
    const char* asked;
    int answer;
  } cases[] = {{"SetPlayerPalette", 0x7f, "", 0x7f},
               {"SetPlayerPalette", 0xb0, "setPlayerPalette(3)", 0xb0},
               {"ClearTilemap", 5, "fade(outBlack)", 5},
               {"PlayCurMonCry", 0, "monIndex(PECKIT) cry(12)", 0},
               {"HealMachineAnim", 2, "healAnim(2)", 2},
               {"MagnetTrain", 0, "magnetTrain(false)", 0},
               {"GlyphidPuzzle", 6, "glyphidPuzzle(2)", 0},
               {"GlyphidPrinter", 1, "", 1},
               {"PlayersHousePC", 1, "playersHousePc()", 0},
               {"DayCareManOutside", 1, "dayCare(outside)", 0},
               {"GameboyCheck", 0, "colorMode()", 2},
               {"DisplayGlyphidWords", 3, "showWall(3)", 3},
               {"PyrrowChamber", 1, "", 1}};
  for (const auto& [name, given, asked, answer] : cases) {
    EXPECT_EQ(run(name, given), answer) << name;
    // Reading asked() also empties it, which is why each row can be compared with its own calls
    // alone.
    EXPECT_EQ(world->asked(), asked) << name;
  }
  // Both the music and the place must fit: one step to the side or another tune gives 0.
  for (const auto& [music, x, wakes] :
       {std::tuple{"Music_FluteChannel", 36, 1}, {"Music_FluteChannel", 35, 0}, {"Music_Bike", 36, 0}}) {
    // A new world on the same save, so that no answer is left over from the round before.
    enter(save());
    world->layOut("currentMusic", {{music}});
    world->layOut("playerCell", {{x, 9}});
    EXPECT_EQ(run("DozmundAwake"), wakes);
  }
  save().party().at(1).item(roles::CHAMBER_STONE);
  // The first run finds the wall open already and must not open it again. The second has no such
  // answer and opens it.
  world->layOut("wallOpened", {{true}});
  run("FossilChamber");
  EXPECT_THAT(world->asked(), Not(HasSubstr("openWall")));
  run("FossilChamber");
  EXPECT_THAT(world->asked(), HasSubstr("openWall(FOSSIL)"));
}

TEST_F(Gen2Specials, AContestFromTheGateToThePrize) {
  // A full party, so that the catch will have no place when the others return.
  for (int member = 0; member < 6; member++) join("PECKIT");
  ASSERT_EQ(run("ContestDropOffMons"), 0);
  run("GiveParkBalls");
  run("SelectRandomBugContestContestants");
  EXPECT_THAT(world->asked(), HasSubstr("onFlagsChanged"));
  EXPECT_EQ(save().party().length(), 1);
  BugContest(save()).catchMon(Mon::make(data, "MOTHLIT", 100));
  // The catch and the contestants have to survive in the save, because the judging below runs in a
  // new world.
  saveAndContinue();

  EXPECT_EQ(run("BugContestJudging"), 1);
  const auto pages = world->pages();
  ASSERT_THAT(pages, SizeIs(6));
  EXPECT_THAT(pages[4], testing::AllOf(HasSubstr("ADA"), HasSubstr("MOTHLIT")));
  run("ContestReturnMons");
  say({true});
  world->layOut("renameMon", {{"DUSTY"}});
  // The six members are back, so the catch goes to the box, under the name typed for it.
  EXPECT_EQ(run("CheckPartyFullAfterContest"), BugContest::BOXED_MON);
  EXPECT_EQ(save().party().length(), 6);
  EXPECT_EQ(Boxes::box(save()).at(1).nickname(), "DUSTY");
  // The catch has been handed over, so asking again finds none.
  EXPECT_EQ(run("CheckPartyFullAfterContest"), BugContest::NO_CATCH);
}

TEST_F(Gen2Specials, AWeekOfLuckyNumbers) {
  // Before the first draw the flag says that a number is due.
  EXPECT_EQ(run("CheckLuckyNumberShowFlag"), 1);
  runWith({345}, "ResetLuckyNumberShowFlag");
  run("PrintTodaysLuckyNumber");
  EXPECT_EQ(buffer(), "00345");
  Monster mon = join("PECKIT");
  // Compared with 00345, the whole number gives prize 1, three last digits as in 10345 and 1345
  // give 2, and two as in 945 give 3. One matching digit, as in 355, gives nothing.
  for (const auto& [id, prize] : {std::pair{345, 1}, {10345, 2}, {1345, 2}, {945, 3}, {355, 0}}) {
    mon.otId(id);
    EXPECT_EQ(run("CheckForLuckyNumberWinners"), prize) << id;
  }
  // The party's monster was left at 355 and wins nothing, so this prize and name can come from box
  // 12 alone.
  Monster boxed = Mon::make(data, "NIBBIN");
  boxed.otId(345);
  Boxes::box(save(), 12).append(boxed);
  EXPECT_EQ(run("CheckForLuckyNumberWinners"), 1);
  EXPECT_EQ(buffer(), "NIBBIN");
  // The same save wins nothing under the other edition. The version is global and is put back
  // right after.
  GameVersion::set("orvo");
  EXPECT_EQ(run("CheckForLuckyNumberWinners"), 0);
  GameVersion::set("belmire");

  // From Monday to Friday, and then a whole week.
  for (const int days : {4, 7}) {
    // The flag must stay 0 on each day before the draw is due: four from Monday to Friday, then
    // seven to the next Friday. The save and load before the last check show that the due day is
    // kept in the save.
    for (int day = 0; day < days; day++, HostTime::pass(HostTime::DAY))
      EXPECT_EQ(run("CheckLuckyNumberShowFlag"), 0) << day;
    saveAndContinue();
    EXPECT_EQ(run("CheckLuckyNumberShowFlag"), 1);
    run("ResetLuckyNumberShowFlag");
    EXPECT_THAT(world->asked(), HasSubstr("setEngineFlag(ENGINE_LUCKY_NUMBER_SHOW)"));
  }
}

TEST_F(Gen2Specials, SevenWinsInTheTowerWithASaveBetweenTwo) {
  using enum BattleTower::Action;
  // The action number travels in the script variable, and the result comes back in it.
  const auto act = [&](BattleTower::Action action) { return run("BattleTowerAction", static_cast<int>(action)); };
  join("PECKIT");
  // Two members are one too few, which answers 1 and names the rule of three.
  join("PECKIT");
  EXPECT_EQ(run("CheckForBattleTowerRules"), 1);
  EXPECT_THAT(world->pages(), ElementsAre(testing::_, HasSubstr("Three"), HasSubstr("3:"), testing::_));
  act(SET_EXPLANATION_READ);
  EXPECT_EQ(act(CHECK_EXPLANATION_READ), 0);
  EXPECT_EQ(run("Menu_ChallengeExplanationCancel"), 4);
  EXPECT_EQ(run("BattleTowerRoomMenu"), 10);
  // Without a choice the menu gave 10. With row 2 it gives 0, and the level group for the battles
  // is picked.
  world->layOut("pushScreen", {{2}});
  EXPECT_EQ(run("BattleTowerRoomMenu"), 0);
  // The order matters: old results are cleared, then the level group is stored and a reward
  // chosen, all before the first battle.
  for (const auto action : {RESETDATA, SAVELEVELGROUP, CHOOSEREWARD}) act(action);

  for (int win = 1; win <= 7; win++) {
    run("LoadOpponentTrainerAndKirvaneWithOTSprite", 2);
    ASSERT_EQ(run("BattleTowerBattle"), 0);
    EXPECT_THAT(world->asked(), testing::AllOf(HasSubstr("setObjectSprite(2,"), HasSubstr("level=20")));
    // The buffer already holds the number of the next opponent, so it reads 2 after the first win
    // and 8 after the last.
    EXPECT_EQ(buffer(), std::to_string(win + 1));
    // Stops once in the middle, so that the count of wins has to come back from the file.
    if (win == 3) saveAndContinue();
    EXPECT_EQ(world->vm->state().mem().get(BattleTower::WRAM_NR_BEATEN).integer(), win);
  }
  EXPECT_EQ(act(CHECK_EXPLANATION_READ), 2);
  const std::string reward = *BattleTower(save()).state().reward();
  EXPECT_EQ(act(GIVEREWARD), itemNumber(reward));
  // With 95 in the bag, the five of the prize would make 100, more than fit. The answer turns from
  // the reward to POTION.
  Bag(save(), data).add(reward, 95);
  EXPECT_EQ(act(GIVEREWARD), itemNumber("POTION"));
  // A number that is no known action leaves the variable as it was.
  EXPECT_EQ(run("BattleTowerAction", 32), 32);

  world->layOut("startTowerBattle", {{"lose"}});
  // A loss answers 1 and must not touch the count of seven wins.
  EXPECT_EQ(run("BattleTowerBattle"), 1);
  EXPECT_EQ(world->vm->state().mem().get(BattleTower::WRAM_NR_BEATEN).integer(), 7);
}

TEST_F(Gen2Specials, MothersBank) {
  say({true});
  // The first talk opens the account and turns saving on, leaving the script variable alone.
  EXPECT_EQ(run("BankOfMom"), KEPT);
  EXPECT_TRUE(save().mom().active() && save().mom().savingMoney());
  // Row 1 takes money out and row 2 puts it in. Asking for 501 of 500 or for a negative sum
  // changes nothing. Where the receiving side would pass 999999 it stops there and the giving side
  // keeps its money: 999000 and 5000 become 999999 and 5000.
  const struct {
    int row, wallet, savings, amount, walletAfter, savingsAfter;
  } cases[] = {{1, 10, 500, 500, 510, 0},  {1, 10, 500, 501, 10, 500}, {1, 999000, 5000, 5000, 999999, 5000},
               {2, 300, 5, 200, 100, 205}, {2, 300, 5, -200, 300, 5},  {2, 1000, 999500, 1000, 1000, 999999}};
  for (const auto& [row, wallet, savings, amount, walletAfter, savingsAfter] : cases) {
    save().player().money(wallet);
    save().mom().savedMoney(savings);
    say({true});
    world->layOut("openMenu", {{row}});
    world->layOut("bankOfMomAmount", {{amount}});
    run("BankOfMom");
    EXPECT_EQ(std::pair(save().player().money(), save().mom().savedMoney()), std::pair(walletAfter, savingsAfter));
  }
  // Row 3 with Yes and then No turns the saving off.
  say({true, false});
  world->layOut("openMenu", {{3}});
  run("BankOfMom");
  EXPECT_FALSE(save().mom().savingMoney());
}

TEST_F(Gen2Specials, TheClockTalkAndTheQuickSave) {
  // Friday is set beforehand, so the Monday expected below can come from the special alone.
  Clock::setWeekday(save(), FRIDAY);
  Clock::setTime(save(), 9, 5);
  run("SetDayOfWeek");
  EXPECT_EQ(Clock::weekday(save()), MONDAY);
  run("InitialSetDSTFlag");
  // The minutes are padded to two digits.
  EXPECT_THAT(world->pages(), ElementsAre(testing::StartsWith("9:05")));
  EXPECT_TRUE(save().rtc().get("dst"_n).isTrue());

  // The first two runs end before anything is written. In the third the write fails, and the
  // fourth, with no answer left for the write, succeeds.
  world->layOut("saveFileState", {{true, false}, {true, true}, {true, true}});
  world->layOut("mayReplaceSavedGame", {{false}, {true}});
  EXPECT_EQ(run("TryQuickSave"), 0);
  EXPECT_EQ(run("TryQuickSave"), 0);
  EXPECT_THAT(world->asked(), Not(HasSubstr("writeSave")));
  say({true});
  world->layOut("writeSave", {{false}});
  EXPECT_EQ(run("TryQuickSave"), 0);
  // The sound belongs to a save that worked, so it must not be heard after a failed write.
  EXPECT_THAT(world->asked(), testing::AllOf(Not(HasSubstr("Sfx_Save")), HasSubstr("not be saved!")));
  EXPECT_EQ(run("TryQuickSave"), 1);
  EXPECT_THAT(world->asked(),
              testing::EndsWith(",true,48) writeSave() playSfxNamed(Sfx_Save) showText(ADA saved\nthe game.,true,60)"));
}

TEST_F(Gen2Specials, TheLentMonsterGoesBackUnlessItIsHappyOrNeeded) {
  ASSERT_EQ(run("GivePebbrel"), 1);
  EXPECT_EQ(run("MonCheck", numberOf("PEBBREL")), 0);
  EXPECT_EQ(run("FindPartyMonThatSpecies", numberOf("PEBBREL")), 1);
  // The lent monster is in slot 1 but carries its lender's id, so a search for one of the player's
  // own finds nothing.
  EXPECT_EQ(run("FindPartyMonThatSpeciesYourTrainerID", numberOf("PEBBREL")), 0);
  EXPECT_EQ(run("FindPartyMonAboveLevel", 15), 1);
  Monster pebbs = save().party().at(1);
  // The comma makes sure that the choice is laid out before the special asks for it.
  const auto offer = [&](int slot) { return pick(slot), run("ReturnPebbs"); };
  // The answers in turn: 1 while the lent one is the whole party, 0 for the player's own, 3 at
  // happiness 150, 4 with no hit points even at that happiness, and 2 at 149 with one hit point,
  // when it is really taken back.
  EXPECT_EQ(offer(1), 1);
  Monster own = join("PEBBREL");
  own.item("FERN_MAIL");
  // The mail lies at slot 2 with its holder. When slot 1 is emptied the holder moves up, and the
  // mail has to move with it.
  ASSERT_TRUE(Mail::compose(save(), 2, "MINE", own, "FERN_MAIL"));
  EXPECT_EQ(offer(2), 0);
  pebbs.happiness(150);
  EXPECT_EQ(offer(1), 3);
  pebbs.hp(0);
  EXPECT_EQ(offer(1), 4);
  pebbs.hp(1);
  pebbs.happiness(149);
  EXPECT_EQ(offer(1), 2);
  EXPECT_EQ(Bag(save(), data).count("BERRY"), 0) << "which is the lender's";
  EXPECT_TRUE(save().party().length() == 1 && save().party().at(1).is(own));
  EXPECT_THAT(spelled(save().table("mail"_n).table("party"_n).get(1)), HasSubstr("MINE"));

  // The answer stays 0 until the last of them is there. They are looked for in the boxes too,
  // since none joins the party.
  for (const char* roamer : roles::ROAMERS) {
    EXPECT_EQ(run("BeastsCheck"), 0);
    Boxes::box(save(), 3).append(Mon::make(data, roamer));
  }
  EXPECT_EQ(run("BeastsCheck"), 1);
}

// Answer 3 marks a new record and 2 a fish that does not beat it. The record of one round is what
// the next is measured against, so the rows depend on their order.
TEST_F(Gen2Specials, FishAreMeasuredAsTheCartridgeDoes) {
  Monster fish = join(roles::MEASURED_FISH);
  // With these values fixed, the length changes with the trainer id alone.
  fish.set("dvs"_n, Mon::dvsOfBytes(0, 0));
  join("PECKIT");
  // Lengths need not grow with the id: 65280 is shorter than 64768. The last row repeats 5'3" and
  // gives 2, since a tie is no record.
  for (const auto& [id, length, answer] : {std::tuple{0, "0'7\"", 3},
                                           {20, "1'3\"", 3},
                                           {64768, "4'9\"", 3},
                                           {65280, "4'5\"", 2},
                                           {65535, "5'3\"", 3},
                                           {65535, "5'3\"", 2}}) {
    fish.otId(id);
    pick(1);
    EXPECT_EQ(run("CheckFennockLength"), answer) << id;
    EXPECT_EQ(buffer(), length);
  }
  // No monster is picked here, which answers 1; the wrong species below answers 0.
  EXPECT_EQ(run("CheckFennockLength"), 1);
  pick(2);
  EXPECT_EQ(run("CheckFennockLength"), 0);
  // The sign shows the longest fish so far, not the last one looked at.
  run("FennockHouseSign");
  EXPECT_EQ(buffer(), "5'3\"");
}

TEST_F(Gen2Specials, DeleterRaterAndBarbersChangeTheChosenMonster) {
  Monster mon = join("PECKIT", 40);
  // Deleting the second move brings the third up into its place, so finding it there shows whether
  // the deletion took place.
  const std::string third = mon.moves().idAt(3);
  for (const bool sure : {false, true}) {
    say({true, sure});
    pick(1);
    world->layOut("chooseMoveToDelete", {{2}});
    EXPECT_EQ(run("MoveDeletion"), KEPT);
    EXPECT_EQ(mon.moves().idAt(2) == third, sure);
  }
  // A name of blanks counts as none typed and leaves the species name.
  for (const auto& [typed, name] : {std::pair{"   ", "PECKIT"}, {"BEAKY", "BEAKY"}}) {
    say({true, true});
    pick(1);
    world->layOut("renameMon", {{typed}});
    run("NameRater");
    EXPECT_EQ(Mon::displayName(mon), name);
  }
  // With a foreign trainer id the name may not be changed, even after a Yes.
  mon.otId(1);
  say({true});
  pick(1);
  run("NameRater");
  EXPECT_THAT(world->pages().back(), HasSubstr("BEAKY it was"));

  // Starting from 99, the happiness shows what was added. For the older brother 203 still adds 3
  // while 204 adds 5, so the two rolls stand on either side of a limit.
  for (const auto& [barber, roll, answer, happiness] : {std::tuple{"OlderHaircutBrother", 75, 2, 100},
                                                        {"OlderHaircutBrother", 203, 3, 102},
                                                        {"OlderHaircutBrother", 204, 4, 104},
                                                        {"YoungerHaircutBrother", 230, 4, 109},
                                                        {"LorrelsGrooming", 255, 2, 102}}) {
    mon.happiness(99);
    pick(1);
    EXPECT_EQ(runWith({roll}, barber), answer) << roll;
    EXPECT_EQ(mon.happiness(), happiness) << roll;
  }
}

TEST_F(Gen2Specials, TheDayCareTellsOfOneAndOfHowItLikesTheOther) {
  Breeding::side(save(), "lady").mon(Mon::make(data, "PECKIT"));
  run("DayCareMon1");
  // A single boarder has nobody to be compared with, so no page is shown.
  EXPECT_THAT(world->pages(), SizeIs(0));
  Breeding::side(save(), "man").mon(Mon::make(data, "STORMARE"));
  run("DayCareMon2");
  EXPECT_THAT(world->pages(), ElementsAre(HasSubstr("PECKIT"), HasSubstr("STORMARE")));
}

TEST_F(Gen2Specials, CoinsAndFruitAreAskedForFirst) {
  save().player().coins(5);
  run("CardFlip");
  // Five coins are not enough to play: the missing case is told first.
  EXPECT_THAT(world->pages(), ElementsAre(HasSubstr("CASE")));
  for (const char* item : {"COIN_CASE", "GREEN_NUTTEL", "RED_NUTTEL"}) Bag(save(), data).add(item);
  run("CardFlip");
  EXPECT_THAT(world->asked(), HasSubstr("gameCornerGame(cardflip)"));

  // Two kinds of fruit fill two rows. Row 3 lies past them and gives 0 without taking a fruit; row
  // 2 gives GREEN_NUTTEL, although it went into the bag before the red one.
  world->layOut("scriptMenu", {{3}, {2}});
  EXPECT_EQ(run("SelectNuttelForPemmick"), 0);
  EXPECT_EQ(run("SelectNuttelForPemmick"), itemNumber("GREEN_NUTTEL"));
  EXPECT_FALSE(Bag(save(), data).has("GREEN_NUTTEL"));
  EXPECT_THAT(world->asked(), testing::EndsWith("setPemmickNuttelQuantity(1)"));
}

// An error raised by a replaced question must end the talk with the old name, not leave the script
// waiting.
TEST_F(Gen2Specials, NobodyWaitsForTheNameThatAModFailsToAskFor) {
  const Monster mon = join("PECKIT", 40);
  say({true, true});
  pick(1);
  world->vm->state().specials().set("renameMon"_n,
                                    literal("{ask = function() error('out of order') end}").get("ask"_n));
  run("NameRater");
  EXPECT_EQ(Mon::displayName(mon), "PECKIT");
}

TEST_F(Gen2Specials, CallersNameTheirNeighboursAndTheProfessorCounts) {
  const Table encounters = Data(data).encounters();
  // Gives the specials a world to look up wild monsters in. No slots are listed under DARK in the
  // check below: the NITE slots have to be used.
  world->vm->state().specials().set("world"_n, Table::make({{"encounters"_n, encounters}, {"tod"_n, "DARK"}}));
  // This caller has no monster to tell of, so the buffer stays empty and no roll is needed.
  world->vm->state().curPhoneCaller(1);
  runWith({}, "RandomPhoneMon");
  EXPECT_EQ(buffer(), "");
  world->vm->state().curPhoneCaller(5);
  runWith({0}, "RandomPhoneMon");
  EXPECT_NE(buffer(), "");
  // Rolls count from 0 and slots from 1, so a roll of 3 takes slot 4.
  runWith({3}, "RandomPhoneWildMon");
  EXPECT_EQ(buffer(), encounters.table("grass"_n)
                          .table("HERON_WAY"_n)
                          .table("slots"_n)
                          .table("NITE"_n)
                          .table(4)
                          .get("species"_n)
                          .text());

  // The same rare monster is offered twice: the caller tells of it while it is unseen and answers
  // 1 once it has been marked as seen.
  world->layOut("rareWildMon", {{"MIMZEL"}, {"MIMZEL"}});
  EXPECT_EQ(run("RandomUnseenWildMon"), 0);
  run("UnusedSetSeenMon", numberOf("MIMZEL"));
  EXPECT_EQ(run("RandomUnseenWildMon"), 1);
  // Nineteen species are marked here and NIBBIN is added by the prize check, which makes 20 owned.
  // MIMZEL was merely seen, which makes 21 seen.
  for (int species = 0; species < 19; species++) save().markVoskdex(std::to_string(species));
  run("GameCornerPrizeMonCheckDex", numberOf("NIBBIN"));
  run("ProfTobrinsPCBoot");
  EXPECT_THAT(world->asked(),
              testing::AllOf(HasSubstr("21 KIRVANE seen\n20 KIRVANE owned"), HasSubstr("Sfx_DexFanfare2049")));
}

TEST_F(Gen2Specials, ThePasswordHoldsForADayAndPointsGoOnlyForAPrizeThatFits) {
  world->layOut("pushScreen", {{2}, {1}, {}});
  // The two rolls are packed into one byte: 8 times 16 plus 2 is 130.
  EXPECT_EQ(runWith({8, 2}, "MarivelsPassword"), 1);
  EXPECT_THAT(world->asked(), HasSubstr("writeVar(25,130)"));
  // No rolls are laid out, since on the same day the password is kept. Row 1 is now the wrong
  // answer.
  EXPECT_EQ(runWith({}, "MarivelsPassword"), 0);
  HostTime::pass(HostTime::DAY);
  // A day later a new password is drawn, so two rolls are needed again.
  EXPECT_EQ(runWith({0, 0}, "MarivelsPassword"), 0);

  // A full stack, so that a prize of this kind will not fit.
  Bag(save(), data).add("FULL_RESTORE", 99);
  // Three points on row 3 leave 0. Neither the last row but one, with 4 points, nor the last, with
  // 9, may write the points at all.
  for (const auto& [points, row, spent] :
       {std::tuple{40, 1, "writeVar(24,28)"}, {3, 3, "writeVar(24,0)"}, {4, 5, ""}, {9, 2, ""}}) {
    // The new world drops the old answers but keeps the save, so the bag carries over from case to
    // case.
    enter(save());
    world->layOut("readVar", {{points}, {points}});
    world->layOut("pushScreen", {{row}});
    say({true});
    run("MarivelPrize");
    const std::string asked = world->asked();
    // An empty text would be found anywhere, so those cases check that no variable was written.
    EXPECT_TRUE(*spent ? asked.find(spent) != asked.npos : asked.find("writeVar") == asked.npos) << row;
  }
  EXPECT_EQ(Bag(save(), data).count("ULTRA_BALL"), 1);
  EXPECT_FALSE(Data(data).items().table("NUGGET"_n).absent());
}

TEST_F(Gen2Specials, TheSeerReadsWhatWasStamped) {
  Monster mon = join("PECKIT", 15);
  // The first number packs the time of day into its top two bits and the level into the lower six;
  // the second is the place.
  const auto reading = [&](int when, int where) {
    mon.caught(Mon::unpackCaughtData(when, where));
    pick(1);
    run("VoskSeer");
    std::string all;
    for (const std::string& page : world->pages()) all += page;
    return all;
  };
  using testing::AllOf;
  EXPECT_THAT(reading(5, Mon::LANDMARK_GIFT), AllOf(HasSubstr("can't\ntell"), Not(HasSubstr("One thing more"))));
  // A stored level of 1 is told as level 5, the level of a hatched egg.
  EXPECT_THAT(reading(1, Mon::LANDMARK_EVENT), AllOf(HasSubstr("level 5"), HasSubstr("grown a bit")));
  // The low byte differs from the player's 0x1234 and the monster still counts as met by the
  // player. Below, 0x1334 differs in the high byte and counts as traded.
  mon.otId(0x12ff);
  // 3 times 64 plus 20 is time 3, told as Night, with level 20.
  EXPECT_THAT(reading(3 * 64 + 20, 1),
              AllOf(HasSubstr("You met"), HasSubstr("Night"), HasSubstr("more care"), Not(HasSubstr("Unknown"))));
  mon.otId(0x1334);
  // 64 is time 1 with level 0, and a level of 0 is told as question marks.
  EXPECT_THAT(reading(64, 1), AllOf(HasSubstr("in a trade"), HasSubstr("???")));
}

TEST_F(Gen2Specials, OddEggsDragonsMovesTheTutorAndTheShrine) {
  Bag(save(), data).add(roles::EGG_TICKET);
  // The rolls 5242 and 5243 stand on either side of the limit between the plain and the shiny
  // ZIPPET, and 65535 is the highest roll.
  for (const auto& [roll, species, shiny] :
       {std::tuple{5242, "ZIPPET", false}, {5243, "ZIPPET", true}, {65535, "BUCKLET", true}}) {
    runWith({roll}, "GiveOddEgg");
    // The new egg is appended, so it is the last of the party.
    const Monster egg = save().party().at(save().party().length());
    EXPECT_EQ(std::tuple(egg.species(), egg.shiny(), egg.isEgg(), egg.hp(), egg.otName()),
              std::tuple(species, shiny, true, 0, "ODD"));
  }
  EXPECT_FALSE(Bag(save(), data).has(roles::EGG_TICKET));
  // The party was empty before, so slot 1 holds the first of the three eggs.
  EXPECT_EQ(run("CheckFirstMonIsEgg"), 1);

  Monster first = join("PECKIT"), last = join("PECKIT");
  EXPECT_EQ(run("GetFirstKirvaneHappiness"), first.happiness());
  // Both are turned into the dragon, to show which of two gets the move: the later one, in its
  // fourth slot.
  for (Monster dragon : {first, last}) dragon.set("species"_n, roles::GIFT_DRAGON);
  run("GiveDragon", 1);
  EXPECT_TRUE(!first.moves().has("TWISTER") && last.moves().idAt(4) == "TWISTER" && last.moves().at(4).pp() > 0);

  world->layOut("pushScreen", {{true}});
  EXPECT_EQ(run("MoveTutor", 7), 0);
  EXPECT_THAT(world->asked(), HasSubstr("move=" + Data(data).species().table("tutorMoves"_n).get(3).text("none")));
  // The screen was answered once above, so this call gets no answer and gives 255.
  EXPECT_EQ(run("MoveTutor", 1), 255);

  // The op counts specials from 0, while positionIn counts from 1.
  const int check = positionIn(world->vm->state().specialOrder(), "CheckCaughtVerdelle") - 1;
  // The shrine event arms a single battle. The second case is not armed again, so its catch must
  // not count, although the first case was armed and won.
  for (const auto& [armed, outcome, caught] : {std::tuple{true, "win", 0}, {false, "caught", 0}, {true, "caught", 1}}) {
    if (armed) run("VerdelleShrineEvent");
    world->layOut("startBattle", {{outcome}});
    world->play(literal("{ { op = 'startbattle' }, { op = 'special', id = " + std::to_string(check) + " } }"));
    EXPECT_EQ(world->vm->state().scriptVar(), caught);
    EXPECT_EQ(save().belmireState().verdelleCaught(), caught == 1);
  }
}

}  // namespace
}  // namespace kirvane::gen2
