/*
 * Gives SHA-1 and SHA-256 hashes as lowercase hexadecimal text, both through one template that
 * calls OpenSSL and raises when it reports a failure.
 */
#include <openssl/sha.h>

#include <array>
#include <stdexcept>

#include "host/Sha1.h"
#include "host/Sha256.h"

namespace kirvane {

// LENGTH must be the digest size of the hash, which writes that many bytes without knowing the
// room.
template <size_t LENGTH>
static std::string digestInHex(std::string_view bytes, decltype(SHA1) hash, const std::string& name) {
  std::array<unsigned char, LENGTH> digest;
  if (!hash(reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size(), digest.data()))
    throw std::runtime_error("this machine refuses to compute " + name);
  constexpr std::string_view DIGITS = "0123456789abcdef";
  std::string text;
  // The high half comes first: 175 becomes "af".
  for (const unsigned char byte : digest) text += {DIGITS[byte >> 4], DIGITS[byte & 15]};
  return text;
}

std::string sha1(std::string_view bytes) {
  return digestInHex<SHA_DIGEST_LENGTH>(bytes, SHA1, "SHA-1");
}

std::string sha256(std::string_view bytes) {
  return digestInHex<SHA256_DIGEST_LENGTH>(bytes, SHA256, "SHA-256");
}

}  // namespace kirvane
