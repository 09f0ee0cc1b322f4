/*
 * Drives the community index from the address a player types to a mod that runs, with one loopback
 * peer in place of the hosts. feedOf builds feeds as JSON text, which ModIndex::parse reads
 * directly or the peer serves to a fetch, and many results are joined into one string so that a
 * single comparison covers several fields. Sources and fetched lists live in the options, so later
 * steps of a test often rely on what earlier ones stored. The install tests go the whole way:
 * publish serves a zip and the feed naming it, installListed fetches and installs, and boot starts
 * a game.
 */
#include "mods/releases/ModIndex.h"

#include "base/text/Join.h"
#include "mods/loader/Loader.h"
#include "mods/releases/Published.h"
#include "support/TestGame.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
// The https scheme matters: links inside a listing are judged against the scheme of the feed they
// came from, so an http download is refused here but accepted from an http feed.
constexpr const char* SECURE_FEED = "https://h.test/data/index.json";

// Splices raw JSON in, so the caller supplies the commas between mods. The schema version is
// written as text here and as a number in RefusesAFeedItCannotRead, which shows that both
// spellings are read.
std::string feedOf(const std::string& mods, const std::string& members = "") {
  return R"({"schema_version": "1", "mods": [)" + mods + "]" + (members.empty() ? "" : ", " + members) + "}";
}

// The listing has to survive parsing, because at(0) throws on an empty list.
IndexEntry listed(const std::string& members, const char* feed = SECURE_FEED) {
  return ModIndex::parse(feedOf(R"({"id": "m", )" + members + "}"), feed)->mods.at(0);
}

// Keeps the order of the list and gives an empty string for an empty one, which is how a filter
// that matches nothing is recognised.
std::string idsOf(const std::vector<IndexEntry>& entries) {
  return joinedBy(" ", entries, [](const IndexEntry& entry) { return entry.id; });
}

using CommunityIndexes = Published;

// Each expected text is feed, base, label and fallback joined by single spaces, or the error
// message when the input is refused. Surrounding blanks, a .git ending and a /tree/main tail make
// no difference to the repository that is found.
TEST_F(CommunityIndexes, ResolvesWhatThePlayerTypes) {
  const std::string ROOT = "https://own.pages.test/my.repo/";
  // The trailing space belongs to the expected value: without a fallback, the joined text ends
  // right after the last separator.
  const std::string OWNED = ROOT + "data/index.json " + ROOT + " own/my.repo ";
  const std::string WITH_FALLBACK = OWNED + "https://raw.test/own/my.repo/main/site/data/index.json";
  const std::pair<std::string, std::string> CASES[] = {
      {" own/my.repo\n", WITH_FALLBACK},
      {"http://web.test/own/my.repo.git", WITH_FALLBACK},
      {"https://web.test/own/my.repo/tree/main", WITH_FALLBACK},
      {"own/a_b",
       "https://own.pages.test/a_b/data/index.json https://own.pages.test/a_b/ own/a_b "
       "https://raw.test/own/a_b/main/site/data/index.json"},
      {ROOT, OWNED},
      {"https://h.test/mods", "https://h.test/mods/data/index.json https://h.test/mods/ h.test/mods "},
      {"https://h.test/data/index.json", "https://h.test/data/index.json https://h.test/ h.test "},
      {"https://h.test/feeds/all.json", "https://h.test/feeds/all.json https://h.test/feeds/ h.test/feeds "},
      {"own", "index must be an http(s) URL or owner/repo"},
      {"file:///index.json", "index must be an http(s) URL or owner/repo"},
      {" ", "missing index URL"}};
  for (const auto& [typed, told] : CASES) {
    const auto got = ModIndex::resolveSource(typed);
    EXPECT_EQ(got ? got->feed + " " + got->base + " " + got->label + " " + got->fallback : got.message(), told);
  }
  // A leading slash does not jump to the root of the host as it would in ordinary URL resolution:
  // /r stays in the result. An absolute address needs no base, and an empty path gives an empty
  // result rather than the base.
  EXPECT_EQ(ModIndex::joinUrl("https://h.test/r", "/img/x.png"), "https://h.test/r/img/x.png");
  EXPECT_EQ(ModIndex::joinUrl("", "https://o.test/x"), "https://o.test/x");
  EXPECT_EQ(ModIndex::joinUrl("https://h.test/", ""), "");
}

