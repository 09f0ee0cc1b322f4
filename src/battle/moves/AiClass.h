#pragma once
#include "kirvane/rules/BattleBasics.h"

namespace kirvane {

// When a class of trainers spends a turn on an item or a switch; or a layer that scores moves. Mods change ours and add
// their own in the dataset's `ai_classes`. Chances are out of 256.
class AiClass : public Record {
 public:
  using Record::Record;
  static constexpr Name SCORE = "score"_n;  // of a layer: (view, move, score) -> score. The lowest wins.

  // The classes, and then the layers.
  static const BuiltInRecords& builtIn();
  static AiClass in(const Table& data, std::string_view id) {
    return AiClass(builtIn().find(data.table("ai_classes"_n), id));
  }

  int uses() const { return get("uses"_n).integer(); }  // for each monster that it sends out
  std::optional<int> chance() const { return optionalInteger("chance"_n); }
  std::optional<std::string> item() const { return optionalText("item"_n); }
  bool switches() const { return get("switch"_n).truthy(); }
  int switchChance() const { return get("switchChance"_n).integer(); }
  bool onStatus() const { return get("onStatus"_n).truthy(); }
  // Both divide the monster's full HP: 4 stands for less than a quarter left.
  std::optional<int> hpBelow() const { return optionalInteger("hpBelow"_n); }
  std::optional<int> switchBelow() const { return optionalInteger("switchBelow"_n); }
  Function brain() const { return Function(get("brain"_n)); }  // chooses every action by itself
};

// What a layer knows while one move is chosen.
class ScoringView : public Record {
 public:
  using Record::Record;
  static ScoringView make(const BattleBasics& battle, const Battler& user, const Rng& rng, bool encourageTurn);
  Table data() const { return table("data"_n); }
  Battler user() const { return Battler(get("user"_n)); }
  Battler target() const { return Battler(get("target"_n)); }
  bool encourageTurn() const { return get("encourageTurn"_n).truthy(); }  // it is this monster's second choice
};

}  // namespace kirvane
