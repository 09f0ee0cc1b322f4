#pragma once
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// What answers the A button: people and things, the map's own scripts, signs, and what the ground hides.
class Talk {
 public:
  explicit Talk(OverworldController& world) : world_(world) {}

  bool interact();  // true when something answered
  void talkTo(const Entity& npc);
  void showMapText(const std::string& textConstant, Entity npc, const Function& onDone);
  void update();                         // a run that has failed ends no talk, so this lets everyone go
  bool isOpen() const { return open_; }  // one has begun, and the player has not been free since
  void forget() { open_ = false; }

 private:
  Entity facedNpc() const;
  void hold(Entity npc, bool held);
  void withoutScript(const std::string& textConstant, const Entity& npc, const Function& done);

  OverworldController& world_;
  Table held_ = Table::make();  // the set of those whose talk is not over
  unsigned failedRuns_ = 0;
  bool open_ = false;
};

}  // namespace kirvane
