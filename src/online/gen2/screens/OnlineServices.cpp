/*
 * Turns what the server has opened into a screen on the game's stack. The kind of interaction
 * decides both the screen's id and its options: floors for a lift, species numbers for the starter
 * table, and the profile with a way to read it again for the rest. All but the lift also get a
 * ServiceDesk, through which the screen sends its requests. Screens are pushed by id, so
 * provideOnlineServices has to come before the first openService.
 */
#include "online/gen2/screens/OnlineServices.h"

#include "base/Tables.h"
#include "online/gen2/screens/OnlineBoxMenu.h"
#include "online/gen2/screens/OnlineCenterHeal.h"
#include "online/gen2/screens/OnlineMartMenu.h"
#include "online/gen2/screens/OnlineStarterChoice.h"
#include "ui/BuiltInScreens.h"

namespace kirvane::gen2::wire {

namespace {

const char* screenFor(Interaction::Kind kind) {
  switch (kind) {
    case Interaction::Kind::kirvanePc:
      return "Gen2OnlineBoxMenu";
    case Interaction::Kind::kirvaneMart:
      return "Gen2OnlineMartMenu";
    case Interaction::Kind::voskcenterHeal:
      return "Gen2OnlineCenterHeal";
    case Interaction::Kind::elevator:
      return "Gen2ElevatorMenu";
    case Interaction::Kind::starterChoice:
      return "Gen2OnlineStarterChoice";
    default:
      throw Error("this interaction has no screen");
  }
}

// Gives the view alone, or an absent value followed by the reason when the session has ended or
// has no profile yet. Callers must test the first value before they read a second.
Values viewOf(const ProfileViews& views, const std::weak_ptr<ServiceHost>& host) {
  const auto live = host.lock();
  const Profile* profile = live ? live->profile() : nullptr;
  if (!profile) return {Value(), "Quenvik Gen 2 profile is still loading."};
  return {views.of(*profile)};
}

// Floors have the numbers of the cartridge's own lifts.
void addFloors(Table options, const Elevator& elevator, const Function& onClose) {
  // Only the first character of a floor's id counts: "2f" gives 3 + 2 = 5, and "b1f" gives 3
  // itself.
  constexpr int BASEMENT = 3;
  Table floors = Table::make();
  for (const std::string& floor : elevator.floors)
    floors.append(
        Table::make({{"destMap"_n, floor}, {"floorId"_n, BASEMENT + (floor[0] == 'b' ? 0 : floor[0] - '0')}}));
  // The lift hands over the chosen floor's whole record, of which onClose gets only the id.
  const auto chosen = [onClose](const Values& given) { return onClose({Table(given[0]).get("destMap"_n)}); };
  with(options, {{"floors"_n, floors}, {"currentMap"_n, elevator.currentFloor}, {"onDone"_n, Function(chosen)}});
}

}  // namespace

void provideOnlineServices() {
  Screens::provide("Gen2OnlineBoxMenu", made<OnlineBoxMenu, Table>);
  Screens::provide("Gen2OnlineMartMenu", made<OnlineMartMenu, Table>);
  Screens::provide("Gen2OnlineCenterHeal", made<OnlineCenterHeal, Table>);
  Screens::provide("Gen2OnlineStarterChoice", made<OnlineStarterChoice, Table>);
}

Table openService(Game& game, const ProfileViews& views, const Interaction& interaction,
                  std::weak_ptr<ServiceHost> host, const Function& onClose) {
  Table options = Table::make({{"onClose"_n, onClose}});
  if (interaction.kind == Interaction::Kind::elevator) {
    addFloors(options, *interaction.elevator, onClose);
  } else if (interaction.kind == Interaction::Kind::starterChoice) {
    Table species = Table::make();
    for (const int id : STARTER_SPECIES) species.append(id);
    with(options, {{"speciesIds"_n, species}, {"suggestedSpeciesId"_n, interaction.suggestedSpeciesId}});
  } else {
    const Values view = viewOf(views, host);
    if (view[0].absent()) throw Error(view[1].text());
    // Holds copies of the views and of the weak pointer, so it can be called after this method has
    // returned. Once the session has ended it gives the absent value and the reason, where the
    // first reading above raises Error.
    const auto refresh = [views, host](const Values&) { return viewOf(views, host); };
    with(options, {{"profile"_n, view[0]}, {"refreshProfile"_n, Function(refresh)}});
    if (interaction.mart) options.set("mart"_n, OnlineMartMenu::record(*interaction.mart));
  }
  const char* screen = screenFor(interaction.kind);
  // The host is moved away here, so this has to stay below the other uses of it. A lift gets no
  // desk: deskType has no case for it and would give it the starter's methods.
  if (interaction.kind != Interaction::Kind::elevator)
    options.set("authority"_n, Held<ServiceDesk>::make(interaction.kind, std::move(host)).face());
  return Screens::push(game, screen, {options});
}

}  // namespace kirvane::gen2::wire
