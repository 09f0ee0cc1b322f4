#pragma once
#include "base/Record.h"
#include "kirvane/rules/BattleLines.h"

namespace kirvane {

// What a move does besides plain damage. Mods change ours and add their own in the dataset's `move_effects`.
class EffectRecord : public Record {
 public:
  using Record::Record;
  // The whole of a move without power; what follows a blow; stages of the move's course.
  static constexpr const char *PRIMARY = "primary", *SECONDARY = "secondary", *FULL = "full";

  // Its stages, in the order in which they come. Each is a function of the MoveEffectContext.
  static constexpr Name CALLS_MOVE = "callsMove"_n;            // -> the move to use in this one's place
  static constexpr Name PERFORM = "perform"_n;                 // does all by itself
  static constexpr Name BEFORE_ACCURACY = "beforeAccuracy"_n;  // also when the move then misses
  static constexpr Name GATE = "gate"_n;                       // -> whether it may go on, and else what to say
  static constexpr Name HIT_COUNT = "hitCount"_n;              // -> strikes
  static constexpr Name CHOOSE_DAMAGE = "chooseDamage"_n;      // -> a Blow's answer, or nothing and what to say
  static constexpr Name ON_MISS = "onMiss"_n;                  // (context, MissReason)
  static constexpr Name AFTER_DAMAGE = "afterDamage"_n;        // (context, what all strikes have dealt)
  static constexpr Name RUN = "run"_n;                         // -> an EffectResult's list

  // The first turn of a move that takes two.
  struct Charge : Record {
    using Record::Record;
    static Charge make(const char* anim, const Value& enemyAnim, const Value& invulnerable = {}) {
      return Charge(Table::make({{"anim"_n, anim}, {"enemyAnim"_n, enemyAnim}, {"invulnerable"_n, invulnerable}}));
    }
    std::optional<std::string> anim(bool forPlayer) const {
      const auto ofEnemy = optionalText("enemyAnim"_n);
      return ofEnemy && !forPlayer ? ofEnemy : optionalText("anim"_n);
    }
    bool invulnerable() const { return get("invulnerable"_n).truthy(); }
  };

  static constexpr Name CHARGE = "charge"_n, ACCURACY_CHECKED = "accuracyChecked"_n, NEVER_MISS = "neverMiss"_n,
                        EXPLODE = "explode"_n, ANNOUNCE_ANIM = "announceAnim"_n;
  static EffectRecord make(const char* kind, std::initializer_list<std::pair<Name, Value>> fields) {
    EffectRecord record(Table::make(fields));
    record.set("kind"_n, kind);
    return record;
  }

  std::string kind() const { return get("kind"_n).text(); }
  bool has(const Name& stage) const { return get(stage).kind() == Kind::function; }
  Charge charge() const { return Charge(get(CHARGE)); }
  bool accuracyChecked() const { return get(ACCURACY_CHECKED).truthy(); }  // of a primary one
  bool neverMiss() const { return get(NEVER_MISS).truthy(); }
  bool explode() const { return get(EXPLODE).truthy(); }
  bool announceAnim() const { return !get(ANNOUNCE_ANIM).isFalse(); }
};

struct MissReason {
  static constexpr const char *INVULNERABLE = "invulnerable", *ACCURACY = "accuracy", *IMMUNE = "immune",
                              *FLOORED = "floored";
};

// What an effect has to say, and whether it has failed: then its move shows no animation.
struct EffectResult {
  BattleLines lines;
  bool failed = false;

  static EffectResult saying(std::string line) { return {{std::move(line)}}; }
  static EffectResult refusal(std::string line) { return {{std::move(line)}, true}; }

  // As mods have it: a list of the lines. Ours always say whether they have failed, so that neither a cartridge's
  // wording nor a translation bears on it. Only a list that does not say is judged by its first line.
  Table list() const;
  static EffectResult fromList(const Value& list, const Table& data);
};

std::string moveFailsLine(const Table& data);
std::string stageStaysLine(const Table& data);

}  // namespace kirvane
