/*
 * Drives failure reports from a client's event trail through the spool file to a local HTTPS peer,
 * with a clock that the tests move by hand. A failure is first written to the spool, then update
 * sends it and status tells how far it got, so rebuilding the diagnostics over the same files
 * plays a program restart. The last test covers the separate path that opens the issue form in a
 * browser or copies its link.
 */
#include "services/diagnostics/ClientDiagnostics.h"

#include <gmock/gmock.h>

#include "host/system/Desktop.h"
#include "services/diagnostics/IssueReport.h"
#include "support/SampleReport.h"
#include "support/StandIns.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

constexpr const char* SPOOL = "diagnostics/client-queue-v1.json";
constexpr int64_t NOON = 1709294400;  // of the sample report

struct Reports : testing::Test {
  Reports() { restart(); }
  // Replaces the object but keeps the files, so only what was spooled carries over. The clock
  // reads now at each call.
  void restart() {
    diagnostics.emplace(files, [this] { return now; });
  }
  // Uses a new trail each time, so a repeat can be recognised only by what the diagnostics hold.
  std::optional<std::string> failIn(const std::string& zone) {
    DiagnosticsTrail client;
    return diagnostics->failure(client, {.game = "orvo", .state = "idle", .context = {zone}});
  }
  ReportStatus afterAttempt(const std::optional<std::string>& id) {
    // Sending goes on in the background, so update is called again until the status leaves
    // sending.
    EXPECT_TRUE(eventually([&] { return diagnostics->update(), diagnostics->status(id) != ReportStatus::sending; }));
    return diagnostics->status(id);
  }
  DiagnosticsReport spooled() { return DiagnosticsSpool(files, now).entries().at(0).payload; }

  HttpPeer peer{HttpPeer::Speaks::https};
  TempAddresses addresses{
      {.diagnosticsEndpoint = peer.url(DIAGNOSTICS_PATH), .trustedCertificate = peer.certificateFile()}};
  // The space makes this id unfit, and the reports then carry the build "unpackaged" found in the
  // sample.
  TempVariable release{"QUENVIK_VARDEL_RELEASE_ID", "Not Fit"};
  MemoryStore files;
  int64_t now = NOON;
  // Declared last and so destroyed first, while the files, clock and peer it uses still exist.
  std::optional<ClientDiagnostics> diagnostics;
};

TEST_F(Reports, SurviveARestartAndArriveOnceInTheirExactText) {
  DiagnosticsTrail client;
  // 65 seconds before the failure, which gives the event the age of 65000 ms in the sample.
  now = NOON - 65;
  diagnostics->observe(client, "connect");
  now = NOON;
  const ClientDiagnostics::Failed failed{
      "oxa", "admitted", "Transport.lua:0: OXA's token timed out", {"ZONE_A", "world", 3}};
  const auto id = diagnostics->failure(client, failed);
  ASSERT_TRUE(id);
  // A trail that has already failed gives its first id again, even for another game.
  EXPECT_EQ(diagnostics->failure(client, {.game = "orvo"}), id);

  restart();
  peer.answer(DIAGNOSTICS_PATH, acknowledge);
  EXPECT_EQ(afterAttempt(id), ReportStatus::sent);
  restart();
  EXPECT_EQ(afterAttempt(id), ReportStatus::sent);
  // After more than ten minutes the sent record leaves the spool, but its status can still be
  // asked for.
  now += 601;
  EXPECT_EQ(afterAttempt(id), ReportStatus::sent);
  EXPECT_EQ(*files.read(SPOOL), R"({"schema_version":1,"records":[]})");

  ASSERT_EQ(peer.requests().size(), 1u);
  std::string expected = SAMPLE_REPORT;
  EXPECT_EQ(peer.requests()[0].body, expected.replace(expected.find("00000000-"), id->size(), *id));
  EXPECT_EQ(peer.requests()[0].headers.at("user-agent"), "quenvik-client-diagnostics");
}

TEST_F(Reports, AreTriedThreeTimesInEachRunForAWeek) {
  // A 200 whose body is no proper acknowledgement counts as a failed attempt.
  peer.on(DIAGNOSTICS_PATH, {200, R"({"ok":true})"});
  const auto id = failIn("A");
  // The waits add up to attempts at 0, 30 and 150 seconds. One second before each retry nothing is
  // sent, and after the third attempt this run gives up.
  const std::tuple<int, size_t, ReportStatus> steps[] = {{0, 1, ReportStatus::queued}, {29, 1, ReportStatus::queued},
                                                         {1, 2, ReportStatus::queued}, {119, 2, ReportStatus::queued},
                                                         {1, 3, ReportStatus::failed}, {9999, 3, ReportStatus::failed}};
  for (const auto& [later, attempts, status] : steps) {
    now += later;
    EXPECT_EQ(afterAttempt(id), status);
    EXPECT_EQ(peer.requests().size(), attempts);
  }
  // A restart allows new attempts, hence the fourth request. One second past a week the report
  // fails without a fifth.
  restart();
  EXPECT_EQ(afterAttempt(id), ReportStatus::queued);
  now = NOON + 604801;
  EXPECT_EQ(afterAttempt(id), ReportStatus::failed);
  EXPECT_EQ(peer.requests().size(), 4u);
}

