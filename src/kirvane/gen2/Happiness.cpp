/*
 * Moves a monster's friendship for events and for walking, and tells the mods. An event is looked
 * up in CHANGES, the tier of the current value picks the amount, and moveFriendship writes the
 * clamped result. Walking skips the table: stepCycle runs at the end of a round of steps and pays
 * one point every second time, with the turn kept in the save.
 */
#include "kirvane/gen2/Happiness.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

namespace {

// Holds 0 or 1, whose turn it is, and not a number of steps.
constexpr Name WALKING_TOGGLE{"happinessStepCount"};

// Adds in double, so a large amount cannot overflow before the clamp. The delta sent is what was
// really gained: 253 with 5 added stops at 255 and reports 2.
int moveFriendship(Monster monster, int by, const Value& event, const char* reason) {
  const int from = monster.happiness(), to = static_cast<int>(std::clamp<double>(1.0 * from + by, 0, Happiness::MAX));
  monster.happiness(to);
  if (Runtime::wants("happiness.changed"_n))
    Runtime::emit("happiness.changed"_n, Table::make({{"mon"_n, monster},
                                                      {"event"_n, event},
                                                      {"reason"_n, reason},
                                                      {"from"_n, from},
                                                      {"to"_n, to},
                                                      {"delta"_n, 1.0 * to - from}}));
  return to;
}

bool nextRoundPays(const Save& save) {
  return save.get(WALKING_TOGGLE).integer() & 1;
}

}  // namespace

// Events can be given by number, so the order of the rows is part of their meaning: 18 is
// GROOMING. The three amounts are for values below 100, from 100 to 199, and from 200 up.
const std::array<Happiness::Change, Happiness::NUM_EVENTS> Happiness::CHANGES{{
    {GAINLEVEL, {5, 3, 2}},        {USEDITEM, {5, 3, 2}},
    {USEDXITEM, {1, 1, 0}},        {GYMBATTLE, {3, 2, 1}},
    {LEARNMOVE, {1, 1, 0}},        {FAINTED, {-1, -1, -1}},
    {POISONFAINT, {-5, -5, -10}},  {BEATENBYSTRONGFOE, {-5, -5, -10}},
    {"OLDERCUT1", {1, 1, 1}},      {"OLDERCUT2", {3, 3, 1}},
    {"OLDERCUT3", {5, 5, 2}},      {"YOUNGCUT1", {1, 1, 1}},
    {"YOUNGCUT2", {3, 3, 1}},      {"YOUNGCUT3", {10, 10, 4}},
    {BITTERPOWDER, {-5, -5, -10}}, {GNARLROOT, {-10, -10, -15}},
    {ROUSEHERB, {-15, -15, -20}},  {GROOMING, {3, 3, 1}},
    {GAINLEVELATHOME, {10, 6, 4}},
}};

std::optional<int> Happiness::eventIndex(const Value& event) {
  if (event.kind() == Kind::number) return wholeNumber(event, 1, NUM_EVENTS);
  constexpr std::string_view PREFIX = "HAPPINESS_";
  const std::string id = event.text();
  const auto row = std::ranges::find(CHANGES, id.substr(id.starts_with(PREFIX) ? PREFIX.size() : 0), &Change::event);
  return row == CHANGES.end() ? std::nullopt : std::optional<int>(row - CHANGES.begin() + 1);
}

// The value before the change picks the amount: POISONFAINT takes 5 at 199 but 10 at 200.
std::optional<int> Happiness::delta(const Value& event, int current) {
  const auto index = eventIndex(event);
  return index ? std::optional(CHANGES[*index - 1].steps[tier(current) - 1]) : std::nullopt;
}

// A result means that the event applied, not that the value moved: at 255 a gain still returns
// 255.
std::optional<int> Happiness::change(Monster monster, const Value& event) {
  const auto by = delta(event, monster.happiness());
  if (monster.absent() || monster.isEgg() || !by) return std::nullopt;
  return moveFriendship(monster, *by, event, "event");
}

// Both places must be known and are compared as landmark bytes; otherwise it is an ordinary level.
const char* Happiness::levelUpEvent(const Monster& monster, std::optional<int> landmark) {
  const auto home = monster.caught().location;
  return home && landmark && Mon::landmarkByte(*home) == Mon::landmarkByte(*landmark) ? GAINLEVELATHOME : GAINLEVEL;
}

std::optional<int> Happiness::levelUp(const Monster& monster, std::optional<int> landmark) {
  return change(monster, levelUpEvent(monster, landmark));
}

// Counts members the event applied to, even where the amount was 0. Fainted ones are passed over
// unless asked for.
int Happiness::changeParty(const Party& party, const Value& event, bool includeFainted) {
  int changed = 0;
  for (const Monster& member : recordsOf<Monster>(party))
    changed += (includeFainted || !member.isFainted()) && change(member, event);
  return changed;
}

bool Happiness::stepCycle(Save save) {
  if (save.absent()) return false;
  const bool pays = nextRoundPays(save);
  // Flipped before the turn is used, so both kinds of round hand over to the other.
  save.set(WALKING_TOGGLE, pays ? 0 : 1);
  if (!pays) return false;
  // Those at the maximum are left out, which spares listeners a change of 0. The round counts as
  // paid even if nobody gained.
  for (const Monster& member : recordsOf<Monster>(save.party()))
    if (!member.isEgg() && member.happiness() < MAX) moveFriendship(member, 1, {}, "step");
  return true;
}

// The rest of this round, plus a whole one if this round does not pay. With rounds of 256 steps,
// 200 steps into a paying round leave 56; the result is never 0.
int Happiness::stepsToGain(const Save& save) {
  return Save::STEP_CYCLE - flooredMod(save.stepCount(), Save::STEP_CYCLE) +
         (nextRoundPays(save) ? 0 : Save::STEP_CYCLE);
}

// A fainted monster counts too; an empty party or one of eggs alone gives nothing.
std::optional<int> Happiness::firstMon(const Party& party) {
  for (int position = 1; position <= party.length(); position++)
    if (const Monster member = party.at(position); !member.absent() && !member.isEgg()) return position;
  return std::nullopt;
}

}  // namespace kirvane::gen2
