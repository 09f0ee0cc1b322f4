/*
 * Reads and writes the fields of the battle record that say who takes part: the active battlers,
 * the two sides with their field, the parties and the opposing trainer. The view has no data of
 * its own, so it works on the same record as the other views. Most setters write one field and
 * adjust no other; only the sides and the field are written together, because the field refers to
 * the sides as well.
 */
#pragma once
#include "battle/records/BattleRecord.h"
#include "battle/records/BattleSide.h"
#include "battle/records/Trainer.h"
#include "kirvane/Party.h"
#include "kirvane/rules/Battler.h"

namespace kirvane {

// A battle's face as far as it tells who fights.
class Lineup : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  Battler player() const { return Battler(get("player"_n)); }
  void player(const Battler& battler) { set("player"_n, battler); }
  Battler enemy() const { return Battler(get("enemy"_n)); }
  void enemy(const Battler& battler) { set("enemy"_n, battler); }
  Battler battler(bool isPlayer) const { return isPlayer ? player() : enemy(); }
  // The player comes first on both ends of a link. Where the order matters, LinkSide::sidesInOrder
  // gives the flags for battler(): a guest gets {false, true}, so the enemy comes first there.
  std::array<Battler, 2> both() const { return {player(), enemy()}; }  // either may be absent

  ListOf<BattleSide> sides() const { return ListOf<BattleSide>(get("sides"_n)); }
  BattleField field() const { return BattleField(get("field"_n)); }
  // Enters the sides in the field too, so that a rule reaches the same sides by either way.
  // Setting one of the two fields alone would let them part.
  void sidesAndField(const Table& sides, Table field) {
    set("sides"_n, sides);
    field.set("sides"_n, sides);
    set("field"_n, field);
  }
  // The sides are stored first, as the field is built from sides(). The new sides hold no
  // battlers, even if player() and enemy() are set; BattleSide::battler enters them.
  void freshField() {
    set("sides"_n, list({BattleSide::fresh(BattleSide::PLAYER), BattleSide::fresh(BattleSide::ENEMY)}));
    set("field"_n, BattleField::fresh(sides()));
  }

  // Only when some of the party may fight; BattleState::playerPartyView gives whoever may.
  Party playerParty() const { return Party(get("playerParty"_n)); }
  void playerParty(const Table& members) { set("playerParty"_n, members); }
  Table playerPartyIndices() const { return table("playerPartyIndices"_n); }
  void playerPartyIndices(const Table& positions) { set("playerPartyIndices"_n, positions); }

  Trainer trainer() const { return Trainer(get("trainer"_n)); }
  void trainer(const Trainer& trainer) { set("trainer"_n, trainer); }
  std::string oppClass() const { return get("oppClass"_n).text(); }
  void oppClass(std::string_view id) { set("oppClass"_n, id); }
  int partyIndex() const { return get("partyIndex"_n).integer(1); }
  void partyIndex(int index) { set("partyIndex"_n, index); }
  std::optional<std::string> opponentName() const { return optionalText("opponentName"_n); }  // over the link
  void opponentName(std::string_view name) { set("opponentName"_n, name); }

  Party enemyParty() const { return Party(get("enemyParty"_n)); }
  void enemyParty(const Table& members) { set("enemyParty"_n, members); }
  // Falls back to 1, the first position. A new enemyParty() does not reset it, nor does setting it
  // change enemy(), so whoever switches must keep the three in step.
  int enemyIndex() const { return get("enemyIndex"_n).integer(1); }
  void enemyIndex(int position) { set("enemyIndex"_n, position); }
  Table enemyAIMods() const { return table("enemyAIMods"_n); }
  void enemyAIMods(const Table& layers) { set("enemyAIMods"_n, layers); }
  // No value means that no limit was set, which is different from 0, where none are left.
  std::optional<int> aiUses() const { return optionalInteger("aiUses"_n); }  // items and switches left for this monster
  void aiUses(int left) { set("aiUses"_n, left); }
};

}  // namespace kirvane