TEST_F(Reports, OfTheSameFailureAreOneAndSixAreAllThatWait) {
  const auto first = failIn("A");
  now += 600;
  EXPECT_EQ(failIn("A"), first);
  // The ten minutes count from the first report and are not extended by the repeat at 600 seconds.
  // With this second A and B to E, six are waiting and F is refused.
  now += 1;
  EXPECT_NE(failIn("A"), first);
  for (const char* zone : {"B", "C", "D", "E"}) EXPECT_TRUE(failIn(zone));
  EXPECT_FALSE(failIn("F"));
  EXPECT_EQ(diagnostics->status({}), ReportStatus::failed);
}

TEST_F(Reports, TellTheLatestEventsAndOnlyWhatFitsTheContract) {
  DiagnosticsTrail client;
  diagnostics->observe(client, "connect");
  diagnostics->observe(client, "admitted");
  // One second over an hour, so both earlier events are too old to be told.
  now += 3601;
  diagnostics->observe(client, "gossip");
  for (const char* zone : {"A", "A", "my home", "nor this"}) diagnostics->observe(client, "map", zone);
  for (int i = 0; i < 20; i++) diagnostics->observe(client, "battle");
  ASSERT_TRUE(diagnostics->failure(client, {"tulm", "idle", "", {"my home", "flying", 9, true}}));
  const DiagnosticsReport report = spooled();
  // The repeated A counts once, the two unfit zones become one event without a zone, 20 battles
  // follow and the failure adds its own: 1 + 1 + 20 + 1 = 23.
  ASSERT_EQ(report.events.size(), 23u);
  EXPECT_EQ(report.events[0].zone, "A");
  EXPECT_EQ(report.events[1].zone, std::nullopt);
  EXPECT_EQ(report.game + " " + report.phase + " " + report.reason, "unknown connect connect_failed");
  EXPECT_FALSE(report.context.zone || report.context.partySize);
}

TEST_F(Reports, InASpoolWithAnyFaultAreAllLeftOut) {
  const auto record = [](int64_t created, const std::string& rest = R"(,"sent":false)") {
    return R"({"created":)" + std::to_string(created) + rest + R"(,"payload":)" + SAMPLE_REPORT + "}";
  };
  // A record may lie up to 300 seconds in the future. A duplicate, a wrong type or an extra key
  // empties the whole spool, even beside a good record.
  const std::pair<std::string, size_t> cases[] = {
      {record(NOON + 300), 1},   {record(NOON + 301), 0},           {record(NOON) + "," + record(NOON), 0},
      {record(NOON) + ",{}", 0}, {record(NOON, R"(,"sent":0)"), 0}, {record(NOON, R"(,"sent":false,"more":1)"), 0}};
  must(files.createFolder("diagnostics"));
  for (const auto& [records, count] : cases) {
    must(files.write(SPOOL, R"({"schema_version":1,"records":[)" + records + "]}"));
    EXPECT_EQ(DiagnosticsSpool(files, now).entries().size(), count) << records.substr(0, 50);
  }
}

TEST_F(Reports, AreNotMadeWithoutAnEndpoint) {
  Addresses::use({});
  restart();
  EXPECT_FALSE(failIn("A"));
  EXPECT_TRUE(files.list("").empty());
}

TEST(IssueReport, GoesToTheBrowserOrElseToTheClipboard) {
  const std::string form = "https://forms.invalid/?a=$b";
  const TempAddresses addresses({.issueForm = form});
  StandIns programs;
  TestWindow::open();
  // No browser program has been added yet, so the link goes to the clipboard.
  EXPECT_EQ(IssueReport::open().message, "Could not open a browser. Link copied: " + form);
  EXPECT_EQ(clipboardText(), form);
  programs.add("xdg-open");
  EXPECT_EQ(IssueReport::open().outcome, IssueReport::Outcome::opened);
  // The $b must arrive unexpanded, as one argument. The program runs on its own, so its arguments
  // may come late.
  EXPECT_TRUE(eventually([&] { return programs.argumentsOf("xdg-open") == std::vector{form}; }));

  Addresses::use({});
  EXPECT_EQ(IssueReport::open().outcome, IssueReport::Outcome::unavailable);
  EXPECT_EQ(IssueReport::open().message, "");
}

}  // namespace
}  // namespace kirvane
