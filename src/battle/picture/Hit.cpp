/*
 * Packs how a struck battler feels a move into a record of three fields and reads the kind back
 * out. The kind is stored as the number of its enumerator, and `none` is stored as an absent
 * value, so such a record gets its kind from `blink` when it is read.
 */
#include "battle/picture/Hit.h"

#include <algorithm>

#include "kirvane/rules/Battler.h"

namespace kirvane {

Hit Hit::make(HitType type, const Table& blink, const Value& sfx) {
  return Hit(Table::make({{"animType"_n, type == HitType::none ? Value() : Value(static_cast<int>(type))},
                          {"blink"_n, blink},
                          {"sfx"_n, sfx}}));
}

Table Hit::sound(std::string_view label, int pitch) {
  return Table::make({{"sound"_n, label}, {"pitch"_n, pitch}});
}

HitType Hit::damaging(bool byPlayer, bool addedEffect) {
  if (byPlayer) return addedEffect ? HitType::playerAdded : HitType::playerPlain;
  return addedEffect ? HitType::enemyAdded : HitType::enemyPlain;
}

bool Hit::followsEffect(std::string_view effect) {
  constexpr std::string_view SLOW_SHAKE_EFFECTS[] = {
      "SLEEP_EFFECT",         "POISON_EFFECT",       "CONFUSION_EFFECT",
      "DISABLE_EFFECT",       "ATTACK_DOWN1_EFFECT", "DEFENSE_DOWN1_EFFECT",
      "DEFENSE_DOWN2_EFFECT", "SPEED_DOWN1_EFFECT",  "ACCURACY_DOWN1_EFFECT"};
  return std::ranges::count(SLOW_SHAKE_EFFECTS, effect) > 0;
}

HitType Hit::type() const {
  const Value own = get("animType"_n);
  // A struck player gives `enemyPlain`, a struck enemy `playerPlain`; with nobody struck there is
  // no hit.
  if (own.absent()) return blink().absent() ? HitType::none : damaging(!Battler(blink()).isPlayer(), false);
  const int number = own.integer();
  // Numbers outside 1 to 6 read as `none`, so no value without an enumerator gets out.
  return number > 0 && number <= static_cast<int>(HitType::playerHarmless) ? HitType{number} : HitType::none;
}

}  // namespace kirvane
