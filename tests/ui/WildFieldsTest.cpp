/*
 * Overwrites one field at a time in the table of each listed widget or screen with values that a
 * script could put there, then pushes it, draws it and sends it buttons. The list holds functions
 * instead of finished widgets, because a trial can spoil its widget and the next must start fresh.
 */
#include <cmath>

#include "support/PartyTest.h"
#include "ui/NamingScreen.h"
#include "ui/Screens.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/QuantityBox.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {
namespace {

using WildFields = PartyTest;

// Mods write to the faces of widgets. The sanitizers are the judges here, beside a raise and a test that never ends.
TEST_F(WildFields, NeitherStopNorBreakAWidget) {
  const auto rows = [&] { return record("{label = 'A', right = 'x1'}, {label = 'B'}, {label = 'C'}"); };
  const std::function<Table()> WIDGETS[] = {
      [&] { return Held<TextBox>::make(game, "a\vb\fc").face(); },
      [&] { return Held<ChoiceBox>::make(game, Value()).face(); },
      [&] { return Held<Menu>::make(game, rows(), record("maxVisible = 2, itemY = 1, title = 'T'")).face(); },
      [&] { return Held<ListMenu>::make(game, "", rows(), record("keyRepeat = true, pageJump = true")).face(); },
      [&] { return Held<ListMenu>::make(game, "", rows(), record("itemBox = true, wrap = true")).face(); },
      [&] { return Held<QuantityBox>::make(game, record("unitPrice = 5")).face(); },
      [&] { return Held<NamingScreen>::make(game).face(); },
      [&] { return Screens::build(game, "IntroMovie"); },
      [&] { return Screens::build(game, "OptionsMenu"); },
      [&] {
        // Whatever is set here shows up in entries(), so these fields get their wild values too.
        return with(Screens::build(game, "PartyMenu"), {{"swapFrom"_n, 2}, {"heal"_n, false}, {"subItems"_n, rows()}});
      },
      [&] { return Screens::build(game, "SummaryMenu", {monster("QUIB")}); },
      [&] { return Screens::build(game, "DexEntryMenu", {"QUIB"}); },
      [&] { return Screens::build(game, "TownMap"); },
      [&] { return Screens::build(game, "TrainerCard"); },
      [&] { return Screens::build(game, "TradeAnim"); },
      [&] { return Screens::build(game, "SlotMachine"); },
      [&] { return Screens::build(game, "LeaguePC"); },
      [&] {
        // Starts in the wipe, which the few buttons pressed below would not reach: the phases
        // before it last hundreds of steps.
        return with(Screens::build(game, "Credits"), {{"phase"_n, "wipe"}, {"timer"_n, 3}});
      },
      [&] { return Screens::build(game, "QuarantineReport"); }};
  // Comes before the widgets are built, so that the screens find two party members and some coins
  // to work with.
  party(several(2));
  Save(game.save()).coins(9);
  for (const auto& make : WIDGETS) {
    for (const auto& [field, usual] : make().entries()) {
      if (field.is("game")) continue;
      // Nil, a wrong type, NaN, the largest 32-bit int with either sign and an empty table. Adding
      // one to 2147483647 overflows a signed int, which a sanitizer can report.
      for (const Value& wild : Values{{}, "text", NAN, 2147483647, -2147483647, Table::make()}) {
        SCOPED_TRACE(field.shown() + " = " + wild.shown());
        Table widget = make();
        widget.set(field, wild);
        game.stack().init();
        game.stack().push(widget);
        TestWindow::draw([&] { game.stack().draw(); }, {8, 8});
        press("duurlA....A");
      }
    }
  }
}

}  // namespace
}  // namespace kirvane
