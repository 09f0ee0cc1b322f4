#pragma once
#include "online/gen2/protocol/Snapshot.h"
#include "world/gen2/World.h"

namespace kirvane::gen2::wire {

// Shows on the game's map what the server tells of it: where the player is, who else is there, and what has been done
// to the ground. The world runs no script and takes no step of its own meanwhile. What the cartridge lacks raises
// Error.
class OnlineWorld {
 public:
  explicit OnlineWorld(World& world) : world_(world) {}

  struct View {
    PlayerId self = 0;
    double renderTick = 0;
    bool hasStarterTable = false;  // with the first monsters still on it
  };
  void show(const Snapshot& snapshot, const View& view);  // once an update
  void step() { world_.showStep(); }                      // once a logic step
  void presentFieldResult(FieldAction action);            // its picture and sound

 private:
  void enter(const Snapshot& snapshot, const Player& player);
  void showField(const FieldState& field);
  void editBlocks(const std::vector<BlockEdit>& edits);
  // Everybody who is to be seen now, where they stand.
  std::vector<Npc> present(const Snapshot& snapshot, const View& view);
  Npc object(int objectEvent) const;
  Npc avatar(const Player& player);

  World& world_;
  std::map<PlayerId, Npc> avatars_;
  std::map<std::pair<int, int>, int> coveredBlocks_;  // what an edit has taken the place of
  std::vector<std::string> listed_;
};

}  // namespace kirvane::gen2::wire
