/*
 * Checks the social layer against a hand-made client, and the cleaning of text that other players
 * can write. The client notes each request in one string, so a test sees both what the layer
 * answered and what really went out. The layer holds on to what it was last given, and must go on
 * answering from it after its client is gone.
 */
#include "Messages.h"
#include "online/social/SocialLayer.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {
namespace {

struct Client final : SocialAuthority {
  bool isAdmitted() const override { return admitted; }
  std::optional<PlayerId> playerId() const override { return id; }
  // The comma notes the request first and then returns sends, so a request that fails is noted
  // too.
  bool requestSocialSnapshot() override { return sent += "list;", sends; }
  bool sendFriendRequest(const std::string& name) override { return sent += name + ";", sends; }

  bool admitted = true, sends = true;
  std::optional<PlayerId> id = 7;
  std::string sent;
};

std::vector<std::string> names(const std::vector<FriendEntry>& friends) {
  std::vector<std::string> all;
  for (const FriendEntry& entry : friends) all.push_back(entry.name);
  return all;
}

TEST(SocialLayer, AsksAgainOnlyAfterAWhileUnlessThePlayerAsks) {
  using Asked = SocialLayer::Asked;
  Client client;
  SocialLayer social(client);
  EXPECT_FALSE(social.ensureLoaded());
  EXPECT_FALSE(social.ensureLoaded());
  EXPECT_FALSE(social.refresh());
  // Three calls, but one request: the automatic ones wait for the first. An explicit
  // requestFriendList goes out regardless.
  EXPECT_EQ(client.sent, "list;");
  EXPECT_EQ(social.requestFriendList(), Asked::sent);
  EXPECT_EQ(social.requestFriend("Bo"), Asked::sent);
  EXPECT_EQ(social.requestFriend(""), Asked::invalidName);
  EXPECT_EQ(client.sent, "list;list;Bo;");
  client.sends = false;
  // A single space is not an invalid name here; it gets as far as failed, which an empty name does
  // not.
  EXPECT_EQ(social.requestFriend(" "), Asked::failed);
  EXPECT_EQ(social.requestFriendList(), Asked::failed);
  client.admitted = false;
  EXPECT_EQ(social.requestFriendList(), Asked::offline);
  EXPECT_EQ(social.requestFriend("Bo"), Asked::offline);
}

TEST(SocialLayer, SortsFriendsAndStillKnowsWhoIsBlockedWhenItsClientHasEnded) {
  auto client = std::make_unique<Client>();
  SocialLayer social(*client);
  EXPECT_FALSE(social.isBlockedPlayerId(9));
  social.take({.player = {7, "Ada"},
               .friends = {{{}, "Ann", false, ""}, {{}, "zoe", true, ""}, {{}, "Bo", true, ""}, {{}, "al", true, ""}},
               .blocked = {{9, "Cy"}}});
  // Those with true come first, then names in order without regard to case: al before Bo, and Ann
  // last.
  EXPECT_THAT(names(social.friends()), testing::ElementsAre("al", "Bo", "zoe", "Ann"));
  // Must come before the client is destroyed, because the layer was built on a reference to it and
  // is still questioned afterwards.
  social.authorityEnded();
  client.reset();
  EXPECT_TRUE(social.ensureLoaded());
  EXPECT_FALSE(social.isAvailable());
  EXPECT_FALSE(social.refresh());
  EXPECT_EQ(social.playerId(), 7);
  EXPECT_TRUE(social.isBlockedPlayerId(9));
  EXPECT_FALSE(social.isBlockedPlayerId(7));
}

TEST(PlainText, NobodyCanFakeALineAControlOrAToken) {
  // Line breaks become spaces, the direction mark vanishes and the stray byte becomes a question
  // mark. Braces survive plainText; boxText turns them into parentheses.
  EXPECT_EQ(plainText("a\nBo: b\r\x1b[0m\u202ec\u2028d\xff {PLAYER}"), "a Bo: b [0mc d? {PLAYER}");
  EXPECT_EQ(boxText("{PLAYER}\f"), "(PLAYER) ");
  // The limit counts bytes and never splits a character: each accented letter takes two, so 5
  // leaves room for only one of them, and 6 for both.
  EXPECT_EQ(boxText("ab\u00e9\u00e9", 5), "ab\u00e9");
  EXPECT_EQ(boxText("ab\u00e9\u00e9", 6), "ab\u00e9\u00e9");
  EXPECT_EQ(boxText("abc", 0), "");
}

}  // namespace
}  // namespace kirvane::online
