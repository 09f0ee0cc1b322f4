#pragma once
#include <span>

#include "battle/gen2/Battle.h"

namespace kirvane::gen2 {

// What a handler is given. The move is paid for and announced, and has reached its target; it misses only if the
// handler rolls.
struct HandledMove {
  Battle& battle;
  Monster user, target;
  BattleMove move;
  std::string id;
  bool sureHit;

  Volatile own() const { return Volatile::of(user); }
  Volatile theirs() const { return Volatile::of(target); }
  Camp camp() const { return battle.sideOf(user); }
  bool hits(std::optional<int> accuracy = {}) const;
};

struct EffectHandler {
  const char* effect;
  void (*run)(const HandledMove&);
};
std::span<const EffectHandler> stateHandlers();   // they leave something on the field, a side or a monster
std::span<const EffectHandler> actionHandlers();  // they hurt, heal, or change who stands there

}  // namespace kirvane::gen2
