/*
 * Checks battery files from end to end: reading a file into a save slot, continuing from that
 * slot, and exporting it again. playedImage() makes a realistic image with the practice data, and
 * the BatteryFiles fixture offers it to SaveFileIO as a picked file, a dropped file or plain
 * bytes. Import, repair on continuing, and export are also run separately, to show which step
 * mends what. The later tests cover the loading and caching of the crosswalk tables for each
 * edition, and put random images through the whole circle.
 */
#include <sys/stat.h>

#include <filesystem>
#include <random>

#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "import/RomImporter.h"
#include "kirvane/Kirvane.h"
#include "save/Continue.h"
#include "save/NewGame.h"
#include "save/SaveFixture.h"
#include "save/battery/Records.h"
#include "save/battery/SaveFileIO.h"
#include "support/BatteryImages.h"

namespace kirvane::battery {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

// In the lab, with two monsters. All that the codec does not model is far from zero.
HandImage playedImage() {
  // Builds a save as the game would, then exports it over noise, so the image has both sensible
  // fields and a filled background.
  const Table data = practice::dataset();
  SaveState state;
  MemoryStore nowhere;
  // Gives newGame() a store in memory instead of the disk.
  state.injected = &nowhere;
  Save save = newGame(Data(data).boot(), state);
  for (const char* species : {"KINDLET", "NIBBIN"}) save.party().add(Kirvane::make(data, species, 12));
  for (const char* flag : {"EVENT_HAS_PARTNER", "EVENT_MANSION_SWITCH_ON"}) Flags::set(save, flag);
  save.player().spot({"TOBRINS_LAB", 4, 8});
  save.inventory().set("POTION"_n, 3);
  // An empty table clears the visited bits. Left out, they would keep the noise and decode as
  // visited maps.
  save.set("visited"_n, Table::make());
  std::string noise;
  for (size_t at = 0; at < SAVE_SIZE; at++) noise += static_cast<char>(at * 7 % 256);
  // Stands in for an earlier import: the export starts from these bytes and overwrites only what
  // it models.
  save.set("rawImport"_n, noise);
  const auto exported = SaveConvert::exportSav(save, "oxa");
  if (!exported) throw Error(exported.message());
  return {exported->image};
}

struct BatteryFiles : testing::Test, Installation {
  // Members are built in this order, so the temporary game files are gone again before
  // LauncherFiles sets up its own.
  HandImage image = [] {
    const TempGameFiles game;
    return playedImage();
  }();
  LauncherFiles files;
  TempFolder outside;
  SaveFileIO io{state};

