#pragma once
#include "battle/moves/EffectRecord.h"
#include "kirvane/rules/BattleBasics.h"
#include "kirvane/rules/MoveDef.h"

namespace kirvane {

class BattleQueue;
class BattleState;

// One use of a move, as every stage of its effect gets it: ours and a mod's alike. What mods can call on it is in
// MoveEffectContextFace.cpp.
class MoveEffectContext : public Record {
 public:
  using Record::Record;
  static MoveEffectContext makeCtx(BattleState& battle, const Battler& user, const Battler& target, const MoveDef& move,
                                   const MoveSlot& moveInst, bool isCalled);

  BattleState& battle() const;  // raises Error when a mod has put something else there
  BattleBasics basics() const { return BattleBasics(get("battle"_n)); }
  BattleQueue& queue() const;
  Table data() const { return table("data"_n); }
  Rng rng() const { return Rng(get("rng"_n)); }
  Ruleset ruleset() const { return Ruleset(get("ruleset"_n)); }
  Battler user() const { return Battler(get("user"_n)); }
  Battler target() const { return Battler(get("target"_n)); }
  MoveDef move() const { return MoveDef(get("move"_n)); }
  MoveSlot moveInst() const { return MoveSlot(get("moveInst"_n)); }
  bool thrashing() const { return get("thrashing"_n).truthy(); }  // a later turn of a rampage
  void thrashing(bool is) { set("thrashing"_n, is); }

  // What the strikes have done, from `afterDamage` on.
  struct Strikes {
    int rawDamage = 0;  // of one
    int totalDealt = 0;
    int hits = 0;
    bool brokeSub = false;
    Value hitSfx;
  };
  Strikes strikes() const;
  void strikes(const Strikes& done);

  // Runs a stage of that record. Where a mod's function fails, ours for this move's effect takes its place. Nothing
  // when there was none to answer.
  std::optional<Values> ask(const EffectRecord& record, const Name& stage, const Value& more = {}) const;

  // A line of the cartridge that names this battler.
  std::string lineOn(const Battler& who, const std::string& label, std::string_view fallback) const;
  std::string missedLine() const;
  std::string immuneLine() const;
  EffectResult failure() const { return EffectResult::refusal(moveFailsLine(data())); }

  void say(const std::string& line) const;
  void giveUp(const Value& line = {}) const;         // the move's animation is not shown; a text is said instead
  int damage(const Battler& who, int amount) const;  // and it faints if that was all it had
  void recoil(int share) const;                      // the user takes that part of what it has dealt
  bool accuracyRoll() const;
  // Outside link play, a quarter of the enemy's attempts to lower a stat come to nothing. Draws only for those.
  bool enemyFumbles() const;

 private:
  static Table operations();
};

}  // namespace kirvane
