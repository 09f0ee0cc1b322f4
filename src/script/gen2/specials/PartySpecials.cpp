// Questions about the player's monsters, and the one that is only lent.
#include "core/gen2/Data.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Voskrus.h"
#include "script/gen2/Specials.h"

namespace kirvane::gen2 {

namespace {

// The lender's id and name are both written on the loan and tested on its return. Changing either
// leaves a loan in an existing save unrecognised.
constexpr int PEBBS_LEVEL = 15, PEBBS_LENDER_ID = 518, PEBBS_HAPPY_THRESHOLD = 150;
constexpr const char *PEBBS_NICKNAME = "PEBBS", *PEBBS_LENDER = "ODELL";
// The values go to the script as numbers, so their order matters: 0 for the wrong monster up to 4
// for a fainted one.
enum PebbsAnswer { PEBBS_WRONG_MON, PEBBS_REFUSED, PEBBS_RETURNED, PEBBS_HAPPY, PEBBS_FAINTED };

// The test is a plain function pointer, so a lambda passed in can capture nothing and must take
// what it needs from the special. An empty party answers false.
Specials::Handler anyInParty(bool (*fits)(const Special&, const Monster&)) {
  return [fits](const Special& special) {
    for (const Monster& mon : special.party())
      if (fits(special, mon)) return special.answer(true);
    special.answer(false);
  };
}

// The comparison is by species number, since that is what the script passes.
bool isAskedSpecies(const Special& special, const Monster& mon) {
  return special.numberOf(mon) == special.asked();
}

// An id missing on either side counts as a match, so a monster without a recorded trainer is taken
// as the player's own.
bool hasPlayersId(const Save& save, const Monster& mon) {
  return !save.player().id() || !mon.otId() || mon.otId() == save.player().id();
}

// Ownership needs the species, the trainer id and the trainer's name to agree, with missing names
// let through like missing ids. The party is searched before the save's party and boxes.
bool ownsSpecies(const Special& special, std::optional<int> number) {
  const Save save = special.save();
  const auto owned = [&](const Monster& mon) {
    return special.numberOf(mon) == number && hasPlayersId(save, mon) &&
           (!save.player().name() || !mon.ot() || mon.ot() == save.player().name());
  };
  // An unknown species or an empty party answers false without a look at the boxes.
  if (!number || special.party().length() == 0) return false;
  for (const Monster& mon : special.party())
    if (owned(mon)) return true;
  return std::ranges::any_of(Mon::partyAndBoxes(save), owned);
}

// One missing roamer is enough for a false answer.
void checkOwnsRoamers(const Special& special) {
  special.answer(std::ranges::all_of(
      roles::ROAMERS, [&](const char* species) { return ownsSpecies(special, special.numberOf(species)); }));
}

void tellFirstHappiness(const Special& special) {
  const auto first = Happiness::firstMon(special.party());
  // Party slots count from 1, so 0 stands for no monster when none was found.
  const Monster mon = special.party().at(first.value_or(0));
  special.answer(mon.happiness());
  if (first) special.nameMon(mon.species());
}

void checkFirstIsEgg(const Special& special) {
  const Monster first = special.party().at(1);
  special.answer(first.isEgg());
  // The name is set for an egg too, and only an empty first slot leaves it alone.
  if (!first.absent()) special.nameMon(first.species());
}

void showToGrandfather(const Special& special) {
  const auto chosen = special.selectMon();
  const auto number = special.numberOf(chosen.mon);
  // 0 tells the script that nothing was chosen or that the species has no number.
  special.answer(number.value_or(0));
  // A species without a number is named by its id instead.
  if (chosen) special.nameMon(number ? Value(*number) : Value(chosen.mon.species()));
}

bool lendPebbs(const Special& special) {
  // Room is checked before the loan is made, so a full party changes nothing.
  if (special.party().full()) return false;
  Monster pebbs = Mon::make(special.data(), roles::SHELL_SPECIES, PEBBS_LEVEL,
                            {.item = roles::PLAIN_BERRY, .nickname = PEBBS_NICKNAME});
  if (pebbs.absent()) return false;
  // The lender's mark replaces the trainer on the new monster. Without it takePebbsBack would not
  // know its own.
  pebbs.ot(PEBBS_LENDER);
  pebbs.otName(PEBBS_LENDER);
  pebbs.otId(PEBBS_LENDER_ID);
  special.party().append(pebbs);
  // The loan enters the catalogue like a catch and stays there after the return.
  special.save().markVoskdex(pebbs.species());
  return true;
}

// The order of the tests decides the answer: a fainted loan is reported as fainted even when it is
// happy, and one that is happy enough is never taken away.
PebbsAnswer takePebbsBack(const Special& special) {
  const auto [slot, mon] = special.selectMon();
  if (mon.absent()) return PEBBS_REFUSED;
  // The species alone is not enough, or the player's own would pass for the loan. The nickname
  // plays no part.
  if (mon.species() != roles::SHELL_SPECIES || mon.otId() != PEBBS_LENDER_ID || mon.ot() != PEBBS_LENDER)
    return PEBBS_WRONG_MON;
  if (mon.isFainted()) return PEBBS_FAINTED;
  // 150 is already enough to keep it, and 149 is not.
  if (mon.happiness() >= PEBBS_HAPPY_THRESHOLD) return PEBBS_HAPPY;
  // The loan is refused when the count for its slot finds no healthy monster, so the player is not
  // left without one.
  if (special.party().healthyCount(slot) == 0) return PEBBS_REFUSED;
  special.party().remove(slot);
  // Mail is kept by slot, so the same slot is removed there to keep letters with their holders.
  if (const Save save = special.save(); !save.absent()) Mail::removeSlot(save, slot);
  return PEBBS_RETURNED;
}

Specials::Handler markingCatalogue(bool caught) {
  return [caught](const Special& special) {
    Save save = special.save();
    // The script passes a number, but the catalogue is kept by species id. A number without a
    // species gives an empty id and marks nothing.
    const std::string species = Special::idWithIndex(Data(special.data()).species(), special.asked());
    if (save.absent() || species.empty()) return;
    // Seen is marked each time, caught only if it was not so before.
    if (!caught)
      save.markSeen(species);
    else if (!save.caught().get(Value(species)).truthy())
      save.markVoskdex(species);
  };
}

}  // namespace

void addPartySpecials(Specials& list) {
  list.add("FindPartyMonAboveLevel",
           anyInParty([](const Special& special, const Monster& mon) { return mon.level() >= special.asked(); }));
  list.add("FindPartyMonAtLeastThatHappy",
           anyInParty([](const Special& special, const Monster& mon) { return mon.happiness() >= special.asked(); }));
  list.add("FindPartyMonThatSpecies", anyInParty(isAskedSpecies));
  // This asks for the species and the id but not for the trainer's name, so it is looser than
  // MonCheck, and it looks at the party alone.
  list.add("FindPartyMonThatSpeciesYourTrainerID", anyInParty([](const Special& special, const Monster& mon) {
             return isAskedSpecies(special, mon) && hasPlayersId(special.save(), mon);
           }));
  list.add("MonCheck", [](const Special& special) { special.answer(ownsSpecies(special, special.asked())); });
  list.add("BeastsCheck", checkOwnsRoamers);
  list.add("GetFirstKirvaneHappiness", tellFirstHappiness);
  list.add("CheckFirstMonIsEgg", checkFirstIsEgg);
  list.add("CheckVoskrus", [](const Special& special) { special.answer(Voskrus::inParty(special.party())); });
  list.add("TavishsGrandfather", showToGrandfather);
  list.add("GivePebbrel", [](const Special& special) { special.answer(lendPebbs(special)); });
  list.add("ReturnPebbs", [](const Special& special) { special.answer(takePebbsBack(special)); });
  list.add("GameCornerPrizeMonCheckDex", markingCatalogue(true));
  list.add("UnusedSetSeenMon", markingCatalogue(false));
}

}  // namespace kirvane::gen2
