#pragma once
#include "base/Record.h"

namespace kirvane {

// How a move is felt once its animation is over. "Added" is a damaging move that has an effect besides.
enum class HitType { none, enemyPlain, enemyAdded, enemyHarmless, playerPlain, playerAdded, playerHarmless };

// The `hit` of a queue's row.
class Hit : public Record {
 public:
  using Record::Record;
  // `sfx` is a sound's label, or what `sound` makes.
  static Hit make(HitType type, const Table& blink = {}, const Value& sfx = {});
  static Table sound(std::string_view label, int pitch);
  static HitType damaging(bool byPlayer, bool addedEffect);
  static HitType harmless(bool byPlayer) { return byPlayer ? HitType::playerHarmless : HitType::enemyHarmless; }
  static bool followsEffect(std::string_view effect);  // one without damage that shakes the screen when it takes

  HitType type() const;                             // without one of its own, by whom it has struck
  Table blink() const { return table("blink"_n); }  // the battler that was struck
  Value sfx() const { return get("sfx"_n); }
};

}  // namespace kirvane
