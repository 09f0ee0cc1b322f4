#pragma once
#include "base/Value.h"

namespace kirvane {

// A moment, in seconds since 1970, as the player wants to read it: in local time, by the options `dateFormat` ("dmy",
// "mdy", "ymd") and `timeFormat` ("24h", "12h"). Any other choice follows the device. What cannot be shown is "----".
class DateTime {
 public:
  struct Texts {
    std::string date, time;
  };
  static Texts formatWithLocale(const Value& timestamp, std::string_view dateFormat, std::string_view timeFormat,
                                const std::string& locale);

  // With the time locale of the player's environment. The options may be absent.
  static std::string date(const Table& options, const Value& timestamp);
  static std::string time(const Table& options, const Value& timestamp);
  static std::string dateTime(const Table& options, const Value& timestamp);

  // For files and logs, which no locale changes. The pattern is one of strftime.
  static std::string inUtc(const char* pattern, int64_t seconds);
  static std::string local(const char* pattern, int64_t seconds);
};

}  // namespace kirvane
