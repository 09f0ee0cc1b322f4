// Whom the tower sends, and with what.
#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Mon.h"
#include "systems/gen2/BattleTower.h"

namespace kirvane::gen2 {

namespace {

// One of the positions from 1 that are accepted, or of all when none is.
template <class Accepts>
int drawAmong(int count, const Dice& dice, Accepts accepts) {
  std::vector<int> accepted;
  for (int position = 1; position <= count; position++)
    if (accepts(position)) accepted.push_back(position);
  // Drawing from the list of accepted positions takes a single roll, however many are refused. The
  // fallback means that a caller always gets a position, even if it breaks the caller's own rule.
  return accepted.empty() ? dice.oneTo(count) : accepted.at(dice.below(accepted.size()));
}

// From 1; 0 when the roster has none.
int chooseTrainer(const BattleTower::State& tower, const Table& roster, const Dice& dice) {
  // `sampleTrainers` narrows the draw to the first rows of the roster. A value below 1 or above
  // the count is ignored, and the whole roster is open.
  const int count = roster.table("trainers"_n).length(), sampled = roster.get("sampleTrainers"_n).integer();
  if (count == 0) return 0;
  Table met = tower.trainers();
  // Trainers already noted for this streak are passed over. Positions count from 1 but are noted
  // from 0, so position 5 is looked for as 4.
  const int drawn = drawAmong(sampled >= 1 && sampled <= count ? sampled : count, dice, [&](int position) {
    for (int battle = 1; battle <= BattleTower::STREAK_LENGTH; battle++)
      if (met.get(battle).is(position - 1)) return false;
    return true;
  });
  // A streak of 0 writes slot 1. The cap keeps a longer streak on the last slot, STREAK_LENGTH, so
  // nothing is written past the slots that the check above reads.
  met.set(std::min(tower.streak(), BattleTower::STREAK_LENGTH - 1) + 1, drawn - 1);
  return drawn;
}

std::vector<Table> chooseTeam(Table before, const ListOf<Monster>& rows, const Dice& dice) {
  std::vector<Table> team;
  Table species = Table::make(), items = Table::make();
  // An empty group ends the loop at once, so nothing is drawn from no rows. A group smaller than
  // the party still fills it, because `drawAmong` allows repeats when no row passes.
  while (rows.length() > 0 && team.size() < BattleTower::PARTY_LENGTH) {
    const Monster drawn = rows.at(drawAmong(rows.length(), dice, [&](int position) {
      const Monster row = rows.at(position);
      // A species is refused if it is in this team or in either of the two teams before it; an
      // item only if this team already holds it.
      for (const Table& taken : {species, before.table("prev"_n), before.table("prevPrev"_n)})
        if (isListed(taken, row.species())) return false;
      return !row.item() || !isListed(items, *row.item());
    }));
    team.push_back(drawn);
    species.append(drawn.species());
    if (drawn.item()) items.append(*drawn.item());
  }
  // The older team must be moved on before `prev` is overwritten, or both entries would name the
  // new team.
  before.set("prevPrev"_n, before.get("prev"_n));
  before.set("prev"_n, species);
  return team;
}

// A row has the fields of a monster, but its moves are ids, with their PP in a list beside them.
Monster towerMonster(const Table& data, const Monster& row) {
  // The copies keep the new monster from sharing its tables with the roster row, which is drawn
  // from again.
  MonOptions options{.dvs = StatBlock(Merge::deepCopy(row.get("dvs"_n))),
                     .statExp = StatBlock(Merge::deepCopy(row.get("statExp"_n))),
                     .item = row.item()};
  options.happiness = row.get("happiness"_n).integer(options.happiness);
  for (int slot = 1; slot <= row.moves().length(); slot++) {
    // The list is started only at a first move, so a row without moves leaves `options.moves`
    // untouched for `Mon::make`.
    if (slot == 1) options.moves = MoveList(Table::make());
    MoveEntry move = MoveEntry::fresh(Data(data).moves(), row.moves().get(slot).text());
    move.pp(row.table("pp"_n).get(slot).integer(move.pp()));
    options.moves.append(move);
  }
  Monster monster = Mon::make(data, row.species(), row.level(), options);
  // A row without stats of its own keeps those that `Mon::make` gave; the steps below serve only
  // rows that bring theirs.
  if (monster.absent() || row.stats().absent()) return monster;
  // This is read before the stats are replaced, so a row without `maxHp` falls back on the value
  // of the freshly made monster.
  const int most = row.get("maxHp"_n).integer(monster.maxHp());
  monster.stats(StatSet(Merge::shallowCopy(row.stats())));
  monster.set("maxHp"_n, most);
  monster.hp(row.hpOr(most));
  monster.experience(row.get("experience"_n).integer(monster.experience()));
  return monster;
}

}  // namespace

// A draw leaves traces: the trainer is noted for the streak and the team becomes the previous one,
// so asking twice uses up two opponents.
std::optional<BattleTower::Opponent> BattleTower::drawOpponent(const Table& data, const Dice& dice) {
  const Table roster = Data(data).trainers().table("battleTower"_n), groups = roster.table("groups"_n);
  if (groups.absent()) return std::nullopt;
  const State tower = state();
  const int position = chooseTrainer(tower, roster, dice);
  if (position == 0) return std::nullopt;

  // The group is held between 1 and the roster's number of groups: with 5 groups, 7 becomes 5 and
  // 0 becomes 1. The lower bound is applied last and wins.
  const int group = std::max(1, std::min(tower.levelGroup(), roster.get("levelGroups"_n).integer(MAX_LEVEL_GROUP)));
  const Table trainer = roster.table("trainers"_n).table(position);
  const Value classId = trainer.get("classId"_n), sprite = roster.table("classSprites"_n).get(classId);
  return Opponent{position - 1,
                  trainer.get("class"_n).integer(),
                  trainer.get("name"_n).text(),
                  classId.text(),
                  sprite.absent() ? std::nullopt : std::optional(sprite.text()),
                  group,
                  chooseTeam(tower.prevTeams(), ListOf<Monster>(groups.get(group)), dice)};
}

Party BattleTower::battleParty(const Table& data, const std::vector<Table>& rows) {
  Party party(Table::make());
  // Rows that yield no monster are dropped, so the party can be shorter than `rows`.
  for (const Table& row : rows)
    if (const Monster monster = towerMonster(data, Monster(row)); !monster.absent()) party.append(monster);
  return party;
}

}  // namespace kirvane::gen2
