// The items that only a battle has a use for, and the flute.
#include "base/Tables.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/ItemClass.h"
#include "kirvane/Save.h"
#include "kirvane/rules/Damage.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

// The stat must be one that has a stage, since the lookup is dereferenced unchecked. At the limit
// shiftStage() reports no change, and stageChanged() isn't called.
std::string raiseStageByItem(const ItemUse& use, Stat stat) {
  const BattleStat staged = *StatStages::named(StatBlock::key(stat).text());
  Battler user = use.battle.player();
  if (!user.shiftStage(staged, 1)) return romText(use.data, "_TonicWastedText", "Nothing happened!");
  Damage::stageChanged(use.battle, user, staged);
  return Strings::get("%s's\n%s rose!", user.name(), statLabel(stat));
}

std::string idleTune(const ItemUse& use) {
  return romText(use.data, "_FluteIdleText", "Played the VOSK\nFLUTE.\fNow, that's a\ncatchy tune!");
}

ItemResult wakeAllInBattle(const ItemUse& use) {
  // Both parties and the two on the field are gathered, so the flute wakes friend and foe alike.
  std::vector<Monster> listeners = recordsOf<Monster>(Save(use.save).party());
  listeners.push_back(use.battle.player().mon());
  listeners.push_back(use.battle.enemy().mon());
  for (const Monster& foe : use.battle.enemyParty()) listeners.push_back(foe);
  bool woke = false;
  for (Monster& listener : listeners) {
    if (listener.status() != Status::SLEEP) continue;
    listener.cure();
    woke = true;
  }
  // With nobody asleep the tune is a refusal, not a use.
  if (!woke) return refusal(idleTune(use));
  return {ItemResult::flute,
          {romText(use.data, "_FlutePlayedText", "%s played the\nVOSK FLUTE.", {Save(use.save).player().name()}),
           romText(use.data, "_FluteWakesAllText", "All sleeping\nKIRVANE woke up!")}};
}

}  // namespace

ItemResult useBattleItem(const ItemUse& use, const ItemClass& item) {
  Battler user = use.battle.player();
  if (user.absent()) return notTimeFor(use);
  ItemResult result = usedWithJingle(use);
  if (item.kind == ItemClass::doll) {
    result.outcome = ItemResult::consumedEscape;
    // Against a trainer the prepared result is dropped. The doll returns here, before happiness is
    // touched.
    return use.battle.isWild() ? result : notTimeFor(use);
  }
  // This comes before the effect, so the starter's feelings change even if the stat can't rise.
  // For another monster modifyHappiness() does nothing.
  BramblitFollower::modifyHappiness(use.save, BramblitFollower::Reason::usedXItem, user.mon());
  if (item.kind == ItemClass::aim) user.xAccuracy(true);
  if (item.kind == ItemClass::nerve) user.focusEnergy(true);
  if (item.kind == ItemClass::ward) user.mist(true);
  // A wasted boost changes just the message that follows; the outcome stays that of a used item.
  if (item.kind == ItemClass::statBoost) result.afterMessages = {raiseStageByItem(use, item.stat)};
  return result;
}

// The first case that fits wins: a battle, then the sleeping follower, then a sleeper nearby, and
// at last the idle tune. Outside battle nothing is woken here; the outcome tells the caller what
// to do.
ItemResult playFlute(const ItemUse& use) {
  if (!use.battle.absent()) return wakeAllInBattle(use);
  const std::string played = romText(use.data, "_FlutePlayedText", "{PLAYER} played the\nVOSK FLUTE.");
  if (use.around.followerSleeps) return {ItemResult::fluteWakeBramblit, {played}};
  // Map and sleeper go along, so that the caller knows whom to wake.
  if (!use.around.sleeper.absent())
    return {
        .outcome = ItemResult::fluteWake, .messages = {played}, .mapId = use.around.mapId, .npc = use.around.sleeper};
  return {ItemResult::fluteField, {idleTune(use)}};
}

}  // namespace kirvane
