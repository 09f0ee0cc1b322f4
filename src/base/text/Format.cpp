/*
 * Fills printf-like directives in a text with given values. `find` parses the next directive,
 * `fill` renders one value for it, and `formatAll` joins the results with the text between; both
 * `formatText` functions lead there. Values are used in order: a directive without one stays as it
 * was written, and surplus values are ignored. The value decides as well as the directive, so one
 * without a number is shown as text even for %d. `directives` lists what a text asks for through
 * the same parser.
 */
#include "base/text/Format.h"

#include <charconv>
#include <cmath>
#include <span>

#include "base/text/Ascii.h"
#include "base/text/NumberText.h"

namespace kirvane {

namespace {

constexpr int WIDEST = 99;

struct Directive {
  size_t start = 0, end = 0;  // where it stands in the text
  bool left = false, zero = false, plus = false;
  int width = 0, precision = -1;
  char kind = 0;  // 0 when the text holds no further one
};

int readNumber(std::string_view text, size_t& at) {
  int number = 0;
  // Capping at each step keeps long digit runs from overflowing: "1234" goes 1, 12, 99, 99. No
  // digits give 0, so "%.f" has precision 0.
  for (; at < text.size() && isDigit(text[at]); at++) number = std::min(number * 10 + text[at] - '0', WIDEST);
  return number;
}

// The next directive from a place on. A percent sign that begins none is text.
Directive find(std::string_view text, size_t from) {
  // In "100% done" the space is neither flag nor kind, so the percent sign stays text and the
  // search goes on behind it.
  for (size_t start = text.find('%', from); start != text.npos; start = text.find('%', start + 1)) {
    Directive found{start};
    size_t at = start + 1;
    for (; at < text.size(); at++) {
      if (text[at] == '-')
        found.left = true;
      else if (text[at] == '0')
        found.zero = true;
      else if (text[at] == '+')
        found.plus = true;
      else if (text[at] != '#')
        break;
    }
    found.width = readNumber(text, at);
    if (at < text.size() && text[at] == '.') found.precision = readNumber(text, ++at);
    if (at < text.size() && std::string_view("sdiuxXocfFeEgGq%").find(text[at]) != std::string_view::npos) {
      found.kind = text[at];
      found.end = at + 1;
      return found;
    }
  }
  return {};
}

std::string decimal(double value, std::chars_format format, int precision) {
  // Room enough for a sign, the 309 digits of the largest double, the point and the 99 decimals
  // that `WIDEST` allows: 410 in all.
  char digits[512];
  auto [end, error] = std::to_chars(digits, digits + sizeof digits, value, format, precision);
  return error == std::errc() ? std::string(digits, end) : "?";
}

std::string whole(double value, int base) {
  // NaN, the infinities and magnitudes from 2^63 up must not reach the cast to long long; they go
  // through `decimal`, whatever the base.
  if (!std::isfinite(value) || std::abs(value) >= 0x1p63) return decimal(value, std::chars_format::fixed, 0);
  char digits[80];
  // The sign is kept in each base: -255 in base 16 is "-ff".
  return {digits, std::to_chars(digits, digits + sizeof digits, static_cast<long long>(std::trunc(value)), base).ptr};
}

std::string digitsOf(const Directive& directive, double value) {
  const int precision = directive.precision < 0 ? 6 : directive.precision;
  switch (directive.kind) {
    case 'x':
      return whole(value, 16);
    case 'X':
      return upperCase(whole(value, 16));
    case 'o':
      return whole(value, 8);
    case 'f':
    case 'F':
      return decimal(value, std::chars_format::fixed, precision);
    case 'e':
      return decimal(value, std::chars_format::scientific, precision);
    case 'E':
      return upperCase(decimal(value, std::chars_format::scientific, precision));
    case 'g':
      return decimal(value, std::chars_format::general, precision);
    case 'G':
      return upperCase(decimal(value, std::chars_format::general, precision));
    default: {
      std::string digits = whole(value, 10);
      // Precision is the least number of digits, the sign not counted: "%.3d" turns -7 into
      // "-007".
      const size_t sign = digits[0] == '-';
      while (static_cast<int>(digits.size() - sign) < directive.precision) digits.insert(sign, "0");
      return digits;
    }
  }
}

std::string fill(const Directive& directive, const Given& given) {
  std::string shown;
  bool numeric = false;
  // A number under %c becomes one byte, held to 0 to 255: 300 gives 255.
  if (directive.kind == 'c' && given.number()) {
    shown = static_cast<char>(std::clamp(Value(*given.number()).integer(), 0, 255));
  } else if (directive.kind == 's' || directive.kind == 'c' || directive.kind == 'q' || !given.number()) {
    shown = given.text();
    if (directive.kind == 'q')
      appendQuoted(shown, std::exchange(shown, {}));
    else if (directive.precision >= 0)
      shown = shown.substr(0, directive.precision);
  } else {
    shown = digitsOf(directive, *given.number());
    numeric = true;
    if (shown[0] != '-' && directive.plus) shown.insert(0, "+");
  }
  const size_t missing = std::max(directive.width - static_cast<int>(shown.size()), 0);
  if (directive.left) return shown + std::string(missing, ' ');
  if (!numeric || !directive.zero) return std::string(missing, ' ') + shown;
  // Zeros go behind the sign: "%05d" turns -42 into "-0042".
  return shown.insert(shown[0] == '-' || shown[0] == '+', std::string(missing, '0'));
}

}  // namespace

void appendQuoted(std::string& text, std::string_view bytes) {
  text += '"';
  for (size_t at = 0; at < bytes.size(); at++) {
    const char c = bytes[at];
    if (c == '"' || c == '\\' || c == '\n') {
      text += {'\\', c};
    } else if (isControl(c)) {
      const std::string digits = std::to_string(c);
      // A decimal escape takes in up to three digits, so byte 1 before '2' is written `\0012`;
      // `\12` would be byte 12.
      const bool digitFollows = at + 1 < bytes.size() && isDigit(bytes[at + 1]);
      (text += '\\').append(digitFollows ? 3 - digits.size() : 0, '0') += digits;
    } else {
      text += c;
    }
  }
  text += '"';
}

std::string Given::text() const {
  if (const std::string* text = std::get_if<std::string>(&value_)) return *text;
  return numberText(std::get<double>(value_));
}

static std::string formatAll(std::string_view text, std::span<const Given> given) {
  std::string result;
  size_t at = 0;
  auto next = given.begin();
  for (Directive found = find(text, 0); found.kind; found = find(text, at)) {
    result += text.substr(at, found.start - at);
    at = found.end;
    if (found.kind == '%')
      result += '%';
    else if (next == given.end())
      result += text.substr(found.start, at - found.start);
    else
      result += fill(found, *next++);
  }
  return result += text.substr(at);
}

std::string formatText(std::string_view text, std::initializer_list<Given> given) {
  return formatAll(text, {given.begin(), given.size()});
}
std::string formatText(std::string_view text, const Values& given) {
  // The temporary vector lives until the call returns, so the span into it stays valid.
  return formatAll(text, std::vector<Given>(given.begin(), given.end()));
}

std::vector<std::string> directives(std::string_view text) {
  std::vector<std::string> result;
  // "%%" takes no value and is left out.
  for (Directive found = find(text, 0); found.kind; found = find(text, found.end))
    if (found.kind != '%') result.emplace_back(text.substr(found.start, found.end - found.start));
  return result;
}

}  // namespace kirvane
