#pragma once
#include "kirvane/Party.h"
#include "kirvane/rules/Battler.h"
#include "kirvane/rules/Rng.h"
#include "kirvane/rules/Ruleset.h"

namespace kirvane {

// What the rules and the menus read of a battle's face. Its other fields have their views in the room `battle`.
class BattleBasics : public Record {
 public:
  using Record::Record;
  static constexpr const char *WILD = "wild", *TRAINER = "trainer", *LINK = "link", *ONLINE = "online";

  Table data() const { return table("data"_n); }
  Table statuses() const { return data().table("statuses"_n); }
  Ruleset ruleset() const { return Ruleset(get("ruleset"_n)); }
  Rng rng() const { return Rng(get("rng"_n)); }

  std::string kind() const { return get("kind"_n).text(); }
  bool isWild() const { return kind() == WILD; }
  bool isTrainer() const { return kind() == TRAINER; }
  bool isLink() const { return kind() == LINK; }

  Battler player() const { return Battler(get("player"_n)); }
  Battler enemy() const { return Battler(get("enemy"_n)); }
  Party enemyParty() const { return Party(get("enemyParty"_n)); }  // a trainer's
};

}  // namespace kirvane
