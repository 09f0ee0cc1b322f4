#pragma once
#include <array>
#include <functional>
#include <map>
#include <set>
#include <span>

#include "battle/picture/Animation.h"
#include "core/PaletteZone.h"
#include "host/graphics/Image.h"

namespace kirvane {

// Plays the dataset's `battle_anims`, one at a time. `start` compiles the whole animation, so that a frame only counts.
// It times the effects and sounds; bringing them about is BattleEffects'.
class AnimPlayer {
 public:
  explicit AnimPlayer(Table data) : data_(std::move(data)) {}

  // An animation that the data lacks is logged and done at once. Raises Error for one that makes no sense, and is done.
  void start(const std::string& id, bool attackerIsPlayer, const AnimOptions& options = {});
  void update();
  bool isDone() const { return step_ >= animation_.steps.size(); }
  std::vector<AnimEvent> pollEffects();  // those whose frame has come, each once

  std::span<const AnimSprite> sprites() const;  // of this frame
  AnimSprites finalSprites() const;             // of the last one, also when it is over

  // The colours of a sprite's three visible shades over the screen's tile at (x, y); none leaves it grey.
  using SpriteColors = std::array<Rgb, 3>;
  using Coloring = std::function<std::optional<SpriteColors>(const AnimSprite&, int x, int y)>;
  void drawSprites(std::span<const AnimSprite> sprites, const Coloring& coloring = {});
  void release() { sheets_.clear(); }  // they are loaded again when they are needed

 private:
  struct Sheet {
    Image image;  // none when it cannot be loaded
    int columns = 0, tiles = 0;
  };
  const Sheet& sheet(int number);
  void warnOnce(const std::string& key, const std::string& text);

  Table data_;
  std::map<int, Sheet> sheets_;
  unsigned sheetsRevision_ = 0;
  std::set<std::string> warned_;
  Animation animation_;
  size_t step_ = 0, event_ = 0;
  int stepLeft_ = 0, elapsed_ = 0;
};

}  // namespace kirvane