TEST_F(CommunityIndexes, KeepsEachSourceOnceAndTellsWhenItCannot) {
  const std::string feed = ModIndex::addSource(" own/repo ")->feed;
  EXPECT_EQ(ModIndex::addSource("https://own.pages.test/repo").message(), "that index is already added");
  // Stored so that the end of the test can show that removing a source takes its cached list with
  // it.
  ASSERT_TRUE(ModIndex::writeCache(feed, {}));
  // With no saves left, adding and removing must both fail and leave the list as it was; -1 lifts
  // the limit again. The single source counted below would be two or none if either change had
  // stayed in memory.
  optionsDisk.savesLeft = 0;
  EXPECT_EQ(ModIndex::addSource("own/other").message(), "could not save the index: disk full");
  EXPECT_FALSE(ModIndex::removeSource(feed));
  optionsDisk.savesLeft = -1;
  ASSERT_EQ(ModIndex::sources().size(), 1u);
  // The typed text is kept without its blanks, while removal goes by the resolved feed address.
  EXPECT_EQ(ModIndex::sources()[0].url, "own/repo");
  EXPECT_TRUE(ModIndex::removeSource(feed));
  EXPECT_FALSE(ModIndex::readCache(feed));
  EXPECT_EQ(ModIndex::removeSource(feed).message(), "that index is not in the list");
}

// A readable feed has an empty message, so the last row is the accepted one: mods may also be an
// object keyed by name. A wrong schema number is named in the refusal along with the one that is
// supported.
TEST_F(CommunityIndexes, RefusesAFeedItCannotRead) {
  for (const auto& [body, told] :
       {std::pair{"[]", "index.json has no schema_version"},
        {R"({"schema_version": 2, "mods": []})", "index schema 2 is not supported (this build reads 1)"},
        {R"({"schema_version": 1, "mods": 5})", "index.json has no mods array"},
        {R"({"schema_version": 1, "mods": {"a": {"id": "a"}}})", ""}})
    EXPECT_EQ(ModIndex::parse(body, SECURE_FEED).message(), told);
}

