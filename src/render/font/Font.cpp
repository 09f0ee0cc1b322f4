/*
 * Cuts text into glyph codes, measures it and draws it, along with the boxes around it. Splitting
 * is the common path: encoding, width and drawing all rest on its spans, so they agree on every
 * advance. A code belongs either to a tile page or, from TTF_BASE up, to the TrueType font when
 * there is one. Loaded data, frame style and battle sheet sit in one shared state, and loading
 * replaces the glyphs and resets the sheet and the border.
 */
#include "render/font/Font.h"

#include <set>

#include "base/Logger.h"
#include "core/Assets.h"
#include "render/HudTiles.h"
#include "render/Tile.h"
#include "render/color/Shades.h"
#include "render/font/Characters.h"
#include "render/font/GlyphStore.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

// The cartridge prints this for its "#" command, so texts write every word that begins with it that way.
constexpr char MACRO = '#';
constexpr std::string_view MACRO_TEXT = "VOSK";

// Created on first use, which is also when the cache hooks are registered.
struct State {
  State() { Assets::registerCache({.invalidate = Font::invalidate, .release = Font::unload}); }
  const GlyphPage* pageOf(int code) const { return glyphs.pageOf(code, frameStyle, battleSheet); }
  bool isTrueType(int code) const { return glyphs.trueType && code >= Font::TTF_BASE; }

  Table data, themeBorder;
  GlyphStore glyphs;
  bool battleSheet = false;
  int frameStyle = 1;
  std::set<std::string, std::less<>> reported;
};

State& state() {
  static State all;
  return all;
}

struct Glyph {
  size_t length = 0;
  std::optional<int> code;
};

// Expects text that is not empty. With a TrueType font the character's own outline is preferred,
// without one only the charmap counts. No code means that a blank is shown for those bytes.
Glyph firstGlyph(std::string_view text) {
  const GlyphStore& glyphs = state().glyphs;
  const CharmapRow* row = glyphs.match(text);
  if (const auto character = firstCharacter(text); character && glyphs.trueType) {
    // A row keeps its tile when it spans more or fewer bytes than the one character, as a sequence
    // of several letters does, or when the font says so.
    const bool staysTile = row && (row->seq.size() != character->length || glyphs.trueType->keepsTile(row->seq));
    if (!staysTile && character->point < ' ') return {character->length, std::nullopt};
    // "A" becomes TTF_BASE + 65; the two bytes of "é" become TTF_BASE + 233.
    if (!staysTile) return {character->length, Font::TTF_BASE + static_cast<int>(character->point)};
  }
  if (row) return {row->seq.size(), row->code};
  if (text[0] == '$')  // texts of online play write the cartridge's money so
    if (const CharmapRow* money = glyphs.match("¥")) return {1, money->code};
  return {characterLength(text), std::nullopt};
}

void reportMissing(std::string_view character) {
  // Each character is logged once for as long as the program runs, and control characters not at
  // all. The cast matters: where char is signed, bytes from 0x80 up would compare as negative and
  // pass for control characters.
  if (static_cast<uint8_t>(character[0]) >= ' ' && state().reported.emplace(character).second)
    Logger::warn("font: no glyph for %q", character);
}

// Each piece falls back on its own, so a record may name just one corner.
BoxBorder borderOf(const Table& record, const BoxBorder& usual) {
  const auto code = [&](const Name& key, int otherwise) { return record.get(key).integer(otherwise); };
  return {code("tl"_n, usual.topLeft), code("h"_n, usual.horizontal),  code("tr"_n, usual.topRight),
          code("v"_n, usual.vertical), code("bl"_n, usual.bottomLeft), code("br"_n, usual.bottomRight)};
}

const ActsOnSettings FRAME{
    {.keys = {"frame"_n}, .apply = [](const Table& options) { Font::setFrame(options.get("frame"_n)); }}};

}  // namespace

BoxBorder Font::BORDER;

Table loadedFontRecord() {
  return state().glyphs.record();
}

void Font::load(const Table& data) {
  const Table font = data.table("font"_n);
  State& now = state();
  now.glyphs = GlyphStore(font);
  now.data = data;
  now.battleSheet = false;
  // Needs the new data in place, as it reads the font's own border from there. The empty table
  // also drops the theme's border.
  restyleBorder({});
  HudTiles::invalidate();
}

void Font::invalidate() {
  // Taken before the load, which clears it, and put back afterwards.
  const Table border = state().themeBorder;
  load(state().data);
  restyleBorder(border);
}

void Font::restyleBorder(const Table& border) {
  state().themeBorder = border;
  // Three layers: the theme's piece, else the font's, else the default one.
  BORDER = borderOf(border, borderOf(state().data.table("font"_n).table("border"_n), DEFAULT_BORDER));
}

