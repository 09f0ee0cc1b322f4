/*
 * Works the bag as a player would, on the field, in a battle and online, and checks texts, bag,
 * party and what is asked of others. openWith() adds items and opens a new menu, kept in `list`,
 * so tests can tell whether they are back in it. In battle a ListeningBattle writes down the calls
 * it gets; online a TestSession holds the requests, and the local save has to stay as it was. The
 * last test skips the menu and asks ItemDispatch directly.
 */
#include "ui/field/bag/BagMenu.h"

#include "inventory/Bag.h"
#include "kirvane/rules/Battler.h"
#include "support/TestSession.h"
#include "ui/Screens.h"
#include "ui/field/Reading.h"
#include "ui/field/bag/ItemDispatch.h"
#include "ui/field/bag/RunningBattle.h"
#include "ui/widgets/ChoiceBox.h"

namespace kirvane {
namespace {

// Tells what the bag asks of it.
class ListeningBattle : public Screen, public RunningBattle {
 public:
  void revived(const Monster&) override { asked += "revived "; }
  std::optional<std::string> ballRefusal() const override { return refusal; }
  void throwBall(const std::string& ball) override { asked += ball + " "; }
  void itemUsed(const std::vector<std::string>&) override { asked += "turn "; }
  void escapeByDoll() override { asked += "escape "; }
  // One word for each call, in order and followed by a space, so a single comparison covers both
  // what was asked and when.
  std::string asked;
  // While this is empty, balls may be thrown; a text here is shown to the player instead.
  std::optional<std::string> refusal;
};

class BagScreen : public Reading {
 protected:
  // Adds to what the bag already holds, so tests that open it in a loop empty the inventory first.
  // An empty `battle` means the field.
  void openWith(std::initializer_list<std::pair<const char*, int>> items, const Table& battle = {}) {
    game.stack().clear();
    for (const auto& [item, count] : items) bag().add(item, count);
    list = Screens::push(game, "BagMenu", {Table::make({{"onCancel"_n, teller("cancel")}, {"battle"_n, battle}})});
  }
  // Made anew for each call, as tests replace the inventory table in the save.
  Bag bag() { return Bag(game.save(), game.data()); }
  // Reads `list` and not the top of the stack, so it works while other screens lie above. The
  // closing row has no value and appears as "-".
  std::string rows() {
    std::string all;
    for (const ListMenuItem& row : objectOf<BagMenu>(list)->items())
      all += row.value().text("-") + row.right().value_or("") + " ";
    return all;
  }
  std::string cursor() { return list.get("index"_n).shown() + "/" + list.get("scroll"_n).shown(); }
  Table list;
};

TEST_F(BagScreen, SwapsRowsAndRemembersItsCursor) {
  openWith(
      {{"POTION", 3}, {"BICYCLE", 1}, {"HM_CUT", 1}, {"NO_SUCH", 2}, {"REPEL", 1}, {"IRON", 1}, {"BOULDERBADGE", 1}});
  EXPECT_EQ(rows(), "POTIONx3 BICYCLE HM_CUT NO_SUCHx2 REPELx1 IRONx1 - ");
  // Select marks BICYCLE in row 2, and A on row 5 completes the swap instead of opening REPEL.
  press("dsdddA");
  EXPECT_EQ(rows(), "POTIONx3 REPELx1 HM_CUT NO_SUCHx2 BICYCLE IRONx1 - ");
  EXPECT_TRUE(top().is(list));
  press("dB");
  openWith({});
  EXPECT_EQ(cursor(), "6/3");

  // With POTION gone from above, IRON moves from row 6 to 5 and the scroll from 3 to 2, so the
  // cursor still points to it.
  bag().remove("POTION", 3);
  objectOf<BagMenu>(list)->refreshInventory();
  EXPECT_EQ(cursor(), "5/2");
  // Only HM_CUT, NO_SUCH and the closing row remain, so the remembered 5/2 is cut down to 3/0.
  // Select does nothing on the closing row, and A there still cancels.
  for (const char* item : {"REPEL", "IRON", "BICYCLE"}) bag().remove(item);
  openWith({});
  EXPECT_EQ(cursor(), "3/0");
  told();
  press("sA");
  EXPECT_EQ(told(), "Press_AB, cancel @0");
}

TEST_F(BagScreen, TossesAsManyAsAskedButNothingImportant) {
  openWith({{"TOWN_MAP", 1}, {"HM_CUT", 1}, {"NO_SUCH", 1}, {"ETHER", 3}});
  // An item without data counts as important too, like the map and the machine.
  for (int row = 0; row < 3; row++) {
    press("AdA");
    EXPECT_EQ(readText(), "That's too impor- tant to toss!");
    press("d");
  }
  // Three ways through: two chosen but refused at the question, B at the quantity, and at last two
  // of the three thrown away.
  press("AdAuA");
  answer(false);
  press("AdAB");
  EXPECT_EQ(bag().count("ETHER"), 3);
  press("AdAuA");
  answer(true);
  EXPECT_EQ(readText(), "Threw away PEP DROP.");
  EXPECT_EQ(rows(), "TOWN_MAP HM_CUT NO_SUCHx1 ETHERx1 - ");
}

TEST_F(BagScreen, FillsTheBarBeforeItTellsAndTheLastOfAStackTakesTheCursorHome) {
  Monster mon = join("NIBBIN", 20);
  mon.hp(1);
  openWith({{"REPEL", 1}, {"POTION", 1}});
  // The dot lets one step pass after the monster is chosen. The party menu is then still on top,
  // as the bar has to fill before the text comes.
  press("dAAA.");
  EXPECT_EQ(topId(), "PartyMenu");
  game.stepUntil([&] { return topId() != "PartyMenu"; });
  // Bag, party menu and text; closing the text takes the party menu away with it.
  EXPECT_EQ(game.stack().count(), 3);
  EXPECT_EQ(readText(), "NIBBIN's HP was restored!");
  EXPECT_TRUE(top().is(list));
  EXPECT_EQ(mon.hp(), 21);
  // The cursor stood on POTION in row 2. Its stack is used up, so the cursor goes to row 1 and not
  // to the row that moved up.
  EXPECT_EQ(rows() + cursor(), "REPELx1 - 1/0");
}

TEST_F(BagScreen, AsksForTheMoveThatPPAreFor) {
  const Monster mon = join("NIBBIN", 20, "'BUMP', 'CUT'");
  mon.moves().at(2).pp(0);
  openWith({{"ETHER", 2}});
  // The first three presses choose item, use and monster; the last two go to the second move in
  // the list.
  press("AAAdA");
  EXPECT_EQ(readText(), "PP was restored.");
  EXPECT_TRUE(top().is(list));
  EXPECT_EQ(mon.moves().at(2).pp(), 10);
  EXPECT_EQ(rows(), "ETHERx1 - ");
}

TEST_F(BagScreen, UsesUpAMachineOnlyWhenItIsATMAndItsMoveWasLearnt) {
  join("SHADREL", 5);
  // One has room for a move and the other knows four, so only the second is asked to forget one.
  const Monster roomy = join("NIBBIN", 5, "'BUMP'"), full = join("NIBBIN", 5, "'BUMP', 'GROWL', 'DIG', 'REST'");
  const auto start = [&] {
    press("AA");
    const std::string question = readText();
    answer(true);
    return question;
  };
  openWith({{"TM_BIDE", 2}, {"HM_CUT", 1}});
  EXPECT_EQ(start(), "Booted up a TM! It contained BOTTLE UP! Teach BOTTLE UP to a KIRVANE?");
  // A refusal leaves the party menu open, so the next press moves on from SHADREL.
  press("A");
  EXPECT_EQ(readText(), "SHADREL can't learn that move!");
  press("dA");
  EXPECT_EQ(readText(), "NIBBIN learned BOTTLE UP!");
  EXPECT_EQ(rows(), "TM_BIDEx1 HM_CUT - ");

  start();
  // The party menu remembers row 2, so one press down reaches `full`. It won't forget a move and
  // then confirms giving up, which leaves the TM in the bag.
  press("dA");
  readText();
  answer(false);
  readText();
  answer(true);
  readText();
  EXPECT_TRUE(top().is(list));
  EXPECT_FALSE(full.knows("BIDE"));

  press("d");
  start();
  // From the remembered row 3, up leads to `roomy`. The HM teaches its move and stays in the bag.
  press("uA");
  readText();
  EXPECT_TRUE(roomy.knows("CUT"));
  EXPECT_EQ(rows(), "TM_BIDEx1 HM_CUT - ");
}

TEST_F(BagScreen, TheCandyLeadsThroughStatsMovesAndEvolutionBackToItself) {
  // Level 6 brings both a move and an evolution. The evolved form learns nothing, so no further
  // text gets in between.
  game.lua(
      "game.data.kirvane.KINDLET.evolutions = {{method = 'LEVEL', level = 6, species = 'KINDLORN'}}"
      "game.data.kirvane.KINDLET.learnset, game.data.kirvane.KINDLORN.learnset = {{level = 6, move = 'DIG'}}, {}");
  const Monster mon = join("KINDLET", 5, "'BUMP'");
  openWith({{"RARE_CANDY", 2}});
  press("AAA");
  EXPECT_EQ(readText(), "KINDLET grew to level 6!");
  // The screen between the two texts shows the monster's new values and wants a press of its own.
  EXPECT_TRUE(top().get("mon"_n).is(mon));
  press("A");
  EXPECT_EQ(readText(), "KINDLET learned DIG!");
  EXPECT_EQ(readText(), "What? KINDLET is evolving!");
  game.stepUntil([&] { return mon.species() == "KINDLORN"; });
  readText();
  EXPECT_TRUE(top().is(list));
  EXPECT_EQ(rows(), "RARE_CANDYx1 - ");
}

TEST_F(BagScreen, InABattleUsesAtOnceAndSpendsTheTurnOnlyForWhatWorked) {
  struct Case {
    const char *item, *presses, *said, *asked;
    int left;
  };
  Monster mon = join("NIBBIN", 20);
  join("QUIB", 5).hp(0);
  game.lua(R"(game.data.item_effects = {lucky = {use = function() return 'ball' end}}
              game.data.items.LUCKY_BALL = {name = 'LUCKY BALL', effect = 'lucky'})");
  // In a battle the first A already uses the item, with no choice of use or toss; a second one
  // picks the monster. The mod's item returns 'ball' and is thrown like any other.
  const Case cases[] = {{"VOSK_BALL", "A", "", "VOSK_BALL ", 1},
                        {"LUCKY_BALL", "A", "", "LUCKY_BALL ", 1},
                        {"POTION", "AA", "It won't have any effect.", "", 2},
                        {"REVIVE", "AdA", "QUIB is revitalized!", "revived turn ", 1},
                        {"X_ATTACK", "A", "NIBBIN's ATTACK rose!", "turn ", 1},
                        {"VOSK_DOLL", "A", "VOSK DOLL!", "escape ", 1},
                        {"TM_BIDE", "A", "time to use that!", "", 2},
                        {"GREAT_BALL", "A", "No room!", "", 2}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.item);
    const auto battle = Held<ListeningBattle>::make();
    battle.face().set("kind"_n, "wild");
    battle.face().set("player"_n, Battler::make(game.data(), mon, true));
    if (each.item == std::string("GREAT_BALL")) battle->refusal = "No room!";
    game.save().set("inventory"_n, Table::make());
    openWith({{each.item, 2}}, battle.face());
    press(each.presses);
    std::string said;
    // The turn may be spent only after the last text has been read, so each one is checked before
    // it is closed.
    for (; objectOf<TextBox>(top()); said += readText())
      EXPECT_THAT(battle->asked, testing::Not(testing::HasSubstr("turn")));
    EXPECT_THAT(said, testing::EndsWith(each.said));
    EXPECT_EQ(battle->asked, each.asked);
    EXPECT_EQ(bag().count(each.item), each.left);
    // The battle itself isn't on the stack. An item that worked leaves 1 and closes the bag,
    // giving 0 screens; a refused one leaves 2 and the bag open, giving 1.
    EXPECT_EQ(game.stack().count(), each.left - 1);
  }
}

TEST_F(BagScreen, OnlineAsksTheServerAndChangesNothing) {
  join("SHADREL", 5);
  join("NIBBIN", 5, "'BUMP'");
  join("NIBBIN", 5, "'BUMP', 'GROWL', 'DIG', 'REST'");
  // A candy takes the level from 5 to 6 and so offers CUT: the second member has room for it, the
  // third has to forget a move.
  game.lua("game.data.kirvane.NIBBIN.learnset = {{level = 6, move = 'CUT'}}");
  TestSession session(game);
  struct Case {
    const char *item, *presses, *sent;
  };
  // The presses that follow a text come after a "|".
  for (const Case& each : {Case{"POTION", "AAdA", "item POTION 2 0 0"},
                           {"ETHER", "AAddAdA", "item ETHER 3 2 0"},
                           {"RARE_CANDY", "AAdA", "item RARE_CANDY 2 0 0"},
                           {"RARE_CANDY", "AAddA|+ddA", "item RARE_CANDY 3 0 3"},
                           {"RARE_CANDY", "AAddA|-|+|", "item RARE_CANDY 3 0 0"},
                           {"TM_BIDE", "AA|dA", "teach TM_BIDE 2 0"},
                           {"TM_BIDE", "AA|ddA|+A", "teach TM_BIDE 3 1"},
                           {"TM_BIDE", "AA|ddA|-|+|", ""},
                           {"TM_BIDE", "AA|A|", ""},
                           {"REPEL", "AA", "world REPEL"},
                           {"DOZUZE_VARE", "AA", "world DOZUZE_VARE"},
                           {"OLD_ROD", "AA", "action fish OLD_ROD"},
                           {"VOSK_FLUTE", "AA", "action vosk_flute"},
                           {"BICYCLE", "A", "action bicycle"},
                           {"VOSK_BALL", "AA|", ""},
                           {"POTION", "AdAuA+", "discard POTION 2"}}) {
    SCOPED_TRACE(each.item + std::string(" ") + each.presses);
    game.save().set("inventory"_n, Table::make());
    // Without this the party menu would open at the row of the round before, and the presses down
    // would miss.
    game.lua("game.partyMenuSavedIndex = nil");
    openWith({{each.item, 2}});
    for (const char button : std::string_view(each.presses)) {
      if (button == '|')
        readText();
      else if (button == '+' || button == '-')
        answer(button == '+');
      else
        press({&button, 1});
    }
    EXPECT_EQ(session.sent(), each.sent);
    // Even a request that was sent takes nothing from the bag here.
    EXPECT_EQ(bag().count(each.item), 2);
  }

  // The server changes the party while the moves are listed.
  for (const auto& [change, sent] : {std::pair{"party[1], party[3] = party[3], party[1]", "item ETHER 1 2 0"},
                                     {"table.remove(party)", "item ETHER 0 2 0"}}) {
    game.save().set("inventory"_n, Table::make());
    game.lua("game.partyMenuSavedIndex = nil");
    openWith({{"ETHER", 2}});
    press("AAddA");
    // The third member was chosen. After the swap it stands at place 1, and after the removal it
    // is nowhere and is sent as 0, so its place is looked up when the move is picked.
    game.lua(std::string("local party = game.save.party ") + change);
    press("dA");
    EXPECT_EQ(session.sent(), sent);
  }

  session.accepts = false;
  game.save().set("inventory"_n, Table::make());
  openWith({{"REPEL", 1}});
  press("AA");
  EXPECT_EQ(readText(), "The bag is busy. Please try again.");
}

TEST_F(BagScreen, WithoutAMapRefusesBallsAndToolsAndLetsModsTakeAnyUse) {
  for (const auto& [item, line] : {std::pair{"VOSK_BALL", "time to use that!"},
                                   {"OLD_ROD", "even near water."},
                                   {"DOZUZE_VARE", "time to use that!"},
                                   {"OF_A_MOD_THAT_IS_GONE", "time to use that!"},
                                   {"ITEMFINDER", "isn't responding."}}) {
    game.save().set("inventory"_n, Table::make());
    openWith({{item, 1}});
    press("AA");
    EXPECT_THAT(readText(), testing::EndsWith(line));
    EXPECT_TRUE(top().is(list) && bag().has(item)) << item;
  }
  // The list with ITEMFINDER is still open from the last round. The mod hears of that item but
  // hands on REPEL, which is what gets used.
  wrap("item.use", "function(next, game, battle, id, ...) tell(id) return next(game, battle, 'REPEL', ...) end");
  press("AA");
  EXPECT_THAT(told(), testing::EndsWith("ITEMFINDER"));
  EXPECT_EQ(shown("game.save.repelSteps"), "100");
}

TEST_F(BagScreen, AModMayAskThePlayerFirst) {
  openWith({{"REPEL", 1}});
  // Keeps `next` and returns without calling it, so nothing is used until the test does. Two uses
  // are put off this way for a single REPEL.
  wrap("item.use", "function(next) later = next end");
  press("AA");
  game.lua("first = later");
  press("AA");
  EXPECT_EQ(shown("game.save.repelSteps"), "nil");
  game.lua("first()");
  EXPECT_EQ(shown("game.save.repelSteps"), "100");
  EXPECT_FALSE(bag().has("REPEL"));
  // The first call used up the REPEL, so this one finds none and leaves the 7 alone.
  game.lua("game.save.repelSteps = 7 later()");
  EXPECT_EQ(shown("game.save.repelSteps"), "7") << "it was the last one";
}

TEST_F(BagScreen, AModsQuestionThatCallsNextWithItsAnswerUsesNothing) {
  openWith({{"REPEL", 1}});
  wrap("item.use", "function(next) later = next end");
  press("AA");
  // An answer handed to the late `next` is no game, so the use is dropped. Called without
  // arguments, as in the test before, it would go through.
  game.stack().push(Held<ChoiceBox>::make(game, Function(game.lua("return later"))));  // which calls it with the answer
  press("A");
  EXPECT_EQ(shown("game.save.repelSteps"), "nil");
  EXPECT_TRUE(bag().has("REPEL"));
}

TEST_F(BagScreen, ALinkThatHandsOnWhatIsNoUseIsPassedOver) {
  for (const char* wrong : {"true", "game", "game, nil, 'REPEL', {}"}) {
    SCOPED_TRACE(wrong);
    game.save().set("inventory"_n, Table::make());
    game.save().set("repelSteps"_n, {});
    openWith({{"REPEL", 1}});
    // Here `next` is called at once with wrong arguments, and the item is used as if the mod had
    // passed on the right ones.
    wrap("item.use", std::string("function(next) return next(") + wrong + ") end");
    press("AA");
    EXPECT_EQ(shown("game.save.repelSteps"), "100");
  }
}

TEST_F(BagScreen, LooksRight) {
  openWith({{"POTION", 12}, {"BICYCLE", 1}, {"VOSK_BALL", 5}, {"TM_BIDE", 1}, {"AWAKENING", 99}});
  press("sd");
  std::vector<PixelData> pictures{frame()};
  press("sddA");
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/bag"));
}

TEST_F(BagScreen, TheFluteIsHeardOnAMapByASleeperRightBesideThePlayer) {
  const auto play = [&](const Table& overworld) {
    return ItemDispatch::effectOf(
        {.data = game.data(), .save = game.save(), .item = "VOSK_FLUTE", .overworld = overworld});
  };
  Table road = record(R"(map = {id = 'PIER_ROAD'}, player = {cellX = 4, cellY = 4},
                         npcs = {{def = {name = 'PIER_ROAD_SLEEPER'}, cellX = 5, cellY = 5}})");
  // At 4,4 the player stands diagonally from the sleeper at 5,5, which is not beside it; at 5,4
  // they touch.
  EXPECT_EQ(play(road).outcome, ItemResult::fluteField);
  road.table("player"_n).set("cellX"_n, 5);
  EXPECT_TRUE(play(road).npc.is(road.table("npcs"_n).get(1)));
  game.lua("game.save.flags = {EVENT_PIER_ROAD_SLEEPER_BEATEN = true}");
  EXPECT_EQ(play(road).outcome, ItemResult::fluteField);

  Table center = record(R"(map = {id = 'BRACKWELL_VOSKCENTER'}, player = {cellX = 4, cellY = 4},
                           follower = {cellX = 4, cellY = 5})");
  // The follower one cell away is not enough, for the sleep scene has to be on as well. At 4,3 it
  // is two cells away and no longer wakes.
  EXPECT_EQ(play(center).outcome, ItemResult::fluteField);
  center.set("bramblitBrennockSleepScene"_n, true);
  EXPECT_EQ(play(center).outcome, ItemResult::fluteWakeBramblit);
  center.table("player"_n).set("cellY"_n, 3);
  EXPECT_EQ(play(center).outcome, ItemResult::fluteField);
}

}  // namespace
}  // namespace kirvane
