// Every tab and modal at every size. With KIRVANE_SHOW_PICTURES=folder, their pictures go there to be looked at.
#include "base/text/SaveSerializer.h"
#include "host/Environment.h"
#include "kirvane/Save.h"
#include "launcher/AtTheLauncher.h"
#include "support/Lua.h"
#include "support/TestWindow.h"
#include "support/peers/SyncPeer.h"

namespace kirvane {
namespace {

using launcher::Launcher;

// One window to test. A density above 1 marks the phone, for which look() demands controls at
// least 44 high instead of 26.
struct Display {
  Size size;
  double density = 1;
};
// Each width may occur only once, because the names of the tests and the folders of the pictures
// are made from it.
const Display DISPLAYS[] = {{{360, 740}, 3}, {{480, 360}}, {{640, 480}}, {{1024, 768}}, {{1280, 720}}, {{2560, 1440}}};

// Runs the launcher once for each display. fill() and publish() supply awkward content on disk and
// on a local peer, look() checks whatever is on the screen, and visit() wraps look() for modals so
// that each leaves a clear page for the next.
class Layouts : public AtTheLauncher, public testing::WithParamInterface<Display> {
 protected:
  // Writes straight to disk, so the launcher has to be opened again afterwards to show it all. The
  // names are as long or as wide as can be expected, since those are what push controls out of
  // place.
  void fill() {
    const std::string digest(32, 'a');
    for (const char* name : {"ROWAN", "IVY", "MAXIMIL", "JUNE", "ASTER", "KIT", "NOOR", "TEO", "WREN"})
      putSave("oxa", name);
    must(Slots(SaveScope::edition("oxa")).rename("slot2", "WWWWWWWWWWWWWWWWWWWWWWWW"));
    for (const char* id : {"berries", "compass", "drums", "embers", "ferry", "glow"})
      putMod(id, R"("description": "Adds a little something to every town and road.", "category": "content")");
    // This one mod brings up as many marks and actions as it can: dependencies that are not
    // installed, a conflict with drums from above, options, and a required import whose file is
    // missing.
    putMod(
        "a-mod-whose-name-goes-on-for-far-longer-than-any-row",
        R"("experimental": true, "github": "someone/long", "options_schema": "options.lua", "dependencies": ["lanterns@>=2.0.0", {"id": "maps", "github": "someone/maps"}], "conflicts": ["drums"],
           "required_imports": [{"id": "tunes", "name": "Tune bank", "description": "The sound bank of your own cartridge.", "file": "tunes.bin", "md5": ")" +
            digest + R"("}])");
    files.saves.put("mods/a-mod-whose-name-goes-on-for-far-longer-than-any-row/options.lua",
                    "return {{key = 'motto', type = 'text', label = 'MOTTO', default = 'HELLO'}}");
    must(LauncherMods::setEnabled(LONG_ID, true, "oxa"));
    // Of the two pinned mods berries is installed and "gone" is not, so the cart's page has to lay
    // out a pin that is missing beside one that is met.
    const auto cart = CartStore::capture(literal("{id = 'night', title = 'Night Walk', version = '1.2.0', author = "
                                                 "'Ivy', base = 'oxa', shell = '#4450a0', finish = 'sparkle'}"),
                                         {{"berries", "Berries", "1.0.0"}, {"gone", "Gone", "2.0.0"}}, {});
    // Inside a helper, ASSERT_TRUE leaves only the helper. The test itself would go on with a
    // failure noted.
    ASSERT_TRUE(cart && CartStore().install(CartManifest::encode(cart->cart))) << cart.message();
  }

  // Serves an index of nine mods for the find tab, and one long list of releases for the
  // repository named by the long mod in fill().
  void publish(HttpPeer& peer) {
    std::string mods, releases;
    for (const char* id :
         {"berries", "lanterns", "maps", "night-market", "rafts", "seasons", "tides", "weather", "whistles"}) {
      const char* comma = mods.empty() ? "" : ",";
      const std::string zip = peer.url("/a.zip");
      // The total is seven times the length of the text so far, so it is 0 for berries and grows
      // with each entry. Ids from "r" onwards fall into the second category, which gives the
      // filter two to choose from.
      mods += formatText(
          R"(%s{"id": "%s", "title": "Better %s", "author": "Ivy", "version": "1.4.0", "categories": ["%s"], "repo": "https://code.example/a",
          "downloadURL": "%s", "last_release": "2026-03-01", "downloads": {"total": %d, "recent": 40, "window_days": 7}})",
          comma, id, id, id[0] < 'r' ? "content" : "quality of life", zip, mods.size() * 7);
      // The minor version counts down by first letter: berries has 'w' - 'b' = 21 and so v1.21.0,
      // rafts has v1.5.0, and both weather and whistles end at v1.0.0.
      releases += formatText(
          R"(%s{"tag_name": "v1.%d.0", "body": "Adds %s.", "assets": [{"name": "a.zip", "browser_download_url": "%s"}]})",
          comma, 'w' - id[0], id, zip);
    }
    peer.on("/index.json", {.body = R"({"schema_version": 1, "mods": [)" + mods + "]}"});
    peer.on("/repos/someone/long/releases", {.body = "[" + releases + "]"});
    ASSERT_TRUE(ModIndex::addSource(peer.url("/index.json")));
  }

