// The peers of online play, worked by a plain socket, so that their scripts are sound whatever the client does.
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <future>

#include "support/TestHost.h"
#include "support/peers/ChatPeer.h"
#include "support/peers/GatewayPeer.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// A blocking client that owns its socket and closes it at the end of its scope, which is how the
// tests hang up on a peer. A copy would close the same descriptor twice.
struct Caller {
  explicit Caller(const std::string& address) : socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    // Only the port behind the last colon is used, and the connection goes to the loopback address
    // whatever host is named. That lets it take a gateway's address and a chat peer's URL alike.
    const int port = std::stoi(address.substr(address.rfind(':') + 1));
    const sockaddr_in there{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}};
    EXPECT_EQ(::connect(socket, reinterpret_cast<const sockaddr*>(&there), sizeof there), 0);
  }
  ~Caller() { ::close(socket); }

  void write(const std::string& text) {
    // Without MSG_NOSIGNAL, writing to a peer that has already hung up would raise SIGPIPE and end
    // the whole test program.
    EXPECT_EQ(::send(socket, text.data(), text.size(), MSG_NOSIGNAL), text.size());
  }
  // Reads byte by byte so that nothing behind the line break is taken from the socket and lost to
  // the next call. If the peer closes first, it returns what has come so far.
  std::string line() {
    std::string text;
    for (char next; ::recv(socket, &next, 1, 0) == 1 && next != '\n';) text += next;
    return text;
  }
  // Returns only when the peer closes or the read fails, so a connection that is kept open would
  // block the test.
  std::string rest() {
    std::string text;
    for (char next; ::recv(socket, &next, 1, 0) == 1;) text += next;
    return text;
  }

  int socket;
};

// The tests alter this by searching the text for "00000a", "4000" and "2}", so these must stay
// findable, with the intended place as their first match.
const std::string PURCHASE =
    R"({"type":"shop_purchase","operation_id":"0a1b2c3d-0000-4000-8000-00000000000a","item_key":"POTION","quantity":2})";

// The direction is pasted in as JSON, so a caller passes null bare and a name with its own quotes.
// The number serves as both sequence number and client tick.
std::string input(int number, const std::string& direction, bool action = false) {
  const std::string count = std::to_string(number);
  return R"({"type":"input","seq":)" + count + R"(,"client_tick":)" + count + R"(,"direction":)" + direction +
         R"(,"action":)" + (action ? "true" : "false") + R"(,"brake":false})" + "\n";
}

// The first hear() binds $purchase to whatever id arrives, and later uses must match it. After the
// answer with applied false, the same purchase is expected again under the same id, as a repeat
// and not as a new order.
void sell(GatewayPeer& game) {
  game.meet();
  game.hear("shop_purchase", {{"operation_id", "$purchase"}, {"item_key", "POTION"}, {"quantity", 2}});
  game.say("shop_state", {{"operation_id", "$purchase"}, {"applied", false}});
  game.hear("shop_purchase", {{"operation_id", "$purchase"}, {"item_key", "POTION"}, {"quantity", 2}});
}

TEST(GatewayPeer, HearsAndAnswersWhatItsScriptSays) {
  GatewayPeer gateway([](GatewayPeer& game) {
    sell(game);
    game.hold("up");
    game.hold([](const auto& held) { return held.action; });
    game.say("done", {{"seq", game.held().number}});
  });
  {
    Caller caller(gateway.address());
    // The ping isn't in the script: the peer answers it by itself and returns the nonce.
    caller.write(R"({"type":"ping","nonce":7})" + ("\n" + PURCHASE) + "\n");
    EXPECT_EQ(caller.line(), R"({"nonce":7,"type":"pong"})");
    EXPECT_EQ(caller.line(),
              R"({"applied":false,"operation_id":"0a1b2c3d-0000-4000-8000-00000000000a","type":"shop_state"})");
    // Input 1 comes before the repeated purchase and doesn't disturb the wait for it. Input 2 then
    // satisfies hold("up"), and input 3, with the action pressed, the second hold, so "done"
    // reports 3.
    caller.write(input(1, "null") + PURCHASE + "\n" + input(2, R"("up")") + input(3, "null", true));
    EXPECT_EQ(caller.line(), R"({"seq":3,"type":"done"})");
  }
  EXPECT_EQ(gateway.complaint(), "");
}

