#pragma once
#include <memory>

#include "battle/gen2/view/Figure.h"

namespace kirvane::gen2 {

// Shows and sounds battle animations, over whatever its owner draws. It needs neither a battle nor its screen:
//
//   view.present([&] { for (Camp side : BOTH_CAMPS) figures[side].draw(view.picState(side)); });
//   view.drawObjects(figures);
//
// One that raises or runs on without end is logged and ended, so that a mod's script can't stop the game.
class AnimView {
 public:
  static constexpr int LONGEST = 30 * 60;  // in frames
  struct Cue {
    std::string id;  // of a move, or such as "ANIM_MISS"
    Camp user = Camp::player;
    int param = 0;
    PerCamp<std::string> species{};  // whose cries it may call for
    PerCamp<bool> hidden{};          // at its start
    PerCamp<bool> flying{};          // off the field throughout
    std::string ballPalette{};
    std::function<int()> ballWobble{};
  };

  explicit AnimView(Table data) : data_(std::move(data)) {}
  bool start(const Cue& cue);  // false when the dataset has no such animation
  bool step();                 // true while it goes on. Then only the sprites that it has kept remain
  void clear();
  bool playing() const { return runner_ && !runner_->done(); }

  std::optional<PicState> picState(Camp side) const;  // none while nothing plays
  PicOverride picOverride(Camp side) const;
  uint8_t bgp() const { return playing() ? runner_->bg.bgp : BgState::NORMAL_PAL; }
  Point shake() const;  // how far the whole picture is moved

  void present(const std::function<void()>& background);  // on paper, with its scrolls and palette bytes
  void drawObjects(const PerCamp<Figure>& figures) const;

 private:
  struct Line {
    int left, source;
    uint8_t bgp;
  };
  Line lineAt(int line) const;
  void presentLines(const std::function<void()>& background);
  ShadePalette paletteNamed(const std::string& name, const PerCamp<Figure>& figures) const;
  void drawSprite(const AnimSprite& sprite, const PerCamp<Figure>& figures) const;

  Table data_;
  std::shared_ptr<AnimRunner> runner_;
  Canvas canvas_;
};

}  // namespace kirvane::gen2
