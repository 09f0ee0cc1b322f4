#pragma once
#include "battle/gen2/ai/AiViews.h"
#include "core/gen2/Dice.h"
#include "kirvane/rules/BuiltInRecords.h"

namespace kirvane::gen2 {

// How a trainer thinks. Every move starts at one score, the layers that the class's word switches on move it, and the
// lowest wins. The layers are records of the registry `ai_classes`. Nothing is kept between two choices.
struct Ai {
  static constexpr int BASE_SCORE = 20, BASE_SWITCH_SCORE = 10;
  static constexpr int LOCK_ON_ACCURACY = 180;  // of 255: a move below it is worth taking aim for

  // `attributes` are the seven bytes of a class.
  static int flagsOf(const Table& attributes);
  static bool has(int flags, std::string_view layer);
  static const BuiltInRecords& builtIn();  // in the order in which they run

  struct Choice {
    std::string move;            // empty when none has PP
    std::vector<double> scores;  // empty when nothing was scored
  };
  static Choice choose(const AiChoiceContext& context);

  struct BenchEntry {
    int index;
    bool resists, superEffective;
  };
  struct SwitchWish {
    enum Weight { none, slight, strong, urgent } weight = none;
    int index = 0;
  };
  static SwitchWish switchScore(const std::vector<BenchEntry>& bench, int perishCount, int matchupScore);
  static bool shouldSwitch(const Table& attributes, SwitchWish::Weight weight, const Dice& dice);

  struct ItemState {
    Table items;
    int hp, maxHp;
    bool hasStatus;
    int turnsTaken;
  };
  struct Item {
    const char* id;
    int heals = 0;
    bool cures = false;
  };
  static const Item* chooseItem(const ItemState& state);  // for the best of its party; null for none
};

}  // namespace kirvane::gen2
