/*
 * Each line goes to standard output, then to the file, then into a bounded history in memory. The
 * file is left alone until keepIn has given a store; the first line after that opens a session,
 * which may move a large old log aside. One failed append ends writing to the file until keepIn is
 * called again.
 */
#include "base/Logger.h"

#include <cstdio>
#include <cstdlib>
#include <ctime>

#include "base/text/DateTime.h"

namespace kirvane {

namespace {

constexpr const char* LOG_FILE = "quenvik-client.log";
constexpr const char* PREVIOUS_LOG_FILE = "quenvik-client.log.1";
constexpr int64_t MAX_LOG_BYTES = 512 * 1024;
constexpr size_t HISTORY_LENGTH = 200;

struct Log {
  FileStore* files = nullptr;
  bool started = false, broken = false;
  std::deque<std::string> history;
};
Log& log() {
  static Log& log = *new Log;  // whatever ends last may still write a line
  return log;
}

std::string utc(const char* pattern) {
  return DateTime::inUtc(pattern, std::time(nullptr));
}

// Only the start of a run moves a large log aside, so one run's lines stay together. A log that cannot be copied stays.
void startSession(FileStore& files) {
  const auto there = files.info(LOG_FILE);
  // A log of exactly 524288 bytes is already moved; one byte less and the new session is added to
  // it.
  if (there && there->size >= MAX_LOG_BYTES) {
    auto text = files.read(LOG_FILE);
    if (text && files.write(PREVIOUS_LOG_FILE, *text)) (void)files.remove(LOG_FILE);
  }
  const char* release = std::getenv("QUENVIK_VARDEL_RELEASE_ID");
  (void)files.append(LOG_FILE, formatText("\n=== session %s (release %s) ===\n", utc("%Y-%m-%dT%H:%M:%SZ"),
                                          release ? release : "unpackaged"));
}

void appendToFile(const std::string& line) {
  Log& to = log();
  if (!to.files || to.broken) return;
  // The flag is set before the session starts, so a header that cannot be written is not tried
  // again with the next line.
  if (!std::exchange(to.started, true)) startSession(*to.files);
  to.broken = !to.files->append(LOG_FILE, utc("%H:%M:%S ") + line + "\n");
}

}  // namespace

void Logger::line(const char* level, const std::string& message) {
  std::string line = "[" + std::string(level) + "] " + message;
  std::fwrite(line.data(), 1, line.size(), stdout);
  std::fputc('\n', stdout);
  std::fflush(stdout);
  appendToFile(line);
  // The text is moved away here, so this has to come after the writes that read it.
  log().history.push_back(std::move(line));
  if (log().history.size() > HISTORY_LENGTH) log().history.pop_front();
}

void Logger::keepIn(FileStore* files) {
  log().files = files;
  log().started = log().broken = false;
}
// This is the live history, so a walk over it must not log: that would change it underway.
const std::deque<std::string>& Logger::history() {
  return log().history;
}
std::string Logger::logFileName() {
  return LOG_FILE;
}
std::string Logger::previousLogFileName() {
  return PREVIOUS_LOG_FILE;
}
std::optional<std::string> Logger::readLogFile() {
  if (!log().files) return std::nullopt;
  auto text = log().files->read(LOG_FILE);
  return text ? std::optional(*text) : std::nullopt;
}

}  // namespace kirvane
