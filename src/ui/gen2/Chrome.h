#pragma once
#include <optional>
#include <string_view>

#include "render/color/GbcPalette.h"
#include "ui/widgets/TileBox.h"

namespace kirvane::gen2 {

// What the second generation's screens are drawn with: paper, boxes and words on the grid of 20 by 18 tiles. A
// palette's first colour is the paper and its last the ink, as the colour mode shows them. All of it leaves white as
// the colour.
struct Chrome {
  static constexpr int UP_ARROW = 0x61, DOWN_ARROW = 0xEE;  // codes for `glyph`
  static constexpr TileBox SCREEN{0, 0, TileBox::COLUMNS, TileBox::ROWS}, DIALOGUE{0, 12, 20, 6};
  static constexpr ShadePalette DEFAULT_BOX_PALETTE = GbcPalette::DMG_SHADES;

  static constexpr ShadePalette onPaper(Rgb paper, Rgb ink = {}) { return {paper, paper, paper, ink}; }
  // A palette of the dataset: four colours, or the middle two between white and black. Greys for anything else.
  static ShadePalette palette(const Value& colors);

  static void clear(const ShadePalette& palette = DEFAULT_BOX_PALETTE) { fill(SCREEN.pixels(), palette); }
  static void fill(const Rect& pixels, const ShadePalette& palette = DEFAULT_BOX_PALETTE, int shade = 0);
  static void box(int tx, int ty, int tw, int th) { paletteBox(tx, ty, tw, th); }
  static void box(const TileBox& box, const ShadePalette& palette = DEFAULT_BOX_PALETTE) {
    paletteBox(box.tx, box.ty, box.tw, box.th, palette);
  }
  static void paletteBox(int tx, int ty, int tw, int th, const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  // The dialogue box with the last two lines of a text, for a screen that keeps it in view while it takes the buttons.
  static void dialogue(std::string_view text, const ShadePalette& palette = DEFAULT_BOX_PALETTE);

  // Places are tiles, and may lie between two.
  static void print(std::string_view text, double tx, double ty, const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void printRight(std::string_view text, double tx, double ty,  // it ends where that column begins
                         const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void printCentered(std::string_view text, double tx, double ty,
                            const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void printWrapped(std::string_view text, int tx, int ty, int tw, int lines, int rowStep = 1,
                           const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void glyph(int code, double tx, double ty, const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void cursor(double tx, double ty, const ShadePalette& palette = DEFAULT_BOX_PALETTE);
  static void hollowCursor(double tx, double ty, const ShadePalette& palette = DEFAULT_BOX_PALETTE);

  // While one lasts, pictures in the four greys are drawn in the colours of a palette.
  class Colors {
   public:
    explicit Colors(const ShadePalette& palette) : bound_(palette) { Graphics::setColor(WHITE); }

   private:
    GbcPalette::With bound_;
  };
  // While one lasts, Font draws in a palette's ink.
  class Glyphs {
   public:
    explicit Glyphs(const ShadePalette& palette);
    ~Glyphs() { Graphics::setColor(WHITE); }

   private:
    std::optional<GbcPalette::With> bound_;
  };
  static Glyphs paletteGlyphs(const ShadePalette& palette = DEFAULT_BOX_PALETTE) { return Glyphs(palette); }

  // While one lasts, nothing is drawn outside these pixels of the screen.
  class Clip {
   public:
    explicit Clip(const Rect& pixels = SCREEN.pixels());
    ~Clip();
    Clip(const Clip&) = delete;

   private:
    std::optional<Rect> before_;
  };
};

}  // namespace kirvane::gen2
