#include "Art.h"

#include "TileCutter.h"

namespace kirvane::cartridge {
namespace {

Pictures readPictures(const Sources& sources) {
  Pictures pictures;
  for (const Section& section : sources.readAll("pictures")) {
    if (!pictures.emplace(section.name(), readPicture(section)).second) section.heading.fail("drawn twice");
  }
  return pictures;
}

std::map<std::string, TileCutter> readCutters(const Sources& sources) {
  std::map<std::string, TileCutter> cutters;
  for (const Section& entry : sources.read("tilesets.txt")) {
    entry.allowOnly({"animation", "pieces", "block", "outdoors"});
    std::vector<Section> pieces;
    for (const std::string& name : entry.line("pieces").from(1)) {
      for (Section& piece : sources.read("tilesets/" + name + ".txt")) pieces.push_back(std::move(piece));
    }
    const auto [made, isNew] = cutters.try_emplace(entry.name(), entry, pieces);
    if (!isNew) entry.heading.fail("listed twice");
    for (const Line& block : entry.all("block")) made->second.pinBlock(block);
  }
  return cutters;
}

void addMapSources(MapSources& all, const Sources& sources, const std::string& folder) {
  for (const std::string& path : sources.list(folder)) {
    const std::vector<Section> source = sources.read(path);
    const Line& id = sectionNamed(source, "map").line("id");
    if (!all.emplace(id.word(1), source).second) id.fail("laid out twice");
  }
}

}  // namespace

Art readArt(const Sources& sources) {
  Art art{readPictures(sources)};
  std::map<std::string, TileCutter> cutters = readCutters(sources);
  MapSources maps;
  addMapSources(maps, sources, "maps");
  MapSources lenders = maps;
  addMapSources(lenders, sources, "plans");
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
