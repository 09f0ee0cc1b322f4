/*
 * Plays evolutions step by step, from the opening text through the flashing movie to the moves
 * learned afterwards, and then the screen on which an old move is given up for a new one.
 * EvolutionScene starts a single evolution or a whole party's, EvolutionState runs the movie, and
 * callbacks made by teller show when each is over. Most evolution tests call watch() first, which
 * brings them to the start of the movie, and then count steps against the constants of
 * EvolutionState. Text has to be read and questions answered in the order they appear, since the
 * next screen waits for that.
 */
#include "ui/field/growth/EvolutionScene.h"

#include "audio/Music.h"
#include "host/Window.h"
#include "kirvane/Evolution.h"
#include "support/PlainArt.h"
#include "ui/Screens.h"
#include "ui/field/Reading.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/StatBox.h"

namespace kirvane {
namespace {

class Evolving : public Reading {
 protected:
  Evolving() {
    // At level 16 the trade is passed over and KINDLORN is reached, while SHADREL needs 18. The
    // moves cover each outcome: ROAR belongs to the level before, SLASH is new, GONE brings no
    // message, BUMP may be known already, and DIG can find all four places taken.
    game.lua(R"(local species = game.data.kirvane
      species.KINDLET.evolutions = {{method = 'TRADE', species = 'QUIB'}, {method = 'LEVEL', level = 16, species = 'KINDLORN'},
                                    {method = 'LEVEL', level = 18, species = 'SHADREL'}}
      species.KINDLORN.learnset = {{level = 15, move = 'ROAR'}, {level = 16, move = 'SLASH'}, {level = 16, move = 'GONE'},
                                   {level = 16, move = 'BUMP'}, {level = 16, move = 'DIG'}}
      game.save.voskdex = {seen = {}, owned = {}})");
  }
  // The music is shared by all tests, so a song must not play on into the next one.
  ~Evolving() override { Music::stop(); }

