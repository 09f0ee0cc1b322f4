#pragma once
#include "battle/moves/EffectRecord.h"
#include "kirvane/rules/Catching.h"
#include "kirvane/rules/Damage.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

class BattleState;

// The one place where a battle asks the rules, so that mods can step in, and where what they answer is checked.
class BattleRules {
 public:
  explicit BattleRules(BattleState& battle) : battle_(battle) {}

  // Each is absent for what the dataset lacks.
  MoveDef moveDef(const Table& moveInst) const;
  EffectRecord effectRecord(const std::string& effect) const;
  BallRecord ballDef(const std::string& ball) const;
  std::optional<std::string> statusLabel(const Monster& mon) const;

  bool accuracyRoll(const MoveDef& move, const Battler& user, const Battler& target) const;
  Blow computeDamage(const Battler& user, const Battler& target, const MoveDef& move,
                     const DamageOptions& options = {}) const;
  CatchResult catchAttempt(const std::string& ball, std::optional<int> rateOverride = {}) const;
  // In percent; unknown where a mod decides.
  std::optional<double> catchChance(const std::string& ball, std::optional<int> rateOverride = {}) const;

 private:
  BallThrow throwAt(const std::string& ball, const Monster& mon, const Species& species,
                    std::optional<int> rateOverride) const;

  BattleState& battle_;
};

}  // namespace kirvane
