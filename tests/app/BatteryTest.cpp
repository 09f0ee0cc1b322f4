// Battery files in the real game.
#include <filesystem>

#include "app/Home.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "inventory/Bag.h"
#include "save/ProgressFile.h"
#include "save/battery/NamedFlags.h"
#include "save/battery/SaveFileIO.h"
#include "support/BatteryImages.h"
#include "support/TestWorld.h"

namespace kirvane::battery {
namespace {

// Exported once from the play-through, at the end of the leg "park". Neither file is ever made anew.
constexpr const char *FROZEN = "tests/app/battery/middle-of-the-road.sav",
                     *FROZEN_AS_READ = "tests/app/battery/middle-of-the-road.lua";

// A player with a home of their own, whose saves go into battery images and back. The order of the
// members matters: `home` is built with `edition`, and `state` takes the address of `home.saves`,
// so each has to stand below the one it needs.
struct Owner {
  explicit Owner(std::string id) : edition(std::move(id)), home(Home::Imported::practice, edition) {}

  // play() changes the saves from another process, so what `state` holds here may be out of date.
  // It is dropped first, so that the next import, export or peek does not go on with it.
  SaveState& restarted() {
    state.reset();
    return state;
  }
  // A refused import throws, so the test ends there with its message instead of playing on without
  // the save.
  void import(const SaveFileIO::Source& source) {
    const LauncherFiles files;
    const auto imported = SaveFileIO(restarted()).importToSlot(source, edition);
    if (!imported) throw Error(imported.message());
  }
  SaveFileIO::Bytes exported() {
    const LauncherFiles files;
    const auto made = SaveFileIO(restarted()).exportActiveSlot(edition);
    if (!made) throw Error(made.message());
    return {*home.saves.read(made->relativePath)};
  }
  Save save() { return ProgressFile(restarted()).peek(edition); }
  // The paths are made absolute, so they hold in whatever folder the game is started.
  ProcessEnd play(const std::string& driver, Home::Variables variables = {}) {
    const std::string drivers = std::filesystem::absolute("tests/app/drivers");
    variables.insert({{"OSTREVAN_DRIVER", drivers + "/battery/" + driver}, {"LUA_PATH", drivers + "/?.lua"}});
    return home.run(variables, {"--game=" + edition, "--silent", "--speed", "200"});
  }

