#pragma once
#include "kirvane/BramblitFollower.h"
#include "map/Entity.h"
#include "map/FollowerScenes.h"
#include "world/Trail.h"

namespace kirvane {

class OverworldController;

// The third edition's starter on the map: it steps onto each cell that the player leaves. It is the overworld's
// `follower` and one of its `npcs`, so scripts can move it, but it is `passable`. kirvane/BramblitFollower.h has its
// rules.
class Following final : public FollowerScenes {
 public:
  explicit Following(OverworldController& world) : world_(world) {}

  Entity follower() const;  // absent while it is not out
  // Between the player's step and those of the people, so that both set out together. Of its own accord it comes out
  // only while the player is `free`: a scene chooses its own moment.
  void update(bool free);

  void onMapEntered();  // puts it beside the player, or away
  // Both once the new map is filled and the player is on it. `corner` is where that map lay from the old one.
  void warp();
  void crossSeam(Cell corner);

  // Out of the aisle by which the rival comes in. False when it doesn't walk; then nobody is called back.
  bool tobrinsLabMakeWay(const Function& onDone);
  void talk();

  void onFanClubEntered() override;
  void onTavishHouseEnter() override;
  void onTavishWalksAroundPlayer() override;
  void onTavishEnteredMachine() override;

 private:
  bool belongsOutside() const;
  void putAway();
  Cell cellBesidePlayer(const Entity& walker) const;
  void watchPlayer();
  bool stepAside(const std::function<bool(Cell)>& inTheWay, const Function& onDone);
  bool beginsScene();
  void showFeeling(BramblitFollower::Feeling feeling);
  Trail::Ground groundFor(const Entity& walker) const;

  OverworldController& world_;
  Trail trail_{Table::make()};
  bool onItsWay_ = false;  // when it stops it looks at the player, but only once: scenes turn it too
};

}  // namespace kirvane
