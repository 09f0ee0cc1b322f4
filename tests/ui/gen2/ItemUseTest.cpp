/*
 * Uses field items on one monster and checks what is said, which moves it ends up with and whether
 * the item is spent. The party list, the move list and the evolution are replaced by functions
 * that return their own options, so a test plays the part of the screen by calling the callbacks
 * in those options with answer(). In between, read() runs the text until a question or such a
 * screen is on top, and reply() settles the question.
 */
#include "ui/gen2/ItemUse.h"

#include "kirvane/gen2/Mon.h"
#include "support/Gen2Test.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {
namespace {

using testing::HasSubstr;

// The lists and the evolution are a mod's, which the test answers for.
class ItemsOnMonsters : public Gen2Test {
 protected:
  ItemsOnMonsters() {
    game.lua(R"(game.data.screens = {}
      for _, id in ipairs({'Gen2PartyMenu', 'Gen2MoveDeleter', 'Gen2EvolutionAnim'}) do
        game.data.screens[id] = function(_, options) return options end
      end
      game.data.kirvane.DOELET.tmhm = {'HEADBUTT', 'CUT'})");
    save().party().append(doelet);
    knows({"BUMP"});
  }

  // Replaces the whole move list, so a loop can call it again to undo what the case before has
  // taught.
  void knows(std::initializer_list<const char*> moves) {
    doelet.set("moves"_n, Table::make());
    for (const char* move : moves) doelet.moves().append(MoveEntry::fresh(context.data().moves(), move));
  }
  // Sets the count to exactly 1 and picks the monster at once, so has() turns false as soon as one
  // is spent.
  void use(const std::string& item) {
    save().inventory().set(Value(item), 1);
    useFieldItem(game, item);
    answer("onChoose"_n, {1, doelet});
  }
  void answer(const Name& callback, const Values& given = {}) { Function(top().get(callback))(given); }
  bool has(const char* item) { return save().inventory().get(Value(item)).truthy(); }

  // The lines that are shown until a question or another screen is on top, or none.
  std::string read() {
    std::string lines, last;
    // The limit ends the loop if a box never closes.
    for (int step = 0; step < 5000; step++) {
      const auto* box = objectOf<TextBox>(top());
      if (!box) break;
      // The same line is seen on many steps, so it is added only when it changes.
      if (const std::string line = box->currentLine(); line != last) lines += (last = line) + " ";
      // A box that ends in a choice gets no A, only time for its question to come on top.
      press(box->waiting() || (box->done() && box->get("choice"_n).absent()) ? "A." : ".");
      hear(0.05);
    }
    return lines;
  }
  void reply(bool yes) {
    press(yes ? "....A" : "....B");
    game.step(30);
  }

