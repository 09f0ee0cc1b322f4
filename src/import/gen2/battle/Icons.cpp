/*
 * Writes the menu icons as image sheets, along with a table that gives each used species the name
 * of its icon. Icons are stored by name, so species that share one share its image too. The
 * markers for held items are added where the edition has them.
 */
#include "import/gen2/Sheets.h"

namespace kirvane::gen2::stages {

void extractIcons(const RomExtractorGen2& in) {
  const RomPlace pointers = in.symbol("IconPointers"), choices = in.symbol("MonMenuIcons");
  const int bank = in.symbol("Icons").bank;
  const Order order = in.manifest().icons();
  Table out = moduleFrom("ROM:IconPointers + MonMenuIcons");
  Table icons = out.ensure("icons"_n), bySpecies = out.ensure("species"_n);
  for (const auto& [number, name] : order.entries()) {
    // Only the address is taken from the pointer; the bank comes from `Icons`, where the tiles
    // lie.
    const RomPlace at{bank, in.rom().pointer(pointers, number).address};
    icons.set(Value(name), Table::make({{"id"_n, name},
                                        {"index"_n, number},
                                        {"image"_n, copySheet(in, at, {iconFile(name), 2, 8, SEE_THROUGH})},
                                        {"width"_n, 16},
                                        {"height"_n, 32},
                                        {"frames"_n, 2}}));
    in.tick(number + 1, order.size());
  }
  // The choices start with species 1, hence the `- 1`, while the icon pointers are indexed by the
  // icon's number as it stands.
  for (const Order::Entry& species : in.manifest().species().entries())
    if (species.used()) bySpecies.set(Value(species.name), order[in.byte(choices + (species.number - 1))]);
  if (in.hasSymbol("HeldItemIcons"))
    add(out.ensure("heldItem"_n),
        {{"image"_n, copySheet(in, "HeldItemIcons", {"icons/gen2/held_item_markers.png", 1, 2, SEE_THROUGH})},
         {"width"_n, 8},
         {"height"_n, 8},
         {"mailRow"_n, 0},
         {"itemRow"_n, 1}});
  in.write("icons", out);
}

}  // namespace kirvane::gen2::stages
