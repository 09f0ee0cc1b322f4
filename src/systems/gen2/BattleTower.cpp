// Who may enter the tower, and what a winner gets.
#include "systems/gen2/BattleTower.h"

#include <algorithm>
#include <bit>
#include <set>

#include "base/Numbers.h"
#include "base/Tables.h"
#include "inventory/Bag.h"
#include "save/gen2/HallOfFame.h"

namespace kirvane::gen2 {

namespace {

constexpr std::string_view UBERS[] = {"ORRERON", "BRENNOCK", "OSMIRA", "PYRROW", "VERDELLE"};
// Bounds the rolling, should the skipped item come up again and again.
constexpr int MOST_REWARD_ROLLS = 64;

int storedCount(const Value& value) {
  return std::max(0, spelledInteger(value));
}

// Eggs take no part, and having none is not having the same.
template <class Trait>
bool twoShare(const std::vector<Monster>& members, Trait trait) {
  // `insert` reports false for a trait that is already there, which is the second member to have
  // it.
  std::set<std::string> seen;
  return std::ranges::any_of(members, [&](const Monster& member) {
    return !member.isEgg() && !trait(member).empty() && !seen.insert(trait(member)).second;
  });
}

}  // namespace

// Repairs the stored fields on each access. The result refers to the save's own table, so what
// callers set on it is in the save without a further step.
BattleTower::State BattleTower::state() const {
  State tower(save_.battleTowerState());
  tower.levelGroup(storedCount(tower.get("levelGroup"_n)));
  // Keeps the flags within a byte: 300 becomes 44.
  tower.saveFileFlags(storedCount(tower.get("saveFileFlags"_n)) % 256);
  if (tower.trainers().absent()) tower.trainers(Table::make());
  // Writes the value back as it was read, so that the table holds it in that form too.
  tower.reentry(tower.reentry());
  return tower;
}

void BattleTower::resetTrainers() {
  State tower = state();
  tower.trainers(Table::make());
  tower.streak(0);
}

int BattleTower::beginBattle() {
  State tower = state();
  tower.challenge(CHALLENGE_IN_PROGRESS);
  // Lowered before the addition, so that a streak at INT32_MAX stays there instead of overflowing.
  tower.streak(std::min(tower.streak(), INT32_MAX - 1) + 1);
  return tower.streak();
}

// Gives the lines to show: the header, a line for each broken rule, then the tail. Nothing at all
// when the party may enter.
std::vector<std::string> BattleTower::checkRules(const Party& party) {
  const std::vector<Monster> members = recordsOf<Monster>(party);
  // In the order of RULE_FAIL_TEXTS, which the loop below reads by the same index.
  const bool broken[] = {members.size() != PARTY_LENGTH,
                         twoShare(members, [](const Monster& member) { return member.species(); }),
                         twoShare(members, [](const Monster& member) { return member.item().value_or(""); }),
                         std::ranges::any_of(members, &Monster::isEgg)};
  std::vector<std::string> labels{RULE_HEADER_TEXT};
  for (size_t rule = 0; rule < RULE_FAIL_TEXTS.size(); rule++)
    if (broken[rule]) labels.push_back(RULE_FAIL_TEXTS[rule]);
  if (labels.size() == 1) return {};
  labels.push_back(RULE_TAIL_TEXT);
  return labels;
}

Table BattleTower::levelGroupRows() const {
  Table rows = Table::make();
  // Before the Hall of Fame only the first groups are open.
  for (int group = 1, open = HallOfFame::hasEntered(save_) ? MAX_LEVEL_GROUP : PRE_HOF_LEVEL_GROUPS; group <= open;
       group++)
    rows.append(Table::make({{"group"_n, group}, {"level"_n, group * LEVELS_PER_GROUP}}));
  return rows;
}

// True when somebody is too strong for the group. A level exactly at the group's limit still
// passes. The product is taken in 64 bits, so a large group can't overflow it.
bool BattleTower::levelCheck(const Party& party, int group) {
  return std::ranges::any_of(recordsOf<Monster>(party),
                             [&](const Monster& member) { return member.level() > int64_t{group} * LEVELS_PER_GROUP; });
}

// Names the first member that is barred, or nothing when all may enter. From the group of
// UBER_MIN_LEVEL on, nobody is.
std::optional<std::string> BattleTower::ubersCheck(const Party& party, int group) {
  if (group >= UBER_MIN_LEVEL / LEVELS_PER_GROUP) return std::nullopt;
  for (const Monster& member : party)
    if (std::ranges::count(UBERS, member.species()) && member.level() < UBER_MIN_LEVEL) return member.species();
  return std::nullopt;
}

// What a roll shoots over the run falls back onto its first items, which therefore come more often.
std::optional<std::string> BattleTower::rollReward(const Table& itemOrder, const Dice& dice) {
  const int low = positionIn(itemOrder, MIN_REWARD), high = positionIn(itemOrder, MAX_REWARD);
  // Positions count from 1, so 0 means that an end of the run isn't in the list.
  if (low == 0 || high == 0) return std::nullopt;
  // The roll is over the next power of two. With 6 items it is 8: remainders 6 and 7 fall back to
  // 0 and 1, so the first two items come twice as often as the others.
  const int span = std::max(1, high - low + 1), mask = std::bit_ceil<unsigned>(span);
  for (int tries = 0; tries < MOST_REWARD_ROLLS; tries++)
    if (const std::string item = itemOrder.get(low + dice.oneTo(mask) % mask % span).text(); item != SKIPPED_REWARD)
      return item;
  // Reached only if each roll gave the skipped item.
  return MIN_REWARD;
}

bool BattleTower::rewardFits(int slots, int capacity, std::optional<int> held) {
  // Either a free slot or a stack with room for the whole reward will do. With no stack and no
  // free slot it doesn't fit.
  return slots < capacity || (held && *held <= Bag::STACK - REWARD_QUANTITY);
}

std::string BattleTower::rewardOnOffer(const Table& data) const {
  const std::string reward = state().reward().value_or(FALLBACK_REWARD);
  const Bag bag(save_, data);
  const std::optional<int> held = bag.has(reward) ? std::optional(bag.count(reward)) : std::nullopt;
  // What is held already goes onto its stack, however many slots are free.
  const int capacity = held ? 0 : bag.capacity();
  return rewardFits(bag.slots(Bag::MAIN_POCKET), capacity, held) ? reward : FALLBACK_REWARD;
}

}  // namespace kirvane::gen2
