#pragma once
#include "host/net/TcpSocket.h"
#include "link/net/LinkTransport.h"

namespace kirvane {

// A link through the relay, one message to a line. What the relay says of the room itself goes no further. See Net.
class RelayTransport : public LinkTransport {
 public:
  // The request opens a room or joins one. A tournament has none, and is never paired.
  RelayTransport(TcpSocket socket, const Table& request);

  void update() override;
  void send(const Table& message) override;
  void close() override;  // writes what is queued first

 private:
  bool write();
  void drainLines();
  void handleTCPLine(std::string_view line);

  std::optional<TcpSocket> tcpSocket_;
  std::string rxBuf_, txBuf_;
};

}  // namespace kirvane
