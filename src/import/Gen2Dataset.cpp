#include "import/Gen2Dataset.h"

#include "base/text/DataText.h"
#include "import/CacheLayout.h"
#include "import/DatasetHydration.h"
#include "save/CacheFs.h"

namespace kirvane::gen2 {

namespace {

struct GeneratedTable {
  Name key;
  const char* module;
  bool emptyIfMissing = false;
};

constexpr GeneratedTable GENERATED_TABLES[] = {
    {"font"_n, "font"},
    {"audio"_n, "audio", true},
    {"kirvane"_n, "kirvane", true},
    {"items"_n, "items", true},
    {"moves"_n, "moves", true},
    {"type_chart"_n, "type_chart", true},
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
    {"text"_n, "rom_text", true},
    {"gen2EventTables"_n, "events"},
    {"gen2InitialEvents"_n, "initial_events"},
};

}  // namespace

void Gen2Dataset::load(Table data) {
  for (const GeneratedTable& table : GENERATED_TABLES) {
    data.set(table.key, loadGenerated(table.module));
    if (table.emptyIfMissing) data.ensure(table.key);
  }
  data.set("trainers"_n, data.get("gen2Trainers"_n));
  DatasetHydration::applyGen2(data);
}

std::string Gen2Dataset::moduleOf(std::string_view key) {
  for (const GeneratedTable& table : GENERATED_TABLES)
    if (key == table.key.text()) return table.module;
  return "";
}

Table Gen2Dataset::loadGenerated(const std::string& module) {
  const DataSource source = CacheFs::readActiveLimited(modulePath(module));
  return source.status == DataSource::Status::ok ? DataText::read(source.text, module).valueOr({}) : Table();
}

}  // namespace kirvane::gen2
