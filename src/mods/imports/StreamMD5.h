#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace kirvane {

// The digest of RFC 1321, piece by piece, for files too large to hold. It tells a known file from another, and is no
// defence against a forged one.
class StreamMD5 {
 public:
  StreamMD5& update(std::string_view bytes);
  std::string final();  // 32 lowercase hexadecimal digits. Afterwards both raise Error

 private:
  void compress(std::string_view block);

  std::array<uint32_t, 4> state_{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
  uint64_t bytes_ = 0;
  std::string buffer_;  // less than a block
  bool done_ = false;
};

}  // namespace kirvane
