/*
 * Installs, exports and switches skins through the launcher's skins tab, with files arriving by
 * link, by drop and from a phone's picker. A local HTTP peer serves the links, and results are
 * read from the tab's message, the stored options and the save folder. The last fixture goes on
 * into the touch pad and skin tools, which draw their own controls: it records where these were
 * drawn, so a tool must have drawn a frame before one is clicked. Its test ends in a running game
 * that is asked which button lies at a point.
 */
#include "app/ToolMode.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "hooks/Runtime.h"
#include "launcher/AtTheLauncher.h"
#include "support/TestWindow.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// The second line declares the coordinates normalized. Without it the import succeeds with a
// warning, as the dropped first.deltaskin shows.
const std::string OVERLAY = "overlays = 1\noverlay0_normalized = true";

class SkinsTab : public AtTheLauncher {
 protected:
  // Clears the field first, because a failed import leaves its link there and the new one would be
  // typed behind it. Waiting for the download keeps the caller from reading an earlier message.
  void addLink(const std::string& url) {
    app().skins.skinUrl.clear();
    press("skins-url");
    type(url);
    key("return");
    ASSERT_TRUE(until([&] { return !app().skins.downloading(); }));
  }
};

TEST(SkinLinks, GiveTheirFilesAPlainName) {
  // The query is cut before the last slash is sought, or the first link would be named "x". A
  // backslash separates like a slash, .png gives way to .zip, and the ".0-b" of a version is no
  // ending, so .zip is added to it.
  for (const auto& [url, name] : std::map<std::string, std::string>{{"h/My Skin.zip?dl=1/x", "My_Skin.zip"},
                                                                    {"h/b.cfg#top", "b.cfg"},
                                                                    {"h/file.png", "file.zip"},
                                                                    {"h/get?id=5", "get.zip"},
                                                                    {"h/", "skin.zip"},
                                                                    {"h\\SKIN.ZIP", "SKIN.ZIP"},
                                                                    {"h/v1.0-b", "v1.0-b.zip"}})
    EXPECT_EQ(launcher::Skins::skinUrlName(url), name);
}

TEST_F(SkinsTab, InstallsFromALinkAndKeepsTheLinkWhenThatFails) {
  HttpPeer peer;
  peer.on("/pad.cfg", {.body = OVERLAY});
  peer.on("/page.html", {.body = "<html>"});
  open();
  press("tab-skins");
  addLink("HTTP://x");
  EXPECT_EQ(told("skins"), "A skin link has to start with http:// or https://");
  addLink(peer.url("/gone.zip"));
  EXPECT_THAT(told("skins"), HasSubstr("Download failed: "));
  // The page is fetched under the name page.zip, as its link has no ending that a skin may have.
  // It fails only when opened, and the link stays to be corrected.
  addLink(peer.url("/page.html"));
  EXPECT_EQ(told("skins") + app().skins.skinUrl,
            "Import failed: no skin.lua, .cfg or info.json inside page.zip" + peer.url("/page.html"));
  // The blank is taken out of the link: the peer serves only /pad.cfg, and the field is empty
  // after the success.
  addLink(peer.url("/pad .cfg"));
  EXPECT_EQ(told("skins") + app().skins.skinUrl, "Imported pad");
  EXPECT_TRUE(files.saves.list("skins/_download").empty());
}

TEST_F(SkinsTab, TakesDroppedArchivesAndExportsTheSkinInUse) {
  open();
  drop("first.deltaskin", zipOf({{"skin.cfg", "overlays = 1"}}));
  EXPECT_EQ(app().tabs.shown() + told("skins"),
            "skinsImported first: overlay0 has no base image: desc coordinates read as normalized");
  drop("second.zip", zipOf({{"skin.lua", "return {pages = {{image = 'lost.png'}}}"}}));
  // Importing a skin does not put it in use; that takes the useSkin below.
  EXPECT_FALSE(shows("skins-off"));
  app().skins.shelf.useSkin("second");
  frame();
  press("skins-export-current");
  EXPECT_EQ(told("skins"),
            "Exported to " + files.saves.pathOf("skins/_export/second-export.zip") + " (1 image(s) missing)");
  ASSERT_TRUE(files.saves.remove("skins/second.zip"));
  press("skins-export-current");
  EXPECT_EQ(told("skins"), "That skin is gone.");
  press("skins-off");
  // Dropping the skin clears its name but leaves the touch controls enabled.
  EXPECT_EQ(stored("touchControls.enabled") + stored("touchControls.skin"), "truenil");
}

TEST_F(SkinsTab, OnAPhoneThePickersCopyIsASkinWhenOneWasAskedFor) {
  // The picker accepts only the kind "mod", so the file's name cannot tell that a skin was wanted.
  playAs({.system = "Android", .pickFile = [](const std::string& kind, const std::string&) { return kind == "mod"; }});
  files.saves.put("stray.zip", archive("stray"));
  open();
  press("tab-skins");
  press("skins-import");
  EXPECT_THAT(told("skins"), HasSubstr("Import failed: "));
  // Both rounds deliver the same file name with different notes, so the second has to become a
  // skin of its own instead of replacing the first.
  for (const std::string id : {"picked_mod", "picked_mod_2"}) {
    press("skins-import");
    files.saves.put("picked_mod.zip", zipOf({{"skin.cfg", OVERLAY}, {"notes", id}}));
    // The return of the focus is the moment when the picker's copy is looked for.
    send(event::FocusChanged{true});
    EXPECT_EQ(told("skins"), "Imported " + id);
  }
  // The picker's copy is cleared away after the import, while an archive that lay there before is
  // left alone.
  EXPECT_TRUE(files.saves.info("stray.zip") && !files.saves.info("picked_mod.zip"));
}

