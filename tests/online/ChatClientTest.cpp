#include "base/text/Json.h"
#include "online/chat/ChatClient.h"
#include "online/chat/ChatCommands.h"
#include "support/Logged.h"
#include "support/TestHost.h"
#include "support/peers/ChatPeer.h"

namespace kirvane::online {
namespace {

using State = ChatClient::State;
using testing::ElementsAre;

constexpr PlayerId SELF = 7, BO = 8, CY = 9;

// A player who has blocked CY.
class ChatTest : public testing::Test, public SocialAuthority {
 protected:
  ChatTest() { social->take({.player = {SELF, ChatPeer::NAME}, .blocked = {{CY, "CY"}, {SELF, ChatPeer::NAME}}}); }
  ~ChatTest() override { ChatWorkers::awaitLeaves(); }
  bool isAdmitted() const override { return true; }
  std::optional<PlayerId> playerId() const override { return SELF; }
  bool requestSocialSnapshot() override { return true; }
  bool sendFriendRequest(const std::string&) override { return true; }

  static bool until(ChatClient& chat, const std::function<bool()>& happened) {
    return eventually([&] {
      chat.update();
      return happened();
    });
  }
  static bool reaches(ChatClient& chat, State state) {
    return until(chat, [&] { return chat.state() == state; });
  }
  static std::vector<std::string> texts(ChatClient& chat) {
    std::vector<std::string> all;
    for (const ChatMessage& message : chat.history().messages()) all.push_back(message.text);
    return all;
  }

