#pragma once
#include "base/text/Format.h"
#include "battle/BattleState.h"
#include "support/WidgetTest.h"

namespace kirvane {

// Plays battles on the practice cartridge. Its Lua knows the one that was built last as `battle`.
//
//   give("KINDLET", 10, {"BUMP"});
//   wild("PECKIT", 3, {"DAWDLE"});
//   start();
//   EXPECT_THAT(fight(1), Says("KINDLET", "keels over"));
//   EXPECT_EQ(result, "win");
//
// There is no sound, and so nothing waits for one, until `listen`.
class BattleTest : public WidgetTest {
 public:
  static void TearDownTestSuite();

 protected:
  using Moves = std::vector<std::string>;
  BattleTest();
  ~BattleTest() override;

  // Without moves a monster has those of its level. The player's have the best DVs.
  Monster give(const std::string& species, int level, const Moves& moves = {});
  void teach(Monster mon, const Moves& moves);
  BattleState& wild(const std::string& species, int level, const Moves& moves = {});
  BattleState& trainer(const std::string& oppClass, int partyIndex = 1);
  BattleState& presentation();  // on the stack at once, without an opening: KINDLET against PECKIT
  BattleState& adopt(const Held<BattleState>& built);

  // Each gives the pages that were shown, on one line each and with " | " between them. `play` presses through the
  // battle's own pages until the player must decide, another screen is on top, or the battle is over and has faded.
  std::string start();
  std::string play();
  std::string command(const std::string& choice);
  std::string fight(int slot = 1);
  std::string answer(bool yes);    // the YES/NO box on top
  std::string pick(int position);  // in the party menu on top
  std::string topId();             // its screenId, or "battle", "choice", "text", "stats" or ""

  // The next draws of the battle, each kept within its bounds. After them comes `otherwise`, by default the middle.
  void luck(std::vector<int> draws, std::optional<int> otherwise = {});
  void listen();  // sounds play from now on, and `told` names them

  Save save() const { return Save(game.save()); }
  Battler player() const { return battle->player(); }
  Battler enemy() const { return battle->enemy(); }

  BattleState* battle = nullptr;
  Table battleFace;    // keeps it alive
  std::string result;  // what `onFinish` got
  int steps = 0;       // that the last `play` took

 private:
  bool awaitsPlayer();
};

// The text holds all of these, in this order.
testing::Matcher<std::string> SaysInOrder(std::vector<std::string> pieces);
template <class... Pieces>
testing::Matcher<std::string> Says(const Pieces&... pieces) {
  return SaysInOrder({pieces...});
}

}  // namespace kirvane
