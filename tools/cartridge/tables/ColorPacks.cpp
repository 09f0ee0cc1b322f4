// The colour packs of the package, from data/colors.txt and the colours that the pieces of the tilesets name.
#include <cmath>

#include "Build.h"
#include "base/text/Format.h"

namespace kirvane::cartridge {
namespace {

constexpr auto SOURCE = "data/colors.txt";
constexpr auto HEADER = "-- Made by the build from the practice cartridge's sources: change those.\nreturn ";
constexpr size_t SHADES = 4, TILE_GROUPS = 8, ROOF_GROUP = 6, TILES_A_LINE = 16;

using Channels = std::array<int, 3>;
using Recolor = Channels (*)(Channels);
using Members = std::vector<std::string>;

Channels unchanged(Channels color) {
  return color;
}

// The nearest colour of 5 bits a channel.
Channels onHardware(Channels color) {
  // Rounds to one of 32 steps and back to 8 bits: 100 becomes step 12, which is 99.
  for (int& channel : color) channel = std::lround(std::lround(channel * 31 / 255.0) * 255 / 31.0);
  return color;
}

// The handheld's own screen is paler than a television, so its palettes are stronger.
Channels strengthened(Channels color) {
  constexpr double STRENGTH = 1.3;
  const double gray = (color[0] + color[1] + color[2]) / 3.0;
  // Moves each channel away from the gray of the same brightness, clamped since strong colours
  // would leave the range. From 200, 100, 100 with a gray of 133.3 come 220, 90, 90, and on
  // hardware 222, 90, 90.
  for (int& channel : color) channel = std::clamp<int>(std::lround(gray + (channel - gray) * STRENGTH), 0, 255);
  return onHardware(color);
}

std::string joined(const Members& members, const std::string& between) {
  std::string text;
  for (const std::string& member : members) text += (text.empty() ? "" : between) + member;
  return text;
}

// A member to a line. Those that have several lines themselves move in as a whole.
std::string block(const Members& members) {
  std::string text = "{";
  // The line break put in front indents the first member like the others. Breaks inside a member
  // are indented too, so each level of nesting adds two spaces.
  for (char c : "\n" + joined(members, ",\n")) text += c == '\n' ? "\n  " : std::string(1, c);
  return text + "\n}";
}

// The colours of a row, which follow its name.
std::string colorsOf(const Line& row, size_t count = SHADES, Recolor recolor = unchanged) {
  Members colors;
  for (size_t at = 1; at <= count; at++) {
    // The words are hexadecimal without a sign, so the "$" is added for the number reader. FF8000
    // gives 255, 128, 0.
    const int value = row.numberIn("$" + row.word(at), 0, 0xFFFFFF);
    const Channels color = recolor({value >> 16, value >> 8 & 0xFF, value & 0xFF});
    colors.push_back(formatText("{%d, %d, %d}", color[0], color[1], color[2]));
  }
  return "{" + joined(colors, ", ") + "}";
}

// Gives the number of rows when there is none of that name. layOver(), speciesPalettes() and
// groupNamed() all rely on this.
size_t positionOf(const std::vector<Line>& rows, const std::string& name) {
  return std::ranges::find(rows, name, [](const Line& row) { return row.word(0); }) - rows.begin();
}

// A row takes the place of an earlier one of its name.
void layOver(std::vector<Line>& rows, const Section& section) {
  for (const Line& row : section.lines) {
    const size_t at = positionOf(rows, row.word(0));
    // Grows by one row only when the name is new. A known name keeps its position, so laying one
    // section over another changes colours without renumbering them.
    rows.resize(std::max(rows.size(), at + 1));
    rows[at] = row;
  }
}

std::vector<Line> cartridgePalettes(const Build& build) {
  return sectionNamed(build.sources.read("data/palettes.txt"), "palettes").lines;
}

std::string namedPalettes(const std::vector<Line>& rows, Recolor recolor) {
  Members members;
  for (const Line& row : rows) members.push_back(formatText("[%q] = %s", row.word(0), colorsOf(row, SHADES, recolor)));
  return block(members);
}

// Each has the palette of its own name, or else the one that the cartridge gives it.
std::string speciesPalettes(const Build& build, const std::vector<Line>& rows) {
  Members members;
  for (const Section& species : build.sources.read("data/species.txt")) {
    if (species.lines.empty()) continue;
    const bool hasOwn = positionOf(rows, species.name()) < rows.size();
    members.push_back(formatText("%s = %q", species.name(), hasOwn ? species.name() : species.line("palette").word(1)));
  }
  return block(members);
}

// Every "tiles" section whose heading names the tileset is laid over the ones before it, so a
// later section can replace single colours of a shared one. What counts is the result: eight
// different names, whose positions are the group numbers.
std::vector<Line> groupsOf(const std::vector<Section>& source, const std::string& tileset) {
  std::vector<Line> groups;
  for (const Section& section : source)
    if (section.heading.size() > 0 && section.name() == "tiles" && std::ranges::count(section.heading.words, tileset))
      layOver(groups, section);
  if (groups.size() != TILE_GROUPS) throw Error(formatText("%s: %s needs eight colours", SOURCE, tileset));
  return groups;
}

size_t groupNamed(const std::vector<Line>& groups, const std::string& name, const Tileset& tileset) {
  // A tile without a colour name falls into the first group.
  const size_t group = name.empty() ? 0 : positionOf(groups, name);
  if (group == groups.size()) throw Error(formatText("%s: %s has no colour %s", SOURCE, tileset.id, name));
  return group;
}

std::string tileGroups(const Tileset& tileset, const std::vector<Line>& groups) {
  Members lines;
  for (size_t tile = 0; tile < tileset.colors.size(); tile++) {
    const size_t group = groupNamed(groups, tileset.colors[tile], tileset);
    // Lua counts list entries from 1, but tiles count from 0. So the first is given the key [0]
    // explicitly, and the plain values after it fall on 1, 2 and so on. A new line begins every 16
    // tiles.
    if (tile % TILES_A_LINE == 0)
      lines.push_back(formatText(tile == 0 ? "[0] = %d" : "%d", group));
    else
      lines.back() += formatText(", %d", group);
  }
  return block(lines);
}

Members tileColors(const Build& build, const std::vector<Section>& source) {
  Members tiles, colors, roofed, roofs;
  for (const auto& [id, tileset] : build.art.tilesets) {
    const std::vector<Line> groups = groupsOf(source, id);
    Members palettes;
    for (const Line& row : groups) palettes.push_back(colorsOf(row));
    tiles.push_back(id + " = " + tileGroups(tileset, groups));
    colors.push_back(id + " = " + block(palettes));
    // Roofs can change colour only where the seventh group is called "roof". Under any other name
    // the tileset is left out of the list.
    if (groups[ROOF_GROUP].word(0) == "roof") roofed.push_back(id + " = true");
  }
  // A roof row has two colours, not four, and is keyed by the map's number.
  for (const Line& row : sectionNamed(source, "roofs").lines)
    roofs.push_back(formatText("[%d] = %s", build.ids.maps.number(row, 0), colorsOf(row, 2)));
  return {"tileGroups = " + block(tiles), "groupColors = " + block(colors), "roofGroup = " + block(roofed),
          "roofByMapIndex = " + block(roofs)};
}

Members spriteColors(const Build& build, const std::vector<Section>& source) {
  Members sheets, palettes;
  // Every sheet starts out as "random", and the rows below replace this for the sheets that they
  // name.
  for (int sheet = 0; sheet < build.ids.sprites.size(); sheet++)
    sheets.push_back(formatText("[%d] = \"random\"", sheet));
  for (const Line& row : sectionNamed(source, "sprites").lines) {
    // The words after the name and the four colours are the sheets that use this palette. A sheet
    // named in two rows gets the later palette.
    for (size_t at = SHADES + 1; at < row.size(); at++) {
      const int sheet = build.ids.sprites.number("SPRITE_" + row.word(at), row) - 1;
      // The palette is added only after this loop, so the present size is already its number.
      // Adding it earlier would make every sheet point one too far.
      sheets[sheet] = formatText("[%d] = %d", sheet, palettes.size());
    }
    palettes.push_back(formatText("[%d] = %s", palettes.size(), colorsOf(row)));
  }
  return {"spriteAssignment = " + block(sheets), "spritePalettes = " + block(palettes)};
}

}  // namespace

std::string advancedPack(const Build& build) {
  const std::vector<Section> source = build.sources.read(SOURCE);
  std::vector<Line> rows = cartridgePalettes(build);
  // The package's palettes replace the cartridge's where the names agree, and new ones follow at
  // the end. This must precede the order and the species below, which are drawn from the combined
  // rows.
  layOver(rows, sectionNamed(source, "palettes"));
  Members order, world = tileColors(build, source);
  for (const Line& row : rows) order.push_back(formatText("%q", row.word(0)));
  for (std::string& member : spriteColors(build, source)) world.push_back(std::move(member));
  return HEADER +
         block({"order = " + block(order), "palettes = " + namedPalettes(rows, unchanged),
                "kirvane = " + speciesPalettes(build, rows), "world = " + block(world)}) +
         "\n";
}

// Resolves names just as the pack does, so both give a tile the same colours, and a tile without a
// name gets the first row.
std::vector<Line> tileColorRows(const Sources& sources, const Tileset& tileset) {
  const std::vector<Line> groups = groupsOf(sources.read(SOURCE), tileset.id);
  std::vector<Line> rows;
  for (const std::string& name : tileset.colors) rows.push_back(groups[groupNamed(groups, name, tileset)]);
  return rows;
}

std::string thirdEditionPack(const Build& build) {
  // Nothing is laid over these rows: both sets of palettes come from the cartridge's own colours,
  // once rounded to the hardware and once strengthened as well.
  const std::vector<Line> rows = cartridgePalettes(build);
  return HEADER +
         block({"palettes = " + namedPalettes(rows, onHardware), "cgbBase = " + namedPalettes(rows, strengthened),
                "kirvane = " + speciesPalettes(build, rows)}) +
         "\n";
}

}  // namespace kirvane::cartridge
