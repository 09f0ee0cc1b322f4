/*
 * Handles what the player can pick up or read on a map: item balls, hidden items and bookshelves.
 * Both kinds of item go through pickUp and are marked in the save only if the bag took them, so
 * what didn't fit stays for another try. stillHidden leaves out the marked ones, for the search of
 * a cell and for the question whether anything remains.
 */
#include "world/field/Finds.h"

#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "inventory/Bag.h"
#include "ui/widgets/TextBox.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

struct Announcement {
  const char *label, *wording, *jingle;
};
constexpr Announcement FOUND{"_PickedUpText", "{PLAYER} picked up\n%s!", "Get_Item1"};
constexpr Announcement DUG_OUT{"_DugOutText", "{PLAYER} dug out\n%s!", "Get_Item2"};

// Tells the player either way; false when the bag has no room.
bool pickUp(Game& game, const std::string& item, const Announcement& announcement, const Function& onDone) {
  const Table data = game.data();
  // Adding is also the test for room, so the item is already in the bag when the text appears.
  if (!Bag(game.save(), data).add(item)) {
    TextBox::show(game, romText(data, "_LeftLyingText", "This will have to\nwait here."), onDone);
    return false;
  }
  TextBox::show(game, romText(data, announcement.label, announcement.wording, {Data(data).itemName(item)}), onDone,
                TextBox::soundOpts(game, announcement.jingle));
  return true;
}

// The marks of different maps share one table, so the map's id is part of the key: cell (3, 7) of
// a map M gives M_3_7. Saves hold these keys, and another format would bring taken items back.
Value hiddenKey(const OverworldController& world, Cell cell) {
  return formatText("%s_%d_%d", world.map().id(), cell.x, cell.y);
}

std::vector<Table> stillHidden(const OverworldController& world) {
  const Game& game = world.game();
  std::vector<Table> hidden = recordsOf(Data(game.data()).field().table("hiddenItems"_n).table(world.map().id()));
  std::erase_if(hidden, [&](const Table& item) {
    return game.save().table("hiddenTaken"_n).get(hiddenKey(world, Cell::of(item))).truthy();
  });
  return hidden;
}

}  // namespace

void Finds::takeItemBall(OverworldController& world, const Entity& ball, const Function& onDone) {
  // The text box has been given onDone in either case, so there is nothing left to call when the
  // bag is full.
  if (!pickUp(world.game(), ball.def().get("item"_n).text(), FOUND, onDone)) return;
  world.game().save().ensure("itemsTaken"_n).set(ball.get("id"_n), true);
  world.removeNpc(ball);
}

bool Finds::tryHiddenItem(OverworldController& world, Cell cell) {
  Game& game = world.game();
  for (const Table& hidden : stillHidden(world)) {
    if (Cell::of(hidden) != cell) continue;
    if (pickUp(game, hidden.get("item"_n).text(), DUG_OUT, {}))
      game.save().ensure("hiddenTaken"_n).set(hiddenKey(world, cell), true);
    // True even with a full bag, because the player has been told and the press is used up.
    return true;
  }
  return false;
}

bool Finds::hasHiddenItemLeft(const OverworldController& world) {
  return !stillHidden(world).empty();
}

bool Finds::tryBookshelf(OverworldController& world, Cell cell) {
  if (world.player().facing() != Direction::up || !world.map().isBookshelfCell(cell)) return false;
  TextBox::show(world.game(), romText(world.game().data(), "_BrowseText", "Rows of books on\nKIRVANE."));
  return true;
}

}  // namespace kirvane
