// One playthrough on the imported cartridge and real files, by the rules alone.
#include <gmock/gmock.h>

#include "core/GameVersion.h"
#include "core/gen2/Data.h"
#include "host/Environment.h"
#include "kirvane/gen2/Boxes.h"
#include "kirvane/gen2/Breeding.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Mail.h"
#include "kirvane/gen2/NpcTrade.h"
#include "save/gen2/NewGame.h"
#include "save/gen2/SaveFile.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/TempFolder.h"

namespace kirvane::gen2 {
namespace {

// Holds one game and the moves a player makes in it. The helpers change the save in place, and
// their loops have a limit, so a rule that never comes true ends in a failed check and not in a
// hang.
class Life {
 public:
  // Members are initialized in the order of their declaration, so data must stay above save: the
  // dataset is then in place before newGame runs, which is not told the edition.
  explicit Life(const std::string& edition) : data(practice::dataset(edition)), save(newGame({.playerName = "WREN"})) {}

  Monster obtain(const std::string& species, int dvs) {
    // The 16 bits are passed as two bytes: 0x1234 gives 0x12 first, and 0x34 is the low byte of
    // the second argument.
    const Monster monster = Mon::make(data, species, 5, {.dvs = Mon::dvsOfBytes(dvs >> 8, dvs)});
    Mon::stampOT(save, monster);
    save.party().append(monster);
    return monster;
  }

  // It forgets its oldest move when asked.
  void teach(Monster monster, const std::vector<std::string>& moves) {
    for (const std::string& move : moves)
      if (const auto learning = Mon::learnMove(monster, move, data); !learning.entry.absent())
        monster.moves().push(learning.entry);
  }

  // With the first of the party, until it is of this species.
  void fightUntil(const std::string& species) {
    const Species foe = Species::of(data, "GUSTREL");
    for (int battles = 0; battles < 200 && save.party().at(1).species() != species; battles++) {
      // Read anew for each battle, because an evolution puts another monster into the slot.
      const Monster fighter = save.party().at(1);
      Mon::gainStatExp(fighter, foe, 1, false, false);
      teach(fighter, Mon::gainExperience(fighter, Mon::experienceGain(foe, 20, 1, true, {}), data).learned);
      for (const auto& planned : Evolution::plan(data, save.party(), std::set{1}, {"DAY"})) {
        const Monster evolved = Evolution::apply(data, planned.mon, planned.entry);
        // apply returns the evolved monster; until it is set here, the party still holds the old
        // one.
        save.party().set(planned.index, evolved);
        save.markVoskdex(planned.into);
        teach(evolved, Evolution::learnedOnEvolve(data, planned.into, evolved.level(), evolved));
      }
    }
  }

  bool walkUntil(const std::function<bool()>& done) {
    for (int steps = 0; steps < 100000 && !done(); steps++) {
      Breeding::step(data, save);
      Happiness::step(save);
    }
    // Asked once more, so that success on the very last step counts and running out of steps gives
    // false.
    return done();
  }

  void handLetter(int slot) {
    Monster holder = save.party().at(slot);
    holder.item("FERN_MAIL");
    // The message is the holder's species, so party() shows at once whether a letter still belongs
    // to the monster that carries it.
    Mail::compose(save, slot, holder.species(), holder, "FERN_MAIL");
  }

  // Each member, with what its letter says.
  std::string party() const {
    std::string told;
    for (int slot = 1; slot <= save.party().length(); slot++)
      told += save.party().at(slot).species() + ":" + Mail::get(save, slot).message() + " ";
    return told;
  }

