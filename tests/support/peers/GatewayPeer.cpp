/*
 * Plays a script on a thread of its own against a game that connects to its socket. What the
 * script says leaves through `write` and `send`; what the game sends comes in through `nextLine`,
 * which checks the form of a line before `hear`, `hold` or `stay` judges it. Inputs and lines with
 * a standing answer are taken out on the way by `isAnswered`. Whatever goes wrong is thrown, which
 * ends the script, and its text is kept until `complaint` has joined the thread and returns it.
 */
#include "support/peers/GatewayPeer.h"

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <regex>
#include <set>

namespace kirvane {

namespace {

using Json = GatewayPeer::Json;

struct Gone {};  // the game has closed the connection

bool isName(const Json& value) {
  return value.is_string() && value.get_ref<const std::string&>().starts_with('$');
}

// What is new in `wanted` is learned from `got`.
bool matches(const Json& wanted, const Json& got, std::map<std::string, Json>& known) {
  // `emplace` changes nothing when the name is known, so the first value stays: if "$id" was heard
  // as 5 and now comes as 7, this compares 5 with 7 and fails.
  if (isName(wanted)) return known.emplace(wanted, got).first->second == got;
  if (!wanted.is_structured()) return wanted == got;
  // As the sizes are equal and each wanted key is looked up below, `got` can't have a key that the
  // script doesn't name.
  if (wanted.type() != got.type() || wanted.size() != got.size()) return false;
  for (const auto& [key, value] : wanted.items()) {
    if (wanted.is_object() && !got.contains(key)) return false;
    // For an array, `items` gives the index as text, hence the conversion.
    if (!matches(value, wanted.is_object() ? got[key] : got[std::stoul(key)], known)) return false;
  }
  return true;
}

std::set<std::string> keysOf(const Json& record) {
  std::set<std::string> keys;
  for (const auto& [key, value] : record.items()) keys.insert(key);
  return keys;
}

void require(bool holds, const std::string& complaint, const Json& line) {
  if (!holds) throw std::runtime_error(complaint + ": " + line.dump());
}

}  // namespace

// The listener doesn't block, so that `meet` can look at `ends_` between its tries. Port 0 lets
// the system choose a free one, which `getsockname` then reads back.
GatewayPeer::GatewayPeer(Script script) : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0)) {
  sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof own;
  if (::bind(listener_, reinterpret_cast<sockaddr*>(&own), size) != 0 || ::listen(listener_, 4) != 0 ||
      ::getsockname(listener_, reinterpret_cast<sockaddr*>(&own), &size) != 0)
    throw std::runtime_error("the gateway has no port");
  port_ = ntohs(own.sin_port);
  always("ping", [this](const Json& ping) { say("pong", {{"nonce", ping.at("nonce")}}); });
  // Started last, since the script may at once use the listener and the answer to pings.
  thread_ = std::thread([this, script] { play(script); });
}

GatewayPeer::~GatewayPeer() {
  // Joins the thread first, so the script can't use a descriptor that is already closed.
  complaint();
  ::close(connection_);
  ::close(listener_);
}

std::string GatewayPeer::complaint() {
  if (thread_.joinable()) {
    {
      const std::lock_guard lock(mutex_);
      // Set under the lock with which `meet` puts in a new connection. So either `meet` sees the
      // flag and shuts the newcomer down itself, or the connection is already in place and is shut
      // down here; in both cases a waiting `recv` returns. The lock is released before the join,
      // because `play` takes it at its end.
      ends_ = true;
      ::shutdown(connection_, SHUT_RD);  // what has arrived is still read
    }
    thread_.join();
  }
  return complaint_;
}

void GatewayPeer::play(const Script& script) {
  try {
    script(*this);
    stay();
  } catch (const Gone&) {
    // Only a script that still waits gets here; once it is through, `stay` takes the game's
    // leaving as the regular end.
    complaint_ = "the game has gone before the script's end";
  } catch (const std::exception& error) {
    complaint_ = error.what();
  }
  const std::lock_guard lock(mutex_);
  ::shutdown(connection_, SHUT_RDWR);  // so that the game doesn't wait for what never comes
}

