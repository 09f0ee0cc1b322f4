/*
 * Keeps a short trail of events for each online client, turns a client's failure into one report,
 * and uploads the reports one at a time. `observe` fills the trail, and `failure` closes it and
 * puts the report into the spool. From then on `update`, called once a frame, moves the report
 * along: it collects a finished upload, notes what was delivered, prunes the spool and starts the
 * next upload that is due. The worker thread gets copies of what it needs and hands back one bool
 * through a channel, so the spool is touched only by the caller's thread.
 */
#include "services/diagnostics/ClientDiagnostics.h"

#include "base/text/DateTime.h"
#include "host/Channel.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/net/Addresses.h"
#include "host/net/HostHttp.h"
#include "host/net/HttpWorkers.h"
#include "host/system/SecureRandom.h"
#include "services/diagnostics/ErrorCategory.h"

namespace kirvane {

namespace {

using Contract = DiagnosticsContract;

constexpr int MOST_ATTEMPTS = 3;
// Seconds to wait after the first and the second failed attempt. There is one pause fewer than
// attempts, since nothing follows the last.
constexpr int64_t PAUSES[MOST_ATTEMPTS - 1] = {30, 120};

// A release id that breaks the contract would make every report invalid, so it gives way to
// "unpackaged", which fits.
std::string buildId() {
  const std::string release = environment("QUENVIK_VARDEL_RELEASE_ID").value_or("");
  return Contract::build(release) ? release : "unpackaged";
}

// The names are compared exactly. An empty system name counts as "quest", just as "Android" does,
// and an unlisted one becomes "other".
const char* platformCode(std::string_view system) {
  constexpr std::pair<std::string_view, const char*> CODES[] = {
      {"Windows", "windows"}, {"Linux", "linux"}, {"OS X", "macos"}, {"Android", "quest"}, {"", "quest"}};
  for (const auto& [name, code] : CODES)
    if (name == system) return code;
  return "other";
}

// Only an admitted client is told apart further, by its mode. A state not listed here gives
// "unknown", which the contract accepts.
const char* phaseOf(const std::string& state, const std::string& mode) {
  if (state == "idle") return "connect";
  if (state == "admitting") return "admission";
  if (state == "handoff") return "handoff";
  if (state == "admitted") return mode == "battle" ? "battle" : "world";
  return "unknown";
}

std::optional<std::string> cleanZone(const std::optional<std::string>& zone) {
  return zone && Contract::zone(*zone) ? zone : std::nullopt;
}

// One unfit field would make the whole report invalid, so each is replaced or left out here and
// the rest can still be sent.
DiagnosticsReport::Context cleanContext(DiagnosticsReport::Context context) {
  context.zone = cleanZone(context.zone);
  if (!Contract::modes.contains(context.mode)) context.mode = "unknown";
  if (context.partySize < 0 || context.partySize > Contract::LARGEST_PARTY) context.partySize.reset();
  return context;
}

// Runs on the worker. Only an exact acknowledgement of this very report counts as delivered. The
// try block spans the whole function, so a report that does not encode, whose `value()` then
// throws, ends as false too.
bool deliver(const std::string& endpoint, const DiagnosticsReport& report, std::stop_token stop) try {
  const HttpOptions options{.userAgent = HostHttp::DIAGNOSTICS_AGENT,
                            .contentType = "application/json",
                            .maxSeconds = HostHttp::DIAGNOSTICS_SECONDS,
                            .stop = std::move(stop)};
  const auto reply = HostHttp::httpPostStatus(endpoint, Contract::encode(report).value(), options, true);
  return reply && Contract::ack(reply->body, reply->status, report.reportId);
} catch (const std::exception&) {
  return false;
}

}  // namespace

struct ClientDiagnostics::Upload {
  std::string reportId;
  // Shared with the task, which can therefore still push its result after this upload has been
  // dropped.
  std::shared_ptr<Channel<bool>> stored = std::make_shared<Channel<bool>>();
  HttpWorkers worker{"diagnostics", 1};
};

ClientDiagnostics& ClientDiagnostics::shared() {
  // The object is never destroyed, so at the end of the program it is `shutdown` that stops a
  // running upload.
  static auto& diagnostics = *new ClientDiagnostics(Files::game(), wallClockSeconds);
  return diagnostics;
}

ClientDiagnostics::ClientDiagnostics(FileStore& files, std::function<int64_t()> now)
    : files_(files), now_(std::move(now)), endpoint_(Addresses::current().diagnosticsEndpoint), build_(buildId()) {}

// Defaulted here because `Upload` is complete only in this source file, and the unique_ptr needs
// that to delete it.
ClientDiagnostics::~ClientDiagnostics() = default;

DiagnosticsSpool& ClientDiagnostics::spool() {
  // The spool is opened at its first use, not when the object is made.
  if (!spool_) spool_.emplace(files_, now_());
  return *spool_;
}

void ClientDiagnostics::observe(DiagnosticsTrail& client, const std::string& kind,
                                const std::optional<std::string>& zone) const {
  // Once the client has its report, the trail is closed.
  if (!Contract::kinds.contains(kind) || client.reportId_) return;
  auto& events = client.events_;
  const DiagnosticsTrail::Event event{kind, now_(), cleanZone(zone)};
  // Only a direct repeat is dropped: entering the same zone twice in a row is one event, but going
  // away and coming back makes three.
  if (kind == "map" && !events.empty() && events.back().kind == kind && events.back().zone == event.zone) return;
  events.push_back(event);
  if (events.size() > Contract::MOST_EVENTS) events.pop_front();
}

std::optional<std::string> ClientDiagnostics::failure(DiagnosticsTrail& client, const Failed& failed) {
  // Later calls return the first id again. Without an endpoint there is none to return.
  if (client.reportId_ || endpoint_.empty()) return client.reportId_;
  const auto id = randomUuid();
  if (!id) return std::nullopt;
  const DiagnosticsReport::Context context = cleanContext(failed.context);
  // This must come before the id is set, since `observe` ignores a client that has one. It makes
  // the disconnect the last event of the trail.
  observe(client, "disconnect", context.zone);
  const bool neverConnected = failed.fallbackReason.empty() && failed.state == "idle";
  const ErrorCategory category =
      errorCategory(failed.error, failed.game == "orvo" ? "AuthoritativeClient2" : "AuthoritativeClient",
                    neverConnected ? "connect_failed" : failed.fallbackReason);

  // One reading of the clock serves for the time of the report and for all ages, so they fit
  // together.
  const int64_t now = now_();
  DiagnosticsReport report{.reportId = *id,
                           .occurredAt = DateTime::inUtc("%Y-%m-%dT%H:%M:%SZ", now),
                           .build = build_,
                           .game = Contract::games.contains(failed.game) ? failed.game : "unknown",
                           .platform = platformCode(operatingSystem()),
                           .phase = phaseOf(failed.state, context.mode),
                           .reason = category.reason,
                           .source = category.source,
                           .context = context};
  // Ages never rise along the list, whatever was done to the clock meanwhile.
  int oldest = Contract::OLDEST_AGE_MS;
  // With `now` at 200, events at 100 and 160 get the ages 100000 and 40000. If the clock was set
  // back and the second event stands at 90, its age of 110000 exceeds the one before and it is
  // left out. The bound also makes the cast to int fit.
  for (const auto& event : client.events_)
    if (const int64_t age = (now - event.at) * 1000; age >= 0 && age <= oldest)
      report.events.push_back({event.kind, oldest = static_cast<int>(age), event.zone});
  // If the spool takes no report, the id stays unset and a later call tries again.
  return client.reportId_ = spool().add(report, now);
}

ReportStatus ClientDiagnostics::status(const std::optional<std::string>& reportId) {
  if (!reportId) return ReportStatus::failed;
  if (delivered_.contains(*reportId)) return ReportStatus::sent;
  const auto* entry = spool().find(*reportId);
  return entry ? entry->status : ReportStatus::failed;
}

void ClientDiagnostics::update() {
  if (endpoint_.empty() || spool().entries().empty()) return;
  const int64_t now = now_();
  collectUpload();
  // The ids are noted before pruning, after which the spool may no longer know them.
  for (const auto& entry : spool().entries())
    if (entry.status == ReportStatus::sent) delivered_.insert(entry.payload.reportId);
  spool().prune(now);
  // `startUpload` fills `upload_`, so at most one entry starts and the others wait for a later
  // frame.
  for (auto& entry : spool().entries())
    if (!upload_ && entry.status == ReportStatus::queued && entry.nextAt <= now) startUpload(entry);
}

void ClientDiagnostics::startUpload(DiagnosticsSpool::Entry& entry) {
  // Counted at the start, so `collectUpload` finds at least 1 and can use the count minus one as
  // an index.
  entry.attempts++;
  entry.status = ReportStatus::sending;
  upload_.reset(new Upload{entry.payload.reportId});
  // Without a worker the attempt is recorded as failed at once, and the next `collectUpload`
  // handles it like any other failure.
  if (!upload_->worker.any()) return upload_->stored->push(false);
  const std::stop_source stop;
  upload_->worker.run(stop, [endpoint = endpoint_, report = entry.payload, stop, stored = upload_->stored] {
    stored->push(deliver(endpoint, report, stop.get_token()));
  });
}

void ClientDiagnostics::collectUpload() {
  const auto stored = upload_ ? upload_->stored->pop() : std::nullopt;
  if (!stored) return;
  // The exchange frees the place for the next upload, while the old one lives until its id has
  // been used. The entry is looked up by id, because pruning may have removed it since the start.
  auto* entry = spool().find(std::exchange(upload_, nullptr)->reportId);
  if (!entry) return;  // it has expired meanwhile
  if (*stored) {
    entry->status = ReportStatus::sent;
    // Written at once, so that a later run does not send the report again.
    spool().write();
  } else if (entry->attempts < MOST_ATTEMPTS) {
    entry->status = ReportStatus::queued;
    // After the first attempt this waits 30 seconds, after the second 120. The third failure is
    // final.
    entry->nextAt = now_() + PAUSES[entry->attempts - 1];
  } else {
    entry->status = ReportStatus::failed;
  }
}

void ClientDiagnostics::shutdown() {
  // A result that has already arrived is still recorded before the upload is dropped.
  collectUpload();
  upload_.reset();
}

}  // namespace kirvane
