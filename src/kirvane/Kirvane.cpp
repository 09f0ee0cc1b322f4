/*
 * Builds new monster records and keeps the moves, HP and PP of existing ones up to date. make
 * chooses its moves from scratch through movesAtLevel, whereas learnMovesFromDayCare edits the
 * list that a monster has; both fill their slots through freshSlot and let the oldest moves go
 * beyond MOST_MOVES. Changes to an existing monster happen in its record.
 */
#include "kirvane/Kirvane.h"

#include <algorithm>

#include "core/Data.h"
#include "kirvane/Growth.h"

namespace kirvane {

Monster Kirvane::make(const Table& data, const std::string& id, int level, const Dice& dice) {
  const Species species(Data(data).species().get(id));
  if (species.absent()) throw Error("unknown species " + id);
  // The DVs must be drawn first, since the stats are worked out from them and the record stores
  // both.
  const StatBlock dvs = Stats::randomDVs(dice), stats = Stats::calc(species, level, dvs);
  StatBlock statExp(Table::make());
  for (const Stat stat : Stats::ORDER) statExp.put(stat, 0);
  Table moves = Table::make();
  for (const std::string& move : movesAtLevel(species, level)) moves.append(freshSlot(data, move));
  return Monster(Table::make({{"species"_n, id},
                              {"level"_n, level},
                              {"exp"_n, Growth(data, species).expFor(level)},
                              {"dvs"_n, dvs},
                              {"statExp"_n, statExp},
                              {"stats"_n, stats},
                              {"hp"_n, stats[Stat::hp]},
                              {"catchRate"_n, species.get("catchRate"_n)},
                              {"moves"_n, moves}}));
}

std::vector<std::string> Kirvane::movesAtLevel(const Species& species, int level) {
  std::vector<std::string> moves;
  const auto learn = [&](const std::string& move) {
    // A move that comes up twice keeps its first place, and so counts as old when room is made.
    if (std::ranges::count(moves, move) == 0) moves.push_back(move);
  };
  for (const Value& move : species.level1Moves()) learn(move.text());
  for (const Species::Lesson& lesson : species.learnset())
    if (lesson.level() <= level) learn(lesson.move());
  // Cuts from the front: of six moves the first two go and the last four stay in order.
  if (moves.size() > Monster::MOST_MOVES) moves.erase(moves.begin(), moves.end() - Monster::MOST_MOVES);
  return moves;
}

MoveSlot Kirvane::freshSlot(const Table& data, const std::string& move) {
  return MoveSlot::make(move, Data(data).moves().table(move).get("pp"_n).integer());
}

void Kirvane::learnMovesFromDayCare(const Table& data, Monster monster, const Species& species, int startLevel,
                                    int newLevel) {
  // Leaves before ensure, so a species without lessons gets no move list added to its monster.
  if (monster.absent() || species.learnset().absent()) return;
  Table moves = monster.ensure("moves"_n);
  for (const Species::Lesson& lesson : species.learnset()) {
    // Ends the whole search, which is right only because lessons are sorted by rising level.
    if (lesson.level() > newLevel) return;
    // The start level itself is left out: from 10 to 15, lessons of levels 11 to 15 count.
    if (lesson.level() <= startLevel || monster.knows(lesson.move())) continue;
    if (moves.length() >= Monster::MOST_MOVES) moves.remove(1);
    moves.append(freshSlot(data, lesson.move()));
  }
}

void Kirvane::heal(const Table& data, Monster monster) {
  if (monster.absent()) return;
  // One without stats is left without HP, and gets all of them from Stats::ensure.
  monster.set("hp"_n, monster.stats().get("hp"_n));
  monster.cure();
  // PP Ups are included: a base of 35 with two of them fills up to 35 + 2 * 7 = 49. A move that
  // the dataset lacks has no base, so its slot keeps the PP it has.
  for (MoveSlot slot : monster.moves())
    if (const Table move = Data(data).moves().table(slot.get("id"_n)); !move.absent())
      slot.pp(slot.fullPp(move.get("pp"_n).integer()));
}

}  // namespace kirvane
