/*
 * Plays whole battles between random parties and checks after each turn that the rules still hold.
 * A seed fixes the parties, the foe's layers, the player's actions and the dice, since they all
 * draw from one generator. So a failure can be repeated from the seed in its trace, and a change
 * in the number or order of draws changes all that follows. Each battle has to end by itself
 * within its limit of turns.
 */
#include <random>
#include <set>

#include "Duel.h"
#include "base/Tables.h"
#include "battle/gen2/Catching.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/ItemsInBattle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"

namespace kirvane::gen2 {

// Parties of any species with any moves and held items, under any layers. Nothing is called by its id. The parameter is
// a range of seeds.
class ManyDuels : public Duel, public testing::WithParamInterface<std::pair<int, int>> {
 protected:
  // Replaces each text name by a number and remembers the id. A line that still contains an id
  // must then have printed it in place of the name. The lists of ids below are filled before this
  // body runs and don't depend on the names.
  ManyDuels() {
    for (const Name& kind : {"moves"_n, "items"_n, "kirvane"_n})
      for (const auto& [id, record] : sortedEntries(data.table(kind)))
        if (Table(record).get("name"_n).kind() == Kind::text) {
          ids.insert(id.text());
          Table(record).set("name"_n, "name " + std::to_string(ids.size()));
        }
    for (const char* word : {"BIND", "CURSE", "ENCORE"}) ids.erase(word);  // of our own lines
  }
  bool namesAnId(const std::string& text) const {
    std::string word;
    // The added space ends the last word, so an id at the very end of the text is found as well.
    for (const char letter : text + " ") {
      if (std::isalnum(static_cast<unsigned char>(letter)) || letter == '_')
        word += letter;
      else if (ids.contains(std::exchange(word, "")))
        return true;
    }
    return false;
  }
  Lines idsWith(const Name& table, const Name& field) const {
    Lines ids;
    for (const auto& [id, record] : sortedEntries(data.table(table)))
      if (Table(record).get(field).truthy()) ids.push_back(id.text());
    return ids;
  }
  Lines ballIds() const {
    Lines ids;
    for (const auto& [id, ball] : Catching::builtIn().inOrder()) {
      EXPECT_EQ(data.table("items"_n).table(Value(id)).get("pocket"_n).text(), "BALL") << id;
      ids.push_back(id);
    }
    return ids;
  }
  // Keeps the last draw, which throwBall compares with the chance. The count must not be zero.
  int below(int count) { return lastDrawn = luck() % count; }
  std::string any(const Lines& ids) { return ids[below(ids.size())]; }

  Table anyParty() {
    Table party = Table::make();
    for (int left = 1 + below(3); left > 0; left--) {
      Monster member = monster(any(species), 5 + below(30), {any(moves), any(moves), any(moves), any(moves)});
      // With 0 to 4 PP a move, running out and struggling come up often, and a monster may start
      // with nothing left.
      for (MoveEntry entry : member.moves()) entry.pp(below(5));
      member.item(any(items));
      party.append(member);
    }
    return party;
  }

  void check(Battle& fight, const BattleEvents& events, std::array<int, 2>& hp) {
    for (const BattleEvent& event : events) {
      // Index 0 is the player and 1 the enemy. The HP is followed from the events alone, as a
      // screen would see it, so a move told after its user's shown HP reached zero is caught even
      // if the battle's own state is right.
      int& shown = hp[event.side() == Camp::enemy];
      if (isAmong(event.kind(), {BattleEvent::DAMAGE, BattleEvent::HEAL, BattleEvent::SEND})) shown = event.hp();
      EXPECT_TRUE(event.kind() != BattleEvent::MOVE || shown > 0) << event.text();
      EXPECT_FALSE(event.text().ends_with("has no move to use!"));
      EXPECT_FALSE(namesAnId(event.text())) << event.text();
    }
    for (const Camp camp : BOTH_CAMPS) {
      for (const Monster& member : fight.party(camp)) {
        EXPECT_TRUE(member.hp() >= 0 && member.hp() <= member.maxHp());
        for (const MoveEntry& entry : member.moves()) EXPECT_GE(entry.pp(), 0);
      }
      for (const auto& stage : fight.fields().stages(camp).entries()) EXPECT_LE(std::abs(stage.second.integer()), 6);
    }
  }

  // The chance is asked for before the attempt and must agree with it. A draw of 63 is 24.6
  // percent and catches at a chance of 25; 64 is exactly 25 and doesn't. This works only as long
  // as the roll for the catch is the last thing the attempt draws.
  void throwBall(Battle& fight) {
    const Monster wild = fight.enemy();
    const CatchOptions options(fight.rollingPayload({{"ball"_n, any(balls)},
                                                     {"catchRate"_n, fight.speciesDef(wild).get("catchRate"_n)},
                                                     {"hp"_n, wild.hp()},
                                                     {"maxHp"_n, wild.maxHp()},
                                                     {"status"_n, orAbsent(wild.status())},
                                                     {"level"_n, wild.level()},
                                                     {"playerLevel"_n, fight.player().level()},
                                                     {"mon"_n, wild}}));
    const double chance = Catching::chance(options).value();
    const bool caught = Catching::attempt(options).caught;
    EXPECT_EQ(caught, chance == 100 || lastDrawn * 100.0 / 256 < chance) << options.ball();
    if (caught) fight.endBattle(battleOutcome::CAUGHT);
    throws[caught]++;
  }

