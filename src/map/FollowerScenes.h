#pragma once

namespace kirvane {

// What the third edition's follower does when a scene gives it the cue. Nothing happens while it is not out.
class FollowerScenes {
 public:
  virtual void onFanClubEntered() = 0;           // it is smitten with the club's pets
  virtual void onTavishHouseEnter() = 0;         // it is puzzled by the talking monster
  virtual void onTavishWalksAroundPlayer() = 0;  // it steps clear, and turns to watch
  virtual void onTavishEnteredMachine() = 0;     // it wonders where he went

 protected:
  ~FollowerScenes() = default;
};

}  // namespace kirvane
