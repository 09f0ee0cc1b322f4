// How files reach the launcher on each system, and the hand-over to the online login.
#include <filesystem>

#include "app/LauncherMode.h"
#include "app/Start.h"
#include "core/Data.h"
#include "core/ProcessTrust.h"
#include "import/CacheContract.h"
#include "kirvane/Kirvane.h"
#include "launcher/AtTheLauncher.h"
#include "mods/imports/StreamMD5.h"
#include "save/NewGame.h"
#include "save/battery/SaveConvert.h"
#include "support/OwnProcess.h"
#include "support/Practice.h"

namespace kirvane {
namespace {

using launcher::Picks;
using testing::HasSubstr;

// Fixture for tests in which files reach the launcher from outside. It plays the phone's side of
// the system calls, notes what the launcher asks for in the fields below, and makes the mods and
// battery saves that serve as input. No picker ever opens, so a test puts the picked file and its
// flag in place itself.
class Arrivals : public AtTheLauncher {
 protected:
  // Gives the launcher a phone whose calls answer at once and copy nothing. A request to the
  // picker is kept as kind, then ">", then destination, so "mod>" is a mod asked for without a
  // destination and ">" alone is a request with neither.
  void playPhone(const char* system = "Android") {
    NativeHost phone{.system = system};
    phone.pickFile = [this](auto& kind, auto& destination) { return picked = kind + ">" + destination, true; };
    phone.pickFileKinds = [this] { return kinds; };
    phone.updateShortcuts = [this](auto& ids) { return shortcuts = ids, true; };
    phone.beginQuenvikOnline = [](auto&) { return true; };
    phone.endQuenvikOnlineRuntime = [this] { runtimesEnded++; };
    playAs(phone);
  }
  // The digest is spliced between two raw strings, so the manifest stays valid JSON only while the
  // digest holds no quote or backslash. A test picks the digest and thereby decides which bytes
  // count as the bank.
  void putModThatNeeds(const std::string& digest) {
    putMod("tunes",
           R"("required_imports": [{"id": "bank", "name": "Bank", "file": "bank.bin", "md5": ")" + digest + R"("}])");
  }
  // Makes a genuine battery image by building a save from the practice data and exporting it for
  // oxa. An export that fails throws here, so a test never goes on to compare against an empty
  // image.
  static std::string batteryImage() {
    const Table data = practice::dataset();
    Save save = newGame(Data(data).boot());
    save.player().name("ROWAN");
    save.party().add(Kirvane::make(data, "KINDLET", 12));
    const auto exported = battery::SaveConvert::exportSav(save, "oxa");
    if (!exported) throw Error(exported.message());
    return exported->image;
  }
  // Waits for the ROM work to end, and ending is all it vouches for: an import that failed is no
  // longer working either. Callers therefore check the outcome on the next line.
  bool imported() {
    return until([&] { return !app().roms.working(); });
  }

