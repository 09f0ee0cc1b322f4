/*
 * Turns a timestamp into date and time texts for the player or for files. `formatWithLocale`
 * splits the moment into local calendar fields, picks a pattern for date and for time from the
 * options and the device's locale, and renders both. `date`, `time` and `dateTime` read the
 * options and the environment and go through it, while `inUtc` and `local` use plain `strftime`
 * with the caller's pattern. Locales are passed along as handles, so the process-wide one is never
 * set here.
 */
#include "base/text/DateTime.h"

#include <locale.h>

#include <cstdlib>
#include <ctime>
#include <memory>

namespace kirvane {

namespace {

constexpr const char* PLACEHOLDER = "----";
constexpr const char *DAY_FIRST = "%d-%m-%Y", *HOURS_24 = "%H:%M", *HOURS_12 = "%I:%M %p";

using Locale = std::unique_ptr<std::remove_pointer_t<locale_t>, void (*)(locale_t)>;

// `newlocale` gives null for a locale the system lacks; date and clock then fall back to the plain
// one.
Locale timeLocale(const std::string& name) {
  return {newlocale(LC_TIME_MASK, name.c_str(), nullptr), freelocale};
}

// The process itself stays in the plain locale, so that no file depends on the player's.
std::string deviceLocale() {
  // In the order of precedence that POSIX gives them; an empty variable counts as unset.
  for (const char* variable : {"LC_ALL", "LC_TIME", "LANG"})
    if (const char* name = std::getenv(variable); name && *name) return name;
  return "";
}

bool plain(const std::string& locale) {
  return locale.empty() || locale == "C" || locale == "POSIX" || locale.starts_with("C.");
}

std::string render(const char* pattern, const std::tm& moment, const Locale& locale) {
  // A result that does not fit has length 0 and so becomes an empty text.
  char text[128];
  return {text, strftime_l(text, sizeof text, pattern, &moment, locale.get())};
}

// True when the locale's usual time for this moment, such as "07:05:00 PM", contains its marker
// "PM".
bool countsToTwelve(const std::tm& moment, const Locale& locale) {
  const std::string marker = render("%p", moment, locale);
  return !marker.empty() && render("%X", moment, locale).find(marker) != std::string::npos;
}

DateTime::Texts format(const Table& options, const Value& timestamp) {
  return DateTime::formatWithLocale(timestamp, options.get("dateFormat"_n).text(), options.get("timeFormat"_n).text(),
                                    deviceLocale());
}

std::string plainly(const char* pattern, std::time_t seconds, std::tm* (*split)(const std::time_t*, std::tm*)) {
  std::tm moment{};
  split(&seconds, &moment);
  char text[64];
  return {text, std::strftime(text, sizeof text, pattern, &moment)};
}

}  // namespace

std::string DateTime::inUtc(const char* pattern, int64_t seconds) {
  return plainly(pattern, seconds, gmtime_r);
}

std::string DateTime::local(const char* pattern, int64_t seconds) {
  return plainly(pattern, seconds, localtime_r);
}

DateTime::Texts DateTime::formatWithLocale(const Value& timestamp, std::string_view dateFormat,
                                           std::string_view timeFormat, const std::string& locale) {
  const double given = timestamp.number(-1);
  // Written so that NaN fails too; the upper bound keeps the cast from overflowing a 64-bit
  // time_t.
  if (!(given >= 0 && given < 0x1p62)) return {PLACEHOLDER, PLACEHOLDER};
  const auto seconds = static_cast<std::time_t>(given);
  std::tm moment;
  if (!localtime_r(&seconds, &moment)) return {PLACEHOLDER, PLACEHOLDER};

  const Locale fixed = timeLocale("C"), device = plain(locale) ? Locale(nullptr, freelocale) : timeLocale(locale);
  const char* date = device ? "%x" : DAY_FIRST;
  if (dateFormat == "dmy") date = DAY_FIRST;
  if (dateFormat == "mdy") date = "%m-%d-%Y";
  if (dateFormat == "ymd") date = "%Y-%m-%d";
  // An explicit choice wins; without a device locale, 24 hours are the default.
  const bool twelve = timeFormat == "12h" || (timeFormat != "24h" && device && countsToTwelve(moment, device));
  // Where the device has no marker, "07:05" could be morning or evening.
  const Locale& clock = device && !render("%p", moment, device).empty() ? device : fixed;
  Texts texts{render(date, moment, device ? device : fixed), render(twelve ? HOURS_12 : HOURS_24, moment, clock)};
  for (std::string* text : {&texts.date, &texts.time})
    if (text->empty()) *text = PLACEHOLDER;
  return texts;
}

std::string DateTime::date(const Table& options, const Value& timestamp) {
  return format(options, timestamp).date;
}

std::string DateTime::time(const Table& options, const Value& timestamp) {
  return format(options, timestamp).time;
}

std::string DateTime::dateTime(const Table& options, const Value& timestamp) {
  const auto [date, time] = format(options, timestamp);
  return date == PLACEHOLDER || time == PLACEHOLDER ? PLACEHOLDER : date + " " + time;
}

}  // namespace kirvane