  // Mostly a move. What is no move stops after a while, so that the PP run out.
  BattleAction anyAction(Battle& fight) {
    const bool free = fight.fields().turn().value() < 30 && MoveLocks::lockedInMove(fight.player()).empty();
    const std::vector<int> bench = fight.bench(Camp::player);
    // A locked or late turn gets -1, which matches none of the branches and leaves an attack.
    // Otherwise 0 to 2 stand for switching, running and an item, and 12 to 15 for a ball against a
    // wild monster.
    const int whim = free ? below(16) : -1;
    if (whim == 0 && !bench.empty() && !Switching(fight).switchLocked()) return BattleAction::switchTo(bench.back());
    if (whim == 1 && below(4) == 0) return BattleAction::run();
    if (whim == 2 && ItemsInBattle(fight).useBattleItem("DIRE_HIT")) return BattleAction::usedItem("DIRE_HIT");
    if (whim >= 12 && fight.wild()) return throwBall(fight), BattleAction::usedItem("VOSK_BALL");
    const MoveList usable = MoveLocks::usableMoves(fight.player());
    // Positions start at 1. With no usable move the first one is still asked for, so that the turn
    // goes on to struggling.
    return BattleAction::attack(usable.at(1 + below(std::max(usable.length(), 1))).id());
  }

  Lines play(int seed) {
    // The seed has to be set before the parties are built, because they are drawn from the same
    // generator.
    luck.seed(seed);
    BattleOptions options{
        .data = data, .party = Party(anyParty()), .dice = Dice([this](int count) { return below(count); })};
    options.trainer = trainerWith(anyParty());
    options.trainer.set("attributes"_n, Table::list({0, 0, 0, below(256), below(4), below(8), 0}));
    options.trainer.set("items"_n, Table::list({"POTION", "X_SPEED"}));
    // Every fourth seed makes the battle a wild one, with the first of the foe's party.
    if (seed % 4 == 0) options.wild = options.trainer.party().at(1);
    held = Held<Battle>::make(options).face();
    Battle& fight = battle();
    const std::string first = fight.player().species();
    std::array hp{fight.player().hp(), fight.enemy().hp()};
    Lines all;
    for (int turns = 0; !fight.over() && turns < 400; turns++) {
      const BattleEvents events = Turn(fight).takeTurn(anyAction(fight));
      check(fight, events, hp);
      std::ranges::copy(told(events), std::back_inserter(all));
      // A loop and not a single check, since the replacement may be felled as it enters and need a
      // replacement too.
      while (!fight.over() && fight.player().isFainted()) {
        EXPECT_TRUE(fight.fields().pendingSwitch());
        Switching(fight).switchTo(fight.bench(Camp::player).at(0));
        Faints(fight).resolveFaints();
      }
    }
    EXPECT_TRUE(fight.over()) << testing::PrintToString(Lines(all.end() - std::min<int>(all.size(), 24), all.end()));
    // Clearing takes back what a battle only lends, such as a copied species. The first place must
    // then hold the same species as at the start, whoever was sent out last.
    fight.clearAllVolatiles();
    EXPECT_EQ(fight.party().at(1).species(), first);
    return all;
  }

  std::mt19937 luck;
  std::set<std::string> ids;
  // These start from the data as the base class built it, which is ready before any member here.
  Lines species = idsWith("kirvane"_n, "baseStats"_n), moves = idsWith("moves"_n, "effect"_n),
        items = idsWith("items"_n, "heldParameter"_n), balls = ballIds();
  int lastDrawn = 0;
  std::array<int, 2> throws{};  // that have failed, and that have caught
};

TEST_P(ManyDuels, AllEndWithinTheRulesAndTheSameSeedTellsTheSame) {
  const LogWatch log;
  for (int seed = GetParam().first; seed < GetParam().second && !HasFailure(); seed++) {
    SCOPED_TRACE(seed);
    const Lines events = play(seed);
    // Seeds that divide by 20 are played a second time, and both runs must tell the same lines.
    // For the others the remainder alone makes this true.
    EXPECT_TRUE(seed % 20 || play(seed) == events);
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
  // Over the whole range some ball must have failed and some must have caught. A narrow range of
  // seeds could miss one of the two.
  EXPECT_THAT(throws, testing::Each(testing::Gt(0)));
}

// The upper end isn't included, so this plays the seeds 0 to 199 and repeats ten of them.
INSTANTIATE_TEST_SUITE_P(Short, ManyDuels, testing::Values(std::pair(0, 200)));
INSTANTIATE_TEST_SUITE_P(Long, ManyDuels,
                         testing::Values(std::pair(1000, 2000), std::pair(2000, 3000), std::pair(3000, 4000),
                                         std::pair(4000, 5000)));

}  // namespace kirvane::gen2
