#pragma once
#include "battle/gen2/ai/AiViews.h"
#include "battle/gen2/records/ModRecords.h"

namespace kirvane::gen2 {

// One move as a layer of ours looks at it. A rule gives what it adds to the score: less than 0 speaks for the move.
struct Scoring {
  Scoring(const Value& layerView, const Value& scored)
      : view(layerView),
        context(view.context().raw()),
        board(context.smart().raw()),
        move(scored),
        dice(diceOf(view.random().raw())) {}

  AiLayerView view;
  AiChoiceContext context;
  SmartAiState board;
  BattleMove move;
  Dice dice;

  bool roll(int percent) const { return dice.below(100) < percent; }
  int roll(int percent, int then, int otherwise) const { return roll(percent) ? then : otherwise; }
  bool coin() const { return dice.below(2) == 0; }
};

int smartScore(const Scoring& scoring);  // by the move's effect

}  // namespace kirvane::gen2