  std::string edition;
  Home home;
  SaveState state{&home.saves};
};

// One line holds what tells this monster from another, so that two of them can be compared as
// text. A move with 10 points left and 2 ups reads "10+2" behind its id, and a missing trainer id
// reads as 0.
std::string toldOf(const Monster& monster) {
  std::string line;
  for (const Name& key : {"species"_n, "level"_n, "exp"_n, "hp"_n, "status"_n, "nickname"_n, "ot"_n, "dvs"_n})
    line += spelled(monster.get(key)) + " ";
  for (const Name& key : StatBlock::KEYS) line += formatText("%d ", monster.statExp().get(key).integer());
  for (const MoveSlot& move : monster.moves()) line += formatText("%s %d+%d ", move.id(), move.pp(), move.ppUps());
  return line + std::to_string(monster.otId().value_or(0));
}

// All that a player would miss, a line for each thing. Who is there, and who is beaten, is the overworld's answer.
std::vector<std::string> census(Save save, const std::string& edition) {
  const TempGameFiles files;
  const Table data = practice::dataset(edition);
  std::vector<std::string> lines{spelled(save.player().spot().record()), spelled(Bag(save, data).order()),
                                 formatText("%s ¥%d %d coins", save.player().name(), save.money(), save.coins())};
  for (const Monster& member : save.party()) lines.push_back(toldOf(member) + spelled(member.stats()));
  for (int box = 1; box <= Boxes::COUNT; box++)
    for (const Monster& monster : save.boxes().box(box)) lines.push_back(std::to_string(box) + toldOf(monster));
  // This flag is taken out before the flags are listed, so a difference in it alone does not count
  // as a loss.
  save.table("flags"_n).set(Value(VOUCHER_IN_TABLE), {});
  for (const Name& kind : {"flags"_n, "inventory"_n, "pcItems"_n, "hiddenTaken"_n, "visited"_n, "voskdex"_n})
    for (const auto& [key, value] : save.table(kind).entries()) lines.push_back(key.text() + " " + spelled(value));

  // An image keeps neither, and both put the follower away.
  save.player().set("surfing"_n, {});
  save.set("onBike"_n, {});
  // The world is built after the two settings above are cleared, since it starts from this save.
  TestWorld game(data, save);
  for (const auto& [id, map] : sortedEntries(Data(data).maps())) {
    if (Table(map).table("objects"_n).empty()) continue;
    game.enter(id.text(), {0, 0});
    for (const Entity& npc : recordsOf<Entity>(game.world.npcs())) {
      // Someone without a trainer class is not asked about a defeat and can only be "there". The
      // line does not name the map, so two people of one name give two equal lines.
      const bool beaten = !npc.def().get("trainerClass"_n).absent() && game.world.trainerDefeated(npc);
      lines.push_back(npc.def().get("name"_n).text() + (beaten ? " is beaten" : " is there"));
    }
  }
  // lacking() needs both of its lists in this order, as set_difference works on sorted ranges.
  std::ranges::sort(lines);
  return lines;
}

// Repeated lines are counted, not merged: of {a, a, b} against {a}, it gives {a, b}. So one of two
// equal monsters cannot vanish unseen.
std::vector<std::string> lacking(const std::vector<std::string>& all, const std::vector<std::string>& from) {
  std::vector<std::string> lines;
  std::ranges::set_difference(all, from, std::back_inserter(lines));
  return lines;
}

// Each sitting continues from what a battery file has kept of the one before.
void playThrough(Owner& owner, std::initializer_list<const char*> sittings) {
  for (const char* sitting : sittings) {
    SCOPED_TRACE(sitting);
    // The assertion on the exit status leaves this function at once, so no image is made from a
    // sitting that broke off.
    const ProcessEnd end = owner.play("road.lua", {{"SITTING", sitting}});
    ASSERT_EQ(end.status, 0) << end.output;
    EXPECT_THAT(end.output, testing::Not(testing::ContainsRegex("\\[(warn|error)")));
    const auto before = census(owner.save(), owner.edition);
    // The export is read back into the slot, so the census after it, and the next sitting, see
    // what went through the image.
    owner.import(owner.exported());
    const auto after = census(owner.save(), owner.edition);
    EXPECT_THAT(lacking(before, after), testing::IsEmpty());
    // The difference works one way at a time. The line above finds what the image lost, and this
    // one what appeared that was not there before.
    EXPECT_THAT(lacking(after, before), testing::IsEmpty());
  }
}

// These take minutes, and are run by .ci/run alone.
class BatteryRoad : public testing::TestWithParam<std::string> {};

TEST_P(BatteryRoad, IsPlayedToItsEnd) {
  // "frozen" is no edition. It plays oxa from the stored image, which stands at the end of "park",
  // and so skips the four sittings that the others play first.
  Owner owner(GetParam() == "frozen" ? "oxa" : GetParam());
  if (GetParam() == "frozen")
    owner.import(SaveFileIO::Picked{FROZEN});
  else
    ASSERT_NO_FATAL_FAILURE(playThrough(owner, {"home", "cape", "tower", "park"}));
  playThrough(owner, {"company", "cycling", "islands", "fossil", "sea", "ashore", "league", "secondRun", "nextRoom"});
}

// The parameter itself names the test, so one road can be picked by its edition or by "frozen".
INSTANTIATE_TEST_SUITE_P(Long, BatteryRoad, testing::Values("oxa", "tulm", "corsel", "frozen"),
                         [](const auto& test) { return test.param; });

TEST(Battery, AnOldExportReadsAsItDid) {
  Owner owner("oxa");
  owner.import(SaveFileIO::Picked{FROZEN});
  const Table expected = *SaveSerializer::decode(*readMachineFile(FROZEN_AS_READ));
  const Save save = owner.save();
  // The loop goes over the expected keys, so a key that the reader has gained since does not fail
  // the test. The toggles are passed over here and compared one by one below.
  for (const auto& [key, value] : expected.entries()) {
    if (key.text() == "objectToggles") continue;
    EXPECT_EQ(spelled(save.get(key)), spelled(value)) << key.text();
  }
  // The list may have grown since.
  for (const auto& [map, toggles] : expected.table("objectToggles"_n).entries())
    for (const auto& [name, shown] : Table(toggles).entries())
      EXPECT_TRUE(save.objectToggles().table(map).get(name).is(shown)) << name.text();
}

TEST(Battery, ATrainerWithoutAFlagOfHisOwnIsKnownByHisRewards) {
  const TempGameFiles files;
  TestWorld game(practice::dataset());
  game.enter("OSTMERE_DOJO", {0, 0});
  // The same person is asked before and after a single flag is set, so the changed answer can come
  // from that flag alone.
  const Entity master = game.world.npcByIndex(1);
  EXPECT_FALSE(game.world.trainerDefeated(master));
  Flags::set(game.save(), "EVENT_DOJO_MASTER_BEATEN");
  EXPECT_TRUE(game.world.trainerDefeated(master));
}

TEST(Battery, AfterABlackoutIndoorsTheDoorLeadsOutside) {
  Owner owner("oxa");
  const LauncherFiles files;
  // The image is made from a save written by hand: the player stands in a house, and the last
  // place outdoors is the town to which the door should lead.
  const auto image = SaveConvert::exportSav(
      Save(literal("{player = {map = 'TULMS_HOUSE', x = 5, y = 4}, lastOutdoor = {id = 'WISKET_TOWN'}}")), "oxa");
  ASSERT_TRUE(SaveFileIO(owner.state).importToSlot(SaveFileIO::Bytes{image->image}, "oxa"));
  const ProcessEnd end = owner.play("blackout.lua");
  EXPECT_EQ(end.status, 0) << end.output;
}

TEST(Battery, NoiseWithARightChecksumCanBePlayed) {
  // The seed is fixed, so a failure can be repeated. The dice are shared by the three editions, so
  // each gets other noise than the one before.
  std::mt19937 dice(4);
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    Owner owner(edition);
    HandImage image{randomImage(dice, true)};
    // Slots 0, 2 and 4 get a value from 3 to 32 at offsets 0x2F34, 0x2F8C and 0x2FE4. This comes
    // before sealed(), so the bytes are part of the image that it gives.
    for (int slot = 0; slot < 6; slot += 2) image.put(0x2F2C + 8 + 44 * slot, {int(3 + dice() % 30)});
    owner.import(SaveFileIO::Bytes{image.sealed()});
    const ProcessEnd end = owner.play("noise.lua");
    EXPECT_EQ(end.status, 0) << end.output;
    // Warnings are allowed here, unlike in playThrough(), since noise may well give the game cause
    // for them.
    EXPECT_THAT(end.output, testing::Not(testing::HasSubstr("[error]")));
  }
}

}  // namespace
}  // namespace kirvane::battery
