#pragma once
#include "battle/records/BattleRecord.h"

namespace kirvane {

// A battle's face as far as the flow tells the picture who and what is in view.
class Scenery : public BattleRecord {
 public:
  using BattleRecord::BattleRecord;

  void isOpaque(bool opaque) { set("isOpaque"_n, opaque); }
  int introSlide() const { return get("introSlide"_n).integer(); }  // frames left
  void introSlide(std::optional<int> frames) { put("introSlide"_n, frames); }
  bool introBalls() const { return flag("introBalls"_n); }
  void introBalls(bool shown) { mark("introBalls"_n, shown); }
  bool showEnemyBalls() const { return flag("showEnemyBalls"_n); }
  void showEnemyBalls(bool shown) { mark("showEnemyBalls"_n, shown); }

  Value trainerPic() const { return get("trainerPic"_n); }
  void trainerPic(const Value& picture) { set("trainerPic"_n, picture); }
  bool showEnemyTrainer() const { return flag("showEnemyTrainer"_n); }
  void showEnemyTrainer(bool shown) { mark("showEnemyTrainer"_n, shown); }
  Value playerBackPic() const { return get("playerBackPic"_n); }
  void playerBackPic(const Value& picture) { set("playerBackPic"_n, picture); }
  bool showPlayerBack() const { return flag("showPlayerBack"_n); }
  void showPlayerBack(bool shown) { mark("showPlayerBack"_n, shown); }

  // The monster is still in its ball.
  bool sendingOut() const { return flag("sendingOut"_n); }
  void sendingOut(bool inBall) { mark("sendingOut"_n, inBall); }
  bool enemySendingOut() const { return flag("enemySendingOut"_n); }
  void enemySendingOut(bool inBall) { mark("enemySendingOut"_n, inBall); }
  bool enemyHidden() const { return flag("enemyHidden"_n); }  // in a ball that the player threw
  void enemyHidden(bool hidden) { mark("enemyHidden"_n, hidden); }

  bool blackedOut() const { return flag("blackedOut"_n); }
  void blackedOut(bool dark) { mark("blackedOut"_n, dark); }
  bool blankForAskName() const { return flag("blankForAskName"_n); }
  void blankForAskName(bool blank) { mark("blankForAskName"_n, blank); }

  // Sounds that a later row waits for.
  Value introSfx() const { return get("introSfx"_n); }
  void introSfx(const Value& sound) { set("introSfx"_n, sound); }
  Value faintCry() const { return get("faintCry"_n); }
  void faintCry(const Value& sound) { set("faintCry"_n, sound); }
};

}  // namespace kirvane
