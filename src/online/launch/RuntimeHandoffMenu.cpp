/*
 * Provides a menu of two pages from which the player asks to be moved to another map. The root
 * page leads to the maps page, where a row asks for a yes, checks that the move can be made and
 * sends the request. Both pages are one screen, pushed again with another page name in its
 * options. The caller's onCancel is handed along from page to page until the root page is left.
 */
#include "online/launch/RuntimeHandoffMenu.h"

#include "core/Game.h"
#include "core/OnlineSession.h"
#include "core/Strings.h"
#include "host/system/Platform.h"
#include "online/launch/RuntimeHandoff.h"
#include "services/update/QuenvikSelfUpdate.h"
#include "ui/Screens.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/Sequence.h"

namespace kirvane::online {

namespace {

constexpr const char *ID = "RuntimeHandoffMenu", *MAPS = "maps";

void open(Game& game, const char* page, const Value& onCancel) {
  Screens::push(game, ID, {Table::make({{"page"_n, page}, {"onCancel"_n, onCancel}})});
}

// The server ends the player's stay before it answers. So nothing is asked of it that this machine couldn't go through
// with.
std::string request(Game& game, const std::string& target) {
  // Each text returned here is a source text, which change() puts through Strings::get before it
  // is shown.
  constexpr const char* IMPOSSIBLE = Strings::source("SERVER CHANGE IS\nNOT POSSIBLE NOW.");
  if (!RuntimeHandoff::isPossible()) return IMPOSSIBLE;
  const auto ready = QuenvikSelfUpdate::preflightRuntime("ue");
  // The preflight has three outcomes: no value while the check is still going on, false when an
  // update must come first, true when the target is ready. Only the last one reaches the server.
  if (!ready) return Strings::source("CHECKING TARGET\nUPDATE...\nSELECT AGAIN WHEN DONE.");
  if (!*ready) return Strings::source("TARGET UPDATE NEEDED.\nINSTALL/FINISH IT, THEN\nSELECT SERVER AGAIN.");
  // The session may be missing, and so may its authority for handoffs. Both count as impossible.
  HandoffAuthority* authority = game.online() ? game.online()->handoff() : nullptr;
  if (!authority || !authority->requestRuntimeHandoff(target)) return IMPOSSIBLE;
  return Strings::source("PREPARING SERVER\nCHANGE...");
}

// The label is what the player reads, the target what the server gets. The question starts on No,
// and a No opens the maps page again. After a Yes the outcome is shown as a text, whether or not
// the request went out.
void change(Sequence& then, const std::string& label, const std::string& target, const Value& onCancel) {
  const Table startsOnNo = Table::make({{"defaultNo"_n, true}});
  if (!then.ask(Strings::get("CHANGE SERVER TO\n%s?", label), startsOnNo)) return open(then.game(), MAPS, onCancel);
  then.say(scrolledByHand(Strings::get(request(then.game(), target))));
}

MenuItem mapRow(Game& game, const std::string& label, const std::string& target, const Value& onCancel) {
  // The texts are captured by copy because the row is chosen long after this function has
  // returned. Only the game is held by reference.
  return MenuItem::make(label, action([=, &game] {
                          Sequence::run(game, [=](Sequence& then) { change(then, label, target, onCancel); });
                        }));
}

Table makeMenu(Game& game, const Values& arguments) {
  // Without arguments the options come from an empty value. Its page isn't "maps", so the root
  // page is shown.
  const Table options(arguments.empty() ? Value() : arguments[0]);
  const Value onCancel = options.get("onCancel"_n);
  Table rows = Table::make(), place = Table::make({{"tx"_n, 7}, {"ty"_n, 2}, {"tw"_n, 13}});
  if (options.get("page"_n).is(MAPS)) {
    rows.append(mapRow(game, "MOBILE", RuntimeHandoff::MOBILE, onCancel));
    if (Platform::detect().os == "Windows") rows.append(mapRow(game, "SKERV", RuntimeHandoff::SKERV, onCancel));
    // Leaving the maps goes back to the root page and only passes onCancel on. It runs when the
    // root page is left.
    place.set("onCancel"_n, action([&game, onCancel] { open(game, "root", onCancel); }));
  } else {
    rows.append(MenuItem::make("MAPS", action([&game, onCancel] { open(game, MAPS, onCancel); })));
    place.set("onCancel"_n, onCancel);
  }
  return Held<Menu>::make(game, rows, place).face();
}

}  // namespace

void provideRuntimeHandoffMenu() {
  Screens::provide(ID, makeMenu);
}

}  // namespace kirvane::online
