/*
 * Follows a mod's releases from the host's JSON to what the player sees and downloads.
 * parseReleases turns an answer into records, and the comparison, the totals and the date line are
 * worked out from those. The text helpers are checked alone with tables of input and output. The
 * network tests run against the loopback peer, through both the blocking calls and the pumped
 * handles, and share the release cache in the options, so the order of their steps decides what is
 * fresh, stale or absent.
 */
#include "mods/releases/ModUpdate.h"

#include "base/text/Join.h"
#include "mods/releases/Published.h"

namespace kirvane {
namespace {

using ModReleases = Published;
// The peer is registered with the bare path, and the request that reaches it also carries a query.
constexpr const char* RELEASES_PATH = "/repos/some/one/releases";
constexpr const char* TWO_RELEASES = R"([
  {"tag_name": "v2.0.0-beta.1", "prerelease": true, "published_at": "2024-06-02T10:00:00Z",
   "assets": [{"name": "m.zip", "browser_download_url": "https://files.test/2.zip", "download_count": 5}]},
  {"tag_name": "nightly", "assets": [{"name": "m.zip"}]},
  {"tag_name": "1.9.5", "assets": [{"name": "notes.txt", "download_count": 1000}]},
  {"tag_name": "V1.9.0.4", "name": "Nine", "body": "*notes*", "created_at": "2024-05-31T10:00:00Z",
   "assets": [{"name": "m.zip", "browser_download_url": "https://files.test/1.zip", "size": 77, "download_count": "7"},
              {"name": "m.txt", "download_count": -3}]}])";

// A missing download count prints as -1, which keeps it apart from a count of zero. Each record
// must have a zip, since its address is read unchecked.
std::string toldReleases(const Result<Releases>& releases) {
  if (!releases) return releases.message();
  return joinedBy("; ", *releases, [](const ReleaseRecord& each) {
    return formatText("%s %s [%s] %s %s %d %d", each.version, each.name, each.body, each.published, each.zip->url,
                      each.zip->size.value_or(0), each.downloads.value_or(-1));
  });
}

TEST_F(ModReleases, ReadsWhatTheHostAnswers) {
  for (const auto& [body, told] :
       {std::pair{TWO_RELEASES,
                  "2.0.0 2.0.0 [] 2024-06-02 https://files.test/2.zip 0 5; "
                  "1.9.0 Nine [*notes*] 2024-05-31 https://files.test/1.zip 77 7"},
        {"[]", ""},
        {R"({"message": "Not Found"})", "GitHub: Not Found"},
        {R"({"tag_name": "2.0"})", "release tag is not semver-like: 2.0"},
        {R"({"tag_name": "1.0.0"})", "latest release has no .zip asset"},
        {R"({"tag_name": "1.0.0", "assets": [{"name": "a.zip", "browser_download_url": "file:///etc/passwd"}]})",
         "1.0.0 1.0.0 []   0 0"}})
    EXPECT_EQ(toldReleases(ModUpdate::parseReleases(body, "m")), told);
  EXPECT_FALSE(ModUpdate::parseReleases("<html>", "m"));
  EXPECT_EQ(ModUpdate::parseRelease(literal("{}"), "m").message(), "no tag_name in release");
}

// An exact name wins over one that differs only in case, even when it comes later. A name matching
// apart from case wins over other zips, and failing that the first .zip in any case is taken.
TEST_F(ModReleases, PicksTheArchiveThatIsMostLikeTheMod) {
  for (const auto& [names, picked] : {std::pair{"'a.zip', 'Mod-1.2.3.zip', 'mod-extra.zip'", "Mod-1.2.3.zip"},
                                      {"'Mod-1.2.3.zip', 'mod-1.2.3.zip'", "mod-1.2.3.zip"},
                                      {"'mod.txt', 'pack.ZIP', 'b.zip'", "pack.ZIP"},
                                      {"'mod.txt', 5", ""}}) {
    Table assets = Table::make();
    for (const Value& name : ListOf<Value>(literal(formatText("{%s}", names))))
      assets.append(Table::make({{"name"_n, name}}));
    EXPECT_EQ(ModUpdate::pickZipAsset(assets, "mod", "1.2.3").value_or(ReleaseArchive{}).name, picked);
  }
}

