#pragma once
#include "online/followers/OnlineFollowers.h"
#include "online/gen2/client/MovementPresentation.h"
#include "online/gen2/world/ListedObjects.h"
#include "world/gen2/World.h"

namespace kirvane::gen2::wire {

// Shows on the game's map what the server tells of it: where the player is, who else is there, and what has been done
// to the ground. The world runs no script and takes no step of its own meanwhile. What the cartridge lacks raises
// Error.
class OnlineWorld {
 public:
  // With the cartridge's own tables, nobody is shown whom it doesn't have just so.
  explicit OnlineWorld(World& world, std::optional<ListedObjects> cartridge = {})
      : world_(world), cartridge_(std::move(cartridge)) {}

  struct View {
    PlayerId self = 0;
    double renderTick = 0;
    bool hasStarterTable = false;                         // with the first monsters still on it
    std::optional<MovementPresentation::Pose> pose = {};  // of the own player, when it leads the server's
  };
  void show(const Snapshot& snapshot, const View& view);  // once an update
  void step() { world_.showStep(); }                      // once a logic step
  void presentFieldResult(FieldAction action);            // its picture and sound
  // Whether the own player may be seen to step out of that cell before the server has said so: over plain ground, and
  // to where nobody is or goes.
  bool canPresentStep(const Snapshot& snapshot, PlayerId self, Cell from, Direction direction) const;

 private:
  void enter(const Snapshot& snapshot, const Player& player);
  void showField(const FieldState& field);
  void editBlocks(const std::vector<BlockEdit>& edits);
  // Everybody who is to be seen now, where they stand.
  std::vector<Npc> present(const Snapshot& snapshot, const View& view);
  Npc object(int objectEvent) const;
  Npc avatar(const Player& player);
  Npc legendary(const LegendaryEvent& event);
  void followersAmong(const Snapshot& snapshot, const View& view, std::vector<Npc>& all);

  World& world_;
  const std::optional<ListedObjects> cartridge_;
  Tick checkedTick_ = -1;
  std::map<PlayerId, Npc> avatars_;
  std::map<std::string, Npc> legendaries_;
  online::OnlineFollowers followers_;
  std::map<int, std::optional<MovingObject::Step>> walkersWays_;  // the last of each, by their place on the map
  std::map<std::pair<int, int>, int> coveredBlocks_;              // what an edit has taken the place of
  std::optional<std::vector<std::string>> listed_;                // nothing while the map still has people of its own
};

}  // namespace kirvane::gen2::wire
