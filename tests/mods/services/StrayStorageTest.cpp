/*
 * Checks the question that is put to the player when a mod's storage lies under a playthrough id
 * that no saved game holds. The fixture lays out a saved game without an id, options that name the
 * id "early" for it, and files under that id. Each test then calls claimStrayStorage through
 * isAsked, and looks at whether it asked and which files were copied.
 */
#include "mods/services/StrayStorage.h"

#include "base/text/SaveSerializer.h"
#include "save/Playthrough.h"
#include "save/ProgressFile.h"
#include "support/FaultyDisk.h"
#include "support/Lua.h"
#include "support/WidgetTest.h"

namespace kirvane {
namespace {

const std::string EARLY = "mod_storage/oxa/early/demo", SLOT = "saves/oxa/slot1.lua";

// An early build has kept the id of a saved game in the options alone, and a mod's table under it.
class StrayStorage : public WidgetTest {
 protected:
  // The order matters: the game is saved and adopted as a slot first, then its meta is emptied and
  // the options are written over, so that the id early remains in the options alone. The save gets
  // its own id last, which gives the folder that the files should come to.
  StrayStorage() {
    SaveState::shared() = {&disk};
    disk.replacesWhole = true;
    must(ProgressFile().save(Save(literal("{version = 'oxa', player = {}}"))));
    must(Slots().adoptFiles());
    Table save = ProgressFile().peek();
    save.set("meta"_n, {});
    disk.put(SLOT, SaveSerializer::encode(save));
    disk.put("options.lua",
             R"(return {saveSlots = {oxa = {list = {[1] = "slot1"}}}, playthroughIds = {oxa = {slot1 = "early"}}})");
    for (const char* file : {"diary.lua", "diary.lua.bak", "taken.bin"}) disk.put(EARLY + "/" + file, "early");
    own = "mod_storage/oxa/" + Playthrough(ProgressFile().load()->save).ensureId() + "/demo";
    disk.put(own + "/taken.lua", "own");
  }
  ~StrayStorage() override { SaveState::shared() = {}; }

  // Whether the player was asked before it went on. A says YES, B says NO.
  bool isAsked(const char* button = "A") {
    // Without a question the callback runs inside the call, so goesOn is already true before a
    // button is pressed. The limit on the presses makes a dialogue that never ends fail instead of
    // hang.
    bool goesOn = false;
    claimStrayStorage(game, [&] { goesOn = true; });
    const bool asked = !goesOn;
    for (int presses = 0; !goesOn && presses < 2000; presses++) press(button);
    EXPECT_TRUE(goesOn);
    return asked;
  }

  FaultyDisk disk;
  std::string own;
};

TEST_F(StrayStorage, ComesToTheSavedGameWithAYesAndReplacesNothing) {
  // A yes on a full disk doesn't settle the matter: the question comes again until a copy has
  // succeeded.
  disk.failAt(0, FaultyDisk::Fault::fullDisk);
  EXPECT_TRUE(isAsked());
  disk.mend();
  EXPECT_TRUE(isAsked()) << "nothing could be copied";
  EXPECT_FALSE(isAsked());
  // The early taken.bin stays behind, because the key taken already has a table here, even though
  // the file names differ.
  EXPECT_THAT(disk.list(own), testing::ElementsAre("diary.lua", "diary.lua.bak", "taken.lua"));
  EXPECT_EQ(disk.text(own + "/diary.lua"), "early");
  EXPECT_EQ(disk.text(own + "/taken.lua"), "own");
  EXPECT_EQ(disk.text(EARLY + "/diary.lua"), "early");
}

TEST_F(StrayStorage, StaysWhereItIsWithANo) {
  EXPECT_TRUE(isAsked("B"));
  EXPECT_FALSE(isAsked());
  EXPECT_THAT(disk.list(own), testing::ElementsAre("taken.lua"));
  EXPECT_EQ(disk.text(EARLY + "/diary.lua"), "early");
}

TEST_F(StrayStorage, IsNobodysQuestionWhenItsOwnerIsKnown) {
  const std::string early = R"(return {player = {}, meta = {playthroughId = "early"}})";
  const std::string another = R"(return {player = {}, meta = {playthroughId = "another"}})";
  // The owner is known if the save holds the early id, if it holds another id of its own, or if
  // merely a backup of another slot holds the early one.
  for (const auto& [file, text] : {std::pair{SLOT, early}, {SLOT, another}, {"saves/oxa/slot2.lua.bak", early}}) {
    const std::string before = disk.text(file);
    disk.put(file, text);
    EXPECT_FALSE(isAsked()) << file << text;
    // The disk answers "no file" for a file that isn't there, so such a file is removed again and
    // the others get their old text back.
    before == "no file" ? must(disk.remove(file)) : disk.put(file, before);
  }
  for (const std::string& name : disk.list(EARLY)) must(disk.remove(EARLY + "/" + name));
  EXPECT_FALSE(isAsked()) << "there is nothing";
}

}  // namespace
}  // namespace kirvane
