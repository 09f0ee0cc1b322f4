/*
 * Runs the day care and the hatching of eggs in the party. Its state lives in the save's "dayCare"
 * block. A deposit that completes a fitting pair decides the egg at once and starts a countdown;
 * dayCareStep runs that down and rolls until the egg is due, and collecting or declining it starts
 * the next. Each call of step moves the shared step counter, which decides when party eggs count
 * down, and otherwise goes on to the guests.
 */
#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "core/gen2/Data.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Mail.h"

namespace kirvane::gen2 {

namespace {

int compatibilityOfGuests(const Table& data, const DayCareRecord& dayCare) {
  return Breeding::compatibility(data, dayCare.man().mon(), dayCare.lady().mon(), true);
}

// Reads egg and countdown from the record, so both must be stored before the call. The parents are
// sorted by the same rule as in makeEgg.
void tellEggCreated(const Table& data, const DayCareRecord& dayCare, int compatibility) {
  if (!Runtime::wants("breeding.egg_created"_n)) return;
  Monster mother = dayCare.man().mon(), father = dayCare.lady().mon();
  if (Breeding::motherSlot(data, mother, father) == 2) std::swap(mother, father);
  Runtime::emit("breeding.egg_created"_n, Table::make({{"egg"_n, dayCare.egg()},
                                                       {"mother"_n, mother},
                                                       {"father"_n, father},
                                                       {"compatibility"_n, compatibility},
                                                       {"stepsToEgg"_n, dayCare.stepsToEgg()}}));
}

// Nobody is asked: the oldest moves make room.
void learnMovesFromDayCare(const Table& data, Monster monster, const Breeding::Growth& growth) {
  MoveList moves = monster.ensureMoves();
  // Moves it already knows are passed over, so they don't push others out.
  for (const std::string& move : monster.speciesIn(data).movesBetween(growth.from, growth.to))
    if (!moves.has(move)) moves.push(MoveEntry::fresh(Data(data).moves(), move));
}

// At its new level and fully healed. What it had earned beyond that level is lost, but nobody comes back with less than
// they came with.
Monster grownUp(const Table& data, const Monster& guest, const Breeding::Growth& growth) {
  Monster monster = Mon::make(data, guest.species(), growth.to, MonOptions::of(guest));
  if (monster.absent()) return {};
  monster.takeOver(guest, {"experience", "hp"});
  // Without a new level nothing may be lost: if the level starts at 1000 and the guest came with
  // 1200, it keeps at least 1200.
  if (growth.levels() == 0) monster.experience(std::max(monster.experience(), guest.experience()));
  learnMovesFromDayCare(data, monster, growth);
  monster.cure();
  monster.restorePp();
  return monster;
}

void beginNextEgg(const Table& data, const Save& save, const EggOptions& options) {
  // The old egg is cleared first, because initBreeding leaves the record as it is when the pair no
  // longer fits.
  DayCareRecord record = DayCareRecord::of(save);
  record.egg({});
  record.hasEgg(false);
  Breeding::initBreeding(data, save, options);
}

}  // namespace

DayCareRecord DayCareRecord::of(const Save& save) {
  if (save.absent()) return {};
  DayCareRecord record(save.block("dayCare"_n));
  record.ensure("man"_n);
  record.ensure("lady"_n);
  // Writing back what was read stores the default for a field that is missing, so an older or new
  // block ends up complete.
  record.compatible(record.compatible());
  record.hasEgg(record.hasEgg());
  record.stepsToEgg(record.stepsToEgg());
  return record;
}

DayCareSide Breeding::side(const Save& save, std::string_view which) {
  return which == SIDES[1] ? dayCare(save).lady() : dayCare(save).man();
}

std::optional<bool> Breeding::engineFlag(const Save& save, int id) {
  if (id == ENGINE_DAY_CARE_MAN_HAS_EGG) return dayCare(save).hasEgg();
  if (id == ENGINE_DAY_CARE_MAN_HAS_MON) return !dayCare(save).man().mon().absent();
  if (id == ENGINE_DAY_CARE_LADY_HAS_MON) return !dayCare(save).lady().mon().absent();
  return std::nullopt;
}

// Asking also marks the visit, so a second call gives false.
bool Breeding::takeIntro(const Save& save, std::string_view which) {
  DayCareSide visited = side(save, which);
  if (visited.absent() || visited.introSeen()) return false;
  visited.introSeen(true);
  return true;
}

Result<void> Breeding::canOpenDeposit(const Save& save) {
  // Eggs and fainted members count towards the two; whether someone able to fight stays behind is
  // judged in canDeposit.
  if (save.party().length() < 2) return Failure{REFUSE_LAST_MON};
  return {};
}

// The order of the tests decides which refusal is heard when several apply. The last-alive test is
// given the position, since the one leaving mustn't count as staying.
Result<void> Breeding::canDeposit(const Save& save, std::string_view which, int partyIndex) {
  if (save.absent()) return Failure{REFUSE_NO_MON};
  if (!side(save, which).mon().absent()) return Failure{REFUSE_OCCUPIED};
  if (auto enough = canOpenDeposit(save); !enough) return enough;
  const Monster monster = save.party().at(partyIndex);
  if (monster.absent()) return Failure{REFUSE_NO_MON};
  if (monster.isEgg()) return Failure{REFUSE_EGG};
  if (save.party().healthyCount(partyIndex) == 0) return Failure{REFUSE_LAST_ALIVE};
  if (Mail::monHoldsMail(monster)) return Failure{REFUSE_MAIL};
  return {};
}

Result<Monster> Breeding::deposit(const Table& data, const Save& save, std::string_view which, int partyIndex,
                                  const EggOptions& options) {
  if (const auto allowed = canDeposit(save, which, partyIndex); !allowed) return allowed.failure();
  // Nothing has changed up to here. The guest must be stored before initBreeding, which looks at
  // both sides.
  const Monster monster = Mail::takeFromParty(save, partyIndex);
  side(save, which).mon(monster);
  initBreeding(data, save, options);
  return monster;
}

Breeding::Growth Breeding::levelGrowth(const Table& data, const DayCareSide& side) {
  const Monster guest = side.mon();
  if (guest.absent()) return {};
  const int left = std::max(guest.level(), 1);
  // Never below the level it came with, even if its experience is worth less. A guest left at 20
  // with experience for 23 gives 20 and 23, three levels, for which retrievePrice asks 100 + 3 *
  // 100 = 400.
  return {left, std::max(left, Mon::levelForExperience(Mon::growthOf(data, guest), guest.experience()))};
}

int Breeding::retrievePrice(int levelsGrown) {
  return WITHDRAW_FEE + WITHDRAW_FEE_PER_LEVEL * std::max(levelsGrown, 0);
}

Breeding::Withdrawal Breeding::canWithdraw(const Table& data, const Save& save, std::string_view which) {
  if (side(save, which).mon().absent()) return {REFUSE_NO_MON};
  const int price = retrievePrice(levelGrowth(data, side(save, which)).levels());
  // Money is tested before room, so a player short of both hears about the money.
  if (save.player().money() < price) return {REFUSE_NO_MONEY, price};
  return {save.party().full() ? REFUSE_PARTY_FULL : nullptr, price};
}

Breeding::Withdrawal Breeding::withdraw(const Table& data, const Save& save, std::string_view which) {
  Withdrawal withdrawal = canWithdraw(data, save, which);
  if (!withdrawal) return withdrawal;
  DayCareSide left = side(save, which);
  Save::Player player = save.player();
  // Built before anything is paid or moved, so a guest that can't be rebuilt stays where it is.
  withdrawal.mon = grownUp(data, left.mon(), levelGrowth(data, left));
  if (withdrawal.mon.absent()) return {REFUSE_NO_MON};
  player.money(std::max(player.money(), withdrawal.price) - withdrawal.price);
  save.block("party"_n).append(withdrawal.mon);
  left.mon({});
  // The pair is broken up and the countdown stops. An egg already due is left alone and can still
  // be collected.
  dayCare(save).compatible(false);
  return withdrawal;
}

bool Breeding::initBreeding(const Table& data, const Save& save, const EggOptions& options) {
  DayCareRecord record = dayCare(save);
  const Monster mon1 = record.man().mon(), mon2 = record.lady().mon();
  if (mon1.absent() || mon2.absent()) return false;
  const int value = compatibilityOfGuests(data, record);
  // Turned away before the record is touched.
  if (value == 0 || value == TOO_ALIKE) return false;
  record.compatible(true);
  // Throws away bytes below 150, so the countdown starts between 150 and 255. Each discarded byte
  // is a draw, and dice that never reach 150 would never end the loop.
  do record.stepsToEgg(options.dice.byte());
  while (record.stepsToEgg() < MIN_STEPS_TO_EGG);
  const Save::Player player = save.player();
  // Drawn after the countdown. Name and id fall back on the save separately, so one may be given
  // without the other.
  record.egg(makeEgg(data, mon1, mon2,
                     {options.dice, options.playerName ? options.playerName : player.name(),
                      options.playerId ? options.playerId : player.id()}));
  tellEggCreated(data, record, value);
  return true;
}

Result<Monster> Breeding::collectEgg(const Table& data, const Save& save, const EggOptions& options) {
  DayCareRecord record = dayCare(save);
  if (!record.hasEgg()) return Failure{REFUSE_NO_MON};
  if (save.party().full()) return Failure{REFUSE_PARTY_FULL};
  const Monster egg = record.egg();
  if (egg.absent()) return Failure{REFUSE_NO_MON};
  // Goes into the party before beginNextEgg clears the record and, if the pair is still there,
  // decides another.
  save.block("party"_n).append(egg);
  beginNextEgg(data, save, options);
  return egg;
}

void Breeding::declineEgg(const Table& data, const Save& save, const EggOptions& options) {
  // Without an egg due nothing happens; otherwise declining would restart a running countdown.
  if (dayCare(save).hasEgg()) beginNextEgg(data, save, options);
}

bool Breeding::step(const Table& data, Save save, const Dice& dice) {
  if (save.absent()) return false;
  // The sum is made in 64 bits so that adding 1 can't overflow before it is wrapped.
  save.stepCount(flooredMod(save.stepCount() + int64_t{1}, STEP_CYCLE));
  // Party eggs count down once per cycle, when the counter stands at 128. A hatching ends the step
  // early, so the guests gain nothing from it.
  if (save.stepCount() == EGG_STEP_PHASE && doEggStep(save)) return true;
  dayCareStep(data, save, dice);
  return false;
}

bool Breeding::dayCareStep(const Table& data, const Save& save, const Dice& dice) {
  DayCareRecord record = dayCare(save);
  for (Monster guest : {record.man().mon(), record.lady().mon()})
    if (!guest.absent() && guest.level() < MAX_LEVEL)
      guest.experience(std::min(guest.experience(), MAX_DAY_CARE_EXP - 1) + 1);
  if (!record.compatible()) return false;
  record.stepsToEgg(flooredMod(record.stepsToEgg() - int64_t{1}, 256));
  if (record.stepsToEgg() != 0) return false;
  // Unlike the first countdown this takes any byte. A 0 goes round to 255 on the next step and so
  // lasts 256 steps.
  record.stepsToEgg(dice.byte());
  // Rated anew at each roll, so a mod's answer may change during the stay.
  const int chance = eggChance(compatibilityOfGuests(data, record));
  // With a chance of 80 the bytes 0 to 79 succeed.
  if (dice.byte() >= chance) return false;
  // Stops the countdown while the egg waits; collectEgg or declineEgg sets it going again.
  record.compatible(false);
  record.hasEgg(true);
  return true;
}

// Those behind one that is ready wait a round, so that two never hatch at once.
bool Breeding::doEggStep(const Save& save) {
  for (Monster member : save.party()) {
    if (!member.isEgg()) continue;
    // A count of 0 goes round to 255 instead of below zero.
    member.eggSteps(flooredMod(member.eggSteps() - int64_t{1}, 256));
    if (member.eggSteps() == 0) return true;
  }
  return false;
}

std::optional<int> Breeding::stepsToHatch(const Monster& monster) {
  // Each count stands for a whole cycle, and steps already walked in the current one aren't taken
  // off.
  return monster.isEgg() ? std::optional(flooredMod(monster.eggSteps(), 256) * STEP_CYCLE) : std::nullopt;
}

std::vector<int> Breeding::readyToHatch(const Save& save) {
  std::vector<int> ready;
  const Party party = save.party();
  for (int index = 1; index <= party.length(); index++)
    if (stepsToHatch(party.at(index)) == 0) ready.push_back(index);
  return ready;
}

std::optional<Breeding::Hatched> Breeding::hatch(const Table& data, Save save, int index,
                                                 const std::optional<std::string>& nickname, Mon::CatchSite where) {
  Party party = save.party();
  const Monster egg = party.at(index);
  // Only being an egg is tested, not its remaining count, so the caller picks the moment, as with
  // readyToHatch.
  if (!egg.isEgg()) return std::nullopt;
  Monster monster =
      Mon::make(data, egg.species(), egg.get("level"_n).integer(EGG_LEVEL),
                {.dvs = egg.dvs(), .moves = egg.moves(), .nickname = nickname, .happiness = HATCH_HAPPINESS});
  if (monster.absent()) return std::nullopt;
  monster.experience(egg.get("experience"_n).integer(monster.experience()));
  // An egg without an owner's name or id takes the player's.
  monster.ot(egg.ot() ? egg.ot() : save.player().name());
  monster.otId(egg.otId() ? egg.otId() : save.player().id());
  if (Mon::hasCaughtData(save.version())) {
    where.level = Mon::CAUGHT_EGG_LEVEL;
    // A gender the caller gave is kept, while the level is always replaced by the mark for eggs.
    if (where.playerGender.absent()) where.playerGender = save.player().gender();
    Mon::setCaughtData(monster, where);
  }

  // Takes the egg's own place, so the others keep their positions.
  party.set(index, monster);
  save.markVoskdex(monster.species());
  return Hatched{monster, egg, monster.species() == roles::STORY_HATCHLING};
}

}  // namespace kirvane::gen2
