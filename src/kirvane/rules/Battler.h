#pragma once
#include <algorithm>

#include "base/Tables.h"
#include "kirvane/Monster.h"

namespace kirvane {

// What moves and items can raise or lower for as long as a monster stays out.
enum class BattleStat { attack, defense, speed, special, accuracy, evasion };

// A battler's stages. A missing one is 0.
class StatStages : public Record {
 public:
  using Record::Record;
  static constexpr int MOST = 6;
  static constexpr std::array<Name, 6> KEYS{"attack"_n, "defense"_n, "speed"_n, "special"_n, "accuracy"_n, "evasion"_n};
  static const Name& key(BattleStat stat) { return KEYS[static_cast<size_t>(stat)]; }
  static std::optional<BattleStat> named(std::string_view key);
  static std::string label(BattleStat stat);  // as the player reads it

  int operator[](BattleStat stat) const { return std::clamp(get(key(stat)).integer(), -MOST, MOST); }
};

// One of the two monsters that are out. It shares the monster's record, stats and moves with the party; all else ends
// with it, since whoever is sent out gets a new one. A count that is absent is not the same as one at 0.
class Battler : public Record {
 public:
  using Record::Record;
  using Count = std::optional<int>;
  using Id = std::optional<std::string>;

  // All but its picture. Only the player's, and only with a save, profits from badges. Raises Error for a species that
  // the dataset lacks.
  static Battler make(const Table& data, Monster mon, bool isPlayer, const Table& save = {});

  Monster mon() const { return Monster(get("mon"_n)); }
  Species def() const { return Species(get("def"_n)); }
  bool isPlayer() const { return get("isPlayer"_n).truthy(); }
  std::string name() const { return get("name"_n).text(); }
  void name(std::string_view name) { set("name"_n, name); }
  std::string displayName() const;                  // the enemy's says that it is the enemy's
  std::string prefixEnemy(std::string line) const;  // the same for a line that has the bare name
  Table badges() const { return table("badges"_n); }
  Table badgeBoosts() const { return table("badgeBoosts"_n); }
  Table statuses() const { return table("statuses"_n); }

  // What it fights with: the monster's and the species' own records, until a move gives it others.
  StatBlock curStats() const { return StatBlock(get("curStats"_n)); }
  void curStats(const StatBlock& stats) { set("curStats"_n, stats); }
  ListOf<Value> curTypes() const { return ListOf<Value>(get("curTypes"_n)); }
  void curTypes(const Table& types) { set("curTypes"_n, types); }
  bool hasType(std::string_view type) const { return isListed(curTypes(), Value(type)); }
  ListOf<MoveSlot> curMoves() const { return ListOf<MoveSlot>(get("curMoves"_n)); }
  void curMoves(const Table& moves) { set("curMoves"_n, moves); }
  Id transformedSpecies() const { return optionalText("transformedSpecies"_n); }
  void transformedSpecies(const Id& species) { put("transformedSpecies"_n, species); }
  StatStages stages() const { return StatStages(get("stages"_n)); }
  void stages(const StatStages& stages) { set("stages"_n, stages); }
  bool shiftStage(BattleStat stat, int by);  // false when it was at that end already
  int stagedStat(BattleStat stat) const;     // one of the first four

  // What the screen shows of it, which lags behind the rules.
  Value sprite() const { return get("sprite"_n); }
  void sprite(const Value& picture) { set("sprite"_n, picture); }
  Count shownHP() const { return optionalInteger("shownHP"_n); }
  void shownHP(Count count) { put("shownHP"_n, count); }
  Count shownPx() const { return optionalInteger("shownPx"_n); }
  void shownPx(Count count) { put("shownPx"_n, count); }
  Id shownStatus() const { return optionalText("shownStatus"_n); }
  void shownStatus(const Id& status) { put("shownStatus"_n, status); }
  Count drainFloor() const { return optionalInteger("drainFloor"_n); }
  void drainFloor(Count count) { put("drainFloor"_n, count); }
  Count drainHold() const { return optionalInteger("drainHold"_n); }
  void drainHold(Count count) { put("drainHold"_n, count); }
  bool draining() const { return get("draining"_n).truthy(); }
  void draining(bool on) { mark("draining"_n, on); }
  bool faintQueued() const { return get("faintQueued"_n).truthy(); }
  void faintQueued(bool on) { mark("faintQueued"_n, on); }
  bool fainted() const { return get("fainted"_n).truthy(); }
  void fainted(bool on) { mark("fainted"_n, on); }

