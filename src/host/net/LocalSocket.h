#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace kirvane {

// A stream to another program of this machine. No call waits.
class LocalSocket {
 public:
  // Nothing unless a program of our own user listens there: anybody can put a socket into a shared folder.
  static std::optional<LocalSocket> connect(const std::string& path);
  static std::optional<LocalSocket> openPipe(const std::string& name);  // as Windows has them; only to send

  LocalSocket(LocalSocket&& other) noexcept;
  LocalSocket& operator=(LocalSocket&& other) noexcept;
  ~LocalSocket();

  bool send(std::string_view bytes);  // false unless all were taken at once; the stream is then of no more use
  void receiveInto(std::string& bytes, size_t most);  // appends what has arrived

 private:
  LocalSocket(int descriptor, bool isPipe) : descriptor_(descriptor), isPipe_(isPipe) {}
  int descriptor_;
  bool isPipe_;
};

int processId();

}  // namespace kirvane
