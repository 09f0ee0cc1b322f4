#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "host/graphics/TrueTypeFont.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace kirvane {

// What the handles of a font share: its outlines, and the glyphs made of them so far. A glyph goes to the graphics
// card when it is first drawn.
class FontFace {
 public:
  static Result<std::shared_ptr<FontFace>> load(std::string bytes, double size, TrueTypeFont::Hinting hinting);
  FontFace(std::string bytes, bool mono);
  ~FontFace();
  FontFace(const FontFace&) = delete;

  double width(std::string_view text);
  double height() const;
  double baseline() const;
  void print(std::string_view text, Point at);
  void setFilter(Filter filter);

  std::shared_ptr<FontFace> fallback;

 private:
  struct Glyph {
    unsigned index = 0;  // in the file; 0 when it lacks the character
    int advance = 0, left = 0, top = 0;
    PixelData pixels;
    Image sheet;
    Rect part;
  };
  Glyph& glyph(char32_t character);
  int kerning(unsigned before, unsigned after) const;
  void placeOnSheet(Glyph& glyph);
  // Calls back with each glyph, the face it is from and its point on the baseline; gives the widest line's width.
  template <class Visit>
  double layOut(std::string_view text, Visit visit);

  std::string bytes_;
  bool mono_;
  Filter filter_;
  FT_LibraryRec_* library_ = nullptr;
  FT_FaceRec_* face_ = nullptr;
  std::unordered_map<char32_t, Glyph> glyphs_;
  std::vector<Image> sheets_;
  int shelfX_ = 0, shelfY_ = 0, shelfHeight_ = 0;  // where the last sheet has room
};

}  // namespace kirvane
