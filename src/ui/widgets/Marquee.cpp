/*
 * Cuts a window of whole characters out of a line and moves it along with time. The scrolling key
 * and its starting time are shared by all callers, so only one key can be under way; a text that
 * fits returns before it touches them.
 */
#include "ui/widgets/Marquee.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/Clock.h"
#include "render/font/Characters.h"

namespace kirvane {

namespace {

std::string_view without(std::string_view text, int characters) {
  for (; characters > 0 && !text.empty(); characters--) text.remove_prefix(characterLength(text));
  return text;
}

int charactersBeyond(std::string_view text, int maxChars) {
  int count = 0;
  for (text = without(text, maxChars); !text.empty(); text = without(text, 1)) count++;
  return count;
}

}  // namespace

std::string Marquee::clip(std::string_view text, int maxChars) {
  return std::string(text.substr(0, text.size() - without(text, maxChars).size()));
}

std::string Marquee::at(std::string_view text, int maxChars, double elapsed) {
  const int over = charactersBeyond(text, maxChars);
  // With 20 characters in a field of 17, 3 are over and a cycle lasts 2.75 s: offset 0 until 1.25
  // s, 3 from 1.75 s, then back to 0.
  const double now = std::fmod(elapsed, 2 * HOLD + over * STEP);
  const int offset = now >= HOLD ? std::min(over, static_cast<int>((now - HOLD) / STEP)) : 0;
  return clip(without(text, offset), maxChars);
}

std::string Marquee::scroll(std::string_view text, int maxChars, std::string_view key) {
  return scroll(text, maxChars, key, monotonicSeconds());
}

std::string Marquee::scroll(std::string_view text, int maxChars, std::string_view key, double now) {
  static std::optional<std::string> scrolling;
  static double since = 0;
  if (charactersBeyond(text, maxChars) == 0) return std::string(text);
  // Before the first call this holds no key at all, so even an empty one starts a cycle.
  if (scrolling != key) {
    scrolling = key;
    since = now;
  }
  return at(text, maxChars, now - since);
}

}  // namespace kirvane
