#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "host/graphics/PixelData.h"
#include "host/net/EnetHost.h"

namespace kirvane {

// Where a companion finds the game that started it. It travels as one argument of the command line.
struct CompanionConfig {
  int port = 0;
  std::string token;  // begins every message, both ways
  std::string argument() const;
  static std::optional<CompanionConfig> read(std::string_view argument);
};

struct CompanionFrame {
  static constexpr int LARGEST_SIDE = 4096;
  PixelData pixels;
  uint32_t background = 0;  // 0xRRGGBB
  std::string mode;
};

// The packets between the game and its companion: a letter, the token, and for two of them a line feed and more.
class CompanionWire {
 public:
  enum Type : char { hello = 'H', frame = 'F', input = 'I', heartbeat = 'P', quit = 'Q', closing = 'C' };
  static constexpr int FRAMES = 0, CONTROL = 1;  // the channels
  static constexpr double SILENCE_SECONDS = 5, PARTING_SECONDS = 0.25;
  static constexpr EnetLimits LIMITS{
      .peers = 1, .channels = 2, .largestPacket = 65 * 1024 * 1024, .patience = SILENCE_SECONDS};

  explicit CompanionWire(std::string token) : token_(std::move(token)) {}
  std::string bare(Type type) const { return static_cast<char>(type) + token_; }
  std::string with(Type type, std::string_view rest) const { return (bare(type) + '\n').append(rest); }
  std::optional<std::string_view> restOf(Type type, std::string_view packet) const;

  std::string encodeFrame(const PixelData& pixels, uint32_t background, std::string mode) const;
  std::optional<CompanionFrame> decodeFrame(std::string_view packet) const;

 private:
  std::string token_;
};

}  // namespace kirvane
