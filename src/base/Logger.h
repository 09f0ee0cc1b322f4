#pragma once
#include <deque>
#include <optional>
#include <string>

#include "base/FileStore.h"
#include "base/text/Format.h"

namespace kirvane {

// The process's log: standard output, a file that players send with their reports, and the last lines in memory.
// Main thread only. The text is filled as formatText does; without anything to fill in it stays as it is.
class Logger {
 public:
  template <class... T>
  static void info(std::string_view text, const T&... given) {
    write("info", text, given...);
  }
  template <class... T>
  static void debug(std::string_view text, const T&... given) {
    write("debug", text, given...);
  }
  template <class... T>
  static void warn(std::string_view text, const T&... given) {
    write("warn", text, given...);
  }
  template <class... T>
  static void error(std::string_view text, const T&... given) {
    write("error", text, given...);
  }

  // Where the log file lies; none until the save folder is open. The first line there begins a session. A file that
  // cannot be written is given up; the lines still go everywhere else.
  static void keepIn(FileStore* files);
  static const std::deque<std::string>& history();  // the last 200 lines, oldest first
  static std::string logFileName();
  static std::string previousLogFileName();
  static std::optional<std::string> readLogFile();

 private:
  template <class... T>
  static void write(const char* level, std::string_view text, const T&... given) {
    if constexpr (sizeof...(T) == 0)
      line(level, std::string(text));
    else
      line(level, formatText(text, given...));
  }
  static void line(const char* level, const std::string& message);
};

}  // namespace kirvane
