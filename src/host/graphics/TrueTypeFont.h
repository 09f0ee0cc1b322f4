#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/Result.h"
#include "host/graphics/Image.h"

namespace kirvane {

class FontFace;

// A font file at one size in pixels. Copies of a handle are the same font. Text is UTF-8; "\n" starts a new line.
// Loading and measuring need no window.
class TrueTypeFont {
 public:
  // `mono` fits glyphs to whole pixels, each fully on or off, as pixel fonts want it.
  enum class Hinting { smooth, mono };
  TrueTypeFont() = default;  // none
  static Result<TrueTypeFont> load(std::string bytes, double size, Hinting hinting = Hinting::smooth);

  explicit operator bool() const { return face_ != nullptr; }
  double width(std::string_view text) const;  // of its widest line
  double height() const;                      // from one line to the next
  double baseline() const;                    // from a line's top down to where its letters stand
  // The text's lines when none may be wider than this. Words that are wider themselves are cut.
  std::vector<std::string> wrap(std::string_view text, double width) const;

  void setFilter(Filter filter);  // linear at first, nearest for `mono`
  // Draws the characters that this font lacks; none takes it off.
  void setFallback(const TrueTypeFont& font);
  bool operator==(const TrueTypeFont&) const = default;

 private:
  friend class Graphics;
  FontFace& face() const;  // raises for none
  std::shared_ptr<FontFace> face_;
};

}  // namespace kirvane