  // Checks the screen as it stands: each control must be within reach of the ring, inside the
  // window from left to right, large enough, and clear of the others. Failures carry the name
  // given here, which is also the name of the picture.
  void look(const std::string& name) {
    SCOPED_TRACE(name);
    frame(0.4);
    const auto [size, density] = GetParam();
    const auto folder = environment("KIRVANE_SHOW_PICTURES");
    painting = folder.has_value();
    frame();
    // painting is switched off in the same step that reads it, so only the one frame above is
    // painted, and only if a folder was named.
    if (std::exchange(painting, false))
      writePicture(Graphics::readWindow(), formatText("%s/%d/%s.png", *folder, size.width, name));
    const auto reached = routes();
    for (const auto& [id, control] : controls) {
      EXPECT_TRUE(reached.contains(id)) << "the ring never gets to " << id;
      // The 0.01 allows for rounding in the sum of position and width. Nothing is asked here of
      // the top and bottom edges.
      EXPECT_TRUE(control.rect.x >= 0 && control.rect.right() <= size.width + 0.01 && control.rect.width >= 20) << id;
      EXPECT_GE(control.rect.height, density > 1 ? 44 : 26) << id;
      // Compares the parts that show, not the whole rectangles. The shared area is shrunk by 0.1
      // first, so neighbours that merely touch do not count as overlapping.
      for (const auto& [other, beside] : controls)
        EXPECT_TRUE(other == id || kit::inset(intersection(control.showing, beside.showing), 0.1).empty())
            << id << " overlaps " << other;
    }
    // Without this a blank screen would pass, as the loop above would have nothing to check.
    EXPECT_FALSE(controls.empty());
  }
  // Opens a modal, looks at it, and closes it again.
  void visit(const std::string& name, const std::function<void()>& raise) {
    raise();
    look(name);
    // A modal can lie on top of another, such as the keyboard on the rename dialog, so one escape
    // may not be enough. The limit of three keeps a modal that refuses to close from hanging the
    // test.
    for (int modals = 0; modals < 3 && modalUp(app()); modals++) key("escape");
    app().mods.resolver.reset();
  }

  // fill() spells this name out in its literals, so a change here has to be made there as well.
  static constexpr const char* LONG_ID = "a-mod-whose-name-goes-on-for-far-longer-than-any-row";
};

