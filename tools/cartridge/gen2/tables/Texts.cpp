// The texts of gen2/texts, which no script points at. Each is found by its label.
#include "gen2/Build.h"

namespace kirvane::cartridge::gen2 {
namespace {

// A plain string keeps its spaces, which is why it is written in quotes.
Bytes labelledText(const Build& build, const Section& section) {
  if (section.lines.empty()) return {Charmap::END};
  if (section.heading.words.back() == "plain") return build.charmap.name(section.lines.front(), 0, 20);
  return build.text(section.lines);
}

}  // namespace

void writeTexts(Build& build) {
  // Which list of the manifest takes the labels of each folder. Those of the last are reached through a table.
  for (auto [folder, list] : {std::pair{"engine", "text.labels"},
                              {"named", "labels.namedTexts"},
                              {"trading", "labels.tradeTexts"},
                              {"traders", ""}}) {
    for (const Section& section : build.sources.readAll(std::string("gen2/texts/") + folder)) {
      if (build.cartridge.has(section.name())) section.heading.fail(section.name() + " is written twice");
      const Bytes text = labelledText(build, section);
      build.room(text.size()).label(section.name()).bytes(text);
      if (!*list) continue;
      build.cartridge.publish(section.name());
      build.cartridge.section(list).append(section.name());
    }
  }
  Table charmap = build.cartridge.section("charmap");
  for (const auto& [code, glyph] : build.charmap.byByte().entries()) charmap.set(code, glyph);
  charmap.set(Value(std::to_string(NEXT_LINE_OF_A_STRING)), "\n");
  // The length of a fish is written with a straight mark for its inches.
  Table rows = build.charmap.fontRows();
  rows.append(Table::make({{"seq"_n, "\""}, {"code"_n, int{build.charmap.encode("”", {})[0]}}}));
  build.cartridge.manifest().set("fontCharmap"_n, rows);
}

}  // namespace kirvane::cartridge::gen2
