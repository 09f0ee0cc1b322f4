#pragma once
#include "kirvane/Monster.h"

namespace kirvane {

class BattleState;

// Pays the experience for the enemy, and shows what it brings: levels, stats and moves.
class ExpAward {
 public:
  explicit ExpAward(BattleState& battle) : battle_(battle) {}

  enum class Announce { no, plain, expAll };

  void awardExp();
  void applyShare(const Monster& mon, int split, Announce announce);
  void learnMove(const Monster& mon, const std::string& move);

 private:
  Table awardContext() const;
  void vanillaExpAward(const Table& context);
  bool isTraded(const Monster& mon) const;
  void showLevel(const Monster& mon, int level);

  BattleState& battle_;
};

}  // namespace kirvane