TEST_F(ModReleases, ComparesWithTheBestReleaseAndSumsThemUp) {
  using Status = ModUpdate::Status;
  const Releases releases = *ModUpdate::parseReleases(TWO_RELEASES, "m");
  // 1.9.0 is current although 2.0.0 is listed, because a prerelease is passed over while a full
  // release exists. An installed version that cannot be read, such as "dev", is not offered an
  // update.
  for (const auto& [installed, verdict] :
       {std::pair{"1.9.0", Status::current}, {"1.8", Status::available}, {"dev", Status::current}})
    EXPECT_EQ(ModUpdate::statusFor(installed, releases).verdict, verdict) << installed;
  // With nothing but a prerelease to choose from, that one is the best.
  EXPECT_EQ(ModUpdate::statusFor("1.9.0", {releases[0]}).best->version, "2.0.0");
  EXPECT_EQ(ModUpdate::statusFor("1.0.0", {}).verdict, Status::unknown);

  const auto stats = ModUpdate::statsForReleases(releases);
  EXPECT_EQ(ModUpdate::statsLine(stats->total, stats->dates),
            "12 downloads across all releases  -  Released 2024-05-31  -  Updated 2024-06-02");
  // Without a single count or date there is nothing to sum up, so no totals are given rather than
  // zeros.
  EXPECT_FALSE(ModUpdate::statsForReleases({{.version = "1.0.0"}}));
  EXPECT_EQ(ModUpdate::statsLine({}, {}), "");
  EXPECT_EQ(ModUpdate::statsLine({}, {"", "2024-01-01"}), "Updated 2024-01-01");
  EXPECT_EQ(ModUpdate::trendingLine(1500, 7.9), "1.5k in the last 7 days");
  EXPECT_EQ(ModUpdate::downloadsShort({}), "? downloads");
}

