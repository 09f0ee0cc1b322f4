/*
 * Plays many seeded battles between random parties under each ruleset and checks that values stay
 * in range, that the same seed gives the same course, and that no battle stays in memory. One
 * battle is built, then settled until the player must choose, checked and given a random choice,
 * over and over. Tallies of moves, outcomes and catch chances build up over all battles and are
 * judged at the end. Parties and choices draw from their own generator, apart from the game's
 * luck, and both are set from the seed.
 */
#include <cmath>

#include "base/Random.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/BattleRules.h"
#include "battle/flow/Mimic.h"
#include "battle/queue/QueueRunner.h"
#include "core/Data.h"
#include "kirvane/Kirvane.h"
#include "support/BattleTest.h"
#include "support/Logged.h"

namespace kirvane {
namespace {

constexpr int BATTLES = 1000;   // under each ruleset
constexpr int MOST_TURNS = 12;  // two frozen monsters never finish
// Counted afresh for each turn, to tell a battle that is stuck from one that is long.
constexpr int MOST_STEPS_A_TURN = 5000;

// Battles between random parties, with a player who chooses at random. All that only shows something is taken out of
// the queue unplayed; every other row and every screen runs as it does in the game.
class RandomBattles : public BattleTest, public testing::WithParamInterface<const char*> {
 protected:
  RandomBattles() {
    game.options().set("ruleset"_n, GetParam());
    // Listens for the whole life of the fixture, so the set gathers moves over all its battles.
    game.events->on("battle.move_used", Function([this](const Values& given) {
                      usedMoves.insert(Table(given[0]).table("move"_n).get("id"_n).text());
                      return Values{};
                    }));
    // Weak keys: being listed here does not keep a battle alive, so whatever remains after
    // collection is held elsewhere.
    living.meta(Table::make({{"__mode"_n, "k"}}));
  }

  // Gives all that was said, and how both parties stood in the end.
  std::string playBattle(int seed) {
    // Both generators are set from the seed before anything is built. The complement gives the
    // choices a different stream from the game's luck.
    gameRandom() = Random(seed);
    whim_ = Random(~seed);
    told_.clear();
    build();
    game.stack().push(battleFace);
    for (int turn = 0; settle() && turn < MOST_TURNS && !HasFailure(); turn++) {
      checkRanges();
      choose();
    }
    checkRanges();
    // Takes the battle off the stack even if it was left undecided, so the next one starts without
    // its screens.
    game.stack().clear();
    for (const Monster& mon : save().party()) {
      for (const MoveSlot& slot : mon.moves()) EXPECT_FALSE(slot.mimic()) << "a copy of " << slot.id() << " was kept";
      told_ += " " + std::to_string(mon.hp());
    }
    outcomes[battle->course().result().value_or("undecided")]++;
    // The generator's state is part of the result, so two runs that look alike but drew a
    // different number of rolls still differ.
    return told_ + gameRandom().state();
  }

  const std::vector<std::string> moves = idsOf(Data(game.data()).moves());
  std::set<std::string> usedMoves;
  std::map<std::string, int> outcomes;
  // Each throw adds its chance p to the first and p * (1 - p) to the second: p = 0.25 adds 0.25
  // and 0.1875.
  double expectedCatches = 0, catchVariance = 0;
  Table living = Table::make();  // the battles that the collector could not take

 private:
  static std::vector<std::string> idsOf(const Table& records) {
    std::vector<std::string> ids;
    for (const auto& [id, record] : records.entries()) ids.push_back(id.text());
    // Sorted because picks are made by index, and a seed must pick the same id whatever order the
    // table gives.
    std::ranges::sort(ids);
    return ids;
  }

  // The list must not be empty, since the index is drawn below its size.
  const std::string& any(const std::vector<std::string>& ids) { return ids[whim_.below(ids.size())]; }

  // Some are worn out already, so that short battles see faints and the last resort too.
  void scramble(Monster mon) {
    teach(mon, {any(moves), any(moves), any(moves), any(moves)});
    // At least 1 HP, so nobody enters the battle fainted.
    mon.hp(whim_.between(1, mon.maxHp()));
    // One monster in eight has 0 or 1 PP in each slot.
    if (whim_.below(8) == 0)
      for (MoveSlot slot : mon.moves()) slot.pp(whim_.below(2));
  }

