#pragma once
#include <array>
#include <optional>
#include <vector>

#include "base/Value.h"

namespace kirvane::gen2 {

// The train ride as the cartridge has it: three bands of lines that scroll, of which the middle one is the train, and
// the player in its window. Every position is a byte that wraps. It draws nothing: see MagnetTrainRide.
class MagnetTrain {
 public:
  static constexpr int LINES = 144, COLUMNS = 32, ROWS = 18;
  static constexpr int PAL_BG_GRAY = 1, PAL_BG_GREEN = 3, PAL_BG_YELLOW = 5;
  static constexpr int sheetFrame(int tile) { return tile < 4 ? 0 : 3; }  // of the player's walking sheet
  using Tilemap = std::array<std::array<int, COLUMNS>, ROWS>;
  struct Band {
    int first, last, scroll;
    bool operator==(const Band&) const = default;
  };
  struct Sprite {
    int x, y, tile;  // on the screen
    bool xflip;
    bool operator==(const Sprite&) const = default;
  };

  explicit MagnetTrain(bool toMerrick, Table bgTiles = {}, Table fgTilemap = {});
  const char* update();  // a frame; gives the sound that it has, or null
  bool done() const { return exited_; }

  std::vector<Band> bands() const;
  std::optional<Tilemap> tilemap() const;  // none without the scenery
  static int paletteSlot(int column, int row);
  std::vector<Sprite> playerOam() const;

  std::array<uint8_t, LINES> ly{};
  uint8_t scx;

 private:
  void stepPlayer();
  const char* runState();
  void moveTo(uint8_t goal, int speed);

  int direction_;
  uint8_t offset_, position_, waitCounter_ = 0, globalX_ = 0;
  int index_ = 0, frame_ = -1, frameDuration_ = 0;
  bool exited_ = false;
  Table bgTiles_, fgTilemap_;
};

}  // namespace kirvane::gen2
