/*
 * Answers A at a slot machine: finds the seat on the cell, then offers a game if the player has a
 * COIN CASE with coins in it. The game opens from the callback of the question, after a yes.
 */
#include "world/field/SlotSeats.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Data.h"
#include "core/RomText.h"
#include "inventory/Bag.h"
#include "kirvane/Save.h"
#include "ui/Screens.h"
#include "ui/widgets/TextBox.h"
#include "world/OverworldController.h"

namespace kirvane {

bool SlotSeats::tryAt(OverworldController& world, Cell cell) {
  Game& game = world.game();
  const Table data = game.data();
  const auto seats = recordsOf(Data(data).field().table("slotMachines"_n).table(Value(world.map().id())));
  const auto seat = std::ranges::find(seats, cell, Cell::of);
  if (seat == seats.end()) return false;

  // The case is checked before the coins, so a player without one hears about the case.
  if (!Bag(game.save(), data).has("COIN_CASE")) {
    TextBox::show(game, romText(data, "_SlotsNeedCaseText", "A COIN CASE is\nneeded to play."));
  } else if (Save(game.save()).coins() <= 0) {
    TextBox::show(game, romText(data, "_SlotsNeedCoinsText", "The COIN CASE is\nempty."));
  } else {
    // `luckySlot` counts from one: the first seat in the list has index 0 and matches 1.
    const bool lucky = world.face().get("luckySlot"_n).is(seat - seats.begin() + 1);
    TextBox::ask(game, romText(data, "_SlotsOfferText", "A slot machine!\nHave a go?"),
                 world.later([&game, lucky](const Values& answer) {
                   if (answer[0].truthy()) Screens::push(game, "SlotMachine", {Table::make({{"lucky"_n, lucky}})});
                 }));
  }
  return true;
}

}  // namespace kirvane