  // kinds is read each time the launcher asks, not when playPhone runs, because the lambda
  // captures the fixture.
  std::string picked, kinds = "rom, mod required_import";
  std::vector<std::string> shortcuts;
  int runtimesEnded = 0;
};

TEST_F(Arrivals, ADroppedFileGoesWhereItBelongsAndJunkChangesNothing) {
  open();
  const std::string dump = practice::cartridge("tulm");
  // The first case cuts a good dump to 4000 bytes, so it fails on its size. The second has exactly
  // 1 MiB (1 << 20 bytes), so it gets past the size check and fails on what it contains.
  for (const auto& [bytes, complaint] :
       {std::pair(dump.substr(0, 4000), "Expected a 1 MiB"), {std::string(1 << 20, 'x'), "Unsupported ROM"}}) {
    drop("junk.gb", bytes);
    EXPECT_THAT(told("rom-oxa"), HasSubstr(complaint));
    EXPECT_TRUE(shows("play-oxa") && shows("rom-oxa"));
  }
  // The upper-case ending must not hide that this is a mod archive.
  drop("lamp.ZIP", archive("lamp"));
  EXPECT_TRUE(shows("mod-row-lamp"));
  drop("junk.zip", "PK");
  EXPECT_FALSE(told("mods").empty());
  // Leaves the mods tab first; otherwise the check below would pass even if the drop did not
  // switch tabs.
  press("tab-find");
  drop("torn.zip", "PK");
  EXPECT_EQ(app().tabs.shown(), "mods") << "where it is told";
  drop("notes.txt", "a note");
  EXPECT_EQ(app().tabs.shown(), "mods") << "a refused dump leads nowhere";

  press("tab-game");
  machine.put("dump.gb", dump);
  // The event is pushed by hand and followed by a single frame, to catch the launcher while the
  // import is still running.
  pushEvent(event::FileDropped{machine.pathOf("dump.gb")});
  frame();
  EXPECT_TRUE(controls.empty()) << "the loader shields the page";
  ASSERT_TRUE(imported());
  EXPECT_TRUE(shows("play-tulm"));

  // A second import that fails takes nothing away.
  pushEvent(event::FileDropped{machine.pathOf("dump.gb")});
  frame();
  // The failure is set by hand once the frame above has taken in the second drop, so no real disk
  // has to fill up.
  app().roms.setError("the disk is full");
  frame();
  EXPECT_TRUE(shows("play-tulm") && shows("rom-tulm"));
}

TEST_F(Arrivals, ADumpOfAnEditionThatIsNotOfferedLeadsToTheFirstThatIs) {
  // With only oxa on offer, the tulm dump has no tab of its own to lead to. The launcher must
  // leave the mods tab for oxa and give its refusal there.
  const TempVariable offered("QUENVIK_VARDEL_ALLOWED_GAMES", "oxa");
  open();
  press("tab-mods");
  drop("tulm.gb", practice::cartridge("tulm"));
  EXPECT_EQ(app().tabs.shown(), "oxa");
  EXPECT_THAT(told("rom-oxa"), HasSubstr("accepts only"));
}

TEST_F(Arrivals, ARomIsAskedForAgainOnItsCardAndTheOldImportStays) {
  open();
  for (const char* control : {"manage-oxa", "manage-rom"}) press(control);
  EXPECT_TRUE(shows("rom-oxa") && !shows("play-oxa"));
  // Opening anew shows that asking for the ROM only changed what the card displayed. The import
  // itself was not touched, so the edition can be played again.
  open();
  EXPECT_TRUE(shows("play-oxa"));
}

TEST_F(Arrivals, ABatterySaveBecomesASlotAndIsExportedAgain) {
  const std::string image = batteryImage();
  open();
  // The file is four bytes long, and the notice must quote that number.
  drop("junk.sav", "junk");
  EXPECT_THAT(told("slots-oxa"), HasSubstr("this one is 4"));
  // A save with extra bytes behind it is not refused outright but waits for an answer, so there
  // must be no slot until confirm-yes is pressed.
  drop("long.SAV", image + "trailer");
  EXPECT_TRUE(Slots().list().empty());
  for (const char* control : {"confirm-yes", "slot-oxa-slot1-export"}) press(control);
  EXPECT_TRUE(shows("sav-folder-oxa")) << told("slots-oxa");
  // The comparison is with the image as it was before the seven bytes of "trailer" were added. It
  // proves both that they were dropped and that import followed by export gives back the same
  // bytes.
  EXPECT_TRUE(files.saves.read("exports/oxa/dravelin-oxa-slot1.sav").valueOr("") == image);
  for (const char* control : {"slot-oxa-slot1-edit", "edit-close"}) press(control);
  EXPECT_FALSE(shows("sav-folder-oxa")) << "it goes with its notice";
}

TEST_F(Arrivals, APhoneExportsThroughItsPickerForSaving) {
  const std::string image = batteryImage();
  // Captured by reference below, so the same phone can first fail to open its picker and later
  // succeed.
  bool opens = false;
  NativeHost phone{.system = "iOS"};
  phone.createFile = [&](auto& name, auto&) { return picked = name, opens; };
  playAs(phone);
  open();
  drop("mine.sav", image);
  press("slot-oxa-slot1-export");
  EXPECT_EQ(told("slots-oxa"), "Exported inside the app folder (picker unavailable).");
  opens = true;
  press("slot-oxa-slot1-export");
  EXPECT_EQ(picked, "dravelin-oxa-slot1.sav");
  EXPECT_TRUE(files.saves.read("pending_export.sav").valueOr("") == image);
  // The flag plays the part of the phone reporting that its copy is done. Until then the launcher
  // keeps the image in pending_export.sav, from which the phone would copy it.
  files.saves.put("export_done.flag", "");
  frame(1);
  EXPECT_THAT(told("slots-oxa"), HasSubstr("Save exported."));
  // Both files have to go, since a flag left behind could end a later export before it was copied.
  EXPECT_TRUE(launcher::listFiles("", {"sav", "flag"}).empty());
}

TEST_F(Arrivals, APickThatCouldNotBeCopiedIsToldOfWhereItWasAskedFor) {
  playPhone();
  import("tulm");
  open();
  app().battery.chooseSaveImport("tulm");
  // The flag's content names the copy that failed. A save is told of at the slots of the edition
  // that asked; the zip further down is told of on the skins page, because chooseSkin was the last
  // to ask.
  files.saves.put("pick_error.flag", "picked_save.sav");
  frame(1);
  EXPECT_THAT(told("slots-tulm"), HasSubstr("Could not read the picked file"));
  app().skins.chooseSkin();
  files.saves.put("pick_error.flag", "picked_mod.zip");
  frame(1);
  EXPECT_THAT(told("skins"), HasSubstr("Could not read the picked file"));
  // The flag is used up, so the same failure is not told again.
  EXPECT_FALSE(files.saves.info("pick_error.flag"));
}

TEST_F(Arrivals, NoPracticeCartridgeTakesThePlaceOfADumpWhoseSecondImportHasFailed) {
  const std::string own(40, 'a');
  // Adds a line of forty letters as one more known revision of tulm. The marker below can then say
  // that the cache came from a dump that is not the practice cartridge.
  machine.put(GameVersion::REVISIONS_FILE, *Files::game().read(GameVersion::REVISIONS_FILE) + own + " tulm\n");
  // Writing the file changes nothing by itself; the revisions have to be read again before the
  // marker is made from them.
  must(GameVersion::readRevisions(machine));
  const EditionRecord& tulm = *GameVersion::info("tulm");
  files.saves.put("tulm/rom-cache.complete", CacheContract::markerFor(tulm, own));
  machine.put("practice-tulm.gb", practice::cartridge("tulm"));
  open();
  // Starts an import over the existing cache and then fails it. This leaves the state that the
  // next start has to respect.
  app().roms.startPath(machine.pathOf("practice-tulm.gb"));
  app().roms.setError("the disk is full");
  // The shell is started with a folder that holds a fitting practice cartridge, so there is
  // something that could wrongly fill the gap.
  chooseFirstScreen(shell.emplace(Configuration{.practiceCartridges = machine.folder()}));
  ASSERT_TRUE(until([&] { return dynamic_cast<LauncherMode*>(shell->mode()) != nullptr; }));
  // If tulm were ready here, the practice cartridge would have been imported in place of the
  // player's own dump.
  EXPECT_FALSE(app().roms.ready("tulm"));
}

TEST_F(Arrivals, TheConsoleImportsEachBatterySaveOnceAndRetiresNoneThatAwaitsItsAnswer) {
  const std::string image = batteryImage(), inbox = "imports/saves/oxa/";
  playAs({.system = "NX"});
  // Both names hold the same bytes, so one becomes slot1 and the other is the "1 already imported"
  // of the notice. The third file differs by its trailer and has to wait for an answer.
  for (const char* name : {"a.sav", "b.sav"}) files.saves.put(inbox + name, image);
  files.saves.put(inbox + "c.sav", image + "trailer");
  open();
  press("sav-import-oxa");
  EXPECT_EQ(told("slots-oxa"), "Imported save into slot1. (Kirvane Oxa tab)\n(1 already imported, skipped)");
  // The two settled files no longer end in .sav. The third keeps its name until it is answered,
  // because a file retired too early would be passed over by the next scan.
  EXPECT_EQ(launcher::listFiles("imports/saves/oxa", {"sav"}), std::vector{inbox + "c.sav"});
  press("confirm-yes");
  // With its trailer the third file is not taken for a copy of the first, so it gets a slot of its
  // own.
  EXPECT_EQ(Slots().list().size(), 2u);
  EXPECT_TRUE(files.saves.info(inbox + "c.sav.imported"));
}

TEST_F(Arrivals, AnOutdatedOrDamagedCacheAsksForItsDumpAgain) {
  // Two different signs that an edition was imported before: a completion marker whose content no
  // longer fits, and a marker of withdrawal. Neither corsel nor oxa has such a sign, so they must
  // not be listed as returning.
  files.saves.put("tulm/rom-cache.complete", "an older format");
  files.saves.put("orvo/rom-cache.withdrawn", "damaged");
  open();
  EXPECT_TRUE(app().roms.returning("tulm") && app().roms.returning("orvo"));
  EXPECT_FALSE(app().roms.returning("corsel") || app().roms.returning("oxa"));
}

TEST_F(Arrivals, APhonesPickIsSeenPastAStrayDumpOnceItsCopyIsWhole) {
  playPhone();
  // A whole dump of another edition already lies in the folder. It must neither be mistaken for
  // the pick nor removed.
  files.saves.put("old.gb", practice::cartridge("oxa"));
  open();
  app().tabs.show("tulm");
  frame(1);
  press("rom-tulm");
  EXPECT_EQ(picked, ">");
  // Half a copy under the pick's name, with no ready flag beside it. Neither passing time nor the
  // return of focus may make the launcher consume it.
  files.saves.put(Picks::ROM, "half of it");
  frame(1);
  send(event::FocusChanged{true});
  EXPECT_TRUE(files.saves.info(Picks::ROM));
  files.saves.put(Picks::ROM, practice::cartridge("tulm"));
  // The flag comes after the whole file, and that order is what lets the launcher trust the size
  // and content it finds.
  files.saves.put(Picks::ROM_READY, "");
  frame(1);
  ASSERT_TRUE(imported());
  EXPECT_EQ(shortcuts, (std::vector<std::string>{"tulm", "oxa"}));
  // The pick and its flag are cleared away after the import, while the stray dump stays.
  EXPECT_EQ(launcher::listFiles("", {"gb", "ready"}), std::vector<std::string>{"old.gb"});
}

TEST_F(Arrivals, AModCopiedOntoAPhoneThatFailsIsKeptAndPassedOver) {
  playPhone("iOS");
  files.saves.put("extra.zip", "junk");
  open();
  // The first press tries the zip that already lies in the folder. It fails with a notice, and the
  // picker stays closed.
  for (const char* control : {"tab-mods", "mods-import"}) press(control);
  EXPECT_TRUE(picked.empty() && !told("mods").empty());
  // The second press remembers that extra.zip has failed and goes on to the picker. Without that,
  // the junk file would block this way of adding mods for good.
  press("mods-import");
  EXPECT_EQ(picked, "mod>");
  files.saves.put("picked_mod.zip", archive("lamp"));
  frame(1);
  press("mod-row-lamp");
  key("escape");
  EXPECT_EQ(told("mods"), "Installed lamp") << "its sheet takes nothing away";
  // The copy made for the pick is deleted once installed, but the file that failed is left where
  // it was.
  EXPECT_EQ(launcher::listFiles("", {"zip"}), std::vector<std::string>{"extra.zip"});
}

TEST_F(Arrivals, AFileThatAPhoneCopiedIntoPlaceIsJudgedByItsMarker) {
  const std::string digest = StreamMD5().update("music").final(), place = "mods/tunes/baseroms/bank.bin";
  playPhone();
  putModThatNeeds(digest);
  open();
  // A marker has four lines: format, place, digest and length. The first three cases each spoil
  // one of them: format v2, the place of another mod, and a length of 6 for the five bytes of
  // "music". The last is right, although it uses CRLF and has no line end after the length.
  const std::pair<std::string, const char*> cases[] = {
      {"v2\n" + place + "\n" + digest + "\n5\n", "malformed"},
      {"v1\nmods/other/baseroms/bank.bin\n" + digest + "\n5\n", "pending import request"},
      {"v1\n" + place + "\n" + digest + "\n6\n", "expected 6 bytes, found 5"},
      {"v1\r\n" + place + "\r\n" + digest + "\r\n5", "Imported bank for Mod tunes."}};
  for (const auto& [marker, expected] : cases) {
    // Each case asks anew, so that a request is pending when its marker arrives.
    app().imports.chooseRequiredImport("tunes", "bank");
    EXPECT_EQ(picked, "required_import>" + place);
    // Written again in every round, whatever the case before has done with the file.
    files.saves.put(place, "music");
    files.saves.put("pick_complete.flag", marker);
    frame(1);
    EXPECT_THAT(told("mods"), HasSubstr(expected));
  }
}

TEST_F(Arrivals, WhatIsDroppedOnTheListOfAModsNeedsIsTakenForOneOfThem) {
  putModThatNeeds(StreamMD5().update("music").final());
  open();
  for (const char* control : {"tab-mods", "mod-row-tunes", "modact-imports"}) press(control);
  drop("noise.bin", "noise");
  EXPECT_THAT(told("imports-tunes"), testing::StartsWith("Bank rejected: "));
  drop("music.bin", "music");
  // Joining the two places accepts the notice in either of them, but requires the other to be
  // silent. The rejection told before must be gone as well.
  EXPECT_EQ(told("imports-tunes") + told("mods"), "Imported bank for Mod tunes.");
  EXPECT_EQ(files.saves.read("mods/tunes/baseroms/bank.bin").valueOr(""), "music");
}

TEST_F(Arrivals, ALargeFileWaitsForItsAnswerAndAWrongOneLeavesTheGoodOne) {
  playPhone();
  putModThatNeeds(StreamMD5().update("music").final());
  files.saves.put("mods/tunes/baseroms/bank.bin", "music");
  open();
  app().imports.chooseRequiredImport("tunes", "bank");
  const std::string staged = "picked_required_import.bin";
  files.saves.put(staged, "");
  // Makes the file one byte longer than the limit for a warning without writing that much data.
  // Its content is not "music", so it must also fail the digest check once the player agrees.
  std::filesystem::resize_file(files.saves.pathOf(staged), RequiredImports::LARGE_WARN_BYTES + 1);
  frame(1);
  // Time and a change of focus both give the launcher a reason to look again. The staged file must
  // still be there, as the question about it is open.
  send(event::FocusChanged{true});
  ASSERT_TRUE(files.saves.info(staged));
  press("confirm-yes");
  EXPECT_THAT(told("mods"), HasSubstr("MD5"));
  EXPECT_FALSE(files.saves.info(staged));
  // The good file may be replaced only after the new one has passed its check, so a failure leaves
  // the old bytes and no .incoming file.
  EXPECT_EQ(files.saves.read("mods/tunes/baseroms/bank.bin").valueOr(""), "music");
  EXPECT_FALSE(files.saves.info("mods/tunes/baseroms/bank.bin.incoming"));
}

TEST_F(Arrivals, TheConsoleScansItsInboxForTheShownEdition) {
  playAs({.system = "NX"});
  open();
  app().tabs.show("tulm");
  frame();
  // One press is one scan, and the comma then gives the notice it left.
  const auto scan = [&] { return press("rom-tulm"), told("rom-tulm"); };
  EXPECT_THAT(scan(), HasSubstr("Copy your .gb/.gbc into:"));
  // A whole tulm dump under a name that begins with "._" is passed over. Otherwise this scan would
  // import it instead of complaining of cut.gb.
  files.saves.put("imports/._tulm.gb", practice::cartridge("tulm"));
  files.saves.put("imports/cut.gb", "cut");
  scan();
  EXPECT_THAT(app().roms.card().detail, HasSubstr("Expected a 1 MiB"));
  // A sound dump of another edition is no match while tulm is shown, and the last check confirms
  // that corsel was not imported on the side.
  files.saves.put("imports/other.GBC", practice::cartridge("corsel"));
  EXPECT_THAT(scan(), HasSubstr("No matching ROM found."));
  files.saves.put("imports/tulm.gb", practice::cartridge("tulm"));
  scan();
  ASSERT_TRUE(imported());
  EXPECT_TRUE(app().roms.ready("tulm") && !app().roms.ready("corsel") && files.saves.info("imports/tulm.gb"));
}

TEST_F(Arrivals, TheStoreAppDiscoversDumpsAndAsksItsPickerForWhatWasPicked) {
  // The answer is handed out once and then emptied by std::exchange, so the launcher may ask in
  // every frame without installing the same file twice.
  std::optional<std::string> answer;
  NativeHost store{.system = "UWP"};
  store.pickFile = [](auto&, auto&) { return true; };
  store.getPickedFile = [&] { return std::exchange(answer, std::nullopt); };
  playAs(store);
  // b.gb is written before a.gb, so that finding a.gb has to come from the order of names and not
  // from the order of writing.
  for (const char* name : {"baseroms/b.gb", "baseroms/a.gb"}) files.saves.put(name, practice::cartridge("tulm"));
  open();
  ASSERT_TRUE(until([&] { return !app().roms.scanning(); }));
  EXPECT_EQ(*app().roms.baseRom("tulm"), "baseroms/a.gb");
  for (const char* control : {"tab-mods", "mods-import"}) press(control);
  machine.put("copy.zip", archive("lamp"));
  answer = machine.pathOf("copy.zip");
  frame();
  // The copy that the picker handed over is removed after the install, although it lies outside
  // the launcher's own files.
  EXPECT_TRUE(LauncherMods::isInstalled("lamp") && !machine.info("copy.zip"));
}

TEST_F(Arrivals, OnlineAnswersWithANoticeWhereThereIsNoLogin) {
  for (const auto& [system, expected] :
       {std::pair("Linux", "not available on this platform"), {"Windows", "complete Quenvik Vardel package"}}) {
    playAs({.system = system});
    open();
    press("play-online-oxa");
    EXPECT_THAT(told("online"), HasSubstr(expected));
  }
}

TEST_F(Arrivals, TheLoginsMarkersAreClaimedAndAFailureClosesTheWay) {
  constexpr const char *READY = "quenvik-online-ready.flag", *FAILED = "quenvik-online-error.flag";
  playPhone("iOS");
  open();
  // The two contents differ only by a line end. The exact code gives its own message, while the
  // one with the extra character falls back to the general one.
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {FAILED, "secure_transport_timeout", "connection timed out"},
      {FAILED, "secure_transport_timeout\n", "connection is unavailable"}};
  for (const auto& [marker, content, expected] : cases) {
    files.saves.put(marker, content);
    frame();
    EXPECT_THAT(told("online"), HasSubstr(expected));
    EXPECT_FALSE(files.saves.info(marker));
  }
  // A ready marker that comes after a failure must not start the game. It is left unclaimed, and
  // the count of ended runtimes stays at one for each failure.
  files.saves.put(READY, "oxa");
  frame();
  EXPECT_TRUE(!inGame() && files.saves.info(READY));
  EXPECT_EQ(runtimesEnded, 2);

