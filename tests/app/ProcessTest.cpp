// The real program, from its command line to its exit status.
#include <gmock/gmock.h>

#include <filesystem>

#include "app/Home.h"
#include "core/GameVersion.h"
#include "host/graphics/PixelData.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using testing::HasSubstr;
using testing::Not;

// Starts the whole program again and again and judges it from outside, by its exit status, its
// output and the files it leaves in the saves folder. A Home gives a test its own folder and
// saves, and runs made on the same Home find what earlier ones left, which the tests of damage,
// relaunch and refusal build on. A run is closed once a given text appears, driven by a Lua
// script, or started with variables alone. Each result goes to expectEnd. The constants are looked
// for inside the output or name files in the saves, so they must match the program's own wording.
constexpr const char *BOOTED = "QuestBoot: game initialized", *CACHE_MARKER = "oxa/rom-cache.complete",
                     *RELAUNCH_MARKER = "relaunch_to_launcher.txt", *LAUNCHER = "launcher open on ";

// Both checks are EXPECTs, so a wrong status doesn't hide a wrong text. The output goes with the
// status because a bare number wouldn't tell why the run failed.
void expectEnd(const ProcessEnd& end, int status, const std::string& said = "") {
  EXPECT_EQ(end.status, status) << end.output;
  EXPECT_THAT(end.output, HasSubstr(said));
}

// OSTREVAN_IMPORT_ONLY lets the process end by itself after the import, so these runs need neither
// a script nor a signal. The file is given by its bare name, as the tests put it into home.folder.
Home::Variables importing(const std::string& file) {
  return {{"OSTREVAN_IMPORT_ROM", file}, {"OSTREVAN_IMPORT_ONLY", "1"}, {"OSTREVAN_FORCE_IMPORT", "1"}};
}

TEST(Process, StartsTheLauncherOrTheGameAskedForAndEndsOnASignal) {
  Home home;
  expectEnd(home.closeAfter(LAUNCHER), 0, "launcher open on oxa");
  expectEnd(home.closeAfter(BOOTED, {}, {"--game=oxa"}), 0, "game loaded");
  // A marker left here would make the next start pass over its launch options.
  EXPECT_FALSE(home.saves.info(RELAUNCH_MARKER));
  EXPECT_FALSE(home.saves.info("saves")) << "closing never saves";
  EXPECT_FALSE(home.saves.info("save.lua"));
}

TEST(Process, ImportsThePracticeCartridgesThatAreNotReadyBeforeTheLauncher) {
  Home home;
  // The file is no cartridge, so reading it would print the refusal that is looked for below. Its
  // absence shows that an edition with a ready cache is skipped before its file is read.
  home.folder.put("practice-oxa.gb", "would be refused");
  home.folder.put("practice-corsel.gb", practice::cartridge("corsel"));
  const ProcessEnd end = home.closeAfter(LAUNCHER, {{"KIRVANE_PRACTICE_CARTRIDGES", "."}});
  expectEnd(end, 0, LAUNCHER);
  EXPECT_THAT(end.output, Not(HasSubstr("Expected a 1 MiB")));
  EXPECT_TRUE(home.saves.info("corsel/rom-cache.complete")) << "one that is missing doesn't stop the others";
}

TEST(Process, ImportsThePracticeCartridgeOfTheEditionThatIsAskedFor) {
  Home home;
  home.folder.put("practice-corsel.gb", practice::cartridge("corsel"));
  expectEnd(home.drive("print(game.stack:top().screenId)", {{"KIRVANE_PRACTICE_CARTRIDGES", "."}}, {"--game=corsel"}),
            0, "CorselIntro");
  // This marker is oxa's, not corsel's: importing one edition must leave the other's cache
  // standing.
  EXPECT_TRUE(home.saves.info(CACHE_MARKER));
}

TEST(Process, NeverImportsAPracticeCartridgeOverWhatIsLeftOfThePlayersOwn) {
  Home home(Home::Imported::nothing);
  home.folder.put("practice-oxa.gb", practice::cartridge());
  // The old format makes the cache unusable, while the 40 letters still name the cartridge it came
  // from. The list written next ties the same letters to oxa, which marks the remains as the
  // player's.
  const std::string own(40, 'a'), marker = "an older format " + own;
  // Only a package's list of cartridges can name the player's.
  home.folder.put(std::string("assets/") + GameVersion::REVISIONS_FILE, own + " oxa");
  // The exchange hands the old program path to the copy and makes later runs start the copy, which
  // stands beside the assets folder written above.
  std::filesystem::copy(std::exchange(home.program, home.folder.pathOf("game")), home.folder.pathOf("game"));
  ASSERT_TRUE(home.saves.createFolder("oxa"));
  ASSERT_TRUE(home.saves.write(CACHE_MARKER, marker));
  // A valid practice cartridge lies ready, yet the run must fail rather than take it, and the
  // marker must stay as it was to the letter.
  expectEnd(home.drive("", {{"KIRVANE_PRACTICE_CARTRIDGES", "."}}), 1, "nothing to import");
  EXPECT_EQ(home.saves.read(CACHE_MARKER).valueOr(""), marker);
}

