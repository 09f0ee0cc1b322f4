#pragma once
#include "kirvane/rules/BattleBasics.h"
#include "kirvane/rules/BattleLines.h"

namespace kirvane {

// What a status does. Mods change ours and add their own in the dataset's `statuses`.
class StatusRecord : public Record {
 public:
  using Record::Record;
  // The functions that it may have.
  static constexpr Name BEFORE_MOVE = "beforeMove"_n;  // (battler, rng, battle) -> canMove, lines, selfHit
  static constexpr Name RESIDUAL = "residual"_n;       // (battler, opponent, battle) -> lines
  static constexpr Name CAN_INFLICT = "canInflict"_n;  // (target, opts) -> whether
  static constexpr Name ON_INFLICT = "onInflict"_n;    // (battle, target, opts, display) -> lines

  std::optional<std::string> label() const { return optionalText("label"_n); }
  std::optional<std::string> hudLabel() const { return optionalText("hudLabel"_n); }
  int catchBonus() const { return get("catchBonus"_n).integer(); }
  std::optional<int> shakeBonus() const { return optionalInteger("shakeBonus"_n); }
  int beforeMovePriority() const { return get("beforeMovePriority"_n).integer(); }
  bool hasResidual() const { return !Function(get(RESIDUAL)).absent(); }
  int penalized(BattleStat stat, int value) const;  // what its `statPenalty` leaves of that stat
};

// How a status comes about.
class Infliction : public Record {
 public:
  using Record::Record;
  struct Fields {
    std::string source, moveType;  // of the move
    bool toxic = false;            // a poison that grows worse
    bool secondary = false;        // the side effect of a blow
  };
  static Infliction make(const Fields& fields);
  Value source() const { return get("source"_n); }
  std::string moveType() const { return get("moveType"_n).text(); }
  bool toxic() const { return get("toxic"_n).truthy(); }
  bool secondary() const { return get("secondary"_n).truthy(); }
};

// What was found when a monster was about to move. The lines have its bare name.
struct MoveCheck {
  // What a line stands for, where that decides what follows.
  enum class Reason { other, asleep, confused, paralyzed };
  struct Line {
    std::string text;
    Reason reason = Reason::other;
  };
  bool canMove = true;
  bool selfHit = false;
  std::vector<Line> lines;
};

// The statuses that outlast a battle, and all else that stops a monster before its move or hurts it afterwards.
// `statuses` is the dataset's map of them; without one only ours are known.
struct Status {
  static constexpr const char *SLEEP = "SLP", *FREEZE = "FRZ", *POISON = "PSN", *BURN = "BRN", *PARALYSIS = "PAR";
  static constexpr int VOLATILE_PRIORITY = 20;  // a status above it is checked before a hold, a flinch or confusion

  static const BuiltInRecords& builtIn();
  static StatusRecord recordFor(const Table& statuses, const std::optional<std::string>& id);
  static std::optional<std::string> hudLabelFor(const Table& statuses, const std::optional<std::string>& id);
  static int penalized(const Battler& battler, BattleStat stat, int value);

  static MoveCheck beforeMove(Battler battler, const Rng& rng, const BattleBasics& battle,
                              const std::optional<std::string>& selectedMoveId = {});
  // The fewer checks of a turn that is spent recharging. No status of a mod's has a say in them.
  static MoveCheck beforeRecharge(Battler battler, const Battler& opponent, const Table& data);
  // Poison, burn and seed take their share. The lines have the bare name.
  static BattleLines residual(Battler battler, const Battler& opponent, const BattleBasics& battle);

  // The lines are ready to be shown. There are none when the status did not take.
  static BattleLines inflict(const BattleBasics& battle, Battler target, const std::string& status,
                             const Infliction& how = {});
  static const char* curedText(std::string_view status);  // the label of an item's line; any, for all of them
  static void cure(Battler battler);                      // of its status, and of how bad a poison had grown

  static std::string fastAsleepLine(const Table& data, const std::string& name);
  static std::string confusedLine(const Table& data, const std::string& name);
};

}  // namespace kirvane
