#pragma once
#include "core/PaletteZone.h"
#include "host/graphics/Image.h"
#include "kirvane/Sprites.h"
#include "kirvane/gen2/MonAnim.h"
#include "kirvane/gen2/Monster.h"

namespace kirvane::gen2 {

// A monster's picture as every screen shows it: the egg's, the letter's or a mod's where that applies, in its own or
// its shiny colours, and moving when it is told to. Making one asks the mods, so a screen keeps it while the monster
// stays. `kind` is that of Sprites::path. One that could not be loaded draws nothing.
class MonPicture {
 public:
  struct Look {
    bool shiny = false;
    std::optional<int> letter{};
  };
  MonPicture() = default;
  static MonPicture of(const Table& data, const Monster& monster, const std::string& kind, Side side = Side::front);
  static MonPicture ofSpecies(const Table& data, const std::string& species, const std::string& kind, Look look,
                              Side side = Side::front, const Table& monster = {});
  static MonPicture egg(const Table& data);
  static MonPicture icon(const Table& data, const Monster& monster);               // the first frame of its MonIcon
  static MonPicture ofFile(const SpritePath& source, const ShadePalette& colors);  // such as a trainer's
  static ShadePalette colorsOf(const Table& data, const std::string& species, bool shiny = false);

  explicit operator bool() const { return static_cast<bool>(still_); }
  Size size() const { return still_ ? cut_.value_or(still_.size()) : Size{}; }
  const std::string& path() const { return path_; }
  const ShadePalette& colors() const { return colors_; }

  void animate(MonAnim::Scene scene = MonAnim::Scene::battle);  // nothing, where it has no animation
  void update();                                                // once in a step
  bool animating() const { return animation_ && !animation_->finished(); }

  // Its own corner when it stands on the floor of a place of 7 by 7 tiles with this one, in the middle. In pixels.
  Point standingIn(Point corner) const;
  void draw(Point at, bool mirrored = false) const { draw(at, mirrored, colors_); }
  void draw(Point at, bool mirrored, const ShadePalette& colors) const;
  void drawPart(const Rect& part, const Placement& at, const ShadePalette& colors) const;  // of the frame it shows now

 private:
  std::string path_;
  Image still_, frames_;
  std::optional<Size> cut_;
  Table anim_;
  std::optional<MonAnim> animation_;
  ShadePalette colors_{};
  bool trueColor_ = false;
};

// The small picture of two frames that stands for a monster in lists, 16 pixels square.
struct MonIcon {
  static void draw(const Table& data, const Monster& monster, Point at, int frame = 0);
  static void drawWithItem(const Table& data, const Monster& monster, Point at, int frame);  // marks what it holds
};

}  // namespace kirvane::gen2
