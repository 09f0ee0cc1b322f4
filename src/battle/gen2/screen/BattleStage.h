#pragma once
#include "battle/gen2/records/BattleEvent.h"
#include "battle/gen2/view/AnimView.h"
#include "battle/gen2/view/StatusBox.h"
#include "kirvane/gen2/Mon.h"

namespace kirvane::gen2 {

// One side as far as its story has been shown. The monster's own record is further on, at the end of the turn.
struct ShownSide {
  Monster mon{};
  std::string species{};  // that it looks like
  Figure figure{};
  enum Guise { itself, substitute, minimized } guise = itself;
  bool away = false;  // in the air or under the ground

  StatusBox box{};
  bool boxShown = false;
  std::optional<BallRow> balls{};
  int experience = 0;
  GrowthCurve curve{};
};

// All that the battle screen shows above its text box.
class BattleStage {
 public:
  explicit BattleStage(const Table& data) : view(data), data_(data) {}

  // A monster takes its place, still unseen. `species` is its own, though it may have taken another shape since.
  void seat(Camp side, const Monster& monster, const std::string& species);
  void showAs(Camp side, const std::string& species, const Monster& model);
  void showStatus(Camp side, const std::string& status);
  void showTrainer(Camp side, MonPicture picture);
  void catchUp(Camp side);  // with what no event tells of

  AnimView::Cue cue(const std::string& id, Camp user, int param = 0) const;
  bool stepAnimation();  // true while it goes on
  void advance();
  void draw();

  PerCamp<ShownSide> sides{};
  AnimView view;
  uint8_t figureShade = BgState::NORMAL_PAL;  // while they slide in
  Party party{};                              // whose members an animation may call up

 private:
  Figure figureNow(Camp side);
  Figure standIn(Camp side, const Monster& monster) const;

  Table data_;
  struct Guest {
    PicOverride why;
    Figure figure;
  };
  PerCamp<std::optional<Guest>> guests_{};
};

}  // namespace kirvane::gen2
