/*
 * Drives the touch controls editor and the skin studio in a test window through touches, keys and
 * dropped files, then checks what they have written to the save folder. The fixture holds one open
 * tool; each frame it draws fills a map from widget keys to the rectangles in sight, and a click
 * looks its target up there. A frame must therefore be drawn after a change before the next click
 * can find what has appeared. The last test needs no window and works on a draft directly.
 */
#include <gmock/gmock.h>

#include "host/Environment.h"
#include "input/skins/SkinLibrary.h"
#include "input/skins/SkinZip.h"
#include "launcher/tools/SkinStudio.h"
#include "launcher/tools/TouchControlsEditor.h"
#include "save/OptionsFile.h"
#include "support/TempFolder.h"
#include "support/TestWindow.h"

namespace kirvane::launcher {
namespace {

using testing::ElementsAre;

class Tools : public testing::Test {
 protected:
  Tools() {
    TestWindow::open();
    // The shared save state outlives a test, so it is reset before any tool reads it.
    SaveState::shared().reset();
  }
  template <class Tool, class... Given>
  void open(Size size, Given... given) {
    TestWindow::resize(window = size);
    tool = std::make_unique<Tool>(given...);
    // Hooked in before the first frame, as click depends on what it notes. Only the part in sight
    // is kept, so a widget that is wholly scrolled away can't be clicked.
    tool->kit.audit = [this](std::string_view key, const Rect&, const Rect& showing) {
      places[std::string(key)] = showing;
    };
    frame();
  }
  void openStudio(Size size = {900, 640}) {
    open<SkinStudio>(size, "", Action([this] { closed++; }), Action([this] { played++; }));
  }
  PixelData frame() {
    tool->update(1);
    // Cleared after the update and before drawing, so a key from the frame before can't be clicked
    // once its widget has gone.
    places.clear();
    return TestWindow::frame(window, [this] { tool->draw(); });
  }
  void click(const std::string& key) {
    // A key that was not drawn gets a fresh entry from the map's operator and fails here like a
    // hidden one. The assertion leaves click alone; the test itself goes on.
    ASSERT_FALSE(places[key].empty()) << key << " is not in sight";
    const Point at = kit::middleOf(places[key]);
    slide(at, at);
    frame();
  }
  void slide(Point from, Point to) {
    // All three events carry touch id 1, so they read as one finger. A click is a slide whose two
    // ends are the same point.
    tool->handle(event::TouchPressed{{1, from.x, from.y}});
    tool->handle(event::TouchMoved{{1, to.x, to.y}});
    tool->handle(event::TouchReleased{{1, to.x, to.y}});
    frame();
  }
  void drop(const std::string& name, const std::string& bytes) {
    files.saves.put(name, bytes);
    tool->handle(event::FileDropped{files.saves.pathOf(name)});
    frame();
  }
  void show(const std::string& name) {
    // With the variable set, the extra frame updates the tool once more than in a run without
    // pictures.
    if (const auto folder = environment("KIRVANE_SHOW_PICTURES")) writePicture(frame(), *folder + "/" + name + ".png");
  }
  static TouchControlsConfig stored() {
    // Loads the options anew on each call, so the tests see what was stored and not what the tool
    // remembers.
    return TouchControlsConfig::normalizeConfig(OptionsFile().load().get(TouchControlsConfig::KEY));
  }

