// What START and SELECT lead to.
#include "app/gen2/Game2.h"
#include "app/gen2/OnlineMenu.h"
#include "base/Logger.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "script/gen2/Vm.h"
#include "services/update/QuenvikSelfUpdate.h"
#include "systems/gen2/phone/Phone.h"
#include "ui/Screens.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/system/StartMenu.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

Table Game2::openStartMenu() {
  if (const auto answer = byMod<Table>("openStartMenu"_n)) return *answer;
  // The callback may come late, when something else is on top. Checking the screen's id keeps it
  // from popping that instead.
  const auto close = [](Game2& game, const Values&) {
    if (game.stack().top().get("screenId"_n).is("Gen2StartMenu")) game.stack().pop();
  };
  const auto choose = [](Game2& game, const Values& row) { game.openStartMenuItem(row[0].text()); };
  const OnlineMenu* online = onlinePlay_.menu();
  // Online the menu is described by the server's profile where there is one, otherwise by the
  // game's own save.
  const Table options = online ? online->startOptions() : Table::make({{"save"_n, save()}});
  return Screens::push(*this, "Gen2StartMenu",
                       {with(options, {{"onClose"_n, whileRunning(close)}, {"onChoose"_n, whileRunning(choose)}})});
}

void Game2::openStartMenuItem(const std::string& row) {
  if (byMod("openStartMenuItem"_n, row)) return;
  // A mod is asked first, then the online menu. When that answers false, as for a row that is not
  // its own, the row is handled below as in a game played alone.
  if (OnlineMenu* online = onlinePlay_.menu(); online && online->open(row)) return;
  // Screens name their closing callback differently, so the caller gives that name along with the
  // number of screens to pop when it is called.
  const auto open = [&](const char* id, const Name& ending, const Table& options = Table::make(), int closes = 1) {
    Screens::push(*this, id, {with(options, {{ending, popping(closes)}})});
  };
  // The operation is looked up by name on the object that the screen passes first, not called in
  // C++. So a method that a mod has replaced is the one that runs.
  const auto answering = [this](const Name& operation) {
    return boundTo(face(), [operation](const Values& given) { return Table(given[0]).call(operation, {given[1]}); });
  };
  if (row == "voskdex") {
    open("Gen2VoskdexMenu", "onClose"_n);
  } else if (row == "kirvane") {
    open("Gen2PartyMenu", "onCancel"_n, Table::make({{"prompt"_n, "choose"}, {"submenu"_n, true}}));
  } else if (row == "pack") {
    open("Gen2PackMenu", "onClose"_n, Table::make({{"onChoose"_n, answering("useFieldItem"_n)}}));
  } else if (row == "dozirive") {
    open("Gen2Dozirive", "onClose"_n,
         Table::make({{"currentLandmark"_n, orAbsent(context().currentLandmark())},
                      {"onCall"_n, answering("runDoziriveCall"_n)}}));
  } else if (row == "status") {
    open("Gen2TrainerCard", "onClose"_n);
  } else if (row == "save") {
    // Two screens close at the end, the save menu and START beneath it. The snapshot is taken now,
    // as the menu opens.
    open("Gen2SaveMenu", "onDone"_n, Table::make({{"save"_n, snapshotSave()}, {"writer"_n, answering("writeSave"_n)}}),
         2);
  } else if (row == "option") {
    showOptions(popping(1));
  } else if (row == "update") {
    if (!QuenvikSelfUpdate::request())
      TextBox::show(*this, scrolledByHand("THE QUENVIK UPDATER\nCOULD NOT BE STARTED."));
  } else if (const Table known = StartMenu::rowOf(row); known.get("screen"_n).absent()) {
    // A row without a screen is only logged, so a mistaken name does not end the game.
    Logger::warn("the row '%s' of START leads nowhere", row);
  } else if (!known.get("online"_n).truthy()) {
    // A row meant for online play does nothing when it gets this far.
    open(known.get("screen"_n).text().c_str(), "onClose"_n);
  }
}

void Game2::useSelectItem() {
  if (byMod("useSelectItem"_n)) return;
  if (const World* world = standingWorld(); world && world->fieldActions()) {
    const FieldActions::ItemUse use = world->fieldActions()->useSelectItem();
    tellItemUse(*this, use);
  }
}

bool Game2::runDoziriveCall(const Table& described) {
  if (const auto answer = byMod<bool>("runDoziriveCall"_n, described)) return *answer;
  CallDescriptor call(described);
  World* world = standingWorld();
  const Vm* machine = world ? objectOf<Vm>(world->get("vm"_n)) : nullptr;
  // A call needs a map and a script machine that is idle, since starting a second script would cut
  // into the first. False tells the caller that nothing was begun.
  if (call.callKind() != CallDescriptor::CALL || call.wrongNumber() || !machine || machine->running()) return false;
  // The script is looked up before the caller is set, so a missing one leaves the state as it was.
  if (machine->state().scripts().get(call.scriptKey()).absent()) return false;
  // The caller is set before the script starts, so that its first steps can already refer to him.
  machine->state().curPhoneCaller(call.contact());
  call.ranScript(world->startScript(call.scriptKey()));
  return call.ranScript();
}

}  // namespace kirvane::gen2
