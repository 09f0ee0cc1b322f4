/*
 * Outgoing records are encoded and queued by send; incoming bytes are cut at each newline, parsed
 * and kept until poll takes them. One update writes what waits, then reads and parses. Whatever
 * goes wrong once connected ends in fail, which stores the text and closes. Records parsed before
 * that outlive the close, until poll or the next successful connect.
 */
#include "online/wire/AuthoritativeNet.h"

#include "base/text/Json.h"
#include "host/net/Endpoint.h"
#include "online/wire/Rules.h"

namespace kirvane::online {

namespace {

constexpr double CONNECT_SECONDS = 5;

Endpoint gatewayAt(std::string_view address) {
  constexpr int NO_PORT = -2;
  require(!address.empty(), "authority address is required");
  Endpoint gateway = Endpoint::parse(address, NO_PORT);
  require(gateway.port != NO_PORT && !gateway.host.empty(), "authority address must contain host:port");
  require(gateway.port >= 1 && gateway.port <= UINT16_MAX, "authority port is invalid");
  return gateway;
}

// An input always names its direction, as null when none is held.
Table asWritten(const Table& message) {
  if (message.get("type"_n).text() != "input" || !message.get("direction"_n).absent()) return message;
  Table copy = Table::make({{"direction"_n, Json::null()}});
  for (const auto& [key, value] : message.entries()) copy.set(key, value);
  return copy;
}

}  // namespace

// The new socket is opened before the old state is reset, so a failed attempt leaves a live
// connection and its queues as they were. A success also drops the records that poll hasn't taken.
bool AuthoritativeNet::connect(std::string_view address) {
  const Endpoint gateway = gatewayAt(address);
  auto socket = TcpSocket::connect(gateway.host, gateway.port, CONNECT_SECONDS);
  if (!socket) {
    error_ = "authority gateway unavailable: " + socket.message();
    return false;
  }
  *this = {};
  socket_ = std::move(*socket);
  return true;
}

bool AuthoritativeNet::send(const Table& message) {
  if (!connected()) return false;
  const std::string line = Json::encode(asWritten(message)) + '\n';
  // The newline is counted, so 16383 bytes of JSON are the most that pass.
  if (line.size() > MAX_LINE_BYTES) return fail("authority request exceeds line limit");
  unsent_ += line;
  return unsent_.size() <= MAX_BUFFER_BYTES || fail("authority send buffer exceeded");
}

bool AuthoritativeNet::flushTx() {
  if (!connected()) return false;
  if (unsent_.empty()) return true;
  const auto taken = socket_->send(unsent_);
  if (!taken) return fail("authority send failed: " + taken.message());
  // The socket may take only a part; the rest stays in front for the next flush.
  unsent_.erase(0, *taken);
  return true;
}

bool AuthoritativeNet::flushAdmission() {
  return flushTx() && (unsent_.empty() || fail("authority admission write stalled"));
}

void AuthoritativeNet::update() {
  hasHeard_ = false;
  if (!flushTx()) return;
  const auto read = socket_->receiveInto(received_, MOST_AT_ONCE);
  hasHeard_ = read && read->count > 0;
  // Lines are parsed before the end of the stream is reported, so the last records still reach the
  // inbox. If parsing fails, its own text stays in the error.
  if (!read)
    fail("authority receive failed: " + read.message());
  else if (drainLines() && read->ended)
    fail("authority gateway closed");
}

bool AuthoritativeNet::drainLines() {
  size_t from = 0;
  for (size_t end; (end = received_.find('\n', from)) != received_.npos; from = end + 1) {
    std::string_view line = std::string_view(received_).substr(from, end - from);
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line.size() > MAX_RESPONSE_BYTES) return fail("authority response exceeds line limit");
    if (line.empty()) continue;
    Table message(Json::decode(line).valueOr({}));
    if (message.absent()) return fail("authority gateway returned invalid JSON");
    inbox_.push_back(std::move(message));
  }
  // Whole lines go first, so that the limit measures only the unfinished one. Of two lines and 10
  // bytes of a third, those 10 remain.
  received_.erase(0, from);
  return received_.size() <= MAX_BUFFER_BYTES || fail("authority receive buffer exceeded");
}

std::vector<Table> AuthoritativeNet::poll() {
  return std::exchange(inbox_, {});
}

void AuthoritativeNet::close() {
  socket_.reset();
  received_.clear();
  unsent_.clear();
  closed_ = true;
}

bool AuthoritativeNet::fail(std::string why) {
  error_ = std::move(why);
  close();
  return false;
}

}  // namespace kirvane::online