  void build() {
    // Party, boxes, items and the VOSKDEX are reset for each battle, because catches left from an
    // earlier one would make a repeated seed take another course.
    game.lua("game.save.party, game.save.boxes, game.save.inventory = {}, nil, {BOULDERBADGE = 1, SOULBADGE = 1}");
    game.lua("game.save.voskdex = {seen = {}, owned = {}}");
    const int level = whim_.between(20, 100);
    for (int left = whim_.between(1, 2); left > 0; left--) scramble(give(any(species_), level));
    // Two battles in three are wild. The rest are against a trainer.
    if (whim_.below(3) > 0) {
      scramble(wild(any(species_), level - whim_.below(15)).enemy().mon());
    } else {
      const std::string& oppClass = any(classes_);
      Table members = Table::make();
      for (int left = whim_.between(1, 3); left > 0; left--)
        members.append(Table::make({{"species"_n, any(species_)}, {"level"_n, level - whim_.below(15)}}));
      // The random party replaces the first one of that class in the game's data, where the
      // trainer battle then finds it.
      Data(game.data()).trainers().table(Value(oppClass)).table("parties"_n).set(1, members);
      for (const Monster& mon : trainer(oppClass).lineup().enemyParty()) scramble(mon);
    }
    living.set(battleFace, true);
  }

  void choose() {
    // Drawn whether or not a switch follows, so each choice starts with the same two draws.
    const Monster other = save().party().at(whim_.between(1, save().party().length()));
    // Of twenty wishes, 0 switches, 1 runs and 2 to 4 throw a ball. A switch to a fainted or
    // active monster, or a ball wish in a trainer battle, falls through to fighting.
    const int wish = whim_.below(20);
    if (wish == 0 && !other.isFainted() && !other.is(player().mon())) return battle->resolveSwitch(other);
    if (wish == 1) return battle->tryRun();
    if (wish < 5 && battle->course().isWild()) return throwBall(any(balls_));
    ASSERT_TRUE(battle->menus().chooseMenu("fight"));
    // 'fight' does not always lead to the move list; then there is no move left to choose.
    if (battle->course().phase() != BattlePhase::MOVE_SELECT) return;
    ASSERT_TRUE(battle->menus().chooseMove(whim_.between(1, player().curMoves().length())));
  }

  void throwBall(const std::string& ball) {
    // Read before the throw, while the enemy's state is the one the throw will meet. The rule
    // gives percent, so it is divided by 100.
    const double chance = *battle->rules().catchChance(ball) / 100;
    expectedCatches += chance;
    catchVariance += chance * (1 - chance);
    battle->course().playQueue();
    battle->throwBall(ball);
  }

  // Until the player must choose; false when the battle is over instead, or locked moves have used up its turns.
  bool settle() {
    for (int steps = 0, turn = -1; steps < MOST_STEPS_A_TURN; steps++) {
      // exchange stores the new turn count and hands back the old one. When they differ a new turn
      // has begun and the step count starts over.
      if (std::exchange(turn, battle->tally().turnCount()) != battle->tally().turnCount()) steps = 0;
      if (turn > MOST_TURNS || !isListed(game.stack().states(), battleFace)) return false;
      const std::string phase = battle->course().phase();
      // A screen above the battle is dealt with first. The menu counts as the player's turn only
      // if the active monster stands and no locked action decides for it; otherwise the battle is
      // moved on.
      if (!top().is(battleFace))
        getPastScreen();
      else if (phase == BattlePhase::MIMIC_SELECT)
        EXPECT_TRUE(battle->mimic().chooseMimic(1));
      else if (phase == BattlePhase::MENU && !player().mon().isFainted() &&
               BattleMenus::menuLockedAction(player()).absent())
        return true;
      else
        stepBattle();
    }
    ADD_FAILURE() << "a turn never ended, with " << topId() << " on top, after: " << told_;
    return false;
  }

  void stepBattle() {
    QueueState state = battle->queueState();
    // Takes rows from the front up to the first one that does more than show. Their text is kept,
    // because it is part of what a repeated battle must match.
    for (QueueRow row; !(row = state.rows().at(1)).absent() && onlyShows(row); state.rows().remove(1))
      if (row.type() == QueueRow::Type::text) told_ += row.text() + " | ";
    // Waiting and the opening slide are cleared, so no steps are spent on them.
    state.waitFrames({});
    battle->scenery().introSlide({});
    // A text still showing needs a press. Otherwise the queue is run directly while messages are
    // due, and in other phases the battle is updated with no time passing.
    if (!state.current().absent())
      game.press(Button::a);
    else if (state.rows().length() > 0 && battle->course().phase() == BattlePhase::MESSAGES)
      battle->runner().updateQueue();
    else
      battle->update(0);
  }

