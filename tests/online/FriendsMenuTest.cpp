/*
 * Opens the friends menu in a test game and reads the text it shows without a session, before a
 * snapshot has come, with an empty list and with two friends. The fixture is itself the authority
 * that the SocialLayer asks, so it can count the snapshot requests, while the tests hand the
 * answers to the layer through take.
 */
#include "online/social/FriendsMenu.h"
#include "online/social/SocialLayer.h"
#include "support/TestSession.h"
#include "support/WidgetTest.h"
#include "ui/Screens.h"

namespace kirvane::online {
namespace {

struct FriendsMenuTest : WidgetTest, SocialAuthority {
  struct Session : TestSession {
    Session(Game& game, SocialAuthority& authority) : TestSession(game), layer(authority) {}
    SocialLayer* friends() override { return &layer; }
    SocialLayer layer;
  };

  FriendsMenuTest() { provideFriendsMenu(); }
  bool isAdmitted() const override { return true; }
  std::optional<PlayerId> playerId() const override { return 7; }
  bool requestSocialSnapshot() override { return requests++, true; }
  bool sendFriendRequest(const std::string&) override { return true; }

  std::string shown() {
    constexpr int TYPED = 120;
    // Text is typed out over time, so the game runs on for 120 steps before the rows are read.
    game.step(TYPED);
    return game.lua("return table.concat(game.stack:top():visibleText(), '/')").text();
  }
  std::string opened() {
    game.stack().clear();
    Screens::push(game, "FriendsMenu", {Table::make({{"onCancel"_n, teller("left")}})});
    return shown();
  }
  int requests = 0;
};

TEST_F(FriendsMenuTest, ShowsWhoIsOnlineOrWhyThereIsNothingToShow) {
  EXPECT_EQ(opened(), "Friends are not/available right ");
  press("A");
  EXPECT_EQ(shown(), "available right /now.");
  press("A");
  EXPECT_EQ(told(), "Press_AB, Press_AB, left @0");
  Session session(game, *this);
  EXPECT_EQ(opened(), "Loading friends.../Try again in a ");
  session.layer.take({});
  EXPECT_EQ(opened(), "You have no /friends");
  // The menu was opened twice with a session, but the second time the layer already had its
  // snapshot and asked for nothing.
  EXPECT_EQ(requests, 1);

  session.layer.take({.friends = {{1, "\u00c4NN <3", false, ""}, {2, "{PLAYER} the second", true, "away"}}});
  Screens::push(game, "FriendsMenu", {Table::make({{"onCancel"_n, teller("left")}})});
  // The friend who is online comes first although listed second. Braces turn into parentheses, and
  // the name is cut after 12 characters.
  EXPECT_EQ(game.lua("return game.stack:top().items[1].label").text(), ". (PLAYER) the");
  EXPECT_EQ(game.lua("return game.stack:top().items[2].label").text(), "  ANN ?3");
  press("A");
  EXPECT_EQ(shown(), "(PLAYER) the is/online.");
}

}  // namespace
}  // namespace kirvane::online
