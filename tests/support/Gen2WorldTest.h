#pragma once
#include "support/Gen2Test.h"
#include "support/TempTime.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// A second-generation game with a world, on the practice cartridge's maps or on those that a test lays out. It is
// Monday at noon. Its logic steps as the real game's does, but START and SELECT do nothing.
//
//   addMap("YARD", {"..#.", "..~~"}, "objects = {{x = 1, y = 0, sprite = 'SPRITE_BOY', scriptKey = {say 'Hello'}}}");
//   begin("YARD", {0, 0});
//   EXPECT_EQ(talk(Direction::right), "Hello");
//
// Its Lua also has `world`, and for rows `say(text)`, `move(object, bytes...)` and `row(op, args...)`.
class Gen2WorldTest : public Gen2Test {
 protected:
  explicit Gen2WorldTest(const std::string& edition = "orvo");
  ~Gen2WorldTest() override;

  // A letter for each cell, in even numbers of rows and columns: see the list in the .cpp. The fields are laid over
  // those of a route. Objects get their `index`.
  MapDef addMap(const std::string& id, const std::vector<std::string>& plan, const std::string& fields = "");
  void begin(const std::string& map, Cell cell, Direction facing = Direction::down);
  void resume();  // a new world on the save as it is
  Monster addToParty(const std::string& species, int level = 5);

  void step(int times = 1);
  void hold(Button button, int steps);
  // Until the player is free. Texts are read on and given back, with " / " between; each question takes a y or an n.
  std::string settle(std::string_view answers = "");
  std::string walk(std::string_view ways, std::string_view answers = "");  // u, d, l or r for each try at a step
  std::string talk(Direction facing, std::string_view answers = "");
  std::string run(const std::string& rows, std::string_view answers = "");

  std::string where() const;  // "MAP x y"
  Npc object(int index) const;
  PixelData picture(Size window = {160, 144});  // the world with the stack over it

  TempTime time;
  std::unique_ptr<World> world;

 private:
  int mapsAdded_ = 0;
};

}  // namespace kirvane::gen2
