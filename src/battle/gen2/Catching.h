#pragma once
#include <optional>

#include "battle/gen2/records/Slots.h"
#include "core/gen2/Dice.h"
#include "kirvane/gen2/Monster.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// All that a throw depends on, as whoever throws knows it. Mods get it, and may hand on another.
class CatchOptions : public Record {
 public:
  using Record::Record;
  std::string ball() const { return get("ball"_n).text("VOSK_BALL"); }
  int catchRate() const { return amountOf(get("catchRate"_n).finite(45)); }
  int maxHp() const { return std::max(amountOf(get("maxHp"_n)), 1); }
  int hp() const { return std::clamp(get("hp"_n).integer(maxHp()), 0, maxHp()); }
  std::string status() const { return get("status"_n).text(); }
  bool fixBugs() const { return get("fixBugs"_n).truthy(); }  // mends the cartridge's five faults; the game never does
  Value random() const { return get("random"_n); }

  // What the special balls look at.
  std::optional<int> weight() const { return optionalInteger("weight"_n); }  // in tenths of a pound
  std::optional<int> level() const { return optionalInteger("level"_n); }
  std::optional<int> playerLevel() const { return optionalInteger("playerLevel"_n); }
  bool fishing() const { return get("fishing"_n).truthy(); }
  bool fleeing() const { return get("fleeing"_n).truthy(); }
  std::string species() const { return get("species"_n).text(); }
  std::string playerSpecies() const { return get("playerSpecies"_n).text(); }
  std::string gender() const { return get("gender"_n).text(NO_GENDER); }
  Value playerGender() const { return get("playerGender"_n); }  // the monster's at a throw, the player's own afterwards
  std::string evolveItem() const { return get("evolveItem"_n).text(); }

  Monster mon() const { return Monster(get("mon"_n)); }
  Value def() const { return get("def"_n); }
  Table battle() const { return table("battle"_n); }
  Table save() const { return ownOr("save"_n, battle().table("save"_n)); }
  Table balls() const { return ownOr("balls"_n, data().table("gen2Balls"_n)); }
  Table statuses() const;
  Table landmarks() const;

  // Where and when.
  bool bugContest() const { return get("bugContest"_n).truthy(); }
  std::optional<int> landmark() const { return optionalInteger("landmark"_n); }
  Table map() const { return table("map"_n); }
  Table backupMap() const { return table("backupMap"_n); }
  std::string version() const { return get("version"_n).text(); }
  Value timeOfDay() const { return get("timeOfDay"_n); }

 private:
  Table data() const { return ownOr("data"_n, battle().table("data"_n)); }
  Table ownOr(const Name& key, const Table& otherwise) const { return table(key).absent() ? otherwise : table(key); }
};

// Whether a ball catches, and what a catch remembers of its place. The balls are records of the registry `balls`.
struct Catching {
  static constexpr int CERTAIN = 255, MOST_WOBBLES = 3;
  struct Throw {
    bool caught;
    int rate;
  };

  static const BuiltInRecords& builtIn();
  static Table recordFor(const std::string& ball, const CatchOptions& options);
  static int rate(const CatchOptions& options);                      // out of 256, or CERTAIN
  static std::optional<double> chance(const CatchOptions& options);  // in percent; none where a mod may decide
  static Throw attempt(const CatchOptions& options);                 // a catch is told to the battle
  // How often the ball rocks. It is only for show: a near miss rocks longer.
  static int wobbles(const Throw& thrown, const Dice& dice = {});

  static int caughtLandmark(const CatchOptions& options);
  static void stampCaughtData(const Monster& monster, const CatchOptions& options);
};

}  // namespace kirvane::gen2