  // Rows that call a function, open a screen or offer a choice can change the course of the
  // battle, so they must not be dropped.
  static bool onlyShows(const QueueRow& row) {
    using enum QueueRow::Type;
    const QueueRow::Type type = row.type();
    return type != function && type != screen && type != mimicChoice && row.choice().absent();
  }

  void getPastScreen() {
    // A random entry, because pressing A on the same one again might not get past the menu if that
    // monster cannot be sent.
    if (topId() == "PartyMenu") top().set("index"_n, whim_.between(1, save().party().length()));
    game.press(whim_.below(3) == 0 ? Button::b : Button::a);
    game.step();
  }

  // A value that is no number becomes NaN, which differs from everything, so nil and text fail the
  // first comparison. 2.5 fails it too, as its integer form is different.
  static void expectWithin(const Value& value, int lowest, int highest, const char* what) {
    if (value.number(NAN) != value.integer() || value.integer() < lowest || value.integer() > highest)
      ADD_FAILURE() << what << " is " << value.shown();
  }

  void checkRanges() {
    for (const Battler& battler : battle->lineup().both()) {
      expectWithin(battler.mon().get("hp"_n), 0, battler.mon().maxHp(), "HP");
      for (const MoveSlot& slot : battler.curMoves()) expectWithin(slot.get("pp"_n), 0, 40, "PP");
      for (const auto& [stat, stage] : battler.stages().entries()) expectWithin(stage, -6, 6, "a stage");
    }
  }

  const std::vector<std::string> species_ = idsOf(Data(game.data()).species());
  const std::vector<std::string> classes_ = idsOf(Data(game.data()).trainers());
  const std::vector<std::string> balls_{"VOSK_BALL", "GREAT_BALL", "ULTRA_BALL"};
  Random whim_{0};  // the player's, and whoever makes up the parties
  std::string told_;
};

TEST_P(RandomBattles, KeepToTheRulesAndRepeatFromTheSameLuck) {
  const LogWatch log;
  // --gtest_random_seed=N plays other battles.
  const int first = (2 * GTEST_FLAG_GET(random_seed) + (GetParam() == std::string(Ruleset::MODERN))) * BATTLES;
  for (int seed = first; seed < first + BATTLES && !HasFailure(); seed++) {
    SCOPED_TRACE(seed);
    const std::string course = playBattle(seed);
    // One seed in 25 is played a second time. These repeats enter the outcomes and the expected
    // catches alike, so the comparison below still holds.
    if (seed % 25 == 0) {
      EXPECT_EQ(playBattle(seed), course);
    }
  }
  // A failure ends the loop early, and totals from a partial run would only add misleading
  // failures.
  if (HasFailure()) return;
  EXPECT_THAT(log.lines(), testing::IsEmpty());
  // Both sides are sorted, the set by its nature, so they can be compared in order. Every move in
  // the data must have been used at least once.
  EXPECT_THAT(usedMoves, testing::ElementsAreArray(moves));
  for (const char* outcome : {BattleResult::WIN, BattleResult::LOSE, BattleResult::RUN, BattleResult::CAUGHT})
    EXPECT_GT(outcomes[outcome], BATTLES / 50) << outcome;
  // Allows four standard deviations, the root of the summed variance: with a variance of 64 the
  // count may be off by 32.
  EXPECT_NEAR(outcomes[BattleResult::CAUGHT], expectedCatches, 4 * std::sqrt(catchVariance));

  // Clears the fixture's and the script's reference in one go; either one alone would keep the
  // last battle from being collected.
  game.globals.set("battle"_n, battleFace = {});
  collectAllGarbage();
  EXPECT_EQ(living.entries().size(), 0) << "battles have outlived their screens";
}

INSTANTIATE_TEST_SUITE_P(Under, RandomBattles, testing::Values(Ruleset::FAITHFUL, Ruleset::MODERN),
                         [](const auto& ruleset) { return std::string(ruleset.param); });

}  // namespace
}  // namespace kirvane
