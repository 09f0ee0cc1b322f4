/*
 * Plays turns on the Duel fixture and compares the lines they tell and the state they leave. Two
 * long tests lay out every roll and so fix the order of draws; most of the others rely on the
 * middle draw and look for a single line. Monsters, moves and volatile records are handles on
 * shared tables, so what a test changes after the battle has begun is seen by the battle, and the
 * other way round.
 */
#include "Duel.h"
#include "base/FileStore.h"
#include "battle/gen2/Catching.h"
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"

namespace kirvane::gen2 {

using testing::AllOf, testing::AnyOf, testing::Contains, testing::ElementsAre, testing::HasSubstr,
    testing::IsSupersetOf, testing::Not;

TEST_F(Duel, AWildBattleDrawsInItsOrderAndEndsInACatch) {
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {"BUMP"})}), monster("NIBBIN", 6, {"GROWL"}));
  // Its move; our aim, critical hit and spread; whether it flees, its aim, and whether its move fails by itself.
  rolls = {{{0, 1}, {0, 100}, {0, 15}, {15, 16}, {0, 256}, {0, 100}, {63, 256}, {14, 256}}};
  EXPECT_THAT(attack("BUMP"), ElementsAre(HasSubstr("FERNYX\nused"), "damage", "A critical hit!",
                                          HasSubstr("NIBBIN\nused"), "But it failed!"));
  // Takes the last of the rolls, the 14. An empty payload leaves the default rate of 15, so 14 is
  // the highest draw that still catches.
  EXPECT_TRUE(Catching::attempt(CatchOptions(fight.rollingPayload({}))).caught);
  EXPECT_TRUE(fight.fields().caughtHandled());
}

