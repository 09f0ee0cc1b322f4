#pragma once
#include <gmock/gmock.h>

#include "support/Logged.h"
#include "support/TestWorld.h"

namespace kirvane {

// The engine's own scripts on the practice cartridge's maps. A test fails when anything is logged as a warning,
// when a scene walks someone into a wall, and when it shows or hides someone whom battery saves have no bit for.
class StoryTest : public testing::Test, public TestWorld {
 public:
  explicit StoryTest(const std::string& edition = "oxa");
  ~StoryTest() override;

  bool flag(const std::string& name) const;
  void setFlags(std::initializer_list<const char*> names);
  int held(const std::string& item) const;
  void hand(const std::string& item, int count = 1);
  void fillBag();  // so that no other kind fits
  void emptyBag();
  void fillPartyAndBoxes();
  void addMonster(const std::string& species, int level);
  bool present(const std::string& name) const;  // on the loaded map

  // Both play on until the player is free, and give all that was said, with blanks for its line breaks. Questions get
  // these answers, 'y' or 'n', and YES when there are no more. Menus get A; battles end at once with `battleResult`.
  std::string talkTo(const std::string& name, std::string_view answers = "");  // from where the player stands
  std::string playOn(std::string_view answers = "");
  // One step of the player's own, and all that follows from it.
  std::string stepTo(Direction way, std::string_view answers = "");
  std::string pressA(std::string_view answers = "");

  std::string battleResult = "win";
  std::vector<std::string> battles;  // those that were begun: "OPP_CORVAX 5", or "NIBBIN 3" for a wild one
  LogWatch log;

 private:
  void endBattle();
  void expectNobodyWalksIntoWalls() const;
  void expectTogglesFitABatterySave() const;
};

}  // namespace kirvane
