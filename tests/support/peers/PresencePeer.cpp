/*
 * Plays the presence client at the other end of a Unix socket, speaking frames of a small header
 * and a JSON payload. It has no thread: `takeArrived` does all accepting and reading, and the
 * methods that send, hang up or look at frames call it first. So a game that has connected in the
 * meantime is taken before anything is done with it. Arrived bytes gather in `received_` and move
 * to `frames_` once a frame is whole.
 */
#include "support/peers/PresencePeer.h"

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include <cstring>

#include "base/text/Json.h"

namespace kirvane {

namespace {

// These eight bytes go over the socket just as they lie in memory. The length counts the payload
// alone: a PING with "{}" has opcode 3 and length 2, and takes ten bytes in all.
struct Header {
  uint32_t opcode, length;  // every machine that runs the tests has the low byte first
};

}  // namespace

std::string PresencePeer::packed(const Frame& frame) {
  const Header header{static_cast<uint32_t>(frame.opcode), static_cast<uint32_t>(frame.payload.size())};
  return std::string(reinterpret_cast<const char*>(&header), sizeof header) + frame.payload;
}

PresencePeer::PresencePeer() : listener_(::socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
  // The rest of the address is zero, and one byte less than its size is copied, so the path stays
  // terminated.
  sockaddr_un address{AF_UNIX};
  path().copy(address.sun_path, sizeof address.sun_path - 1);
  if (::bind(listener_, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0 || ::listen(listener_, 4) != 0)
    throw std::runtime_error("the peer cannot listen at " + path());
}

PresencePeer::~PresencePeer() {
  if (game_ >= 0) ::close(game_);
  ::close(listener_);
}

// Linux notes the credentials of a listening socket at `listen`, and shows them to whoever
// connects and asks for its peer. Listening again under another effective user therefore changes
// whom games see. Root is restored before any failure is reported.
void PresencePeer::listenAs(uid_t user) {
  const bool changed = ::seteuid(user) == 0 && ::listen(listener_, 4) == 0;
  if (::seteuid(0) != 0 || !changed) throw std::runtime_error("the peer cannot listen as another user");
}

void PresencePeer::takeArrived() {
  for (;;) {
    char piece[4096];
    // The present game is read to its end before a newer one replaces it, so what it sent before
    // the change is kept.
    for (ssize_t got; game_ >= 0 && (got = ::recv(game_, piece, sizeof piece, 0)) > 0;) received_.append(piece, got);
    const int next = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (next < 0) break;
    if (game_ >= 0) ::close(game_);
    game_ = next;
  }
  for (Header header; received_.size() >= sizeof header; received_.erase(0, sizeof header + header.length)) {
    std::memcpy(&header, received_.data(), sizeof header);
    // An incomplete frame stays in `received_` until a later call brings the rest.
    if (received_.size() < sizeof header + header.length) break;
    frames_.push_back({static_cast<int>(header.opcode), received_.substr(sizeof header, header.length)});
  }
}

void PresencePeer::sendBytes(std::string_view bytes) {
  takeArrived();
  // MSG_NOSIGNAL turns a closed connection into an error instead of a signal that would end the
  // test. Without a game the descriptor is -1, which fails here as well.
  if (::send(game_, bytes.data(), bytes.size(), MSG_NOSIGNAL) != std::ssize(bytes))
    throw std::runtime_error("no game listens to the peer");
}

void PresencePeer::askToJoin(const std::string& secret) {
  send({FRAME, R"({"cmd":"DISPATCH","evt":"ACTIVITY_JOIN","data":{"secret":")" + secret + R"("}})"});
}

void PresencePeer::hangUp() {
  takeArrived();
  ::close(std::exchange(game_, -1));
}

const std::vector<PresencePeer::Frame>& PresencePeer::frames() {
  takeArrived();
  return frames_;
}

std::vector<std::string> PresencePeer::activities() {
  std::vector<std::string> shown;
  for (const Frame& frame : frames()) {
    const Table command(Json::decode(frame.payload).valueOr({}));
    // Other commands and payloads that cannot be decoded are passed over, so the list may be
    // shorter than `frames`.
    if (command.get("cmd"_n).text() != "SET_ACTIVITY") continue;
    const Table activity = command.table("args"_n).table("activity"_n);
    shown.push_back(activity.absent() ? "cleared"
                                      : activity.get("details"_n).text() + "|" + activity.get("state"_n).text());
  }
  return shown;
}

}  // namespace kirvane
