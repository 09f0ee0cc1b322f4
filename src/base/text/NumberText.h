#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// Numbers as text and back, the same on every machine whatever its locale.

// At most this many significant digits, as printf's %g writes them: 3, 0.5, 1e+15, -0, inf, nan.
void appendNumber(std::string& text, double number, int digits = 14);
inline std::string numberText(double number, int digits = 14) {
  std::string text;
  appendNumber(text, number, digits);
  return text;
}

// The value of a numeral whose form was checked: 12, .5, 1e3 or 0x1F, without a sign. What no double can hold becomes 0
// or infinite.
double numeralValue(std::string_view numeral);

}  // namespace kirvane
