/*
 * Plays button strings into the party, held-item, mail, move-tutor, pack and naming screens and
 * checks what they leave in the save. `visit` opens a screen and `choose` presses buttons in it
 * and returns the texts shown. Successive `choose` calls go on in the same screen with the cursor
 * where the last one left it, so a string can only be read together with those before it. Endings
 * pop the screen, which makes the stack count a test of whether it closed.
 */
#include "support/TestWindow.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;
using Gen2Party = MenusTest;
using Gen2Pack = MenusTest;
using Gen2Keyboard = MenusTest;

TEST_F(Gen2Party, HandsOverThePickAndOpensThereTheNextTime) {
  Values picked;
  const Function onChoose([&](const Values& given) { return picked = given; });
  visit("Gen2PartyMenu", Table::make({{"onChoose"_n, onChoose}}));
  choose("dA");
  EXPECT_TRUE(picked[0].is(2) && picked[1].is(member(2)));
  choose("B");
  EXPECT_EQ(visit("Gen2PartyMenu").get("index"_n).integer(), 2);
  choose("ddA");
  EXPECT_EQ(endings, 2) << "CANCEL lies behind the last member";
}

TEST_F(Gen2Party, ALetterGoesWithItsBearerWhenTwoChangePlaces) {
  giveLetter(1, "HELLO");
  visit("Gen2PartyMenu", record("submenu = true"));
  // A lone up from the first slot reaches the third while the second place is being chosen, so the
  // letter of slot 1 must end in slot 3.
  choose("AdAuA");
  EXPECT_EQ(member(3).species(), "FERNYX");
  EXPECT_EQ(Mail::get(save(), 3).message(), "HELLO");
  EXPECT_TRUE(Mail::get(save(), 1).absent());
}

TEST_F(Gen2Party, AModsRowActsAndItsHookIsToldOfTheBattle) {
  // The handler reads `rows` when it is pressed, after the insertion, so `rows[2]` is the row that
  // used to be first.
  wrap("ui.party.submenu", R"(function(next, game, rows, mon, context)
    table.insert(rows, 1, {label = "PAT", onSelect = function(it) tell("pat", it.species, context.battle, rows[2].id) end})
    return rows end)");
  visit("Gen2PartyMenu", record("battleSubmenu = true"));
  choose("AA");
  EXPECT_THAT(told(), HasSubstr("pat FERNYX true battle_switch"));
}

TEST_F(Gen2Party, MilkGivesAFifthToOneWhoIsHurt) {
  member(1).moves().set(1, MoveEntry::fresh(context.data().moves(), "MILK_DRINK"));
  member(3).hp(1);
  const int full = member(1).maxHp();
  visit("Gen2PartyMenu", record("submenu = true"));
  EXPECT_THAT(choose("AAdA"), HasSubstr("won't have any"));
  // The refusal by the second member costs nothing: the giver is down by one fifth only, and the
  // third gains a fifth of the giver's full HP, not of its own.
  choose("dA");
  EXPECT_EQ(member(1).hp(), full - full / 5);
  EXPECT_EQ(member(3).hp(), 1 + full / 5);
  EXPECT_EQ(game.stack().count(), 1);
}

