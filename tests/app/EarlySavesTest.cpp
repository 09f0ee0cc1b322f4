/*
 * Checks that a game is continued together with its mods' storage when its save has no id of its
 * own and the options hold one instead. The test writes a save by playing, edits the save and the
 * options on disk into that shape, and then loads it within the same shell.
 */
#include "app/Booted.h"
#include "base/text/SaveSerializer.h"
#include "save/OptionsFile.h"
#include "save/Slots.h"

namespace kirvane {
namespace {

class EarlySaves : public Booted, public testing::WithParamInterface<const char*> {};

// As a build has left it that kept the id of a game in the options, under which a mod has stored something.
TEST_P(EarlySaves, AreContinuedWithWhatModsHaveStored) {
  const std::string edition = GetParam(), storage = "mod_storage/" + edition + "/";
  boot({}, edition);
  lua("game:startNewGame({intro = false})");
  frames(2);
  lua("assert(game:writeSave())");
  const std::string file = Slots(SaveScope::edition(edition)).fileInUse()->name();
  const Table save = *SaveSerializer::decode(*files.saves.read(file));
  // Setting an empty value removes the id, so the one put into the options below is the only trace
  // of it.
  save.table("meta"_n).set("playthroughId"_n, {});
  files.saves.put(file, SaveSerializer::encode(save));
  Options options = OptionsFile().load();
  options.ensure("playthroughIds"_n).ensure(Value(edition)).set("legacy"_n, "early");
  ASSERT_TRUE(OptionsFile().save(options));
  files.saves.put(storage + "early/demo/diary.lua", "return {}");

  key("f2");
  ASSERT_TRUE(lua("return game.stack:top().isTextBox").isTrue());
  const auto id = [&] { return lua("return game.save.meta.playthroughId").text(); };
  const std::string before = id();
  // The id changes once the edited save has been taken up. The limit ends the loop if that does
  // not happen.
  for (int presses = 0; presses < 500 && id() == before; presses++)
    for (const char* change : {"Press", "Release"}) {
      lua(std::string("game.input:source") + change + "('a', 'test')");
      frames(1);
    }
  // The diary was put under "early", and must now be found under whatever id the continued game
  // has.
  EXPECT_THAT(files.saves.list(storage + id() + "/demo"), testing::ElementsAre("diary.lua"));
}

INSTANTIATE_TEST_SUITE_P(Generations, EarlySaves, testing::Values("oxa", "orvo"));

}  // namespace
}  // namespace kirvane
