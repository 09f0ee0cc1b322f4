/*
 * Keeps a short list of failure reports in memory and mirrors it to one JSON file. The constructor
 * restores the list, or starts empty when the file fails a check. After that, add and prune
 * rewrite the file whenever they change the list, while a status changed through find or entries
 * reaches it only when write is called.
 */
#include "services/diagnostics/DiagnosticsSpool.h"

#include <algorithm>

namespace kirvane {

namespace {

const std::string SPOOL_FILE = "diagnostics/client-queue-v1.json";
constexpr int SPOOL_SCHEMA = 1;
constexpr size_t MOST_RECORDS = 6, SPOOL_BUDGET = 98304;  // six of the longest reports take a quarter of it
constexpr int64_t LIFETIME = 7 * 24 * 60 * 60, LIFETIME_ONCE_SENT = 600, DUPLICATE_WINDOW = 600, CLOCK_SLACK = 300;

// The tuple holds references into the report, so it must not outlive it. Phase, mode and the
// recent events are left out, so reports that differ only there count as the same failure.
auto fingerprint(const DiagnosticsReport& report) {
  return std::tie(report.game, report.build, report.reason, report.source, report.context.zone,
                  report.context.partySize);
}

}  // namespace

DiagnosticsSpool::DiagnosticsSpool(FileStore& files, int64_t now) : files_(files) {
  // A late bad record makes load fail after earlier ones were already added, hence the clearing.
  if (!load(now)) entries_.clear();
}

bool DiagnosticsSpool::load(int64_t now) {
  using Type = StrictJson::Type;
  // A missing file becomes an empty text, which the parser refuses.
  const auto json = StrictJson::parse(files_.read(SPOOL_FILE, SPOOL_BUDGET + 1).valueOr(""), SPOOL_BUDGET);
  if (!json || !json->hasExactly({"schema_version", "records"}) || (*json)["schema_version"].number != SPOOL_SCHEMA)
    return false;
  const StrictJson& records = (*json)["records"];
  if (records.type != Type::array || records.elements.size() > MOST_RECORDS) return false;
  for (const StrictJson& record : records.elements) {
    const StrictJson &created = record["created"], &sent = record["sent"];
    const auto payload = DiagnosticsContract::read(record["payload"]);
    // Indexing a missing member gives a null value, so the reads above are harmless before this
    // check. A repeated report id spoils the whole file.
    if (!record.hasExactly({"created", "sent", "payload"}) || created.type != Type::number || created.number < 0 ||
        created.number > now + CLOCK_SLACK || sent.type != Type::boolean || !payload || find(payload->reportId))
      return false;
    entries_.push_back({*payload, created.number, sent.flag ? ReportStatus::sent : ReportStatus::queued});
  }
  return true;
}

void DiagnosticsSpool::write() const {
  std::string records;
  for (const Entry& entry : entries_)
    records += std::string(records.empty() ? "" : ",") + R"({"created":)" + std::to_string(entry.created) +
               R"(,"sent":)" + (entry.status == ReportStatus::sent ? "true" : "false") + R"(,"payload":)" +
               DiagnosticsContract::encode(entry.payload).value() + "}";
  // Without the file the reports are still sent in this run.
  if (files_.createFolder(parentOf(SPOOL_FILE)))
    static_cast<void>(files_.write(
        SPOOL_FILE, R"({"schema_version":)" + std::to_string(SPOOL_SCHEMA) + R"(,"records":[)" + records + "]}"));
}

void DiagnosticsSpool::prune(int64_t now) {
  const auto hasExpired = [now](const Entry& entry) {
    // A sent report aged 600 seconds stays and goes at 601; the other states get seven days.
    return now - entry.created > (entry.status == ReportStatus::sent ? LIFETIME_ONCE_SENT : LIFETIME);
  };
  if (std::erase_if(entries_, hasExpired)) write();
}

// Pruning first frees places, and the duplicate search precedes the capacity test, so a repeat
// still gets its id when the list is full. With an entry created at 1000, the same failure at 1600
// returns the old id, and at 1601 it needs a new entry.
std::optional<std::string> DiagnosticsSpool::add(const DiagnosticsReport& report, int64_t now) {
  prune(now);
  for (const Entry& entry : entries_)
    if (now - entry.created <= DUPLICATE_WINDOW && fingerprint(entry.payload) == fingerprint(report))
      return entry.payload.reportId;
  if (entries_.size() >= MOST_RECORDS || !DiagnosticsContract::valid(report)) return std::nullopt;
  entries_.push_back({report, now});
  write();
  return report.reportId;
}

// The pointer leads into the vector, so adding or pruning entries can invalidate it.
DiagnosticsSpool::Entry* DiagnosticsSpool::find(const std::string& reportId) {
  const auto found = std::ranges::find(entries_, reportId, [](const Entry& entry) { return entry.payload.reportId; });
  return found == entries_.end() ? nullptr : &*found;
}

}  // namespace kirvane