  std::shared_ptr<SocialLayer> social = std::make_shared<SocialLayer>(*this);
};

TEST_F(ChatTest, LinesComeOnceAndBlockedOnesNeverAndLeavingEndsTheWaitingPoll) {
  ChatPeer peer(SELF);
  peer.tell(BO, "BO", "early");
  ChatClient chat({peer.url() + "//", ChatPeer::TICKET}, social);
  EXPECT_FALSE(chat.sendMessage("too soon", {}));
  ASSERT_TRUE(chat.start());
  ASSERT_TRUE(reaches(chat, State::online));
  ASSERT_TRUE(chat.sendMessage("hello", {}));
  EXPECT_FALSE(chat.sendMessage("at once", {}));
  std::optional<bool> sent;
  ASSERT_TRUE(until(chat, [&] { return (sent = chat.consumeSendResult()).has_value(); }));
  EXPECT_TRUE(*sent);
  peer.tell(CY, "CY", "hidden");
  peer.tell(BO, "BO", "psst", "whisper");
  ASSERT_TRUE(until(chat, [&] { return chat.history().lastWhisperFrom() == "BO"; }));
  ASSERT_TRUE(chat.sendMessage("yes?", "BO"));
  ASSERT_TRUE(until(chat, [&] { return chat.consumeSendResult().has_value(); }));
  peer.tell(SELF, ChatPeer::NAME, "mine", "whisper");  // its copy may be here before the answer to the line
  peer.tell(BO, "BO", "last");
  ASSERT_TRUE(until(chat, [&] { return texts(chat).back() == "last"; }));
  EXPECT_THAT(texts(chat), ElementsAre("Chat is not connected.", "early", "hello", "psst", "yes?", "mine", "last"));
  EXPECT_EQ(chat.history().lastWhisperFrom(), "BO");
  ASSERT_TRUE(eventually([&] { return peer.isPolled(); }));

  chat.stop();
  EXPECT_EQ(chat.state(), State::idle);
  ChatWorkers::awaitLeaves();
  EXPECT_THAT(peer.heard(), ElementsAre("joined", "global: hello", "whisper to BO: yes?", "left"));
  EXPECT_FALSE(chat.start());
  EXPECT_EQ(chat.statusDetail(), "no chat ticket");
}

TEST_F(ChatTest, ALostSessionIsResumedWithoutDoubles) {
  ChatPeer peer(SELF);
  ChatClient chat({peer.url(), ChatPeer::TICKET}, social);
  chat.start();
  ASSERT_TRUE(reaches(chat, State::online));
  peer.tell(BO, "BO", "before");
  ASSERT_TRUE(until(chat, [&] { return texts(chat).size() == 1; }));
  peer.forgetSession();
  ASSERT_TRUE(reaches(chat, State::connecting));
  EXPECT_EQ(chat.statusDetail(), "session_unknown");
  peer.tell(BO, "BO", "meanwhile");
  ASSERT_TRUE(reaches(chat, State::online));
  peer.tell(BO, "BO", "after");
  ASSERT_TRUE(until(chat, [&] { return texts(chat).back() == "after"; }));
  EXPECT_THAT(texts(chat), ElementsAre("before", "meanwhile", "after"));
  EXPECT_THAT(peer.heard(), ElementsAre("joined", "resumed"));
}

TEST_F(ChatTest, AnotherPlayersTicketIsLeftAtOnceAndShowsNothing) {
  ChatPeer peer(BO);
  peer.tell(CY, "CY", "not for you");
  ChatClient chat({peer.url(), ChatPeer::TICKET}, social);
  chat.start();
  ASSERT_TRUE(reaches(chat, State::failed));
  EXPECT_EQ(chat.statusDetail(), "ticket_identity");
  EXPECT_THAT(texts(chat), ElementsAre("Chat authentication failed. Log in again to reconnect."));
  EXPECT_FALSE(chat.started());
  EXPECT_FALSE(chat.start());
  ChatWorkers::awaitLeaves();
  EXPECT_THAT(peer.heard(), ElementsAre("joined", "left"));
}

TEST_F(ChatTest, ARefusedLineTellsWhyAndIsNotInTheHistory) {
  ChatPeer peer(SELF);
  ChatClient chat({peer.url(), ChatPeer::TICKET}, social);
  chat.start();
  ASSERT_TRUE(reaches(chat, State::online));
  const struct {
    const char* answer;
    std::optional<std::string> to;
    const char* notice;
  } cases[]{{R"({"code":"rate_limited","retry_after_ms":1500})", {}, "Try again in 2 seconds."},
            {R"({"code":"rate_limited","retry_after_ms":30001})",
             {},
             "Global chat is limited to one message every 30 seconds."},
            {R"({"code":"rate_limited","retry_after_ms":1500})", "BO", "You are sending too fast. Wait a moment."},
            {R"({"code":"target_offline"})", "BO", "That player is not in chat right now."},
            {R"({"code":"text_too_long"})", {}, "That message is too long."},
            {R"({"code":"%s {PLAYER}"})", {}, "Message could not be sent. Please try again."}};
  for (const auto& [answer, to, notice] : cases) {
    chat.history().clear();
    peer.refuse(nlohmann::json::parse(answer));
    ASSERT_TRUE(chat.sendMessage("hello", to));
    std::optional<bool> sent;
    ASSERT_TRUE(until(chat, [&] { return (sent = chat.consumeSendResult()).has_value(); }));
    EXPECT_FALSE(*sent);
    EXPECT_THAT(texts(chat), ElementsAre(notice)) << answer;
  }
}

// What the service answers to a connect, and where that leaves the client.
TEST_F(ChatTest, OnlyASoundAnswerMakesASession) {
  const std::string sound = R"("ok":true,"session":"0123456789abcdef","user_id":7,"cursor":3)";
  const struct {
    HttpPeer::Reply reply;
    State state;
    const char* detail;
  } cases[]{
      {{200, "{" + sound + "}"}, State::online, ""},
      {{200, "{" + sound + R"(,"epoch":"0123456789abcdef","resumed":false})"}, State::online, ""},
      {{200, "{" + sound + R"(,"epoch":"0123456789abcdef"})"}, State::failed, "chat_protocol"},
      {{200, "{" + sound + R"(,"resumed":true})"}, State::failed, "chat_protocol"},
      {{200, "{" + sound + R"(,"epoch":"short","resumed":true})"}, State::failed, "chat_protocol"},
      {{200, R"({"ok":true,"session":"short","user_id":7})"}, State::failed, "chat_protocol"},
      {{200, R"({"ok":true,"session":"0123456789abcdef","user_id":"7"})"}, State::failed, "ticket_identity"},
      {{200, R"({"ok":false,"code":"ticket_expired"})"}, State::failed, "ticket_expired"},
      {{200, "<html>"}, State::connecting, "http_200"},
      {{503, "<html>"}, State::connecting, "http_503"},
      {{.body = "{}", .fault = HttpPeer::Fault::breaksOff}, State::connecting, "transport"},
  };
  for (const auto& [reply, state, detail] : cases) {
    HttpPeer peer;
    peer.on("/chat/session", reply);
    ChatClient chat({peer.url(), "a ticket"}, social);
    chat.start();
    ASSERT_TRUE(until(chat, [&] { return chat.state() != State::connecting || !chat.statusDetail().empty(); }));
    EXPECT_EQ(chat.state(), state) << reply.body;
    EXPECT_EQ(chat.statusDetail(), detail) << reply.body;
    chat.stop();
    ChatWorkers::awaitLeaves();
  }
}

TEST_F(ChatTest, AServiceThatCanNotGoOnIsAskedAnewAndOnlyAnotherLifeOfItEmptiesTheHistory) {
  HttpPeer peer;
  std::atomic<int> connects = 0;
  const auto session = [&](const HttpPeer::Request&) -> HttpPeer::Reply {
    const std::string life = ++connects == 3 ? "fedcba9876543210" : "0123456789abcdef";
    return {200, R"({"ok":true,"session":"0123456789abcdef","user_id":7,"cursor":1,"resumed":false,"epoch":")" + life +
                     R"(","history":[5,{"from":"BO"},{"text":"line","seq":1},{"text":"line","seq":1},{"text":")" +
                     std::to_string(connects) + R"("}]})"};
  };
  peer.answer("/chat/session", session);
  peer.on("/chat/poll", {409, R"({"code":"cursor_stale"})"});
  ChatClient chat({peer.url(), "a ticket"}, social);
  chat.start();
  ASSERT_TRUE(until(chat, [&] { return texts(chat).size() == 3; }));
  EXPECT_THAT(texts(chat), ElementsAre("line", "1", "2"));
  ASSERT_TRUE(until(chat, [&] { return texts(chat).size() == 2; }));
  EXPECT_THAT(texts(chat), ElementsAre("line", "3"));
  for (const HttpPeer::Request& request : peer.requests()) {
    EXPECT_EQ(request.body.find("resume_epoch"), std::string::npos);
    if (request.path != "/chat/poll") continue;
    EXPECT_EQ(request.headers.at("authorization"), "Bearer 0123456789abcdef");
  }
}

