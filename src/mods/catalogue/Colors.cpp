/*
 * Registers the shape of the "palettes" registry for both generations. A first-generation record
 * may be spelled in two ways and then has its colors counted by an extra check. The second
 * generation has a fixed set of keys instead, each with its own shape, joined with the extractor's
 * stamps.
 */
#include "base/text/Format.h"
#include "mods/catalogue/Catalogue.h"

namespace kirvane::schema {

namespace {

const FieldType colorRow = list(list(byte));

FieldType namedPalette() {
  return anyOf({colorRow, rec({{"colors", list(rec({{"r", byte}, {"g", byte}, {"b", byte}}))}})});
}

// The shape leaves the number of colors open, so it is checked here. Without a "colors" table the
// palette is itself the list of rows. A bare list of 3 rows gives a count of 3 and the message
// "needs exactly 4 colors, got 3"; an empty string means the record passes.
std::string hasFourColors(const std::string&, const Value& value) {
  const Table palette(value), colors = palette.table("colors"_n);
  const int count = (colors.absent() ? palette : colors).length();
  return count == 4 ? "" : formatText("needs exactly 4 colors, got %d", count);
}

// The ids of the second generation are what is drawn, each with all its rows.
Members palettesByUse() {
  const FieldType gen2PaletteTod = oneOf({"MORN", "DAY", "NITE", "DARK"});
  return {
      {"kirvane", map(str, rec({{"normal", colorRow}, {"shiny", colorRow}}))},
      {"trainers", map(str, colorRow)},
      {"bg", list(colorRow)},
      {"environments", map(str, map(gen2PaletteTod, list(integer(0))))},
      {"objects", map(gen2PaletteTod, list(colorRow))},
      {"roofs", map(integer(0), rec({{"mornDay", colorRow}, {"nite", colorRow}}))},
      {"roofSlot", integer(0, 7)},
      {"hpBar", map(oneOf({"green", "yellow", "red", "blue"}), colorRow)},
      {"expBar", colorRow},
      {"partyMenu", list(colorRow)},
      {"battleObjects", map(str, colorRow)},
      {"daytimes", list(str)},
      {"slotNames", list(str)},
  };
}

}  // namespace

void Catalogue::addColors() {
  add("palettes", {.value = namedPalette(), .extra = hasFourColors}, {.keys = palettesByUse() + extractorStamps});
}

}  // namespace kirvane::schema