  // Folds the three outcomes into one text: the message of a failure, "confirm" and the size when
  // the user has to agree first, or the name of the new slot.
  std::string answerTo(const SaveFileIO::Source& source, const std::string& edition = "oxa", bool force = false) {
    const auto result = io.importToSlot(source, edition, force);
    return !result ? result.message() : result->needsConfirm ? formatText("confirm %d", result->size) : result->slot;
  }
  std::string fileWith(const std::string& bytes) {
    // Named by the number of files already in the folder, so names stay distinct as long as a test
    // removes none.
    const std::string name = formatText("%d.sav", outside.list("").size());
    outside.put(name, bytes);
    return outside.pathOf(name);
  }
  std::string exported() { return disk.text(io.exportActiveSlot("oxa").valueOr({}).relativePath); }
  // Takes the way of the Continue menu: loads the active slot, then lets prepareToContinue()
  // repair it and report.
  std::pair<Save, LoadReport> continued() {
    const Table data = practice::dataset();
    const auto loaded = progress.load();
    return {loaded->save, prepareToContinue(*loaded, data)};
  }
};

TEST_F(BatteryFiles, EachImportBecomesTheActiveSlotAndExportsAsItCame) {
  // The launcher's options, not the image's, are expected in the imported save, as textSpeed shows
  // below.
  ASSERT_TRUE(options.save(literal("{textSpeed = 1, musicVol = 2}")));
  files.saves.put("picked_save.sav", image.bytes);
  EXPECT_EQ(answerTo(SaveFileIO::Picked{"picked_save.sav"}), "slot1");
  EXPECT_EQ(answerTo(SaveFileIO::Dropped{fileWith(image.bytes)}), "slot2");
  // From here on the active slot has to be found again, and it must be slot2, the latest import.
  state.reset();

  const auto result = io.exportActiveSlot("oxa");
  ASSERT_TRUE(result) << result.message();
  EXPECT_EQ(result->path, files.saves.pathOf("exports/oxa/dravelin-oxa-slot2.sav"));
  EXPECT_EQ(result->notice, "");
  EXPECT_THAT(differences(disk.text(result->relativePath), image.bytes), IsEmpty());

  const auto [save, report] = continued();
  EXPECT_TRUE(report.nothingToShow()) << spelled(report);
  EXPECT_EQ(save.version(), "oxa");
  EXPECT_EQ(Options::of(save).textSpeed(), 1);
  EXPECT_EQ(spelled(save.lastOutdoor()), spelled(literal("{id = 'WISKET_TOWN'}")));
  EXPECT_EQ(spelled(save.lastHeal()),
            spelled(literal("{map = 'TOBRINS_LAB', x = 4, y = 8, outdoor = {id = 'WISKET_TOWN'}}")));
}

TEST_F(BatteryFiles, PlayingOnChangesOnlyWhatWasPlayed) {
  ASSERT_EQ(answerTo(SaveFileIO::Bytes{image.bytes}), "slot1");
  Save save = continued().first;
  save.player().spot({"TOBRINS_LAB", 7, 8});
  Flags::clear(save, "EVENT_MANSION_SWITCH_ON");
  ASSERT_TRUE(progress.save(save));
  const size_t flagByte = 0x29F3 + *(*SaveConvert::loadData("oxa"))->events.index("EVENT_MANSION_SWITCH_ON") / 8;
  // Only x went from 4 to 7. The view address rises by one block, 7 / 2 - 4 / 2 = 1, so just its
  // low byte differs; then come x itself, its remainder 7 % 2 = 1, the byte with the cleared flag,
  // and the checksum. Any further offset would mean that the export touched something that was not
  // played.
  EXPECT_THAT(differences(exported(), image.bytes), ElementsAre(0x260B, 0x260E, 0x2610, flagByte, 0x3523));
}

TEST_F(BatteryFiles, EveryOtherFileGetsItsAnswerAndMakesNoSlot) {
  using Picked = SaveFileIO::Picked;
  const std::string BAD = "save data checksum invalid (main data checksum mismatch)";
  const std::string huge = fileWith(image.bytes), pipe = outside.pathOf("pipe"), zeros(SAVE_SIZE, '\0');
  // Sets the length to 1 TiB without writing the content, so an import that read the whole file
  // could not finish.
  std::filesystem::resize_file(huge, 1ull << 40);
  // Opening a pipe that nobody writes to would block, so the answer has to come before the file is
  // opened for reading.
  ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
  // The checks run in a fixed order. Below 13604 bytes, which is up to and including the checksum
  // at 0x3523, the size is refused outright. Then the checksum decides, even for a file of the
  // wrong length, as the zeros with "more" show. Only a sound file of an unusual size leads to the
  // question.
  for (const auto& [source, answer] : std::initializer_list<std::pair<SaveFileIO::Source, std::string>>{
           {Picked{}, "no save file was provided"},
           {Picked{fileWith("")}, "A save file must be 32768 bytes (32 KB); this one is 0."},
           {Picked{fileWith(image.bytes.substr(0, 13603))},
            "A save file must be 32768 bytes (32 KB); this one is 13603."},
           {Picked{fileWith(zeros)}, BAD},
           {Picked{fileWith(zeros + "more")}, BAD},
           {Picked{fileWith(zeros.substr(9))}, BAD},
           {SaveFileIO::Bytes{image.bytes + "more"}, "confirm 32772"},
           {Picked{fileWith(image.bytes.substr(0, 13604))}, "confirm 13604"},
           {Picked{huge}, "confirm 1099511627776"},
           {Picked{pipe}, "could not read the save file: pipe is not a file"},
           {Picked{outside.folder()}, "could not read the save file: "},
           {Picked{outside.pathOf("gone.sav")}, "could not read the save file: gone.sav was not found"},
           {SaveFileIO::Dropped{pipe}, "could not open the dropped file: pipe is not a file"}})
    EXPECT_THAT(answerTo(source), StartsWith(answer));
  // Without an edition the active game version decides.
  EXPECT_EQ(answerTo(Picked{fileWith(image.bytes)}, ""),
            GameVersion::active().displayName + " uses a Gen 2 cart save; importing one is not supported yet.");
  // importSav() itself takes exactly 32768 bytes; the tolerance for other sizes lies in
  // SaveFileIO.
  EXPECT_EQ(SaveConvert::importSav(image.bytes + "!", "oxa").message(), "save must be 32768 bytes, got 32769");
  // None of these answers, including the requests to confirm, may have left anything on the disk.
  EXPECT_THAT(disk.list(""), IsEmpty());

  // Once confirmed, the surplus is cut off: the export equals the 32 KB image the huge file began
  // with.
  EXPECT_EQ(answerTo(Picked{huge}, "oxa", true), "slot1");
  EXPECT_EQ(exported(), image.bytes);
  // A short file is accepted as well, although the boxes after the main data are missing.
  EXPECT_EQ(answerTo(Picked{fileWith(image.bytes.substr(0, 13604))}, "oxa", true), "slot2");
}

TEST_F(BatteryFiles, ASlotThatCannotBeWrittenDoesNotBecomeActive) {
  ASSERT_EQ(answerTo(SaveFileIO::Bytes{image.bytes}), "slot1");
  // Makes the very next disk operation that can fail do so. The active slot may change only after
  // the new one has been written.
  disk.failAt(0, FaultyDisk::Fault::fullDisk);
  EXPECT_THAT(answerTo(SaveFileIO::Bytes{image.bytes}), StartsWith("could not write the imported save: "));
  EXPECT_EQ(slots.active(), "slot1");
}

TEST_F(BatteryFiles, AFailedExportSaysWhyAndLeavesTheEarlierOneWhole) {
  EXPECT_EQ(io.exportActiveSlot("oxa").message(), "this game has no save to export yet");
  ASSERT_EQ(answerTo(SaveFileIO::Bytes{image.bytes}), "slot1");
  const std::string path = io.exportActiveSlot("oxa")->relativePath;
  for (const auto& [fields, why] :
       {std::pair{"player = {map = 'LANTERN_ISLE'}", "unknown map LANTERN_ISLE"},
        {"player = {}, party = {7}", "encode failed: a monster is not a record"},
        {"player = {}, inventory = {POTION = 'some'}", "encode failed: the quantity of POTION is not a number"},
        {"player = {}, rawImport = 'cut'", "encode failed: the imported image is damaged"}}) {
    // Writes the slot directly, since an import would not produce such contents. Each refusal has
    // to come back as a message and not as an exception.
    ASSERT_TRUE(slots.write("slot1", literal(formatText("{%s}", fields))));
    EXPECT_EQ(io.exportActiveSlot("oxa").message(), why);
  }
  ASSERT_TRUE(slots.write("slot1", saveWith(5)));
  // The save itself cannot be read here, as opposed to the export not being writable further down.
  disk.unreadable = {"saves/oxa/slot1.lua"};
  EXPECT_EQ(io.exportActiveSlot("oxa").message(), "could not write the export: unreadable: saves/oxa/slot1.lua");
  disk.unreadable.clear();
  // The disk now replaces files as a whole, so a failed write must leave the earlier export as it
  // was.
  disk.replacesWhole = true;
  disk.failAt(0, FaultyDisk::Fault::fullDisk);
  EXPECT_EQ(io.exportActiveSlot("oxa").message(), "could not write the export: the disk fails");
  EXPECT_EQ(disk.text(path), image.bytes);
  EXPECT_EQ(io.exportActiveSlot("orvo").message(),
            "Kirvane Orvo uses a Gen 2 cart save; exporting one is not supported yet.");
}

TEST_F(BatteryFiles, AnOldSaveIsBroughtUpToDateWhicheverEditionIsActive) {
  // The old form: a single save.lua with one box instead of a list of boxes. The export converts
  // it and files it as slot1.
  disk.put("save.lua", SaveSerializer::encode(literal(R"({player = {}, daycare = {mon = {nickname = 'PIP'}},
      box = {{species = 'NIBBIN'}, {species = 'WYRM'}}})")));
  const auto result = io.exportActiveSlot("oxa");
  ASSERT_TRUE(result) << result.message();
  EXPECT_EQ(result->relativePath, "exports/oxa/dravelin-oxa-slot1.sav");
  // WYRM is unknown to the cartridge, and the monster in the daycare has no place in the image.
  // The notice gives the nickname where there is one.
  EXPECT_EQ(result->notice, "Not in the exported save: WYRM, PIP.");
  EXPECT_EQ(HandImage{disk.text(result->relativePath)}.at(0x30C0), 1);
}

TEST_F(BatteryFiles, WhatPassesTheChecksumIsMendedBeforeItIsPlayed) {
  // Imported before the bytes are changed, as the measure for the repaired party below.
  const Save sound = *SaveConvert::importSav(image.bytes, "oxa");
  // Puts x at 200, off the map, and damages further fields: the outdoor map, the amount of the
  // first item, one computed stat of the first monster, and hp and maximum hp of the second.
  // Sealing then makes the checksum right, so only the content can give it away.
  image.put(0x260E, {200});
  image.put(0x2611, {1});
  image.put(0x25CB, {0});
  image.put(0x2F2C + 8 + 38, {0, 0});
  image.put(0x2F2C + 8 + 44 + 1, {3, 0});
  image.put(0x2F2C + 8 + 44 + 34, {100, 161});
  ASSERT_EQ(answerTo(SaveFileIO::Bytes{image.sealed()}), "slot1");
  // Read without continuing, so these repairs belong to the import: the place is dropped, the item
  // with amount 0 is gone from bag and order, and the party equals the undamaged one.
  const Save stored = progress.peek("oxa");
  EXPECT_EQ(stored.player().spot().map, "");
  EXPECT_TRUE(stored.inventory().empty() && stored.table("bagOrder"_n).empty());
  EXPECT_EQ(spelled(stored.party()), spelled(sound.party()));
  const Save save = continued().first;
  // Continuing fills in the missing place with the start of a new game.
  EXPECT_EQ(save.player().spot(), startSpot(Data(practice::dataset()).boot()));
  EXPECT_EQ(save.lastOutdoor().get("id"_n).text(), "WISKET_TOWN");  // or the house has no way out
}

TEST_F(BatteryFiles, OneSavedInTheHallOfFameGoesOnAtHome) {
  // The map's number is looked up in the edition's own table, and the second put() gives a place
  // on it, y before x.
  image.put(0x260A, {*(*SaveConvert::loadData("oxa"))->maps.index("HALL_OF_FAME")});
  image.put(0x260D, {2, 4});
  ASSERT_EQ(answerTo(SaveFileIO::Bytes{image.sealed()}), "slot1");
  // The import keeps the hall as a place; the player is moved to the town when the game is
  // continued.
  EXPECT_EQ(continued().first.player().spot().map, "WISKET_TOWN");
}

TEST(BatteryTables, AreKeptUntilTheCartridgeIsImportedAgain) {
  TempGameFiles game;
  // Drops tables that earlier tests may have loaded, or the missing files would go unnoticed.
  LauncherFiles::dropTables();
  const auto why = [] { return SaveConvert::loadData("tulm").message(); };
  EXPECT_EQ(why(),
            R"(cannot load save-convert data module "data.generated.kirvane" (tried require "data.generated.kirvane")"
            R"( and file "data/generated/kirvane.lua"))");
  // Empty modules are enough to load; this leaves audio as the one still to be provided.
  for (const std::string module : {"kirvane", "moves", "items", "maps"})
    game.saves.put("tulm/data/generated/" + module + ".lua", "return {}");
  // The broken file lies in the edition's folder and a good one in the shared folder. The error
  // names the first, so the edition's own file is preferred and a damaged one is not passed over.
  // Once it is removed, the shared one serves.
  game.saves.put("tulm/data/generated/audio.lua", "return {");
  game.saves.put("data/generated/audio.lua", "return {}");
  EXPECT_THAT(why(), StartsWith("@tulm/data/generated/audio.lua"));
  ASSERT_TRUE(game.saves.remove("tulm/data/generated/audio.lua"));
  const auto before = *SaveConvert::loadData("tulm");
  // Compares the handles, not the contents: the second call has to return the very set loaded
  // before.
  EXPECT_EQ(*SaveConvert::loadData("tulm"), before);

  ASSERT_TRUE(GameVersion::readRevisions(Files::game()));
  RomImporter importer;
  importer.startData(practice::cartridge("tulm"), "");
  importer.finish();
  // The empty maps module knew no town, so finding one shows that the import has discarded the
  // kept tables.
  EXPECT_TRUE((*SaveConvert::loadData("tulm"))->maps.index("WISKET_TOWN"));
}

const std::string EDITIONS[] = {"oxa", "tulm", "corsel"};

TEST(BatteryTables, FitEveryPracticeCartridge) {
  LauncherFiles files;
  // Gathers map and object names over all editions, for the check of the toggles after the loop.
  std::set<std::string> objects;
  for (const std::string& edition : EDITIONS) {
    SCOPED_TRACE(edition);
    const auto set = *SaveConvert::loadData(edition);
    const Data data(practice::dataset(edition));
    for (const auto& [id, map] : data.maps().entries()) {
      for (const Table& object : ListOf<Table>(Table(map).get("objects"_n)))
        objects.insert(id.text() + " " + object.get("name"_n).text());
      // Stands the player on each map in turn, so the saved bytes of every map go through the
      // parser of object data once.
      const Table save = Table::make({{"player"_n, Spot{id.text()}.record()}});
      EXPECT_EQ(GenSave::encode(Save(save), *set).message(), "");
    }
    std::vector<std::string> hidden, names;
    for (const auto& [map, items] : data.field().table("hiddenItems"_n).entries())
      for (const Table& item : ListOf<Table>(items))
        hidden.push_back(formatText("%s_%d_%d", map, item.get("x"_n), item.get("y"_n)));
    // Compared without regard to order, so this shows that the keys agree, not which bit each one
    // has.
    EXPECT_THAT(set->hiddenKeys, testing::UnorderedElementsAreArray(hidden));

    // Checks that number and species agree in both directions; the equal counts below make sure
    // that none is missing from either table.
    for (const auto& [number, species] : set->dex.rows()) EXPECT_EQ(set->speciesDef(species).dex(), number);
    for (const auto& [index, species] : set->species.rows()) names.push_back(data.speciesName(species));
    EXPECT_EQ(set->dex.rows().size(), names.size());
    for (const std::string& name : names) {
      std::string field(NAME_LENGTH, '\0');
      // Written with padding this time. Each name must come back unchanged, so it fits the field
      // and uses only characters of the charmap.
      encodeName(ImageView(field), name, true, *set);
      EXPECT_EQ(decodeName(ImageView(field), *set), name);
    }
    // Index 0 is a valid event and differs from an empty result, which the next two lines test
    // for.
    EXPECT_EQ(set->events.index("EVENT_ESCORTED_TO_LAB"), 0);
    EXPECT_EQ(set->events.index("EVENT_TOWER_DUO_BEATEN").has_value(), edition == "corsel");
    EXPECT_FALSE(set->events.index("EVENT_GOT_OLD_ROD"));
  }
  // An object may come from any of the editions, because the set above holds all their names
  // together.
  for (const ToggleRow& row : (*SaveConvert::loadData("oxa"))->toggles)
    EXPECT_TRUE(objects.contains(row.map + " " + row.object)) << row.object;
}

TEST(RandomImages, AreImportedAndExportedAndThenStayAsTheyAre) {
  LauncherFiles files;
  // The fixed seed gives the same images in each run, so a failing round can be repeated.
  std::mt19937 dice(9);
  int exported = 0;
  for (int round = 0; round < 2000; round++) {
    const std::string& edition = EDITIONS[round % 3];
    const auto save = SaveConvert::importSav(randomImage(dice, round % 100 == 0), edition);
    ASSERT_TRUE(save) << save.message();
    const auto once = SaveConvert::exportSav(*save, edition);
    if (!once) {
      // The one refusal allowed: a party in which no species is known. Any other message is an
      // error.
      ASSERT_THAT(once.message(), StartsWith("the cartridge knows nobody"));
      continue;
    }
    // Only one success in twenty goes on, starting with the first, because the remaining steps
    // repeat import and export twice more.
    if (exported++ % 20 != 0) continue;
    const auto again = SaveConvert::importSav(once->image, edition);
    ASSERT_TRUE(again) << again.message();
    const auto twice = SaveConvert::exportSav(*again, edition);
    const auto thrice = SaveConvert::exportSav(*SaveConvert::importSav(twice->image, edition), edition);
    // The comparison starts with the second export, since the first may still differ from a random
    // image by what was mended. From then on nothing may change.
    ASSERT_THAT(differences(twice->image, thrice->image), IsEmpty()) << round;
  }
  // Guards against a run in which nearly all images are refused and the checks above hardly
  // happen.
  EXPECT_GT(exported, 1000);
}

}  // namespace
}  // namespace kirvane::battery
