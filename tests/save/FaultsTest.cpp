/*
 * Breaks the disk at one step after another while something is saved, loaded, imported or moved,
 * and checks that a restart still finds the old or the new content. A Recipe says how to write a
 * number and read it back, so the same test runs for saves of both generations, slots and options.
 * An attempt sets up an Installation, arms a fault with failAt, acts, and calls mend, which ends
 * the fault and tells whether it struck; atEveryStep uses that answer to know when to stop.
 */
#include "SaveFixture.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "save/Playthrough.h"
#include "save/gen2/SaveFile.h"

namespace kirvane {
namespace {

using Fault = FaultyDisk::Fault;
using testing::AnyOf;

// What a restart reads.
struct Found {
  // 0 stands for nothing found, so the tests write 1, 2 and 3.
  int number = 0;
  Save game = {};      // absent when there is none to continue
  bool isTold = true;  // the player learns of it when this isn't what he saved last
};

template <class Loaded>
Found foundIn(const Loaded& loaded, int money) {
  return {money, Save(loaded.save), loaded.recovered.has_value()};
}

Found progressAfterRestart(Installation& game) {
  // Drops what the state remembers from the save before, so that the load has to go to the disk,
  // as after a restart.
  game.state.reset();
  const auto loaded = game.progress.load();
  return loaded ? foundIn(*loaded, loaded->save.money()) : Found{};
}

// Something that keeps a number.
struct Recipe {
  const char* name;
  const char* file;
  std::function<bool(Installation&, int)> write;
  std::function<Found(Installation&)> read = progressAfterRestart;
};

bool saveProgress(Installation& game, int money) {
  Save save = game.saveWith(money);
  save.set("options"_n, Options::defaults());
  return static_cast<bool>(game.progress.save(save));
}

bool saveGen2(Installation& game, int money) {
  // The edition is global. It is set back before returning, as the other recipes expect their
  // files under oxa.
  GameVersion::set("orvo");
  const gen2::Save save(Table::make({{"player"_n, Table::make({{"money"_n, money}})}}));
  const bool written = static_cast<bool>(gen2::SaveFile(game.state).save(save));
  GameVersion::set("oxa");
  return written;
}

Found gen2AfterRestart(Installation& game) {
  game.state.reset();
  const auto loaded = gen2::SaveFile(game.state).load("orvo");
  return loaded ? foundIn(*loaded, loaded->save.player().money()) : Found{};
}

const Recipe RECIPES[] = {
    {"second generation", "saves/orvo/slot1.lua", saveGen2, gen2AfterRestart},
    {"progress", "saves/oxa/slot1.lua", saveProgress},
    {"slot", "saves/oxa/slot1.lua",
     [](Installation& game, int money) { return static_cast<bool>(game.slots.write("slot1", game.saveWith(money))); }},
    {"options", "options.lua",
     [](Installation& game, int zoom) {
       return static_cast<bool>(game.options.save(Table::make({{"zoom"_n, zoom}})));
     },
     [](Installation& game) { return Found{game.options.load().get("zoom"_n).integer()}; }},
};

constexpr auto OF_CHANGES = {Fault::powerCut, Fault::fullDisk, Fault::oneFailure, Fault::silentLoss};
constexpr auto OF_READS = {Fault::oneRead, Fault::fewReads, Fault::allReads};

// Tries a fault at each step in turn, until one lies behind the last.
void atEveryStep(const std::function<bool(int step, Fault)>& attempt,
                 const std::initializer_list<Fault>& faults = OF_CHANGES) {
  for (const Fault fault : faults) {
    int step = 0;
    // An attempt returns false once its step lies beyond the last disk access. With strikes at 0,
    // 1 and 2 but not at 3, the loop ends with step at 4, the least that the check below accepts;
    // it catches an attempt that hardly touches the disk.
    for (bool struck = true; struck; step++) {
      SCOPED_TRACE(formatText("fault %d at step %d", static_cast<int>(fault), step));
      struck = attempt(step, fault);
    }
    EXPECT_GT(step, 3);
  }
}

// The log of thousands of failures tells nobody anything.
struct Faults : testing::Test {
  Faults() { testing::internal::CaptureStdout(); }
  ~Faults() override {
    const std::string log = testing::internal::GetCapturedStdout();
    if (HasFailure()) std::fputs(log.c_str(), stdout);
  }
};

TEST_F(Faults, LeaveTheOldOrTheNewContentWhateverWasDamaged) {
  using Endings = std::vector<std::string>;
  for (const Recipe& recipe : RECIPES)
    for (const Endings& damaged : {Endings{}, Endings{""}, Endings{".bak"}, Endings{"", ".bak"}})
      atEveryStep([&](int step, Fault fault) {
        Installation game;
        // Writing 1 twice puts it into the backup as well, so one damaged copy still leaves the
        // other to fall back on.
        EXPECT_TRUE(game.slots.select("slot1") && recipe.write(game, 1) && recipe.write(game, 1));
        for (const std::string& ending : damaged) game.disk.put(recipe.file + ending, "return {");
        game.disk.failAt(step, fault);
        const bool written = recipe.write(game, 2), struck = game.disk.mend();
        // With both copies damaged there is no old content, and a restart finds 0.
        const int old = damaged.size() == 2 ? 0 : 1;
        // A write that reports success must be found. One that reports failure may have left
        // either content, but nothing else.
        EXPECT_THAT(recipe.read(game).number, AnyOf(2, written ? 2 : old))
            << recipe.name << ", damaged " << damaged.size();
        EXPECT_TRUE(written || struck);
        return struck;
      });
}

TEST_F(Faults, InTwoWritesInARowNeverTakeTheOnlyCopy) {
  for (const Recipe& recipe : RECIPES)
    atEveryStep([&](int firstStep, Fault first) {
      bool struck = false;
      for (int secondStep = 0; secondStep < 7; secondStep++) {
        // Nothing was written before, so the staged copy may be all there is.
        Installation game;
        // Compares the text; two plain C strings would be compared by address.
        if (recipe.file != std::string("options.lua")) {
          EXPECT_TRUE(game.slots.select("slot1"));
        }
        game.disk.failAt(firstStep, first);
        recipe.write(game, 1);
        struck = game.disk.mend();
        Installation probe;
        // Looks at a copy of the disk, because a load may itself repair files, and the second
        // write must meet them just as the first one left them.
        probe.disk = game.disk;
        const int before = recipe.read(probe).number;
        game.disk.failAt(secondStep, Fault::fullDisk);
        const bool written = recipe.write(game, 2);
        game.disk.mend();
        // If the first write left a readable 1, a failed second write must not lose it. This
        // guards a staged copy that is the sole survivor.
        EXPECT_THAT(recipe.read(game).number, AnyOf(2, written ? 2 : before))
            << recipe.name << ", then at " << secondStep;
      }
      return struck;
    });
}

// On a network drive a file can't be found or read for a moment, at a start as well as at a save.
TEST_F(Faults, OfReadsCostNoSaveAndTheOlderOneIsTold) {
  for (const Recipe& recipe : RECIPES) {
    const auto attempt = [&](int step, Fault fault) {
      Installation game;
      EXPECT_TRUE(game.slots.select("slot1") && recipe.write(game, 1) && recipe.write(game, 2));
      game.disk.failAt(step, fault);
      const Found found = recipe.read(game);
      bool struck = game.disk.mend();
      // An older save may be offered if the player is told and there is either no game to continue
      // or one that endangers another. Options have no game and count as told, so for them this
      // check passes whatever was read.
      const bool asks = found.game.absent() || Playthrough(found.game, game.state).endangersOther();
      EXPECT_TRUE(found.number == 2 || (found.isTold && asks)) << recipe.name;
      // With the disk well again the newest save is back, so the load under the fault must not
      // have written the older one over it.
      EXPECT_EQ(recipe.read(game).number, 2) << recipe.name;

      game.disk.failAt(step, fault);
      const bool written = recipe.write(game, 3);
      // The same step is tried in the load and in the save; the search goes on while either still
      // reaches it.
      struck |= game.disk.mend();
      EXPECT_THAT(recipe.read(game).number, AnyOf(3, written ? 3 : 2)) << recipe.name;
      return struck;
    };
    atEveryStep(attempt, OF_READS);
  }
}

TEST_F(Faults, OfReadsWhileASaveIsImportedCostNoOtherAndItIsListedOrFails) {
  const auto attempt = [](int step, Fault fault) {
    Installation game;
    EXPECT_TRUE(game.slots.select("slot2") && saveProgress(game, 2) && game.slots.select("slot1"));
    EXPECT_TRUE(saveProgress(game, 1));
    game.state.reset();
    game.disk.failAt(step, fault);
    const auto slot = game.slots.create();
    const bool imported = slot && game.slots.fill(*slot, game.saveWith(3));
    const bool struck = game.disk.mend();
    game.state.reset();
    std::set<int> money;
    // Reads the slots from the disk by their money: 1 and 2 were there before and must remain, and
    // 3 may be absent if the import said that it failed.
    for (const std::string& id : game.slotIds())
      if (const auto text = game.slots.source(id)) money.insert(Save(*SaveSerializer::decode(*text)).money());
    EXPECT_TRUE(money.contains(1) && money.contains(2) && (money.contains(3) || !imported));
    return struck;
  };
  atEveryStep(attempt, OF_READS);
}

TEST_F(Faults, OfReadsWhileTheFlatFileBecomesASlotLeaveTheNewest) {
  const auto attempt = [](int step, Fault fault) {
    Installation game;
    game.disk.put("save.lua", "return {player = {}, money = 2}");
    game.disk.put("save.lua.bak", "return {player = {}, money = 1}");
    game.disk.failAt(step, fault);
    // What this restart shows is left open, since the fault may hide the newer file. It must not
    // make the older backup the lasting one.
    game.moneyAfterRestart();
    const bool struck = game.disk.mend();
    EXPECT_EQ(game.moneyAfterRestart(), 2);
    return struck;
  };
  atEveryStep(attempt, OF_READS);
}

TEST_F(Faults, WhileTheFlatFileBecomesASlotLoseNothing) {
  atEveryStep([](int step, Fault fault) {
    Installation game;
    game.disk.put("save.lua", "return {player = {}, money = 2}");
    game.disk.put("save.lua.bak", "return {player = {}, money = 1}");
    game.disk.put("saves/oxa/slot1.lua", "return {player = {}, money = 7}");
    game.disk.failAt(step, fault);
    // Here the fault hits writes, so even the restart under it must show the flat file's 2, not
    // the 7 of the slot that was there already.
    EXPECT_EQ(game.moneyAfterRestart(), 2);
    const bool struck = game.disk.mend();
    game.state.reset();
    const auto rows = game.slotIds();
    const auto holds = [&](const char* text) {
      return std::ranges::any_of(rows, [&](const std::string& id) { return game.slots.source(id) == text; });
    };
    // Compares whole texts, so both saves must be in the list byte for byte, the one that held
    // slot1 included.
    EXPECT_TRUE(holds("return {player = {}, money = 2}") && holds("return {player = {}, money = 7}"));
    return struck;
  });
}

}  // namespace
}  // namespace kirvane
