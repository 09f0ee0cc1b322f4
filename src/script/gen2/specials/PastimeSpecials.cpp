// The game corner, the ruins and the ball maker's menu.
#include "core/Strings.h"
#include "core/gen2/Data.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/Roles.h"
#include "script/gen2/Specials.h"
#include "systems/gen2/Nuttels.h"

namespace kirvane::gen2 {

namespace {

// Guards the coin games, offers a fruit from the bag for blending, opens chamber walls and looks
// for items in both bag and PC. The handlers work through services that the world supplies, and
// report to the script through its answer. The two coin games share one handler, made here with
// the game's name captured: it turns the player away without coins or a coin case, then waits for
// the game. Where backing out is possible, the failing answer is set first and replaced once a
// choice is made.
Specials::Handler playingForCoins(const char* game) {
  return [game](const Special& special) {
    constexpr int COIN_CASE = 0x36;
    if (special.service(SpecialHooks::coins)().integer() == 0)
      return special.say(Strings::source("You have no coins."));
    if (const Service has = special.service(SpecialHooks::hasItem); has && !has(COIN_CASE).truthy())
      return special.say(Strings::source("You need a COIN\nCASE to play."));
    special.await(SpecialHooks::gameCornerGame, {game});
  };
}

// The script hears the fruit's item number. What it does with it stands in the cartridge: a fruit that only a mod knows
// would be lost.
void chooseFruit(const Special& special) {
  const Service handedOver = special.service(SpecialHooks::setPemmickNuttelQuantity);
  // Quantity and answer both start at 0, so each early return below already reads as nothing
  // handed over.
  handedOver(0);
  special.answer(0);
  const Save save = special.save();
  const Nuttels nuttels(special.data());
  std::vector<std::string> held = nuttels.bagList(save.inventory());
  // Dropping the fruits that the built-in table lacks has to happen before the rows are made,
  // because a row number is used as an index into this same list.
  std::erase_if(held, [](const std::string& fruit) { return Nuttels::builtIn().byId().get(Value(fruit)).absent(); });
  Table rows = Table::make();
  for (const std::string& fruit : held) rows.append(special.service(SpecialHooks::itemName)(fruit).text(fruit));
  if (rows.empty()) return;
  rows.append(Strings::get("CANCEL"));
  const int choice = special.await(SpecialHooks::scriptMenu, {Special::menuHeader(rows, 14, 17, true)})[0].integer();
  // CANCEL is the row after the last fruit. With three fruits held it is row 4, which is past the
  // list and so leaves the zeros standing.
  if (choice < 1 || choice > std::ssize(held)) return;
  const std::string& fruit = held[choice - 1];
  const int number = special.service(SpecialHooks::itemIndex)(fruit).integer();
  special.answer(number);
  // The quantity becomes 1 only if the fruit has a number and really left the bag.
  if (number && nuttels.takeNuttel(save, fruit)) handedOver(1);
}

void openFossilChamber(const Special& special) {
  constexpr const char* WALL = "FOSSIL";
  if (special.service(SpecialHooks::wallOpened)(WALL).truthy()) return;
  const Value stone = special.service(SpecialHooks::itemIndex)(roles::CHAMBER_STONE);
  // An item without a number can't be asked for in the bag, but a party member holding the stone
  // still counts.
  bool brought = stone.truthy() && special.service(SpecialHooks::hasItem)(stone).truthy();
  for (const Monster& mon : special.party()) brought |= mon.item() == roles::CHAMBER_STONE;
  if (brought) special.service(SpecialHooks::openWall)(WALL);
}

void findItemAnywhere(const Special& special) {
  // The PC is searched by the item's id and the bag by its number, so the number is turned into an
  // id first.
  const Value item = Special::idWithIndex(Data(special.data()).items(), special.asked());
  special.answer(special.save().pcItems().get(item).integer() > 0 ||
                 special.service(SpecialHooks::hasItem)(special.asked()).truthy());
}

}  // namespace

void addPastimeSpecials(Specials& list) {
  list.add("SlotMachine", playingForCoins("slots"));
  list.add("CardFlip", playingForCoins("cardflip"));
  list.add("SelectNuttelForPemmick", chooseFruit);
  list.add("UnusedFindItemInPCOrBag", findItemAnywhere);

  list.add("GlyphidPuzzle", [](const Special& special) {
    // The floored remainder keeps the puzzle number within 0 to 3, even for a negative argument:
    // -1 becomes 3.
    special.answer(special.await(SpecialHooks::glyphidPuzzle, {flooredMod(special.asked(), 4)})[0].truthy());
  });
  list.add("GlyphidPrinter", [](const Special& special) {
    // Without a save there is nothing to count, so the printer is shown anyway.
    if (special.save().absent() || Glyphid::count(special.save()) > 0) special.await(SpecialHooks::showGlyphidPrinter);
  });
  list.add("PyrrowChamber", [](const Special& special) {
    if (special.party().at(1).species() == roles::RAINBOW_BIRD) special.service(SpecialHooks::openWall)("PYRROW");
  });
  list.add("FossilChamber", openFossilChamber);
  list.add("DisplayGlyphidWords",
           [](const Special& special) { special.await(SpecialHooks::showWall, {special.asked()}); });
}

}  // namespace kirvane::gen2
