/*
 * Puts a version range into words: "||" parts the alternatives, white space the comparators within
 * one. So ">=2.0.0 <3.0.0 || ^4.1.0" becomes "2.0.0 or newer, older than 3.0.0 or like 4.1.0".
 */
#include "mods/manifest/RangeWords.h"

#include <algorithm>
#include <sstream>

#include "core/Strings.h"

namespace kirvane {

std::string rangeInWords(std::string_view range) {
  // The first row that fits wins, so ">=" must stand before ">". The empty sign fits whatever is
  // left, which keeps the search from running off the end, and must stay last.
  constexpr std::pair<std::string_view, const char*> SAID[] = {
      {">=", Strings::source("%s or newer")},  {"<=", Strings::source("%s or older")},
      {">", Strings::source("newer than %s")}, {"<", Strings::source("older than %s")},
      {"^", Strings::source("like %s")},       {"", "%s"}};
  std::string words;
  for (const char* parting = ""; !range.empty(); parting = Strings::source(" or ")) {
    const size_t end = std::min(range.find("||"), range.size());
    std::istringstream comparators{std::string(range.substr(0, end))};
    range.remove_prefix(std::min(end + 2, range.size()));
    words += Strings::get(parting);
    const char* comma = "";
    for (std::string comparator; comparators >> comparator; comma = ", ") {
      const auto& [sign, said] =
          *std::ranges::find_if(SAID, [&](const auto& row) { return comparator.starts_with(row.first); });
      words += comma +
               Strings::get(said, comparator.substr(std::min(comparator.find_first_not_of("=<>^"), comparator.size())));
    }
  }
  return words;
}

}  // namespace kirvane
