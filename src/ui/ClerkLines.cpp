/*
 * Finds the words of a shop clerk: the line picks a row by its number, and the row's label picks
 * the text in the game's data, with an English fallback. TextBox then substitutes in whatever was
 * found.
 */
#include "ui/ClerkLines.h"

#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/Strings.h"
#include "ui/TextBox.h"

namespace kirvane {

namespace {

struct Wording {
  const char* label;
  const char* fallback;
  // When false, the text is read straight from the data by its label and the caller's values are
  // not used, so such a line can have no `%s` or `%d` to fill.
  bool translated = true;
};

// In the order of ClerkLine.
constexpr Wording WORDINGS[] = {
    {"_MartGreetingText", Strings::source("Hi there!\nMay I help you?")},
    {"_MartAnythingElseText", Strings::source("Is there anything\nelse I can do?")},
    {"_MartBuyingGreetingText", "Take your time.", false},
    {"_MartBuyPriceText", Strings::source("%s?\nThat will be\n¥%d. OK?")},
    {"_MartNotEnoughMoneyText", Strings::source("You don't have\nenough money.")},
    {"_MartBagFullText", Strings::source("You can't carry\nany more items.")},
    {"_MartBoughtText", Strings::source("Here you are!\nThank you!")},
    {"_MartSellingGreetingText", Strings::source("What would you\nlike to sell?")},
    {"_MartNothingToSellText", Strings::source("You don't have\nanything to sell.")},
    {"_MartUnsellableText", Strings::source("I can't put a\nprice on that.")},
    {"_MartSellPriceText", Strings::source("I can pay you\n¥%d for that.")},
    {"_MartThankYouText", "Thank you!", false},
};
// Catches a row too many or too few, as long as `thankYou` stays the last enumerator. Two rows
// that have changed places would pass.
static_assert(std::size(WORDINGS) == static_cast<size_t>(ClerkLine::thankYou) + 1);

}  // namespace

std::string clerkSays(const Game& game, ClerkLine line, const Values& values) {
  const auto& [label, fallback, translated] = WORDINGS[static_cast<size_t>(line)];
  return TextBox::substitute(game, translated ? romText(game.data(), label, fallback, values)
                                              : Data(game.data()).text().get(Value(label)).text(fallback));
}

}  // namespace kirvane
