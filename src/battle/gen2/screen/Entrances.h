#pragma once
#include "battle/gen2/screen/BattleState.h"

namespace kirvane::gen2 {

// How trainers and monsters come onto the screen, and leave it.
class Entrances : public BattleScreenPart {
 public:
  using BattleScreenPart::BattleScreenPart;

  void setStage();  // for the first picture
  void open();      // up to the first choice

  void sendOut(Camp side);  // whoever is seated there
  void callBack(Camp side);
  void collapse(Camp side);
  void trainerReturns();

 private:
  MonPicture playerPicture() const;
  MonPicture trainerPicture() const;
  void seatActive(Camp side);
  void slideIn();
  void slideOff(Camp side);
  void introduce(Camp side);
  void meetWildMonster();
  void meetTrainer();
};

}  // namespace kirvane::gen2
