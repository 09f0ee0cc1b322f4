/*
 * Rates how well two monsters go together and builds the egg they would have. A rating passes
 * through egg groups, genders and DVs to a number, which a mod may replace and which picks a text
 * or an egg chance. For an egg the pair is first sorted into mother and father, and species, moves
 * and DVs follow from that. makeEgg doesn't ask for the rating, so its caller has to.
 */
#include "kirvane/gen2/Breeding.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "base/Tables.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "hooks/AskMods.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr int SAME_SPECIES = 254, OTHER_SPECIES = 128, SAME_TRAINER_MALUS = 77;
constexpr int INHERITED_SPECIAL_BITS = 7;

bool shiftsShape(const Monster& monster) {
  return monster.species() == roles::SHAPE_SHIFTER;
}

struct Liking {
  int atLeast;
  const char *key, *line;
};

// Rows go from high to low and the first that the value reaches wins: 254 cares, 177 is friendly,
// 51 shows interest. Raising negatives to 0 makes the last row always match, so the result can be
// dereferenced.
const Liking& likingOf(int compatibility) {
  static constexpr Liking LIKINGS[] = {
      {Breeding::TOO_ALIKE, Breeding::COMPATIBILITY_BRIMMING, Strings::source("It's brimming with\nenergy.")},
      {230, Breeding::COMPATIBILITY_CARES, Strings::source("It appears to care\nfor {STRBUF}.")},
      {70, Breeding::COMPATIBILITY_FRIENDLY, Strings::source("It's friendly with\n{STRBUF}.")},
      {1, Breeding::COMPATIBILITY_INTEREST, Strings::source("It shows interest\nin {STRBUF}.")},
      {0, Breeding::COMPATIBILITY_NONE, Strings::source("It has no interest\nin {STRBUF}.")},
  };
  return *std::ranges::find_if(LIKINGS, [&](const Liking& row) { return std::max(compatibility, 0) >= row.atLeast; });
}

// The shape-shifter is never the mother, unless both are.
struct Parents {
  Parents(const Table& data, const Monster& mon1, const Monster& mon2) : mother(mon1), father(mon2) {
    if (Breeding::motherSlot(data, mon1, mon2) == 2) std::swap(mother, father);
  }
  Monster mother, father;
};

// Only PAIR_FEMALE costs a byte, since && stops before the dice for others: 0 to 127 keeps it, 128
// to 255 makes it PAIR_MALE.
std::string eggSpecies(const Table& data, const Parents& parents, const Dice& dice) {
  const std::string species = Breeding::baseForm(data, parents.mother.species());
  return species == roles::PAIR_FEMALE && dice.byte() >= 128 ? roles::PAIR_MALE : species;
}

// The shape-shifter's partner hands its moves on, unless it is female.
MoveList heritableMoves(const Table& data, const Parents& parents) {
  // A partner without gender hands on too; only FEMALE leaves it to the father, here the
  // shape-shifter.
  const bool partner = shiftsShape(parents.father) && Breeding::genderOf(data, parents.mother) != FEMALE;
  return (partner ? parents.mother : parents.father).moves();
}

// What the levelMove route compares with. Beside a female partner this is the same list as
// heritableMoves gives.
MoveList breedmonMoves(const Parents& parents) {
  return (shiftsShape(parents.father) ? parents.father : parents.mother).moves();
}

// Its own come first, so each that it inherits pushes one of them out.
MoveList initEggMoves(const Table& data, const Species& egg, const Parents& parents) {
  MoveList moves = Mon::movesAtLevel(egg, Breeding::EGG_LEVEL, Data(data).moves());
  const MoveList heritable = heritableMoves(data, parents), others = breedmonMoves(parents);
  for (int slot = 1; slot <= Breeding::NUM_MOVES; slot++) {
    const std::string move = heritable.idAt(slot);
    if (move.empty()) break;
    if (!moves.has(move) && Breeding::canInheritMove(egg, move, others))
      moves.push(MoveEntry::fresh(Data(data).moves(), move));
  }
  return moves;
}