// The battle is one chain: the PERISH counts, HP, items and experience of a step are what the next
// one starts from. A step moved or left out changes the draws of those behind it.
TEST_F(Duel, ALeadersBattleDrawsInItsOrderAndLeavesACleanSave) {
  Monster singer = monster("MIMZEL", 30, {"LAST_VERSE", "FLOP", "DRESS_UP"});
  Monster star = monster("EMBLAMB", 30, {"GENTLE_TAP", "GROWL", "SWAY", "SURF"});
  star.speciesIn(data).levelMoves().append(literal("{level = 31, move = 'FLOP'}"));
  // One point short of level 31, so the first share of experience brings the level. Four moves are
  // known already, so FLOP, added to the species for that level, raises the question of what to
  // forget.
  star.experience(Mon::experienceForLevel(Mon::growthOf(data, star), 31) - 1);
  save = newGame({.playerName = "TOVAL"});
  save.set("party"_n, Table::list({singer, star}));
  const int fondness = star.happiness(), wallet = save.player().money();
  Battle& fight = begin(save.party(), {}, TrainerRecord::of(data, "KESTROW", "KESTROW1"));
  // Merely meeting a leader makes the monster fonder of the player.
  EXPECT_GT(star.happiness(), fondness);
  const auto play = [&](const BattleAction& action, std::deque<std::pair<int, int>> drawn) {
    // The list is taken by value, so one list of draws can serve several turns. It has to be empty
    // after each of them, not just at the end.
    rolls = std::move(drawn);
    const Lines lines = turn(action);
    EXPECT_THAT(*rolls, testing::IsEmpty()) << testing::PrintToString(lines);
    return lines;
  };
  const std::deque<std::pair<int, int>> sulksInVain{{1, 3}, {0, 100}, {63, 256}};  // its choice, its aim, its failing

  EXPECT_THAT(play(BattleAction::run(), {}), ElementsAre("No! There's no running from a trainer battle!"));
  // The last draw decides whether the foe's move fails by itself: 64 lets it work and the ATTACK
  // falls, while the 63 in sulksInVain makes it fail.
  EXPECT_THAT(play(BattleAction::attack("LAST_VERSE"), {{1, 3}, {0, 100}, {64, 256}}),
              IsSupersetOf({"MIMZEL's ATTACK fell!", "PECKIT's PERISH count is 3!"}));
  // The item is used first, outside the turn; the turn that follows only spends the player's move
  // on it.
  ASSERT_TRUE(ItemsInBattle(fight).useBattleItem("X_ATTACK"));
  EXPECT_THAT(play(BattleAction::usedItem("X_ATTACK"), sulksInVain), Contains("MIMZEL's ATTACK rose!"));
  EXPECT_THAT(play(BattleAction::attack("FLOP"), sulksInVain), Contains("PECKIT's PERISH count is 1!"));
  // The count went from 3 through 2 to 1, so the leader takes PECKIT out before it falls. The
  // single draw of 100 is for that decision, and the new monster doesn't attack this turn.
  EXPECT_THAT(play(BattleAction::switchTo(2), {{79, 100}}),
              ElementsAre("Go! EMBLAMB!", "LEADER KESTROW withdrew PECKIT!", "LEADER KESTROW sent out GUSTREL!"));

  // The flying move is no candidate against fire. Then aim, critical hit and spread of either blow.
  EXPECT_THAT(
      play(BattleAction::attack("GENTLE_TAP"), {{0, 2}, {0, 100}, {0, 15}, {15, 16}, {0, 100}, {1, 15}, {0, 16}}),
      Contains("GUSTREL ate the BERRY!"));
  EXPECT_EQ(fight.enemy().hp(), 11);
  // The leader spends the turn on a potion, so the rolls are only ours: aim, critical hit and
  // spread. The blow still fells GUSTREL, and level 31 leads to choose-forget.
  EXPECT_THAT(play(BattleAction::attack("SURF"), {{0, 100}, {1, 15}, {15, 16}}),
              IsSupersetOf({"LEADER KESTROW used POTION!", "GUSTREL fainted!", "EMBLAMB grew to level 31!",
                            "choose-forget", "LEADER KESTROW sent out PECKIT!"}));
  const MoveEntry lesson = MoveEntry::fresh(data.table("moves"_n), "FLOP");
  // The second move of the second monster, GROWL, makes room for FLOP. The same lesson can't be
  // learned again in another place, so SWAY stays.
  EXPECT_TRUE(Experience(fight).resolveForget(2, 2, lesson, "FLOP"));
  EXPECT_FALSE(Experience(fight).resolveForget(2, 3, lesson, "FLOP"));
  // The change after a foe has fallen costs no turn. From here MIMZEL fights, which is why EMBLAMB
  // gets nothing for the last PECKIT.
  ASSERT_TRUE(Switching(fight).shiftSwitch(1));
  EXPECT_THAT(play(BattleAction::attack("DRESS_UP"), sulksInVain),
              IsSupersetOf({"EMBLAMB learned FLOP!", "MIMZEL TRANSFORMED into PECKIT!"}));

  // The copy is as fast as its model, so a coin decides.
  fight.enemy().hp(1);
  const int starsExperience = star.experience();
  // BUMP comes from the copied moves. After the foe's choice the coin of 2 falls our way, and our
  // blow ends the battle before the foe can draw.
  EXPECT_THAT(play(BattleAction::attack("BUMP"), {{1, 3}, {0, 2}, {0, 100}, {0, 15}, {15, 16}}),
              IsSupersetOf({"LEADER KESTROW was defeated!", "TOVAL got ¥700 for winning!"}));
  EXPECT_EQ(star.experience(), starsExperience);
  // The potion came out of the battle's own supply; the record in the data still has it.
  EXPECT_EQ(TrainerRecord::of(data, "KESTROW", 1).items().length(), 1);

  // The file is written only after this. MIMZEL is still a copy of PECKIT here, and the file must
  // contain neither that species nor any volatile state.
  fight.clearAllVolatiles();
  MemoryStore files;
  SaveState state{&files};
  ASSERT_TRUE(SaveFile(state).save(save));
  EXPECT_THAT(*files.read(SaveFile(state).filename()), Not(AnyOf(HasSubstr("volatile"), HasSubstr("PECKIT"))));
  const Save written = SaveFile(state).load()->save;
  EXPECT_EQ(written.player().money(), wallet + 700);
  EXPECT_EQ(written.party().at(1).moves().idAt(1), "LAST_VERSE");
  EXPECT_EQ(written.party().at(2).moves().idAt(2), "FLOP");
}

