/*
 * Plays battles from their creation to the first menu and checks announcements, sounds, events and
 * the flags left behind. Creating a battle already changes the save and the menu state, but
 * nothing is reported until it is on the stack and stepped. The cases on themes and calls ask the
 * battle's voice directly, without playing an opening. The last case shows that a battle is freed
 * once its screen is gone.
 */
#include "audio/Music.h"
#include "battle/flow/BattleVoice.h"
#include "support/BattleTest.h"

namespace kirvane {
namespace {

using Opening = BattleTest;

TEST_F(Opening, AWildOneCriesIsAnnouncedAndThePlayerSendsOut) {
  listen();
  give("KINDLET", 5);
  game.events->on("battle.started", game.lua("return function(e) tell(e.kind, e.species, e.level, e.trainerId) end"));
  game.face().set("bagSavedMenuItem"_n, 3);
  wild("PECKIT", 3);
  EXPECT_EQ(told(), "");
  EXPECT_TRUE(save().seen().get("PECKIT"_n).isTrue());
  EXPECT_TRUE(game.face().get("bagSavedMenuItem"_n).absent());

  game.stack().push(battleFace);
  game.step(71);
  EXPECT_EQ(told(), "wild PECKIT 3 nil");
  game.step(200);
  EXPECT_THAT(told(), Says("PECKIT"));
  EXPECT_TRUE(battle->queueState().current().absent()) << "the page waits for the cry";
  EXPECT_EQ(play(), "A wild PECKIT blocks the way! | Go! KINDLET!");
  EXPECT_THAT(told(), Says("Ball_Poof", "KINDLET"));
  EXPECT_TRUE(battle->tally().participates(player().mon()));
  EXPECT_FALSE(game.lua("return battle.introBalls or battle.showPlayerBack or battle.sendingOut").truthy());
}

TEST_F(Opening, ATrainerStepsAsideForHisFirstMonster) {
  listen();
  give("KINDLET", 5);
  trainer("OPP_TULM1");
  EXPECT_EQ(start(), "BRAM wants to fight! | BRAM sends RIPPLIN! | Go! KINDLET!");
  EXPECT_THAT(told(), Says("Trainer_Appeared", "RIPPLIN", "Ball_Poof", "KINDLET"));
  EXPECT_FALSE(game.lua("return battle.showEnemyTrainer or battle.enemySendingOut").truthy());
  // The name shown is BRAM, but the shared trainer data must keep TULM, or the change would carry
  // over into other battles.
  EXPECT_EQ(game.lua("return game.data.trainers.OPP_TULM1.name").text(), "TULM");
}

TEST_F(Opening, ALinkOpponentLooksLikeThePlayerAndGoesByItsName) {
  give("KINDLET", 5);
  // The kind is changed before start(), so that the opening already treats the foe as a link
  // opponent.
  wild("PECKIT", 3).course().kind(BattleKind::LINK);
  battle->lineup().opponentName("PAL");
  EXPECT_THAT(start(), Says("PAL sends PECKIT!"));
  EXPECT_FALSE(battle->scenery().trainerPic().absent());
}

TEST_F(Opening, WithNobodyOnTheirFeetThePlayerBlacksOutAtOnce) {
  give("KINDLET", 5).hp(0);
  game.events->on("battle.ended", game.lua("return function(e) tell(e.result, e.skipped) end"));
  wild("PECKIT", 3);
  start();
  EXPECT_EQ(told(), "lose true");
  // The end is reported at once, but the result is handed back only after the pages are read. In
  // the lab, further down, there are none to read.
  EXPECT_EQ(topId(), "text");
  EXPECT_EQ(result, "");
  for (int presses = 0; presses < 500 && result.empty(); presses++) press("A.");
  EXPECT_EQ(result, "lose");
  EXPECT_EQ(game.stack().count(), 0);

  game.lua("game.save.player.map = 'TOBRINS_LAB'");
  trainer("OPP_TULM1");
  start();
  EXPECT_EQ(result, "lose");
  EXPECT_EQ(game.stack().count(), 0);
}

TEST_F(Opening, TheThemeGoesByWhoFights) {
  listen();
  give("KINDLET", 5);
  const std::tuple<const char*, int, const char*> cases[] = {{"OPP_RASCAL", 1, "trainer"},  {"OPP_ROWDEN", 1, "gym"},
                                                             {"OPP_MORDECK", 1, "trainer"}, {"OPP_MORDECK", 3, "gym"},
                                                             {"OPP_DRAYVEN", 1, "gym"},     {"OPP_TULM3", 1, "final"}};
  for (const auto& [oppClass, party, kind] : cases)
    EXPECT_EQ(trainer(oppClass, party).voice().computeMusicKind(), kind) << oppClass << party;
  EXPECT_EQ(wild("PECKIT", 3).voice().computeMusicKind(), "wild");

  game.lua("game.data.trainers.OPP_TULM2.battleTheme = 'Music_CressLane'");
  trainer("OPP_TULM2").voice().playBattleTheme();
  EXPECT_EQ(Music::current(), "Music_CressLane");
  Music::stop();
}

TEST_F(Opening, ThePlayersCallsGoByHowTheEnemyIsFaring) {
  game.data().set("text"_n, {});
  give("KINDLET", 5);
  wild("PECKIT", 3);
  const auto at = [&](int hp, int most) -> BattleVoice& {
    enemy().mon().stats().put(Stat::hp, most);
    enemy().mon().hp(hp);
    return battle->voice();
  };
  // The calls go by the share of HP left: 7 of 10 gets the first, 69 and 40 of 100 the second, 1
  // of 10 the third and 9 of 100 the last. 1 of 3 and 0 do not follow these bands and get the
  // first.
  const std::tuple<int, int, const char*> shouts[] = {{7, 10, "Go! X!"},
                                                      {69, 100, "Do it! X!"},
                                                      {40, 100, "Do it! X!"},
                                                      {1, 10, "Get'm! X!"},
                                                      {1, 3, "Go! X!"},
                                                      {0, 100, "Go! X!"},
                                                      {9, 100, "The enemy's weak!\nGet'm! X!"}};
  for (const auto& [hp, most, line] : shouts) EXPECT_EQ(at(hp, most).sendOutText("X"), line) << hp << "/" << most;

  // This call fixes 90 as the HP that withdrawText measures the loss against. 61 means 29 lost and
  // no praise, 60 means 30 lost and OK, 20 means 70 lost and good. No loss, or a gain, gets
  // enough.
  at(90, 100).sendOutText("X");
  const std::pair<int, const char*> words[] = {{100, "enough!"}, {90, "enough!"}, {61, ""}, {60, "OK!"}, {20, "good!"}};
  for (const auto& [hp, word] : words) EXPECT_EQ(at(hp, 100).withdrawText("X"), formatText("X %s\nCome back!", word));
}

TEST_F(Opening, NoBattleOutlivesItsScreenWhateverIsStillQueued) {
  give("KINDLET", 5);
  // Weak keys let an entry vanish with its battle, so whatever is left in the table is a battle
  // that something still holds.
  game.lua("seen = setmetatable({}, {__mode = 'k'})");
  for (const int frames : {0, 300, 2000}) {
    trainer("OPP_RASCAL");
    game.lua("seen[battle] = true game.stack:push(battle)");
    for (int frame = 0; frame < frames && topId() == "battle"; frame += 2) press("A.");
    game.stack().clear();
  }
  game.lua("battle = nil");
  // The case's own two references have to go first. Several rounds follow, because what a
  // finalizer lets go of is freed only by a later one.
  battleFace = {};
  for (int round = 0; round < 3; round++) collectAllGarbage();
  EXPECT_TRUE(game.lua("return next(seen)").absent());
}

}  // namespace
}  // namespace kirvane