// A son takes after his mother and a daughter after her father; the shape-shifter goes before both.
StatBlock eggDVs(const Species& egg, const Parents& parents, const Dice& dice) {
  // Separate declarators fix which byte is drawn first; as arguments of one call their order would
  // be open.
  const int first = dice.byte(), second = dice.byte();
  StatBlock dvs = Mon::dvsOfBytes(first, second);
  // FEMALE here only makes the father, the shape-shifter, the donor; the rolled DVs needn't agree.
  const std::string gender = shiftsShape(parents.father) ? FEMALE : Mon::gender(egg, dvs, {});
  if (gender == NO_GENDER) return dvs;
  const StatBlock donor = (gender == MALE ? parents.mother : parents.father).dvs();
  dvs.put(Stat::defense, donor[Stat::defense] & Mon::MAX_DV);
  // The bit worth 8 stays the egg's own: rolled 12 and donor 5 give 8 | 5 = 13.
  dvs.put(Stat::special,
          (dvs[Stat::special] & ~INHERITED_SPECIAL_BITS) | (donor[Stat::special] & INHERITED_SPECIAL_BITS));
  return dvs;
}

}  // namespace

int Breeding::healthyCount(const Party& party) {
  return static_cast<int>(std::ranges::count_if(
      recordsOf<Monster>(party), [](const Monster& member) { return canFight(member) && !member.isFainted(); }));
}

std::string Breeding::genderOf(const Table& data, const Monster& monster) {
  return monster.absent() ? NO_GENDER : Mon::gender(monster.speciesIn(data), monster.dvs(), {});
}

// A packed value, where there is one, decides alone. Otherwise both named groups must be none.
bool Breeding::isNoEggs(const Species& species) {
  if (species.absent()) return true;
  if (const auto packed = species.eggGroupsRaw()) return *packed == NO_EGGS_RAW;
  return species.eggGroups().at(1).text() == EGG_NONE && species.eggGroups().at(2).text() == EGG_NONE;
}

// The no-eggs test comes before the shape-shifter's, so even that one can't breed with such a
// species. EGG_NONE is left out of the comparison, or two species with one group each would match
// on their empty second.
bool Breeding::groupsCompatible(const Table& data, const std::string& species1, const std::string& species2) {
  const Species first = Species::of(data, species1), second = Species::of(data, species2);
  if (isNoEggs(first) || isNoEggs(second)) return false;
  if (species1 == roles::SHAPE_SHIFTER || species2 == roles::SHAPE_SHIFTER) return true;
  for (const Value& group : first.eggGroups())
    if (group.text() != EGG_NONE && isListed(second.eggGroups(), group)) return true;
  return false;
}

// XOR leaves the bits that differ: special 13 and 5 differ only in the 8, which the mask drops, so
// they agree. An egg that took DVs from a donor therefore matches that parent.
bool Breeding::dvsMatch(const Monster& mon1, const Monster& mon2) {
  const auto agree = [&](Stat stat, int bits) { return ((mon1.dvs()[stat] ^ mon2.dvs()[stat]) & bits) == 0; };
  return agree(Stat::defense, Mon::MAX_DV) && agree(Stat::special, INHERITED_SPECIAL_BITS);
}

int Breeding::vanillaCompatibility(const Table& data, const Monster& mon1, const Monster& mon2) {
  if (!groupsCompatible(data, mon1.species(), mon2.species())) return 0;
  const std::string gender1 = genderOf(data, mon1), gender2 = genderOf(data, mon2);
  const bool opposite = gender1 != NO_GENDER && gender2 != NO_GENDER && gender1 != gender2;
  // Exactly one shape-shifter makes up for genders that aren't opposite; two don't.
  if (!opposite && shiftsShape(mon1) == shiftsShape(mon2)) return 0;
  if (dvsMatch(mon1, mon2)) return TOO_ALIKE;
  // Gives 254 or 177 within a species and 128 or 51 across two, the lower ones for a shared
  // trainer id.
  return (mon1.species() == mon2.species() ? SAME_SPECIES : OTHER_SPECIES) -
         (mon1.otId() == mon2.otId() ? SAME_TRAINER_MALUS : 0);
}

