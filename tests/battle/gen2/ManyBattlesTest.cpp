#include <random>

#include "Duel.h"
#include "base/SortedEntries.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "battle/gen2/turn/Switching.h"

namespace kirvane::gen2 {

// Parties of any species with any moves and held items, under any layers.
class ManyDuels : public Duel {
 protected:
  Lines idsWith(const Name& table, const Name& field) const {
    Lines ids;
    for (const auto& [id, record] : sortedEntries(data.table(table)))
      if (Table(record).get(field).truthy()) ids.push_back(id.text());
    return ids;
  }
  int below(int count) { return luck() % count; }
  std::string any(const Lines& ids) { return ids[below(ids.size())]; }

  Table anyParty() {
    Table party = Table::make();
    for (int left = 1 + below(3); left > 0; left--) {
      Monster member = monster(any(species), 5 + below(30), {any(moves), any(moves), any(moves), any(moves)});
      for (MoveEntry entry : member.moves()) entry.pp(below(5));
      member.item(any(items));
      party.append(member);
    }
    return party;
  }

  void check(Battle& fight, const BattleEvents& events, std::array<int, 2>& hp) {
    for (const BattleEvent& event : events) {
      int& shown = hp[event.side() == Camp::enemy];
      if (isAmong(event.kind(), {BattleEvent::DAMAGE, BattleEvent::HEAL, BattleEvent::SEND})) shown = event.hp();
      EXPECT_TRUE(event.kind() != BattleEvent::MOVE || shown > 0) << event.text();
    }
    for (const Camp camp : BOTH_CAMPS) {
      for (const Monster& member : fight.party(camp)) {
        EXPECT_TRUE(member.hp() >= 0 && member.hp() <= member.maxHp());
        for (const MoveEntry& entry : member.moves()) EXPECT_GE(entry.pp(), 0);
      }
      for (const auto& stage : fight.fields().stages(camp).entries()) EXPECT_LE(std::abs(stage.second.integer()), 6);
    }
  }

  Lines play(int seed) {
    luck.seed(seed);
    BattleOptions options{
        .data = data, .party = Party(anyParty()), .dice = Dice([this](int count) { return below(count); })};
    options.trainer = trainerWith(anyParty());
    options.trainer.set("attributes"_n, Table::list({0, 0, 0, below(256), below(4), below(8), 0}));
    options.trainer.set("items"_n, Table::list({"POTION", "X_SPEED"}));
    if (seed % 4 == 0) options.wild = options.trainer.party().at(1);
    held = Battle::make(options).face();
    Battle& fight = battle();
    const std::string first = fight.player().species();
    std::array hp{fight.player().hp(), fight.enemy().hp()};
    Lines all;
    for (int turns = 0; !fight.over() && turns < 400; turns++) {
      const MoveList usable = MoveLocks::usableMoves(fight.player());
      const BattleEvents events =
          Turn(fight).takeTurn(BattleAction::attack(usable.at(1 + below(std::max(usable.length(), 1))).id()));
      check(fight, events, hp);
      std::ranges::copy(told(events), std::back_inserter(all));
      while (!fight.over() && fight.player().isFainted()) {
        EXPECT_TRUE(fight.fields().pendingSwitch());
        Switching(fight).switchTo(fight.bench(Camp::player).at(0));
        Faints(fight).resolveFaints();
      }
    }
    EXPECT_TRUE(fight.over());
    fight.clearAllVolatiles();
    EXPECT_EQ(fight.party().at(1).species(), first);
    return all;
  }

  std::mt19937 luck;
  Lines species = idsWith("kirvane"_n, "baseStats"_n), moves = idsWith("moves"_n, "effect"_n),
        items = idsWith("items"_n, "heldParameter"_n);
};

TEST_F(ManyDuels, AllEndWithinTheRulesAndTheSameSeedTellsTheSame) {
  const LogWatch log;
  for (int seed = 1; seed <= 200 && !HasFailure(); seed++) {
    SCOPED_TRACE(seed);
    const Lines events = play(seed);
    EXPECT_TRUE(seed % 20 || play(seed) == events);
  }
  EXPECT_THAT(log.lines(), testing::IsEmpty());
}

}  // namespace kirvane::gen2
