/*
 * Writes and reads what passes between the game and its companion display: the launch argument
 * with port and token, and packets that carry a frame. A frame is a packet head, a text line of
 * width, height, background and mode, and then the pixels compressed with LZ4. Each reader answers
 * nothing unless the whole text fits the form its writer produces.
 */
#include "display/second/CompanionWire.h"

#include <algorithm>
#include <charconv>

#include "base/text/Ascii.h"
#include "base/text/Format.h"
#include "host/Lz4.h"

namespace kirvane {
namespace {

constexpr std::string_view COMPANION_SWITCH = "--display-companion=";

bool fitsAMode(char c) {
  return isNamePart(c) || c == ':' || c == '.' || c == '-';
}

// Takes the digits and the comma behind them off the text.
std::optional<uint32_t> takeField(std::string_view& text) {
  uint32_t number = 0;
  const auto [end, failure] = std::from_chars(text.begin(), text.end(), number);
  // Text without leading digits, a number too large for 32 bits or a missing comma is refused, and
  // the text is then left as it was. "12,ab" gives 12 and leaves "ab".
  if (failure != std::errc() || end == text.end() || *end != ',') return std::nullopt;
  text = {end + 1, text.end()};
  return number;
}

}  // namespace

std::string CompanionConfig::argument() const {
  return formatText("%s%d,%s", COMPANION_SWITCH, port, token);
}

std::optional<CompanionConfig> CompanionConfig::read(std::string_view argument) {
  if (!argument.starts_with(COMPANION_SWITCH)) return std::nullopt;
  argument.remove_prefix(COMPANION_SWITCH.size());
  const auto port = takeField(argument);
  // True for an empty token as well, hence the separate test for emptiness below.
  const bool plain = std::ranges::all_of(argument, [](char c) { return isLetter(c) || isDigit(c); });
  if (!port || argument.empty() || !plain) return std::nullopt;
  return CompanionConfig{static_cast<int>(*port), std::string(argument)};
}

// The head comes from the same call that writes packets, so both directions agree on it. The
// answer points into the packet and must not outlive it.
std::optional<std::string_view> CompanionWire::restOf(Type type, std::string_view packet) const {
  const std::string head = with(type, "");
  return packet.starts_with(head) ? std::optional(packet.substr(head.size())) : std::nullopt;
}

std::string CompanionWire::encodeFrame(const PixelData& pixels, uint32_t background, std::string mode) const {
  // Removes what decodeFrame would refuse in a mode. A mode left empty by this is still refused
  // there.
  std::erase_if(mode, std::not_fn(fitsAMode));
  return with(frame, formatText("%d,%d,%u,%s\n", pixels.width(), pixels.height(), background, mode)) +
         lz4Compressed(std::as_bytes(pixels.pixels()));
}

std::optional<CompanionFrame> CompanionWire::decodeFrame(std::string_view packet) const {
  const std::string_view rest = restOf(frame, packet).value_or("");
  const size_t lineEnd = rest.find('\n');
  if (lineEnd == rest.npos) return std::nullopt;
  std::string_view header = rest.substr(0, lineEnd);
  // Each call takes its field off the front, so the order must be that of encodeFrame; what
  // remains is the mode.
  const auto width = takeField(header), height = takeField(header), background = takeField(header);
  const auto isSide = [](auto side) { return side && *side >= 1 && *side <= CompanionFrame::LARGEST_SIDE; };
  // Checked before the pixels are allocated, so the header cannot ask for more than LARGEST_SIDE
  // each way.
  if (!isSide(width) || !isSide(height) || !background) return std::nullopt;
  if (header.empty() || !std::ranges::all_of(header, fitsAMode)) return std::nullopt;
  CompanionFrame decoded{PixelData(*width, *height), *background, std::string(header)};
  if (!lz4Expand(rest.substr(lineEnd + 1), std::as_writable_bytes(decoded.pixels.pixels()))) return std::nullopt;
  return decoded;
}

}  // namespace kirvane
