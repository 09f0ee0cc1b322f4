// The sheets, tile maps and colours of screens, which gen2/data/screens.txt lists, and what the manifest says of them.
#include <algorithm>

#include "base/text/DataText.h"
#include "gen2/tables/Scenes.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr auto ROLES = "gen2/data/roles.lua";
constexpr size_t INVERTED_BYTES = 4 * TILE_BYTES;
constexpr int TIGHT_ROWS = 8;

// As objects of 8 by 16 pixels: each tile is followed by the one below it.
Bytes pairedTiles(const Picture& sheet) {
  Bytes tiles;
  for (int top = 0; top < sheet.height; top += CELL_PIXELS)
    std::ranges::copy(twoBitTiles(sheet.part(0, top, sheet.width, CELL_PIXELS), TileOrder::columns),
                      std::back_inserter(tiles));
  return tiles;
}

// LABEL PICTURE ACROSS DOWN WAY ...
Bytes sheetBytes(Build& build, const Line& row) {
  const std::set<std::string> ways = waysOf(row, 4, {"lz3", "1bit", "columns", "pairs", "inverted", "tight"});
  const Picture sheet = build.gallery.sheet(row.word(1), row.number(2, 1), row.number(3, 1));
  Bytes bytes = ways.contains("1bit") ? oneBitTiles(sheet)
                : ways.contains("pairs")
                    ? pairedTiles(sheet)
                    : twoBitTiles(sheet, ways.contains("columns") ? TileOrder::columns : TileOrder::rows);
  for (size_t at = 0; ways.contains("inverted") && at < INVERTED_BYTES; at++) bytes[at] ^= 0xFF;
  for (int tileRow = TIGHT_ROWS; ways.contains("tight") && tileRow > 0; tileRow--) {
    const auto end = bytes.begin() + tileRow * row.number(2) * TILE_BYTES;
    bytes.erase(end - TILE_BYTES, end);
  }
  return ways.contains("lz3") ? compressLz3(bytes) : bytes;
}

// LABEL CELLS FIRST LAST WAY ...: it counts through those tiles, over and over.
Bytes countingMap(const Line& row) {
  const int first = row.number(2), tiles = row.number(3, first) - first + 1;
  Bytes cells;
  for (int cell = 0; cell < row.number(1, 1, 2048); cell++) cells.push_back(first + cell % tiles);
  return storedMap(cells, row, 4);
}

// LABEL BYTE ...
Bytes listedBytes(const Line& row) {
  Bytes bytes;
  for (size_t at = 1; at < row.size(); at++) bytes.push_back(row.number(at));
  return bytes;
}

// LABEL COUNT COLOUR ..., or "+ FROM COLOUR ..." for more of the row before. Those that are not named go from light to
// dark in a hue that tells each palette from its neighbours.
void putColorRows(Build& build, const Section& section) {
  for (size_t at = 0; at < section.lines.size();) {
    const Line& row = section.lines[at];
    std::vector<int> colors(row.number(1, 1, 400));
    for (size_t one = 0; one < colors.size(); one++) {
      const int level = 31 - one % 4 * 9, hue = one / 4 % 7 + 1;
      for (int channel = 0; channel < 3; channel++)
        colors[one] |= (hue >> channel & 1 ? level : level * 2 / 3) << 5 * channel;
    }
    do {
      const Line& named = section.lines[at];
      const size_t from = &named == &row ? 0 : named.number(1, 0, colors.size());
      if (from + named.size() - 2 > colors.size()) named.fail("these are too many colours");
      for (size_t word = 2; word < named.size(); word++) colors[from + word - 2] = colorWord(named, word);
    } while (++at < section.lines.size() && section.lines[at].word(0) == "+");
    Bank& bank = build.room(2 * colors.size()).table(row.word(0));
    for (int color : colors) bank.word(color);
  }
}

// The rows of a section lie one behind the other. One whose label is "+" belongs to that before it.
void putRows(Build& build, const Section& section, const std::function<Bytes(const Line&)>& bytesOf) {
  std::vector<Bytes> parts;
  size_t size = 0;
  for (const Line& row : section.lines) size += parts.emplace_back(bytesOf(row)).size();
  Bank& bank = build.room(size);
  for (size_t at = 0; at < parts.size(); at++) {
    if (section.lines[at].word(0) != "+") bank.table(section.lines[at].word(0));
    bank.bytes(parts[at]);
  }
}

// A species leaves the print of its icon's kind. Eight lie side by side, in two rows of tiles.
void putFootprints(Build& build) {
  constexpr int ACROSS = 8, DOWN = 32;
  Picture sheet{ACROSS * CELL_PIXELS, DOWN * CELL_PIXELS, Bytes(ACROSS * DOWN * CELL_PIXELS * CELL_PIXELS)};
  for (size_t number = 1; number < build.species.size(); number++) {
    if (!build.species[number]) continue;
    const std::string& icon = build.species[number]->line("icon").word(1);
    const std::string own = "footprints/" + lowerCase(icon.substr(icon.find('_') + 1));
    paste(sheet, build.gallery.sheet(build.gallery.has(own) ? own : "footprints/monster", 2, 2),
          (number - 1) % ACROSS * CELL_PIXELS, (number - 1) / ACROSS * CELL_PIXELS);
  }
  build.put("Footprints", oneBitTiles(sheet));
}

void mergeInto(Table into, const Table& from) {
  for (const auto& [key, value] : from.entries()) {
    const Table known = into.table(key);
    known.absent() ? into.set(key, value) : mergeInto(known, Table(value));
  }
}

}  // namespace

void writeScreenArt(Build& build) {
  for (const Section& section : build.read("data/screens.txt")) {
    enum Kind { SHEETS, MAPS, BYTES, COLORS, SCENE, PLANS };
    const int kind = section.heading.choice(0, {"sheets", "maps", "bytes", "colors", "scene", "plans"});
    if (kind == SHEETS) putRows(build, section, [&](const Line& row) { return sheetBytes(build, row); });
    if (kind == MAPS) putRows(build, section, countingMap);
    if (kind == BYTES) putRows(build, section, listedBytes);
    if (kind == COLORS) putColorRows(build, section);
    if (kind == SCENE) writeScene(build, section);
    if (kind == PLANS) writePlans(build, section);
  }
  putFootprints(build);
  const Result<Table> roles = DataText::read(build.sources.content(ROLES), ROLES);
  if (!roles) throw Error(roles.message());
  for (const char* part : {"all", build.third ? "third" : "firstTwo"})
    mergeInto(build.cartridge.manifest(), roles->table(Value(part)));
}

}  // namespace kirvane::cartridge::gen2