TEST(Process, ImportsAgainAfterAStartThatFoundTheCacheDamaged) {
  Home home;
  home.folder.put("practice-oxa.gb", practice::cartridge());
  const Home::Variables practising{{"KIRVANE_PRACTICE_CARTRIDGES", "."}};
  // The table is never closed, so Lua can't load the file although the cache still counts as
  // complete.
  ASSERT_TRUE(home.saves.write("oxa/data/generated/maps.lua", "return {OXAS_"));
  // Nothing is changed between the two runs. The first fails but must leave the cache in a state
  // that the second one imports again.
  expectEnd(home.drive("", practising), 1, "Start the game again");
  expectEnd(home.drive("", practising), 0, BOOTED);
}

TEST(Process, FailsWhenThereIsNothingToImport) {
  Home home(Home::Imported::nothing);
  expectEnd(home.drive(""), 1, "nothing to import");
  // The launcher opens even on an edition that has no import; a driven game can't do without one.
  expectEnd(home.closeAfter(LAUNCHER, {}, {"--game=tulm"}), 0, "launcher open on tulm");
}

TEST(Process, PassesOverTheLaunchOptionsOnceAfterARelaunch) {
  Home home;
  ASSERT_TRUE(home.saves.write(RELAUNCH_MARKER, "1"));
  // Both starts have the same arguments. The first uses up the marker and opens the launcher, so
  // the second boots the game.
  expectEnd(home.closeAfter(LAUNCHER, {}, {"--game=oxa"}), 0, LAUNCHER);
  expectEnd(home.closeAfter(BOOTED, {}, {"--game=oxa"}), 0, BOOTED);
}

TEST(Process, OnlyImportsAndLeavesAnEarlierImportToARefusedFile) {
  Home home(Home::Imported::nothing);
  std::string dump = practice::cartridge();
  home.folder.put("good.gb", dump);
  // Half a dump fails by its size. The one changed below keeps its size and differs in one bit, so
  // it gets as far as the check of its contents.
  home.folder.put("cut.gb", dump.substr(0, dump.size() / 2));
  dump[0x4000] ^= 1;
  home.folder.put("changed.gb", dump);

  const ProcessEnd imported = home.run(importing("good.gb"));
  expectEnd(imported, 0);
  EXPECT_THAT(imported.output, Not(HasSubstr("QuestBoot")));
  expectEnd(home.run(importing("cut.gb")), 1, "import failed: Expected a 1 MiB");
  expectEnd(home.run(importing("changed.gb")), 1, "import failed: Unsupported ROM");
  // The game can only boot from the first import here, so neither refusal may have touched it.
  expectEnd(home.drive("game:startNewGame({intro = false})"), 0, BOOTED);
}

TEST(Process, ImportsTheSecondGenerationWithAndWithoutAThread) {
  // The first pair sets the type for the list and makes the edition a std::string, which the paths
  // below are joined to. nuvrin is imported with the thread, belmire without.
  for (const auto& [edition, noThread] : {std::pair<std::string, const char*>("nuvrin", "0"), {"belmire", "1"}}) {
    Home home(Home::Imported::nothing);
    home.folder.put("dump.gbc", practice::cartridge(edition));
    Home::Variables variables = importing("dump.gbc");
    variables.insert({{"OSTREVAN_NO_THREAD", noThread}, {"OSTREVAN_IMPORT_TRACE", "1"}});
    expectEnd(home.run(variables), 0, "[orvo import] 27/27");
    // Both ways must give the same bytes as the practice cache, whichever thread did the work.
    for (const char* file : {"/rom-cache.complete", "/data/generated/scripts.lua"})
      EXPECT_TRUE(home.saves.read(edition + file).valueOr("") ==
                  *DiskFiles(practice::cacheFolder()).read(edition + file));
  }
}

