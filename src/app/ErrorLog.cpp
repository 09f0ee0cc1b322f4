/*
 * Appends an error, with its time and build, to a log that is read whole, extended and written
 * back. Once the log has outgrown its limit, it first moves to a second file. The build's details
 * come from a JSON file where that has them, and otherwise from fallbacks.
 */
#include "app/ErrorLog.h"

#include <algorithm>

#include "base/Ascii.h"
#include "base/DateTime.h"
#include "base/Format.h"
#include "host/Clock.h"
#include "host/Environment.h"

namespace kirvane {

namespace {

constexpr const char *ERROR_LOG = "lua-error.log", *ERROR_LOG_ROTATED = "lua-error.log.1";
constexpr size_t ERROR_LOG_MAX = 32 * 1024, LONGEST_TEXT = 8192;

std::string redactString(std::string text) {
  const auto printable = [](char c) { return (c >= ' ' && c <= '~') || c == '\t' || c == '\n' || c == '\r'; };
  // A single byte outside printable ASCII, such as part of an accented letter, replaces the whole
  // text.
  if (!std::ranges::all_of(text, printable)) return "<redacted>";
  if (text.size() > LONGEST_TEXT) text.erase(LONGEST_TEXT).append("...<truncated>");
  return text;
}

// The file is searched and not parsed, so that a damaged one still tells what it can.
std::optional<std::string> valueIn(std::string_view info, const std::string& key) {
  const std::string quoted = '"' + key + '"';
  for (size_t at = info.find(quoted); at != info.npos; at = info.find(quoted, at + 1)) {
    std::string_view rest = trimmed(info.substr(at + quoted.size()));
    // The key's text may also occur as a value: in {"a":"version","version":"1.2"} the first match
    // is followed by a comma, and the search goes on.
    if (!rest.starts_with(':')) continue;
    rest = trimmed(rest.substr(1));
    const size_t end = rest.find('"', 1);
    // An empty or unclosed string doesn't count, so the caller's fallback applies.
    if (rest.starts_with('"') && end != rest.npos && end > 1) return std::string(rest.substr(1, end - 1));
  }
  return std::nullopt;
}

std::string identityLine(FileStore& files) {
  const std::string info = files.read("build-info.json").valueOr("");
  return formatText("gitCommit=%s vannorNxTag=%s buildVersion=%s os=%s",
                    valueIn(info, "gitCommit").value_or(environment("OSTREVAN_GIT_COMMIT").value_or("unknown")),
                    valueIn(info, "vannorNxTag").value_or("native"), valueIn(info, "version").value_or("dev"),
                    operatingSystem());
}

}  // namespace

std::optional<std::string> logLuaError(FileStore& files, const std::string& message) {
  std::string log = files.read(ERROR_LOG).valueOr("");
  // The old log is cleared only when its copy was written; otherwise it goes on growing and loses
  // nothing. The size is checked before the new entry is added, so a log may end above the limit.
  if (log.size() > ERROR_LOG_MAX && files.write(ERROR_LOG_ROTATED, log)) log.clear();
  log += formatText("[%s] %s\n%s\n", DateTime::inUtc("%Y-%m-%dT%H:%M:%SZ", wallClockSeconds()), redactString(message),
                    identityLine(files));
  if (!files.write(ERROR_LOG, log)) return std::nullopt;
  return "Details saved to lua-error.log in the save directory.";
}

}  // namespace kirvane