  // What keeps it from moving, or wears it down.
  Count sleepTurns() const { return optionalInteger("sleepTurns"_n); }
  void sleepTurns(Count count) { put("sleepTurns"_n, count); }
  Count confusedTurns() const { return optionalInteger("confusedTurns"_n); }
  void confusedTurns(Count count) { put("confusedTurns"_n, count); }
  Count disabledSlot() const { return optionalInteger("disabledSlot"_n); }
  void disabledSlot(Count count) { put("disabledSlot"_n, count); }
  Count disabledTurns() const { return optionalInteger("disabledTurns"_n); }
  void disabledTurns(Count count) { put("disabledTurns"_n, count); }
  Count boundTurns() const { return optionalInteger("boundTurns"_n); }
  void boundTurns(Count count) { put("boundTurns"_n, count); }
  Count toxicCounter() const { return optionalInteger("toxicCounter"_n); }
  void toxicCounter(Count count) { put("toxicCounter"_n, count); }
  bool leechSeeded() const { return get("leechSeeded"_n).truthy(); }
  void leechSeeded(bool on) { mark("leechSeeded"_n, on); }
  bool skipMove() const { return get("skipMove"_n).truthy(); }
  void skipMove(bool on) { mark("skipMove"_n, on); }
  bool residualDone() const { return get("residualDone"_n).truthy(); }
  void residualDone(bool on) { mark("residualDone"_n, on); }
  bool flinched() const { return get("flinched"_n).truthy(); }
  void flinched(bool on) { set("flinched"_n, on); }

  // What protects or strengthens it.
  Count substituteHP() const { return optionalInteger("substituteHP"_n); }
  void substituteHP(Count count) { put("substituteHP"_n, count); }
  bool reflect() const { return get("reflect"_n).truthy(); }
  void reflect(bool on) { mark("reflect"_n, on); }
  bool lightScreen() const { return get("lightScreen"_n).truthy(); }
  void lightScreen(bool on) { mark("lightScreen"_n, on); }
  bool mist() const { return get("mist"_n).truthy(); }
  void mist(bool on) { mark("mist"_n, on); }
  bool focusEnergy() const { return get("focusEnergy"_n).truthy(); }
  void focusEnergy(bool on) { mark("focusEnergy"_n, on); }
  bool xAccuracy() const { return get("xAccuracy"_n).truthy(); }
  void xAccuracy(bool on) { mark("xAccuracy"_n, on); }
  // After a haze, neither badges nor a status bear on its stats until one of its stages changes.
  bool hazeStatReset() const { return get("hazeStatReset"_n).truthy(); }
  void hazeStatReset(bool on) { mark("hazeStatReset"_n, on); }
  Table badgeExtraBoosts() const { return Table(get("badgeExtraBoosts"_n)); }
  void badgeExtraBoosts(const Table& timesByStat) { set("badgeExtraBoosts"_n, timesByStat); }

  // Moves that take several turns.
  MoveSlot charging() const { return MoveSlot(get("charging"_n)); }
  void charging(const MoveSlot& slot) { set("charging"_n, slot); }
  bool chargeReady() const { return get("chargeReady"_n).truthy(); }
  void chargeReady(bool on) { mark("chargeReady"_n, on); }
  bool invulnerable() const { return get("invulnerable"_n).truthy(); }
  void invulnerable(bool on) { mark("invulnerable"_n, on); }
  bool mustRecharge() const { return get("mustRecharge"_n).truthy(); }
  void mustRecharge(bool on) { mark("mustRecharge"_n, on); }
  Count thrashTurns() const { return optionalInteger("thrashTurns"_n); }
  void thrashTurns(Count count) { put("thrashTurns"_n, count); }
  MoveSlot thrashMove() const { return MoveSlot(get("thrashMove"_n)); }
  void thrashMove(const MoveSlot& slot) { set("thrashMove"_n, slot); }
  bool thrashAnnounced() const { return get("thrashAnnounced"_n).truthy(); }
  void thrashAnnounced(bool on) { mark("thrashAnnounced"_n, on); }
  void clearRampage();
  MoveSlot rageMove() const { return MoveSlot(get("rageMove"_n)); }
  void rageMove(const MoveSlot& slot) { set("rageMove"_n, slot); }
  Count bideTurns() const { return optionalInteger("bideTurns"_n); }
  void bideTurns(Count count) { put("bideTurns"_n, count); }
  Count bideDamage() const { return optionalInteger("bideDamage"_n); }
  void bideDamage(Count count) { put("bideDamage"_n, count); }
  // At 0 it still holds the other, until the turn ends.
  Count trappingTurns() const { return optionalInteger("trappingTurns"_n); }
  void trappingTurns(Count count) { put("trappingTurns"_n, count); }
  Id trapMove() const { return optionalText("trapMove"_n); }
  void trapMove(const Id& move) { put("trapMove"_n, move); }
  Count trapDamage() const { return optionalInteger("trapDamage"_n); }
  void trapDamage(Count count) { put("trapDamage"_n, count); }
  Value trapHitSfx() const { return get("trapHitSfx"_n); }
  void trapHitSfx(const Value& sound) { set("trapHitSfx"_n, sound); }
  void clearTrapping();  // nothing for an absent battler

  Id lastMove() const { return optionalText("lastMove"_n); }
  void lastMove(const Id& move) { put("lastMove"_n, move); }
  // How often a trainer or the wild has picked a move for it.
  Count aiLayer2() const { return optionalInteger("aiLayer2"_n); }
  void aiLayer2(Count count) { put("aiLayer2"_n, count); }
};

}  // namespace kirvane
