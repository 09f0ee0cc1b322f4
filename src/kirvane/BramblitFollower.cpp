/*
 * Tracks the starter's happiness and mood in the save and derives its feeling from them. Events
 * reach modifyHappiness(), which first makes sure that they concern the starter, then applies the
 * amounts from effectOf(). Steps reach countStep(), which draws the mood back to its middle and
 * now and then passes on a walking event. Both values are clamped to 0 to 255 when read and when
 * changed by an event.
 */
#include "kirvane/BramblitFollower.h"

#include <algorithm>

#include "core/GameVersion.h"
#include "kirvane/Party.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

using Reason = BramblitFollower::Reason;

constexpr int MOST = 255, FIRST_HAPPINESS = 90, CALM = 128;
// Splits happiness into 0 to 99, 100 to 199 and 200 to 255, one band for each amount in Effect.
constexpr int HAPPINESS_BAND = 100;
constexpr int UNSURE_FROM = 50, CONTENT_FROM = 130, LOVING_FROM = 220;

struct Effect {
  std::array<int, 3> happiness;  // by band: the fonder it is, the harder to please and the more easily hurt
  int mood;
};

Effect effectOf(Reason reason) {
  switch (reason) {
    case Reason::levelUp:
    case Reason::usedItem:
      return {{5, 3, 2}, 10};
    case Reason::usedXItem:
    case Reason::usedTmHm:
      return {{1, 1, 0}, 5};
    case Reason::gymLeader:
      return {{3, 2, 1}, 5};
    case Reason::walking:
      return {{2, 1, 1}, 0};
    case Reason::deposited:
      return {{-3, -3, -5}, -30};
    case Reason::fainted:
      return {{-1, -1, -1}, -20};
    case Reason::poisonFaint:
    case Reason::carelessTrainer:
      return {{-5, -5, -10}, -30};
    // Of the listed reasons, trade is the one that ends here.
    default:
      return {{-10, -10, -20}, -60};
  }
}

int byteOf(const Table& save, const Name& field, int otherwise) {
  // The clamp also guards the band index: a stored 400 would otherwise point past the three
  // amounts.
  return std::clamp(save.get(field).integer(otherwise), 0, MOST);
}

int happinessOf(const Table& save) {
  return byteOf(save, "bramblitHappiness"_n, FIRST_HAPPINESS);
}

int moodOf(const Table& save) {
  return byteOf(save, "bramblitMood"_n, CALM);
}

Monster starterOf(const Table& save, bool mayHaveFainted) {
  for (const Monster& member : Party(save.get("party"_n)))
    if (BramblitFollower::isStarterBramblit(save, member) && (mayHaveFainted || !member.isFainted())) return member;
  return {};
}

}  // namespace

bool BramblitFollower::isStarterBramblit(const Table& save, const Monster& monster) {
  if (!GameVersion::isCorsel() || monster.species() != SPECIES) return false;
  const Table player = save.table("player"_n);
  // Name and id must both match the player's, so one caught by another trainer doesn't count.
  return monster.get("ot"_n).is(player.get("name"_n)) && monster.get("otId"_n).is(player.get("id"_n));
}

bool BramblitFollower::starterInParty(const Table& save) {
  return !starterOf(save, true).absent();
}

Monster BramblitFollower::starterOnItsFeet(const Table& save) {
  return save.get("bramblitInBall"_n).truthy() ? Monster() : starterOf(save, false);
}

void BramblitFollower::modifyHappiness(Table save, Reason reason, const Monster& monster) {
  if (monster.absent() ? !starterInParty(save) : !isStarterBramblit(save, monster)) return;
  const Effect effect = effectOf(reason);
  const int happiness = happinessOf(save);
  // At 195 a level-up falls in the middle band and gives 198; at 250 a deposit falls in the top
  // one and gives 245.
  save.set("bramblitHappiness"_n, std::clamp(happiness + effect.happiness[happiness / HAPPINESS_BAND], 0, MOST));
  save.set("bramblitMood"_n, std::clamp(moodOf(save) + effect.mood, 0, MOST));
}

void BramblitFollower::countStep(Table save) {
  if (starterOnItsFeet(save).absent()) return;
  // The counter runs from 0 to 255 and wraps, so the walking event comes once in 256 steps.
  const int mood = moodOf(save), steps = (byteOf(save, "bramblitWalkSteps"_n, 0) + 1) % (MOST + 1);
  // One point towards 128 from either side: 120 becomes 121, 130 becomes 129, and 128 stays.
  save.set("bramblitMood"_n, mood + std::clamp(CALM - mood, -1, 1));
  save.set("bramblitWalkSteps"_n, steps);
  if (steps == 0) modifyHappiness(save, Reason::walking);
}

BramblitFollower::Feeling BramblitFollower::feeling(const Table& save, const Monster& starter) {
  // A status condition outranks all happiness and mood.
  if (starter.status()) return starter.status() == Status::SLEEP ? Feeling::sleepy : Feeling::unwell;
  // Mood counts as its distance from 128. The starting values give 90 + 128 - 128 = 90, which is
  // unsure; with a mood of 60 it is 22, which is cross.
  const int spirits = happinessOf(save) + moodOf(save) - CALM;
  if (spirits < UNSURE_FROM) return Feeling::cross;
  if (spirits < CONTENT_FROM) return Feeling::unsure;
  return spirits < LOVING_FROM ? Feeling::content : Feeling::loving;
}

bool BramblitFollower::isFollowingDisabled(const Table& overworld) {
  return GameVersion::isCorsel() && overworld.get("bramblitBrennockSleepScene"_n).truthy();
}

}  // namespace kirvane
