/*
 * Takes bytes in pieces of any size and folds each full block of 64 into four words of state.
 * `update` compresses full blocks and keeps the rest in `buffer_`; `final` sends its padding
 * through `update` and then closes the object.
 */
#include "mods/imports/StreamMD5.h"

#include <bit>
#include <cmath>

#include "base/text/Format.h"

namespace kirvane {

namespace {

constexpr size_t MD5_BLOCK = 64, MD5_LENGTH_BYTES = 8;
constexpr int MD5_STEPS = 64;
constexpr int MD5_ROTATIONS[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// Step 0 gives |sin 1| * 2^32, cut to 3614090360.
const std::array<uint32_t, MD5_STEPS> MD5_SINES = [] {
  std::array<uint32_t, MD5_STEPS> sines;
  for (int step = 0; step < MD5_STEPS; step++)
    sines[step] = static_cast<uint32_t>(std::abs(std::sin(step + 1.0)) * 4294967296.0);
  return sines;
}();

}  // namespace

void StreamMD5::compress(std::string_view block) {
  uint32_t words[16] = {};
  for (size_t at = 0; at < MD5_BLOCK; at++) words[at / 4] |= uint32_t{static_cast<uint8_t>(block[at])} << at % 4 * 8;
  uint32_t a = state_[0], b = state_[1], c = state_[2], d = state_[3];
  const auto advance = [&](int step, uint32_t mixed, int word) {
    // Worked out before the shift below, which overwrites `a` and `b`.
    const uint32_t next =
        b + std::rotl(a + mixed + MD5_SINES[step] + words[word % 16], MD5_ROTATIONS[step / 16][step % 4]);
    a = d, d = c, c = b, b = next;
  };
  for (int step = 0; step < 16; step++) advance(step, (b & c) | (~b & d), step);
  for (int step = 16; step < 32; step++) advance(step, (d & b) | (~d & c), 5 * step + 1);
  for (int step = 32; step < 48; step++) advance(step, b ^ c ^ d, 3 * step + 5);
  for (int step = 48; step < 64; step++) advance(step, c ^ (b | ~d), 7 * step);
  state_ = {state_[0] + a, state_[1] + b, state_[2] + c, state_[3] + d};
}

StreamMD5& StreamMD5::update(std::string_view bytes) {
  if (done_) throw Error("StreamMD5 context already finalized");
  bytes_ += bytes.size();
  // With 10 bytes kept and 60 given, 54 complete the block and 6 are kept. With an empty buffer,
  // blocks are compressed straight from the input.
  while (buffer_.size() + bytes.size() >= MD5_BLOCK) {
    const std::string_view piece = bytes.substr(0, MD5_BLOCK - buffer_.size());
    compress(buffer_.empty() ? piece : std::string_view(buffer_ += piece));
    buffer_.clear();
    bytes.remove_prefix(piece.size());
  }
  buffer_ += bytes;
  return *this;
}

std::string StreamMD5::final() {
  // Padding and length must end on a full block: after 3 bytes the padding is 53 long, after 60
  // bytes it is 60 and runs into a second block.
  std::string padding = "\x80";
  while ((bytes_ + padding.size() + MD5_LENGTH_BYTES) % MD5_BLOCK != 0) padding += '\0';
  // The length is in bits, lowest byte first, and is taken before `update` adds the padding to
  // `bytes_`.
  for (size_t at = 0; at < MD5_LENGTH_BYTES; at++) padding += static_cast<char>(bytes_ * 8 >> at * 8);
  update(padding);
  done_ = true;
  std::string digest;
  for (const uint32_t word : state_)
    for (int at = 0; at < 4; at++) digest += formatText("%02x", word >> at * 8 & 0xff);
  return digest;
}

}  // namespace kirvane
