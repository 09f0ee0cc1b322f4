#pragma once
#include "ui/opening/TitleScene.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The title screen. A or START ends its entrance; the next press makes the monster cry and opens the menu of CONTINUE,
// NEW GAME and OPTION. CONTINUE shows the save's card first. The callbacks `onNewGame` and `onContinue` are left to
// clear the stack.
class TitleState : public Widget {
 public:
  static constexpr int CRY_STEPS = 30;  // from the press to the menu

  TitleState(Game& game, const Table& callbacks);
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game&) override { return scene_.zones(); }
  bool wantsFillScale() const { return true; }

 private:
  static const ObjectClass& type();
  void openMenu();
  void showSave();
  void newGame() { call(get("onNewGame"_n)); }
  void resume() { call(get("onContinue"_n)); }
  void openOptions();

  TitleScene scene_;
  TitleScene::Stage stage_ = TitleScene::Stage::inviting;
  int crying_ = 0;
};

}  // namespace kirvane
