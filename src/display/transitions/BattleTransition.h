#pragma once
#include "display/transitions/TransitionScreen.h"

namespace kirvane {

struct BattleFacts {
  bool trainer = false;
  bool stronger = false;  // the foe is at least 3 levels above the player's lead
  bool dungeon = false;
  const char* style() const;  // of the wipe that the cartridge has for these
};

// Into a battle: flashes for some, one of eight wipes, a second of black. The facts choose the style, unless a mod does
// through "transition.style".
class BattleTransition : public TransitionScreen {
 public:
  static constexpr int BLACK_HOLD = 60, FLASH_HOLD = 2, FLASH_CYCLES = 3, FLASH_FRAMES = FLASH_CYCLES * 12 * FLASH_HOLD;
  static int flashThirds(int step);  // towards black above 0, towards white below

  BattleTransition(const Game& game, const Function& onDone, const BattleFacts& facts = {});
  void update(double) override;
  void draw() override;

 private:
  void drawFlash() const;
  bool drawByMod(double progress);
  bool modFailed_ = false;
};

}  // namespace kirvane
