#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {

// A stream to another machine, on which small messages leave at once. Only `connect` and `awaitRoom` wait.
class TcpSocket {
 public:
  // To a name or an address of either family. The time limit is for all of a name's addresses together, and begins once
  // the name is looked up.
  static Result<TcpSocket> connect(const std::string& host, int port, double seconds);

  TcpSocket(TcpSocket&& other) noexcept;
  TcpSocket& operator=(TcpSocket&& other) noexcept;
  ~TcpSocket();  // what `send` has taken is still delivered

  Result<size_t> send(std::string_view bytes);  // how many were taken: none while the system's buffer is full
  bool awaitRoom(double seconds);               // until `send` can take more

  struct Received {
    size_t count;
    bool ended;  // the other end has closed, and nothing is left to read
  };
  Result<Received> receiveInto(std::string& bytes, size_t most);  // appends what has arrived

 private:
  explicit TcpSocket(int descriptor) : descriptor_(descriptor) {}
  int descriptor_;
};

// This machine's IPv4 address on its local network. Sends nothing.
std::optional<std::string> localAddress();

}  // namespace kirvane
