#pragma once
#include "battle/gen2/Battle.h"
#include "battle/gen2/rules/Damage.h"

namespace kirvane::gen2 {

// What a blow is known by, where anything is.
struct Blow {
  BattleMove move{};
  std::string moveId{};
  std::optional<bool> critical{};
  std::optional<int> effectiveness{};
  std::string kind{};  // of hitKind; one that skips the formula has none, and is countered as a physical one
};

// How the screen shows a loss of HP that is no blow.
struct HurtShown {
  const char* anim = nullptr;
  bool onOwnTurn = false;  // the animation runs from the side that is hurt
  std::string animMove{};
};

// Whether a move hits, and every way in which HP and stat stages change.
class Hits : public BattleSubject {
 public:
  using BattleSubject::BattleSubject;

  bool accuracyRoll(const BattleMove& move, const Monster& attacker, const Monster& defender,
                    std::optional<int> accuracy = {});  // the move's own, unless given
  bool vanillaAccuracyRoll(int accuracy, const Monster& attacker, const Monster& defender);
  int moveAccuracy(int accuracy, const Monster& defender) const;
  // One time in four the foe's move that only lames or weakens fails by itself.
  bool aiRandomFail(const Monster& attacker, const Monster& defender);

  // The stats as they stand in the records, with types and stages and nothing else of the field.
  DamageOptions plainOptions(const Monster& attacker, const Monster& defender, const BattleMove& move);
  // One hit by the formula. Its `damage` is what has arrived, also on a substitute.
  DamageInfo hitOnce(const Monster& attacker, const Monster& defender, const BattleMove& move, int power,
                     const std::string& moveId);
  int dealDamage(const Monster& attacker, Monster defender, int damage, const Blow& blow = {});
  // Past any substitute, and with no holding on. The line, if there is one, comes first.
  void hurt(Monster monster, int amount, const std::string& line = "", const HurtShown& shown = {});
  int heal(Monster monster, int amount, const std::string& anim = "");  // gives what it has gained
  void selfdestructUser(Monster attacker);

  bool changeStage(const Monster& target, const std::string& stat, int stages);
  bool changeStageAgainstMist(const Monster& attacker, const Monster& target, const std::string& stat, int stages);

 private:
  bool rollCritical(const Monster& attacker, const BattleMove& move, const std::string& moveId, bool heldBoost);
  DamageInfo damageOf(const Monster& attacker, const Monster& defender, const Blow& blow, const DamageOptions& options);
  int hitSubstitute(const Monster& defender, int damage);
};

}  // namespace kirvane::gen2
