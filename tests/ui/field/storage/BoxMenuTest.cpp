/*
 * Moves monsters between the party and the storage boxes through the menu, and checks room,
 * refusals, release, change of box and printing. In begin() the party gets capital letters and the
 * box small ones, so that a string of names shows who is where and in what order. Several tests
 * change the save behind an open menu, or throw the menu away, to see that it looks at the current
 * state and lets go of its screens. The long run presses random buttons and checks that no monster
 * or item is lost or doubled.
 */
#include "base/Random.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "host/Files.h"
#include "inventory/Bag.h"
#include "support/PartyTest.h"

namespace kirvane {
namespace {

class BoxStorage : public PartyTest {
 protected:
  // With the dataset's texts gone, the built-in wording is what the tests compare.
  BoxStorage() { game.data().set("text"_n, Table::make()); }
  ~BoxStorage() override { GameVersion::set("oxa"); }

  void begin(int carried, int stored) {
    party(several(carried));
    with(game.save(), {{"boxes"_n, Table::list({several(stored, 'a')})}, {"currentBox"_n, 1}});
    open("BoxMenu");
    // Empties the log, so that the sounds of opening do not count as results.
    told();
  }
  Table box() { return Save(game.save()).boxes().active(); }
  PixelData lastPrint(const std::string& told) {
    const size_t start = told.find("prints/");
    std::string path = told.substr(start, told.find(" in the save") - start);
    // The path is broken over lines in the message, which leaves spaces inside it once read. The
    // message must contain a path, or substr() above throws.
    std::erase(path, ' ');
    return *PixelData::decode(*Files::game().read(path));
  }
};

TEST_F(BoxStorage, MonstersMoveOnlyWhereThereIsRoom) {
  struct Case {
    int carried, stored;
    std::string presses, text, party, box;
  };
  const std::string FULL = "abcdefghijklmnopqrst";
  // A refusal comes before any list opens, so one A on the row is enough. Party 6 and box 20 are
  // the limits, and 19 with one more just fits. Whoever moves goes to the end of the new place.
  for (const Case& c : {
           Case{2, 0, "A", "What? There are no KIRVANE here!", "AB", ""},
           Case{2, 0, "ddA", "What? There are no KIRVANE here!", "AB", ""},
           Case{6, 1, "A", "You can't take any more KIRVANE. Deposit KIRVANE first.", "ABCDEF", "a"},
           Case{5, 3, "AdAA", "b is taken out. Got b.", "ABCDEb", "ac"},
           Case{1, 0, "dA", "You can't deposit the last KIRVANE!", "A", ""},
           Case{2, 20, "dA", "Oops! This Box is full of KIRVANE.", "AB", FULL},
           Case{3, 19, "dAAA", "A was stored in Box 1.", "BC", FULL.substr(0, 19) + "A"},
       }) {
    SCOPED_TRACE(c.text);
    begin(c.carried, c.stored);
    press(c.presses);
    // Checked before the text is read, as reading it may press buttons too.
    EXPECT_THAT(told(), testing::Not(testing::HasSubstr("Press_AB")));
    EXPECT_EQ(readText(), c.text);
    EXPECT_EQ(game.stack().count(), 1);
    EXPECT_EQ(namesIn(party()), c.party);
    EXPECT_EQ(namesIn(box()), c.box);
  }
}

TEST_F(BoxStorage, WhatHasFilledUpMeanwhileIsRefusedInTheList) {
  struct Case {
    std::string presses, meanwhile, footer;
  };
  // Each case stops with the question open and then changes the save, so the room that was there
  // when the menu opened is gone at the last A.
  for (const Case& c : {Case{"AA", "for i = 3, 6 do game.save.party[i] = {} end", "The party is full!"},
                        Case{"dAA", "game.save.party[2] = nil", "You need at least\none KIRVANE!"},
                        Case{"dAA", "for i = 2, 20 do game.save.boxes[1][i] = {} end", "BOX 1 is full!"}}) {
    begin(2, 1);
    press(c.presses);
    game.lua(c.meanwhile);
    // Taken after the change, so the comparison shows what the refused move did and nothing else.
    const std::string before = namesIn(party()) + "/" + namesIn(box());
    press("A");
    EXPECT_EQ(top().get("footer"_n).text(), c.footer);
    EXPECT_EQ(namesIn(party()) + "/" + namesIn(box()), before);
  }
}

TEST_F(BoxStorage, AfterALookAtItsStatsTheMonsterStillWaitsForADecision) {
  begin(1, 1);
  press("AAdA");
  ASSERT_EQ(top().get("screenId"_n).text(), "SummaryMenu");
  // B returns from the summary to the same question, up goes back to its first row, and A takes
  // the monster out.
  press("BuA");
  EXPECT_EQ(readText(), "a is taken out. Got a.");
}

TEST_F(BoxStorage, AListWhoseQuestionIsThrownAwayIsFreed) {
  begin(1, 1);
  press("AA");
  // The second screen is the list beneath the question. The weak value lets it be collected as
  // soon as the two no longer hold each other from outside Lua.
  game.lua("kept = setmetatable({game.stack.states[2]}, {__mode = 'v'})");
  game.stack().init();
  for (int i = 0; i < 3; i++) collectAllGarbage();
  EXPECT_TRUE(game.lua("return kept[1]").absent());
}

TEST_F(BoxStorage, OneWithoutStatsGetsThemOnItsWayOut) {
  begin(1, 1);
  // As in a box that stores no stats; they have to be worked out before the monster joins the
  // party.
  box().table(1).set("stats"_n, {});
  press("AAA");
  EXPECT_EQ(party().at(2).maxHp(), party().at(1).maxHp());
}

TEST_F(BoxStorage, ReleasesWhoIsUnderTheCursorAfterAYes) {
  begin(1, 4);
  press("ddAdA");
  EXPECT_EQ(readText(), "Once released, b is gone forever. OK?");
  // A by itself accepts the answer under the cursor, which is no, so nobody is released.
  press("A" + std::string(15, '.'));
  EXPECT_EQ(namesIn(box()), "abcd");
  // No press moves the cursor between the two: after b is gone, c has moved up into its row.
  for (const char* name : {"b", "c"}) {
    press("A");
    readText();
    answer(true);
    EXPECT_EQ(readText(), formatText("%s was released outside. Bye %s!", name, name));
  }
  EXPECT_EQ(namesIn(box()), "ad");
  EXPECT_EQ(top().table("items"_n).length(), 2);
}

TEST_F(BoxStorage, AChangeOfBoxSavesAndTellsWhenThatFailed) {
  for (const bool works : {true, false}) {
    begin(1, 1);
    game.writesSucceed = works;
    press("dddAddA");
    readText();
    told();
    answer(true);
    EXPECT_EQ(told(), works ? "Save" : "Denied");
    EXPECT_EQ(readText(), works ? "(no text)" : "The game could not be saved!");
    // The box changes even when saving failed; the player is told, but the choice is not undone.
    EXPECT_EQ(game.save().get("currentBox"_n).integer(), 3);
    EXPECT_EQ(game.stack().count(), 1);
  }
  EXPECT_EQ(game.savesWritten, 2);
}

TEST_F(BoxStorage, EachListTellsModsItsKind) {
  // Hands the settings back unchanged, so the hook merely listens.
  wrap("ui.list_menu", "function(next, settings, list) tell(list.kind) return settings end");
  begin(2, 1);
  // B returns to the main menu with the cursor where it was, so each following d reaches the next
  // row.
  press("ABdABdABdAB");
  EXPECT_EQ(told(), "pc_box_withdraw, pc_box_deposit, pc_box_release, pc_box_change");
}

TEST_F(BoxStorage, TheThirdEditionsStarterMindsTheBoxAndWillNotGo) {
  GameVersion::set("corsel");
  begin(1, 0);
  party().append(monster("BRAMBLIT"));
  game.save().set("bramblitHappiness"_n, 90);
  // Moves down to the second member, the starter, and deposits it, which costs it some happiness.
  press("dAdAA");
  readText();
  EXPECT_LT(game.save().get("bramblitHappiness"_n).integer(), 90);
  // Release is the next row of the main menu. The starter refuses as soon as it is chosen and
  // stays in the box.
  press("dAA");
  EXPECT_EQ(readText(), "BRAMBLIT looks unhappy about it!");
  EXPECT_EQ(box().length(), 1);
}

TEST_F(BoxStorage, TheThirdEditionPrintsEveryLineWhole) {
  GameVersion::set("corsel");
  for (const auto& [stored, size] : {std::pair{0, Size{160, 42}}, {20, Size{184, 232}}}) {
    begin(1, stored);
    press("uuA");
    const PixelData print = lastPrint(readText());
    // The picture is saved at four times its size, so the division gives the size it was laid out
    // in. A full box needs a wider and taller page than an empty one.
    EXPECT_EQ((Size{print.width() / 4, print.height() / 4}), size);
  }
}

// Whatever the buttons, and whether or not saving works. Only a yes to a question lets anything go, and B answers
// those.
TEST_F(BoxStorage, ALongRunOfMovesLosesAndDoublesNothing) {
  // Party and box both start two short of full, so random moves soon run into the limits.
  begin(4, 18);
  Save save(game.save());
  save.boxes().box(2).append(monster("QUIB"));
  // Small caps and a stack of 98 make bag and storage overflow often, where a move can fail
  // halfway.
  game.lua(R"(game.data.field.pcItemCap, game.data.constants.bagSize = 4, 4
    game.save.inventory = {POTION = 98, REPEL = 3, BICYCLE = 1}
    game.save.pcItems = {POTION = 60, ANTIDOTE = 2, ETHER = 1, NUGGET = 5})");
  const std::vector<Monster> everyone = save.monsters();
  const auto itemCounts = [&] {
    std::map<std::string, int> counts;
    // Adds both places together: 98 and 60 potions count as 158 wherever they lie, so moving them
    // changes nothing.
    for (const Table& place : {save.inventory(), save.pcItems()})
      for (const auto& [id, count] : place.entries()) counts[id.text()] += count.integer();
    return counts;
  };
  const auto items = itemCounts();

  Random random(4);
  std::set<std::string> states;
  for (int step = 0; step < 30000; step++) {
    // BoxMenu is listed twice and so comes up half of the time.
    if (game.stack().count() == 0)
      Screens::push(game, std::array{"BoxMenu", "BoxMenu", "PlayerPC", "PartyMenu"}[random.below(4)]);
    // About one save in three fails, so the totals must hold after refused writes too.
    game.writesSucceed = random.below(3) > 0;
    // The second screen is the list that a question belongs to, and its kind tells what a yes
    // would do.
    const std::string kind = game.stack().at(2).get("kind"_n).text();
    const bool asksToLetGo = flag(top(), "labels"_n) && (kind == "pc_box_release" || kind == "pc_item_toss");
    // Half of the letters are A, so the run gets deep into the menus instead of wandering up and
    // down.
    press(asksToLetGo ? "B" : std::string(1, "AAAAABuudd"[random.below(10)]));
    if (step % 10) continue;

    const std::vector<Monster> now = save.monsters();
    ASSERT_EQ(now.size(), everyone.size());
    // An equal number, and each one found again by identity, means that none is lost, doubled or
    // replaced by a copy.
    for (const Monster& each : everyone)
      ASSERT_TRUE(std::ranges::any_of(now, [&](const Monster& other) { return other.is(each); }));
    ASSERT_THAT(party().length(), testing::AllOf(testing::Ge(1), testing::Le(Party::MAX)));
    ASSERT_LE(box().length(), Boxes::CAPACITY);
    ASSERT_EQ(itemCounts(), items);
    states.insert(formatText("%s %d %d", namesIn(party()), save.boxes().current(), save.inventory().get("POTION"_n)));
  }
  // Guards against a run that passes because hardly anything was ever moved.
  EXPECT_GT(states.size(), 100u);
  EXPECT_GT(game.savesWritten, 10);
}

TEST_F(BoxStorage, Looks) {
  std::vector<PixelData> pictures;
  // The last entry is a marker and not a row of buttons. It comes last because the edition stays
  // changed until the test ends.
  for (const char* presses : {"", "AdA", "dddA", "edition"}) {
    if (presses[0] == 'e') GameVersion::set("corsel");
    begin(2, 0);
    for (const char* species : {"KINDLET", "SPRIGGORN", "QUIB"}) box().append(monster(species));
    // Set after the box is filled, so that the three monsters are in box 1 while box 12 is the
    // current one.
    if (presses[0] == 'e') game.save().set("currentBox"_n, 12);
    press(presses[0] == 'e' ? "u" : presses);
    pictures.push_back(frame());
  }
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/boxes"));
}

}  // namespace
}  // namespace kirvane
