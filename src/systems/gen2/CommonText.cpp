/*
 * Turns a labelled text into pages of two lines, then puts names and numbers in for its markers.
 * Pages are cut before filling, so a control character inside a name cannot split a page.
 */
#include "systems/gen2/CommonText.h"

namespace kirvane::gen2 {

namespace {

// What it puts in is not looked at again, so a name may hold braces.
class LineFiller {
 public:
  explicit LineFiller(const CommonText::Filling& filling) : filling_(filling) {}

  std::string operator()(std::string_view line) {
    std::string filled;
    while (!line.empty()) {
      // A brace that is never closed makes find give npos, and npos + 1 is 0: the marker is empty
      // and the brace is copied as plain text.
      const std::string_view marker = line.substr(0, line.starts_with('{') ? line.find('}') + 1 : 0);
      const std::optional<std::string> value = valueFor(marker);
      filled += value ? *value : std::string(1, line[0]);
      line.remove_prefix(value ? marker.size() : 1);
    }
    return filled;
  }

 private:
  std::optional<std::string> valueFor(std::string_view marker) {
    if (marker == "{PLAYER}") return filling_.player;
    if (marker == "{RIVAL}") return filling_.rival;
    if (marker != "{STRBUF}" && marker != "{NUM}") return std::nullopt;
    // The count runs on across lines and pages; once the values are used up, further markers
    // vanish.
    return used_ < filling_.values.size() ? filling_.values[used_++] : "";
  }

  const CommonText::Filling& filling_;
  size_t used_ = 0;
};

}  // namespace

std::optional<std::string> CommonText::get(const Table& text, std::string_view label) {
  const std::string body = text.get(text.table("labels"_n).get(Value(label))).text();
  return body.empty() ? std::nullopt : std::optional(body);
}

// "A\nB\vC" gives a page A, B and a scrolled page B, C.
CommonText::Pages CommonText::pages(std::string_view body) {
  Pages all(body.empty() ? 0 : 1);
  for (const char c : body) {
    Page& page = all.back();
    if (c == '\n')
      page.bottom = page.bottom.value_or("");
    else if (c == '\f')
      all.emplace_back();
    else if (c == '\v')
      all.push_back({page.bottom.value_or(""), "", true});
    else
      (page.bottom ? *page.bottom : page.top) += c;
  }
  return all;
}

CommonText::Pages CommonText::fill(Pages pages, const Filling& filling) {
  LineFiller filled(filling);
  std::string lastBottom;
  for (Page& page : pages) {
    // A scrolled top repeats the filled bottom line, because filling it again would use up the
    // next value.
    page.top = page.scrolled ? lastBottom : filled(page.top);
    if (page.bottom) page.bottom = filled(*page.bottom);
    lastBottom = page.bottom.value_or("");
  }
  return pages;
}

}  // namespace kirvane::gen2
