/*
 * Draws random bytes from the kernel and shapes sixteen of them into a UUID's text.
 */
#include "host/system/SecureRandom.h"

#include <sys/random.h>

#include <cerrno>

namespace kirvane {

std::optional<std::string> secureRandomBytes(size_t count) {
  std::string bytes(count, '\0');
  for (size_t filled = 0; filled < count;) {
    // One call may bring fewer bytes than asked for, so the loop goes on behind those it has. An
    // interrupted call is tried again.
    const ssize_t got = ::getrandom(bytes.data() + filled, count - filled, 0);
    if (got < 0 && errno != EINTR) return std::nullopt;
    if (got > 0) filled += got;
  }
  return bytes;
}

std::optional<std::string> randomUuid() {
  constexpr size_t UUID_BYTES = 16, VERSION_AT = 6, VARIANT_AT = 8;
  constexpr std::string_view DIGITS = "0123456789abcdef";
  const auto bytes = secureRandomBytes(UUID_BYTES);
  if (!bytes) return std::nullopt;
  std::string text;
  for (size_t at = 0; at < UUID_BYTES; at++) {
    unsigned char byte = (*bytes)[at];
    // Only the upper half is fixed: 0xAB becomes 0x4B. The variant below keeps six random bits, so
    // 0xFF becomes 0xBF.
    if (at == VERSION_AT) byte = 0x40 + byte % 16;
    if (at == VARIANT_AT) byte = 0x80 + byte % 64;
    if (at == 4 || at == 6 || at == 8 || at == 10) text += '-';
    text += {DIGITS[byte >> 4], DIGITS[byte & 15]};
  }
  return text;
}

}  // namespace kirvane
