#pragma once
#include "base/Record.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane {

// Which of the cartridge's quirks a battle keeps. Mods add their own to the dataset's `rulesets`; a switch that one
// lacks reads as it does here.
class Ruleset : public Record {
 public:
  using Record::Record;
  static constexpr const char *FAITHFUL = "gen1_faithful", *MODERN = "modern_clean";
  static constexpr int LOWEST_FACTOR = 217, HIGHEST_FACTOR = 255;

  static const BuiltInRecords& builtIn();
  static Table allIn(const Table& data);  // by id
  // The one that the option "ruleset" names, else the dataset's default, else the faithful one.
  static Ruleset chosen(const Table& data, const Table& options);

  std::string name() const { return get("name"_n).text(); }
  bool hidden() const { return get("hidden"_n).truthy(); }  // not offered in the options
  int randMin() const { return get("randMin"_n).integer(LOWEST_FACTOR); }
  int randMax() const { return get("randMax"_n).integer(HIGHEST_FACTOR); }

  bool oneIn256Miss() const { return get("oneIn256Miss"_n).truthy(); }
  bool critIgnoresStages() const { return get("critIgnoresStages"_n).truthy(); }
  bool focusEnergyBug() const { return get("focusEnergyBug"_n).truthy(); }
  bool enemyUnlimitedPP() const { return get("enemyUnlimitedPP"_n).truthy(); }
  bool badgeBoostReapplyBug() const { return get("badgeBoostReapplyBug"_n).truthy(); }
  // Who is kept from striking out of the air or the ground stays out of reach.
  bool lostChargeStaysAwayBug() const { return get("lostChargeStaysAwayBug"_n).truthy(); }

  bool critUsesBaseSpeed() const { return !get("critUsesBaseSpeed"_n).isFalse(); }
  bool hyperBeamSkipRechargeOnKO() const { return !get("hyperBeamSkipRechargeOnKO"_n).isFalse(); }
  bool residualAfterMove() const { return !get("residualAfterMove"_n).isFalse(); }
};

}  // namespace kirvane
