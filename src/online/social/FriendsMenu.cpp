/*
 * Builds the friends screen from whatever the social layer already knows, without waiting for the
 * server. Opening it also asks for a newer snapshot, which shows the next time. If there is no
 * layer, no snapshot or no friend, a text box with the reason takes the place of the list.
 * Choosing a friend swaps the list for a text on their presence, and onCancel is handed on to
 * whichever screen comes up.
 */
#include "online/social/FriendsMenu.h"

#include "base/ModCode.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "online/social/SocialLayer.h"
#include "online/wire/PlainText.h"
#include "ui/Screens.h"
#include "ui/widgets/ListMenu.h"
#include "ui/widgets/ScrolledByHand.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::online {

namespace {

constexpr size_t MOST_NAME_BYTES = 12;

// The font has no bullet, and who is online stands first anyway.
ListMenuItem rowOf(const FriendEntry& entry) {
  const std::string name = boxText(entry.name, MOST_NAME_BYTES);
  const char* presence = entry.online ? Strings::source("online.") : Strings::source("offline.");
  // Both prefixes are two characters, so the names start at the same place. The row's value is the
  // finished sentence, which showPresence later displays as it is.
  return ListMenuItem::make((entry.online ? ". " : "  ") + name, {},
                            Strings::get("%s is\n%s", name, Strings::get(presence)));
}

Table makeMenu(Game& game, const Values& arguments) {
  // The screen may be opened without arguments, and then there is no onCancel to read.
  const Value onCancel = Table(arguments.empty() ? Value() : arguments[0]).get("onCancel"_n);
  const auto tell = [&](const char* text) {
    return Held<TextBox>::make(game, scrolledByHand(Strings::get(text)), onCancel).face();
  };
  SocialLayer* social = SocialLayer::of(game);
  if (!social) return tell("Friends are not\navailable right now.");
  social->refresh();  // for the next time
  if (!social->snapshot()) return tell("Loading friends...\nTry again in a moment.");
  Table rows = Table::make();
  for (const FriendEntry& entry : social->friends()) rows.append(rowOf(entry));
  if (rows.empty()) return tell("You have no friends\nadded yet.");
  // The list is popped before the text opens, so closing the text doesn't lead back to it;
  // onCancel goes to the text box instead. The callback holds the game by reference and onCancel
  // by value, since it runs after makeMenu has returned.
  const Function showPresence = ModCode::ours([&game, onCancel](const Values& given) {
    game.stack().pop();
    TextBox::show(game, scrolledByHand(ListMenuItem(given[0]).value().text()), onCancel);
    return Values{};
  });
  return Held<ListMenu>::make(
             game, "FRIENDS", rows,
             Table::make({{"onChoose"_n, showPresence}, {"onCancel"_n, onCancel}, {"noSound"_n, true}}))
      .face();
}

}  // namespace

void provideFriendsMenu() {
  Screens::provide("FriendsMenu", makeMenu);
}

}  // namespace kirvane::online
