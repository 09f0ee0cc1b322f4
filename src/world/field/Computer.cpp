/*
 * Lets the player use a computer on the map. tryAt takes a press toward one of the map's listed
 * computer tiles and sends it one of two ways: on the player's own map, while offline, straight to
 * the item storage, and otherwise to turnOn. There a mod may take over; if none does, the greeting
 * is shown and then the menu. The menu is built from the save as it opens, and onDone waits until
 * the player logs off or cancels.
 */
#include "world/field/Computer.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "kirvane/Save.h"
#include "ui/Screens.h"
#include "ui/widgets/HookedList.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"
#include "world/CallBack.h"
#include "world/OverworldController.h"
#include "world/field/DexRating.h"

namespace kirvane {

namespace {

constexpr int MENU_WIDTH = 16;

// What its rows open is of other sizes, and would let it show at the edges.
class ComputerMenu : public Menu {
 public:
  using Menu::Menu;
  void draw() override {
    if (game().stack().top().is(face())) Menu::draw();
  }
};

void greet(Game& game, const Function& then) {
  Sound::play(game.data(), "Computer_Wakes");
  TextBox::show(game, romText(game.data(), "_ComputerWakesText", "{PLAYER} woke the\ncomputer up."), then);
}

// The rows depend on the save. An offline game without EVENT_HAS_VOSKDEX and with an empty hall of
// fame gets at most the boxes, the player's PC and LOG OFF.
void openMenu(OverworldController& world, const Function& onDone) {
  Game& game = world.game();
  const Save save(game.save());
  Table items = Table::make();
  auto offer = [&](const std::string& label, std::function<void()> open) {
    items.append(MenuItem::make(label, world.later([&game, open] {
      Sound::play(game.data(), "PC_Choice");
      open();
    }),
                                true));
  };
  // A screen that isn't registered in this game gets no row, so choosing a row can't ask for one
  // that doesn't exist.
  auto offerScreen = [&](const std::string& label, const char* id) {
    if (Screens::exists(game, id)) offer(label, [&game, id] { Screens::push(game, id); });
  };
  const bool online = game.online();  // where there is room for monsters, but none for items
  offerScreen(Strings::get("KIRVANE BOXES"), online ? "OnlineBoxMenu" : "BoxMenu");
  if (!online) offerScreen(Strings::get("%s's PC", save.player().name()), "PlayerPC");
  if (Flags::get(save, "EVENT_HAS_VOSKDEX")) offer(Strings::get("TOBRIN's PC"), [&game] { showDexRating(game, {}); });
  if (save.hallOfFame().length() > 0) offerScreen(Strings::get("LEAGUE"), "LeaguePC");
  // Shared by the LOG OFF row and by cancelling, so that both ways out play the sound and reach
  // onDone.
  const Function logOff = world.later([&game, onDone] {
    Sound::play(game.data(), "Turn_Off_PC");
    callBack(onDone);
  });
  items.append(MenuItem::make(Strings::get("LOG OFF"), logOff));
  game.stack().push(Held<ComputerMenu>::make(
      game, hookedList("ui.pc.items"_n, "the vanilla items", {game.face(), items}, 1),
      Table::make({{"tx"_n, 0}, {"tw"_n, MENU_WIDTH}, {"noSound"_n, true}, {"onCancel"_n, logOff}})));
}

}  // namespace

bool Computer::tryAt(OverworldController& world, Cell cell) {
  Game& game = world.game();
  const Value mapId = world.map().get("id"_n);
  const auto places = recordsOf(Data(game.data()).field().table("hiddenExtras"_n).table("pcTiles"_n).table(mapId));
  if (world.player().facing() != Direction::up || std::ranges::count(places, cell, Cell::of) == 0) return false;
  // The player's own computer skips the menu, and also the openPC hook, which is asked in turnOn
  // alone. Online it is treated like the others, just as the menu leaves out the item storage
  // there.
  if (!game.online() && FieldDefaults::field(game.data(), "ownComputerMap"_n).is(mapId))
    greet(game, world.later([&game] { Screens::push(game, "PlayerPC", {Table::make({{"direct"_n, true}})}); }));
  else
    turnOn(world, {});
  return true;
}

void Computer::turnOn(OverworldController& world, const Function& onDone) {
  if (world.byMod("openPC"_n, onDone)) return;
  greet(world.game(), world.later([&world, onDone] { openMenu(world, onDone); }));
}

}  // namespace kirvane
