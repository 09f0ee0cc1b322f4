/*
 * Hashes bytes with OpenSSL and writes the 20 bytes of the digest as 40 digits, raising when
 * OpenSSL fails.
 */
#include "host/Sha1.h"

#include <openssl/sha.h>

#include <stdexcept>

namespace kirvane {

std::string sha1(std::string_view bytes) {
  unsigned char digest[SHA_DIGEST_LENGTH];
  if (!SHA1(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest))
    throw std::runtime_error("this machine refuses to compute SHA-1");
  constexpr std::string_view DIGITS = "0123456789abcdef";
  std::string text;
  // Both halves are written, so 9 becomes "09".
  for (const unsigned char byte : digest) text += {DIGITS[byte >> 4], DIGITS[byte & 15]};
  return text;
}

}  // namespace kirvane
