#pragma once
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "core/TextPages.h"

namespace kirvane {

// The glyphs that a box is framed with.
struct BoxBorder {
  int topLeft = 0x79, horizontal = 0x7A, topRight = 0x7B, vertical = 0x7C, bottomLeft = 0x7D, bottomRight = 0x7E;
  bool operator==(const BoxBorder&) const = default;
};

// Prints the game's texts with the cartridge's glyphs, or with a TrueType font where the dataset asks for one. Text is
// measured in glyphs, never in bytes. Before the font is loaded it can be cut and measured, at 8 pixels a character;
// without a window too, with its real glyphs. Main thread only.
class Font {
 public:
  static constexpr int BLANK = 0x7F;
  static constexpr int TTF_BASE = 0x400000;  // plus a code point: a character of the TrueType font
  static constexpr const char* PLAINPIXEL = "assets/fonts/plainpixel/PlainPixel-Regular.ttf";
  static constexpr int PLAINPIXEL_SIZE = 15;
  static constexpr BoxBorder DEFAULT_BORDER{};
  static BoxBorder BORDER;  // in force until the next load

  static void load(const Table& data);  // from the dataset's `font` record, after the mods have had their say
  static void invalidate();             // loads the last dataset again
  static void unload();                 // forgets it, at the end of a session
  // A theme's codes tl, h, tr, v, bl and br, over the font's own. They outlast `invalidate`, but not `load`.
  static void restyleBorder(const Table& border);
  static bool ttfActive();

  // The second generation's battle sheet in place of $60 to $78. Gives the setting before.
  static bool useBattleExtra(bool on);
  static bool battleExtraActive();
  static void setFrame(const Value& index);  // the style of box borders, from 1
  static int frameIndex();

  // Longest match first. "#" gives four glyphs that share its byte. It serves as the SplitText of `paginate`.
  static std::vector<GlyphSpan> split(std::string_view text);
  static size_t spansFitting(std::span<const GlyphSpan> spans, double budget);
  // One code for each glyph. What has none becomes the blank, and is reported once.
  static std::vector<int> encode(std::string_view text);
  static double advanceOf(int code);
  static double width(std::string_view text);

  // Tile glyphs are black whatever the draw colour; TrueType ones take it.
  static void drawCode(int code, double x, double y);
  static double draw(std::string_view text, double x, double y);  // one line; gives its width
  // In tiles, border included. The inside is white unless it has another colour.
  static void drawBox(int tx, int ty, int tw, int th, std::optional<Rgb> fill = std::nullopt);
  static void drawBorder(int tx, int ty, int tw, int th);  // of such a box
};

}  // namespace kirvane
