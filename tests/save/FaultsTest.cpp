#include "SaveFixture.h"
#include "core/GameVersion.h"
#include "save/gen2/SaveFile.h"

namespace kirvane {
namespace {

using Fault = FaultyDisk::Fault;
using testing::AnyOf;

// Something that keeps a number, and how to read it after a restart.
struct Recipe {
  const char* name;
  const char* file;
  std::function<bool(Installation&, int)> write;
  std::function<int(Installation&)> read = &Installation::moneyAfterRestart;
};

bool saveProgress(Installation& game, int money) {
  Save save = game.saveWith(money);
  save.set("options"_n, Options::defaults());
  return static_cast<bool>(game.progress.save(save));
}

bool saveGen2(Installation& game, int money) {
  GameVersion::set("orvo");
  const gen2::Save save(Table::make({{"player"_n, Table::make({{"money"_n, money}})}}));
  const bool written = static_cast<bool>(gen2::SaveFile(game.state).save(save));
  GameVersion::set("oxa");
  return written;
}

int gen2MoneyAfterRestart(Installation& game) {
  game.state.reset();
  const auto loaded = gen2::SaveFile(game.state).load("orvo");
  return loaded ? loaded->save.player().money() : 0;
}

const Recipe RECIPES[] = {
    {"second generation", "saves/orvo/slot1.lua", saveGen2, gen2MoneyAfterRestart},
    {"progress", "saves/oxa/slot1.lua", saveProgress},
    {"slot", "saves/oxa/slot1.lua",
     [](Installation& game, int money) { return static_cast<bool>(game.slots.write("slot1", game.saveWith(money))); }},
    {"options", "options.lua",
     [](Installation& game, int zoom) {
       return static_cast<bool>(game.options.save(Table::make({{"zoom"_n, zoom}})));
     },
     [](Installation& game) { return game.options.load().get("zoom"_n).integer(); }},
};

// Tries a fault at each step in turn, until one lies behind the last.
void atEveryStep(const std::function<bool(int step, Fault)>& attempt) {
  for (const Fault fault : {Fault::powerCut, Fault::fullDisk, Fault::oneFailure, Fault::silentLoss}) {
    int step = 0;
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
        EXPECT_TRUE(game.slots.select("slot1") && recipe.write(game, 1) && recipe.write(game, 1));
        for (const std::string& ending : damaged) game.disk.put(recipe.file + ending, "return {");
        game.disk.failAt(step, fault);
        const bool written = recipe.write(game, 2), struck = game.disk.mend();
        const int old = damaged.size() == 2 ? 0 : 1;
        EXPECT_THAT(recipe.read(game), AnyOf(2, written ? 2 : old)) << recipe.name << ", damaged " << damaged.size();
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
        if (recipe.file != std::string("options.lua")) {
          EXPECT_TRUE(game.slots.select("slot1"));
        }
        game.disk.failAt(firstStep, first);
        recipe.write(game, 1);
        struck = game.disk.mend();
        Installation probe;
        probe.disk = game.disk;
        const int before = recipe.read(probe);
        game.disk.failAt(secondStep, Fault::fullDisk);
        const bool written = recipe.write(game, 2);
        game.disk.mend();
        EXPECT_THAT(recipe.read(game), AnyOf(2, written ? 2 : before)) << recipe.name << ", then at " << secondStep;
      }
      return struck;
    });
}

TEST_F(Faults, WhileTheFlatFileBecomesASlotLoseNothing) {
  atEveryStep([](int step, Fault fault) {
    Installation game;
    game.disk.put("save.lua", "return {player = {}, money = 2}");
    game.disk.put("save.lua.bak", "return {player = {}, money = 1}");
    game.disk.put("saves/oxa/slot1.lua", "return {player = {}, money = 7}");
    game.disk.failAt(step, fault);
    EXPECT_EQ(game.moneyAfterRestart(), 2);
    const bool struck = game.disk.mend();
    game.state.reset();
    const auto rows = game.slotIds();
    const auto holds = [&](const char* text) {
      return std::ranges::any_of(rows, [&](const std::string& id) { return game.slots.source(id) == text; });
    };
    EXPECT_TRUE(holds("return {player = {}, money = 2}") && holds("return {player = {}, money = 7}"));
    return struck;
  });
}

}  // namespace
}  // namespace kirvane