  Table data;
  Save save;
};

void live(Life& life) {
  const Save& save = life.save;
  life.obtain("FERNYX", 0x1234);
  life.fightUntil("BRACKYX");
  ASSERT_EQ(life.party(), "BRACKYX: ");
  EXPECT_EQ(save.party().at(1).level(), 33);
  EXPECT_TRUE(save.party().at(1).moves().has("ROAR"));

  life.teach(life.obtain("BUBBIT", 0xF000), {"SWAY"});
  life.obtain("PECKIT", 0);
  life.obtain("NIBBIN", 0);
  life.obtain("MOTHLIT", 0);
  life.handLetter(4);
  life.handLetter(5);
  // Both deposits take slot 1, since the party closes up after the first: BRACKYX goes to the
  // lady, then BUBBIT to the man. The letters of slots 4 and 5 must move to 2 and 3 with their
  // holders.
  ASSERT_TRUE(Breeding::deposit(life.data, save, "lady", 1) && Breeding::deposit(life.data, save, "man", 1));
  ASSERT_TRUE(life.walkUntil([&] { return Breeding::dayCare(save).hasEgg(); }));
  ASSERT_TRUE(Breeding::collectEgg(life.data, save) && Breeding::withdraw(life.data, save, "lady"));
  ASSERT_TRUE(life.walkUntil([&] { return !Breeding::readyToHatch(save).empty(); }));
  const Monster hatchling = Breeding::hatch(life.data, save, 4, "SPRIG", {"NITE", 6})->mon;
  // SWAY was taught to BUBBIT alone, so the hatchling can only have it by inheritance.
  EXPECT_TRUE(hatchling.moves().has("SWAY"));
  EXPECT_EQ(hatchling.caught().level, save.version() == "belmire" ? 1 : 5);
  life.handLetter(4);
  EXPECT_EQ(life.party(), "PECKIT: NIBBIN:NIBBIN MOTHLIT:MOTHLIT FERNYX:FERNYX BRACKYX: ");

  ASSERT_TRUE(Boxes::deposit(save, 1, 3));
  const NpcTradeRow trade = NpcTrade::row(Data(life.data).eventTables(), 0);
  ASSERT_EQ(NpcTrade::check(trade, save.party().at(1)), std::nullopt);
  EXPECT_EQ(NpcTrade::perform(life.data, save, trade, 1)->received.item(), "BERRY");
  NpcTrade::markDone(save, trade.id());
  // PECKIT went to the box and NIBBIN, then first, was traded along with its letter. The received
  // BUBBIT joins at the end without one.
  EXPECT_EQ(life.party(), "MOTHLIT:MOTHLIT FERNYX:FERNYX BRACKYX: BUBBIT: ");
}

// Loads the save in the second process and ends it with 0 only if the load was clean and the
// record spells the same as the text stored beside it.
[[noreturn]] void continueAndCompare(const std::string& edition, const std::string& folder) {
  DiskFiles files(folder);
  SaveState state{&files};
  const Table data = practice::dataset(edition);
  const auto loaded = SaveFile(state).load();
  if (loaded) Mon::syncSaveIdentity(loaded->save, data);
  // loaded is tested first, because the checks after it look inside the result.
  const bool same = loaded && loaded->report.emptyReport() && !loaded->recovered && NpcTrade::done(loaded->save, 0) &&
                    spelled(loaded->save) == *files.read("as-it-was.txt");
  std::cerr << (loaded ? spelled(loaded->save) : loaded.message());
  std::exit(!same);
}

class Gen2Life : public testing::TestWithParam<std::string> {
  void TearDown() override { GameVersion::set("oxa"); }
};

// The other process runs this test from its start: it knows the folder from the environment, and only reads.
TEST_P(Gen2Life, IsTheSameRecordInAnotherProcess) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  std::optional<TempFolder> folder;
  // Declared after the folder and so destroyed before it: the variable never outlives the folder
  // it names.
  std::optional<TempVariable> handedOver;
  // The second process inherits the variable and skips this block, so it neither plays nor
  // overwrites the files it must compare.
  if (!environment("KIRVANE_TEST_SAVES")) {
    SaveState state{&folder.emplace()};
    handedOver.emplace("KIRVANE_TEST_SAVES", folder->folder());
    Life life(GetParam());
    // An ASSERT inside live only returns from live, so its failure has to be passed on here.
    ASSERT_NO_FATAL_FAILURE(live(life));
    ASSERT_TRUE(SaveFile(state).save(life.save));
    // Spelled after the save, so that whatever saving changes in the live record is part of the
    // comparison.
    folder->put("as-it-was.txt", spelled(life.save));
  }
  EXPECT_EXIT(continueAndCompare(GetParam(), *environment("KIRVANE_TEST_SAVES")), testing::ExitedWithCode(0), "");
}

INSTANTIATE_TEST_SUITE_P(Editions, Gen2Life, testing::Values("orvo", "belmire"),
                         [](const auto& row) { return row.param; });

}  // namespace
}  // namespace kirvane::gen2
