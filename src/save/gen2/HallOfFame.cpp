/*
 * Keeps the winning teams in the save and a marker for where play goes on after the credits. An
 * induction raises the win count, packs the party into a small table and puts it before the older
 * teams, while readers go through record, which first brings the block into shape. The marker is a
 * separate field of the save: induct or markOxaCredits sets it, and consumePostGameSpawn reads and
 * clears it.
 */
#include "save/gen2/HallOfFame.h"

#include "base/Merge.h"
#include "base/Numbers.h"
#include "kirvane/gen2/Mail.h"

namespace kirvane::gen2 {

namespace {

constexpr Name SPAWN_MARKER = "spawnAfterChampion"_n;
constexpr std::pair<const char*, const char*> POST_CREDITS_SPAWN[] = {{HallOfFame::SPAWN_CHAMPION, "SPAWN_FERNWICK"},
                                                                      {HallOfFame::SPAWN_OXA, "SPAWN_OXA"}};

bool staysOutOfThePicture(const Monster& monster) {
  return monster.get("isEgg"_n).truthy() || monster.get("egg"_n).truthy() || monster.species() == "EGG";
}

// The name falls back from nickname to name to species before it is trimmed. The dvs are copied
// deeply, so that later changes to the monster do not reach the stored team.
Table packMon(const Monster& monster) {
  const std::string name = monster.nickname().value_or(monster.name().value_or(monster.species()));
  return Table::make({{"species"_n, monster.get("species"_n)},
                      {"otId"_n, spelledInteger(monster.get("otId"_n))},
                      {"dvs"_n, Merge::deepCopy(monster.get("dvs"_n))},
                      {"level"_n, spelledInteger(monster.get("level"_n), 1)},
                      {"nickname"_n, Mail::trim(name, HallOfFame::NAME_LENGTH)},
                      {"shiny"_n, monster.shiny() ? Value(true) : Value()},
                      {"gender"_n, monster.get("gender"_n)}});
}

// The limit counts the monsters already packed, so an egg takes no place from a later member.
HallOfFame::Team buildParty(int winCount, const Party& party) {
  Table mons = Table::make();
  for (const Monster& member : party)
    if (!member.absent() && !staysOutOfThePicture(member) && mons.length() < HallOfFame::PARTY_LENGTH)
      mons.append(packMon(member));
  return HallOfFame::Team(Table::make({{"winCount"_n, winCount}, {"mons"_n, mons}}));
}

}  // namespace

int HallOfFame::Team::winCount() const {
  return spelledInteger(get("winCount"_n));
}

HallOfFame::Roster HallOfFame::record(const Save& save) {
  Roster roster(save.block("hallOfFame"_n));
  // Written back as an integer, so even a mere question such as hasEntered may change the block.
  roster.set("count"_n, spelledInteger(roster.get("count"_n)));
  roster.ensure("teams"_n);
  return roster;
}

bool HallOfFame::hasEntered(const Save& save) {
  const Roster roster = record(save);
  return roster.count() > 0 || roster.entered();
}

// Positions start at 1, the newest team.
HallOfFame::Team HallOfFame::team(const Save& save, int position) {
  if (position < 1 || position > NUM_TEAMS) return {};
  const Team found = record(save).teams().at(position);
  return found.winCount() != 0 ? found : Team();
}

int HallOfFame::teamCount(const Save& save) {
  // Counts up to the first absent team, so teams behind a gap are not counted. It ends at
  // NUM_TEAMS at the latest, since team refuses higher positions.
  int shown = 0;
  while (!team(save, shown + 1).absent()) shown++;
  return shown;
}

HallOfFame::Induction HallOfFame::induct(Save save, const Party& party, const InductOptions& options) {
  if (save.absent()) return {};
  // Must come before entered is set, or each induction would look like a repeated one.
  const bool enteredBefore = hasEntered(save);
  Roster roster = record(save);
  roster.set("entered"_n, true);
  save.set(SPAWN_MARKER, options.spawn);
  // Raised before the team is built, so a fifth win is stored with winCount 5. From 200 on the
  // number stays, and further teams all bear 200.
  if (roster.count() < MASTER_COUNT) roster.set("count"_n, roster.count() + 1);

  const Team team = buildParty(roster.count(), party.absent() ? save.party() : party);
  Table teams = roster.teams();
  teams.insert(1, team);
  while (teams.length() > NUM_TEAMS) teams.remove(teams.length());
  if (options.saveFn) options.saveFn(save);
  return {team, enteredBefore};
}

void HallOfFame::markOxaCredits(Save save) {
  if (!save.absent()) save.set(SPAWN_MARKER, SPAWN_OXA);
}

std::optional<std::string> HallOfFame::consumePostGameSpawn(Save save) {
  const Value pending = save.get(SPAWN_MARKER);
  if (pending.absent()) return std::nullopt;
  // Cleared before the marker is matched, so that an unknown one is used up too.
  save.set(SPAWN_MARKER, {});
  for (const auto& [marker, spawn] : POST_CREDITS_SPAWN)
    if (pending.text() == marker) return spawn;
  return std::nullopt;
}

}  // namespace kirvane::gen2