// The player's side switches on purpose. The trainer's side does it because its active monster is
// about to perish and the middle draw is in favour. In both cases the second one enters with 1 HP,
// spikes fell it, and the other side must not strike at the empty place.
TEST_F(Duel, NobodyAttacksOneThatSpikesHaveFelled) {
  for (const Camp camp : BOTH_CAMPS) {
    const auto three = [&](int level) {
      const auto one = [&] { return monster("NIBBIN", level, {"BUMP"}); };
      return Table::list({one(), one(), one()});
    };
    TrainerRecord trainer = trainerWith(three(5));
    trainer.set("attributes"_n, Table::list({0, 0, 0, 0, 0, 1, 0}));
    Battle& fight = begin(three(20), {}, trainer);
    fight.fields().spikes(camp) = true;
    fight.party(camp).at(2).hp(1);
    Volatile::of(fight.active(camp)).perish() = 1;
    EXPECT_THAT(turn(camp == Camp::player ? BattleAction::switchTo(2) : BattleAction::attack("BUMP")),
                AllOf(Contains("NIBBIN fainted!"), Not(Contains(HasSubstr("\nused")))));
  }
}

// The two entries hold one PP each. The second use has to go on to the second entry, although the
// move was asked for by name, and only the third turn finds nothing left.
TEST_F(Duel, AMoveThatIsKnownTwiceIsUsedUpBeforeStruggling) {
  Monster own = monster("FERNYX", 9, {"FLOP", "FLOP"});
  for (MoveEntry entry : own.moves()) entry.pp(1);
  begin(Table::list({own}), monster("NIBBIN", 9, {"GROWL"}));
  for (int use = 0; use < 2; use++) EXPECT_THAT(attack("FLOP"), Contains("FERNYX\nused FLOP!"));
  EXPECT_THAT(attack("FLOP"), Contains("FERNYX has no moves left!"));
}

// With the middle draws random lengths are fixed, so the number of turns in a case is the exact
// duration: WRAP lets go in the fifth turn, THRASH ends in the fourth. The hits of FLURRY and the
// strength of MAGNITUDE are middle values as well.
TEST_F(Duel, EffectsSayAndDoWhatTheyShould) {
  struct Case {
    Lines moves;       // one a turn, against a foe that only flops
    std::string line;  // in the last turn
  };
  const Case cases[] = {
      {{"DIG"}, "FERNYX dug a hole!"},
      {{"ALL_OUT", "FLOP"}, "FERNYX must recharge!"},
      {{"THRASH", "FLOP", "FLOP", "FLOP"}, "FERNYX is confused!"},
      {{"BIDE", "FLOP", "FLOP", "FLOP"}, "FERNYX unleashed energy!"},
      {{"LATE_POST", "FLOP", "FLOP", "FLOP"}, "NIBBIN took the FUTURE SIGHT attack!"},
      {{"LAST_VERSE", "FLOP", "FLOP"}, "NIBBIN's PERISH count is 1!"},
      {{"GARDEN_WALL", "FLOP", "FLOP", "FLOP", "FLOP"}, "Your KIRVANE's REFLECT faded!"},
      {{"SANDSTORM", "FLOP", "FLOP", "FLOP", "FLOP"}, "The sandstorm subsided."},
      {{"WRAP", "FLOP", "FLOP", "FLOP", "FLOP"}, "NIBBIN was released from PARCEL!"},
      {{"SCARECROW", "REST", "FLOP", "FLOP", "FLOP"}, "FERNYX woke up!"},
      {{"FLOP", "TONGUE_TIE"}, "NIBBIN's FLOP is DISABLED!"},
      {{"PROTECT", "PROTECT"}, "But it failed!"},
      {{"FLURRY"}, "Hit 4 times!"},
      {{"MAGNITUDE"}, "Magnitude 7!"},
      {{"BURR_SEED"}, "LEECH SEED saps NIBBIN!"},
      {{"TOXIC"}, "NIBBIN is hurt by poison!"},
      {{"FISSURE"}, "It doesn't affect NIBBIN..."},
      {{"WAR_DANCE", "WAR_DANCE", "WAR_DANCE", "WAR_DANCE"}, "FERNYX's ATTACK won't rise anymore!"},
      {{"ROAR"}, "NIBBIN fled in fear!"},
  };
  for (const auto& [moves, line] : cases) {
    Monster own = monster("FERNYX", 10, {"FLOP"});
    begin(Table::list({own}), monster("NIBBIN", 90, {"FLOP"}));
    // Ours goes first in spite of the 80 levels between them. The stat is set after the battle has
    // begun, directly on the stats it uses.
    own.stats().set("speed"_n, 900);
    // ROAR gets the foe's own level of 90, while FISSURE needs the gap in levels to have no
    // effect.
    if (moves[0] == "ROAR") own.level(90);
    Lines last;
    for (const std::string& move : moves) last = attack(move);
    EXPECT_THAT(last, Contains(line)) << moves[0];
  }
}

