// The chat window over a running game.
#include "app/Booted.h"
#include "app/game/GameOwner.h"
#include "support/Logged.h"
#include "support/RecordingHeadset.h"
#include "support/TestHost.h"
#include "support/TestWindow.h"
#include "support/peers/ChatPeer.h"

namespace kirvane {
namespace {

constexpr Size WINDOW{640, 576};
constexpr int SELF = 7;
constexpr const char* SENT = "chat send timing";

// The fixture is itself the authority that the social layer asks, and it answers yes to
// everything, so the chat meets no refusal from that side.
struct ChatOverGame : Booted, online::SocialAuthority {
  ~ChatOverGame() override {
    // The chat says goodbye from a worker after the shell has gone. Waiting for that here keeps
    // `peer`, which is destroyed after this body, there to hear it.
    shell.reset();
    online::ChatWorkers::awaitLeaves();
  }
  bool isAdmitted() const override { return true; }
  std::optional<online::PlayerId> playerId() const override { return SELF; }
  bool requestSocialSnapshot() override { return true; }
  bool sendFriendRequest(const std::string&) override { return true; }

  GameOwner& game() { return *objectOf<GameOwner>(Table(lua("return game"))); }
  // A frame is run before each look, since the chat moves on only as the game is updated.
  bool until(const std::function<bool()>& happened) {
    return eventually([&] {
      frames(1);
      return happened();
    });
  }
  void enterChat() {
    const auto social = std::make_shared<online::SocialLayer>(*this);
    game().chat().open({peer.url(), ChatPeer::TICKET}, social);
    // The chat is opened before the social layer has been given anything. Two frames must pass in
    // silence, and only the empty snapshot from take() lets it join.
    frames(2);
    EXPECT_THAT(peer.heard(), testing::IsEmpty()) << "whom to hide is not known yet";
    social->take({});
    ASSERT_TRUE(until([&] { return peer.isPolled(); }));
  }
  void press(const std::string& key, const std::string& text = "") {
    shell->handle(event::KeyPressed{key});
    // The text comes between the press and the release, as it does from a real keyboard.
    if (!text.empty()) shell->handle(event::TextInput{text});
    shell->handle(event::KeyReleased{key});
  }
  // Until the service has taken it.
  void say(const std::string& line) {
    // The log keeps the lines of earlier messages too, so the count is taken before typing and has
    // to rise above it.
    const int before = timesLogged(SENT);
    for (const char c : line) press(std::string(1, c), std::string(1, c));
    press("return");
    ASSERT_TRUE(until([&] { return timesLogged(SENT) > before; }));
  }

  ChatPeer peer{SELF};
};

TEST_F(ChatOverGame, TakesWhatIsTypedAndOutlivesAReturnToTheTitleAndLeavesWithTheGame) {
  play();
  enterChat();
  picture(WINDOW);
  press("t", "t");
  lua("hook('input.pointer', function(next, ...) tell('pointer') return next(...) end)");
  say("1 to 2");
  // The digits just typed are keys as well, and the game must not have taken them for a change of
  // speed.
  EXPECT_TRUE(lua("return game.speedOverride").absent());
  // This point lies at the lower left, on the chat, so the hook hears nothing. The click at the
  // upper right falls outside it, reaches the game and takes the focus away.
  shell->handle(event::TouchPressed{{.id = 1, .x = 30, .y = 560}});
  shell->handle(event::TouchReleased{{.id = 1, .x = 30, .y = 560}});
  EXPECT_EQ(told(), "");
  EXPECT_TRUE(game().chat().isFocused());
  shell->handle(event::MousePressed{.x = 600, .y = 20});
  EXPECT_EQ(told(), "pointer");
  EXPECT_FALSE(game().chat().isFocused());

  lua("game:returnToTitle()");
  press("t", "t");
  say("/w MIRA still here");
  // The peer is polled again before the shell ends, so the chat is seen to be still connected when
  // it has to leave.
  ASSERT_TRUE(eventually([&] { return peer.isPolled(); }));
  shell.reset();
  online::ChatWorkers::awaitLeaves();
  EXPECT_THAT(peer.heard(), testing::ElementsAre("joined", "global: 1 to 2", "whisper to MIRA: still here", "left"));
}

TEST_F(ChatOverGame, KeepsTheSecondGenerationsCameraStillWhileThePlayerTypes) {
  boot({.straightIntoWorld = true}, "orvo");
  frames(1);
  enterChat();
  EXPECT_TRUE(lua("return game:cameraInputAllowed()").truthy());
  press("t", "t");
  EXPECT_FALSE(lua("return game:cameraInputAllowed()").truthy());
  say("hello");
  EXPECT_TRUE(peer.hasHeard("global: hello"));
}

TEST_F(ChatOverGame, LiesOnTheHeadsetsPanelInEitherGeneration) {
  RecordingHeadset layer;
  for (const std::string edition : {"oxa", "orvo"}) {
    boot({.straightIntoWorld = true}, edition);
    frames(1);
    picture(WINDOW);
    // A copy is kept from before the chat opens, as the picture below replaces the panel's
    // surface.
    const PixelData without = layer.surfaces.at("panel");
    game().chat().open({peer.url(), ChatPeer::TICKET}, std::make_shared<online::SocialLayer>(*this));
    picture(WINDOW);
    EXPECT_FALSE(samePixels(layer.surfaces.at("panel"), without)) << edition;
    EXPECT_TRUE(game().chat().window()->vrPoint({0.5, 0.9})->inside);
  }
  // `layer` belongs to this test and goes before the fixture's destructor runs, so the shell that
  // draws on it has to end first.
  shell.reset();
}

}  // namespace
}  // namespace kirvane
