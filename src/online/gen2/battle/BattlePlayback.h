#pragma once
#include <deque>

#include "battle/gen2/view/AnimView.h"
#include "core/Game.h"
#include "online/gen2/protocol/BattleState.h"

namespace kirvane::gen2::wire {

// What a battle's screen shows: a frame's events, one after another, and then the state to which they lead. Frames that
// come meanwhile wait; when too many do, only the newest is kept, and shown from its own start.
class BattlePlayback {
 public:
  BattlePlayback(kirvane::Game& game, bool isSpectator) : view(game.data()), game_(game), isSpectator_(isSpectator) {}

  void take(const BattleState& frame);
  // A step of what goes by itself. A text waits for the player, but not for an onlooker.
  void step();
  void goOn();  // to the next event

  const BattleState* frame() const { return frame_ ? &*frame_ : nullptr; }  // null before the first
  int framesBegun() const { return framesBegun_; }
  const BattleEvent* event() const;  // null once all have been shown
  const BattleEvent* eventBefore() const;
  bool isBusy() const { return event() || !pendingFrames_.empty(); }

  struct Shown {
    std::optional<BattleMon> mon;
    Figure figure;
  };
  PerCamp<Shown> shown;
  AnimView view;
  Figure seenFromFront(Camp side) const;  // for who paints the field in another way

 private:
  struct Pending {
    BattleState frame;
    bool resync = false;
  };
  void beginFrame(const BattleState& frame);
  void beginEvent();
  Figure figureOf(const BattleMon& mon, Camp side, Side view) const;
  void show(Camp side, const BattleMon& mon);
  void syncShown(const BattleState& frame);
  void begin(const BattleText& event);
  void begin(const BattleAnimation& event);
  void begin(const BattleHp& event);
  void begin(const BattleSwitch& event);
  void begin(const BattleFaint& event);

  kirvane::Game& game_;
  const bool isSpectator_;
  std::optional<BattleState> frame_;
  std::deque<Pending> pendingFrames_;
  bool coalescingFrames_ = false;
  size_t eventIndex_ = 0;
  int eventFrames_ = 0, framesBegun_ = 0;
};

}  // namespace kirvane::gen2::wire
