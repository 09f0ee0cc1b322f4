/*
 * Gathers pictures, tilesets and maps into one Art. The cutters are made before the maps, one for
 * each entry of tilesets.txt, with the pieces that the entry lists. Each map then goes through
 * withPlan, finds its cutter by the tileset it names and is laid out with it. The cutters are
 * asked for their tilesets after the last map.
 */
#include "Art.h"

#include <algorithm>

#include "Feet.h"
#include "Figures.h"
#include "TileCutter.h"

namespace kirvane::cartridge {
namespace {

// "buildings" is all pieces of that file, "buildings:PS" those of these letters, and "buildings:-PS" the others.
void takePieces(std::vector<Section>& pieces, const Sources& sources, const Line& list, const std::string& name) {
  const size_t colon = name.find(':');
  // Without a colon the letters are empty and nothing is left out. For "buildings:-PS" the letters
  // start two behind the colon, for "buildings:PS" one.
  const bool allBut = colon == name.npos || name[colon + 1] == '-';
  const std::string letters = colon == name.npos ? "" : name.substr(colon + (allBut ? 2 : 1));
  // Letters are struck off as their pieces turn up; any left over name a piece the file lacks,
  // even if it was only to be left out.
  std::string missing = letters;
  for (Section& piece : sources.read("tilesets/" + name.substr(0, colon) + ".txt")) {
    const char letter = piece.heading.word(1)[0];
    std::erase(missing, letter);
    if ((letters.find(letter) != letters.npos) != allBut) pieces.push_back(std::move(piece));
  }
  if (!missing.empty()) list.fail(name + " has no piece " + missing);
}

std::map<std::string, TileCutter> readCutters(const Sources& sources) {
  std::map<std::string, TileCutter> cutters;
  for (const Section& entry : sources.read("tilesets.txt")) {
    entry.allowOnly({"animation", "pieces", "block", "outdoors"});
    std::vector<Section> pieces;
    for (const Line& list : entry.all("pieces")) {
      for (const std::string& name : list.from(1)) takePieces(pieces, sources, list, name);
    }
    const auto [made, isNew] = cutters.try_emplace(entry.name(), entry, pieces);
    if (!isNew) entry.heading.fail("listed twice");
    for (const Line& block : entry.all("block")) made->second.pinBlock(block);
  }
  return cutters;
}

}  // namespace

Pictures readPictures(const Sources& sources) {
  Pictures pictures = composeFigures(sources.readAll("figures"));
  for (const Section& section : sources.readAll("pictures")) {
    if (!pictures.emplace(section.name(), readPicture(section)).second) section.heading.fail("drawn twice");
  }
  // Runs over composed and drawn pictures alike, so it has to wait until both are in. Backs are
  // left as they are.
  for (auto& [name, picture] : pictures)
    if (name.starts_with("battle/front/") || name.starts_with("battle/trainers/")) liftFeet(picture);
  return pictures;
}

Art readArt(const Sources& sources) {
  Art art{readPictures(sources)};
  std::map<std::string, TileCutter> cutters = readCutters(sources);
  const MapSources maps = readMapSources(sources, "maps"), lenders = readMapSources(sources, "plans", maps);
  for (const auto& [id, written] : maps) {
    const std::vector<Section> source = withPlan(written, lenders);
    const Section& head = sectionNamed(source, "map");
    auto cutter = cutters.find(head.line("tileset").word(1));
    if (cutter == cutters.end()) head.line("tileset").fail("tilesets.txt has no such tileset");
    art.maps[id] = readMapLayout(source, cutter->second);
  }
  for (const auto& [id, cutter] : cutters) art.tilesets[id] = cutter.tileset();
  return art;
}

}  // namespace kirvane::cartridge
