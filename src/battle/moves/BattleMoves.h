#pragma once
#include "battle/moves/MoveEffectContext.h"

namespace kirvane {

// Carries out a move that its user is free to make, and the later turns of those that take several. All of it runs
// within a row of the queue, and inserts what is to be seen behind that row.
class BattleMoves {
 public:
  static constexpr const char* BIDE = "BIDE";

  explicit BattleMoves(BattleState& battle) : battle_(battle) {}

  void performMove(Battler user, const Battler& target, MoveSlot moveInst, bool isCalled = false);
  void callMove(const Battler& user, const Battler& target, const std::string& move);  // it costs no PP
  void continueTrapping(Battler user, const Battler& target);
  void continueBide(Battler user, const Battler& target);
  void selfDestruct(const Battler& user);

  // The one way in which a move takes HP. Gives what counts as dealt: against a substitute, all of it. Whoever calls it
  // sees to the faint.
  int applyDamage(Battler target, int damage);
  void faintIfDown(const Battler& battler);

  static std::string storingLine(const Battler& user);

 private:
  bool costsPP(const Battler& user, const MoveSlot& moveInst) const;
  bool announce(Battler user, const MoveDef& move, const MoveSlot& moveInst, const EffectRecord& record);
  void passOn(const MoveEffectContext& use, const EffectRecord& record);
  bool mustCharge(const MoveEffectContext& use, bool isCalled) const;
  void charge(const MoveEffectContext& use, const EffectRecord::Charge& how);
  void resolve(const MoveEffectContext& use, const EffectRecord& record);
  void runPrimary(const MoveEffectContext& use, const EffectRecord& record);
  int hitSubstitute(Battler target, int damage);

  BattleState& battle_;
  int callDepth_ = 0;  // how many moves have called the one that runs
};

}  // namespace kirvane
