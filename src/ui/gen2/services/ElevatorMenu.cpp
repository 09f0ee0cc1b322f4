/*
 * Lists the floors by name with the cursor on the current one, and shows that floor in a box of
 * its own.
 */
#include "ui/gen2/services/ElevatorMenu.h"

#include "core/Strings.h"
#include "ui/gen2/Chrome.h"

namespace kirvane::gen2 {

int ElevatorMenu::current() const {
  // The search runs from the last row up, so it ends at 0 without a match.
  int row = floors().length();
  while (row > 0 && !floors().at(row).get("destMap"_n).is(get("currentMap"_n))) row--;
  return row;
}

std::string ElevatorMenu::nameOf(const Table& floor) const {
  const Value id = floor.get("floorId"_n);
  // Names are stored from 1: floorId 0 reads entry 1. Without a name the id itself is shown.
  return data().eventTables().table("floorNames"_n).get(Value(id.number(-1) + 1)).text(id.shown());
}

Value ElevatorMenu::converse(Dialogue& then) {
  std::vector<std::string> names;
  for (const Table& floor : floors()) names.push_back(nameOf(floor));
  names.push_back(Strings::get("CANCEL"));
  const int row = then.choose(Strings::get("Which floor?"), names, {11, 0, 9, current()}).value_or(0);
  return row == current() ? Value() : floors().get(row);
}

void ElevatorMenu::draw() {
  if (current() == 0) return;
  Chrome::box(0, 0, 10, 5);
  Chrome::print(Strings::get("Now on:"), 1, 1.25);
  Chrome::printRight(nameOf(floors().at(current())), 9, 2.75);
}

}  // namespace kirvane::gen2
