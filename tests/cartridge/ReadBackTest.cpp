// The builder and the import were written from two ends: what one stores, the other must find.
#include <gmock/gmock.h>

#include "PracticeCartridge.h"
#include "art/Art.h"
#include "base/text/Json.h"
#include "import/CacheContract.h"
#include "import/RomExtractor.h"

namespace kirvane::cartridge {
namespace {

// home() builds the cartridge from these sources and the tests read the art again from the same
// object, so both sides of a comparison start from one place.
const Sources SOURCES("tools/cartridge");

// The build and the import run once, on the first call, inside the initialiser of the static.
// Later calls hand out the same store, so a test that wrote to it would change what the following
// tests read.
MemoryStore& home() {
  static MemoryStore files = [] {
    MemoryStore filled;
    PracticeCartridge built = PracticeCartridge::build(SOURCES);
    // The import is given the image and the manifest but not the sources, so what it finds has to
    // come out of the cartridge. The prefix here must match the one that imported() and
    // importedPicture() put before their paths.
    RomExtractor({built.image, Table(*Json::decode(built.manifest)), CacheFs("oxa/", filled)}).run();
    return filled;
  }();
  return files;
}

// The value at a dotted path in a generated module, as JSON.
std::string imported(const std::string& module, std::string_view path) {
  // A module that is missing or cannot be read becomes an empty value.
  Value value = DataText::read(home().read("oxa/data/generated/" + module + ".lua").valueOr("")).valueOr({});
  while (!path.empty()) {
    std::string key(path.substr(0, path.find('.')));
    // The last key has no dot behind it, and a view must not be cut by more than it holds.
    // "BRENNOCK.types" first loses 9 characters, which leaves "types"; then min() takes 5 and not
    // 6.
    path.remove_prefix(std::min(path.size(), key.size() + 1));
    // A key that begins with a digit is looked up as a number, any other as a string. Lists count
    // from 1, so "parties.1.2" ends at the second entry of the first party.
    value = std::isdigit(key[0]) ? Table(value).get(std::stoi(key)) : Table(value).get(Value(key));
  }
  return Json::encode(value);
}

TEST(ReadBack, GivesACompleteCache) {
  EXPECT_EQ(CacheContract::firstMissingFile(*GameVersion::info("oxa"), home(), true), std::nullopt);
}

// The expected values are compared as text, so the order of keys and the spacing count, and a
// string keeps its JSON quotes. Where a table has no such entry, the text is null.
TEST(ReadBack, GivesTheRecordsOfTheSources) {
  struct Case {
    const char *module, *path, *expected;
  };
  for (const Case& c : std::initializer_list<Case>{
           {"kirvane", "BRENNOCK.types", R"(["PSYCHIC_TYPE","FLYING"])"},
           {"kirvane", "PECKIT.baseStats", R"({"attack":29,"defense":31,"hp":47,"special":44,"speed":68})"},
           {"kirvane", "PECKIT.tmhm", R"(["BIDE","MIRROR_MOVE","TAKE_AIM","FLY"])"},
           {"kirvane", "PECKIT.growthRate", R"("FAST")"},
           {"kirvane", "KINDLET.learnset.1", R"({"level":6,"move":"EMBER_PUFF"})"},
           {"kirvane", "KINDLET.evolutions", R"([{"level":21,"method":"LEVEL","species":"KINDLORN"}])"},
           {"kirvane", "BRAMBLIT.evolutions.1.item", R"("THUNDER_STONE")"},
           {"kirvane", "COBBIN.evolutions.1.method", R"("TRADE")"},
           {"kirvane", "DOZMUND.dexEntry.weight", "41000"},
           {"icons", "byDex.12", R"("BIRD")"},
           {"palettes", "kirvane.KINDLET", R"("REDMON")"},
           {"palettes", "palettes.REDMON.3", "[206,82,49]"},
           {"moves", "SAND_TOSS.accuracy", "95"},
           {"moves", "ABSORB.effect", R"("DRAIN_HP_EFFECT")"},
           {"moves", "FISSURE.anim", R"({"pitch":0,"shake":true,"sound":"Rocks","tempo":224})"},
           {"battle_anims", "moveAnims.CUT.seq.1.sound", R"("CUT")"},
           {"items", "ULTRA_BALL.price", "880"},
           {"items", "TOBRINS_PARCEL.keyItem", "true"},
           {"items", "POTION.keyItem", "null"},
           {"items", "TM_BUBBLEBEAM.price", "3000"},
           {"type_chart", "matchups.3", R"({"attacker":"NORMAL","defender":"GHOST","multiplier":0})"},
           {"trainers", "OPP_RASCAL.baseMoney", "14"},
           {"trainers", "OPP_RASCAL.parties.1.2", R"({"level":3,"species":"PECKIT"})"},
           {"trainers", "OPP_RASCAL.parties.2.2", R"({"level":8,"species":"NIBBIN"})"},
           {"encounters", "CRESS_LANE.grass.slots.10", R"({"level":5,"species":"BRANNIK"})"},
           {"encounters", "WISKET_TOWN.water.rate", "6"},
           {"encounters", "TOBRINS_LAB", "null"},
           {"text", "_ClerkAsksText", R"("{RAM:wStringBuffer}:\n¥{BCD} in all?")"},
           {"text_pointers", "SorvaleVoskcenter.TEXT_SORVALE_VOSKCENTER_NURSE.nurse", "true"},
           {"trainer_headers", "CressLane.1.after", R"("_CressLaneRascalAfterText")"},
           {"maps", "CRESS_LANE.objects.1.trainerClass", R"("OPP_RASCAL")"},
       }) {
    EXPECT_EQ(imported(c.module, c.path), c.expected) << c.module << " " << c.path;
  }
}

TEST(ReadBack, GivesTheMapsAsTheyWereLaidOut) {
  Table maps = *DataText::read(*home().read("oxa/data/generated/maps.lua"));
  for (const auto& [id, laid] : readArt(SOURCES).maps) {
    // Adds the id of the map to each failure below, which would otherwise show numbers alone.
    SCOPED_TRACE(id);
    Table map = maps.table(Value(id));
    auto cellOf = [&](const Name& list, int at) {
      return std::pair(map.table(list).table(at).get("x"_n).integer(), map.table(list).table(at).get("y"_n).integer());
    };
    // The index is raised before it is used, because the generated lists count from 1. ASSERT ends
    // the whole test at the first wrong block, since a single shift would make nearly all that
    // follow differ too.
    for (int at = 0; uint8_t block : laid.blocks) ASSERT_EQ(map.table("blocks"_n).get(++at).integer(), block);
    for (int at = 0; const MapObject& one : laid.objects) EXPECT_EQ(cellOf("objects"_n, ++at), std::pair(one.x, one.y));
    for (int at = 0; const Sign& one : laid.signs) EXPECT_EQ(cellOf("signs"_n, ++at), std::pair(one.x, one.y));
    for (int at = 0; const Warp& one : laid.warps) {
      EXPECT_EQ(cellOf("warps"_n, ++at), std::pair(one.x, one.y));
      EXPECT_EQ(map.table("warps"_n).table(at).get("destWarp"_n).integer(), one.destWarp);
    }
    // Connections are found by their direction and not by their place in a list, so their order
    // does not matter here.
    for (const Connection& one : laid.connections) {
      EXPECT_EQ(map.table("connections"_n).table(Value(one.direction)).get("offset"_n).integer(), one.offset);
    }
  }
}

PixelData importedPicture(const std::string& name) {
  return PixelData::decode(home().read("oxa/assets/generated/" + name + ".png").valueOr("")).valueOr({});
}

TEST(ReadBack, GivesAnIconItsMirroredHalf) {
  const Picture half = readArt(SOURCES).pictures.at("icons/bug");
  const PixelData icon = importedPicture("icons/bug");
  for (int y = 0; y < half.height; y++) {
    for (int x = 0; x < half.width; x++) {
      // Turns grey back into a shade: red 255 gives 0, 170 gives 1, 85 gives 2 and 0 gives 3. A
      // transparent pixel counts as shade 0.
      ASSERT_EQ(icon.at(x, y).alpha == 0 ? 0 : 3 - icon.at(x, y).red / 85, half.at(x, y));
      // Column 0 must equal column 15, and 7 must equal 8: the cartridge holds the left half, and
      // the import has to add the right one.
      ASSERT_EQ(icon.at(15 - x, y), icon.at(x, y));
    }
  }
}

TEST(ReadBack, CutsAFigureOutOfTheWhiteAroundItAndKeepsTheWhiteInside) {
  for (const char* name : {"battle/front/kindlet", "battle/back/kindlet", "title/player", "intro/shadrel_1"}) {
    PixelData figure = importedPicture(name);
    EXPECT_EQ(figure.at(0, 0).alpha, 0) << name;
    // If the import made all white transparent, and not just what surrounds the figure, no opaque
    // white would be left to count.
    EXPECT_GT(std::ranges::count(figure.pixels(), Pixel{255, 255, 255, 255}), 0) << name;
  }
}

TEST(ReadBack, GivesEachPictureAsItWasDrawn) {
  Art art = readArt(SOURCES);
  // The sheet of a tileset is kept apart from the pictures, so it is added under the name of its
  // file to be compared like them.
  art.pictures["tilesets/overworld"] = art.tilesets.at("OVERWORLD").sheet;
  int compared = 0;
  for (const auto& [name, drawn] : art.pictures) {
    Result<PixelData> image = PixelData::decode(home().read("oxa/assets/generated/" + name + ".png").valueOr(""));
    // Others are parts of a larger file, or were drawn as a column of tiles.
    if (!image || image->width() != drawn.width || image->height() != drawn.height) continue;
    std::vector<uint8_t> shades;
    for (Pixel pixel : image->pixels()) shades.push_back(pixel.alpha == 0 ? 0 : 3 - pixel.red / 85);
    // Comparing inside EXPECT_TRUE keeps a failure down to the picture's name, without a listing
    // of its shades.
    EXPECT_TRUE(shades == drawn.shades) << name;
    compared++;
  }
  // Pictures of another size are passed over silently, so this makes sure that the loop did not
  // skip nearly everything.
  EXPECT_GT(compared, 20);
}

}  // namespace
}  // namespace kirvane::cartridge