// One feed mixes usable and unusable listings, and a bad one must cost only itself. Of the mods,
// the one with a numeric id and the bare 7 go. Of the carts, "homeless" goes for want of a repo
// and "unpinned" because its only mod is local, which leaves m and c.
TEST_F(CommunityIndexes, DropsBadListingsAndKeepsTheRestWholeInTheOptions) {
  const std::string CART = R"("title": "T", "author": "A", "version": "1", "base": "tulm", "seal": "open", )";
  // The mod number is text and the file number is not; the record compared further down has both
  // as numbers.
  const std::string PIN = R"({"id": "m", "source": "gamebanana", "mod": "4", "file": 5, "enabled": false})";
  const auto parsed = ModIndex::parse(
      feedOf(R"({"id": 5}, 7, {"id": "m", "tags": ["a", 1], "api": "2", "experimental": 1, "downloads": "1234",
                "dependencies": {"d": "^1"}, "first_release": "2024-01-02T03", "last_release": "2024-1-2",
                "latest": {"published_at": "2024-03-04T05", "zip": {"name": "no address"}}})",
             R"("generated_at": "now", "base_games": ["oxa", "tulm"], "carts": [{"id": "c", )" + CART +
                 R"("repo": "r", "speeds": [1, "x", 2], "downloads": {"recent": 3, "window_days": 7}, "mods": [)" +
                 PIN + R"(, {"id": "l", "source": "local"}]}, {"id": "homeless", )" + CART + R"("mods": [)" + PIN +
                 R"(]}, {"id": "unpinned", )" + CART + R"("repo": "r", "mods": [{"id": "l", "source": "local"}]}])"),
      SECURE_FEED);
  // The same checks run on the parsed list and on the one read back from the options, so a field
  // lost or altered in storage fails in the second round.
  ASSERT_TRUE(ModIndex::writeCache(SECURE_FEED, *parsed));
  for (const CommunityIndex& index : {*parsed, ModIndex::readCache(SECURE_FEED)->index}) {
    ASSERT_EQ(idsOf(index.mods) + "|" + idsOf(index.carts) + "|" + index.generatedAt, "m|c|now");
    const IndexEntry &mod = index.mods[0], &cart = index.carts[0];
    // The listing has no title, so its id stands in.
    EXPECT_EQ(mod.title, "m");
    EXPECT_THAT(mod.tags, ElementsAre("a"));
    EXPECT_EQ(mod.downloads->total, 1234);
    // Dates are cut to the day, so 2024-01-02T03 becomes 2024-01-02. The last_release of 2024-1-2
    // lacks the two-digit month and day, so the publishing date of the latest release is taken
    // instead.
    EXPECT_EQ(ModIndex::releaseDates(mod), (ReleaseDates{"2024-01-02", "2024-03-04"}));
    // The API level is compared as a number although the feed spells it as text. The value 1 for
    // experimental is not a true boolean and therefore brings no warning.
    EXPECT_THAT(ModIndex::compatIssues(mod, {.modApi = 1}),
                ElementsAre("Needs mod API 2; this build provides 1", "Needs d ^1 (not installed)"));
    // An archive with a name but no address counts as no archive.
    EXPECT_TRUE(cart.cart && cart.automaticVersionCheck && !mod.latest->zip);
    EXPECT_THAT(cart.speeds, ElementsAre(1, 2));
    EXPECT_EQ(cart.downloads->windowDays, 7);
    // The local mod is left out, yet the cart stays because another of its mods can be pinned.
    ASSERT_EQ(cart.mods.size(), 1u);
    EXPECT_EQ(spelled(cart.mods[0].record()),
              spelled(literal("{id = 'm', source = 'gamebanana', mod = 4, file = 5, enabled = false}")));
    EXPECT_THAT(index.baseGames, ElementsAre("oxa", "tulm"));
    // The feed declares oxa as well, but no listing that was kept is built on it, so it is not
    // offered.
    EXPECT_THAT(ModIndex::baseGamesIn(index), ElementsAre("tulm"));
  }
}

// Each nest is 55 brackets opened and closed, 110 characters, so 1500 of them make about 165 KB of
// JSON. That is under a twentieth of the limit, yet the list must be refused: what counts is the
// size it takes once stored, not the length of the feed.
TEST_F(CommunityIndexes, AFeedThatWouldSwellTheOptionsIsNotKept) {
  const std::vector nests(1500, std::string(55, '[') + std::string(55, ']'));
  const std::string feed = feedOf(R"({"id": "m", "dependencies": [)" + joinedBy(",", nests, std::identity()) + "]}");
  ASSERT_LT(feed.size(), LARGEST_LIST / 20);
  EXPECT_FALSE(ModIndex::writeCache(SECURE_FEED, *ModIndex::parse(feed, SECURE_FEED)));
  // A refusal stores nothing at all, not a shortened list.
  EXPECT_FALSE(ModIndex::readCache(SECURE_FEED));
}

