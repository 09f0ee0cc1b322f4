/*
 * Names the facts kept in a monster's "volatile" table, each as a slot that reads and writes that
 * table directly. The view holds no state of its own, which is why even the methods that clear
 * things are const. Several effects are spread over two or three fields, and the `end` methods
 * clear such a group as one. Anything that stops an effect goes through them, or a leftover field
 * would still count as present.
 */
#pragma once
#include "battle/gen2/records/Slots.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// What holds of a monster only while it stands on the field. It hangs on the monster, which is the save's own, so
// nothing of it may outlive the battle.
class Volatile : public Record {
 public:
  using Record::Record;
  static constexpr Name FIELD = "volatile"_n;
  static Volatile of(Monster monster) { return Volatile(monster.ensure(FIELD)); }
  // Unlike `of`, it adds no table, so asking about a monster that is not on the field leaves no
  // trace on it.
  static Volatile peek(const Monster& monster) { return Volatile(monster.get(FIELD)); }  // to read only

  // What keeps it from acting, or from choosing.
  MarkSlot recharge() const { return {*this, "recharge"_n}; }
  MarkSlot flinched() const { return {*this, "flinched"_n}; }
  CountSlot confuseCount() const { return {*this, "confuseCount"_n}; }
  WordSlot chargeMove() const { return {*this, "chargeMove"_n}; }
  MarkSlot vanished() const { return {*this, "vanished"_n}; }
  // Says that the growing move also binds the monster. `endLocks` looks here to tell such a move
  // from one that merely grows.
  WordSlot rolloutLock() const { return {*this, "rolloutLock"_n}; }
  WordSlot rampageMove() const { return {*this, "rampageMove"_n}; }
  CountSlot rampageTurns() const { return {*this, "rampageTurns"_n}; }
  CountSlot bideTurns() const { return {*this, "bideTurns"_n}; }
  CountSlot bideStored() const { return {*this, "bideStored"_n}; }
  WordSlot bideMove() const { return {*this, "bideMove"_n}; }
  // `endLocks` touches neither this nor `disabled`; each has an `end` method of its own.
  WordSlot encore() const { return {*this, "encore"_n}; }
  CountSlot encoreTurns() const { return {*this, "encoreTurns"_n}; }
  WordSlot disabled() const { return {*this, "disabled"_n}; }
  CountSlot disabledTurns() const { return {*this, "disabledTurns"_n}; }

  // What it has done and suffered.
  WordSlot lastMove() const { return {*this, "lastMove"_n}; }
  FactSlot usedMoves() const { return {*this, "usedMoves"_n}; }
  CountSlot turnsTaken() const { return {*this, "turnsTaken"_n}; }
  CountSlot tookThisTurn() const { return {*this, "tookThisTurn"_n}; }
  WordSlot tookKind() const { return {*this, "tookKind"_n}; }
  WordSlot rampMove() const { return {*this, "rampMove"_n}; }
  CountSlot rampCount() const { return {*this, "rampCount"_n}; }
  CountSlot protectCount() const { return {*this, "protectCount"_n}; }

  // What serves it.
  CountSlot substitute() const { return {*this, "substitute"_n}; }
  MarkSlot protect() const { return {*this, "protect"_n}; }
  MarkSlot endure() const { return {*this, "endure"_n}; }
  MarkSlot curled() const { return {*this, "curled"_n}; }
  MarkSlot rage() const { return {*this, "rage"_n}; }
  MarkSlot xAccuracy() const { return {*this, "xAccuracy"_n}; }
  MarkSlot focusEnergy() const { return {*this, "focusEnergy"_n}; }
  MarkSlot mist() const { return {*this, "mist"_n}; }
  MarkSlot trapsTarget() const { return {*this, "trapsTarget"_n}; }
  // None of the `end` methods touches these three fields, so a monster that loses its turn keeps
  // what is under way.
  CountSlot futureSight() const { return {*this, "futureSight"_n}; }
  CountSlot futureSightDamage() const { return {*this, "futureSightDamage"_n}; }
  WordSlot futureSightSide() const { return {*this, "futureSightSide"_n}; }
  MarkSlot transformed() const { return {*this, "transformed"_n}; }
  // The monster's own shape is kept in this record while it wears another's, so the record must
  // not be dropped before `Transformation::undo` has run.
  FactSlot preTransform() const { return {*this, "preTransform"_n}; }

  // What the foe has laid on it.
  MarkSlot lockOn() const { return {*this, "lockOn"_n}; }
  MarkSlot identified() const { return {*this, "identified"_n}; }
  CountSlot perish() const { return {*this, "perish"_n}; }
  MarkSlot leechSeed() const { return {*this, "leechSeed"_n}; }
  MarkSlot cursed() const { return {*this, "cursed"_n}; }
  CountSlot wrapCount() const { return {*this, "wrapCount"_n}; }
  WordSlot wrapMove() const { return {*this, "wrapMove"_n}; }
  WordSlot wrapMoveId() const { return {*this, "wrapMoveId"_n}; }

  // Both go together: with only the move cleared, the monster would remain vanished with no charge
  // left to finish.
  void endCharge() const { chargeMove().clear(), vanished().clear(); }
  void endRamp() const { rampMove().clear(), rampCount().clear(), rolloutLock().clear(); }
  void endBide() const { bideTurns().clear(), bideStored().clear(), bideMove().clear(); }
  void endRampage() const { rampageMove().clear(), rampageTurns().clear(); }
  // Whoever has lost a turn may choose again. A move that only grows keeps its power.
  void endLocks() const {
    endCharge(), endRampage(), endBide();
    // The lock must be read before `endRamp`, which clears it. With the lock set, a `rampCount` of
    // 3 is cleared; without it the 3 stays.
    if (rolloutLock().present()) endRamp();
  }
  // Turns left behind would go on running: a count of 2 is still present, and `runsOut` would take
  // it to 1 for an encore that is over.
  void endEncore() const { encore().clear(), encoreTurns().clear(); }
  void endDisable() const { disabled().clear(), disabledTurns().clear(); }
  void endWrap() const { wrapCount().clear(), wrapMove().clear(), wrapMoveId().clear(); }
};

}  // namespace kirvane::gen2
