// Where mods hang state of their own on a battle. The built-in rules only tick the tokens.
#pragma once
#include "base/Record.h"

namespace kirvane {

class BattleToken : public Record {
 public:
  using Record::Record;
  static constexpr Name ON_RESIDUAL = "onResidual"_n, ON_EXPIRE = "onExpire"_n;  // both get the battle and the holder
  std::string id() const { return get("id"_n).shown(); }
  std::optional<double> turns() const { return get("turns"_n).numeric(); }  // without any it stays until it is removed
  void turns(double left) { set("turns"_n, left); }
};

class TokenHolder : public Record {
 public:
  using Record::Record;
  ListOf<BattleToken> tokens() const { return ListOf<BattleToken>(get("tokens"_n)); }
};

class BattleSide : public TokenHolder {
 public:
  using TokenHolder::TokenHolder;
  static constexpr int PLAYER = 1, ENEMY = 2;
  static const char* word(bool isPlayer) { return isPlayer ? "player" : "enemy"; }

  static BattleSide fresh(int index) {
    return BattleSide(make({{"index"_n, index},
                            {"battlers"_n, make()},
                            {"screens"_n, make()},
                            {"hazards"_n, make()},
                            {"tokens"_n, make()}}));
  }
  void battler(const Table& active) { ensure("battlers"_n).set(1, active); }
};

class BattleField : public TokenHolder {
 public:
  using TokenHolder::TokenHolder;
  static BattleField fresh(const Table& sides) { return BattleField(make({{"tokens"_n, make()}, {"sides"_n, sides}})); }
  Value weather() const { return get("weather"_n); }
};

}  // namespace kirvane