// The expected text is the displayed version, then the address or the reason there is none. With
// update_check "ok" the latest release supplies both, here 2 and 2.zip. With "off" the listing's
// own version and downloadURL count, and the latest zip is not used even when downloadURL is
// absent. A question mark stands for an unknown version.
TEST_F(CommunityIndexes, SaysWhatToInstallOrWhyNot) {
  const std::string LATEST = R"("version": "1", "latest": {"version": "2", "zip": {"url": "https://h.test/2.zip"}}, )";
  const std::pair<std::string, const char*> CASES[] = {
      {LATEST + R"("update_check": "ok", "downloadURL": "https://h.test/m.zip")", "2 https://h.test/2.zip"},
      {LATEST + R"("update_check": "off", "downloadURL": "https://h.test/m.zip")", "1 https://h.test/m.zip"},
      {LATEST + R"("update_check": "off")", "1 the author does not publish installable releases"},
      {R"("update_check": "no installable release")", "? no release with a .zip asset yet"},
      {R"("update_check": "error: 404")", "? error: 404"},
      {R"("update_check": "ok", "latest": {"zip": {"url": "http://h.test/2.zip"}})", "? nothing installable listed"},
      {R"("downloadURL": "http://h.test/m.zip")", "? nothing installable listed"},
      {R"("downloadURL": "file:///m.zip")", "? nothing installable listed"}};
  for (const auto& [members, told] : CASES) {
    const IndexEntry entry = listed(members);
    const auto url = ModIndex::installUrl(entry);
    EXPECT_EQ(ModIndex::displayVersion(entry) + " " + url.valueOr(url.message()), told);
  }
  // The same http link that was refused above is accepted once the feed itself came over http.
  EXPECT_TRUE(ModIndex::canInstall(listed(R"("downloadURL": "http://h.test/m.zip")", "http://h.test/index.json")));
  // A thumbnail that falls short of the feed's scheme is blanked, and the listing stays.
  EXPECT_EQ(listed(R"("thumbnail": "http://h.test/m.png")").thumbnail, "");
}

TEST_F(CommunityIndexes, WarnsOfWhatAModAsks) {
  // Dependencies come as text or as objects. In "a@^1#own/repo" the part after # stays out of the
  // warning, "c@" has no range and is shown whole, and the 4 is ignored. "here@^9" brings no need,
  // since the id alone decides whether it is installed, and the conflict with "here" is reported
  // without its range.
  const IndexEntry entry = listed(R"("game_version": ">=2", "profile": "overhaul", "affects_link": true,
      "experimental": true, "permissions": ["network"], "conflicts": ["here@^9", "absent"],
      "dependencies": ["a@^1#own/repo", {"id": "b", "version": "2"}, "here@^9", "c@", 4])");
  EXPECT_THAT(
      ModIndex::compatIssues(entry, {2, "0.0.0-dev", {"here"}}),
      ElementsAre("Needs engine >=2 (have 0.0.0-dev)", "Profile 'overhaul' changes engine behaviour beyond content",
                  "Changes link play; both sides need the same mods", "Marked experimental by its author",
                  "Requests permission: network", "Needs a ^1 (not installed)", "Needs b 2 (not installed)",
                  "Needs c@ (not installed)", "Conflicts with installed here"));
}

// Category b is declared but unused and so left out, while d is used without being declared and
// still appears.
TEST_F(CommunityIndexes, SearchesAndFilters) {
  const auto index = ModIndex::parse(feedOf(R"({"id": "x", "title": "foo", "summary": "BAR", "categories": ["c", "a"]},
                                               {"id": "y", "author": "Foo", "categories": ["d"], "tags": ["Fun"]})",
                                            R"("categories": ["a", "b", "c"])"),
                                     SECURE_FEED);
  EXPECT_THAT(ModIndex::categoriesIn(*index), ElementsAre("a", "c", "d"));
  // A blank query lets everything through. Otherwise each word has to be found somewhere in the
  // entry, whatever its case: for x, "Foo" is in the title and "bar" in the summary. A filter on
  // the base shuts out entries that name none.
  const std::pair<ModIndex::Filter, const char*> CASES[] = {{{.query = "  "}, "x y"},
                                                            {{.query = "Foo bar"}, "x"},
                                                            {{.query = "foo", .category = "D"}, "y"},
                                                            {{.tag = "fun"}, "y"},
                                                            {{.base = "oxa"}, ""}};
  for (const auto& [wanted, ids] : CASES) EXPECT_EQ(idsOf(ModIndex::filter(index->mods, wanted)), ids);
}

TEST_F(CommunityIndexes, FallsBackToTheSecondAddressAndThenToTheLastList) {
  const IndexSource source{.feed = origin + "/feed", .fallback = origin + "/second"};
  peer->on("/feed", {.body = R"({"mods": []})"});
  EXPECT_EQ(ended(IndexFetch(source)).message(), "index.json has no schema_version");
  // This answer has no end, so the size limit is what stops the download. The handle then goes on
  // to the second address, which is not served yet, and reports that one's failure.
  peer->on("/feed", {.body = std::string(1 << 16, ' '), .fault = HttpPeer::Fault::endless});
  EXPECT_THAT(ModIndex::fetch(source).message(), testing::EndsWith(HostHttp::TOO_LARGE));
  EXPECT_THAT(ended(IndexFetch(source)).message(), testing::HasSubstr("/second"));

  peer->on("/feed", {.body = "<html>"});
  peer->on("/second", {.body = feedOf(R"({"id": "m"})")});
  // The blocking call does not turn to the fallback, so it fails on the HTML although /second has
  // a good feed by now. The pumped handle succeeds with the same source.
  EXPECT_FALSE(ModIndex::fetch(source));
  EXPECT_FALSE(ended(IndexFetch(source))->fromCache);
  const size_t asked = peer->requests().size();
  IndexFetch again(source);
  // A fresh cached list answers on the very first pump, and the request count below proves that
  // nothing was sent.
  ASSERT_TRUE(again.pump());
  EXPECT_FALSE((*again.pump())->stale);
  EXPECT_EQ(peer->requests().size(), asked);

  // Forcing skips the fresh list, and the first address still serves HTML. The stored list comes
  // back as a success, marked stale and carrying the reason in fault.
  const auto stale = ModIndex::fetch(source, true);
  EXPECT_TRUE(stale->stale && !stale->fault.empty());
  EXPECT_EQ(idsOf(stale->list.mods), "m");
  EXPECT_EQ(ended(IndexFetch({})).message(), "missing index source");
}

TEST_F(CommunityIndexes, AListOfAnOlderBuildIsNeverFresh) {
  // A checkedAt of 1e12 lies far in the future, so the entry cannot be too old by time; it is set
  // aside for its form. Nothing is served at /feed, which leaves the old list as the stale answer.
  store("{modIndexCache = {['" + origin + "/feed'] = {checkedAt = 1e12, version = 2, mods = {{id = 'old'}}}}}");
  EXPECT_TRUE(ended(IndexFetch({.feed = origin + "/feed"}))->stale);
}

TEST_F(CommunityIndexes, FetchesDescriptionsAndThumbnails) {
  peer->on("/a.JPEG", {.body = "picture"});
  EXPECT_EQ(ModIndex::fetchText(origin + "/a.JPEG").valueOr(""), "picture");
  // Both dots and the slash turn into underscores, so the id cannot lead out of the directory. The
  // extension keeps its case, and in the next check it is read without the query.
  EXPECT_EQ(ModIndex::downloadThumbnail(origin + "/a.JPEG", "../my-mod").valueOr(""), "mod_thumb____my-mod.JPEG");
  EXPECT_EQ(ModIndex::thumbnailName("https://h.test/a.png?size=2", "m"), "mod_thumb_m.png");
  EXPECT_EQ(ModIndex::downloadThumbnail("", "m").message(), "no thumbnail");
}

// Sets up a source that points at the peer. Call publish before installListed, which needs a feed
// to fetch.
class IndexInstalls : public Published {
 protected:
  // Serves a zip and a feed whose one entry points to it, replacing the feed published before. The
  // script leaves its version in the game, where boot finds it. Another idInside makes an archive
  // that does not belong to the listed mod.
  void publish(const std::string& version, const std::string& idInside = "m") {
    const std::string path = "/m-" + version + ".zip";
    peer->on(path, {.body = zipOf({{"manifest.json", manifest(idInside, R"("version": ")" + version + "\"")},
                                   {"main.lua", "local mod = ... mod.game.ran = '" + version + "'"}})});
    peer->on("/data/index.json", {.body = feedOf(formatText(R"({"id": "m", "github": "some/one", "update_check": "ok",
                                            "latest": {"version": "%s", "zip": {"url": "%s"}}})",
                                                            version, origin + path))});
  }
  // The fetch is forced; otherwise a second publish would go unseen behind the list cached by the
  // first.
  Result<std::string> installListed() {
    return LauncherMods::installFromIndex(ended(IndexFetch(source, true))->list.mods.at(0));
  }
  // A new game and loader each time, so only what is on disk decides the answer; "nothing" means
  // that the mod did not run.
  static std::string boot() {
    TestGame game;
    Loader loader({.game = &game});
    loader.load(game.data());
    return game.face().get("ran"_n).text("nothing");
  }

  const IndexSource source = *ModIndex::addSource(origin);
};

TEST_F(IndexInstalls, AListedModIsInstalledRunsAndIsUpdated) {
  publish("1.0.0");
  EXPECT_EQ(installListed().valueOr(""), "1.0.0");
  EXPECT_EQ(boot(), "1.0.0");
  EXPECT_EQ(LauncherMods::resolveDependencyRepo("m", nullptr, nullptr), "some/one");

  // An imported file and the disabled state both belong to the player and must outlast the update.
  // That is why the first boot afterwards says "nothing" although 1.1.0 is installed.
  saves().put("mods/m/baseroms/mine.bin", "imported");
  ASSERT_TRUE(LauncherMods::setEnabled("m", false, "oxa"));
  publish("1.1.0");
  EXPECT_EQ(installListed().valueOr(""), "1.1.0");
  EXPECT_EQ(contentsOf(saves().pathOf("mods"))["m/baseroms/mine.bin"], "imported");
  EXPECT_EQ(boot(), "nothing");
  ASSERT_TRUE(LauncherMods::setEnabled("m", true, "oxa"));
  EXPECT_EQ(boot(), "1.1.0");

  // With the peer gone, the forced fetch falls back to the list stored by the last install, which
  // names 1.1.0.
  peer.reset();
  const auto last = ended(IndexFetch(source, true));
  EXPECT_TRUE(last->stale);
  EXPECT_EQ(ModIndex::displayVersion(last->list.mods.at(0)), "1.1.0");
}

TEST_F(IndexInstalls, AFailureLeavesNoFileBehindAndChangesNone) {
  put("m");
  // Taken of the whole save directory, so that a leftover download would show up as well as a
  // changed mod.
  const Contents before = contentsOf(saves().pathOf(""));
  publish("2.0.0", "another");
  EXPECT_THAT(installListed().message(), testing::HasSubstr("zip is for"));
  // The feed still lists this path, so the listing is found and only the download fails.
  peer->on("/m-2.0.0.zip", {.status = 404});
  EXPECT_EQ(installListed().message(), "download failed");
  EXPECT_EQ(LauncherMods::installFromRelease("m", {}).message(), "release has no downloadable .zip");
  EXPECT_EQ(contentsOf(saves().pathOf("")), before);

  BundledMods::shipped() = BundledMods({ShippedSeed{"m", "1.0.0"}});
  // The player has removed a mod that is shipped with the game, so an upstream install is refused.
  // The unchanged request count shows that this is decided before anything is downloaded.
  store("{bundledModSeeds = {m = {managed = true, removed = true}}}");
  const size_t asked = peer->requests().size();
  EXPECT_EQ(LauncherMods::installFromRelease("m", {.zip = ReleaseArchive{.url = origin}}).message(),
            BundledMods::shipped().upstreamUpdateError(OptionsFile().load(), "m").value());
  EXPECT_EQ(peer->requests().size(), asked);
}

}  // namespace
}  // namespace kirvane
