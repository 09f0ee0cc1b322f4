#pragma once
#include "battle/picture/BattleMoment.h"
#include "display/UIAnchor.h"

namespace kirvane {

// The battle on a surface of 304 by 144. Only the arrangement is its own: each side keeps its classic picture in a
// region that is moved apart, and status, commands and moves get boxes with room to spare.
class WideBattle {
 public:
  explicit WideBattle(const BattleMoment& now) : now_(now) {}
  bool draw();  // false when only the empty field is to be seen

  static PaletteZones zones();
  // Animations are made for the classic screen. Each frame of one moves as a whole, with the side that it is nearer.
  static Point animationOffset(std::span<const AnimSprite> sprites);
  static std::string fitName(const std::string& text, double pixels);

 private:
  bool isCovered() const;
  void drawField() const;
  void drawBoxes() const;
  void drawPanel(const Battler& battler, const TileBox& box, double nameWidth, Anchor anchor) const;
  void drawWindows() const;
  void drawCommandWindows() const;
  void drawMoveGrid(int cursor, std::optional<int> marked) const;
  void anchorHUD(const TileBox& box, Anchor anchor) const;

  const BattleMoment& now_;
  bool docked_ = false;  // the boxes go to the window's edges
};

}  // namespace kirvane
