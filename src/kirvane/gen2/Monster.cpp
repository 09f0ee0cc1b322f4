/*
 * Holds the longer readers and writers of the monster, move, species and party views, which keep
 * their data in the record beneath and not in members. Several writers set fields that belong
 * together, such as the stats and the maximum HP. When a monster grows, the old maximum has to be
 * read first, then `stats` called, then `hpAfterGrowing`.
 */
#include "kirvane/gen2/Monster.h"

#include <algorithm>
#include <cmath>

#include "base/Tables.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

MoveEntry MoveEntry::fresh(const Table& moves, const std::string& move) {
  const int pp = moves.table(Value(move)).get("pp"_n).integer();
  return MoveEntry(Table::make({{"id"_n, move}, {"pp"_n, pp}, {"maxPp"_n, pp}}));
}

bool MoveList::has(std::string_view move) const {
  for (const MoveEntry& entry : *this)
    if (entry.id() == move) return true;
  return false;
}

void MoveList::push(const MoveEntry& entry) {
  // Position 1 is the oldest: pushing E onto A, B, C, D leaves B, C, D, E.
  if (length() >= MAX) remove(1);
  append(entry);
}

Species Species::of(const Table& data, std::string_view id) {
  return Species(Data(data).species().get(Value(id)));
}

// `from` is 64 bits wide because `movesAt` passes the level minus one, which would overflow at the
// lowest int.
std::vector<std::string> Species::movesBetween(int64_t from, int to) const {
  std::vector<std::string> moves;
  for (const Lesson& lesson : recordsOf<Lesson>(levelMoves()))
    if (lesson.level() > from && lesson.level() <= to) moves.push_back(lesson.move());
  return moves;
}

void Monster::stats(const StatSet& stats) {
  set("stats"_n, stats);
  set("maxHp"_n, stats.hp());
}

void Monster::hpAfterGrowing(int mostBefore) {
  // With 12 of 20 HP and a new maximum of 23 it comes to 15. A missing HP counts as the old
  // maximum, and the result stays between 0 and the new one.
  hp(static_cast<int>(std::fmax(0, std::fmin(1.0 * hpOr(mostBefore) + maxHp() - mostBefore, maxHp()))));
}

void Monster::cure() {
  for (const Name& field : {"status"_n, "statusTurns"_n, "toxicCounter"_n}) set(field, {});
}

void Monster::restorePp() {
  for (MoveEntry entry : recordsOf<MoveEntry>(moves())) entry.pp(entry.maxPp());
}

void Monster::makeEgg(int rounds) {
  mark("isEgg"_n, true);
  eggSteps(rounds);
}

Monster::Caught Monster::caught() const {
  return {optionalInteger("caughtTime"_n), optionalInteger("caughtLevel"_n), optionalInteger("caughtLocation"_n),
          optionalText("caughtByGender"_n)};
}

void Monster::caught(const Caught& caught) {
  put("caughtTime"_n, caught.time);
  put("caughtLevel"_n, caught.level);
  put("caughtLocation"_n, caught.location);
  put("caughtByGender"_n, caught.byGender);
}

void Monster::takeOver(const Monster& old, std::initializer_list<std::string_view> apartFrom) {
  // These stay as the new record has them. Fields that the old record lacks are not cleared
  // either.
  constexpr std::string_view DERIVED[] = {"name", "types", "gender", "glyphidLetter", "level", "stats", "maxHp"};
  for (const auto& [field, value] : old.entries())
    if (!std::ranges::count(DERIVED, field.text()) && !std::ranges::count(apartFrom, field.text())) set(field, value);
}

int Party::healthyCount(int apartFrom) const {
  int count = 0;
  // Positions start at 1, so the default `apartFrom` of 0 leaves nobody out.
  for (int position = 1; position <= length(); position++) count += position != apartFrom && !at(position).isFainted();
  return count;
}

}  // namespace kirvane::gen2
