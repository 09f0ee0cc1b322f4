/*
 * Gives typed access to the tables that a choice of move is made from. A getter pairs its record
 * with a key and returns a slot, and the slot both reads and writes, which is how EnemyChoice can
 * fill views that are const. It builds an AiChoiceContext with a SmartAiState under `smart`; the
 * layers get an AiLayerView, reach the context through it and the board through the context. A key
 * left unset is a state of its own, which several rules treat differently from 0 or false.
 */
#pragma once
#include "battle/gen2/records/BattleFields.h"
#include "battle/gen2/records/Slots.h"

// What a trainer's choice of move is made from. Mods' layers read the same tables.
namespace kirvane::gen2 {

// The board as the smart layer sees it. "Enemy" is the monster that chooses.
class SmartAiState : public Record {
 public:
  using Record::Record;
  // With enemyMaxHp this decides how healthy the enemy looks to the smart rules. Left unset, it
  // fails every "at least half" kind of test.
  CountSlot enemyHp() const { return {*this, "enemyHp"_n}; }
  CountSlot enemyMaxHp() const { return {*this, "enemyMaxHp"_n}; }
  CountSlot enemyLevel() const { return {*this, "enemyLevel"_n}; }
  WordSlot enemyStatus() const { return {*this, "enemyStatus"_n}; }
  CountSlot enemyTurns() const { return {*this, "enemyTurns"_n}; }
  FactSlot enemyTypes() const { return {*this, "enemyTypes"_n}; }
  FactSlot stages() const { return {*this, "stages"_n}; }
  MarkSlot enemyFaster() const { return {*this, "enemyFaster"_n}; }
  MarkSlot enemyToxic() const { return {*this, "enemyToxic"_n}; }
  MarkSlot enemyLeechSeed() const { return {*this, "enemyLeechSeed"_n}; }
  MarkSlot enemyRage() const { return {*this, "enemyRage"_n}; }
  MarkSlot enemyConfused() const { return {*this, "enemyConfused"_n}; }
  MarkSlot enemySpikes() const { return {*this, "enemySpikes"_n}; }
  CountSlot enemyProtectCount() const { return {*this, "enemyProtectCount"_n}; }
  CountSlot enemyFuryCutterCount() const { return {*this, "enemyFuryCutterCount"_n}; }
  // Copied raw from the volatile state, absent included. whirlwindRule reads an absent count as 3,
  // which it does not hold against the move.
  CountSlot enemyPerishCount() const { return {*this, "enemyPerishCount"_n}; }
  CountSlot enemySleepTurns() const { return {*this, "enemySleepTurns"_n}; }
  MarkSlot enemyPartyStatus() const { return {*this, "enemyPartyStatus"_n}; }
  MarkSlot enemyHasBench() const { return {*this, "enemyHasBench"_n}; }
  // A set in the form of a table: the effect is the key and true the value.
  FactSlot knownEffects() const { return {*this, "knownEffects"_n}; }
  FactSlot enemyMoveIds() const { return {*this, "enemyMoveIds"_n}; }
  // Written as a plain true or false, because aimRule reacts to an explicit false and not to an
  // unset mark.
  MarkSlot enemyInaccurateEffectiveMove() const { return {*this, "enemyInaccurateEffectiveMove"_n}; }
  CountSlot hiddenPowerPower() const { return {*this, "hiddenPowerPower"_n}; }
  // Set together with hiddenPowerPower; both stay unset for a monster without DVs.
  CountSlot hiddenPowerMatchup() const { return {*this, "hiddenPowerMatchup"_n}; }