// Five moves that tie their user down for more than a turn meet three ways of losing the turn.
// Before the loss the move is forced; after it nothing may be, or the player would be stuck with a
// move that can't go on. One who was out of reach must also be back in sight.
TEST_F(Duel, WhoeverLosesATurnMayChooseAgain) {
  const std::pair<const char*, void (*)(Monster)> lost[] = {
      {"asleep",
       [](Monster monster) {
         monster.status(Status::SLEEP);
         monster.sleepTurns(3);
       }},
      {"frozen", [](Monster monster) { monster.status(Status::FREEZE); }},
      {"disabled", [](Monster monster) {
         Volatile::of(monster).disabled() = monster.moves().idAt(1);
         Volatile::of(monster).disabledTurns() = 3;
       }}};
  for (const std::string move : {"ROLLOUT", "THRASH", "SKY_ATTACK", "DIG", "BIDE"}) {
    for (const auto& [how, loseTurn] : lost) {
      const Monster own = monster("EMBLAMB", 30, {move, "FLOP"});
      begin(Table::list({own}), monster("NIBBIN", 90, {"FLOP"}));
      attack(move);
      ASSERT_EQ(MoveLocks::forcedMove(own), move);
      loseTurn(own);
      EXPECT_THAT(attack(move), Not(Contains(HasSubstr("EMBLAMB\nused")))) << move << " " << how;
      EXPECT_EQ(MoveLocks::forcedMove(own), "") << move << " " << how;
      EXPECT_FALSE(Volatile::peek(own).vanished());
    }
  }
}

// Both moves grow stronger from turn to turn, but WHITTLE leaves the choice free and ROLLOUT
// doesn't. A flinch breaks the chain of the locking one only, so the record of the ramp stays for
// WHITTLE.
TEST_F(Duel, OnlyAMoveThatLocksItsUserLosesItsPowerWithATurn) {
  for (const auto& [move, left] : {std::pair{"WHITTLE", true}, {"ROLLOUT", false}}) {
    const Monster own = monster("EMBLAMB", 30, {move});
    begin(Table::list({own}), monster("NIBBIN", 90, {"FLOP"}));
    attack(move);
    Volatile::of(own).flinched() = true;
    attack(move);
    EXPECT_EQ(Volatile::of(own).rampMove().present(), left) << move;
  }
}

TEST_F(Duel, WhatFindsNoPlaceIsSpokenOf) {
  const struct {
    const char* move;
    void (*prepare)(Battle&);
    const char* line;
  } cases[] = {
      {"THUNDER", [](Battle& fight) { fight.enemy().status(Status::PARALYZE); }, "But it failed!"},
      {"CONFUSING_HUM", [](Battle& fight) { Volatile::of(fight.enemy()).confuseCount() = 3; },
       "NIBBIN's already confused!"},
      {"FISSURE",
       [](Battle& fight) {
         Volatile::of(fight.enemy()).substitute() = 1;
         Volatile::of(fight.enemy()).lockOn() = true;
       },
       "It's a one-hit KO!"},
      {"BUBBLEBEAM", [](Battle& fight) { fight.enemy().hp(1); }, "NIBBIN's SPEED fell!"},
  };
  for (const auto& [move, prepare, line] : cases) {
    // At 100 percent the side effect is certain, so its absence can't be put down to the draw. The
    // move's record stays changed for the rest of the test.
    data.table("moves"_n).table(Value(move)).set("effectChance"_n, 100);
    Battle& fight = begin(Table::list({monster("FERNYX", 90, {move})}), monster("NIBBIN", 90, {"FLOP"}));
    prepare(fight);
    EXPECT_THAT(attack(move), Contains(line)) << move;
  }
}

