// The launcher against peers on loopback: indexes, releases, carts and sync.
#include "base/text/Join.h"
#include "base/text/SaveSerializer.h"
#include "host/Sha256.h"
#include "launcher/AtTheLauncher.h"
#include "support/Lua.h"
#include "support/peers/SyncPeer.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Fixture with two local servers: peer stands for the web with its indexes, archives and release
// lists, and service for sync. The helpers change what peer serves, then work the find tab as a
// player would, so a test can swap an answer between two presses.
class WithPeers : public AtTheLauncher {
 protected:
  // The body runs once both peers have been constructed, although they are declared further down,
  // so their addresses are known here.
  WithPeers() { Addresses::use({.syncOrigin = service.url(), .githubApi = peer.url(), .githubWeb = "web.test"}); }

  // Gives the hash of its archive.
  std::string release(const std::string& id, const std::string& members = "", const std::string& version = "1.0.0") {
    const std::string bytes = archive(id, members, version);
    peer.on("/" + id + "-" + version + ".zip", {.body = bytes});
    // Replaces any earlier list of this mod by one with this version alone. The archives of older
    // versions are still served, so a test that wants several on offer calls publish afterwards.
    publish(id, {version});
    return sha256(bytes);
  }
  // Changes only the list of releases. It does not create the archives that the list points to;
  // those come from release().
  void publish(const std::string& id, const std::vector<std::string>& versions) {
    const auto one = [&](const std::string& version) {
      return formatText(
          R"({"tag_name": "v%s", "body": "Brighter.", "assets": [{"name": "%s.zip", "browser_download_url": "%s", "download_count": 7}]})",
          version, id, peer.url("/" + id + "-" + version + ".zip"));
    };
    peer.on("/repos/someone/" + id + "/releases", {.body = "[" + joinedBy(",", versions, one) + "]"});
  }
  // The download always points to version 1.0.0, whatever has been released since. Extra members
  // are put after a comma, which is left out when there are none.
  std::string listing(const std::string& id, const std::string& members = "") {
    return formatText(R"({"id": "%s", "title": "Mod %s", "version": "1.0.0", "downloadURL": "%s"%s})", id, id,
                      peer.url("/" + id + "-1.0.0.zip"), members.empty() ? "" : ", " + members);
  }
  void addIndex(const std::string& path, const std::string& mods, const std::string& carts = "") {
    peer.on(path, {.body = formatText(R"({"schema_version": 1, "mods": [%s], "carts": [%s]})", mods, carts)});
    press("tab-find");
    // The first index is added from the empty page and later ones through the list of indexes, so
    // one helper serves both.
    press(shows("find-add") ? "find-add" : "find-indexes");
    press("idx-add");
    // The space in front and the line end behind, as in a sloppy paste, must be trimmed before the
    // address is used.
    type(" " + peer.url(path) + "\n");
    key("return");
    press("idx-close");
    ASSERT_TRUE(until([&] { return !app().find.fetching(); }));
  }
  void installListed(const std::string& id) {
    for (const std::string& control : {"find-row-" + id, std::string("findpop-inst"), std::string("confirm-yes")})
      press(control);
    // Tells only that the work is over, not that it went well, so the tests for failures can use
    // the same helper.
    ASSERT_TRUE(until([&] { return !app().waits.any(); }));
  }
  size_t asked(const std::string& path) { return std::ranges::count(peer.requests(), path, &HttpPeer::Request::path); }

  HttpPeer peer;
  SyncPeer service;
};

TEST_F(WithPeers, AModIsFoundAndInstalledWithItsDependencyAndLaterUpdated) {
  release("lamp",
          R"("github": "someone/lamp", "dependencies": [{"id": "oil", "range": "<2.0.0", "github": "someone/oil"}])");
  release("oil", "", "2.1.0");
  release("oil");
  // Both archives of oil are served by now, but the list is cut down to 2.1.0. lamp wants a
  // version below 2.0.0, so nothing on offer fits.
  publish("oil", {"2.1.0"});
  open();
  addIndex("/index.json", listing("lamp") + "," + listing("rope"));
  press("find-search");
  type("LAM");
  EXPECT_FALSE(shows("find-row-rope"));
  installListed("lamp");
  EXPECT_EQ(told("find"), "Installed Mod lamp 1.0.0");
  press("dep-pull-1");
  ASSERT_TRUE(until([&] { return app().installs.noneFits(app().mods.resolver->report.deps[0]); }));
  // With 1.0.0 on the list the same button must succeed. The launcher therefore has to ask again
  // and not rely on the list it got before.
  publish("oil", {"2.1.0", "1.0.0"});
  press("dep-pull-1");
  ASSERT_TRUE(until([&] { return !app().mods.resolver->report.hasIssues(); }));
  press("depresolver-close");
  release("lamp", "", "1.1.0");
  for (const char* control : {"tab-mods", "mods-check-updates"}) press(control);
  ASSERT_TRUE(until([&] { return !app().releases.pending(); }));
  for (const char* control : {"mod-row-lamp", "modact-upd", "confirm-yes"}) press(control);
  ASSERT_TRUE(until([&] { return !app().waits.any(); }));
  EXPECT_EQ(LauncherMods::installedVersions(), (InstalledVersions{{"lamp", "1.1.0"}, {"oil", "1.0.0"}}));
}

