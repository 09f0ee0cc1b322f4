// The records that a checkpoint is made of. They come back from mods, so what is checked is handed out as it stands.
#pragma once
#include "base/Random.h"
#include "battle/records/BattleWords.h"
#include "core/Version.h"
#include "kirvane/Save.h"

namespace kirvane::checkpoints {

// Tells which game and which playthrough a record belongs to. It is built the same way for a new
// record and for the expected side of a check, so the two can be compared field by field.
struct Identity : Record {
  using Record::Record;
  static Identity of(const Value& gameVersion, const Value& playthroughId) {
    return Identity(make(
        {{"engineVersion"_n, Version::ENGINE}, {"gameVersion"_n, gameVersion}, {"playthroughId"_n, playthroughId}}));
  }
  // The game version is read from the save itself, but the playthrough's id from its stamp.
  static Identity of(const Save& save) { return of(save.get("version"_n), save.stamp().get("playthroughId"_n)); }
  Value engineVersion() const { return get("engineVersion"_n); }
  // Writes through to the table that this identity wraps. Set on the identity of a checkpoint, it
  // changes that checkpoint.
  void engineVersion(const Value& release) { set("engineVersion"_n, release); }
  Value gameVersion() const { return get("gameVersion"_n); }
  Value playthroughId() const { return get("playthroughId"_n); }
};

// Where the player stands. A save's `player` has the same fields.
struct Position : Record {
  using Record::Record;
  static Position of(const Value& map, const Value& x, const Value& y, const Value& facing, bool surfing) {
    return Position(make({{"map"_n, map}, {"x"_n, x}, {"y"_n, y}, {"facing"_n, facing}, {"surfing"_n, surfing}}));
  }
  // Picks the five position fields out of the player's record and leaves the rest behind.
  // `surfing` becomes a real boolean here, so a save that lacks the field gives false and still
  // equals a recorded false.
  static Position in(const Save& save) {
    const Position at(save.player());
    return of(at.map(), at.x(), at.y(), at.facing(), at.surfing().truthy());
  }
  Value map() const { return get("map"_n); }
  Value x() const { return get("x"_n); }
  Value y() const { return get("y"_n); }
  Value facing() const { return get("facing"_n); }
  Value surfing() const { return get("surfing"_n); }
};

// The game's random generator as text. With it, the numbers drawn after a restore are the ones
// that would have followed the capture.
struct Luck : Record {
  using Record::Record;
  static Luck captureRng() { return Luck(make({{"vannor"_n, gameRandom().state()}})); }
  std::string state() const { return get("vannor"_n).text(); }
  // An absent record is no error and leaves the generator alone. A state that the generator won't
  // take raises an Error with the given message.
  void restoreRng(const char* otherwise = "checkpoint RNG restore is unavailable") const {
    if (!absent() && !gameRandom().restore(state())) throw Error(otherwise);
  }
};

// What goes on once the battle has ended: see world/fights/Fights.cpp and script/ScriptBattleOrigin.cpp.
struct Origin : Record {
  using Record::Record;
  Value kind() const { return get("kind"_n); }
  Value map() const { return get("map"_n); }
  Value npcId() const { return get("npcId"_n); }
  Value trainerClass() const { return get("trainerClass"_n); }
  Value partyIndex() const { return get("partyIndex"_n); }
  Table script() const { return table("script"_n); }
  Value pc() const { return get("pc"_n); }
  Value command() const { return get("command"_n); }
  Value battleKind() const { return get("battleKind"_n); }
  Value wildSpecies() const { return get("wildSpecies"_n); }
  Value wildLevel() const { return get("wildLevel"_n); }
};

// A battler with positions in place of its references. Its other fields are a `Battler`'s, and are read as such.
struct BattlerCapture : Record {
  using Record::Record;
  static constexpr Name INDEX = "index"_n;  // in its party
  // Each is true when the battler fights with the monster's or the species' very record.
  static constexpr Name OWN_STATS = "curStatsFromMon"_n, OWN_TYPES = "curTypesFromDefinition"_n,
                        OWN_MOVES = "curMovesFromMon"_n;
  struct MoveReference {
    Name field, slot;
  };
  // Each pair joins a battler's field to the one that stands for it in the capture. Code that
  // walks this list handles a further reference once its pair is added.
  static constexpr MoveReference MOVE_REFERENCE_FIELDS[] = {
      {"charging"_n, "chargingSlot"_n}, {"thrashMove"_n, "thrashMoveSlot"_n}, {"rageMove"_n, "rageMoveSlot"_n}};
  int index() const { return get(INDEX).integer(); }
};

// One entry of the battle's `mimicRestores` list: a side, a move slot on it and an id.
struct MimicCapture : Record {
  using Record::Record;
  static MimicCapture of(const char* side, int slot, const std::string& id) {
    return MimicCapture(make({{"side"_n, side}, {"slot"_n, slot}, {"id"_n, id}}));
  }
  Value side() const { return get("side"_n); }
  Value slot() const { return get("slot"_n); }
  Value id() const { return get("id"_n); }
};

// The four counters of a safari battle. They are plain numbers, so they need no translation into
// positions.
struct SafariCapture : Record {
  using Record::Record;
  static SafariCapture of(int balls, int catchRate, int baitFactor, int escapeFactor) {
    return SafariCapture(make({{"balls"_n, balls},
                               {"catchRate"_n, catchRate},
                               {"baitFactor"_n, baitFactor},
                               {"escapeFactor"_n, escapeFactor}}));
  }
  Value balls() const { return get("balls"_n); }
  Value catchRate() const { return get("catchRate"_n); }
  Value baitFactor() const { return get("baitFactor"_n); }
  Value escapeFactor() const { return get("escapeFactor"_n); }
};

// A battle at rest. Beside these it has the battle's own fields that are plain values, under their own names.
struct BattleModel : Record {
  using Record::Record;
  // Shared names for the keys, so that whoever writes a model and whoever reads it can't drift
  // apart in spelling.
  static constexpr Name KIND = "kind"_n, RULESET = "rulesetId"_n, ORIGIN = "origin"_n, PLAYER = "player"_n,
                        ENEMY = "enemy"_n, ENEMY_MON = "enemyMon"_n, ENEMY_PARTY = "enemyParty"_n, SIDES = "sides"_n,
                        FIELD = "field"_n, MIMICS = "mimicRestores"_n, SAFARI = "safari"_n, OPP_CLASS = "oppClass"_n,
                        PARTY_INDEX = "partyIndex"_n, ENEMY_INDEX = "enemyIndex"_n, SCOPE = "playerPartyIndices"_n;
  // Sets of monsters in a battle, lists of their positions here.
  static constexpr Name MEMBER_SETS[] = {"participants"_n, "leveledUp"_n};

