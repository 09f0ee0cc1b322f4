#pragma once
#include <array>
#include <string>

#include "battle/gen2/records/BattleWords.h"
#include "core/gen2/Wave.h"

namespace kirvane::gen2 {

// One of a thing for each side.
template <class T>
struct PerCamp {
  T player{}, enemy{};
  T& operator[](Camp camp) { return camp == Camp::player ? player : enemy; }
  const T& operator[](Camp camp) const { return camp == Camp::player ? player : enemy; }
  bool operator==(const PerCamp&) const = default;
};

// What an animation knows of the battle. Its runner and both pools share one.
struct AnimEnv {
  int battleTurn = 0;  // 0 while the player attacks
  std::string animId{};
  std::string ballPalette{};  // of the ball that is thrown, if one is
  bool sgb = false;           // it only picks other palette bytes
  PerCamp<bool> flying{};     // off the field, in the middle of a move of two turns

  Camp attacker() const { return battleTurn == 0 ? Camp::player : Camp::enemy; }
};

// An operand of a script is a number from 0 in one of the constants' lists, or already the name.
inline std::string nameInOrder(const Table& order, const Value& operand) {
  if (operand.kind() != Kind::number) return operand.text();
  return order.get(Value(operand.number() + 1)).text(operand.shown());
}

}  // namespace kirvane::gen2
