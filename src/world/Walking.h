#pragma once
#include <set>

#include "base/UntilModsRun.h"
#include "input/Button.h"
#include "map/Collision.h"

namespace kirvane {

class OverworldController;

// What the buttons make the player do: turn, walk, bump, hop down a ledge, leave by a mat; talk and open the menu.
class Walking {
 public:
  explicit Walking(OverworldController& world) : world_(world) {}

  void update(bool free);  // the buttons count only while the player is `free`
  bool checkLedgeHop(Direction direction);
  void arrive(bool overSeam);  // on another map
  bool isWalledIn() const;     // on ground that carries nobody, and no step leads off it

 private:
  void dress();
  void takeButtons();
  void passUnderWay(bool free);  // of a step of the server's
  bool takePress(Button button, bool& early);
  bool turns(Direction direction);
  void walk(Direction direction);
  Collision::Verdict judge(Direction direction) const;
  Collision::Verdict judgeLanding(Cell cell) const;
  bool isLedge(Direction direction) const;
  void bump(bool bumping);

  OverworldController& world_;
  bool ownStep_ = false;   // the step under way is the player's, not a script's
  bool inStride_ = false;  // a step ended just now: the next may go another way without a pause
  int turnPause_ = 0;      // steps until a held direction makes the player walk
  bool bumping_ = false;
  bool heldOver_ = false;                            // a direction has been held ever since a warp's arrival
  bool earlyA_ = false, earlyStart_ = false;         // pressed in the middle of a step
  std::optional<std::pair<bool, bool>> dressedFor_;  // riding, surfing
  mutable UntilModsRun<std::set<int>> ledgeTiles_;   // of all tilesets: most steps lead over none of them
};

}  // namespace kirvane