TEST_P(Layouts, HaveNoControlThatOverlapsAnotherOrCannotBeReached) {
  SyncPeer service;
  // Sync and the release lookups both go to the same local peer. This is set before the launcher
  // opens, so that no request goes out to the real services.
  Addresses::use({.syncOrigin = service.url(), .githubApi = service.url(), .githubWeb = "code.example"});
  import("orvo");
  open(GetParam().size, GetParam().density);
  // The empty pages are looked at before fill() runs, as they cannot be had afterwards.
  for (const char* tab : {"oxa", "tulm", "orvo", "mods", "find", "skins", "bug"}) {
    app().tabs.show(tab);
    look(std::string("empty-") + tab);
  }
  fill();
  publish(service.http());
  open(GetParam().size, GetParam().density);
  // The list has to be in, because later steps take row(0) from it.
  ASSERT_TRUE(until([&] { return !app().find.fetching(); }));
  Launcher& launcher = app();
  look("oxa");
  const std::string failure = "Theirs.zip: no manifest.json found in the .zip";
  launcher.notices.tell(
      "slots-oxa", {true, "Exported to /home/rowan/.local/share/exports/oxa/dravelin-oxa-slot1.sav", "/home/rowan"});
  launcher.notices.tell("rom-oxa", {false, failure});
  launcher.notices.tell("online", {false, "Online play is not available on this platform yet."});
  look("told");
  for (const char* place : {"mods", "find", "skins", "bug"}) launcher.notices.tell(place, {false, failure});
  for (const char* tab : {"mods", "find", "skins", "bug"}) {
    launcher.tabs.show(tab);
    look(std::string("told-") + tab);
  }
  launcher.tabs.show("oxa");
  visit("told-settings", [&] {
    launcher.settings.open();
    launcher.notices.tell("settings", {false, failure});
  });
  // Ends the notices again, or the views that follow would be laid out with them.
  for (const char* place : {"slots-oxa", "rom-oxa", "online", "mods", "find", "skins", "bug"})
    launcher.notices.end(place);
  visit("games", [&] { launcher.gamePopup = true; });
  visit("manage", [&] { launcher.gameManage = launcher.tabs.edition(); });
  visit("settings", [&] { launcher.settings.open(); });
  visit("rename", [&] { launcher.slots.beginRename("oxa", "slot2"); });
  // The comma runs the two steps in order: the rename gives the keyboard a field, then the pad's
  // button raises it.
  visit("keyboard", [&] { launcher.slots.beginRename("oxa", "slot1"), pad("back"); });
  visit("confirm", [&] {
    launcher.questions.ask({"Install mod", std::vector<std::string>(30, "! It needs another mod."), "Install", {}});
  });
  visit("notes", [&] { launcher.longText = {"notes", "v1.2.0 notes", std::string(3000, 'm')}; });
  visit("sync", [&] { launcher.sync.open(); });
  visit("sync-link", [&] { launcher.sync.open(), launcher.sync.show(launcher::SyncDialog::Page::link); });
  visit("sync-linked", [&] {
    launcher.sync.open(), launcher.sync.create();
    EXPECT_TRUE(until([&] { return !launcher.sync.engine()->busy(); }));
  });
  visit("sync-mods", [&] { launcher.sync.open(), launcher.sync.show(launcher::SyncDialog::Page::mods); });
  // Makes both sides move on from the last synced state: the peer's copy is dated 1.7e9 and the
  // local one 1.8e9. It relies on sync-linked having run, since without a link there would be
  // nothing to conflict with.
  visit("sync-conflict", [&] {
    const SyncSaveEntry save = SyncSaveStore(SaveState::shared()).list().at(0);
    Save played(*SaveSerializer::decode(save.blob));
    played.ensure("meta"_n).set("savedAt"_n, 1.7e9);
    service.put(save.key(), SaveSerializer::encode(played));
    played.ensure("meta"_n).set("savedAt"_n, 1.8e9);
    must(Slots(SaveScope::edition(save.version)).write(save.slot, played));
    must(launcher.sync.engine()->syncNow());
    EXPECT_TRUE(until([&] { return launcher.sync.isOpen(); }));
  });
  look("sync-stopped");
  visit("carts", [&] {
    launcher.carts.openList("oxa");
    launcher.notices.tell("carts", {false, failure});
  });
  launcher.tabs.show("mods");
  look("mods");
  visit("mod-more", [&] { launcher.mods.headerActionsPopup = true; });
  visit("mod-scope", [&] { launcher.mods.scopePopup = true; });
  visit("mod-actions", [&] { launcher.mods.actionsOfMod = LONG_ID; });
  visit("mod-imports", [&] {
    launcher.imports.shownMod = LONG_ID;
    launcher.notices.tell(launcher::Notices::imports(LONG_ID), {false, failure});
  });
  visit("mod-resolver", [&] { launcher.mods.checkDependencies(LONG_ID); });
  visit("profiles", [&] { launcher.mods.duplicateProfile("PROFILE 1"), launcher.mods.profilesPopup = true; });
  visit("profile", [&] { launcher.mods.actionsOfProfile = "PROFILE 1"; });
  visit("sort", [&] { launcher.sort.popupForFind = true; });
  visit("versions", [&] {
    launcher.releases.modGithubAction(LONG_ID, launcher::ModReleases::Wish::versions);
    // The versions come from the peer, so the wait must end before the dialog can be looked at.
    EXPECT_TRUE(until([&] { return !launcher.waits.any(); }));
  });
  launcher.tabs.show("find");
  look("find");
  visit("find-filter", [&] { launcher.find.filterPopup = true; });
  visit("find-indexes", [&] { launcher.find.indexManage = true; });
  visit("find-entry", [&] { launcher.find.shownEntry = launcher.find.row(0); });
  visit("find-install", [&] { launcher.find.confirmInstall(*launcher.find.row(0)); });
  launcher.tabs.show("mods");
  visit("cart-save", [&] { launcher.carts.beginCartSave("oxa"); });
  launcher.carts.selectCart("oxa", "night");
  look("cart-mods");
  launcher.tabs.show("oxa");
  // Two lines of failure, to see that the cart's page makes room for a notice that is longer than
  // one line.
  launcher.notices.tell("cart-fill", {false, failure + "\n" + failure});
  look("cart");
  launcher.carts.selectCart("oxa", "");
  // Comes last because the strings stay loaded for every view after it. The words differ in width
  // from the English ones and need glyphs of another font, which can move the controls.
  Strings::load(literal(
      R"lua({strings = {["SAVE SLOT"] = "セーブ記録", Rename = "名前を変更する", Delete = "削除", ["+ New save slot"] = "新しい冒険をはじめる",
                                       ["Custom Carts"] = "カスタムカートリッジ", ["(PRESS THE CART TO PLAY)"] = "カートを押して遊ぶ", LOADED = "使用中"}})lua"));
  look("translated");
  press("slot-oxa-slot1-edit");
  look("editor");
}

// The display's width becomes the test's name, so the first one ends in "/360".
INSTANTIATE_TEST_SUITE_P(, Layouts, testing::ValuesIn(DISPLAYS),
                         [](const auto& row) { return std::to_string(row.param.size.width); });

}  // namespace
}  // namespace kirvane
