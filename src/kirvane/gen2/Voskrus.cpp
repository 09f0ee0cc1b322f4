/*
 * Passes a virus around the party and wears it off by the day. give looks for the first infected
 * member: with one, the virus can only spread from there, and without one a member may catch it
 * afresh. Both ways end in infect, which writes the byte. checkTick hands the days since its last
 * call to applyTick, which counts them down.
 */
#include "kirvane/gen2/Voskrus.h"

#include <algorithm>
#include <cmath>

#include "base/Tables.h"
#include "hooks/Runtime.h"

namespace kirvane::gen2 {

namespace {

constexpr Name LAST_VIRUS_POLL{"voskrusStartDay"};
constexpr int CATCH_CHANCE = 3;  // of 256, after a byte of 0

std::optional<int> infect(const Party& party, int slot, int strain, const char* source) {
  Monster monster = party.at(slot);
  if (monster.absent()) return std::nullopt;
  // The strain settles the days: strain 6 gives 6 % 4 + 1 = 3 of them, and the byte 6 * 16 + 3 =
  // 99.
  const int days = strain % 4 + 1;
  monster.voskrus(strain * 16 + days);
  if (Runtime::wants("voskrus.infected"_n))
    Runtime::emit("voskrus.infected"_n, Table::make({{"party"_n, party},
                                                     {"slot"_n, slot},
                                                     {"mon"_n, monster},
                                                     {"strain"_n, strain},
                                                     {"days"_n, days},
                                                     {"source"_n, source}}));
  return slot;
}

// It passes over those who have it, and the first clean one gets the strain of its neighbour. The cartridge looks only
// at two bits of the days, so one with four days left stops it just as a cured one does.
std::optional<int> spreadFrom(const Party& party, int first, const Dice& dice) {
  if (dice.byte() >= Voskrus::SPREAD_CHANCE) return std::nullopt;
  // The last member goes backward without drawing a second byte. Backward from slot 1 starts at 0,
  // so the loop ends at once.
  const int step = first < party.length() && dice.byte() >= Voskrus::BACKWARD_CHANCE ? 1 : -1;
  for (int slot = first + step; slot >= 1 && slot <= party.length(); slot += step) {
    const int byte = Voskrus::byteOf(party.at(slot));
    if (byte == 0) return infect(party, slot, Voskrus::strain(party.at(slot - step)), "spread");
    if (byte % 4 == 0) break;
  }
  return std::nullopt;
}

std::optional<int> contract(const Party& party, const Dice& dice) {
  if (dice.byte() != 0 || dice.byte() >= CATCH_CHANCE) return std::nullopt;
  int slot, byte;
  // A slot past the party's end is drawn again, so an empty party would never get out of here;
  // give rules that out.
  do slot = dice.byte() % 8 + 1;
  while (slot > party.length());
  if (Voskrus::strain(party.at(slot)) != 0) return std::nullopt;
  do byte = dice.byte();
  while (byte == 0);
  return infect(party, slot, byte < 16 ? 0 : byte % 8 + 1, "contracted");
}

}  // namespace

// A stored 300 folds to 44, and a missing or negative value to 0.
int Voskrus::byteOf(const Monster& monster) {
  return static_cast<int>(std::fmod(std::fmax(Value(monster.voskrus().numeric().value_or(0)).finite(), 0), 256));
}

bool Voskrus::inParty(const Party& party) {
  return std::ranges::any_of(recordsOf<Monster>(party), isInfected);
}

std::vector<int> Voskrus::applyTick(const Party& party, int elapsedDays) {
  std::vector<int> cured;
  for (int slot = 1; slot <= party.length(); slot++) {
    Monster member = party.at(slot);
    if (!isInfected(member)) continue;
    // Taking off no more than the days left keeps the strain whole: 99 after five days becomes 96,
    // not 94.
    member.voskrus(byteOf(member) - std::clamp(elapsedDays, 0, days(member)));
    if (!isInfected(member)) cured.push_back(slot);
  }
  return cured;
}

// A save with no stored day counts from today, so its first call cures nobody. Today is stored on
// each call, so that no day is taken off twice.
bool Voskrus::checkTick(Save save, const ClockStamp& now) {
  if (save.absent()) return false;
  const int elapsed = daysBetween(save.get(LAST_VIRUS_POLL).integer(now.day), now.day);
  save.set(LAST_VIRUS_POLL, now.day);
  applyTick(save.party(), elapsed);
  return elapsed > 0;
}

std::optional<int> Voskrus::give(const Party& party, bool reachedMerrick, const Dice& dice) {
  for (int slot = 1; slot <= party.length(); slot++)
    if (isInfected(party.at(slot))) return spreadFrom(party, slot, dice);
  return reachedMerrick && party.length() > 0 ? contract(party, dice) : std::nullopt;
}

std::optional<int> Voskrus::giveAfterBattle(const Save& save, const Party& party, const Dice& dice) {
  if (save.absent()) return std::nullopt;
  return give(party.absent() ? save.party() : party, save.engineFlag(ENGINE_REACHED_MERRICK), dice);
}

}  // namespace kirvane::gen2
