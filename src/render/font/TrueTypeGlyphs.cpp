/*
 * Loads a TrueType font with its settings from a record, then measures and prints one character at
 * a time with it. `load` lines its baseline up with that of the tiles unless the record gives an
 * offset, and `advanceOf` remembers the widths that it has measured.
 */
#include "render/font/TrueTypeGlyphs.h"

#include "base/Logger.h"
#include "base/text/Utf8.h"
#include "core/Assets.h"
#include "host/graphics/Graphics.h"
#include "render/font/Characters.h"
#include "render/font/Font.h"

namespace kirvane {
namespace {

constexpr int TILE_BASELINE = 7;  // the row that the tile font's letters stand on

// Takes a list of texts or one plain text. The text is split by whole characters, since cutting it
// by bytes would break up those of several bytes.
std::set<std::string, std::less<>> keptTiles(const Value& tiles) {
  std::set<std::string, std::less<>> kept;
  const Table list(tiles);
  for (int at = 1; at <= list.length(); ++at) kept.insert(list.get(at).shown());
  const std::string text = tiles.text();
  for (std::string_view rest = text; !rest.empty(); rest.remove_prefix(characterLength(rest)))
    kept.emplace(rest.substr(0, characterLength(rest)));
  return kept;
}

}  // namespace

std::optional<TrueTypeGlyphs> TrueTypeGlyphs::load(const Table& record) {
  const std::string path = record.get("file"_n).text(Font::PLAINPIXEL);
  const double size = record.get("size"_n).number(Font::PLAINPIXEL_SIZE);
  const auto file = Assets::files().read(path);
  // A failed read is passed on as the font's failure, so that one warning covers both cases.
  const auto font = file ? TrueTypeFont::load(*file, size, TrueTypeFont::Hinting::mono) : file.failure();
  if (!font) {
    Logger::warn("font: could not load ttf %q (%s)", path, font.message());
    return std::nullopt;
  }
  TrueTypeGlyphs glyphs;
  glyphs.font_ = *font;
  glyphs.spacing_ = record.get("spacing"_n).number();
  glyphs.bold_ = record.get("bold"_n).truthy();
  // A font with its baseline at 12 gets -5, which lifts its letters onto row 7.
  glyphs.yOffset_ = record.get("yOffset"_n).number(TILE_BASELINE - font->baseline());
  glyphs.tiles_ = keptTiles(record.get("tiles"_n));
  return glyphs;
}

double TrueTypeGlyphs::advanceOf(char32_t character) {
  const auto [entry, isNew] = advances_.try_emplace(character);
  // Bold takes one more pixel because `draw` prints the character again one pixel to the right.
  if (isNew) entry->second = font_.width(toUtf8(character)) + spacing_ + (bold_ ? 1 : 0);
  return entry->second;
}

void TrueTypeGlyphs::draw(char32_t character, double x, double y) const {
  const std::string text = toUtf8(character);
  Graphics::print(font_, text, x, y + yOffset_);
  if (bold_) Graphics::print(font_, text, x + 1, y + yOffset_);
}

}  // namespace kirvane
