/*
 * Turns bytes into base64 text and back, three bytes to four characters at a time through the low
 * 24 bits of an unsigned, where decoding gives up at the first bad group.
 */
#include "base/text/Base64.h"

namespace kirvane {

namespace {

constexpr std::string_view ALPHABET = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

Result<void> decodeGroup(std::string_view group, bool last, std::string& bytes) {
  // Only the last group may be padded; an '=' in an earlier one fails the alphabet lookup.
  const int characters = !last ? 4 : group[2] == '=' ? 2 : group[3] == '=' ? 3 : 4;
  unsigned bits = 0;
  for (int at = 0; at < characters; at++) {
    const size_t value = ALPHABET.find(group[at]);
    if (value == ALPHABET.npos) return Failure{"base64 holds a character outside the alphabet"};
    bits |= value << (18 - 6 * at);
  }
  if (characters == 2 && group[3] != '=') return Failure{"base64 padding is malformed"};
  const int count = characters - 1;
  // "QQ==" gives 0x410000 and the byte 'A'; "QR==" gives 0x411000, whose leftover bit `encode`
  // never writes, so it is refused.
  if (bits & (0xFFFFFF >> 8 * count)) return Failure{"base64 padding carries data bits"};
  for (int at = 0; at < count; at++) bytes += static_cast<char>(bits >> (16 - 8 * at));
  return {};
}

}  // namespace

std::string Base64::encode(std::string_view bytes) {
  std::string text;
  for (size_t from = 0; from < bytes.size(); from += 3) {
    const std::string_view group = bytes.substr(from, 3);
    unsigned bits = 0;
    for (size_t at = 0; at < group.size(); at++) bits |= static_cast<unsigned char>(group[at]) << (16 - 8 * at);
    // A group of n bytes fills n + 1 characters; '=' makes up the rest.
    for (size_t at = 0; at < 4; at++) text += at <= group.size() ? ALPHABET[bits >> (18 - 6 * at) & 63] : '=';
  }
  return text;
}

Result<std::string> Base64::decode(std::string_view text) {
  if (text.size() % 4) return Failure{"base64 length must be a multiple of four"};
  std::string bytes;
  for (size_t at = 0; at < text.size(); at += 4)
    if (auto group = decodeGroup(text.substr(at, 4), at + 4 == text.size(), bytes); !group) return group.failure();
  return bytes;
}

}  // namespace kirvane
