#pragma once
#include "battle/gen2/anim/AnimRunner.h"
#include "ui/gen2/MonPicture.h"

namespace kirvane::gen2 {

// What an animation does to one side's picture.
struct PicState {
  bool hidden = false;
  int slide = 0;
  std::optional<int> size{};  // see BgState::tilesOfSize
  uint8_t shade = BgState::NORMAL_PAL;
  std::optional<BgState::Rows> liftedRows{};
};

// A monster or a trainer in its place on the field. It is only a picture, and knows no battle.
class Figure {
 public:
  static Rect placeOf(Camp side) { return side == Camp::player ? Rect{16, 48, 48, 48} : Rect{96, 0, 56, 56}; }
  static Side viewOf(Camp side) { return side == Camp::player ? Side::back : Side::front; }

  Figure() = default;
  Figure(Camp side, MonPicture picture, double scale = 1) : picture(std::move(picture)), side_(side), scale_(scale) {}
  // At the scale that mods have given its picture or its species.
  static Figure ofSpecies(const Table& data, Camp side, const std::string& species, MonPicture picture);
  Figure shrunk() const;

  void draw(const PicState& state = {}) const;
  void drawTile(int column, int row, Point at) const;  // of its place

  MonPicture picture{};
  bool hidden = false;
  int slide = 0;
  int sunk = 0;  // through the floor of its place, in pixels

 private:
  void drawMoved(Point by, double scale, uint8_t shade) const;
  Camp side_ = Camp::enemy;
  double scale_ = 1;
};

}  // namespace kirvane::gen2
