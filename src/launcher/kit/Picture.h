#pragma once
#include "launcher/kit/Theme.h"

namespace kirvane::kit {

// A picture that stays sharp at any size: it is scaled down to the very pixels that it covers, once for each size.
class Picture {
 public:
  Picture() = default;  // none: it draws nothing
  explicit Picture(PixelData pixels) : pixels_(std::move(pixels)) {}
  static Picture load(const std::string& path);          // of the game's files; none when it can't be read
  static Picture decodeForeign(std::string_view bytes);  // none when it is damaged, or says that it is huge

  explicit operator bool() const { return pixels_.width() > 0; }
  double aspect() const { return *this ? 1.0 * pixels_.width() / pixels_.height() : 1; }
  Picture& invert();                                      // each colour becomes its opposite
  void draw(const Rect& box, const Color& tint = WHITE);  // as large as fits, in the middle
  Image sized(Size pixels);                               // no larger than it is itself

 private:
  PixelData pixels_;
  std::vector<Image> made_;
};

}  // namespace kirvane::kit
