#pragma once
#include "ui/gen2/Chrome.h"

namespace kirvane {

class Game;

// How the boxes that both generations share are drawn in this game: plain and white in the first, through the colour
// mode and on the paper of the screen below in the second. While one lasts, Font draws in the ink that goes with them.
class BoxPen {
 public:
  explicit BoxPen(const Game& game);
  explicit BoxPen(const Table& save, const std::optional<Rgb>& paper = std::nullopt);
  ~BoxPen();

  void box(const TileBox& box) const;
  void blank(const TileBox& area) const;  // paper without a border

 private:
  std::optional<ShadePalette> palette_;
  std::optional<gen2::Chrome::Glyphs> ink_;
};

}  // namespace kirvane
