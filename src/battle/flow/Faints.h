#pragma once
#include "kirvane/rules/Battler.h"

namespace kirvane {

class BattleState;

// A monster goes down, and what comes of it: the next one, a victory, or a blackout.
class Faints {
 public:
  explicit Faints(BattleState& battle) : battle_(battle) {}

  void onFaint(Battler battler);  // once for each battler, however often it is called
  void enemyMonFainted();
  void playerMonFainted();

  std::string currentMapId() const;
  bool isTobrinsLabStarterRival() const;  // the one battle that may be lost without a blackout

 private:
  void showFaint(Battler battler);
  void defeatTrainer();
  void bringTrainerBack();
  void sayLastWords();
  void blackOut();
  void askForNext();

  BattleState& battle_;
};

}  // namespace kirvane
