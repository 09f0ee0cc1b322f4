#pragma once
#include <array>
#include <cstdint>

// The wave by which the second generation moves its sprites. A turn has 64 steps. Answers are bytes in two's
// complement, as its animations keep their offsets: `s8` reads one as a number.
namespace kirvane::gen2 {

constexpr uint8_t u8(int value) {
  return static_cast<uint8_t>(value);
}
constexpr int s8(int value) {
  return static_cast<int8_t>(value);
}

constexpr uint8_t sine(int angle, int amplitude) {
  // Half a turn, in 256ths.
  constexpr std::array HALF_TURN{0,   25,  50,  74,  98,  121, 142, 162, 181, 198, 213, 226, 237, 245, 251, 255,
                                 256, 255, 251, 245, 237, 226, 213, 198, 181, 162, 142, 121, 98,  74,  50,  25};
  const int height = HALF_TURN[angle & 0x1F] * u8(amplitude) >> 8;
  return u8(angle & 0x20 ? -height : height);
}

constexpr uint8_t cosine(int angle, int amplitude) {
  return sine(angle + 0x10, amplitude);
}

}  // namespace kirvane::gen2
