/*
 * Writes two text logs into the game's file store. Events pass through redaction into a bounded
 * list, and maybeFlush writes that list out under a line that identifies the build; all of this is
 * idle unless the marker file exists. Uncaught errors take a separate path that needs no marker
 * and goes to the file at once.
 */
#include "services/diagnostics/SwitchDiagnostics.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/text/Ascii.h"
#include "base/text/DateTime.h"
#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Environment.h"
#include "host/Files.h"
#include "host/Joystick.h"

namespace kirvane {

namespace {

constexpr const char *MARKER = "switch-debug.txt", *LOG_FILE = "switch.log";
constexpr const char *ERROR_LOG = "lua-error.log", *ERROR_LOG_ROTATED = "lua-error.log.1";
constexpr const char* REDACTED = "<redacted>";
constexpr size_t ERROR_LOG_MAX = 32 * 1024, LONGEST_TEXT = 8192, RING_SIZE = 64;
constexpr double FLUSH_INTERVAL = 1;
constexpr int DEEPEST_RECORD = 4;

std::string redactString(std::string text) {
  const auto printable = [](char c) { return (c >= ' ' && c <= '~') || c == '\t' || c == '\n' || c == '\r'; };
  // One byte outside the permitted set replaces the whole text, not just that byte. The length is
  // cut afterwards, so a shortened text is 8192 characters plus the mark.
  if (!std::ranges::all_of(text, printable)) return REDACTED;
  if (text.size() > LONGEST_TEXT) text.erase(LONGEST_TEXT).append("...<truncated>");
  return text;
}

// Gives a record as sorted "key=value" pairs, so the order of the table's entries does not show.
// Inner tables get braces: a button "a" and a table pos with x 1 become "button=a pos={x=1}". The
// depth limit also ends a table that contains itself.
std::string encodePayload(const Value& payload, int depth = 0) {
  if (depth > DEEPEST_RECORD) return "<deep>";
  if (payload.kind() != Kind::table) return payload.absent() ? "" : redactString(payload.shown());
  std::vector<std::string> items;
  for (const auto& [key, value] : Table(payload).entries()) {
    const std::string lower = lowerCase(key.shown());
    // Matched anywhere in the lowered key, so "romPath" and "lastSave" are both hidden. A hidden
    // table is not descended into.
    const bool secret = lower.find("rom") != lower.npos || lower.find("save") != lower.npos;
    items.push_back(redactString(key.shown()) + "=" + (secret ? REDACTED : encodePayload(value, depth + 1)));
  }
  std::ranges::sort(items);
  std::string text;
  for (const std::string& item : items) text += (text.empty() ? "" : " ") + item;
  return depth == 0 ? text : "{" + text + "}";
}

// The file is searched and not parsed, so that a damaged one still tells what it can.
std::optional<std::string> valueIn(std::string_view info, const std::string& key) {
  const std::string quoted = '"' + key + '"';
  // The quoted key may first occur as some other member's value; without a colon behind it the
  // search goes on.
  for (size_t at = info.find(quoted); at != info.npos; at = info.find(quoted, at + 1)) {
    std::string_view rest = trimmed(info.substr(at + quoted.size()));
    if (!rest.starts_with(':')) continue;
    rest = trimmed(rest.substr(1));
    const size_t end = rest.find('"', 1);
    // For "gitCommit": "ab12" the closing quote is at 5, which gives the four characters between.
    // An empty value, with its end at 1, counts as not found.
    if (rest.starts_with('"') && end != rest.npos && end > 1) return redactString(std::string(rest.substr(1, end - 1)));
  }
  return std::nullopt;
}

}  // namespace

SwitchDiagnostics& SwitchDiagnostics::shared() {
  static SwitchDiagnostics diagnostics(Files::game());
  return diagnostics;
}

const std::string& SwitchDiagnostics::identityOverlay() {
  // Built once and then kept. The fixed words in the format make it non-empty, so emptiness can
  // mean "not built yet".
  if (!identityLine_.empty()) return identityLine_;
  const std::string info = files_.read("build-info.json").valueOr(""), system = operatingSystem();
  return identityLine_ = formatText(
             "gitCommit=%s vannorNxTag=%s buildVersion=%s os=%s",
             valueIn(info, "gitCommit").value_or(redactString(environment("OSTREVAN_GIT_COMMIT").value_or("unknown"))),
             valueIn(info, "vannorNxTag").value_or("native"), valueIn(info, "version").value_or("dev"),
             system.empty() ? "unknown" : system);
}

bool SwitchDiagnostics::isEnabled() {
  // Looked up once per object, so adding or removing the marker later has no effect on it.
  if (!enabled_) enabled_ = files_.info(MARKER).has_value();
  return *enabled_;
}

void SwitchDiagnostics::onEvent(const std::string& kind, const Value& payload) {
  if (!isEnabled()) return;
  events_.push_back(redactString(kind) + " " + encodePayload(payload));
  // The 65th event pushes out the oldest.
  if (events_.size() > RING_SIZE) events_.pop_front();
}

void SwitchDiagnostics::onJoystickEvent(const std::string& kind, const Joystick* joystick, const Value& button,
                                        const Table& extra) {
  if (!isEnabled()) return;
  Table payload = Table::make({{"button"_n, button}});
  // Without a joystick the record still carries the button and the extra fields.
  if (joystick) {
    if (!joystick->guid().empty()) payload.set("guid"_n, joystick->guid());
    payload.set("isGamepad"_n, joystick->isGamepad());
    payload.set("name"_n, joystick->name());
  }
  Merge::layOver(payload, extra);
  onEvent(kind, payload);
}

void SwitchDiagnostics::maybeFlush(bool force, double now) {
  // Force skips the interval but not the marker. The last flush starts at minus infinity, so the
  // first call always passes; after one at 10.0, a call at 10.4 returns and one at 11.0 writes.
  if (!isEnabled() || (!force && now - lastFlushAt_ < FLUSH_INTERVAL)) return;
  lastFlushAt_ = now;
  // The file is rebuilt from the list each time, so events that have left the list also leave the
  // file.
  std::string log = identityOverlay() + "\n---\n";
  for (const std::string& line : events_) log += line + "\n";
  static_cast<void>(files_.write(LOG_FILE, log));  // a stale file is all that comes of it
}

std::optional<std::string> SwitchDiagnostics::logLuaError(const std::string& message) {
  std::string log = files_.read(ERROR_LOG).valueOr("");
  // The log is cleared only once its copy is written; otherwise it keeps growing and no error is
  // lost. Size is tested before the new entry is added, so the file can end up above 32768 bytes
  // until the next error.
  if (log.size() > ERROR_LOG_MAX && files_.write(ERROR_LOG_ROTATED, log)) log.clear();
  log += formatText("[%s] %s\n%s\n", DateTime::inUtc("%Y-%m-%dT%H:%M:%SZ", wallClockSeconds()),
                    redactString(message.empty() ? "unknown error" : message), identityOverlay());
  if (!files_.write(ERROR_LOG, log)) return std::nullopt;
  return "Details saved to lua-error.log in the save directory.";
}

}  // namespace kirvane
