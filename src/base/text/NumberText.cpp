#include "base/text/NumberText.h"

#include <locale.h>

#include <charconv>
#include <cmath>

namespace kirvane {

void appendNumber(std::string& text, double number, int digits) {
  char buffer[64];
  // Whole numbers below 10^14 are most of what we write, and need no rounding.
  const bool whole = digits >= 14 && std::abs(number) < 1e14 && number == std::trunc(number);
  const auto end = whole && (number != 0 || !std::signbit(number))
                       ? std::to_chars(buffer, buffer + sizeof buffer, static_cast<long long>(number))
                       : std::to_chars(buffer, buffer + sizeof buffer, number, std::chars_format::general, digits);
  text.append(buffer, end.ptr);
}

double numeralValue(std::string_view numeral) {
  const bool hexadecimal = numeral.size() > 1 && (numeral[1] | 32) == 'x';
  const std::string_view digits = numeral.substr(hexadecimal ? 2 : 0);
  const auto format = hexadecimal ? std::chars_format::hex : std::chars_format::general;
  double value = 0;
  if (std::from_chars(digits.data(), digits.data() + digits.size(), value, format).ec == std::errc()) return value;
  // It does not tell too large from too small.
  static const locale_t plain = newlocale(LC_ALL_MASK, "C", nullptr);
  return strtod_l(std::string(numeral).c_str(), nullptr, plain);
}

}  // namespace kirvane
