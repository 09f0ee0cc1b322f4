/*
 * Offers the visited fly towns as rows and flies to the chosen one. `destinations` filters the
 * dataset's order by the save, `flyRows` makes a row of each id, and `fly` reads the id back from
 * the row.
 */
#include "ui/field/travel/FlyMenu.h"

#include <algorithm>

#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "map/FieldActions.h"
#include "map/Overworld.h"

namespace kirvane {

static Table flyRows(const Game& game) {
  Table rows = Table::make();
  for (const std::string& id : FlyMenu::destinations(game)) {
    std::string label = id;
    // Only the label loses its underscores: "A_B" is shown as "A B", while the row's value stays
    // the raw id for `flyTo`.
    std::ranges::replace(label, '_', ' ');
    rows.append(ListMenuItem::make(label, {}, id));
  }
  return rows;
}

std::vector<std::string> FlyMenu::destinations(const Game& game) {
  const Data data(game.data());
  std::vector<std::string> towns;
  for (const Value& id : ListOf<Value>(data.field().get("flyOrder"_n)))
    if (game.save().table("visited"_n).get(id).truthy() && Map::isFlyTown(data.maps().table(id)) &&
        std::ranges::count(towns, id.text()) == 0)
      towns.push_back(id.text());
  return towns;
}

FlyMenu::FlyMenu(Game& game) : ListMenu(game, Strings::source("FLY TO?"), flyRows(game), {}) {
  set("onChoose"_n, boundTo(*this, &FlyMenu::fly));
}

void FlyMenu::fly(const ListMenuItem& row) {
  close();
  game().overworld().field().flyTo(row.value().text());
}

}  // namespace kirvane