// The user of LAST_HURRAH falls by its own move, but the foe's fall is dealt with first and ends
// the battle. So our own faint isn't told, and it costs no happiness.
TEST_F(Duel, WhenTheLastTwoFallTogetherTheBattleIsWon) {
  const Monster own = monster("EMBLAMB", 40, {"LAST_HURRAH"});
  const int happiness = own.happiness();
  begin(Table::list({own}), {}, trainerWith(Table::list({monster("PEBBREL", 5, {"FLOP"})})));
  EXPECT_THAT(attack("LAST_HURRAH"),
              testing::AllOf(testing::IsSupersetOf({"PEBBREL fainted!", "TRAINER was defeated!"}),
                             Not(Contains("EMBLAMB fainted!"))));
  EXPECT_EQ(battle().fields().outcome().value(), battleOutcome::WIN);
  EXPECT_EQ(own.happiness(), happiness);
}

TEST_F(Duel, BothFaintsAtTheEndOfATurnAreSeenTo) {
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {"FLOP"}), monster("EMBLAMB", 9, {"FLOP"})}), {},
                        trainerWith(Table::list({monster("NIBBIN", 9, {"FLOP"}), monster("PECKIT", 9, {"FLOP"})})));
  // A count of 1 runs out at the end of this turn, on both sides at once. The foe's replacement
  // comes at once, while ours waits for the player.
  for (const Camp camp : BOTH_CAMPS) Volatile::of(fight.active(camp)).perish() = 1;
  EXPECT_THAT(attack("FLOP"), IsSupersetOf({"Foe sent out PECKIT!", "FERNYX fainted!", "choose-switch"}));

  fight.fields().spikes(Camp::player) = true;
  fight.party().at(2).hp(1);
  // The replacement has 1 HP and spikes lie on its side, so entering fells it. The loss is settled
  // by resolveFaints, which therefore has to follow each such switch.
  ASSERT_TRUE(Switching(fight).switchTo(2));
  EXPECT_TRUE(Faints(fight).resolveFaints());
  EXPECT_EQ(fight.fields().outcome().value(), battleOutcome::LOSE);
}

// Two equal monsters earn the same experience, one of them while it is a copy of the foe. During
// the battle the copy keeps the model's species and stats, even when its stats are refreshed. Once
// the volatile state is cleared it must be the same as the twin, which never changed.
TEST_F(Duel, ACopyIsPaidAsItselfAndFightsOn) {
  Monster copier = monster("MIMZEL", 5, {"DRESS_UP"}), twin = monster("MIMZEL", 5, {"DRESS_UP"});
  const Monster model = monster("FERNYX", 40, {"FLOP"});
  Battle& fight = begin(Table::list({copier}), model);
  attack("DRESS_UP");
  Mon::refreshStats(copier, data);
  Experience(fight).awardExperience(model);
  EXPECT_EQ(std::pair(copier.species(), copier.stats().attack()), std::pair(model.species(), model.stats().attack()));
  fight.clearAllVolatiles();

  Experience(begin(Table::list({twin}), model)).awardExperience(model);
  EXPECT_GT(twin.level(), 5);
  EXPECT_EQ(spelled(copier.stats()), spelled(twin.stats()));
  EXPECT_EQ(std::tuple(copier.species(), copier.name(), copier.level()),
            std::tuple(twin.species(), twin.name(), twin.level()));
}

TEST_F(Duel, TheBatonHandsOnTheSameRecordAndTheStages) {
  Battle& fight = begin(Table::list({monster("FERNYX", 9, {"FLOP"}), monster("EMBLAMB", 9, {"FLOP"})}),
                        monster("NIBBIN", 2, {"FLOP"}));
  attack("WAR_DANCE");
  // This is a handle and not a snapshot. The identity below shows that the receiver got this very
  // record, with the last move taken out of it and the two stages of ATTACK still counted.
  const Volatile carried = Volatile::of(fight.player());
  attack("RELAY");
  EXPECT_TRUE(Volatile::peek(fight.party().at(2)).is(carried));
  EXPECT_FALSE(carried.lastMove().present());
  EXPECT_EQ(fight.stagesOf(fight.player()).of(battleStats::ATTACK), 2);
  ASSERT_TRUE(Switching(fight).switchTo(1));
  // The first monster comes in for the second time but is counted once.
  EXPECT_EQ(fight.fields().participants().length(), 2);
}

