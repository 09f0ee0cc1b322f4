/*
 * Holds chosen values of the imported cache against the JSON expected for them. The first test
 * looks up paths in three editions. The second adds a sign with a script of seldom used commands
 * to a copy of the sources, builds a cartridge image from that, extracts it into a store in memory
 * and looks at the script's rows. Both compare through expectAll. The second depends on its order:
 * the copy is altered before the build, the revisions are read before the version is asked for,
 * and the cache is opened only after the extraction.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "Imported.h"
#include "PracticeCartridge.h"
#include "core/GameVersion.h"
#include "import/gen2/RomExtractorGen2.h"
#include "support/TempFolder.h"

namespace kirvane::cartridge::gen2 {
namespace {

using Expected = std::initializer_list<std::pair<const char*, const char*>>;

// start goes in front of each path as it is, so a prefix has to bring its own dot at the end, as
// scripts.rare. does.
void expectAll(Imported& imported, const std::string& start, Expected cases) {
  // Compared as text and not as values, so the expected JSON must be written just as it is
  // encoded: keys in alphabetical order, no blanks between, and quotes round a plain string. The
  // path tells which case failed.
  for (auto [path, json] : cases) EXPECT_EQ(Json::encode(imported.at(start + path)), json) << path;
}

// A path goes down by names and by places in lists, which count from one: slots.NITE.1 is the
// first slot of the night.
TEST(TablesComeBack, AsTheSourcesHaveThem) {
  Imported orvo("orvo");
  // In the raw strings \n is a backslash and an n, the way JSON writes a line break, and not a
  // break itself. null is expected where a class has no first trainer.
  expectAll(
      orvo, "",
      {{"kirvane.FERNYX.baseStats",
        R"({"attack":56,"defense":44,"hp":50,"specialAttack":47,"specialDefense":48,"speed":63})"},
       {"kirvane.FERNYX.index", "152"},
       {"kirvane.FERNYX.eggGroups", R"(["EGG_FURRED","EGG_LEAFY"])"},
       {"kirvane.FERNYX.eggMoves", R"(["SPORE_PUFF","SWAY"])"},
       {"kirvane.MOTHLIT.tmhm", R"(["SWEET_SCENT","RETURN","REST","PSYWAVE","WHIRLWIND","FLASH"])"},
       {"kirvane.PECKIT.evolutions", R"([{"into":"GUSTREL","level":16,"method":"EVOLVE_LEVEL"}])"},
       {"kirvane.NIBBIN.items.2", R"("BERRY")"},
       {"kirvane.growthRates.MEDIUM_SLOW.squared", "-6"},
       {"voskdex.entries.GUSTREL.height", "204"},
       {"voskdex.alphabeticalOrder.1", R"("BRACKYX")"},
       {"palettes.kirvane.EMBLAMB.shiny.2", "[107,107,214]"},
       {"palettes.environments.TOWN.NITE", "[17,18,19,42,21,22,23,24]"},
       {"palettes.roofs.2.nite.1", "[82,90,148]"},
       {"roofs.mapGroupRoofs.2", R"("ARDMOOR")"},
       {"moves.KITE_DIVE.effect", R"("EFFECT_SPEED_DOWN_HIT")"},
       {"moves.KITE_DIVE.effectChance", "30"},
       {"moves.PROTECT.description", R"("Nothing gets in\nfor one turn.")"},
       {"type_chart.foresightMatchups", R"([{"attacker":"NORMAL","defender":"GHOST","multiplier":0},)"
                                        R"({"attacker":"POISON","defender":"ROCK","multiplier":0},)"
                                        R"({"attacker":"POISON","defender":"STEEL","multiplier":0}])"},
       {"items.COIN_CASE.index", "54"},
       {"items.BERRY.heldParameter", "10"},
       {"items.VOSK_BALL.battleMenu", R"("ITEMMENU_CLOSE")"},
       {"items.HM_SURF.tmLabel", R"("HM03")"},
       {"items.HM_SURF.teaches", R"("SURF")"},
       {"marts.lists.1.6", R"("FERN_MAIL")"},
       {"marts.bargain.3", R"({"item":"LEFTOVERS","price":2400})"},
       {"trainers.classes.KESTROW.attributes", "[1,0,25,149,0,4,0]"},
       {"trainers.classes.KESTROW.trainers.1.party.2",
        R"({"item":"BERRY","level":7,"moves":["BUMP","KITE_DIVE","QUICK_ATTACK"],"species":"GUSTREL"})"},
       {"trainers.classes.RIVAL1.encounterMusic", R"("Music_MeetRival")"},
       {"trainers.classes.BRIDIE.trainers.1", "null"},
       {"encounters.grass.HERON_WAY.slots.NITE.1", R"({"level":2,"species":"MOTHLIT"})"},
       {"encounters.fishGroups.FISHGROUP_RIVER.old.2.nite", R"({"level":5,"species":"GLUBBO"})"},
       {"encounters.treeSets.TREEMON_SET_BIRCHES.rare.3", R"({"chance":15,"level":12,"species":"STAGGART"})"},
       {"encounters.roamMaps.1", R"({"map":"HERON_WAY","to":["ALDER_WAY","MILL_WAY"]})"},
       {"encounters.roamMons.1.map", R"("CROSS_WAY")"},
       {"events.trades.1.otName", R"("MAUD")"},
       {"events.trades.1.dvs", "[152,118]"},
       {"events.tradeBuffers.TRADE_DIALOG_INTRO.TRADE_DIALOGSET_GRAND", R"(["wStringBuffer1","wStringBuffer2"])"},
       {"initial_events.sprites", R"([{"slot":4,"sprite":15}])"},
       {"landmarks.landmarks.LANDMARK_ARDMOOR_CITY.name", R"("ARDMOOR\nCITY")"},
       {"landmarks.spawns.SPAWN_HOME.map", R"("PLAYERS_HOUSE_2F")"},
       {"maps.HERON_WAY.connections.north.offset", "7"},
       {"maps.HERON_WAY.bgEvents.3.hiddenItem", R"({"event":200,"item":22})"},
       {"maps.HERON_WAY.objects.4.radius", R"({"x":2,"y":0})"},
       {"maps.FERNWICK_TOWN.objects.4.hours", "[18,3]"},
       {"maps.FERRANDS_LAB.objects.3.eventFlag", "1600"},
       {"maps.PLAYERS_HOUSE_2F.callbacks.2.callback", R"("MAPCALLBACK_TILES")"},
       {"tilesets.TILESET_NEVRA.anim.frames.1", R"({"func":"AnimateWaterTile","tile":20})"},
       {"tilesets.TILESET_GYM.anim.frames.3.scroll", R"({"h":1,"v":0})"},
       {"sprites.SPRITE_RIVAL.palette", R"("PAL_OW_GREEN")"},
       {"sprites.SPRITE_MOTHLIT.icon", R"("ICON_MOTH")"},
       {"audio.mapSongs.ARDMOOR_CITY", R"("Music_ArdmoorCity")"},
       {"audio.sfxOrder.108", R"("Sfx_HangUp")"},
       {"audio.cries.FINNOCK.pitch", "144"},
       {"battle_anims.framesets.BATTLE_ANIM_FRAMESET_RAZOR_LEAF_1.2", R"(["frame","BATTLE_ANIM_OAMSET_LEAF",3,32])"}});
  Imported nuvrin("nuvrin"), belmire("belmire");
  // The same slot holds MOTHLIT in orvo above, so this fails if the two editions were given the
  // same table.
  expectAll(nuvrin, "", {{"encounters.grass.HERON_WAY.slots.NITE.1.species", R"("GLUBBO")"}});
  // These paths are asked of belmire alone; nothing is said about whether the others have them.
  expectAll(belmire, "",
            {{"kirvane.EMBLAMB.tutorMoves", R"(["FIRE_BLAST"])"},
             {"kirvane.FERNYX.anim.play", "[[1,10],[0,6],[254,2],[2,6],[0,6],[253,3]]"},
             {"events.glyphidWalls.3.word", R"("ECHO")"},
             {"events.tradeBuffers._TradeSendsText", R"(["wOTTrademonSenderName","wOTTrademonSpeciesName"])"},
             {"trainers.battleTower.uniqueMon", "21"},
             {"trainers.battleTower.trainers.10.name", R"("JOSS")"},
             {"trainers.battleTower.groups.5.2.stats",
              R"({"attack":77,"defense":80,"hp":146,"specialAttack":86,"specialDefense":77,"speed":69})"}});
}

// The rarer operands, side by side in a copy of the sources.
TEST(TablesComeBack, AlsoTheRarerOperands) {
  // The folder has to last until the build has read from it, and the sources themselves stay as
  // they are.
  TempFolder copy;
  // A relative path, so the test must be run from the folder that holds tools.
  std::filesystem::copy("tools/cartridge", copy.folder(), std::filesystem::copy_options::recursive);
  // The old text is put back with new sections after it. The raw string opens with a line break,
  // so that [signs] starts a line of its own however the file ended. Each command has one line and
  // gives one row, so loadmenu is row 1 and farscall row 9.
  copy.put("gen2/maps/ardmoor-mart.txt", *copy.read("gen2/maps/ardmoor-mart.txt") + R"(
[signs]
0 0 READ Rare
[script Rare]
loadmenu 1 2 18 9 grid 2 2 7 "A" "B" "C" "D"
givevosk GLUBBO 9 - "POT" "HOB"
givevoskmail FERN_MAIL > Dear you, | it rains.
elevator FLOOR_1F ARDMOOR_GYM 1  FLOOR_6F FERNWICK_TOWN 2
writecmdqueue 2 SHOPPER .fell
changeblock 4 2 FIRST_POSTER
swarm SWARM_SECONDARY HERON_WAY
warpfacing LEFT ARDMOOR_CITY 5 12
farscall NurseScript
.fell:
end
)");
  const PracticeCartridge built = PracticeCartridge::build(Sources(copy.folder(), "belmire"));
  MemoryStore home;
  Table manifest(*Json::decode(built.manifest));
  DiskFiles package(practice::packageFolder());
  // Must come before info is asked for belmire, as its result is used at once without a look at
  // whether there is one. If the revisions cannot be read, the test stops here.
  ASSERT_TRUE(GameVersion::readRevisions(package));
  manifest.set("romSha1"_n, GameVersion::info("belmire")->sha1());
  // Writes under belmire/ in home, the same store and edition that Imported opens below.
  kirvane::gen2::RomExtractorGen2({built.image, manifest, CacheFs("belmire/", home)}).run();

  Imported imported(home, "belmire");
  // The script's key depends on where the build put it, so it is taken from the sign, which is the
  // first in its map.
  const Table rows = imported.module("scripts").table(imported.at("maps.ARDMOOR_MART.bgEvents.1.scriptKey"));
  // Gives the rows a fixed name in the loaded module, so that the paths below can do without the
  // key.
  imported.module("scripts").set("rare"_n, rows);
  // Names have become numbers by now, and a map takes two of them. So swarm has two operands but
  // the three args 1, 1, 5, and warpfacing has five: 2 for LEFT, 2 and 1 for the city, then 5 and
  // 12 as written. The bar in the letter has turned into a line break.
  expectAll(imported, "scripts.rare.",
            {{"1.menu.gridItems", R"(["A","B","C","D"])"},
             {"1.menu.grid", R"({"cols":2,"rows":2,"spacing":7})"},
             {"1.menu.bottom", "9"},
             {"2.otName", R"("HOB")"},
             {"3.mail", R"({"item":"FERN_MAIL","message":"Dear you,\nit rains."})"},
             {"4.floors.2.destMap", R"("FERNWICK_TOWN")"},
             {"4.floors.2.floor", R"("FLOOR_6F")"},
             {"5.queue.rows.1.object", "3"},
             {"6.args", "[4,2,31]"},
             {"7.args", "[1,1,5]"},
             {"8.args", "[2,2,1,5,12]"}});
  // Neither key is known beforehand, so they are held against each other: farscall must lead to
  // the very script that std_scripts lists under that name.
  EXPECT_EQ(imported.at("scripts.rare.9.script").text(), imported.at("std_scripts.scripts.NurseScript.key").text());
}

}  // namespace
}  // namespace kirvane::cartridge::gen2