TEST(GatewayPeer, ComplainsOfAllThatIsOtherwise) {
  const auto complaintAbout = [](const std::string& said) {
    GatewayPeer gateway(sell);
    // The temporary Caller is gone at the end of this statement, so the peer sees the connection
    // close right after the text.
    Caller(gateway.address()).write(said);
    return gateway.complaint();
  };
  // The part to replace must occur in the text; otherwise replace() gets npos as its position and
  // throws.
  const auto changed = [](std::string text, const std::string& from, const std::string& to) {
    return text.replace(text.find(from), from.size(), to) + "\n";
  };
  const std::string good = PURCHASE + "\n";
  // "^$" demands an empty complaint, where an empty pattern would match any. One purchase is too
  // few, because the script waits for the repeat, and three are one too many. Numbering starts at
  // 1, so a first input with number 2 is wrong, and "[1]" is valid JSON but not an object.
  for (const auto& [said, complaint] : std::initializer_list<std::pair<std::string, std::string>>{
           {good + good, "^$"},
           {good, "the game has gone"},
           {good + changed(PURCHASE, "00000a", "00000b"), "but this came"},  // not the same operation
           {changed(PURCHASE, "2}", "3}"), "but this came"},
           {changed(PURCHASE, "2}", "2,\"price\":1}"), "but this came"},
           {changed(PURCHASE, "4000", "1000"), "wrong id"},
           {good + good + good, "after the script's end"},
           {input(2, "null"), "wrong number"},
           {input(1, R"("north")"), "this input is wrong"},
           {"[1]\n", "no message"},
           {"{\n", "no message"}}) {
    EXPECT_THAT(complaintAbout(said), testing::ContainsRegex(complaint)) << said;
  }
}

TEST(GatewayPeer, TakesTheGameAgainAfterARedirect) {
  GatewayPeer gateway([](GatewayPeer& game) {
    for (const char* zone : {"A", "B"}) {
      // Each meet() takes the next connection, so one script can follow the game through two of
      // them.
      game.meet();
      game.hear("hello", {{"zone", zone}});
      game.hangUp();
    }
  });
  for (const char* zone : {"A", "B"}) {
    Caller caller(gateway.address());
    caller.write(R"({"type":"hello","zone":")" + std::string(zone) + "\"}\n");
    // Nothing but the end of the connection may come; without hangUp() this would wait.
    EXPECT_EQ(caller.rest(), "");
  }
  EXPECT_EQ(gateway.complaint(), "");
}

struct ChatCaller {
  std::string ask(const std::string& method, const std::string& target, const std::string& body = "") {
    Caller caller(chat.url());
    // "Connection: close" makes the server end the connection after its answer, which rest()
    // relies on.
    caller.write(method + " " + target + " HTTP/1.1\r\nHost: here\r\nConnection: close\r\nAuthorization: Bearer " +
                 session + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
    const std::string answer = caller.rest();
    // "HTTP/1.1 " is nine characters, so the three after it are the status; the body starts behind
    // the blank line. The result reads like "403 {...}".
    return answer.substr(9, 3) + " " + answer.substr(answer.find("\r\n\r\n") + 4);
  }
  std::string say(const std::string& members) {
    return ask("POST", "/chat/send", R"({"session":")" + session + R"(",)" + members + "}");
  }

  ChatPeer& chat;
  // The id expected for the first session. It goes into both header and body, so the test has to
  // replace it after resuming.
  std::string session = "chat-session-1001";
};

TEST(ChatPeer, ServesOnePlayer) {
  ChatPeer chat(7);
  ChatCaller caller{chat};
  // The closing brace is left off so that the members for resuming can be added later.
  const std::string ticket = R"({"ticket":")" + std::string(ChatPeer::TICKET) + R"(","game":"vardel")";
  EXPECT_THAT(caller.ask("POST", "/chat/session", R"({"ticket":"another","game":"vardel"})"), HasSubstr("403"));
  EXPECT_THAT(caller.ask("POST", "/chat/session", ticket + "}"), HasSubstr(R"("session":"chat-session-1001")"));

  auto poll = std::async(std::launch::async, [&] { return caller.ask("GET", "/chat/poll?cursor=0"); });
  // The poll must already be waiting on its own thread before the message is told, or the test
  // wouldn't show that a waiting poll is woken.
  ASSERT_TRUE(eventually([&] { return chat.isPolled(); }));
  chat.tell(9, "MIRA", "hello");
  EXPECT_THAT(poll.get(), HasSubstr(R"("text":"hello")"));

  EXPECT_THAT(caller.say(R"("channel":"whisper","to":"MIRA","text":"hi")"), HasSubstr(R"("seq":2)"));
  // Applies to the next message sent, which is then missing from what was heard at the end.
  chat.refuse({{"code", "rate_limited"}, {"retry_after_ms", 1500}});
  EXPECT_THAT(caller.say(R"("channel":"global","text":"hi")"), HasSubstr("rate_limited"));

  chat.forgetSession();
  EXPECT_THAT(caller.ask("GET", "/chat/poll?cursor=2"), HasSubstr("401"));
  // "hello" was number 1 and "hi" number 2, so resuming from cursor 1 brings back only "hi".
  const std::string resumed =
      caller.ask("POST", "/chat/session", ticket + R"(,"resume_epoch":"epoch-of-tests-1","resume_cursor":1})");
  EXPECT_THAT(resumed, testing::AllOf(HasSubstr(R"("text":"hi")"), testing::Not(HasSubstr("hello"))));
  caller.session = "chat-session-1002";
  EXPECT_THAT(caller.ask("POST", "/chat/leave", R"({"session":"chat-session-1002"})"), HasSubstr("200"));
  EXPECT_THAT(chat.heard(), ElementsAre("joined", "whisper to MIRA: hi", "resumed", "left"));
}

}  // namespace
}  // namespace kirvane
