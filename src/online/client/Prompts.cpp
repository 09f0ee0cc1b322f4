/*
 * Puts a menu before the player, lets the running sequence wait for it, and turns what comes back
 * into a position. Both prompts need a sequence that can be suspended.
 */
#include "online/client/Prompts.h"

#include "base/Tables.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "ui/field/party/PartyMenu.h"
#include "ui/widgets/ListMenu.h"

namespace kirvane::online {

int chooseRow(Sequence& then, const std::string& title, const std::vector<std::string>& labels) {
  Table rows = Table::make();
  // The length is read before the row is appended, so two labels get the values 1 and 2.
  for (const std::string& label : labels) rows.append(ListMenuItem::make(label, {}, rows.length() + 1));
  const Values chosen = then.await([&](const Function& done) {
    // Cancelling calls the same function, so the wait ends either way.
    const Table options = Table::make({{"onChoose"_n, done}, {"onCancel"_n, done}});
    then.game().stack().push(Held<ListMenu>::make(then.game(), title, rows, options));
  });
  if (auto* list = objectOf<ListMenu>(chosen[1])) list->close();
  return ListMenuItem(chosen[0]).value().integer();
}

int chooseMember(Sequence& then) {
  const Value chosen = then.await([&](const Function& done) { PartyMenu::pickOne(then.game(), done); })[0];
  return positionIn(then.game().save().table("party"_n), chosen);
}

}  // namespace kirvane::online