// The map goes while a door leads there. What mod code raises would not end the game.
TEST(Process, RecordsAnUncaughtErrorAndFails) {
  Home home;
  // The map is removed after the warp has begun, so the lookup fails in the game's own update and
  // not in the script. The last loop keeps the driver alive until then.
  const ProcessEnd end = home.drive(R"(
    game:startNewGame({intro = false})
    while game.stack:top() ~= game.overworld do coroutine.yield() end
    game.overworld:startWarpTo("WISKET_TOWN", 5, 6)
    game.data.maps.WISKET_TOWN = nil
    while true do coroutine.yield() end)");
  expectEnd(end, 1, "unknown map 'WISKET_TOWN'\n\nDetails saved to lua-error.log in the save directory.");
  EXPECT_THAT(home.saves.read("lua-error.log").valueOr(""), HasSubstr("unknown map 'WISKET_TOWN'\ngitCommit="));
}

TEST(Process, FailsWithItsDriver) {
  Home home;
  // The yield moves the error to a later resumption. The second script doesn't even compile, and
  // both must end the process with 1.
  expectEnd(home.drive("coroutine.yield() error('lost')"), 1, "driver error: driver.lua:1: lost");
  expectEnd(home.drive("not a script"), 1, "driver.lua:1:");
}

TEST(Process, LetsPeopleWanderTheSameWayInEveryDrivenRun) {
  // Every hundredth of 3000 looks prints the place and facing of each person, which makes 30
  // samples; the other looks go through an empty table.
  const char* script = R"(
    game:startNewGame({intro = false})
    game.overworld:queueScript({{'warp', 'WISKET_TOWN', 5, 6, 'down'}})
    for look = 1, 3000 do
      coroutine.yield()
      for _, npc in ipairs(look % 100 == 0 and game.overworld.npcs or {}) do io.write(npc.cellX, npc.facing, npc.cellY) end
    end)";
  const auto walks = [=] {
    // A new Home for each walk keeps saves of the first out of the second. Somebody must have
    // faced left, or two runs in which nobody moved would pass as equal. What was printed before
    // the boot is cut off, since it needn't be the same.
    const ProcessEnd end = Home().drive(script, {}, {"--speed", "200"});
    expectEnd(end, 0, "left");
    return end.output.substr(end.output.rfind(BOOTED));
  };
  EXPECT_EQ(walks(), walks());
}

TEST(Process, RestartsAnAppImageByItsFileWithoutItsLibraries) {
  Home home;
  // The env program prints the variables it is started with, so naming it as the image shows what
  // the restarted process is given.
  const ProcessEnd end =
      home.drive("game:restartWithMods() while true do coroutine.yield() end",
                 {{"APPIMAGE", "/usr/bin/env"}, {"LD_LIBRARY_PATH", "/image/lib"}}, {"--speed", "100"});
  expectEnd(end, 0, "APPIMAGE=/usr/bin/env");
  EXPECT_THAT(end.output, Not(HasSubstr("/image/lib")));
}

TEST(Process, RestartsWithTheSameArguments) {
  Home home;
  // The script runs twice, and the file tells the second run from the first. In /proc/self/cmdline
  // each argument ends with a zero byte, so the characters from -4 to -2 are the 100 of the last
  // argument.
  const char* script = R"(
    if io.open('restarted') then return print('back with ' .. io.open('/proc/self/cmdline'):read('*a'):sub(-4, -2)) end
    io.open('restarted', 'w'):close()
    game:restartWithMods()
    while true do coroutine.yield() end)";
  expectEnd(home.drive(script, {}, {"--speed", "100"}), 0, "back with 100");
}

TEST(Process, RepeatsWholeUpdatesForADriverAndCapturesTheFrame) {
  Home home;
  // A look is one resumption of the driver, and playTime * 60 turns seconds into steps. Equal
  // counts show that the driver is resumed for each step, even when one frame takes several.
  const char* script = R"(
    game:startNewGame({intro = false})
    game.capturePath = 'frame.png'
    local looks = 0
    while game.capturePath do looks = looks + 1 coroutine.yield() end
    print(('%d looks, %.0f steps'):format(looks, game.save.playTime * 60)))";
  expectEnd(home.drive(script, {}, {"--speed", "7"}), 0, "4 looks, 4 steps");
  const auto frame = PixelData::decode(home.folder.read("frame.png").valueOr(""));
  ASSERT_TRUE(frame);
  EXPECT_EQ(frame->width(), 1024);
  // A frame of one flat colour would give a single red, so three different ones show that a
  // picture was drawn.
  std::set<int> reds;
  for (const Pixel& pixel : frame->pixels()) reds.insert(pixel.red);
  EXPECT_GE(reds.size(), 3u) << "the bedroom has four colours";
}

}  // namespace
}  // namespace kirvane