  CountSlot playerHp() const { return {*this, "playerHp"_n}; }
  CountSlot playerMaxHp() const { return {*this, "playerMaxHp"_n}; }
  CountSlot playerLevel() const { return {*this, "playerLevel"_n}; }
  WordSlot playerStatus() const { return {*this, "playerStatus"_n}; }
  CountSlot playerTurns() const { return {*this, "playerTurns"_n}; }
  FactSlot playerTypes() const { return {*this, "playerTypes"_n}; }
  FactSlot playerStages() const { return {*this, "playerStages"_n}; }
  MarkSlot playerSpecialType() const { return {*this, "playerSpecialType"_n}; }
  MarkSlot playerToxic() const { return {*this, "playerToxic"_n}; }
  MarkSlot playerLeechSeed() const { return {*this, "playerLeechSeed"_n}; }
  MarkSlot playerCharged() const { return {*this, "playerCharged"_n}; }
  // True for a vanished player whichever way it hid. playerFlyingUp and playerUnderground tell the
  // two moves apart.
  MarkSlot playerFlying() const { return {*this, "playerFlying"_n}; }
  MarkSlot playerFlyingUp() const { return {*this, "playerFlyingUp"_n}; }
  MarkSlot playerUnderground() const { return {*this, "playerUnderground"_n}; }
  MarkSlot playerLockOn() const { return {*this, "playerLockOn"_n}; }
  MarkSlot playerIdentified() const { return {*this, "playerIdentified"_n}; }
  MarkSlot playerTrapped() const { return {*this, "playerTrapped"_n}; }
  MarkSlot playerCursed() const { return {*this, "playerCursed"_n}; }
  MarkSlot playerRollout() const { return {*this, "playerRollout"_n}; }
  // Filled only while the player's ramp move has the fury cutter effect, so the count of a rollout
  // does not show up here.
  CountSlot playerFuryCutter() const { return {*this, "playerFuryCutter"_n}; }
  MarkSlot playerLastMon() const { return {*this, "playerLastMon"_n}; }
  CountSlot playerPhysicalMoves() const { return {*this, "playerPhysicalMoves"_n}; }
  CountSlot playerSpecialMoves() const { return {*this, "playerSpecialMoves"_n}; }
  FactSlot playerUsedEffects() const { return {*this, "playerUsedEffects"_n}; }
  // Falls by one from Ai::BASE_SWITCH_SCORE for each used move that tells on the enemy, so lower
  // is worse for the enemy.
  CountSlot playerMatchupScore() const { return {*this, "playerMatchupScore"_n}; }
  WordSlot playerLastMove() const { return {*this, "playerLastMove"_n}; }
  CountSlot playerLastMovePp() const { return {*this, "playerLastMovePp"_n}; }
  // How the player's last move would fare against the player itself, which is what counts when the
  // enemy wants to borrow it.
  CountSlot playerLastMoveMatchup() const { return {*this, "playerLastMoveMatchup"_n}; }
  MarkSlot playerLastMoveSpecial() const { return {*this, "playerLastMoveSpecial"_n}; }

  WordSlot weather() const { return {*this, "weather"_n}; }
};

// One of the two monsters in a context.
class AiFighter : public Record {
 public:
  using Record::Record;
  CountSlot level() const { return {*this, "level"_n}; }
  CountSlot hp() const { return {*this, "hp"_n}; }
  FactSlot stats() const { return {*this, "stats"_n}; }
  FactSlot types() const { return {*this, "types"_n}; }
  WordSlot status() const { return {*this, "status"_n}; }
  MarkSlot confused() const { return {*this, "confused"_n}; }
};

// What one choice starts from, built anew by EnemyChoice::contextFor. Here the attacker is the
// enemy and the defender is the player.
class AiChoiceContext : public Record {
 public:
  using Record::Record;
  FactSlot moves() const { return {*this, "moves"_n}; }
  // Holds a function, not a record: given a move id, it returns that move's record.
  FactSlot moveDef() const { return {*this, "moveDef"_n}; }
  FactSlot attacker() const { return {*this, "attacker"_n}; }
  FactSlot defender() const { return {*this, "defender"_n}; }
  FactSlot attackerStages() const { return {*this, "attackerStages"_n}; }
  FactSlot defenderStages() const { return {*this, "defenderStages"_n}; }
  FactSlot typeChart() const { return {*this, "typeChart"_n}; }
  FactSlot data() const { return {*this, "data"_n}; }
  CountSlot enemyHp() const { return {*this, "enemyHp"_n}; }
  CountSlot enemyMaxHp() const { return {*this, "enemyMaxHp"_n}; }
  CountSlot enemyTurns() const { return {*this, "enemyTurns"_n}; }
  CountSlot playerTurns() const { return {*this, "playerTurns"_n}; }
  // Unset as long as the player's last move has no record; 0 means that the move was one without
  // power.
  CountSlot playerLastPower() const { return {*this, "playerLastPower"_n}; }
  FactSlot smart() const { return {*this, "smart"_n}; }
  CountSlot flags() const { return {*this, "flags"_n}; }
  FactSlot random() const { return {*this, "random"_n}; }
};

// The first argument of every layer. One serves a whole choice.
class AiLayerView : public Record {
 public:
  using Record::Record;
  FactSlot context() const { return {*this, "context"_n}; }
  FactSlot random() const { return {*this, "random"_n}; }
  CountSlot flags() const { return {*this, "flags"_n}; }
  FactSlot attacker() const { return {*this, "attacker"_n}; }
  FactSlot defender() const { return {*this, "defender"_n}; }
  // The aggressive layer measures `damage` against this, and takes a value that is not positive as
  // no best at all.
  CountSlot best() const { return {*this, "best"_n}; }
  // Of the move that is being scored.
  FactSlot move() const { return {*this, "move"_n}; }
  CountSlot damage() const { return {*this, "damage"_n}; }
  MarkSlot damaging() const { return {*this, "damaging"_n}; }
  WordSlot status() const { return {*this, "status"_n}; }
  // On the scale of Matchups, where 0 is no effect. The layers read an unset one as NEUTRAL.
  CountSlot effectiveness() const { return {*this, "effectiveness"_n}; }
};

}  // namespace kirvane::gen2