TEST_F(ChatTest, TheHistoryKeepsItsLatestEntriesAndOnlyTheirNumbers) {
  ChatHistory history(social);
  const auto record = [&](int64_t sequence) {
    history.record({.text = std::to_string(sequence), .sequence = sequence});
  };
  for (int64_t sequence = 1; sequence <= 201; sequence++) record(sequence);
  record(2);
  EXPECT_EQ(history.messages().front().text, "2");
  record(1);
  EXPECT_EQ(history.messages().back().text, "1");
  EXPECT_EQ(history.messages().size(), ChatHistory::MAX_HISTORY);
}

TEST(ChatCommands, TurnALineIntoAnIntent) {
  using Kind = ChatIntent::Kind;
  const struct {
    const char* line;
    Kind kind;
    const char* text;
    std::optional<std::string> name;
  } cases[]{{" \t", Kind::nothing, "", {}},
            {" hi  there\n", Kind::message, "hi  there", {}},
            {"//w x", Kind::message, "/w x", {}},
            {"//", Kind::message, "/", {}},
            {"/", Kind::nothing, "", {}},
            {"/ who", Kind::nothing, "", {}},
            {"/WHISPER Bo  a b ", Kind::message, "a b", "Bo"},
            {"/msg Bo ", Kind::mistake, "Usage: /w <name> <text>", {}},
            {"/r yes", Kind::message, "yes", "Ann"},
            {"/reply", Kind::mistake, "Usage: /r <text>", {}},
            {"/friend Bo", Kind::addFriend, "", "Bo"},
            {"/AddFriend", Kind::mistake, "Usage: /AddFriend <name>", {}},
            {"/friend a b", Kind::mistake, "Usage: /friend <name>", {}},
            {"/friends all", Kind::listFriends, "", {}},
            {"/who knows", Kind::who, "", {}},
            {"/HELP", Kind::help, "", {}},
            {"/Dance %s", Kind::mistake, "Unknown command: /Dance", {}}};
  for (const auto& [line, kind, text, name] : cases) {
    const ChatIntent intent = ChatCommands::parse(line, "Ann");
    EXPECT_EQ(intent.kind, kind) << line;
    EXPECT_EQ(intent.text, text) << line;
    EXPECT_EQ(intent.name, name) << line;
  }
  EXPECT_EQ(ChatCommands::parse("/r", "").text, "Nobody has whispered to you yet.");
}

}  // namespace
}  // namespace kirvane::online
