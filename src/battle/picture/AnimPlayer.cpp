/*
 * Steps through a compiled animation by counting frames and draws its sprites. start compiles and
 * rewinds, update moves on by one frame, and pollEffects hands out the events that have come due;
 * sprites and finalSprites give what drawSprites is to draw. Sheets are loaded when a sprite first
 * needs them and kept until the assets change or release is called. Warnings are remembered for as
 * long as the player lives, across animations.
 */
#include "battle/picture/AnimPlayer.h"

#include "base/Logger.h"
#include "battle/picture/AnimCompiler.h"
#include "battle/picture/Clipping.h"
#include "core/Assets.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

constexpr int SPRITE_SIDE = AnimSprite::SIDE, SPRITES_WIDTH = 160, SPRITES_HEIGHT = 144;

// A coordinate of 0 puts the tile just outside, as at x = 1 a single column of pixels still shows.
bool isOnScreen(const AnimSprite& sprite) {
  return sprite.x > 0 && sprite.left() < SPRITES_WIDTH && sprite.y > 0 && sprite.top() < SPRITES_HEIGHT;
}

// Rounds down below zero as well: 13 gives 8 and -3 gives -8, where a division would give 0.
int cellOrigin(int pixel) {
  return pixel & -SPRITE_SIDE;
}

// Draws tiles grey or in colours, and changes the shader only when they change: each change ends a batch.
class SpriteBrush {
 public:
  using Colors = std::optional<AnimPlayer::SpriteColors>;
  explicit SpriteBrush(Shader shader) : shader_(std::move(shader)) {}

  void draw(const Image& sheet, const Rect& tile, const AnimSprite& sprite, const Colors& colors) {
    if (colors != colors_) {
      Graphics::setShader(colors ? shader_ : Shader());
      // sendShades takes four colours and a sprite has three visible ones, so the first is given
      // twice.
      if (colors) PaletteFX::sendShades(shader_, {(*colors)[0], (*colors)[0], (*colors)[1], (*colors)[2]});
      colors_ = colors;
    }
    // A negative scale draws backwards from the origin, so a flipped tile starts a side further
    // on: one with its left edge at 20 is drawn from 28 back to 20.
    Graphics::draw(sheet, tile,
                   {static_cast<double>(sprite.left() + (sprite.xFlip ? SPRITE_SIDE : 0)),
                    static_cast<double>(sprite.top() + (sprite.yFlip ? SPRITE_SIDE : 0)), sprite.xFlip ? -1.0 : 1.0,
                    sprite.yFlip ? -1.0 : 1.0});
  }

 private:
  Shader shader_;
  Colors colors_;
};

}  // namespace

void AnimPlayer::start(const std::string& id, bool attackerIsPlayer, const AnimOptions& options) {
  // Emptied before compiling: if that raises, no steps are left and isDone holds.
  animation_ = {};
  step_ = event_ = 0;
  stepLeft_ = elapsed_ = 0;
  const auto warn = [this](const std::string& key, const std::string& text) { warnOnce(key, text); };
  animation_ = compileAnimation(AnimData(data_), id, attackerIsPlayer, options, warn);
  if (!isDone()) stepLeft_ = animation_.steps.front().frames;
}

// A step gives way on the update that uses up its last frame. The clock stops with the last step,
// so an event set later than that never comes due.
void AnimPlayer::update() {
  if (isDone()) return;
  elapsed_++;
  if (--stepLeft_ > 0) return;
  step_++;
  if (!isDone()) stepLeft_ = animation_.steps[step_].frames;
}

std::vector<AnimEvent> AnimPlayer::pollEffects() {
  std::vector<AnimEvent> due;
  // Relies on the events being sorted by frame. Those of frame 0 are due right after start, and
  // those of skipped polls come together, in order.
  for (; event_ < animation_.events.size() && animation_.events[event_].frame <= elapsed_; event_++)
    due.push_back(animation_.events[event_]);
  return due;
}

// The span points into animation_, so it must not be kept over the next start.
std::span<const AnimSprite> AnimPlayer::sprites() const {
  return isDone() ? std::span<const AnimSprite>() : animation_.steps[step_].sprites;
}

AnimSprites AnimPlayer::finalSprites() const {
  return animation_.steps.empty() ? AnimSprites() : animation_.steps.back().sprites;
}

// The console coloured the finished picture tile by tile, so a sprite across a border has two colours.
void AnimPlayer::drawSprites(std::span<const AnimSprite> sprites, const Coloring& coloring) {
  if (sprites.empty()) return;
  const Graphics::Scope scope;
  const Shader shader = coloring ? PaletteFX::shader() : Shader();
  SpriteBrush brush(shader);
  for (const AnimSprite& sprite : sprites) {
    if (!isOnScreen(sprite)) continue;
    const Sheet& from = sheet(sprite.sheet);
    // Bad tile numbers and sheets that failed to load are passed over; zero columns must be caught
    // before the division below.
    if (!from.image || from.columns <= 0 || sprite.tile < 0 || sprite.tile >= from.tiles) continue;
    // With 16 columns, tile 73 lies in column 9 of row 4, at (72, 32).
    const Rect tile{1.0 * SPRITE_SIDE * (sprite.tile % from.columns), 1.0 * SPRITE_SIDE * (sprite.tile / from.columns),
                    SPRITE_SIDE, SPRITE_SIDE};

    const int firstX = cellOrigin(sprite.left()), firstY = cellOrigin(sprite.top());
    const SpriteBrush::Colors first = shader ? coloring(sprite, firstX, firstY) : std::nullopt;
    // The whole sprite is drawn in the colours of its first cell, and the other cells it touches,
    // up to three, are then drawn over it, each clipped to itself. If the first cell has no
    // colours the sprite stays grey throughout.
    brush.draw(from.image, tile, sprite, first);
    if (!first) continue;
    for (int y = firstY; y < sprite.top() + SPRITE_SIDE; y += SPRITE_SIDE) {
      for (int x = firstX; x < sprite.left() + SPRITE_SIDE; x += SPRITE_SIDE) {
        if ((x == firstX && y == firstY) || x < 0 || y < 0 || x >= SPRITES_WIDTH || y >= SPRITES_HEIGHT) continue;
        const SpriteBrush::Colors there = coloring(sprite, x, y);
        if (!there || there == first) continue;
        const Clipping cell({1.0 * x, 1.0 * y, SPRITE_SIDE, SPRITE_SIDE});
        brush.draw(from.image, tile, sprite, there);
      }
    }
  }
}

// The reference holds until the sheets are released, which can happen on the next call if the
// assets have changed.
const AnimPlayer::Sheet& AnimPlayer::sheet(int number) {
  if (std::exchange(sheetsRevision_, Assets::revision()) != Assets::revision()) release();
  const auto [place, isNew] = sheets_.try_emplace(number);
  // A sheet that failed stays in the map without an image, so loading is not tried again for each
  // sprite.
  if (!isNew) return place->second;
  const AnimData::Sheet record = AnimData(data_).sheet(number);
  try {
    place->second = {Image(Assets::imageData(record.path().value())), record.width() / SPRITE_SIDE,
                     record.tiles().value_or(0)};
  } catch (const std::exception&) {
    const std::string index = std::to_string(number);
    warnOnce("sheet:" + index,
             formatText("AnimPlayer: battle anim tilesheet %s unavailable", record.path().value_or(index)));
  }
  return place->second;
}

void AnimPlayer::warnOnce(const std::string& key, const std::string& text) {
  // insert tells whether the key is new; the text plays no part in it.
  if (warned_.insert(key).second) Logger::warn(text);
}

}  // namespace kirvane