void GatewayPeer::stay() try {
  for (;;) {
    const Json line = nextLine();
    require(isAnswered(line), "this came after the script's end", line);
  }
} catch (const Gone&) {
}

void GatewayPeer::meet() {
  int caller;
  while ((caller = ::accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) < 0) {
    if (ends_) throw std::runtime_error("nobody has called");
    pollfd listener{listener_, POLLIN};
    ::poll(&listener, 1, 10);
  }
  const int on = 1;
  ::setsockopt(caller, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
  const std::lock_guard lock(mutex_);
  if (ends_) ::shutdown(caller, SHUT_RD);
  ::close(std::exchange(connection_, caller));
  // Unread bytes, line numbers and held keys belong to one connection. `known_` is kept, so a name
  // learned before a reconnect still stands for its value.
  unread_.clear();
  numbers_.clear();
  held_ = {};
}

void GatewayPeer::hangUp() {
  // Bunched lines have to go out first, since nothing can be sent after the shutdown. Only the
  // sending side closes; the game can still be heard.
  send(std::exchange(unsent_, {}));
  ::shutdown(connection_, SHUT_WR);
}

void GatewayPeer::write(std::string_view bytes) {
  if (sending == Sending::bunched)
    unsent_ += bytes;
  else
    send(bytes);
}

void GatewayPeer::send(std::string_view bytes) {
  constexpr size_t PIECE = 97;
  while (!bytes.empty()) {
    // In pieces, 200 bytes go as 97, 97 and 6, so a line can reach the game in parts.
    const size_t size = sending == Sending::inPieces ? std::min(PIECE, bytes.size()) : bytes.size();
    // Without MSG_NOSIGNAL, writing to a closed connection would raise SIGPIPE and could end the
    // whole test process.
    const ssize_t sent = ::send(connection_, bytes.data(), size, MSG_NOSIGNAL);
    if (sent <= 0) return;  // the next reading tells that the game has gone
    bytes.remove_prefix(sent);
  }
}

void GatewayPeer::say(const std::string& type, const Json& members) {
  Json message = filled(members);
  message["type"] = type;
  // Runs after the names are filled in and the type is set, so it can change any part of what is
  // sent.
  if (spoils_) spoils_(message);
  write(message.dump() + '\n');
  goOn();
}

void GatewayPeer::goOn() {
  if (!meanwhile_) return;
  const auto act = std::exchange(meanwhile_, nullptr);  // what it says is no occasion for more
  act();
  meanwhile_ = act;
}

Json GatewayPeer::filled(Json message) const {
  if (isName(message)) {
    const auto known = known_.find(message.get<std::string>());
    if (known == known_.end()) throw std::runtime_error("the script has heard no " + message.dump());
    return known->second;
  }
  if (message.is_structured())
    for (Json& member : message) member = filled(std::move(member));
  return message;
}

Json GatewayPeer::hear(const std::string& type, const Json& members) {
  for (;;) {
    Json line = nextLine();
    // Lines with a standing answer are passed over, unless they are of the wanted type. Any other
    // line goes on to the comparison and fails there by its type.
    if (line.at("type") != type && isAnswered(line)) continue;
    Json wanted = members, told = line;
    wanted["type"] = type;
    // `nextLine` has checked the number already, so scripts needn't name it.
    told.erase("seq");
    require(matches(wanted, told, known_), "not " + wanted.dump() + " but this came", line);
    held_.action = false;  // the presses before it are answered
    return line;
  }
}

GatewayPeer::Held GatewayPeer::hold(const std::function<bool(const Held&)>& wanted) {
  // Looks at what is held before it reads, so it returns at once if that already fits.
  while (!wanted(held_)) {
    const Json line = nextLine();
    require(isAnswered(line), "no input but this came", line);
  }
  Held held = held_;
  // A press counts once: the caller's copy keeps it, but the next wait for one needs a new press.
  held_.action = false;
  return held;
}

GatewayPeer::Held GatewayPeer::hold(const std::string& direction) {
  return hold([&](const Held& held) { return held.direction == direction; });
}

void GatewayPeer::always(const std::string& type, std::function<void(const Json&)> answer) {
  always_[type] = std::move(answer);
}

Json GatewayPeer::nextLine() {
  constexpr size_t LONGEST = 16384;
  size_t end;
  while ((end = unread_.find('\n')) == std::string::npos) {
    // Bunched lines leave here, before the wait; otherwise the game and the script could each wait
    // for the other.
    send(std::exchange(unsent_, {}));
    char piece[LONGEST];
    const ssize_t got = ::recv(connection_, piece, sizeof piece, 0);
    if (got <= 0) throw Gone();
    unread_.append(piece, got);
  }
  // Text that can't be parsed gives a discarded value instead of an exception, and the check for
  // an object below turns it into a complaint.
  Json line = Json::parse(unread_.substr(0, end), nullptr, false);
  unread_.erase(0, end + 1);
  // `end` doesn't count the line break, so the longest line has 16383 bytes and its break.
  require(end < LONGEST, "this is longer than a line may be", line);
  require(line.is_object() && line.value("type", Json()).is_string(), "this is no message", line);
  // A new type starts from 0, so its first numbered line must have 1, the next one 2.
  if (line.contains("seq")) require(line["seq"] == ++numbers_[line["type"]], "this has a wrong number", line);
  static const std::regex UUID("[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}");
  if (line.contains("operation_id"))
    require(std::regex_match(line["operation_id"].get<std::string>(), UUID), "this has a wrong id", line);
  return line;
}

bool GatewayPeer::isAnswered(const Json& line) {
  const std::string type = line["type"];
  // The input is taken before `goOn`, so what runs meanwhile sees the new state.
  if (type == "input") return take(line), goOn(), true;
  const auto answer = always_.find(type);
  if (answer == always_.end()) return false;
  answer->second(line);
  return true;
}

void GatewayPeer::take(const Json& input) {
  using Keys = std::set<std::string>;
  static const Keys DIRECTIONS{"up", "down", "left", "right"};
  struct Form {
    Keys members, ofStep;
  };
  static const Form FORMS[] = {
      {{"type", "seq", "client_tick", "direction", "action", "brake"}, {"from_x", "from_y", "direction"}},
      {{"type", "seq", "client_tick", "direction", "action"},
       {"map_id", "direction", "field_epoch", "from_x", "from_y", "predecessor_start_tick", "predecessor_end_tick",
        "snapshot_tick", "ack_seq", "field_revision"}}};
  const Form& form = FORMS[generation - 1];
  // The step is optional and is taken out of this copy, so that the other keys can be compared
  // exactly.
  Json own = input;
  const Json step = own.value("presented_step", Json());
  own.erase("presented_step");
  const Json& direction = own["direction"];
  require(keysOf(own) == form.members && (generation == 2 || own["client_tick"] == own["seq"]) &&
              own["client_tick"].is_number_unsigned() && own["action"].is_boolean() &&
              own.value("brake", Json(false)).is_boolean() && (direction.is_null() || DIRECTIONS.contains(direction)),
          "this input is wrong", input);
  require(step.is_null() || (keysOf(step) == form.ofStep && DIRECTIONS.contains(step["direction"])),
          "this input shows a wrong step", input);
  held_.direction = direction.is_null() ? "" : direction.get<std::string>();
  held_.number = own["seq"];
  held_.brake = own.value("brake", false);
  held_.presentedStep = step;
  // An input without a press doesn't clear an earlier one. After input 7 with a press and 8
  // without, `action` is still true, `pressed` is 7 and `number` is 8.
  if (own["action"] == true) {
    held_.action = true;
    held_.pressed = held_.number;
  }
}

}  // namespace kirvane
