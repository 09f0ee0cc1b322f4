/*
 * Runs a body of talk inside a sequence, and turns the cartridge's paged texts into single strings
 * with marks between pages.
 */
#include "ui/gen2/talk/Dialogue.h"

#include "core/Strings.h"
#include "systems/gen2/CommonText.h"

namespace kirvane::gen2 {

void Dialogue::run(Game& game, const Table& owner, const Save& save, Body body) {
  // `owner` is captured just to be held, as the body never receives it.
  Sequence::run(game, [owner, save, body = std::move(body)](Sequence& sequence) {
    Dialogue then(sequence, save);
    body(then);
  });
}

std::string Dialogue::line(std::string_view label, std::string_view own, const std::vector<std::string>& values) const {
  return filled(CommonText::get(data().scriptText(), label).value_or(Strings::get(own)), values);
}

std::string Dialogue::filled(std::string_view text, const std::vector<std::string>& values) {
  std::string joined;
  for (const CommonText::Page& page : CommonText::fill(CommonText::pages(text), {values})) {
    // A scrolled page adds its bottom line alone: A over B, then scrolled B over C, gives
    // "A\nB\vC".
    if (!page.scrolled) joined += (joined.empty() ? "" : "\f") + page.top;
    if (page.bottom) joined += (page.scrolled ? "\v" : "\n") + *page.bottom;
  }
  return joined;
}

std::optional<int> Dialogue::pickMember(const std::string& prompt) {
  const auto slot = numberIn(visit("Gen2PartyMenu", Table::make({{"prompt"_n, prompt}})));
  // A slot without a member counts as no choice.
  return slot && !save_.party().at(*slot).absent() ? slot : std::nullopt;
}

}  // namespace kirvane::gen2