  // Declared before the tool, so the folder is there when a tool is made and goes only after the
  // tool has gone.
  TempGameFiles files;
  Size window;
  std::unique_ptr<OverlayTool> tool;
  std::map<std::string, Rect> places;
  int closed = 0, played = 0;
};

TEST_F(Tools, TheEditorStoresEachChangeForItsOrientationAndKeepsTheSkin) {
  // Chosen before the editor opens; the last check shows that the editor's own writes have left it
  // in place.
  ASSERT_TRUE(SkinShelf([](Notice) {}).useSkin("tidepool"));
  open<TouchControlsEditor>({800, 400}, 1, Action([this] { closed++; }));
  slide({759.272, 274.2}, {610, 300});
  click("pad-larger");
  show("editor-landscape");
  EXPECT_NEAR(stored().landscape.positions[PadControl::a]->x, 0.75, 1e-9);
  EXPECT_EQ(stored().landscape.scale, 1.1);

  // Once the window is upright the same editor changes the portrait layout. The reset below
  // therefore takes back the moved dpad but leaves the landscape scale at 1.1.
  TestWindow::resize(window = {400, 800});
  slide({84, 715}, {84, 500});
  click("pad-enabled");
  show("editor-portrait");
  EXPECT_TRUE(stored().portrait.positions[PadControl::dpad]);
  click("pad-reset");
  click("pad-done");
  EXPECT_FALSE(stored().portrait.positions[PadControl::dpad]);
  EXPECT_EQ(std::tuple(stored().enabled, stored().skin, stored().landscape.scale, closed),
            std::tuple(false, "tidepool", 1.1, 1));
}

TEST_F(Tools, TheStudioMakesASkinOfADroppedPicture) {
  openStudio();
  click("skin-new");
  PixelData bezel(100, 200, {90, 60, 140});
  // The pasted blank is the hole for the screen. In shares of the 100 by 200 picture it lies at
  // 10/100 and 20/200 and measures 80/100 by 110/200, which is the viewport 0.1, 0.1, 0.8, 0.55
  // expected below.
  bezel.paste(PixelData(80, 110), 10, 20, 0, 0, 80, 110);
  // Bytes that are no picture must leave the new skin as it was, whatever the file is called; the
  // page ends up with the second drop.
  drop("no picture.png", "words");
  drop("my bezel.png", bezel.encodePng());
  click("game-detect");
  click("control-add");
  click("control-bind");
  show("studio-binds");
  click("bind-start");
  click("size-Wider");
  show("studio-new");
  EXPECT_THAT(files.saves.list("skins"), ElementsAre()) << "before it is saved";
  // Playing saves the skin first and chooses it, hence the folder and the stored name checked
  // next.
  click("bench-play");

  EXPECT_EQ(std::pair(played, stored().skin), std::pair(1, std::string("new_skin")));
  const SkinPage page = SkinLibrary::select("new_skin")->pages.at(0);
  EXPECT_EQ(std::tuple(page.imagePath, page.aspect), std::tuple("img/my_bezel.png", 0.5));
  EXPECT_EQ(page.viewport, (Rect{0.1, 0.1, 0.8, 0.55}));
  ASSERT_EQ(page.controls.size(), 1u);
  EXPECT_EQ(std::tuple(page.controls[0].spec, page.controls[0].rangeX), std::tuple("start", 0.11));
  EXPECT_TRUE(page.controls[0].image);
  EXPECT_THAT(SkinArchives::exportAs(SkinFormat::retroarch, *SkinLibrary::select("new_skin"))->missing, ElementsAre());
}

TEST_F(Tools, WhatAnotherWindowHasSavedOrChosenSinceStays) {
  const PixelData bezel(60, 90, {90, 60, 140});
  openStudio();
  click("skin-new");
  drop("bezel.png", bezel.encodePng());
  SkinRecord theirs = newSkin();
  // The studio's new skin has no folder yet, so another window can take the first two names. The
  // save below must then go to new_skin_3 instead of over theirs.
  ASSERT_TRUE(SkinArchives::saveTo(theirs, "new_skin"));
  ASSERT_TRUE(SkinArchives::saveTo(theirs, "new_skin_2"));
  click("bench-save");
  click("control-add");
  // The second save goes to the folder that the first one took, not to a fourth.
  click("bench-save");
  EXPECT_THAT(files.saves.list("skins"), ElementsAre("new_skin", "new_skin_2", "new_skin_3"));
  EXPECT_FALSE(SkinLibrary::select("new_skin")->pages[0].image);
  const auto ours = SkinLibrary::select("new_skin_3");
  EXPECT_EQ(std::tuple(ours->name, ours->pages[0].controls.size()), std::tuple("new_skin_3", 1u));
  EXPECT_TRUE(ours->pages[0].image);

  open<TouchControlsEditor>({800, 400}, 1, Action([this] { closed++; }));
  click("pad-enabled");
  // The choice changes behind the open editor. Its next write must start from the options as they
  // are stored now, or it would bring the old skin back.
  ASSERT_TRUE(SkinShelf([](Notice) {}).useSkin("new_skin_3"));
  click("pad-larger");
  EXPECT_EQ(std::tuple(stored().enabled, stored().skin, stored().landscape.scale), std::tuple(true, "new_skin_3", 1.1));
}

TEST_F(Tools, EachOfSeveralDroppedFilesGetsItsWord) {
  const std::string skin = SkinZip::encode({{"skin.lua", "return {name = 'Moss', pages = {{}}}"}});
  const auto dropped = [&] {
    for (const auto& [name, bytes] : {std::pair("skin.zip", skin), std::pair("notes.txt", std::string("words"))}) {
      files.saves.put(name, bytes);
      // No frame is drawn between the two drops, so both notices have to be held at once.
      tool->handle(event::FileDropped{files.saves.pathOf(name)});
    }
    frame();
    std::string told;
    for (const Notice& notice : tool->told) told += notice.text + "\n";
    return told;
  };
  openStudio();
  EXPECT_EQ(dropped(), "Imported skin\nnotes.txt: Import failed: not a .zip or .deltaskin\n");
  show("studio-dropped");
  click("delete-skin");
  // These two arrive while the question about deleting is open. They must still be there after the
  // answer, though frames have passed in the meantime.
  dropped();
  click("cancel");
  frame();
  EXPECT_EQ(tool->told.size(), 2u) << "they wait for the answer";
}

TEST_F(Tools, TheStudioStandsASkinOfAbsurdMeasures) {
  // The name holds a byte that is not UTF-8, a zero byte and a line break, and the measures are
  // huge, negative or zero. Opening, dragging and saving must get through them and leave a skin
  // that loads.
  files.saves.put("skins/odd/skin.lua", R"(return {name = "\255\0\n", pages = {
    {rect = {x = -1e15, y = -1e15, w = 1e15, h = 1e15}, viewport = {w = 1e15, h = 1e15},
     controls = {{bind = "key:\255", x = 1, y = 1, w = 1e15, h = 1e15, shape = "radial"}}},
    {aspect = -1, rect = {w = -1, h = 0}, controls = {{}}}}})");
  // Width over height comes to 1e24 here, so a layout that trusts the ratio would run out of
  // range.
  files.saves.put("skins/flat/info.json", R"({"gameTypeIdentifier": "public.tevashi.game.gb", "representations":
    {"iphone": {"portrait": {"mappingSize": {"width": 1e15, "height": 1e-9}}}}})");
  openStudio({1000, 800});
  for (const std::string id : {"odd", "flat"}) {
    for (const std::string& key : {"edit-" + id, std::string("control-add"), std::string("control-add")}) click(key);
    slide({300, 300}, {320, 320});
    if (id == "odd") click("page-next");
    click("bench-save");
    click("bench-back");
    EXPECT_TRUE(SkinLibrary::select(id));
  }
}

