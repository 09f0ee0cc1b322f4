#pragma once
#include <atomic>
#include <functional>
#include <map>
#include <mutex>
#include <nlohmann/json.hpp>
#include <string>
#include <thread>

namespace kirvane {

// A game server's gateway, on a free port of this machine: TCP, and a JSON record to a line. It knows no rule of the
// game. A script says which lines the game has to send, key for key, and what is answered. It runs on a thread of its
// own, and goes by the lines that come, never by the clock, since a driven game runs far ahead of it.
//
//   GatewayPeer gateway([](GatewayPeer& game) {
//     game.meet();
//     game.hear("join_ticket_hello", {{"ticket", TICKET}, {"game_version", "oxa"}});
//     game.say("error", {{"code", "full"}});
//   });
//   ... the game runs and ends ...
//   EXPECT_EQ(gateway.complaint(), "");
//
// A text such as "$purchase" stands for any value where it is first heard, and for that same value from then on, also
// in what is said.
class GatewayPeer {
 public:
  using Json = nlohmann::json;
  using Script = std::function<void(GatewayPeer&)>;

  explicit GatewayPeer(Script script);
  ~GatewayPeer();
  std::string address() const { return "127.0.0.1:" + std::to_string(port_); }
  std::string complaint();  // what didn't go by the script. Ends the gateway

  // For the script. What the game does otherwise ends it.
  void meet();    // the next connection, in place of the one before
  void hangUp();  // all that was said still arrives
  void stay();    // until the game leaves, which has nothing more to say
  Json hear(const std::string& type, const Json& members = Json::object());
  void say(const std::string& type, const Json& members = Json::object());
  void write(std::string_view bytes);  // as they are

  // What is held comes unasked, and may come again and again. `hear` passes over it, and this over all that is held
  // before.
  struct Held {
    std::string direction;  // "" for none
    bool action = false, brake = false;
    int number = 0;   // what a snapshot acknowledges
    int pressed = 0;  // the last one with a press of A
    Json presentedStep{};
  };
  Held hold(const std::function<bool(const Held&)>& wanted);
  Held hold(const std::string& direction);
  const Held& held() const { return held_; }

  // Whenever a line of this type comes, in place of being heard. Pings are answered like this from the start.
  void always(const std::string& type, std::function<void(const Json&)> answer);

  // Runs whenever something was said or an input has come, for what a server does by itself.
  void meanwhile(std::function<void()> act) { meanwhile_ = std::move(act); }

  // What is said goes through this first.
  void spoil(std::function<void(Json&)> change) { spoils_ = std::move(change); }

  Json filled(Json message) const;  // with what "$name" stands for

  // Where the numbers of this type begin at 1 again.
  void countAnew(const std::string& type) { numbers_.erase(type); }

  int generation = 1;  // whose inputs the game sends
  // How lines travel: each by itself, in pieces, or all together once the script waits for the game.
  enum class Sending { whole, inPieces, bunched };
  Sending sending = Sending::whole;

 private:
  void play(const Script& script);
  void send(std::string_view bytes);
  Json nextLine();
  bool isAnswered(const Json& line);
  void take(const Json& input);
  void goOn();

  int listener_, port_, connection_ = -1;
  std::string unread_, unsent_, complaint_;
  std::map<std::string, std::function<void(const Json&)>> always_;
  std::function<void(Json&)> spoils_;
  std::function<void()> meanwhile_;
  std::map<std::string, Json> known_;
  std::map<std::string, int> numbers_;  // the last of each type, on this connection
  Held held_;
  std::mutex mutex_;  // over the connection
  std::atomic<bool> ends_ = false;
  std::thread thread_;
};

}  // namespace kirvane
