/*
 * Runs Fetch jobs against a local HTTP peer, with saved files in a temporary place. A job is
 * started, polled by its id until it is no longer pending, and released. The peer can hold back
 * half of an answer until letGo, which lets the tests look at, cancel or shut down jobs that are
 * certainly unfinished.
 */
#include "host/net/Fetch.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"
#include "support/TestHost.h"
#include "support/peers/HttpPeer.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using Status = FetchJob::Status;

struct Fetching : testing::Test {
  Fetching() {
    peer.on("/page", {.body = "page"});
    peer.on("/slow", {.body = std::string(4000, 'x'), .fault = HttpPeer::Fault::stalls});
  }
  static FetchJob ended(Fetch::Id id) {
    EXPECT_TRUE(eventually([&] { return !Fetch::isPending(id); }));
    const FetchJob job = Fetch::poll(id);
    // The result has to be copied first, because a released id is unknown to poll.
    Fetch::release(id);
    return job;
  }
  Fetch::Id halfDownloaded(const std::string& dest) {
    const Fetch::Id id = Fetch::download(peer.url("/slow"), dest);
    // The peer sends 2000 of the 4000 bytes and stalls, so progress stops at exactly 0.5.
    EXPECT_TRUE(eventually([&] { return Fetch::poll(id).progress == 0.5; }));
    return id;
  }

  TempGameFiles files;
  HttpPeer peer;
  TempAddresses addresses;
};

TEST_F(Fetching, CarriesEachKindOfJob) {
  const Fetch::Id got = Fetch::get(peer.url("/page"));
  EXPECT_EQ(ended(got).body, "page");
  EXPECT_EQ(Fetch::poll(got).err, "unknown job");
  EXPECT_THAT(ended(Fetch::get(peer.url("/none"))).err, testing::StartsWith("HTTP 404"));

  const FetchJob posted = ended(Fetch::post(peer.url("/page"), "log", {.contentType = "text/plain"}));
  // The page answers with a body, but a post does not hand it on.
  EXPECT_TRUE(posted.ok() && posted.body.empty());
  EXPECT_EQ(peer.requests().back().body, "log");

  const FetchJob refused = ended(Fetch::request(peer.url("/none"), {"DELETE"}));
  // For request any HTTP answer counts as success and the caller reads the code, whereas get turns
  // the same 404 into an error.
  EXPECT_TRUE(refused.ok());
  EXPECT_EQ(refused.code, 404);
  EXPECT_EQ(refused.body, "no such page");
  EXPECT_FALSE(Fetch::busy());
}

TEST_F(Fetching, ShowsTheProgressOfADownloadWhoseFileAppearsWhole) {
  const Fetch::Id id = halfDownloaded("new/folder/file");
  EXPECT_TRUE(Fetch::busy());
  // Half the bytes are here, but nothing may show under the final name yet.
  EXPECT_FALSE(files.saves.info("new/folder/file"));
  peer.letGo();
  const FetchJob job = ended(id);
  EXPECT_EQ(job.progress, 1);
  EXPECT_EQ(files.saves.read(job.path)->size(), 4000u);
}

TEST_F(Fetching, LeavesNoFileOfADownloadThatBringsNone) {
  peer.on("/same", {304});
  peer.on("/empty", {200, "", {{"ETag", "nothing"}}});
  files.saves.put("file", "stale");
  EXPECT_TRUE(ended(Fetch::download(peer.url("/same"), "file", {.etagRel = "tag"})).notModified);
  EXPECT_EQ(ended(Fetch::download(peer.url("/empty"), "file", {.etagRel = "tag"})).err, "empty download");
  // Neither the file nor its tag may lead out of the save folder.
  EXPECT_FALSE(ended(Fetch::download(peer.url("/page"), "../file")).ok());
  EXPECT_FALSE(ended(Fetch::download(peer.url("/page"), "file", {.etagRel = "../tag"})).ok());
  // The stale file from the start must be gone as well, and no tag may have been written.
  EXPECT_THAT(files.saves.list(""), ElementsAre());
}

TEST_F(Fetching, StopsACancelledDownloadWhichNeverLandsOnItsSuccessor) {
  const Fetch::Id first = halfDownloaded("file");
  Fetch::cancel(first);
  // Cancelling also clears away what had been downloaded so far.
  EXPECT_TRUE(eventually([&] { return files.saves.list("").empty(); }));
  EXPECT_TRUE(ended(Fetch::download(peer.url("/page"), "file")).ok());
  // Lets the rest of the first answer go, so that the cancelled job has its chance to overwrite
  // the successor's file before it is read.
  peer.letGo();
  Fetch::shutdown();
  EXPECT_EQ(ended(first).status, Status::cancelled);
  EXPECT_EQ(*files.saves.read("file"), "page");
}

TEST_F(Fetching, FinishesAJobThatWasOnlyReleased) {
  // Releasing gives up the id only; the download itself goes on.
  Fetch::release(halfDownloaded("file"));
  peer.letGo();
  EXPECT_TRUE(eventually([&] { return files.saves.info("file").has_value(); }));
}

TEST_F(Fetching, RunsThreeAtATimeAndShutsDownWithoutWaitingForThem) {
  for (const char* dest : {"a", "b", "c"}) Fetch::release(halfDownloaded(dest));
  // Three stalled downloads take up every place, so this one waits and is cancelled without
  // reaching the peer, which counts three requests.
  const Fetch::Id queued = Fetch::get(peer.url("/page"));
  Fetch::shutdown();
  EXPECT_EQ(ended(queued).status, Status::cancelled);
  EXPECT_EQ(peer.requests().size(), 3u);
  EXPECT_THAT(files.saves.list(""), ElementsAre());
  // Shutting down is not final: a new job starts the work again.
  EXPECT_TRUE(ended(Fetch::get(peer.url("/page"))).ok());
}

TEST_F(Fetching, GoesOnAfterJobsThatRaise) {
  files.saves.put("taken", "by a file");
  // The parent is a file, so no folder can be made there. Four rounds are one more than the jobs
  // that run at a time, so if each failure cost a place, none would be left for the last get.
  for (int round = 0; round < 4; round++) EXPECT_FALSE(ended(Fetch::download(peer.url("/page"), "taken/file")).ok());
  EXPECT_TRUE(ended(Fetch::get(peer.url("/page"))).ok());
}

}  // namespace
}  // namespace kirvane