// The id 8 differs from the player's 7, so the monster counts as borrowed. Without badges it obeys
// up to level 10. Draws must lie below 31 + 10 = 41, so 41 is drawn again; 10 isn't below 10, so
// it disobeys, and the second 10 keeps it from using another move. 20 is below 31 - 10 = 21, which
// makes it nap. With the badge no draw is spent on obedience.
TEST_F(Duel, AnotherTrainersMonsterObeysByTheBadges) {
  Monster borrowed = monster("FERNYX", 31, {"FLOP"});
  borrowed.otId(8);
  begin(Table::list({borrowed}), monster("NIBBIN", 2, {"FLOP"}));
  rolls = {{{0, 1}, {41, 256}, {10, 256}, {10, 256}, {20, 256}, {2, 7}, {0, 256}}};
  EXPECT_THAT(attack("FLOP"), Contains("FERNYX began to nap!"));
  borrowed.cure();
  save.player().badges().set(4, true);
  rolls = {{{0, 1}, {0, 256}}};
  EXPECT_THAT(attack("FLOP"), Contains(HasSubstr("FERNYX\nused")));
}

// Scores start at 20, and each set bit adds one layer's opinion. SURF has no PP and gets no score.
// Equal lowest scores are settled by a draw: of three the middle one is the second, and of the two
// at 20 beside the 25 it is the later, SPLATTER.
TEST_F(Duel, TheLayersScoreAndTheLowestWins) {
  const std::tuple<int, std::string, std::vector<double>> cases[] = {
      {0x0400, "SPORE_PUFF", {20, 20, 20}},
      {0x0001, "SPLATTER", {20, 25, 20}},
      {0x0004 | 0x0008, "SPLATTER", {20, 21, 19}},
      {0x0040 | 0x0200, "SPLATTER", {21, 20, 14}},
  };
  for (const auto& [flags, move, scores] : cases) {
    const AiChoiceContext context(literal(R"({attacker = {level = 20, stats = {specialAttack = 50}},
      moves = {{id = 'EMBER_PUFF', pp = 1}, {id = 'SPORE_PUFF', pp = 1}, {id = 'SPLATTER', pp = 1}, {id = 'SURF', pp = 0}},
      defender = {hp = 10, status = 'burn', types = {'FIRE'}, stats = {specialDefense = 50}},
      random = function(count) return math.floor(count / 2) end})"));
    context.flags() = flags;
    context.typeChart().put(data.get("type_chart"_n));
    context.moveDef().put(Function([&](const Values& id) { return Values{data.table("moves"_n).get(id[0])}; }));
    const Ai::Choice choice = Ai::choose(context);
    EXPECT_EQ(std::pair(choice.move, choice.scores), std::pair(move, scores)) << flags;
  }
}

// The four bodies throw, return a number that is none, return a table, or call back into the
// battle. Each is put in as a move effect, a status and a layer at once. FLOP does no harm by
// itself, so the win within twelve turns has to come from the poison.
TEST_F(Duel, WhatAModsRecordsGetWrongDoesNotStopTheBattle) {
  for (const std::string body : {"error('no')", "return 0/0", "return {}", "a:useMove(b, c, 'FLOP')"}) {
    const Table records = literal("{f = function(a, b, c) " + body + " end}");
    const Value broken = records.get("f"_n);
    data.set("gen2MoveEffects"_n, Table::make({{"EFFECT_SPLASH"_n, Table::make({{"run"_n, broken}})}}));
    data.set("gen2Statuses"_n, Table::make({{"poison"_n, Table::make({{"residual"_n, broken}})}}));
    data.set("gen2AiClasses"_n, Table::make({{"WHIM"_n, Table::make({{"score"_n, broken}})}}));
    Monster foe = monster("NIBBIN", 9, {"FLOP"});
    foe.status(Status::POISON);
    TrainerRecord trainer = trainerWith(Table::list({foe}));
    trainer.set("attributes"_n, Table::list({0, 0, 0, 1, 0}));
    Battle& fight = begin(Table::list({monster("FERNYX", 9, {"FLOP"})}), {}, trainer);
    for (int turns = 0; turns < 12; turns++) attack("FLOP");
    EXPECT_EQ(fight.fields().outcome().value(), battleOutcome::WIN) << body;
  }
}

}  // namespace kirvane::gen2
