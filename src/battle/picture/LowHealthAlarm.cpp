/*
 * Decides once per `advance` whether the alarm should sound and carries that over to the sound
 * loop, either directly or through a hook that may replace the built-in handling. The last
 * decision is kept in the effect fields of the battle's face, and the next decision reads it back.
 */
#include "battle/picture/LowHealthAlarm.h"

#include <algorithm>

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/picture/EffectRecords.h"
#include "battle/queue/HpDrain.h"
#include "core/Timing.h"
#include "hooks/Runtime.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

const std::string ALARM_LOOP = "Low_Health_Alarm";

void soundAlarm(const Table& data, bool on) {
  on ? Sound::startLoop(data, ALARM_LOOP) : Sound::stopLoop(ALARM_LOOP);
}

}  // namespace

// It starts only when the bar has come to rest, but once it sounds it follows the bar down. Healing cuts it at once.
bool LowHealthAlarm::lowHealthAlarmActive() const {
  // A mod's answer comes before every other condition, even the disabling after a victory.
  if (const auto answer = battle_.byMod<bool>("lowHealthAlarmActive"_n)) return *answer;
  const Battler player = battle_.player();
  const Monster mon = player.mon();
  const int left = mon.hp(), maxHp = std::max(1, mon.maxHp());
  const auto isRed = [&](int hp) { return Timing::hpBarPixels(hp, maxHp) < PaletteFX::YELLOW_FROM; };
  if (!isRed(left)) return false;
  const int shown = HpDrain::shownNumber(player);
  if (!isRed(shown) || std::max(left, shown) <= 0) return false;
  const EffectFields fields(battle_.face());
  // With the bar at 9 and the true value at 4, a silent alarm waits, while one already on goes on.
  if (shown > left && !fields.alarmOn()) return false;

  const Variant variant = battle_.variant();
  const Scenery scenery = battle_.scenery();
  return !variant.isSafari() && !variant.demo() && !battle_.course().decided() && !fields.alarmDisabled() &&
         !scenery.showPlayerBack() && scenery.introSlide() <= 0 && !player.fainted();
}

void LowHealthAlarm::advance() {
  // This has to come before the field is written, since the answer depends on the previous state.
  const bool on = lowHealthAlarmActive();
  EffectFields fields(battle_.face());
  const bool was = fields.alarmOn();
  if (on != was) fields.alarmOn(on);
  if (!Runtime::wantsHook("battle.low_health_alarm"_n)) {
    // A start is repeated in each step while the alarm is on; a stop is sent once, when it goes
    // off.
    if (on || was) soundAlarm(battle_.data(), on);
    return;
  }
  const auto builtIn = [data = battle_.data()](const Values& given) {
    soundAlarm(data, Table(given[0]).get("on"_n).truthy());
    return Values{};
  };
  Runtime::call("battle.low_health_alarm"_n, builtIn, {Table::make({{"on"_n, on}, {"battle"_n, battle_.face()}})});
}

void LowHealthAlarm::disable() {
  EffectFields(battle_.face()).disableAlarm();
  silence();
}

void LowHealthAlarm::silence() {
  Sound::stopLoop(ALARM_LOOP);
}

}  // namespace kirvane
