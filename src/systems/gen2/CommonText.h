#pragma once
#include "base/Value.h"

namespace kirvane::gen2 {

// The cartridge's texts that no script points at, such as the day care's and the clerk's, as pages of the speech box.
// `text` is the dataset's table of script texts. Where there is nothing, the caller has words of its own.
struct CommonText {
  struct Page {
    std::string top{};
    std::optional<std::string> bottom{};
    bool scrolled = false;  // its top line was the last page's bottom one
  };
  using Pages = std::vector<Page>;
  struct Filling {
    std::vector<std::string> values{};  // for {STRBUF} and {NUM}, as they come
    std::optional<std::string> player{}, rival{};
  };

  static std::optional<std::string> get(const Table& text, std::string_view label);  // never an empty one
  static Pages pages(std::string_view body);                                         // none of an empty one
  static Pages fill(Pages pages, const Filling& filling);
  static Pages of(const Table& text, std::string_view label) { return pages(get(text, label).value_or("")); }
  static Pages of(const Table& text, std::string_view label, const Filling& filling) {
    return fill(of(text, label), filling);
  }
};

}  // namespace kirvane::gen2
