// The colours of gen2/data/colors.txt: of tiles and people by the time of day, and of roofs.
#include "gen2/tables/Tilesets.h"

namespace kirvane::cartridge::gen2 {
namespace {

const std::vector<std::string> LIGHTS{"MORN", "DAY", "NITE", "DARK", "INDOOR"};
constexpr size_t TIMES_OF_DAY = 4, PALETTE_COLORS = 4, GROUP_ROWS = 27, WATER_SLOT = 3, ROOF_SLOT = 6;

void putPalettes(Bank& bank, const Section& section, const std::vector<std::string>& slots) {
  section.allowOnly(slots);
  for (const std::string& slot : slots) putColors(bank, section.line(slot), 1, PALETTE_COLORS);
}

// ENVIRONMENT, its light at each time of day, "water" where the two palettes of open water serve, and "sky" where WATER
// is one, which has the colours of a ROOF at night.
void putEnvironment(Bank& bank, const Line& row) {
  const size_t firstWater = LIGHTS.size() * TILE_COLORS.size();
  for (size_t time = 0; time < TIMES_OF_DAY; time++) {
    const int light = row.choice(1 + time, LIGHTS);
    const bool isNight = LIGHTS[light] == "NITE", isSky = row.words.back() == "sky" && isNight;
    const bool openWater = row.words.back() == "water" && LIGHTS[light] != "DARK";
    for (size_t slot = 0; slot < TILE_COLORS.size(); slot++)
      bank.byte(openWater && slot == WATER_SLOT
                    ? firstWater + isNight
                    : light * TILE_COLORS.size() + (isSky && slot == WATER_SLOT ? ROOF_SLOT : slot));
  }
}

}  // namespace

void writeColors(Build& build) {
  const std::vector<Section> source = build.read("data/colors.txt");
  Bank& bank = build.bank(banks::COLORS).table("TilesetBGPalette");
  for (const std::string& light : LIGHTS) putPalettes(bank, sectionNamed(source, "tiles " + light), TILE_COLORS);
  putPalettes(bank, sectionNamed(source, "water"), {"DAY", "NITE"});

  const std::vector<std::string>& environments = build.names["environments"].names();
  bank.table("EnvironmentColorsPointers").pointer(environments.front() + ".colors");
  for (const std::string& id : environments) bank.pointer(id + ".colors");
  for (const std::string& id : environments)
    putEnvironment(bank.label(id + ".colors"), sectionNamed(source, "environments").line(id));

  bank.table("MapObjectPals");
  for (size_t time = 0; time < TIMES_OF_DAY; time++)
    putPalettes(bank, sectionNamed(source, "sprites " + LIGHTS[time]), SPRITE_COLORS);

  const Section& roofs = sectionNamed(source, "roofs");
  const std::vector<IdList>& groups = build.names.groups();
  bank.table("RoofPals");
  for (size_t group = 0; group < GROUP_ROWS; group++) {
    const Line* own = group >= 1 && group <= groups.size() ? roofs.find(groups[group - 1].heading().word(1)) : nullptr;
    putColors(bank, own ? *own : roofs.line("others"), 1, 4);
  }
}

}  // namespace kirvane::cartridge::gen2
