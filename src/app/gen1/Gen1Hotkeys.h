#pragma once
#include "app/game/Hotkeys.h"

namespace kirvane {

class Gen1Game;

// The first generation's hotkeys leave a scene alone. It has those of skins too, the mod manager on a key, and a
// developer's console.
class Gen1Hotkeys : public Hotkeys {
 public:
  explicit Gen1Hotkeys(Gen1Game& game);

  void zoomStep(int delta);
  void turnWheel(int delta) override { zoomStep(delta); }
  void cycleSpeed(int direction) override;  // of where the player is: map, battle or menu
  bool maySaveNow() const override;         // a friend's invitation, which may lead to a trade, asks too
  void touchSkinHotkey(const std::string& action, bool pressed);

 private:
  void quickLoad() override;
  void cycleColors() override;
  void cycleTilt() override;
  Gate pipelineGate() const override;

  void holdFastForward(bool held);
  void openSkinMenu();
  void toggleManager();
  void cycleZoom();
  bool overworldBusy() const;
  bool roamsFreely() const;

  Gen1Game& game_;
  bool fastForwardHeld_ = false;
};

}  // namespace kirvane