TEST_F(Gen2Party, AHeldItemIsSwappedAndTakenButNeverLostToAFullPack) {
  member(1).item("BERRY");
  bag().add("POTION");
  // POTION stays single so that handing it over frees its place. The others come in twos, since
  // giving one of two would free nothing. Additions past the limit of the pocket fail, which the
  // assertion on BERRY confirms.
  for (const auto& [id, item] : context.data().items().entries())
    if (Table(item).get("pocket"_n).is("ITEM") && !id.is("BERRY") && !id.is("POTION")) bag().add(id.text(), 2);
  ASSERT_FALSE(bag().add("BERRY"));

  visit("Gen2HeldItemMenu", record("slot = 1"));
  EXPECT_THAT(choose("dA"), HasSubstr("no room"));
  visit("Gen2HeldItemMenu", record("slot = 1"));
  // GIVE, then POTION as the first row, then yes to the swap; BERRY takes the place that POTION
  // leaves.
  choose("AAA");
  EXPECT_EQ(member(1).item(), "POTION");
  EXPECT_EQ(bag().count("BERRY"), 1);
  EXPECT_FALSE(bag().has("POTION"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Gen2Party, ALetterIsWrittenWhenGivenAndSentToThePcOrWiped) {
  bag().add("TIDE_MAIL", 2);
  const auto write = [&] {
    visit("Gen2HeldItemMenu", record("slot = 2"));
    // Gives the first item of the pack, types A, steps right to B, jumps to the end with S and
    // confirms.
    choose("AA ArA SA");
  };
  write();
  EXPECT_EQ(Mail::get(save(), 2).message(), "AB");
  EXPECT_EQ(Mail::get(save(), 2).author(), "ROBIN");
  visit("Gen2MailMenu", record("slot = 2"));
  choose("dAA");
  EXPECT_EQ(Mail::mailbox(save()).at(1).message(), "AB");

  write();
  visit("Gen2MailMenu", record("slot = 2"));
  // Declining the PC brings a second question, which begins on NO, hence the up. Of the two sheets
  // one is now in the mailbox and one is back in the pack.
  choose("dAB uA");
  EXPECT_EQ(bag().count("TIDE_MAIL"), 1);
  EXPECT_FALSE(member(2).item());
  EXPECT_TRUE(Mail::get(save(), 2).absent());
}

TEST_F(Gen2Party, TheTutorIsDoneOnlyWhenOneWhoCanHasLearnt) {
  // Without moves nobody has to forget one, so only `tutorMoves` of the species decides who can
  // learn.
  for (int slot = 1; slot <= 3; slot++) member(slot).set("moves"_n, Table::make());
  member(3).speciesIn(game.data()).set("tutorMoves"_n, Table::list({"TRACING"}));
  visit("Gen2MoveTutor", record("move = 'TRACING', moveName = 'TRACING'"));
  EXPECT_THAT(choose("A B"), HasSubstr("can't"));
  EXPECT_TRUE(answer.isFalse());
  visit("Gen2MoveTutor", record("move = 'TRACING', moveName = 'TRACING'"));
  choose("ddA");
  EXPECT_TRUE(answer.isTrue());
  EXPECT_TRUE(member(3).moves().has("TRACING"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Gen2Pack, TossesGivesRegistersAndReorders) {
  for (const char* item : {"POTION", "ANTIDOTE"}) bag().add(item, 5);
  bag().add("BICYCLE");
  member(1).makeEgg(10);
  visit("Gen2PackMenu");
  // Third row TOSS, count raised from 1 to 2, then up to YES: 5 - 2 = 3.
  choose("AddA uA uA");
  EXPECT_EQ(bag().count("POTION"), 3);
  EXPECT_THAT(choose("AdA A"), HasSubstr("EGG can't hold"));
  choose("dA");
  EXPECT_EQ(member(2).item(), "POTION");
  choose("sdA");
  EXPECT_TRUE(bag().order().at(1).is("ANTIDOTE"));
  choose("rr AdA");
  EXPECT_TRUE(save().get("registeredItem"_n).is("BICYCLE"));
}

TEST_F(Gen2Pack, InBattleItHandsOverWhatHasAUseThereAndSpendsNothing) {
  for (const char* item : {"REPEL", "VOSK_BALL"}) bag().add(item);
  visit("Gen2PackMenu", Table::make({{"battle"_n, true}, {"onChoose"_n, teller("chosen")}}));
  EXPECT_THAT(choose("AA"), HasSubstr("time to use that"));
  EXPECT_THAT(told(), Not(HasSubstr("chosen")));
  choose("rAA");
  EXPECT_THAT(told(), HasSubstr("chosen VOSK_BALL @1"));
  EXPECT_EQ(bag().count("VOSK_BALL"), 1);
}

TEST_F(Gen2Keyboard, Spells) {
  // Seven letters fill a player's name and move the cursor to the end, so the eighth A confirms.
  // TRAVELLERS is first cut to the eight letters a box name holds, and one deletion then leaves
  // TRAVELL.
  const struct {
    const char *options, *buttons, *name;
  } CASES[] = {{"kind = 'player'", "AsrAdAB SA", "Ab"},
               {"kind = 'player'", "AAAAAAA A", "AAAAAAA"},
               {"kind = 'rival', default = 'REED'", "ddlAA SA", "REED"},
               {"kind = 'box', initial = 'TRAVELLERS'", "urA rA", "TRAVELL"},
               {"kind = 'mon'", "uulA ddA SA", "♀G"}};
  for (const auto& [options, buttons, name] : CASES) {
    visit("Gen2NamingScreen", record(options));
    choose(buttons);
    EXPECT_EQ(answer.text(), name) << buttons;
  }
}

TEST_F(Gen2Keyboard, TakesAPageThatAModMadeForTheFirstGeneration) {
  wrap("ui.naming.grid", R"(function() return {{"é", "ED"}, {}, {"lower case"}} end)");
  visit("Gen2NamingScreen");
  // Draws the page once, so that its empty row and uneven lengths go through drawing as well as
  // through input.
  frame();
  choose("AdAlu rA");
  EXPECT_EQ(answer.text(), "é");
}

}  // namespace
}  // namespace kirvane::gen2
