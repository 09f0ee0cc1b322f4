// What mods see of the party menu, and of its icons.
#include "base/Tables.h"
#include "ui/field/party/PartyIcons.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane {

namespace {

// (game, mon, x, y, selected, counter, forceAlt)
Values drawIconForMods(const Values& given) {
  const Monster monster(given[1]);
  // For a selected icon the counter alone picks the frame, and forceAlt is ignored. For any other,
  // forceAlt decides.
  const bool alternate = given[4].truthy() ? PartyIcons::stirs(monster, given[5].finite()) : given[6].truthy();
  const Point at{given[2].finite(), given[3].finite()};
  return PartyIcons::draw(Table(given[0]).table("data"_n), monster, at, alternate) ? Values{true} : Values{};
}

// These go into the same table as the methods but take no menu: what they need comes in their
// arguments, from given[0] on.
void addPlainFunctions(Table methods) {
  with(methods,
       {{"iconFrames"_n, PartyIcons::frames()},
        {"drawIcon"_n, Function(drawIconForMods)},
        {"frameFor"_n, Function([](const Values& given) {
           return Values{PartyIcons::frameFor(given[0], given[1].truthy(), given[2].integer())};
         })},
        {"mirrorsIcon"_n, Function([](const Values& given) { return Values{PartyIcons::mirrors(given[0])}; })},
        {"entryY"_n, Function([](const Values& given) { return Values{PartyMenu::entryY(rowNumber(given[0], 1))}; })}});
}

}  // namespace

const ObjectClass& PartyMenu::type() {
  // One table for each thread, built at the first call and based on that of Page.
  static thread_local const ObjectClass shown({{"bottomMessage"_n, method(&PartyMenu::bottomMessage)},
                                               {"gridNavigation"_n, method(&PartyMenu::gridNavigation)},
                                               {"animateTo"_n, method(&PartyMenu::animateTo)},
                                               {"refuseBadge"_n, method(&PartyMenu::refuseBadge)},
                                               {"close"_n, method(&PartyMenu::close)}},
                                              &Page::type());
  // type() may be called many times for the one table. The test for iconFrames lets the plain
  // functions in at the first call only, so later calls leave alone what has since been put in
  // their place.
  if (shown.methods().get("iconFrames"_n).absent()) addPlainFunctions(shown.methods());
  return shown;
}

}  // namespace kirvane
