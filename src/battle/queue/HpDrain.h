#pragma once
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// Moves the HP that the picture shows towards what the monsters have.
class HpDrain {
 public:
  explicit HpDrain(BattleState& battle) : battle_(battle) {}

  bool stepHPDrain();  // one frame of both bars; false once neither moves
  void end();
  void snap();                                     // all is shown as it is, at once
  static int shownNumber(const Battler& battler);  // as the HUD prints it

 private:
  BattleState& battle_;
};

}  // namespace kirvane
