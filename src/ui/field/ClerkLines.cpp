/*
 * Turns a `ClerkLine` into finished text. The enum's value is the index into a table of labels and
 * fallback wordings, and the text found there passes through `TextBox::substitute` last.
 */
#include "ui/field/ClerkLines.h"

#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

struct Wording {
  const char* label;
  const char* fallback;
  // When false, the line is looked up in the data's text table alone and skips `romText`; `values`
  // are then ignored.
  bool translated = true;
};

// In the order of ClerkLine.
constexpr Wording WORDINGS[] = {
    {"_ClerkHelloText", Strings::source("Hi there!\nMay I help you?")},
    {"_ClerkOffersMoreText", Strings::source("Is there anything\nelse I can do?")},
    {"_ClerkShowsWaresText", "Take your time.", false},
    {"_ClerkAsksText", Strings::source("%s?\nThat will be\n¥%d. OK?")},
    {"_ClerkSeesThinPurseText", Strings::source("You don't have\nenough money.")},
    {"_ClerkSeesFullBagText", Strings::source("You can't carry\nany more items.")},
    {"_ClerkWrapsUpText", Strings::source("Here you are!\nThank you!")},
    {"_ClerkAppraisesText", Strings::source("What would you\nlike to sell?")},
    {"_ClerkSeesEmptyBagText", Strings::source("You don't have\nanything to sell.")},
    {"_ClerkDeclinesText", Strings::source("I can't put a\nprice on that.")},
    {"_ClerkBidsText", Strings::source("I can pay you\n¥%d for that.")},
    {"_ClerkGoodbyeText", "Thank you!", false},
};
// Catches a missing or surplus row, but not two rows in the wrong order. It counts up to
// `thankYou`, which must therefore stay the last enumerator.
static_assert(std::size(WORDINGS) == static_cast<size_t>(ClerkLine::thankYou) + 1);

}  // namespace

std::string clerkSays(const Game& game, ClerkLine line, const Values& values) {
  const auto& [label, fallback, translated] = WORDINGS[static_cast<size_t>(line)];
  return TextBox::substitute(game, translated ? romText(game.data(), label, fallback, values)
                                              : Data(game.data()).text().get(Value(label)).text(fallback));
}

}  // namespace kirvane