// The full form drops fractions and shows negatives as 0. The short form rounds to one decimal and
// drops a final .0: 1049 is 1.049 and gives 1k, while 1050 gives 1.1k. 999,950 would round to
// 1000k and so moves up to 1M. There is no unit above B, hence 1000B.
TEST(ReleaseTexts, CountsInFullAndInShort) {
  for (const auto& [count, full, brief] : {std::tuple{-1.0, "0", "?"},
                                           {999.9, "999", "999"},
                                           {1049, "1,049", "1k"},
                                           {1050, "1,050", "1.1k"},
                                           {99'950, "99,950", "100k"},
                                           {999'949, "999,949", "999.9k"},
                                           {999'950, "999,950", "1M"},
                                           {1.5e9, "1,500,000,000", "1.5B"},
                                           {1e12, "1,000,000,000,000", "1000B"}}) {
    EXPECT_EQ(ModUpdate::formatCount(count), full);
    EXPECT_EQ(ModUpdate::abbrevCount(count), brief);
  }
}

// Only complete marks are taken out. A link needs both text and address, so [](d), [e]() and the
// open [f]( stay as they are, and neither <> nor the < in 1 < 2 is a tag. Images vanish along with
// their alternative text, and runs of blank lines shrink to one.
TEST(ReleaseTexts, TakesTheMarkupOutOfNotes) {
  for (const auto& [notes, clean] :
       {std::pair{"## Fixes\r\n\r\n\r\n\r\n- **bold** [link](u)\r", "Fixes\n\n- bold link"},
        {"a<!-- <b> -->b<br/>c <> 1 < 2", "abc <> 1 < 2"},
        {"![](x)![a](y)[[b](z) [c] [](d) [e]() [f](", "[b [c] [](d) [e]() [f]("},
        {"```lua\nx = `y`\n``` `` z", "x = y\n `` z"},
        {"\n\n a\n###\n b #c\n\n", " a\nb #c"},
        {"* a\n* b ***c*** a_b_c __d__", " a\n b c abc d"}})
    EXPECT_EQ(ModUpdate::cleanBody(notes), clean);
  // The limit counts bytes and the dots come on top: "ééé" is 6 bytes, over the limit of 4, and
  // becomes "é...", which is 5. A cut does not split a character, and it goes back to the end of a
  // word where there is one.
  EXPECT_EQ(ModUpdate::cleanBody("héllo wörld again", 9), "héllo...");
  EXPECT_EQ(ModUpdate::cleanBody("ééé", 4), "é...");
  EXPECT_EQ(ModUpdate::previewLine("# One\n\n two\t three four", 15), "One two three...");
  EXPECT_EQ(ModUpdate::previewLine("<p> </p>![x](y)"), "");
}

// Were any rewrite to look ahead anew from each mark, these would take hours.
TEST(ReleaseTexts, GetsThroughLongNotesOfOpenMarks) {
  for (const std::string mark : {"[", "![", "<", "<!--", "[a]("}) {
    std::string notes;
    while (notes.size() < 1 << 20) notes += mark;
    // Compared inside EXPECT_TRUE so that a failure prints the mark and not two texts of a
    // megabyte each.
    EXPECT_TRUE(ModUpdate::cleanBody(notes + "]") == notes + "]") << mark;
  }
}

TEST_F(ModReleases, AListIsAskedForOnceAndOutlastsItsHost) {
  peer->on(RELEASES_PATH, {.body = TWO_RELEASES});
  ReleaseFetch first("some/one", "m");
  const auto live = ended(first);
  EXPECT_FALSE(live->fromCache);
  EXPECT_EQ(peer->requests().at(0).target, std::string(RELEASES_PATH) + "?per_page=100");
  EXPECT_EQ(peer->requests()[0].headers.at("accept"), "application/vnd.github+json");

  ReleaseFetch second("some/one", "m");
  // A fresh list is ready on the first pump, without a request.
  ASSERT_TRUE(second.pump());
  EXPECT_EQ(toldReleases((*second.pump())->list), toldReleases(live->list));
  EXPECT_TRUE(ModUpdate::fetchReleases("some/one", "m")->fromCache);
  // A finished handle keeps its answer, so pumping it again sends nothing and the peer has still
  // seen one request.
  EXPECT_FALSE(ended(first)->fromCache);
  EXPECT_EQ(peer->requests().size(), 1u);
  const auto entry = *ModUpdate::readCache("some/one");
  // A list is fresh for less than six hours: at an age of 21,599 seconds it is, at 21,600 it no
  // longer is.
  EXPECT_TRUE(ModUpdate::cacheFresh(entry, entry.checkedAt + 6 * 3600 - 1));
  EXPECT_FALSE(ModUpdate::cacheFresh(entry, entry.checkedAt + 6 * 3600));

  // A message from the host is reported as an error even though a list is cached. A transfer that
  // fails, as the endless one below does, brings back the cached list marked stale instead.
  peer->on(RELEASES_PATH, {.body = R"({"message": "Slow down"})"});
  EXPECT_EQ(ended(ReleaseFetch("some/one", "m", true)).message(), "GitHub: Slow down");
  peer->on(RELEASES_PATH, {.body = std::string(1 << 16, ' '), .fault = HttpPeer::Fault::endless});
  EXPECT_TRUE(ended(ReleaseFetch("some/one", "m", true))->stale);
  peer.reset();
  EXPECT_EQ(ModUpdate::fetchReleases("some/one", "m", true)->list.size(), 2u);
  EXPECT_FALSE(ended(ReleaseFetch("some/other", "m")));
  EXPECT_EQ(ended(ReleaseFetch("", "m")).message(), "missing github repo");
}

TEST_F(ModReleases, AListFromBeforeDownloadsWereCountedIsFetchedAgain) {
  // checkedAt is far in the future, so age cannot be what makes this entry stale; its release has
  // no download count. The list still serves when the fetch fails, and an unforced fetch replaces
  // it once the host answers.
  store("{modUpdateCache = {['some/one'] = {checkedAt = 1e12, releases = {{version = '0.1.0'}}}}}");
  EXPECT_TRUE(ended(ReleaseFetch("some/one", "m"))->stale);
  peer->on(RELEASES_PATH, {.body = TWO_RELEASES});
  EXPECT_EQ(ModUpdate::fetchReleases("some/one", "m")->list.size(), 2u);
}

TEST_F(ModReleases, ADownloadIsWholeOrFails) {
  using Download = Result<std::string> (*)(const std::string&, const std::string&);
  peer->on("/whole", {.body = "archive"});
  peer->on("/empty", {});
  peer->on("/cut", {.body = "archive", .fault = HttpPeer::Fault::breaksOff});
  // The blocking call and the pumped handle go through the same cases. A lambda without captures
  // converts to the plain function pointer.
  for (const Download download : std::initializer_list<Download>{
           ModUpdate::downloadZip,
           [](const std::string&url, const std::string&name) { return ended(ZipDownload(url, name)); }}) {
    // Each round first stores a whole archive, then fails under the same name. No file may remain,
    // neither a partial one nor the earlier archive, so a stale zip cannot pass for the new one.
    for (const char* path : {"/empty", "/cut", "/missing"}) {
      EXPECT_EQ(download(origin + "/whole", "../x.zip").valueOr(""), ".._x.zip");
      EXPECT_EQ(contentsOf(saves().pathOf("")).size(), 1u);
      EXPECT_FALSE(download(origin + path, "../x.zip")) << path;
      EXPECT_EQ(contentsOf(saves().pathOf("")).size(), 0u) << path;
    }
    EXPECT_EQ(download("", "").message(), "missing download url");
  }
}

}  // namespace
}  // namespace kirvane