  // A file written below this path turns the marker into a folder that is not empty. The launcher
  // keeps seeing it in every frame, yet must tell of it only once.
  files.saves.put(FAILED + std::string("/inside"), "");  // so it can't be deleted
  for (int frames = 0; frames < 3; frames++) frame();
  EXPECT_EQ(app().notices.at("online").size(), 1u) << told("online");
}

// Nothing takes back that an unreviewed mod has run, so this has a process of its own.
class AndroidLogin : public Arrivals {
 public:
  // The death test below calls this directly instead of through GoogleTest's runner, so SetUp and
  // TearDown would not be called. What the fixture needs has to come from its constructors and
  // destructors.
  void TestBody() override {
    constexpr const char *READY = "quenvik-online-ready.flag", *FRESH = "quenvik-online-fresh-request.flag";
    int logins = 0, restarts = 0;
    playPhone();
    // These replace the handlers that playPhone set. Each counts its call and returns true in one
    // expression, as the count is above zero after the increment.
    nativeHost().beginQuenvikOnline = [&](auto&) { return ++logins > 0; };
    nativeHost().restartApp = [&] { return ++restarts > 0; };
    // This is what a restart leaves behind for the next process. The launcher must begin the login
    // as soon as it opens and claim the flag, or each later start would log in again.
    files.saves.put(FRESH, "oxa");
    open();
    EXPECT_TRUE(logins == 1 && !files.saves.info(FRESH));
    for (const auto& [edition, expected] :
         {std::pair("tulm", "invalid online handoff"), {"orvo", "Kirvane Orvo ROM"}}) {
      // Neither content may start the game: tulm is no valid hand-over, and orvo lacks its ROM.
      // Each refusal also ends the online runtime, hence the count of 2.
      files.saves.put(READY, edition);
      frame();
      EXPECT_THAT(told("online"), HasSubstr(expected));
    }
    EXPECT_EQ(runtimesEnded, 2);
    files.saves.put(READY, "1");
    frame();
    EXPECT_TRUE(inGame() && !files.saves.info(READY));

    // From here on this process counts as touched, and nothing in the test can undo it.
    ProcessTrust::markUnreviewedMod();
    open();
    press("play-online-oxa");
    files.saves.put(READY, "oxa");
    frame();
    // The login count is still 1 from the first part: the press has asked for a restart instead,
    // and even a ready marker no longer leads into the game. The fresh request now on disk is the
    // one that the next process would find.
    EXPECT_TRUE(logins == 1 && restarts == 1 && !inGame());
    EXPECT_EQ(files.saves.read(FRESH).valueOr(""), "oxa");
  }
};

TEST(Online, OnAndroidBeginsInAProcessThatNoUnreviewedModHasTouched) {
  // In this style the child runs the test program anew instead of going on from a fork, so it
  // starts untouched by mods and its mark dies with it.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(
      {
        AndroidLogin().TestBody();
        exitWithFindings();
      },
      testing::ExitedWithCode(0), "");
}

TEST(FileUrl, EncodesAllButThePlainestBytes) {
  EXPECT_EQ(launcher::fileUrl("C:\\Users\\A B"), "file:///C:/Users/A%20B");
  // The accented letter is two bytes in UTF-8, C3 and A9, and each is encoded. The question mark
  // must be encoded too, or it would begin the query part of the address.
  EXPECT_EQ(launcher::fileUrl("/home/\u00e9?"), "file:///home/%C3%A9%3F");
}

}  // namespace
}  // namespace kirvane
