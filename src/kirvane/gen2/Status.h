#pragma once
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Monster.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// What statuses ask of the battle that they act in. Their functions get its face.
class AilingBattle {
 public:
  virtual const Dice& dice() const = 0;
  virtual bool isInTower() const = 0;
  virtual void say(const std::string& text) = 0;
  virtual void shakeOff(Monster monster, const std::string& text) = 0;  // its status goes, and the text tells so

 protected:
  ~AilingBattle() = default;
};

// What a status is and does. Mods change ours and add their own in the dataset's `statuses`.
class StatusRecord : public Record {
 public:
  using Record::Record;
  // The functions that it may have.
  static constexpr Name BEFORE_MOVE = "beforeMove"_n;  // (battle, monster, its name) -> whether it acts
  static constexpr Name RESIDUAL = "residual"_n;       // (battle, monster, its most HP) -> damage, the end of the line
  static constexpr Name ON_INFLICT = "onInflict"_n;    // (battle, monster)

  std::optional<std::string> label() const { return optionalText("label"_n); }
  std::optional<std::string> hudLabel() const { return optionalText("hudLabel"_n); }
  std::optional<std::string> healClass() const { return optionalText("healClass"_n); }  // of the items that cure it
  std::string inflictText(const char* otherwise) const { return get("inflictText"_n).text(otherwise); }
  int beforeMovePriority() const { return get("beforeMovePriority"_n).integer(); }
  bool isSubstatus() const { return get("substatus"_n).truthy(); }  // it is no monster's `status`
  int penalized(std::string_view stat, int value) const;            // what its `statPenalty` leaves of that stat
};

struct Status {
  static constexpr const char *SLEEP = "sleep", *POISON = "poison", *TOXIC = "toxic", *PARALYZE = "paralyze",
                              *BURN = "burn", *FREEZE = "freeze", *CONFUSE = "confuse";

  static const BuiltInRecords& builtIn();
  static StatusRecord recordFor(const Table& data, std::string_view status);  // a mod's before ours
  static std::string hudLabelFor(const Table& data, const std::string& status);
  static int penalized(const Table& data, const Monster& monster, std::string_view stat, int value);

  // Which cure helps: "psn", "brn", "frz", "slp" or "par". A status may also have the first generation's name.
  static std::optional<std::string> healClassOf(const Table& data, const std::string& status);
  static const char* curedText(std::string_view healClass);  // with a place for the monster's name
};

}  // namespace kirvane::gen2