int Breeding::compatibility(const Table& data, const Monster& mon1, const Monster& mon2, bool dayCare) {
  if (!Runtime::wantsHook("breeding.compatibility"_n)) return vanillaCompatibility(data, mon1, mon2);
  const auto builtIn = [](const Values& given) {
    const Table asked(given[0]);
    return Values{
        vanillaCompatibility(asked.table("data"_n), Monster(asked.get("mon1"_n)), Monster(asked.get("mon2"_n)))};
  };
  const Table context = Table::make({{"data"_n, data}, {"mon1"_n, mon1}, {"mon2"_n, mon2}, {"dayCare"_n, dayCare}});
  // No number counts as 0, 300 becomes 255 and -4 becomes 0. fmax also turns NaN into 0, which
  // keeps the cast defined.
  const double answer = askMods("breeding.compatibility"_n, builtIn, {context})[0].numeric().value_or(0);
  return static_cast<int>(std::fmin(std::fmax(answer, 0), TOO_ALIKE));
}

const char* Breeding::compatibilityText(int value) {
  return likingOf(value).key;
}

const char* Breeding::compatibilityLine(int value) {
  return likingOf(value).line;
}

// 254 gives 80, 177 gives 40, 128 gives 30 and 51 gives 10. Even 0 gets 10 here, so initBreeding
// has to turn such pairs away.
int Breeding::eggChance(int value) {
  return value >= 230 ? 80 : value >= 170 ? 40 : value >= 110 ? 30 : 10;
}

// Gender counts only when neither is the shape-shifter: a male first makes the second the mother,
// any other first is the mother itself.
int Breeding::motherSlot(const Table& data, const Monster& mon1, const Monster& mon2) {
  if (mon1.absent() || mon2.absent()) return 1;
  if (shiftsShape(mon1)) return 2;
  return !shiftsShape(mon2) && genderOf(data, mon1) == MALE ? 2 : 1;
}

// Of several the first in the catalogue. One walk finds it, so there is no order to keep up to date with mods.
std::optional<std::string> Breeding::preEvolution(const Table& data, const std::string& species) {
  std::optional<std::pair<int, std::string>> first;
  for (const auto& [id, record] : Data(data).species().entries()) {
    const Species earlier(record);
    if (!earlier.index()) continue;
    // Compared by index and then id, so the smallest pair wins in whatever order the entries come.
    const std::pair place(*earlier.index(), id.text());
    for (const EvolutionRow& row : recordsOf<EvolutionRow>(earlier.evolutions()))
      if (row.into() == species && (!first || place < *first)) first = place;
  }
  return first ? std::optional(first->second) : std::nullopt;
}

// In a line A, B, C the last finds B and then A; B finds A and stops there.
std::string Breeding::baseForm(const Table& data, const std::string& species) {
  const auto earlier = preEvolution(data, species);
  return earlier ? preEvolution(data, *earlier).value_or(*earlier) : species;
}

// The first route that fits is named. levelMove needs both: the species learns it at some level,
// and the other parent knows it.
std::optional<std::string_view> Breeding::canInheritMove(const Species& egg, const std::string& move,
                                                         const MoveList& otherMoves) {
  if (isListed(egg.eggMoves(), move)) return "eggMove";
  if (std::ranges::count(egg.movesBetween(INT_MIN, INT_MAX), move))
    for (int slot = 1; slot <= NUM_MOVES; slot++)
      if (otherMoves.idAt(slot) == move) return "levelMove";
  if (isListed(egg.machineMoves(), move)) return "tmhm";
  return std::nullopt;
}

// The species byte, if one is needed, is drawn before the two DV bytes.
Monster Breeding::makeEgg(const Table& data, const Monster& mon1, const Monster& mon2, const EggOptions& options) {
  const Parents parents(data, mon1, mon2);
  const std::string id = eggSpecies(data, parents, options.dice);
  const Species species = Species::of(data, id);
  if (species.absent()) return {};
  const MoveList moves = initEggMoves(data, species, parents);
  Monster egg = Mon::make(data, id, EGG_LEVEL,
                          {.dvs = eggDVs(species, parents, options.dice),
                           .moves = moves,
                           .hp = 0,
                           .nickname = EGG_NAME,
                           .happiness = HATCH_HAPPINESS});
  if (egg.absent()) return {};
  egg.makeEgg(species.eggSteps());
  egg.ot(options.playerName);
  egg.otId(options.playerId);
  return egg;
}

}  // namespace kirvane::gen2