TEST_F(WithPeers, ABrokenDownloadGivesANoticeAndChangesNothing) {
  // The reply holds a good archive but is cut short on the way, so the fault lies in the transfer
  // and not in the file.
  peer.on("/lamp-1.0.0.zip", {.body = archive("lamp"), .fault = HttpPeer::Fault::breaksOff});
  open();
  addIndex("/index.json", listing("lamp"));
  installListed("lamp");
  EXPECT_FALSE(told("find").empty());
  EXPECT_TRUE(LauncherMods::installedVersions().empty());
  // The part that did arrive must not stay behind as a zip, where it could be taken for a mod to
  // install.
  EXPECT_TRUE(launcher::listFiles("", {"zip"}).empty());
}

TEST_F(WithPeers, ACartsPinsAreHeldToItsHashesAndThenItPlays) {
  // The pins take the hashes that release() returns, so they stand for the archives as they are at
  // this moment.
  const auto cart = CartStore::capture(
      literal("{id = 'night', title = 'Night', version = '1.0.0', author = 'Ivy', base = 'oxa', shell = '#445566'}"),
      {{"lamp", "", "1.0.0", true, "someone/lamp", release("lamp")},
       {"oil", "", "1.0.0", true, "someone/oil", release("oil")}},
      {});
  ASSERT_TRUE(cart) << cart.message();
  // Serves other bytes under the same name and version. Only the hash in the pin can tell the
  // difference.
  release("oil", R"("description": "tampered with")");
  peer.on("/night-1.0.0.zip", {.body = CartManifest::encode(cart->cart)});
  // A newer lamp is already installed. The cart pins 1.0.0, so the player must be told of the step
  // back before agreeing to it.
  files.saves.put("mods/lamp/manifest.json", manifest("lamp", "", "2.0.0"));
  open();
  addIndex(
      "/index.json", "",
      listing(
          "night",
          R"("author": "Ivy", "base": "oxa", "seal": "sealed", "repo": "file:///etc", "mods": [{"id": "lamp", "source": "github"}])"));
  press("find-kind-carts");
  press("find-row-night");
  EXPECT_FALSE(shows("findpop-src")) << "only web addresses go to the system's opener";
  press("findpop-close");
  installListed("night");
  EXPECT_THAT(app().questions.open()->lines,
              testing::Contains("lamp v1.0.0 takes the place of your v2.0.0, for all games."));
  press("confirm-yes");
  ASSERT_TRUE(until([&] { return !told("cart-fill").empty(); }));
  EXPECT_THAT(told("cart-fill"),
              testing::StartsWith("Installed 1 of 2. 1 could not be installed:\noil archive sha256"));
  EXPECT_FALSE(LauncherMods::isInstalled("oil"));
  key("return");
  ASSERT_FALSE(inGame()) << "a cart that lacks a pin would be the plain game on the cart's saves";
  press("cart-refused-close");

  // Puts back an archive made from the same input as the pinned one, so the hash fits again. lamp
  // is already in place, which is why the notice counts just one mod.
  release("oil");
  press("cart-fill-cart_night");
  ASSERT_TRUE(until([&] { return told("cart-fill") == "Installed 1 of the mods this cart pins."; }));
  EXPECT_FALSE(app().carts.cartPlan("oxa")->refused);
  key("return");
  ASSERT_TRUE(inGame());
  EXPECT_EQ(SaveState::shared().cart, "night");
  open();
  EXPECT_TRUE(shows("slot-new-cart_night")) << "it is still the active one";
}

TEST_F(WithPeers, ACartOfAnIndexTakesThePlaceOfAnotherAuthorsOnlyWhenThePlayerSaysSo) {
  const auto cart = [](const std::string& author, const std::string& version, const char* base = "oxa") {
    const auto made = CartStore::capture(
        literal(formatText("{id = 'night', title = 'Night', base = '%s', shell = '#445566', version = '%s', "
                           "author = '%s'}",
                           base, version, author)),
        {{"lamp", "", "1.0.0"}}, {});
    return CartManifest::encode(made->cart);
  };
  files.saves.put("mods/lamp/manifest.json", manifest("lamp"));
  files.saves.put("carts/night.dvlcart", cart("Ivy", "1.0.0"));
  open();
  // The listing promises a cart for oxa by Ivy each time. The downloads below stray from that, so
  // the launcher has to judge the cart itself and not its entry in the index.
  addIndex(
      "/index.json", "",
      listing(
          "night",
          R"("author": "Ivy", "base": "oxa", "seal": "sealed", "repo": "someone/night", "mods": [{"id": "lamp", "source": "github"}])"));
  press("find-kind-carts");
  // Returns whichever comes of the attempt: the title of a question that is still open, or else
  // the notice.
  const auto installed = [&](const std::string& theirs) {
    peer.on("/night-1.0.0.zip", {.body = theirs});
    installListed("night");
    return app().questions.open() ? app().questions.open()->title : told("find");
  };
  // The order matters, as each case meets what the one before left installed. 1.2.0 replaces 1.0.0
  // without a question since the author is the same. The two after it are refused and leave 1.2.0,
  // so 1.3.0 by Teo is newer and only the change of author is left to ask about.
  EXPECT_THAT(installed(cart("Ivy", "1.2.0")), HasSubstr("Installed Night v1.2.0."));
  EXPECT_THAT(installed(cart("Ivy", "1.3.0", "tulm")), HasSubstr("a cart for")) << "it can't use the saves of Oxa";
  EXPECT_THAT(installed(cart("Teo", "1.1.0")), HasSubstr("Night 1.1.0 is older than the installed 1.2.0"));
  EXPECT_EQ(installed(cart("Teo", "1.3.0")), "Replace your cart?");
  // While the question is open the old cart must still be there.
  EXPECT_EQ(CartStore().get("night")->cart.author, "Ivy");
  press("confirm-yes");
  EXPECT_EQ(CartStore().get("night")->cart.author, "Teo");
}

TEST_F(WithPeers, AHostThatFailsIsNamedWhenThePlayerRefreshesAndItsOldListStays) {
  open();
  addIndex("/index.json", listing("lamp"));
  std::string address = peer.url("/index.json");
  // Adds the same index under an address that carries a name and a password, set in right after
  // the "//". Neither the notices nor the names of the sources may show the password.
  ASSERT_TRUE(ModIndex::addSource(address.insert(address.find("//") + 2, "ann:secret@")));
  press("find-indexes");
  // Three ways for a host to fail: an error status, a page that is not JSON, and an empty answer.
  // None of them may wipe the list fetched earlier.
  for (const HttpPeer::Reply& answer : {HttpPeer::Reply{.status = 500}, {.body = "<html>"}, {.body = ""}}) {
    peer.on("/index.json", answer);
    press("idx-refresh");
    ASSERT_TRUE(until([&] { return !app().waits.any(); }));
    EXPECT_THAT(told("find"), testing::StartsWith("127.0.0.1"));
    EXPECT_THAT(told("find"), testing::Not(HasSubstr("secret")));
    EXPECT_TRUE(app().find.listedMod("lamp"));
  }
  for (const IndexSource& source : ModIndex::sources())
    EXPECT_THAT(launcher::sourceName(source), testing::Not(HasSubstr("secret")));
}

TEST_F(WithPeers, TheFirstIndexWinsAndOnlyThePageThatShowsIsLookedUp) {
  std::string many = listing("a-huge", R"("thumbnail": "huge.png", "downloads": {"total": 5})") + "," +
                     listing("a-small", R"("thumbnail": "small.png", "downloads": {"total": 9})");
  // Forty more entries, m10 to m49, make the list longer than one page.
  for (int number = 10; number < 50; number++)
    many += "," + listing(formatText("m%d", number), formatText(R"("github": "someone/m%d")", number));
  peer.on("/small.png", {.body = PixelData(8, 8).encodePng()});
  // A valid picture that is 5000 pixels wide. It must be turned down for its size, although its
  // file is small.
  peer.on("/huge.png", {.body = PixelData(5000, 2).encodePng()});
  open();
  addIndex("/index.json", many);
  // Offers a-small a second time under another author, and zebra as the one new mod.
  addIndex("/second.json", listing("a-small", R"("author": "an impostor")") + "," + listing("zebra"));
  launcher::Catalogue& find = app().find;
  // Waits several times over, so that lookups begun after an earlier wait are covered too.
  for (int round = 0; round < 8; round++)
    ASSERT_TRUE(until([&] {
      return !find.enrichment.lookupsPending() && !find.enrichment.thumbPending("a-small") &&
             !find.enrichment.thumbPending("a-huge");
    }));
  // The two named first, forty numbered ones and zebra make 43, so the second a-small was not
  // counted.
  EXPECT_EQ(find.rowCount(), 43u);
  // Nine downloads put a-small before a-huge with five. Nothing stands between the two ids because
  // the first index gave no author, so the one from the second did not get in.
  EXPECT_EQ(find.row(0)->id + find.row(0)->author + find.row(1)->id, "a-smalla-huge");
  EXPECT_TRUE(find.enrichment.thumbOf("a-small"));
  EXPECT_FALSE(find.enrichment.thumbOf("a-huge"));
  EXPECT_EQ(asked("/repos/someone/m10/releases"), 1u);
  // m49 lies beyond the page that shows, so it must not cost a request.
  EXPECT_EQ(asked("/repos/someone/m49/releases"), 0u);

  find.refreshFind(true);
  // The index is removed while the refresh is still under way. Its late answer must not bring
  // zebra back, nor may the loader stay up.
  find.removeIndex(peer.url("/second.json"));
  ASSERT_TRUE(until([&] { return !find.fetching(); }));
  EXPECT_FALSE(find.listedMod("zebra") || app().waits.any());
}

TEST_F(WithPeers, AConflictRaisesTheDialogOnceAndIsSettledThere) {
  putSave("oxa", "ROWAN");
  open();
  const auto settled = [&] { return until([&] { return !app().sync.engine()->busy(); }); };
  for (const char* control : {"tab-sync", "sync-create", "sync-close"}) press(control);
  ASSERT_TRUE(settled());
  const auto [saveKey, uploaded] = *service.saves().begin();
  std::string theirs = uploaded.blob;
  // BRIAR is as long as ROWAN, so the blob keeps its length and only the name changes. The other
  // device's save gets the later time, 3000 against 2000 for the local one below.
  service.put(saveKey, theirs.replace(theirs.find("ROWAN"), 5, "BRIAR"),
              R"({"savedAt": 3000, "lineage": "1:1f0c22ab "})");
  Table ours = *SaveSerializer::decode(uploaded.blob);
  ours.table("meta"_n).set("savedAt"_n, 2000);
  // The local save has now moved on as well, so neither side simply follows from the other.
  must(Slots().write("slot1", ours));

  open();
  ASSERT_TRUE(settled());
  // Closing the dialog settles nothing, but it must not come up again by itself. The conflict is
  // then settled from the sync tab.
  press("sync-conflict-close");
  EXPECT_FALSE(modalUp(app()));
  for (const char* control : {"tab-sync", "sync-keep-other"}) press(control);
  ASSERT_TRUE(settled());
  EXPECT_EQ(app().slots.of("oxa").slots.at(0).summary->name, "BRIAR");
}

TEST_F(WithPeers, CodesTypedOnTheScreenReachTheirFieldsUnderTheirRules) {
  putMod("lamp");
  open();
  // From here on the helpers act through the pad, so text goes in by the keyboard on the screen.
  hand = Hand::pad;
  const auto enter = [&](const char* field, const char* text) {
    press(field);
    type(text);
    pad("start");
  };
  for (const char* control : {"tab-sync", "sync-link"}) press(control);
  enter("sync-code1", "1234-5678 9");
  // Nine digits were typed with a dash and a space. The field drops both signs and stops after
  // eight digits, so the 9 is lost.
  EXPECT_EQ(*app().sync.codeField(1).text, "12345678");
  for (const char* control : {"sync-link-back", "sync-create"}) press(control);
  ASSERT_TRUE(until([&] { return !app().sync.engine()->busy(); }));
  for (const char* control : {"sync-mods", "sync-share-mods"}) press(control);
  ASSERT_TRUE(until([&] { return app().sync.engine()->shareCode().has_value(); }));
  // Switched off after it was shared, so that applying the shared list has something to change.
  // Otherwise the last check would hold without it.
  must(LauncherMods::setEnabled("lamp", false, "oxa"));
  enter("sync-share-code", "ab0c-2345");
  press("sync-get-mods");
  ASSERT_TRUE(until([&] { return app().sync.engine()->modPlan().has_value(); })) << app().sync.engine()->status();
  press("sync-apply-mods");
  ASSERT_TRUE(until([&] { return !app().sync.engine()->busy(); }));
  EXPECT_TRUE(app().mods.ensureMods().at(0).enabled);
}

}  // namespace
}  // namespace kirvane