  // This and isTrainer can both be false, since a kind that is neither word matches neither. Don't
  // treat one as the opposite of the other.
  bool isWild() const { return get(KIND).is(BattleKind::WILD); }
  bool isTrainer() const { return get(KIND).is(BattleKind::TRAINER); }
  Origin origin() const { return Origin(get(ORIGIN)); }
  BattlerCapture player() const { return BattlerCapture(get(PLAYER)); }
  BattlerCapture enemy() const { return BattlerCapture(get(ENEMY)); }
  Monster enemyMon() const { return Monster(get(ENEMY_MON)); }
  ListOf<MimicCapture> mimics() const { return ListOf<MimicCapture>(get(MIMICS)); }
  SafariCapture safari() const { return SafariCapture(get(SAFARI)); }
};

// The root of a checkpoint. Identity, save and random state lie directly under it, while position
// and battle lie one level deeper, under `runtime`.
struct CheckpointRecord : Record {
  using Record::Record;
  // The identity is derived from the progress, so the two agree as validation demands. The random
  // state is read during this call, so numbers drawn between the events being recorded and this
  // call are already counted in it. For the overworld, `battle` has to be absent, or the record
  // would be refused later.
  static CheckpointRecord of(int format, const char* kind, const Save& progress, const Position& position,
                             const BattleModel& battle) {
    return CheckpointRecord(make({{"format"_n, format},
                                  {"kind"_n, kind},
                                  {"identity"_n, Identity::of(progress)},
                                  {"save"_n, progress},
                                  {"runtime"_n, make({{"overworld"_n, position}, {"battle"_n, battle}})},
                                  {"rng"_n, Luck::captureRng()}}));
  }
  Value format() const { return get("format"_n); }
  Value kind() const { return get("kind"_n); }
  Identity identity() const { return Identity(get("identity"_n)); }
  // Whoever restores it has to add the options of the running game.
  Save save() const { return Save(get("save"_n)); }  // without options
  // Wraps whatever is found, so a missing position shows as an absent record. The identity check
  // relies on that.
  Position position() const { return Position(table("runtime"_n).get("overworld"_n)); }
  Value battle() const { return table("runtime"_n).get("battle"_n); }
  Value rng() const { return get("rng"_n); }
  // Lets a fresh capture be compared with a record that never had a random state; otherwise the
  // extra field would count as a difference.
  void dropRng() { set("rng"_n, {}); }
};

}  // namespace kirvane::checkpoints