TEST_F(Tools, TheStudioAsksBeforeItDropsChangesOrDeletes) {
  openStudio({400, 800});
  drop("pad.cfg",
       "overlays = 1\noverlay0_normalized = 1\noverlay0_descs = 1\noverlay0_desc0 = dpad_area,.3,.5,radial,.2,.3");
  drop("broken.zip", SkinZip::encode({{"skin.lua", "return {}"}}));
  click("use-pad");
  show("studio-list-portrait");
  click("edit-tidepool");
  click("control-add");
  show("studio-portrait");
  EXPECT_TRUE(tool->holdsQuitBack());
  // The question that holdsQuitBack raises is in the map only once it has been drawn.
  frame();
  click("cancel");
  tool->handle(event::KeyPressed{"escape"});
  frame();
  click("confirm");
  // Leaving without saving must not have written a copy over the bundled skin.
  EXPECT_EQ(SkinLibrary::find("tidepool")->source, SkinSource::bundled);

  TestWindow::resize(window = {900, 640});
  frame();
  click("export-pad");
  click("export-delta");
  show("studio-list");
  EXPECT_TRUE(files.saves.info("skins/_export/pad.deltaskin"));
  click("delete-pad");
  EXPECT_TRUE(SkinLibrary::find("pad"));
  click("confirm");
  EXPECT_FALSE(SkinLibrary::find("pad"));
  // The deleted skin was the chosen one, so the choice is emptied too. Escape had left only the
  // bench, and the studio never closed.
  EXPECT_EQ(std::pair(closed, stored().skin), std::pair(0, std::string()));

  click("edit-tidepool");
  click("page-next");
  slide({54, 345}, {64, 345});
  show("studio-landscape");
  click("bench-back");
  click("save-and-leave");
  const auto changed = SkinLibrary::select("tidepool");
  EXPECT_GT(changed->pages[1].controls[2].x, 0.06);
  EXPECT_TRUE(changed->pages[0].image);
}

TEST_F(Tools, APadAreaMovesAndGoesAsOneWithItsPicture) {
  files.saves.put("skins/pad/overlay.cfg", R"(overlays = 1
    overlay0_descs = 2
    overlay0_desc0 = dpad_area,0.3,0.5,radial,0.25,0.25
    overlay0_desc0_overlay = cross.png
    overlay0_desc1 = a,0.8,0.5,radial,0.1,0.1)");
  SkinDraft draft(*SkinLibrary::select("pad"), false);
  // Any one part stands for the whole area: the dpad_area line and its picture make nine controls
  // here, and the a button is the tenth.
  draft.select(&draft.page().controls[4]);
  // A y of 2 lies beyond the page and stops at 1.0, where all nine parts must land together.
  draft.setBounds({0.25, 2, 0.5, 0});
  EXPECT_EQ(std::ranges::count(draft.page().controls, 1.0, &SkinControl::y), 9);
  draft.removeControl();
  EXPECT_EQ(draft.page().controls.size(), 1u);
  draft.addControl();
  // The new control still gets a picture although the one with the area's picture was removed.
  EXPECT_TRUE(draft.page().controls.back().image);
}

}  // namespace
}  // namespace kirvane::launcher
