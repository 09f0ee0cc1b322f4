#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "host/net/TcpSocket.h"

namespace kirvane::online {

// The connection to the game's gateway: plain TCP, one JSON record to a line. Only `connect` waits. A failure closes
// it and leaves its text in `error`. Lines carry tickets, so nothing here is logged, and no mod is ever handed one of
// these.
class AuthoritativeNet {
 public:
  static constexpr const char* DEFAULT_ADDRESS = "127.0.0.1:7780";
  static constexpr size_t MAX_LINE_BYTES = 16384;          // outbound, with its newline
  static constexpr size_t MAX_RESPONSE_BYTES = 524288;     // inbound, without
  static constexpr size_t MAX_BUFFER_BYTES = 1024 * 1024;  // outbound of all that waits, inbound of an unfinished line
  static constexpr size_t MOST_AT_ONCE = 1024 * 1024;      // inbound; what has piled up beyond it waits in the socket

  // To "host:port" or "[IPv6 address]:port"; raises Error for anything else. A failure changes only `error`.
  bool connect(std::string_view address = DEFAULT_ADDRESS);
  bool send(const Table& message);  // only queues
  bool flushTx();                   // writes what the socket takes now
  bool flushAdmission();            // a hello leaves whole or not at all, so that its ticket never lies about
  void update();                    // writes, then reads
  std::vector<Table> poll();        // what has arrived, also before a close
  bool hasHeard() const { return hasHeard_; }  // anything, in the last update
  void close();

  bool connected() const { return socket_.has_value(); }
  bool closed() const { return closed_; }  // not before the first connection
  const std::optional<std::string>& error() const { return error_; }

 private:
  bool drainLines();
  bool fail(std::string why);

  std::optional<TcpSocket> socket_;
  bool closed_ = false, hasHeard_ = false;
  std::optional<std::string> error_;
  std::string received_, unsent_;
  std::vector<Table> inbox_;
};

}  // namespace kirvane::online