  // To the first step of the movie's clock.
  void watch() {
    // An evolution must have been started before. A failed ASSERT in here ends this helper but not
    // the test that called it.
    readText();
    game.step(49);
    ASSERT_NE(topId(), "EvolutionState") << "the first box stands for 50 steps";
    ASSERT_TRUE(game.stepUntil([&] { return topId() == "EvolutionState"; }));
    hear(5);
    // The clock of the movie stands still while the cry is awaited, so steps counted by a test
    // start after this.
    game.stepUntil([&] { return !top().get("cryWait"_n).truthy(); });
  }
};

TEST_F(Evolving, KeepsTheWoundsMarksTheCatalogueAndTeachesWhatBelongsToThatVeryLevel) {
  // Three moves leave one place free: KEEN CLAW, which is SLASH, takes it, and DIG then has to
  // ask.
  Monster mon = join("KINDLET", 16, "'BUMP', 'GROWL', 'CUT'");
  // What must survive is the damage and not the HP, because the new species has another maximum:
  // 10 points are missing before and after.
  mon.hp(mon.maxHp() - 10);
  game.events->on("kirvane.evolved", game.lua("return function(e) seen = e.fromSpecies .. e.toSpecies .. e.via end"));
  EXPECT_EQ(EvolutionScene::request(game, mon, Evolution::levelUp(), teller("done")), "KINDLORN");
  watch();
  // One step short of the end the species is still the old one; it changes on the very last step
  // of the flash.
  game.step(EvolutionState::FLASH_FRAMES - 1);
  EXPECT_EQ(mon.species(), "KINDLET");
  game.step();
  EXPECT_EQ(readText(), "KINDLET evolved into KINDLORN!");
  EXPECT_EQ(mon.hp(), mon.maxHp() - 10);
  // The Lua "and" gives the event's text only if KINDLORN is marked as owned, so one comparison
  // checks both.
  EXPECT_EQ(shown("game.save.voskdex.owned.KINDLORN and seen"), "KINDLETKINDLORNLEVEL");
  EXPECT_EQ(readText(), "KINDLORN learned KEEN CLAW!");
  EXPECT_THAT(readText(), testing::EndsWith("for DIG?"));
  // Declines to delete a move, then confirms that DIG is abandoned. The log is emptied before the
  // last text, so that the callback has to come after it.
  answer(false);
  readText();
  answer(true);
  told();
  readText();
  EXPECT_THAT(told(), testing::EndsWith("done @0"));
  EXPECT_FALSE(mon.knows("ROAR"));
}

TEST_F(Evolving, StopsAtAFreshBAfterTheGraceButNotForAStoneOrATrade) {
  for (const auto& [via, stops] : {std::pair{"LEVEL", true}, {"ITEM", false}, {"TRADE", false}}) {
    game.stack().clear();
    const Monster mon = join("KINDLET", 20);
    Music::setMapSong("Music_WisketTown");
    EvolutionScene::evolve(game, mon, "KINDLORN", {}, via);
    watch();
    // The first B goes down two steps before the grace ends and must not stop the movie, even if
    // it is held beyond that. Letting go and pressing again counts, and then only for LEVEL.
    game.step(EvolutionState::CANCEL_GRACE_FRAMES - 2);
    game.press(Button::b, 5);
    EXPECT_EQ(topId(), "EvolutionState");
    press("B");
    game.stepUntil([&] { return topId() != "EvolutionState"; });
    EXPECT_THAT(readText(), testing::HasSubstr(stops ? "stopped evolving!" : "into KINDLORN!")) << via;
    EXPECT_EQ(mon.species(), stops ? "KINDLET" : "KINDLORN");
    // The map's song has to return whether the evolution went through or was stopped.
    EXPECT_EQ(Music::current(), "Music_WisketTown");
    EXPECT_EQ(game.stack().count(), 0);
  }
}

TEST_F(Evolving, AfterABattleComesInTurnForThoseWhoGainedALevelAndSkipsAnUnknownSpecies) {
  // All three KINDLETs could evolve at 17, but idle is left out of the table below and must stay
  // as it is.
  const Monster idle = join("KINDLET", 17), first = join("KINDLET", 17), odd = join("PECKIT", 50),
                second = join("KINDLET", 17);
  game.lua("game.data.kirvane.PECKIT.evolutions = {{method = 'LEVEL', species = 'NOBODY'}}");
  // With nobody to evolve, or with an unknown target, the callback still runs at once, so a caller
  // that waits for it is not left hanging.
  EXPECT_EQ(EvolutionScene::checkParty(game, teller("none"), {}), 0);
  EvolutionScene::evolve(game, idle, "NOBODY", teller("skipped"));
  EXPECT_EQ(told(), "none @0, skipped @0");

  Table leveledUp = Table::make();
  // The members themselves are the keys, and Lua gives such keys no order. The loop below still
  // expects first before second, so the order cannot be taken from this table.
  for (const Monster& member : {first, odd, second}) leveledUp.set(member, true);
  // PECKIT is in the table too, but its target does not exist, so 2 evolutions are counted and not
  // 3.
  EXPECT_EQ(EvolutionScene::checkParty(game, teller("done"), leveledUp), 2);
  for (const Monster& member : {first, second}) {
    watch();
    EXPECT_EQ(member.species(), "KINDLET");
    game.step(EvolutionState::FLASH_FRAMES);
    readText();
    EXPECT_EQ(member.species(), "KINDLORN");
  }
  EXPECT_THAT(told(), testing::EndsWith("done @0"));
  EXPECT_EQ(idle.species(), "KINDLET");
}

TEST_F(Evolving, ThatIsThrownAwayHalfwayIsCollected) {
  // Weak keys do not keep the screens alive, so an entry that remains means something else still
  // holds its screen.
  Table watched = Table(game.lua("return setmetatable({}, {__mode = 'k'})"));
  EvolutionScene::evolve(game, join("KINDLET", 20), "KINDLORN");
  watch();
  for (const Table& screen : ListOf<Table>(game.stack().states())) watched.set(screen, true);
  game.stack().clear();
  // Lua takes an object with a finalizer out of weak keys only in a cycle after the finalizer ran,
  // so a single round could leave entries behind.
  for (int round = 0; round < 3; round++) collectAllGarbage();
  EXPECT_TRUE(watched.empty());
}

TEST_F(Evolving, WithoutAWindowIsOneText) {
  Window::close();
  // BUMP and DIG are known already, which leaves KEEN CLAW as the one move to be told of.
  const Monster mon = join("KINDLET", 16, "'BUMP', 'DIG'");
  EvolutionScene::evolve(game, mon, "KINDLORN", teller("done"));
  // With no movie to show, both sentences come as one text and no steps need counting.
  EXPECT_EQ(readText(), "What? KINDLET is evolving! KINDLET evolved into KINDLORN!");
  EXPECT_EQ(readText(), "KINDLORN learned KEEN CLAW!");
  EXPECT_THAT(told(), testing::EndsWith("done @0"));
}

TEST(EvolutionFlash, ShowsTheNewFormForThreeStepsOfEachSwap) {
  int shown = 0;
  // Starts well before step 0, so the total would also catch a new form shown too early. 36 swaps
  // of 3 steps make 108.
  for (int step = -80; step < EvolutionState::ANIM_LOOP_FRAMES; step++)
    shown += EvolutionState::flashShowsNewForm(step);
  EXPECT_EQ(shown, 36 * 3);
  // Steps 16 to 18 are one whole swap with the old form on either side. Towards the end they crowd
  // together: 284 and 288 show the new form with the old one between them at 287.
  for (const auto& [step, isNew] : {std::pair{15, false},
                                    {16, true},
                                    {18, true},
                                    {19, false},
                                    {35, false},
                                    {36, true},
                                    {284, true},
                                    {287, false},
                                    {288, true}})
    EXPECT_EQ(EvolutionState::flashShowsNewForm(step), isNew) << step;
}

class Forgetting : public Reading {
 protected:
  void openWith(const Value& options = {}) {
    mon = join("KINDLET", 20, "'BUMP', 'GROWL', 'DIG', 'CUT'");
    // The third move, DIG, gets extra PP, so that the test which replaces it can tell whether they
    // were wrongly passed on.
    mon.moves().at(3).ppUps(2);
    Screens::push(game, "MoveLearnMenu", {mon, "SLASH", teller("done"), options});
    EXPECT_EQ(readText(),
              "KINDLET is trying to learn KEEN CLAW! But, KINDLET can't learn more than 4 moves! Delete an older "
              "move to make room for KEEN CLAW?");
    answer(true);
  }
  // Empty until openWith() has run.
  Monster mon;
};

TEST_F(Forgetting, ReplacesTheChosenMoveButNeverOneOfTheField) {
  openWith("Level_Up");
  // Up from the first row wraps to CUT, which is refused. The cursor stays there, so the next up
  // reaches DIG in the third row.
  press("uA");
  EXPECT_EQ(readText(), "HM techniques can't be deleted!");
  press("uA");
  told();
  EXPECT_EQ(readText(), "1, 2 and... Poof! KINDLET forgot DIG! And... KINDLET learned KEEN CLAW!");
  EXPECT_THAT(told(), testing::EndsWith("Level_Up, Press_AB, done true @0"));
  // If ppUps were left over, the "or" would give their number instead. SLASH comes out only when
  // they are gone and the PP are those of the new move.
  EXPECT_EQ(shown("mon.moves[3].ppUps or mon.moves[3].pp == game.data.moves.SLASH.pp and mon.moves[3].id"), "SLASH");
}

TEST_F(Forgetting, AsksAgainBeforeItIsGivenUp) {
  openWith();
  press("B");
  EXPECT_EQ(readText(), "Abandon learning KEEN CLAW?");
  // A no to giving up starts the whole question again from its first text; the next no, to
  // deleting a move, leads back to giving up.
  answer(false);
  EXPECT_THAT(readText(), testing::StartsWith("KINDLET is trying"));
  answer(false);
  readText();
  answer(true);
  EXPECT_EQ(readText(), "KINDLET did not learn KEEN CLAW!");
  EXPECT_THAT(told(), testing::EndsWith("done false @0"));
  EXPECT_FALSE(mon.knows("SLASH"));
}

TEST_F(Forgetting, OnRequestOnlyNamesTheRowAndGoesByTheDatasetsFieldMoves) {
  // The dataset's list replaces the usual one: BUMP in the first row is now refused, and CUT in
  // the fourth is allowed.
  game.lua("game.data.constants.hmMoves = {'BUMP'}");
  openWith(record("requestOnly = true"));
  press("A");
  EXPECT_EQ(readText(), "HM techniques can't be deleted!");
  press("uA");
  // The callback gets the chosen row, 4, and the move itself stays, since replacing it is left to
  // the caller.
  EXPECT_THAT(told(), testing::EndsWith("done true 4 @0"));
  EXPECT_TRUE(mon.knows("CUT"));
}

TEST_F(Evolving, LooksRight) {
  const PlainArt art;
  game.data().set("text"_n, cartridgeTexts);
  const Monster mon = join("KINDLET", 17, "'BUMP', 'GROWL', 'DIG', 'CUT'");
  std::vector<PixelData> pictures;
  EvolutionScene::evolve(game, mon, "KINDLORN");
  watch();
  pictures.push_back(frame());
  // Far enough past the change of species for the picture to show the new form.
  game.step(EvolutionState::FLASH_FRAMES + 100);
  pictures.push_back(frame());
  game.stack().clear();
  Screens::push(game, "MoveLearnMenu", {mon, "SLASH"});
  readText();
  answer(true);
  pictures.push_back(frame());
  game.stack().clear();
  game.stack().push(Held<StatBox>::make(game, mon));
  pictures.push_back(frame());
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/growth"));
}

}  // namespace
}  // namespace kirvane