void Font::unload() {
  load({});
}

bool Font::ttfActive() {
  return state().glyphs.trueType.has_value();
}

bool Font::useBattleExtra(bool on) {
  // Returns the former setting, so that a caller can restore it. Without data the sheet stays off
  // whatever is asked.
  return std::exchange(state().battleSheet, on && !state().data.absent());
}

bool Font::battleExtraActive() {
  return state().battleSheet;
}

void Font::setFrame(const Value& index) {
  state().frameStyle = Value(index.numeric().value_or(1)).integer(1);
}

int Font::frameIndex() {
  return state().frameStyle;
}

// Each span holds its byte range, advance and code. Each pass must move on by at least one byte,
// or the loop would not end.
std::vector<GlyphSpan> Font::split(std::string_view text) {
  std::vector<GlyphSpan> spans;
  spans.reserve(text.size());
  for (size_t at = 0; at < text.size(); at = spans.back().to) {
    if (text[at] == MACRO && !state().glyphs.hasRowsFor(MACRO)) {
      // All letters of the word share the range of the single "#": in "a#" each covers bytes 1 to
      // 2. The recursion ends there because the word holds no "#" itself.
      for (const GlyphSpan& letter : split(MACRO_TEXT)) spans.push_back({at, at + 1, letter.advance, letter.code});
      continue;
    }
    const Glyph glyph = firstGlyph(text.substr(at));
    spans.push_back({at, at + glyph.length, advanceOf(glyph.code.value_or(BLANK)), glyph.code});
  }
  return spans;
}

// Counts the leading spans that fit. With advances of 8, a budget of 20 takes two, since the third
// would reach 24; a budget of exactly 16 takes two as well.
size_t Font::spansFitting(std::span<const GlyphSpan> spans, double budget) {
  size_t count = 0;
  for (double used = 0; count < spans.size(); ++count)
    if ((used += spans[count].advance) > budget) break;
  return count;
}

// Reports what has no glyph, while split and width stay silent, so measuring a text logs nothing.
std::vector<int> Font::encode(std::string_view text) {
  std::vector<int> codes;
  for (const GlyphSpan& span : split(text)) {
    if (!span.code) reportMissing(text.substr(span.from, span.to - span.from));
    codes.push_back(span.code.value_or(BLANK));
  }
  return codes;
}

double Font::advanceOf(int code) {
  State& now = state();
  if (now.isTrueType(code)) return now.glyphs.trueType->advanceOf(code - TTF_BASE);
  const GlyphPage* page = now.pageOf(code);
  return page ? page->advance : TILE;
}

double Font::width(std::string_view text) {
  double sum = 0;
  for (const GlyphSpan& span : split(text)) sum += span.advance;
  return sum;
}

void Font::drawCode(int code, double x, double y) {
  const State& now = state();
  if (now.isTrueType(code)) return now.glyphs.trueType->draw(code - TTF_BASE, x, y);
  const GlyphPage* page = now.pageOf(code);
  // A code beyond the end of its sheet draws nothing but still advances. The difference is taken
  // in 64 bits so that an extreme code cannot overflow it.
  if (page && int64_t{code} - page->base < page->sheet.count()) page->sheet.draw(page->first + code - page->base, x, y);
}

// Returns the distance the pen has moved, which equals width for the same text.
double Font::draw(std::string_view text, double x, double y) {
  double pen = 0;
  for (const int code : encode(text)) {
    drawCode(code, x + pen, y);
    pen += advanceOf(code);
  }
  return pen;
}

void Font::drawBox(int tx, int ty, int tw, int th, std::optional<Rgb> fill) {
  // The fill comes first, because the border is drawn on top of it.
  Graphics::fill(Rect{double{TILE} * tx, double{TILE} * ty, double{TILE} * tw, double{TILE} * th},
                 fill ? drawColor(*fill) : WHITE);
  drawBorder(tx, ty, tw, th);
}

void Font::drawBorder(int tx, int ty, int tw, int th) {
  const int right = tx + tw - 1, bottom = ty + th - 1;
  const auto put = [](int code, int column, int row) { drawCode(code, double{TILE} * column, double{TILE} * row); };
  put(BORDER.topLeft, tx, ty);
  put(BORDER.topRight, right, ty);
  put(BORDER.bottomLeft, tx, bottom);
  put(BORDER.bottomRight, right, bottom);
  // The edges run between the corners: a box 20 tiles wide gets 18 pieces above and below, one of
  // 2 by 2 just its corners.
  for (int column = tx + 1; column < right; ++column)
    for (const int row : {ty, bottom}) put(BORDER.horizontal, column, row);
  for (int row = ty + 1; row < bottom; ++row)
    for (const int column : {tx, right}) put(BORDER.vertical, column, row);
}

}  // namespace kirvane
