/*
 * Loads a second-generation cache into a dataset: each generated module is read as data and stored
 * under its key, then the record is completed by `applyGen2`. One list ties keys to modules and
 * serves both the loading and the lookup in `moduleOf`. The first module that cannot be read
 * raises and ends the loading, leaving those before it in the record.
 */
#include "import/Gen2Dataset.h"

#include "base/text/DataText.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/DatasetHydration.h"
#include "save/CacheFs.h"

namespace kirvane::gen2 {

namespace {

// Key and module often differ, and similar names can mislead: "gen2Text" comes from "text", while
// "text" comes from "rom_text".
constexpr std::pair<Name, const char*> GENERATED_TABLES[] = {
    {"font"_n, "font"},
    {"audio"_n, "audio"},
    {"kirvane"_n, "kirvane"},
    {"items"_n, "items"},
    {"moves"_n, "moves"},
    {"type_chart"_n, "type_chart"},
    {"gen2Palettes"_n, "palettes"},
    {"gen2Icons"_n, "icons"},
    {"gen2Voskdex"_n, "voskdex"},
    {"gen2Landmarks"_n, "landmarks"},
    {"gen2Sprites"_n, "sprites"},
    {"gen2MenuGfx"_n, "menu_gfx"},
    {"gen2Intro"_n, "intro"},
    {"gen2Credits"_n, "credits"},
    {"gen2Diploma"_n, "diploma"},
    {"gen2Trade"_n, "trade"},
    {"gen2Trainers"_n, "trainers"},
    {"gen2Encounters"_n, "encounters"},
    {"gen2BattleAnims"_n, "battle_anims"},
    {"gen2Constants"_n, "constants"},
    {"gen2Maps"_n, "maps"},
    {"gen2Tilesets"_n, "tilesets"},
    {"gen2Roofs"_n, "roofs"},
    {"gen2Field"_n, "field"},
    {"gen2Marts"_n, "marts"},
    {"gen2Scripts"_n, "scripts"},
    {"gen2StdScripts"_n, "std_scripts"},
    {"gen2Text"_n, "text"},
    {"text"_n, "rom_text"},
    {"gen2EventTables"_n, "events"},
    {"gen2InitialEvents"_n, "initial_events"},
};

}  // namespace

void Gen2Dataset::load(Table data) {
  for (const auto& [key, module] : GENERATED_TABLES) data.set(key, loadGenerated(module));
  // A second key for the same table, not a copy: a change made through one shows through the
  // other.
  data.set("trainers"_n, data.get("gen2Trainers"_n));
  // Needs the type chart and the items, so it comes after the loop. It appends rows, so it may run
  // only once per loaded record.
  DatasetHydration::applyGen2(data);
}

// "gen2Maps" gives "maps". A key that is set outside the list, such as "trainers", gives the empty
// string.
std::string Gen2Dataset::moduleOf(std::string_view wanted) {
  for (const auto& [key, module] : GENERATED_TABLES)
    if (wanted == key.text()) return module;
  return "";
}

Table Gen2Dataset::loadGenerated(const std::string& module) {
  const DataSource source = CacheFs::readActiveLimited(modulePath(module));
  const auto read = source.status == DataSource::Status::ok
                        ? DataText::read(source.text, "@" + GameVersion::active().cachePrefix + modulePath(module))
                        : Failure{source.message};
  // Raises in every case, so the value below is taken only from a successful read.
  if (!read) CacheContract::failFor(module, read.message());
  return *read;
}

}  // namespace kirvane::gen2
