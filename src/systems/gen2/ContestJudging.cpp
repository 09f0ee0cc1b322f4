/*
 * Draws which contestants stay away, rolls a catch for each of the others and ranks them with the
 * player's on a podium of three. pickContestants leaves its draw in the contest's block, where
 * runJudging finds it later and adds the verdict. Slots index the table here, while the podium
 * holds ids, so the two have to be converted at each crossing.
 */
#include "systems/gen2/ContestJudging.h"

#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Roles.h"

namespace kirvane::gen2 {

namespace {

using PodiumEntry = BugContest::Podium::Entry;

// The slots follow one another from here: slot 1 has flag 1814 and slot 10 has 1823.
constexpr int FIRST_CONTESTANT_FLAG = 1814;
constexpr const char* PRIZES[] = {"LEAF_STONE", roles::EVOLUTION_STOPPER, "HONEY_BERRY"};
constexpr const char* CONSOLATION_PRIZE = roles::PLAIN_BERRY;

constexpr struct {
  const char* trainerClass;
  int member;
  const char* name;  // for a cartridge that has no such trainer
  struct {
    const char* species;
    int score;
  } catches[3];
} CONTESTANTS[ContestJudging::NUM_CONTESTANTS] = {
    {"GARDENER", 1, "MARLO", {{"BUBBIT", 300}, {"PECKIT", 285}, {"NIBBIN", 226}}},
    {"GARDENER", 3, "EDDA", {{"GLUBBO", 286}, {"MOTHLIT", 251}, {"NIBBIN", 237}}},
    {"COOLTRAINER_M", 1, "SVEN", {{"GUSTREL", 357}, {"DOELET", 349}, {"BUCKLET", 368}}},
    {"COOLTRAINER_F", 1, "RUNA", {{"BUCKLET", 332}, {"GUSTREL", 324}, {"BRAMBLIT", 321}}},
    {"GARDENER", 5, "MAUD", {{"BRAMBLIT", 318}, {"MOTHLIT", 295}, {"PECKIT", 285}}},
    {"KITE_FLYER", 5, "WILLA", {{"DOELET", 366}, {"GUSTREL", 329}, {"MOTHLIT", 314}}},
    {"RASCAL", 5, "NILS", {{"GUSTREL", 341}, {"BUBBIT", 301}, {"NIBBIN", 264}}},
    {"GARDENER", 7, "YORK", {{"BRAMBLIT", 326}, {"GLUBBO", 292}, {"MOTHLIT", 282}}},
    {"JUGGLER", 5, "ZELL", {{"MOTHLIT", 270}, {"PECKIT", 282}, {"NIBBIN", 251}}},
    {"BLACKBELT", 2, "TAMSEL", {{"GLUBBO", 267}, {"NIBBIN", 254}, {"MOTHLIT", 259}}},
};

PodiumEntry rollContestant(int slot, const Dice& dice) {
  int which;
  // Rolling again on 3 leaves the three catches equally likely. The score then gains 0 to 7, so
  // MARLO's BUBBIT comes to between 300 and 307.
  do which = dice.byte() % 4;
  while (which == 3);
  const auto& [species, score] = CONTESTANTS[slot - 1].catches[which];
  return {ContestJudging::contestantId(slot), species, score + dice.byte() % 8};
}

// Of two equal scores the later one ranks higher. Gives its place, or 0.
int placeEntry(BugContest::Podium podium, const PodiumEntry& entry) {
  int taken = 0;
  // Climbs from third place, moving each beaten entry down one. With 340, 320 and 300 standing, a
  // new 320 drops the 300, moves the old 320 to third and takes second. If it beats nobody, taken
  // stays 0 and put ignores it.
  for (int place = podium.PLACES; place >= 1 && entry.score >= podium.at(place).score; place--) {
    podium.put(place + 1, podium.at(place));
    taken = place;
  }
  podium.put(taken, entry);
  return taken;
}

}  // namespace

Table ContestJudging::pickContestants(const Save& save, const Dice& dice) {
  constexpr int SHARE = 256 / NUM_CONTESTANTS;
  Table away = Table::make();
  for (int picked = 0; picked < CONTESTANTS_PICKED;) {
    // Ten equal shares of 25 out of 250: 0 to 24 is slot 1, and 249 is slot 10.
    const int slot = dice.byteBelow(SHARE * NUM_CONTESTANTS) / SHARE + 1;
    // A slot drawn twice adds 0, so the loop goes on until five different ones are away.
    picked += away.get(slot).absent();
    away.set(slot, true);
  }
  BugContest(save).state().contestants(away);
  return away;
}

void ContestJudging::applyContestantFlags(EventFlags events, const Table& away, const Table& eventTables) {
  const Table listed = eventTables.table("bugContestFlags"_n);
  // The dataset's flags count only as a full list of ten numbers; otherwise all ten slots use the
  // built-in run, and the two are never mixed.
  bool whole = listed.length() == NUM_CONTESTANTS;
  for (int slot = 1; slot <= NUM_CONTESTANTS; slot++) whole &= listed.get(slot).kind() == Kind::number;
  for (int slot = 1; slot <= NUM_CONTESTANTS; slot++)
    events.set(whole ? listed.get(slot).integer() : FIRST_CONTESTANT_FLAG + slot - 1, away.get(slot).truthy());
}

int ContestJudging::score(const Monster& monster) {
  if (monster.species().empty()) return 0;
  // Only the low byte of a value counts, so a maximum HP of 300 enters as 44.
  const auto low = [](int value) { return value & 0xFF; };
  // This is the second lowest bit of the DV: 2 and 3 give 1, 4 and 5 give 0.
  const auto bit = [&](Stat stat) { return monster.dvs()[stat] >> 1 & 1; };
  const StatSet stats = monster.stats();
  // With 60 of 60 HP, stats of 40, 35, 45, 30 and 30, none of those bits and no item, this is 240
  // + 180 + 7 = 427.
  return 4 * low(monster.maxHp()) + low(stats.attack()) + low(stats.defense()) + low(stats.speed()) +
         low(stats.specialAttack()) + low(stats.specialDefense()) + 16 * bit(Stat::defense) + 8 * bit(Stat::attack) +
         4 * bit(Stat::special) + bit(Stat::speed) + low(monster.hp()) / 8 + monster.item().has_value();
}

int ContestJudging::runJudging(const Save& save, const Dice& dice) {
  if (save.absent()) return 0;
  BugContest::State contest = BugContest(save).state();
  const Podium podium(Table::make());
  for (int slot = 1; slot <= NUM_CONTESTANTS; slot++)
    if (!contest.contestants().get(slot).truthy()) placeEntry(podium, rollContestant(slot, dice));
  const Monster held = contest.caught();
  // The player is placed after all the contestants, and so wins a tie with any of them.
  const int points = score(held), place = placeEntry(podium, {PLAYER, held.species(), points});
  contest.verdict(podium, points, place);
  if (Runtime::wants("bug_contest.scored"_n))
    Runtime::emit("bug_contest.scored"_n,
                  Table::make({{"mon"_n, held}, {"score"_n, points}, {"place"_n, place}, {"results"_n, podium}}));
  return place;
}

std::string ContestJudging::contestantName(const Table& data, int id, const std::optional<std::string>& playerName) {
  if (id == PLAYER) return playerName.value_or("<PLAYER>");
  // Keeps the index below inside the table, and gives an empty podium place, whose id is 0, no
  // name.
  if (id < contestantId(1) || id > contestantId(NUM_CONTESTANTS)) return "";
  const auto& row = CONTESTANTS[contestantSlot(id) - 1];
  const Table ofClass = Data(data).trainers().table("classes"_n).table(Value(row.trainerClass));
  return ofClass.get("name"_n).text(row.trainerClass) + " " +
         ofClass.table("trainers"_n).table(row.member).get("name"_n).text(row.name);
}

const char* ContestJudging::prizeFor(int place) {
  return place >= 1 && place <= Podium::PLACES ? PRIZES[place - 1] : CONSOLATION_PRIZE;
}

}  // namespace kirvane::gen2
