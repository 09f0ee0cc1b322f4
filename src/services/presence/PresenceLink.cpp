/*
 * Keeps a framed JSON conversation with a local Discord client over a socket or a Windows pipe.
 * connect opens the first endpoint that answers, sends the handshake and enters greeting; repeated
 * calls of advance then bring it to connected or back to closed. Once connected, advance answers
 * pings and hands out join secrets, while setActivity writes. Failures end in closeSocket, which
 * resets the whole object, so state, socket and half-read bytes go together.
 */
#include "services/presence/PresenceLink.h"

#include <algorithm>

#include "base/text/Json.h"
#include "host/Environment.h"
#include "host/system/Platform.h"
#include "host/system/SecureRandom.h"

namespace kirvane {

namespace {

// A frame is a four-byte opcode, a four-byte payload length and the payload. The limit keeps a bad
// length from making us gather up to 4 GB.
constexpr size_t HEADER_BYTES = 8, LONGEST_PAYLOAD = 65536;
constexpr double GREETING_SECONDS = 1;
constexpr int CLIENT_NUMBERS = 10;
constexpr const char* JOIN_EVENT = "ACTIVITY_JOIN";
// Flatpak and Snap packages keep their socket in a folder of their own below the usual one.
constexpr const char* SUB_FOLDERS[] = {"",
                                       "/app/com.discordapp.Discord",
                                       "/app/com.discordapp.DiscordCanary",
                                       "/app/com.discordapp.DiscordPTB",
                                       "/snap.discord",
                                       "/snap.discord-canary"};

// Lowest byte first, whatever the machine's own order: 258 becomes 02 01 00 00.
std::string packU32(uint32_t number) {
  std::string bytes;
  for (int shift = 0; shift < 32; shift += 8) bytes += static_cast<char>(number >> shift);
  return bytes;
}

// Needs at least four bytes. Without the cast to unsigned char, a byte above 127 could be
// sign-extended and spoil the higher bits.
uint32_t unpackU32(std::string_view bytes) {
  uint32_t number = 0;
  for (int at = 3; at >= 0; at--) number = number << 8 | static_cast<unsigned char>(bytes[at]);
  return number;
}

bool speaksThroughPipes() {
  return Platform::detect().os == "Windows";
}

std::vector<std::string> socketFolders() {
  std::vector<std::string> folders;
  const auto addBelow = [&](std::string base) {
    // "/tmp/" and "/tmp" become the same base, so the duplicate check below sees through the
    // difference.
    if (base.ends_with('/')) base.pop_back();
    for (const char* below : SUB_FOLDERS)
      if (const std::string folder = base + below + "/"; !std::ranges::count(folders, folder))
        folders.push_back(folder);
  };
  for (const char* variable : {"XDG_RUNTIME_DIR", "TMPDIR", "TMP", "TEMP"})
    if (const std::string base = environment(variable).value_or(""); !base.empty()) addBelow(base);
  addBelow("/tmp");
  return folders;
}

// "join:m:AB12" gives "m:AB12". Unreadable JSON is taken as an empty table and so gives nothing,
// like events of other kinds.
std::optional<std::string> joinSecretIn(const std::string& payload) {
  constexpr std::string_view PREFIX = "join:";
  const Table dispatch(Json::decode(payload).valueOr({}));
  const std::string secret = dispatch.table("data"_n).get("secret"_n).text();
  if (dispatch.get("evt"_n).text() != JOIN_EVENT || secret.empty()) return std::nullopt;
  return secret.starts_with(PREFIX) ? secret.substr(PREFIX.size()) : secret;
}

}  // namespace

std::vector<std::string> PresenceLink::endpoints() {
  const auto folders = speaksThroughPipes() ? std::vector<std::string>{R"(\\.\pipe\)"} : socketFolders();
  std::vector<std::string> paths;
  // The number is the outer loop: client 0 is looked for in every folder before client 1 in any.
  for (int number = 0; number < CLIENT_NUMBERS; number++)
    for (const std::string& folder : folders) paths.push_back(folder + "discord-ipc-" + std::to_string(number));
  return paths;
}

void PresenceLink::connect(const std::vector<std::string>& endpoints, const std::string& application, double now) {
  // Has to come first, since it also sets listens_ back to its default.
  closeSocket();
  listens_ = !speaksThroughPipes();  // a pipe cannot be read without waiting
  for (const std::string& path : endpoints)
    if ((socket_ = listens_ ? LocalSocket::connect(path) : LocalSocket::openPipe(path))) break;
  if (!socket_) return;
  // Set before the handshake is sent: a failed send resets the state to closed, and setting it
  // afterwards would leave a greeting without a socket.
  state_ = State::greeting;
  greetingEnds_ = now + GREETING_SECONDS;
  sendFrame(HANDSHAKE, Json::encode(Table::make({{"v"_n, 1}, {"client_id"_n, application}})));
}

// A pipe is never read, so its greeting counts as accepted at the first call and no join request
// can arrive over it. On a socket the first frame decides: FRAME subscribes, another opcode
// closes. A frame that is there counts even past the deadline.
std::optional<std::string> PresenceLink::advance(double now) {
  const auto frame = socket_ && listens_ ? receiveFrame() : std::nullopt;
  if (state_ == State::greeting) {
    if (!listens_ || (frame && frame->opcode == FRAME))
      subscribe();
    else if (frame || now >= greetingEnds_)
      closeSocket();
    return std::nullopt;
  }
  if (frame && frame->opcode == PING) sendFrame(PONG, frame->payload);
  return frame && frame->opcode == FRAME ? joinSecretIn(frame->payload) : std::nullopt;
}

// Gathers a frame over as many calls as it takes, with received_ holding the part so far. It asks
// only for the bytes still missing, so the next frame's are left in the socket: with a length of
// 20 it stops at 28 bytes.
std::optional<PresenceLink::Frame> PresenceLink::receiveFrame() {
  if (received_.size() < HEADER_BYTES) socket_->receiveInto(received_, HEADER_BYTES - received_.size());
  if (received_.size() < HEADER_BYTES) return std::nullopt;
  const size_t length = unpackU32(std::string_view(received_).substr(4));
  if (length > LONGEST_PAYLOAD) {
    closeSocket();  // what follows could not be told from a header
    return std::nullopt;
  }
  socket_->receiveInto(received_, HEADER_BYTES + length - received_.size());
  if (received_.size() < HEADER_BYTES + length) return std::nullopt;
  const std::string whole = std::exchange(received_, "");
  return Frame{unpackU32(whole), whole.substr(HEADER_BYTES)};
}

// Does nothing on a closed line, so leave may send its goodbye even if clearing the activity has
// just failed.
void PresenceLink::sendFrame(Opcode opcode, std::string_view payload) {
  if (socket_ && !socket_->send((packU32(opcode) + packU32(payload.size())).append(payload))) closeSocket();
}

void PresenceLink::sendCommand(Table command) {
  command.set("nonce"_n, randomUuid().value_or(""));  // only the client's answers would need it, and we read none
  sendFrame(FRAME, Json::encode(command));
}

void PresenceLink::subscribe() {
  // Before the command, for the same reason as in connect: a failed send must have the last word
  // on the state.
  state_ = State::connected;
  sendCommand(Table::make({{"cmd"_n, "SUBSCRIBE"}, {"evt"_n, JOIN_EVENT}}));
}

// Does not look at the state itself; flush and leave call it only when connected.
void PresenceLink::setActivity(const Table& activity) {
  sendCommand(Table::make(
      {{"cmd"_n, "SET_ACTIVITY"}, {"args"_n, Table::make({{"pid"_n, processId()}, {"activity"_n, activity}})}}));
}

void PresenceLink::leave() {
  if (state_ == State::connected) {
    setActivity({});
    sendFrame(CLOSE, "{}");
  }
  closeSocket();
}

}  // namespace kirvane
