#pragma once
#include "base/Record.h"

namespace kirvane {

// The choices that wait in a battle which an authority decides, with no player at the screen. The authority is no part
// of the engine: we set none of these, and only carry them through checkpoints, whose battles have the same fields.
class Headless : public Record {
 public:
  using Record::Record;
  static constexpr Name MOVE_LEARN = "headlessMoveLearn"_n, MOVE_LEARN_QUEUE = "headlessMoveLearnQueue"_n,
                        PENDING_RESULT = "headlessPendingResult"_n, REPLACEMENT = "headlessReplacement"_n,
                        EVOLUTION = "headlessEvolution"_n, EVOLUTION_QUEUE = "headlessEvolutionQueue"_n,
                        EVOLUTION_HISTORY = "headlessEvolutionHistory"_n,
                        EVOLUTION_PREPARED = "headlessEvolutionPrepared"_n, AUTHORITY = "headlessAuthority"_n;
  static constexpr Name FIELDS[] = {MOVE_LEARN,      MOVE_LEARN_QUEUE,  PENDING_RESULT,     REPLACEMENT, EVOLUTION,
                                    EVOLUTION_QUEUE, EVOLUTION_HISTORY, EVOLUTION_PREPARED, AUTHORITY};

  bool has(const Name& field) const { return !get(field).absent(); }
  bool byAuthority() const { return get(AUTHORITY).isTrue(); }
  Value replacement() const { return get(REPLACEMENT); }
  bool growthWaits() const { return has(MOVE_LEARN) || has(EVOLUTION); }
  bool comeAfterTheBattle() const { return has(PENDING_RESULT) && growthWaits(); }
  bool anyPending() const { return byAuthority() || has(REPLACEMENT) || has(PENDING_RESULT) || growthWaits(); }
};

}  // namespace kirvane
