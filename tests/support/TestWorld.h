#pragma once
#include "support/TestGame.h"
#include "world/OverworldController.h"

namespace kirvane {

// A game with an overworld. Its Lua knows it as `ow`, and has `tell(what)` to say what happened.
//
// Without a dataset it has four small maps, drawn in TestWorld.cpp: TOWN, ROUTE north of it, and a HOUSE with an ATTIC.
class TestWorld : public TestGame {
 public:
  explicit TestWorld(const Table& data = {}, const Table& save = {});
  ~TestWorld() override;

  // In place of whatever is on the stack.
  void enter(const std::string& mapId, Cell cell, Direction facing = Direction::down, const Table& options = {});
  // Before entering: addObject("TOWN", "name = 'GIRL', x = 2, y = 3"). It stands and looks down unless it says
  // otherwise.
  void addObject(const std::string& mapId, const std::string& fields);
  void addScripts(const std::string& mapId, const std::string& fields);  // of a base contribution
  void run(const std::string& rows) { lua("ow.runner:run({" + rows + "})"); }

  bool isIdle();  // on top, and waiting for the player
  int settle();   // steps until it is; gives how many that took
  // Presses for each of the letters u, d, l and r until the player has set out or given up, and settles.
  void walk(std::string_view ways);

  // Presses A through all that comes, until the player is free again; gives the lines that were shown, between bars.
  std::string read();

  std::string where() const;  // "TOWN 4,3 down"
  std::string told();         // since the last time, with blanks between

  OverworldController world{*this};
};

}  // namespace kirvane
