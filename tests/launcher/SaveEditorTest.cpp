/*
 * Drives the launcher's save editor by pressing its named controls, then decodes the stored slot
 * to see what was written. Tests that edit a slot store a save first, open the launcher, enter the
 * editor through the fixture and read the result back from the store rather than from the editor.
 * The save must therefore exist before the editor is entered, and a change counts only after a
 * save control was pressed. The last two tests cover an editor that cannot open and one started
 * from the command line.
 */
#include "base/text/SaveSerializer.h"
#include "kirvane/Save.h"
#include "launcher/AtTheLauncher.h"
#include "save/Playthrough.h"
#include "support/Lua.h"

namespace kirvane {
namespace {

class Editing : public AtTheLauncher {
 protected:
  // Reads what is stored, so changes not yet saved in the editor do not show. Slot1 must exist and
  // decode, since both results are dereferenced unchecked.
  static Table saved(const char* edition) {
    return *SaveSerializer::decode(*Slots(SaveScope::edition(edition)).source("slot1"));
  }
  // The frame lets the newly shown tab lay out its controls before one is pressed. A failed ASSERT
  // leaves only this helper; the calling test runs on.
  void edit(const std::string& edition) {
    app().tabs.show(edition);
    frame();
    press("slot-" + edition + "-slot1-edit");
    ASSERT_STREQ(shell->mode()->kind(), "editor") << told("slots-oxa");
  }
};

TEST_F(Editing, ChangesNameBadgesAndMarksAndLeavesAllElseAndNoData) {
  import("tulm");
  putSave("tulm", "ROWAN");
  open();
  edit("tulm");
  press("edit-name");
  // ROWAN fills five places and the name stops at seven, so "be" is taken and the rest is dropped.
  type("berry\u00e9!");
  key("return");
  for (const char* control : {"badge-TIDEBADGE", "caught-KINDLET", "edit-save", "edit-close"}) press(control);

  const auto row = app().slots.of("tulm").slots.at(0).summary;
  EXPECT_EQ(formatText("%s %d %d", *row->name, row->badges, row->dexCount), "ROWANbe 1 1");
  const Save save(saved("tulm"));
  EXPECT_TRUE(save.money() == 77 && save.seen().get("KINDLET"_n).isTrue());
  EXPECT_GT(save.stamp().get("savedAt"_n).number(), 1000) << "or sync would miss it";
  // Editing tulm must leave no generated game data behind, and oxa must still be playable
  // afterwards.
  EXPECT_FALSE(Files::game().info("data/generated/maps.lua"));
  app().play("oxa");
  EXPECT_EQ(GameVersion::active().id, "oxa");
}

TEST_F(Editing, ANewNameLeavesThePlayerHisOwnMonsters) {
  for (const char* edition : {"tulm", "orvo"}) {
    import(edition);
    const std::string slot = putSave(edition, "ROWAN");
    Table save = saved(edition);
    save.table("player"_n).set("id"_n, 7);
    // Id 7 is the player's own. The second monster bears the same name with id 8, so it belongs to
    // someone else and must keep ROWAN.
    save.set("party"_n, literal("{{ot = 'ROWAN', otName = 'ROWAN', otId = 7}, {ot = 'ROWAN', otId = 8}}"));
    save.set("daycare"_n, literal("{mon = {ot = 'ROWAN', otId = 7}}"));
    must(Slots(SaveScope::edition(edition)).write(slot, save));
  }
  open();
  for (const char* edition : {"tulm", "orvo"}) {
    edit(edition);
    press("edit-name");
    type("x");
    key("return");
    for (const char* control : {"edit-save", "edit-close"}) press(control);
    EXPECT_EQ(spelled(saved(edition).get("party"_n)),
              spelled(literal("{{ot = 'ROWANx', otName = 'ROWANx', otId = 7}, {ot = 'ROWAN', otId = 8}}")));
    EXPECT_EQ(saved(edition).table("daycare"_n).table("mon"_n).get("ot"_n).text(), "ROWANx");
  }
}

TEST_F(Editing, AsksBeforeACloseOrAQuitLosesChanges) {
  import("orvo");
  putSave("orvo", "IVY");
  open();
  edit("orvo");
  press("caught-EMBLAMB");
  // A refused quit raises the same question as a close. The frame lays it out, cancel returns to
  // the editor, and the close then asks again.
  EXPECT_FALSE(shell->mayQuit({}));
  frame();
  for (const char* control : {"ask-cancel", "edit-close", "ask-discard"}) press(control);
  EXPECT_TRUE(saved("orvo").table("voskdex"_n).absent());
  edit("orvo");
  for (const char* control : {"caught-EMBLAMB", "edit-close", "ask-save"}) press(control);
  EXPECT_EQ(spelled(saved("orvo").table("voskdex"_n).get("caught"_n)), spelled(literal("{EMBLAMB = true}")));
}

TEST_F(Editing, ChangesWhatAnotherWindowHasSavedMeanwhileButNoOtherGame) {
  import("tulm");
  Slots slots(SaveScope::edition("tulm"));
  const std::string slot = putSave("tulm", "ROWAN");
  Save played(saved("tulm"));
  // The playthrough is begun before the editor opens, so that the editor and the other writer hold
  // the same game.
  Playthrough(played).begin();
  must(slots.write(slot, played));
  open();
  edit("tulm");
  played.money(5000);
  must(slots.write(slot, played));
  // The badge has to land on the newer file: writing back the copy read at opening would lose the
  // 5000.
  for (const char* control : {"badge-TIDEBADGE", "edit-save"}) press(control);
  EXPECT_EQ(Save(saved("tulm")).money(), 5000);
  EXPECT_TRUE(Save(saved("tulm")).inventory().get("TIDEBADGE"_n).truthy());

  // A second begin makes the slot another playthrough while the editor is still open, so this save
  // must leave the stored text exactly as it was.
  Playthrough(played).begin();
  must(slots.write(slot, played));
  const auto theirs = slots.source(slot);
  for (const char* control : {"caught-KINDLET", "edit-save"}) press(control);
  EXPECT_EQ(slots.source(slot), theirs);
}

TEST_F(Editing, GivesAndTakesTheSixteenBadgesHoweverTheSaveHoldsThem) {
  import("orvo");
  // One badge is held by position and one by name. Pressing KITEBADGE takes away the positional
  // one, and CLAYBADGE is given into ambrelBadges.
  must(Slots(SaveScope::edition("orvo"))
           .write(putSave("orvo", "IVY"), literal("{player = {name = 'IVY', badges = {true, LOOMBADGE = true}}}")));
  open();
  edit("orvo");
  for (const char* control : {"badge-KITEBADGE", "badge-CLAYBADGE", "edit-save"}) press(control);
  EXPECT_EQ(spelled(saved("orvo").table("player"_n)),
            spelled(literal("{name = 'IVY', badges = {LOOMBADGE = true}, ambrelBadges = {CLAYBADGE = true}}")));
}

TEST_F(Editing, ThatCannotOpenLeavesTheLauncherWithANotice) {
  putSave("oxa", "ROWAN");
  open();
  // Damaging the slot and both its side copies leaves none of the three readable.
  for (const char* copy : {"", ".bak", ".tmp"}) files.saves.put(std::string("saves/oxa/slot1.lua") + copy, "damaged");
  press("slot-oxa-slot1-edit");
  EXPECT_THAT(told("slots-oxa"), testing::StartsWith("Could not open the save editor ("));
}

TEST_F(Editing, IsTheWholeProgramOnAFileOfTheMachine) {
  machine.put("mine.lua", SaveSerializer::encode(literal("{player = {name = 'KIT'}}")));
  // The window starts in the editor, so its controls answer without a tab or slot being chosen.
  open({1024, 768}, 1, {"--editor", "--save", machine.pathOf("mine.lua")});
  for (const char* control : {"badge-TIDEBADGE", "edit-save"}) press(control);
  EXPECT_THAT(machine.read("mine.lua").valueOr(""), testing::HasSubstr("TIDEBADGE"));
}

}  // namespace
}  // namespace kirvane
