/*
 * Builds the lookup tables that turn text into glyph codes and codes into sheets. The constructor
 * gathers page records, loads their pictures, then the box frames, then the character map, and at
 * last the TrueType font. After that, `match` finds the row that a text begins with, and `pageOf`
 * finds the page for a code. Both take the first hit, so they depend on the orders that the
 * constructor leaves behind: higher bases and longer rows come first.
 */
#include "render/font/GlyphStore.h"

#include <algorithm>

namespace kirvane {
namespace {

constexpr int MAIN_BASE = 0x80, EXTRA_BASE = 0x60, FRAME_BASE = 0x79;
constexpr int GLYPHS_PER_ROW = 16, FRAME_TILES = 6;
constexpr int BATTLE_GLYPHS = 25;  // the cartridge loads no more of that sheet, so borders and the blank stay

// By id, so that a mod's page of the same id takes the place of one of the cartridge's.
std::map<std::string, Table> pageRecords(const Table& font) {
  std::map<std::string, Table> records;
  const auto addOwn = [&](const char* id, const Value& image, int base, bool inactive) {
    // These go in before the record's `pages`, which can then overwrite them by id.
    records[id] = Table::make({{"image"_n, image},
                               {"base"_n, base},
                               {"glyphsPerRow"_n, font.get("glyphsPerRow"_n).integer(GLYPHS_PER_ROW)},
                               {"inactive"_n, inactive}});
  };
  const int extraBase = font.get("extraBase"_n).integer(EXTRA_BASE);
  addOwn("main", font.get("image"_n), font.get("mainBase"_n).integer(MAIN_BASE), false);
  addOwn("extra", font.get("imageExtra"_n), extraBase, false);
  addOwn("battleExtra", font.get("imageBattleExtra"_n), extraBase, true);
  for (const auto& [id, page] : font.table("pages"_n).entries())
    if (Table(page).get("image"_n).truthy()) records[id.shown()] = Table(page);
  return records;
}

std::optional<GlyphPage> loadPage(const Table& record) {
  const Value image = record.get("image"_n), base = record.get("base"_n);
  if (image.kind() != Kind::text || base.kind() != Kind::number) return std::nullopt;
  const auto sheet = GlyphSheet::load(image.text(), record.get("glyphsPerRow"_n).integer());
  if (!sheet) return std::nullopt;
  return GlyphPage{*sheet, base.integer(), record.get("advance"_n).number(GlyphSheet::CELL)};
}

bool within(int code, const GlyphPage& page, int count) {
  // The difference is taken in 64 bits because a page's base comes from data: code 5 less a base
  // near the lowest int would overflow.
  return code >= page.base && int64_t{code} - page.base < count;
}

}  // namespace

GlyphStore::GlyphStore(const Table& font) : record_(font) {
  if (font.absent()) return;
  loadPages(pageRecords(font));
  loadFrames();
  addRows(font.table("charmap"_n));
  for (const auto& [id, page] : font.table("pages"_n).entries()) addRows(Table(page).table("charmap"_n));
  for (auto& rows : charmap_) {
    // Of two rows for the same text the later one wins: that is the mod's.
    std::ranges::reverse(rows);
    // The sort must be stable to keep the reversed order among rows of equal length. With rows for
    // "A" and "AB", "AB" is tried first, or it would never match.
    std::ranges::stable_sort(rows, std::greater(), [](const CharmapRow& row) { return row.seq.size(); });
  }
  if (const Table ttf = font.table("ttf"_n); !ttf.absent()) trueType = TrueTypeGlyphs::load(ttf);
}

void GlyphStore::loadPages(const std::map<std::string, Table>& records) {
  // The map runs by id, and the stable sort below keeps that order among pages with the same base,
  // so there the lower id answers.
  for (const auto& [id, record] : records) {
    const auto page = loadPage(record);
    // This page is held apart because its codes overlap those of "extra". It joins the ordinary
    // pages as well if a record of that id is not marked inactive.
    if (id == "battleExtra") battlePage_ = page;
    if (page && !record.get("inactive"_n).truthy()) pages_.push_back(*page);
  }
  std::ranges::stable_sort(pages_, std::greater(), &GlyphPage::base);
}

void GlyphStore::loadFrames() {
  const Value path = record_.get("imageFrames"_n);
  const int tiles = record_.get("frameTiles"_n).integer(FRAME_TILES);
  if (path.kind() != Kind::text || tiles < 1) return;
  const auto sheet = GlyphSheet::load(path.text(), tiles);
  if (!sheet) return;
  const int base = record_.get("frameBase"_n).integer(FRAME_BASE);
  // One row of the sheet makes one style. At 6 tiles to a row, the third style starts at glyph 12.
  for (int style = 0; style < sheet->rows; ++style)
    frames_.push_back({.sheet = *sheet, .base = base, .first = style * sheet->perRow});
}

void GlyphStore::addRows(const Table& rows) {
  for (int at = 1; at <= rows.length(); ++at) {
    const Table row = rows.table(at);
    const std::string seq = row.get("seq"_n).text();
    // An empty text has no first byte to be filed under, and would match everything.
    if (seq.empty()) continue;
    const Value code = row.get("code"_n);
    charmap_[static_cast<uint8_t>(seq[0])].push_back(
        {seq, code.kind() == Kind::number ? std::optional(code.integer()) : std::nullopt});
  }
}

// The chosen frame goes first, then the battle sheet, then the ordinary pages; the first two
// answer only for codes within their own range. A style outside 1 to the number of frames is
// passed over.
const GlyphPage* GlyphStore::pageOf(int code, int frameStyle, bool battleSheet) const {
  if (frameStyle >= 1 && frameStyle <= std::ssize(frames_))
    if (const GlyphPage& frame = frames_[frameStyle - 1]; within(code, frame, frame.sheet.perRow)) return &frame;
  if (battleSheet && battlePage_ && within(code, *battlePage_, BATTLE_GLYPHS)) return &*battlePage_;
  // The first base not above the code is the nearest one. With bases 0x80 and 0x60, code 0x65 goes
  // to the second page and 0x50 to none.
  const auto found = std::ranges::find_if(pages_, [&](const GlyphPage& page) { return page.base <= code; });
  return found == pages_.end() ? nullptr : &*found;
}

// The text must not be empty, since its first byte picks the list. The cast keeps bytes above 0x7F
// from becoming negative indexes.
const CharmapRow* GlyphStore::match(std::string_view text) const {
  for (const CharmapRow& row : charmap_[static_cast<uint8_t>(text[0])])
    if (text.starts_with(row.seq)) return &row;
  return nullptr;
}

}  // namespace kirvane
