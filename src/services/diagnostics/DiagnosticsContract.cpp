/*
 * Lays down what a diagnostics report may hold and turns reports into JSON and back. `valid`
 * checks each field against a closed list, a range or a form, and `encode` gives no text for a
 * report that fails. Reading goes the same way in reverse: `decode` parses, and `read` fills a
 * report without checking it, encodes it again and accepts it only if the result equals the input.
 * Hence `reportJson` alone defines the shape, and a change there changes what is accepted as well.
 * `ack` compares the server's reply in the same manner. Nothing here keeps any state.
 */
#include "services/diagnostics/DiagnosticsContract.h"

#include <algorithm>
#include <chrono>

#include "base/text/Ascii.h"

namespace kirvane {

namespace {

using Report = DiagnosticsReport;

// A report with another number is refused on reading, since encoding it again always puts this one
// in.
constexpr int REPORT_SCHEMA = 1;
constexpr size_t LONGEST_ZONE = 64, LONGEST_BUILD = 96, LONGEST_ACK = 256;

// Both ends belong to the range.
bool inRange(int value, int least, int most) {
  return value >= least && value <= most;
}

// In a form 9 stands for a digit, x for a hexadecimal one in lower case, y for one of 8 to b, and all else for itself.
bool hasForm(std::string_view text, std::string_view form) {
  // Texts of different lengths are never equal, so a form also fixes the length, and nothing may
  // stand before or after it.
  return std::ranges::equal(text, form, [](char c, char wanted) {
    if (wanted == '9') return isDigit(c);
    if (wanted == 'x') return isDigit(c) || inRange(c, 'a', 'f');
    if (wanted == 'y') return c == '8' || c == '9' || c == 'a' || c == 'b';
    return c == wanted;
  });
}

// A missing zone is fine, but an empty text is not.
bool noneOrZone(const std::optional<std::string>& zone) {
  return !zone || DiagnosticsContract::zone(*zone);
}

// Writes every key, even for a zone, party size or starter flag that is absent. `read` compares
// whole texts, so leaving a key out would make such reports unreadable.
StrictJson reportJson(const Report& report) {
  std::vector<StrictJson> events;
  for (const Report::Event& event : report.events)
    events.push_back(StrictJson::object({{"kind", event.kind}, {"age_ms", event.ageMs}, {"zone", event.zone}}));
  const Report::Context& context = report.context;
  return StrictJson::object(
      {{"schema_version", REPORT_SCHEMA},
       {"report_id", report.reportId},
       {"occurred_at", report.occurredAt},
       {"build", report.build},
       {"game", report.game},
       {"platform", report.platform},
       {"phase", report.phase},
       {"reason", report.reason},
       {"source", StrictJson::object({{"module", report.source.module}, {"line", report.source.line}})},
       {"context", StrictJson::object({{"zone", context.zone},
                                       {"mode", context.mode},
                                       {"party_size", context.partySize},
                                       {"starter_required", context.starterRequired}})},
       {"events", StrictJson::array(std::move(events))}});
}

// Only null is told apart here. A value of the wrong kind passes through and shows up when `read`
// compares the texts.
template <class T, class Held>
std::optional<T> unlessNull(const StrictJson& json, Held StrictJson::*member) {
  return json.type == StrictJson::Type::null ? std::nullopt : std::optional<T>(json.*member);
}

}  // namespace

// These lists are closed: a code that is missing here makes the whole report invalid. All but
// `platforms` and `kinds` hold "unknown" for what cannot be sorted, and `platforms` has "other"
// instead.
const DiagnosticsContract::Codes DiagnosticsContract::games{"oxa", "orvo", "unknown"};
const DiagnosticsContract::Codes DiagnosticsContract::platforms{"windows", "android", "quest",
                                                                "linux",   "macos",   "other"};
const DiagnosticsContract::Codes DiagnosticsContract::phases{"native_login", "connect", "admission", "world",
                                                             "battle",       "handoff", "unknown"};
const DiagnosticsContract::Codes DiagnosticsContract::reasons{
    "admission_rejected", "request_failed", "connect_failed",        "connection_closed",
    "connection_reset",   "timeout",        "heartbeat_failed",      "session_replaced",
    "protocol_error",     "lua_error",      "authentication_failed", "rate_limited",
    "server_unavailable", "unknown"};
const DiagnosticsContract::Codes DiagnosticsContract::modules{
    "AuthoritativeClient", "AuthoritativeClient2", "Game", "Game2", "Transport", "Launcher", "unknown"};
const DiagnosticsContract::Codes DiagnosticsContract::modes{"world", "battle", "dialog", "loading", "unknown"};
// There is no fallback among the kinds, so an event that fits none cannot be reported.
const DiagnosticsContract::Codes DiagnosticsContract::kinds{"connect", "admitted",   "map",  "handoff",
                                                            "battle",  "disconnect", "error"};

bool DiagnosticsContract::zone(std::string_view text) {
  // The test for emptiness comes first because `text[0]` is read after it. Comparing with the
  // upper-case form refuses small letters: "HARBOR" passes and "Harbor" does not.
  return !text.empty() && text.size() <= LONGEST_ZONE && isLetter(text[0]) && std::ranges::all_of(text, isNamePart) &&
         upperCase(text) == text;
}

bool DiagnosticsContract::build(std::string_view text) {
  // Unlike a zone, a build may start with a digit and hold dots and dashes, but no capitals.
  // "v2-a" passes, while "V2" and ".v2" do not.
  return !text.empty() && text.size() <= LONGEST_BUILD && (isLetter(text[0]) || isDigit(text[0])) &&
         std::ranges::all_of(text, [](char c) { return isNamePart(c) || c == '.' || c == '-'; }) &&
         lowerCase(text) == text;
}

bool DiagnosticsContract::uuid(std::string_view text) {
  // The fixed 4 and the y are the version and variant marks of a random UUID. Capitals are
  // refused, so each id has only one spelling.
  return hasForm(text, "xxxxxxxx-xxxx-4xxx-yxxx-xxxxxxxxxxxx");
}

bool DiagnosticsContract::timestamp(std::string_view text) {
  // This has to come first: it makes sure that every piece cut out below consists of digits, so
  // `std::stoi` cannot throw.
  if (!hasForm(text, "9999-99-99T99:99:99Z")) return false;
  const auto at = [&](size_t start, size_t digits = 2) { return std::stoi(std::string(text.substr(start, digits))); };
  const int year = at(0, 4), month = at(5), day = at(8), hour = at(11), minute = at(14), second = at(17);
  // The calendar check knows the length of each month and refuses 30 February. A leap second,
  // written as 60, is refused as well.
  return year >= 1970 && (std::chrono::year(year) / month / day).ok() && hour < 24 && minute < 60 && second < 60;
}

bool DiagnosticsContract::valid(const Report& report) {
  // The limit tightens with each event, which forces the order from oldest to newest. Within the
  // limit, the ages 5000, 2000, 2000 pass, while 5000, 6000 fail at the second event.
  int oldest = OLDEST_AGE_MS;
  for (const Report::Event& event : report.events) {
    if (!kinds.contains(event.kind) || !inRange(event.ageMs, 0, oldest) || !noneOrZone(event.zone)) return false;
    oldest = event.ageMs;
  }
  const Report::Context& context = report.context;
  // A party size that is absent is checked as 0, which lies within the range.
  return report.events.size() <= MOST_EVENTS && uuid(report.reportId) && timestamp(report.occurredAt) &&
         build(report.build) && games.contains(report.game) && platforms.contains(report.platform) &&
         phases.contains(report.phase) && reasons.contains(report.reason) && modules.contains(report.source.module) &&
         inRange(report.source.line, 0, LAST_LINE) && noneOrZone(context.zone) && modes.contains(context.mode) &&
         inRange(context.partySize.value_or(0), 0, LARGEST_PARTY);
}

// The longest valid report is far below MAX_BODY.
std::optional<std::string> DiagnosticsContract::encode(const Report& report) {
  return valid(report) ? reportJson(report).encode() : std::nullopt;
}

// The fields are taken as they come, without looking at their kind. The comparison at the end
// decides whether they were right.
std::optional<Report> DiagnosticsContract::read(const StrictJson& json) {
  const StrictJson &source = json["source"], &context = json["context"];
  Report report{json["report_id"].text,
                json["occurred_at"].text,
                json["build"].text,
                json["game"].text,
                json["platform"].text,
                json["phase"].text,
                json["reason"].text,
                {source["module"].text, static_cast<int>(source["line"].number)},
                {unlessNull<std::string>(context["zone"], &StrictJson::text), context["mode"].text,
                 unlessNull<int>(context["party_size"], &StrictJson::number),
                 unlessNull<bool>(context["starter_required"], &StrictJson::flag)}};
  for (const StrictJson& event : json["events"].elements)
    report.events.push_back({event["kind"].text, static_cast<int>(event["age_ms"].number),
                             unlessNull<std::string>(event["zone"], &StrictJson::text)});
  // A key too many or too few, a value of another kind and a number that does not fit all give another text.
  const auto text = encode(report);
  // An `age_ms` of 12.5 is cut to 12 above, so the new text differs from the old one and the
  // report is refused.
  return text && text == json.encode() ? std::optional(report) : std::nullopt;
}

std::optional<Report> DiagnosticsContract::decode(std::string_view text) {
  // The size limit is handed to the parser, and what does not parse gives nothing.
  const auto json = StrictJson::parse(text, MAX_BODY);
  return json ? read(*json) : std::nullopt;
}

bool DiagnosticsContract::ack(std::string_view reply, int status, const std::string& reportId) {
  const auto json = StrictJson::parse(reply, LONGEST_ACK);
  // The reply must hold exactly these three values, with the id of the report that was sent. An
  // acknowledgement of another report, an additional key or a status other than 200 and 201 does
  // not count, and the caller then treats the attempt as failed.
  return (status == 200 || status == 201) && uuid(reportId) && json &&
         json->encode() == StrictJson::object({{"ok", true}, {"stored", true}, {"report_id", reportId}}).encode();
}

}  // namespace kirvane