// In the tools a controller moves a pointer, which this follows by reckoning.
class FromTheLauncher : public AtTheLauncher, public testing::WithParamInterface<bool> {
 protected:
  // Draws once more with the audit hook set, so that the places belong to the tool now open. The
  // hook is set in each call because the mode may have changed; outside a tool nothing is
  // recorded.
  void toolFrame(double seconds = 0) {
    frame(seconds);
    auto* mode = dynamic_cast<ToolMode*>(shell->mode());
    if (!mode) return;
    mode->tool().kit.audit = [this](std::string_view name, const Rect&, const Rect& showing) {
      places[std::string(name)] = showing;
    };
    Graphics::reset();
    shell->draw();
  }
  void pointAt(Point to) {
    if (hand == Hand::mouse) return pushEvent(event::MouseMoved{to.x, to.y}), toolFrame();
    // Holds one direction per axis for as long as the way takes at 420 units a second: 333 units
    // to the right take about 0.79 seconds.
    for (const auto& [button, far] :
         {std::pair{to.x < at.x ? "dpleft" : "dpright", to.x - at.x}, {to.y < at.y ? "dpup" : "dpdown", to.y - at.y}}) {
      pushEvent(event::GamepadPressed{Joystick(nullptr), button});
      toolFrame(std::abs(far) / 420);
      pushEvent(event::GamepadReleased{Joystick(nullptr), button});
    }
    at = to;
  }
  // The mouse presses, moves and releases. The pad presses A to pick up and A again to put down,
  // so a click, where both points are equal, must send A just once.
  void carry(Point from, Point to) {
    const Event padA = event::GamepadPressed{Joystick(nullptr), "a"};
    pointAt(from);
    pushEvent(hand == Hand::mouse ? event::MousePressed{from.x, from.y} : padA);
    if (to != from) pointAt(to);
    if (to != from || hand == Hand::mouse) pushEvent(hand == Hand::mouse ? event::MouseReleased{to.x, to.y} : padA);
    toolFrame();
    toolFrame();
  }
  // Throws for a control that was never drawn. Entries of an earlier tool stay in the map, so a
  // name may also find an old place.
  void click(const std::string& name) { carry(kit::middleOf(places.at(name)), kit::middleOf(places.at(name))); }
  void toolOpens() {
    // A tool starts its pointer here in a window of 800 by 600. The reckoning is off if the window
    // has another size or this is not called when a tool opens.
    at = {0.5 * 800, 0.45 * 600};
    toolFrame();
  }

  Point at;
  std::map<std::string, Rect> places;
};

TEST_P(FromTheLauncher, AMovedButtonAndANewSkinAreFoundInTheGame) {
  const TempVariable touch("OSTREVAN_TOUCH", "1");
  hand = GetParam() ? Hand::pad : Hand::mouse;
  open({800, 600});
  press("gear");
  const auto& rows = app().settings.rows();
  const auto row = std::ranges::find(rows, "TOUCH CONTROLS", &launcher::SettingsRow::label) - rows.begin();
  // Controls are numbered from 1, rows from 0.
  const std::string edit = formatText("set-%d-act", row + 1);
  for (int page = 1; page < 20 && !shows(edit); page++) app().pages["settings"] = page, frame();
  press(edit);
  toolOpens();
  // Takes the pad's "a" button from its usual place to (600, 300); the last check looks for it at
  // both.
  carry({733, 434}, {600, 300});
  click("pad-done");

  press("tab-skins");
  press("skins-my-skins");
  toolOpens();
  click("skin-new");
  click("control-add");
  click("control-bind");
  click("bind-select");
  Table game;
  const auto events = std::make_shared<EventBus>();
  // Must be installed before the game starts, since game.ready is the event that hands over the
  // game's table.
  events->on("game.ready",
             Function([&](const Values& given) { return Values{game = Table(given[0]).table("game"_n)}; }));
  Runtime::install(events, std::make_shared<HookBus>(), Table::make());
  click("bench-play");
  ASSERT_TRUE(inGame());

  const auto hitTest = [&](double x, double y) {
    return game.table("touchControls"_n).call("hitTest"_n, {x, y})[0].shown();
  };
  EXPECT_EQ(hitTest(400, 450), "select");
  // The new skin is in use and has only its select button, so the moved one is not found until the
  // skin is dropped.
  EXPECT_EQ(hitTest(600, 300), "nil");
  game.table("touchControls"_n).call("selectSkin"_n, {});
  EXPECT_EQ(hitTest(600, 300) + hitTest(733, 434), "anil");
}

INSTANTIATE_TEST_SUITE_P(By, FromTheLauncher, testing::Bool(),
                         [](const auto& test) { return test.param ? "gamepad" : "mouse"; });

}  // namespace
}  // namespace kirvane