  Monster doelet = Mon::make(game.data(), "DOELET", 10);
};

TEST_F(ItemsOnMonsters, AMachineIsSpentOnlyWhenItHasTaughtAndIsNoneOfTheSeven) {
  struct Case {
    const char *item, *says;
    bool egg, learns, spent;
  };
  for (const Case& each :
       {Case{"TM_HEADBUTT", "learned", false, true, true}, Case{"HM_CUT", "learned", false, true, false},
        Case{"TM_DIG", "can't learn", false, false, false}, Case{"TM_HEADBUTT", "on an EGG", true, false, false}}) {
    SCOPED_TRACE(each.item);
    knows({"BUMP"});
    doelet.set("isEgg"_n, each.egg);
    const int liking = doelet.happiness();
    use(each.item);
    EXPECT_THAT(read(), HasSubstr(each.says));
    // The bool counts as 1 or 0 on top of BUMP: two moves after TM_HEADBUTT, one after TM_DIG.
    EXPECT_EQ(doelet.moves().length(), 1 + each.learns);
    EXPECT_EQ(has(each.item), !each.spent);
    // Happiness rises together with the spending, so HM_CUT teaches its move and leaves both as
    // they were.
    EXPECT_EQ(doelet.happiness() > liking, each.spent);
    EXPECT_EQ(game.stack().count(), 0);
  }
}

TEST_F(ItemsOnMonsters, AFifthMoveAsksUntilOneIsForgottenButNeverAMachinesOwn) {
  // All four slots are full. CUT is first so that picking slot 1 is refused, while DIG in slot 3
  // can be forgotten.
  knows({"CUT", "BUMP", "DIG", "REST"});
  use("TM_HEADBUTT");
  EXPECT_THAT(read(), HasSubstr("Delete an older"));
  // No leads to the question about stopping, and no to that leads back here, so the two take turns
  // until one gets a yes.
  reply(false);
  EXPECT_THAT(read(), HasSubstr("Stop learning"));
  reply(false);
  EXPECT_THAT(read(), HasSubstr("Delete an older"));
  reply(true);
  read();
  answer("onChoose"_n, {1});
  EXPECT_THAT(read(), HasSubstr("HM moves can't be"));
  ASSERT_EQ(topId(), "Gen2MoveDeleter");
  EXPECT_EQ(game.stack().count(), 2) << "the question stands below it";
  answer("onChoose"_n, {3});
  EXPECT_THAT(read(), HasSubstr("Poof!"));
  EXPECT_EQ(doelet.moves().idAt(3), "HEADBUTT");
  EXPECT_FALSE(has("TM_HEADBUTT"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(ItemsOnMonsters, BackingOutOfTheMovesAndStoppingSpendsNothing) {
  knows({"CUT", "BUMP", "DIG", "REST"});
  use("TM_HEADBUTT");
  read(), reply(true), read();
  // Leaving the move list does not end the matter but brings up the question about stopping.
  answer("onCancel"_n);
  EXPECT_THAT(read(), HasSubstr("Stop learning"));
  reply(true);
  EXPECT_THAT(read(), HasSubstr("did not learn"));
  EXPECT_TRUE(has("TM_HEADBUTT"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(ItemsOnMonsters, AnItemForOneMoveGoesBackToThePartyWhenNoneIsPicked) {
  // Gives ETHER something to restore.
  doelet.moves().at(1).pp(0);
  use("ETHER");
  answer("onCancel"_n);
  ASSERT_EQ(topId(), "Gen2PartyMenu");
  // The party list is a new one, so the monster has to be chosen again before the move.
  answer("onChoose"_n, {1, doelet});
  answer("onChoose"_n, {1});
  EXPECT_THAT(read(), HasSubstr("PP was restored"));
  EXPECT_FALSE(has("ETHER"));
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(ItemsOnMonsters, AStoneIsSpentOnlyByAnEvolution) {
  game.lua("game.data.kirvane.DOELET.evolutions = {{method = 'EVOLVE_ITEM', item = 'LEAF_STONE', into = 'PETALHIND'}}");
  for (const bool evolved : {false, true}) {
    use("LEAF_STONE");
    ASSERT_TRUE(top().get("force"_n).isTrue());
    // The stone's fate hangs on the evolved field alone: false keeps it, true spends it.
    answer("onDone"_n, {Table::make({{"evolved"_n, evolved}})});
    EXPECT_EQ(has("LEAF_STONE"), !evolved);
    EXPECT_EQ(game.stack().count(), 0);
  }
}

TEST_F(ItemsOnMonsters, ACandyOffersEachNewMoveAndThenEvolves) {
  // The monster is at level 10, so one candy reaches all of these. BUMP is known already, which
  // leaves HEADBUTT and FLY to be offered.
  game.lua(R"(local species = game.data.kirvane.DOELET
    species.levelMoves = {{level = 11, move = 'HEADBUTT'}, {level = 11, move = 'BUMP'}, {level = 11, move = 'FLY'}}
    species.evolutions = {{method = 'EVOLVE_LEVEL', level = 11, into = 'PETALHIND'}})");
  knows({"BUMP", "DIG", "REST"});
  EXPECT_FALSE(candyWouldReplaceMove(game.data(), doelet));
  knows({"CUT", "BUMP", "DIG", "REST"});
  EXPECT_TRUE(candyWouldReplaceMove(game.data(), doelet));
  use("RARE_CANDY");
  // The candy is gone before the first move is settled, so declining the moves cannot bring it
  // back.
  EXPECT_FALSE(has("RARE_CANDY"));
  for (const char* move : {"HEADBUTT", "FLY"}) {
    EXPECT_THAT(read(), HasSubstr(context.data().moveName(move)));
    // No to deleting and yes to stopping turns the move down, and the next offer or the evolution
    // follows.
    reply(false), read(), reply(true);
  }
  read();
  ASSERT_EQ(topId(), "Gen2EvolutionAnim");
  EXPECT_FALSE(top().get("force"_n).truthy());
  answer("onDone"_n, {Table::make()});
  EXPECT_EQ(game.stack().count(), 0);
}

}  // namespace
}  // namespace kirvane::gen2
