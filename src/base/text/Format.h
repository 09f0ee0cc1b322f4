#pragma once
#include <concepts>
#include <string>
#include <string_view>
#include <variant>

#include "base/Value.h"

namespace kirvane {

// One thing to fill into a text: a number, or the text of anything else.
class Given {
 public:
  template <class Number>
  requires std::is_arithmetic_v<Number> Given(Number value) : value_(static_cast<double>(value)) {}
  Given(bool value) : value_(std::string(value ? "true" : "false")) {}
  Given(std::string_view value) : value_(std::string(value)) {}
  Given(const char* value) : value_(std::string(value)) {}
  Given(const std::string& value) : value_(value) {}
  Given(const Value& value) : value_(value.kind() == Kind::number ? Content(value.number()) : Content(value.shown())) {}

  const double* number() const { return std::get_if<double>(&value_); }
  std::string text() const;

 private:
  using Content = std::variant<double, std::string>;
  Content value_;
};

// Fills the directives of a text in turn: %s any value, %d %i %u %x %X %o %c a whole number, %f %e %g a number, %q a
// quoted text, %% a percent sign, with the usual flags but the space, widths and precisions. The text may come from a
// translation or a mod: a directive whose value is missing or of another kind never reads anything else, it shows what
// it can.
std::string formatText(std::string_view text, std::initializer_list<Given> given);
std::string formatText(std::string_view text, const Values& given);
template <class... T>
std::string formatText(std::string_view text, const T&... given) {
  return formatText(text, std::initializer_list<Given>{Given(given)...});
}

// What %q shows: the bytes in double quotes, so that the mod language reads them back as they are.
void appendQuoted(std::string& text, std::string_view bytes);

// The directives of a text as they stand, without "%%": what a translation must have in common with its source.
std::vector<std::string> directives(std::string_view text);

}  // namespace kirvane
