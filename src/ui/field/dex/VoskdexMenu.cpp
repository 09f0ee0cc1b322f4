/*
 * Makes its rows once, when the menu is built, and counts the footer's totals from those rows, so
 * the list and the totals agree. A row carries its species id only when that species is known, and
 * choosing a row without one does nothing. Choosing a known one runs a Dialogue with a small menu,
 * whose answer opens another screen, leaves the list or starts a print.
 */
#include "ui/field/dex/VoskdexMenu.h"

#include "audio/Sound.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "kirvane/Catalogue.h"
#include "kirvane/Save.h"
#include "render/color/PaletteFX.h"
#include "ui/field/Printout.h"
#include "ui/field/dex/DexEntryMenu.h"
#include "ui/field/party/MonsterMarks.h"
#include "ui/widgets/Dialogue.h"

namespace kirvane {

namespace {

Table catalogueRows(const Game& game) {
  const Data data(game.data());
  const Save save(game.save());
  Table rows = Table::make();
  for (const auto& [number, id] : speciesByNumber(data)) {
    // An owned species counts as known even when the save doesn't list it as seen, so OWN in the
    // footer can't exceed SEEN.
    const bool owned = save.owned().get(Value(id)).truthy(), known = owned || save.seen().get(Value(id)).truthy();
    const std::string digits = catalogueNumber(data.record(), Species(data.species().get(Value(id))));
    ListMenuItem row =
        ListMenuItem::make(digits + " " + (known ? data.speciesName(id) : "-----"), {}, known ? id : Value());
    if (owned) row.set("ball"_n, true);
    rows.append(row);
  }
  return rows;
}

}  // namespace

VoskdexMenu::VoskdexMenu(Game& game, const Table& options)
    : ListMenu(game, Strings::source("VOSKDEX"), catalogueRows(game),
               Table::make({{"pageJump"_n, true}, {"onCancel"_n, options.get("onCancel"_n)}})) {
  int seen = 0, owned = 0;
  for (const ListMenuItem& row : items()) {
    seen += !row.value().absent();
    owned += row.ball();
  }
  footer(Strings::get("SEEN %3d  OWN %3d", seen, owned));
  set("onChoose"_n, boundTo(*this, &VoskdexMenu::choose));
}

std::optional<PaletteZones> VoskdexMenu::sgbPalettes(Game& game) {
  return PaletteFX::wholeNamed(game.data(), "BROWNMON");
}

void VoskdexMenu::choose(const ListMenuItem& row) {
  const std::string species = row.value().text();
  if (!species.empty()) Dialogue::run(game(), face(), [this, species](Dialogue& then) { lookUp(then, species); });
}

void VoskdexMenu::lookUp(Dialogue& then, const std::string& species) {
  enum { DATA = 1, CRY, AREA, PRINT };
  std::vector labels{Strings::get("DATA"), Strings::get("CRY"), Strings::get("AREA")};
  if (GameVersion::isCorsel()) labels.push_back(Strings::get("PRNT"));
  labels.push_back(Strings::get("QUIT"));
  // Without PRNT this is 4, the same number as PRINT, so the test for `quit` has to stand before
  // the one for PRINT. With PRNT it is 5, and 4 means the print.
  const int quit = labels.size();

  // With a fifth row it begins higher, or its last one would stand below the screen.
  const int top = std::min(8, TileBox::ROWS - (2 * quit + 2));
  // CRY goes along as an aside and has no branch below.
  const auto cry = [this, species] { Sound::playCry(game().data(), species); };
  const auto row = then.choose("", labels, {.tx = 12, .ty = top, .tw = 8, .asides = {{CRY, cry}}});
  if (row == DATA) {
    Screens::push(game(), "DexEntryMenu", {species});
  } else if (row == AREA) {
    Screens::push(game(), "TownMap", {Table::make({{"nestSpecies"_n, species}})});
  } else if (row == quit) {
    // The list leaves first, so `onCancel` finds it gone.
    leave();
    call(get("onCancel"_n));
  } else if (row == PRINT) {
    print(species);
  }
}

void VoskdexMenu::print(const std::string& id) {
  const Species species(Data(game().data()).species().get(Value(id)));
  const Portrait portrait = DexEntryMenu::portraitOf(game(), id);
  // `forceOwned` is false here, so the print of a species that was only seen lacks its measures
  // and description, just as its page does.
  printAndTell(
      game(), "dex_" + id, DexEntryMenu::sheetFor(game(), species),
      [&] { DexEntryMenu::render(game(), species, portrait, false, DexEntryMenu::ALL_PAGES); },
      Strings::source("Printed %s's\ndata!\fSaved as\n%s\vin the save\nfolder."), species.name());
}

}  // namespace kirvane
