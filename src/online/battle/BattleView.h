#pragma once
#include "online/protocol/BattleBoundary.h"

namespace kirvane {
class Battler;
class BattleState;
class Monster;
}  // namespace kirvane

namespace kirvane::online {

// Puts what the server says of a battle into the engine's own: its two battlers, and rows for its queue. It lasts as
// long as the battle.
class BattleView {
 public:
  explicit BattleView(BattleState& battle) : battle_(battle) {}

  // The dataset lacks a species that the server has named. Such a battle is shown in words alone, to its end.
  bool isBeyondUs() const { return isBeyondUs_; }

  void reconcileView(const BattleBoundary& boundary);  // everything is shown as it is, at once
  void queueIntro(const BattleBoundary& boundary, bool isSpectator);
  void queuePresentation(const BattleBoundary& boundary);

 private:
  Monster projectedMon(const BattleMon& wire, bool includeMoves);
  bool sameProjection(const Battler& battler, const BattleMon& wire) const;
  void reconcileBattler(bool isPlayer, const std::optional<BattleMon>& wire);
  void reconcileSafari(const BattleBoundary& boundary);

  void say(const std::string& text);
  void play(const presentation::AnimRow& row);
  void play(const presentation::DrainRow& row);
  void play(const presentation::SwitchRow& row);
  void play(const presentation::FaintRow& row);

  BattleState& battle_;
  bool isBeyondUs_ = false;
};

}  // namespace kirvane::online
