#pragma once
#include <string>
#include <string_view>

namespace kirvane {

// The far end of a TCP connection, on a free port of this machine, worked by hand from the test's own thread.
class TcpPeer {
 public:
  explicit TcpPeer(bool ipv6 = false);
  ~TcpPeer();
  TcpPeer(const TcpPeer&) = delete;
  int port() const { return port_; }  // 0 where the machine lacks that family
  std::string address() const;

  // Each waits for the caller first.
  size_t write(std::string_view bytes);  // as many as there is room for
  std::string read();                    // all that has arrived
  std::string readToEnd();               // until the caller closes
  void hangUp();
  void awaitNext();  // done with this caller: another one comes

 private:
  int connection();
  int listener_, connection_ = -1, port_ = 0;
  bool ipv6_;
};

}  // namespace kirvane
