/*
 * Draws the trainer card for a nearly empty save and for a full one, turns through its pages with
 * A until the stack is empty, and compares the collected frames with one reference sheet.
 */
#include "inventory/Badges.h"
#include "support/PartyTest.h"

namespace kirvane {
namespace {

using Card = PartyTest;

TEST_F(Card, ShowsWhatWasWonEightToAPage) {
  game.lua("game.save.playTime = 3725 game.save.inventory = {TIDEBADGE = 1}");
  open("TrainerCard");
  std::vector<PixelData> pictures{frame()};
  press("A");
  EXPECT_EQ(game.stack().count(), 0);

  game.lua(R"(game.save.playTime, game.save.money, game.save.player.name = 600000, 999999, 'CRISPIN'
    local badges = game.data.constants.badges
    badges[9], badges[10] = {id = 'OWN', icon = game.data.icons.icons.BALL}, {id = 'PLAIN'})");
  // Puts one item for each listed badge into the inventory, the two added above included.
  for (const Table& badge : Badges::list(game.data()))
    Save(game.save()).inventory().set(Value(Badges::itemFor(badge)), 1);
  // Added after the loop, so the eleventh badge is listed but has no item in the inventory.
  game.lua("game.data.constants.badges[11] = {id = 'NOT_YET'}");
  open("TrainerCard");
  pictures.push_back(frame());
  press("A");
  pictures.push_back(frame());
  press("A");
  EXPECT_EQ(game.stack().count(), 0);
  EXPECT_TRUE(looksLike(sheetOf(pictures), "ui/trainer-card"));
}

}  // namespace
}  // namespace kirvane
