/*
 * Makes glyph pictures from a font file with FreeType and draws text out of them. Measuring and
 * printing share one walk over the text, layOut, so that a width always matches what is drawn. The
 * walk makes each glyph when a character first turns up and keeps it in a map. Printing also puts
 * its pixels on a sheet, a larger picture that many glyphs share. Pixels stay in main memory after
 * that, so glyphs can go onto new sheets when the old ones are lost.
 */
#include "host/graphics/FontFace.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include "base/text/Utf8.h"
#include "host/graphics/Graphics.h"

namespace kirvane {
namespace {

constexpr double LARGEST_SIZE = 1024;
constexpr unsigned LARGEST_GLYPH = 2000;
constexpr int SHEET_SIDE = 512;
constexpr int MARGIN = 1;  // round each glyph, for a linear filter to fade into
constexpr int SPACES_PER_TAB = 4;
constexpr Pixel UNSEEN_WHITE{255, 255, 255, 0};

// FreeType measures in 64ths of a pixel. Adding 32 before the shift rounds to the nearest pixel:
// 100 (about 1.56) becomes 132 >> 6 = 2.
int wholePixels(FT_Pos sixtyFourths) {
  return static_cast<int>((sixtyFourths + 32) >> 6);
}

// Gives white pixels whose alpha is the glyph's cover, so the drawing colour tints them. The
// margin is white too, as a linear filter would otherwise mix a dark rim into the edges. Empty,
// oversized or otherwise stored bitmaps give no pixels.
PixelData pixelsOf(const FT_Bitmap& bitmap) {
  const bool mono = bitmap.pixel_mode == FT_PIXEL_MODE_MONO;
  if (!mono && bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return {};
  if (std::min(bitmap.width, bitmap.rows) == 0 || std::max(bitmap.width, bitmap.rows) > LARGEST_GLYPH) return {};
  const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
  PixelData pixels(width + 2 * MARGIN, height + 2 * MARGIN, UNSEEN_WHITE);
  for (int y = 0; y < height; y++) {
    const unsigned char* row = bitmap.buffer + y * bitmap.pitch;
    for (int x = 0; x < width; x++) {
      // A mono row packs eight pixels into a byte, leftmost in the highest bit: x = 10 is byte 1,
      // mask 0x80 >> 2 = 0x20.
      const uint8_t cover = !mono ? row[x] : row[x / 8] & (0x80 >> x % 8) ? 255 : 0;
      pixels.set(x + MARGIN, y + MARGIN, {255, 255, 255, cover});
    }
  }
  return pixels;
}

}  // namespace

FontFace::FontFace(std::string bytes, bool mono)
    : bytes_(std::move(bytes)), mono_(mono), filter_(mono ? Filter::nearest : Filter::linear) {}

// This frees the face along with the library. The face reads from bytes_, which as a member is
// destroyed only after this body.
FontFace::~FontFace() {
  FT_Done_FreeType(library_);
}

Result<std::shared_ptr<FontFace>> FontFace::load(std::string bytes, double size, TrueTypeFont::Hinting hinting) {
  // Written as a negation so that NaN is refused as well.
  if (!(size >= 1 && size <= LARGEST_SIZE)) return Failure{"no font has this size"};
  auto font = std::make_shared<FontFace>(std::move(bytes), hinting == TrueTypeFont::Hinting::mono);
  if (FT_Init_FreeType(&font->library_) != 0) return Failure{"fonts cannot be loaded"};
  // FreeType keeps this pointer instead of copying the file, so it must be taken after the bytes
  // have moved into the font, and bytes_ must not change from then on.
  const auto* file = reinterpret_cast<const FT_Byte*>(font->bytes_.data());
  if (FT_New_Memory_Face(font->library_, file, std::ssize(font->bytes_), 0, &font->face_) != 0)
    return Failure{"this is no font file"};
  // The size goes in as 64ths of a point: 12.5 becomes 800. A resolution of 0 means 72 dpi, where
  // a point is a pixel.
  if (FT_Set_Char_Size(font->face_, 0, std::lround(size * 64), 0, 0) != 0) return Failure{"the font lacks this size"};
  return font;
}

// The reference stays valid while more glyphs are added, since an unordered_map doesn't move its
// elements. A glyph that fails to load stays in the map with no advance and no pixels, and isn't
// tried again.
FontFace::Glyph& FontFace::glyph(char32_t character) {
  const auto [found, added] = glyphs_.try_emplace(character);
  Glyph& made = found->second;
  if (!added) return made;
  made.index = FT_Get_Char_Index(face_, character == '\t' ? ' ' : character);
  if (FT_Load_Glyph(face_, made.index, FT_LOAD_RENDER | (mono_ ? FT_LOAD_TARGET_MONO : FT_LOAD_TARGET_NORMAL)) != 0)
    return made;  // a broken glyph is an empty one
  made.advance = wholePixels(face_->glyph->advance.x) * (character == '\t' ? SPACES_PER_TAB : 1);
  made.left = face_->glyph->bitmap_left - MARGIN;
  made.top = face_->glyph->bitmap_top + MARGIN;
  made.pixels = pixelsOf(face_->glyph->bitmap);
  return made;
}

// A `before` of 0 means there is no neighbour to kern with: at the start of a line, or after a
// character this face lacks.
int FontFace::kerning(unsigned before, unsigned after) const {
  FT_Vector shift{};
  if (before != 0 && FT_HAS_KERNING(face_)) FT_Get_Kerning(face_, before, after, FT_KERNING_DEFAULT, &shift);
  return wholePixels(shift.x);
}

// Fills a sheet in shelves, from left to right and then downwards; a shelf is as high as its
// tallest glyph. On a sheet 512 wide, a glyph of 20 at shelfX_ 500 starts the next shelf.
void FontFace::placeOnSheet(Glyph& glyph) {
  const int width = glyph.pixels.width(), height = glyph.pixels.height();
  if (!sheets_.empty() && !sheets_.back()) sheets_.clear();  // lost with their window
  if (!sheets_.empty() && shelfX_ + width > sheets_.back().width()) {
    shelfY_ += std::exchange(shelfHeight_, 0);
    shelfX_ = 0;
  }
  if (sheets_.empty() || width > sheets_.back().width() || shelfY_ + height > sheets_.back().height()) {
    // A glyph larger than the usual sheet gets one of its own size, so it fits at the top left
    // corner.
    const int side = std::max({SHEET_SIDE, width, height});
    sheets_.emplace_back(PixelData(side, side, UNSEEN_WHITE), filter_);
    shelfX_ = shelfY_ = shelfHeight_ = 0;
  }
  glyph.sheet = sheets_.back();
  glyph.sheet.paste(glyph.pixels, shelfX_, shelfY_);
  glyph.part = {1.0 * shelfX_, 1.0 * shelfY_, 1.0 * width, 1.0 * height};
  shelfX_ += width;
  shelfHeight_ = std::max(shelfHeight_, height);
}

template <class Visit>
double FontFace::layOut(std::string_view text, Visit visit) {
  Point pen{0, baseline()};
  double widest = 0;
  unsigned before = 0;
  for (size_t at = 0; at < text.size();) {
    const char32_t character = nextCharacter(text, at);
    if (character == '\r') continue;
    if (character == '\n') {
      pen = {0, pen.y + height()};
      before = 0;
      continue;
    }
    const unsigned own = glyph(character).index;
    // The fallback is used only if it has the character; if neither has it, this face shows its
    // own glyph 0. The fallback's own fallback isn't asked.
    FontFace& source = own == 0 && fallback && fallback->glyph(character).index != 0 ? *fallback : *this;
    Glyph& shown = source.glyph(character);
    // Kerning pairs hold within one face. After a fallback glyph `before` is 0, so no index of
    // another face gets in here.
    pen.x += kerning(std::exchange(before, own), own);
    visit(shown, source, pen);
    pen.x += shown.advance;
    widest = std::max(widest, pen.x);
  }
  return widest;
}

double FontFace::width(std::string_view text) {
  return layOut(text, [](Glyph&, FontFace&, Point) {});
}

double FontFace::height() const {
  return wholePixels(face_->size->metrics.height);
}

double FontFace::baseline() const {
  return wholePixels(face_->size->metrics.ascender);
}

void FontFace::print(std::string_view text, Point at) {
  layOut(text, [at](Glyph& shown, FontFace& source, Point pen) {
    if (shown.pixels.width() == 0) return;
    // True for a glyph that was never drawn and for one whose sheet is gone. It goes to the face
    // it came from, which owns the sheets and shelves.
    if (!shown.sheet) source.placeOnSheet(shown);
    Graphics::draw(shown.sheet, shown.part, {at.x + pen.x + shown.left, at.y + pen.y - shown.top});
  });
}

// Sheets made later take filter_. Those lost with their window are skipped, because setting their
// filter would raise.
void FontFace::setFilter(Filter filter) {
  filter_ = filter;
  for (Image& sheet : sheets_)
    if (sheet) sheet.setFilter(filter);
}

}  // namespace kirvane
