#pragma once
#include <optional>

#include "host/Geometry.h"
#include "input/Button.h"

namespace kirvane {

class BattleState;
class Input;

enum class BattleBg { white, black, world };

// What the player's options and the mods make of the battle screen. Every answer is read anew, so that a changed option
// shows in the next frame.
class BattleLayout {
 public:
  static constexpr Size CLASSIC{160, 144}, WIDE{304, 144};

  explicit BattleLayout(const BattleState& battle) : battle_(battle) {}

  bool wideLayout() const;
  bool isWideBattleLayout() const;  // the same, as the frame asks it
  Size uiSize() const { return wideLayout() ? WIDE : CLASSIC; }
  bool wantsFillScale() const;
  BattleBg bgMode() const;
  bool isOpaque() const { return bgMode() != BattleBg::world; }  // what a battle takes on when it begins or resumes
  bool extendedHUD() const;                                      // the wide layout's boxes go to the window's edges
  bool extendedWorldHUD() const;
  bool extendedBlackHUD() const;

  bool bottomUIVisible() const;
  bool statusHUDVisible() const;
  bool caughtMarkerVisible() const;

  // Whether the moves are a grid of two by two, and where a direction that was pressed in this step leads in it.
  bool moveGridNavigation() const;
  static std::optional<int> navigate(int index, int count, const Input& input);
  static std::optional<int> moveGridIndex(int index, int count, Button direction);

 private:
  const BattleState& battle_;
};

const char* nameOf(BattleBg background);

}  // namespace kirvane
