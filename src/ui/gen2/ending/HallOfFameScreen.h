#pragma once
#include "save/gen2/HallOfFame.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/show/PlayerPicture.h"
#include "ui/gen2/show/Show.h"

namespace kirvane::gen2 {

// With `team`, its induction: each member in turn, and then the player. Without one, the PC's viewer of the roster, in
// which A goes to the next member, START to the next team, and B leaves. Options: save, team, onDone.
class HallOfFameScreen : public Show {
 public:
  HallOfFameScreen(Game& game, const Table& options) : Show(game, options) {}
  void draw() override;

 private:
  void perform() override;
  void eachFrame() override { picture_.update(); }
  Rgb paper() const override;
  void induct(const HallOfFame::Team& team);
  void browse();
  void bringOn(const Monster& monster, int pixelsPerFrame);
  void slideIn(int pixelsPerFrame);

  void drawHall() const;
  void drawMember() const;
  void drawChampion() const;

  std::string heading_;
  std::optional<int> wins_;  // printed over the heading's first columns
  Monster member_;
  MonPicture picture_;
  std::optional<PlayerPicture> champion_;
  int offset_ = 0, lightness_ = 3;
};

}  // namespace kirvane::gen2
