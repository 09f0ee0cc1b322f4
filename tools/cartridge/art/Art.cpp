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
    entry.allowOnly({"animation", "pieces"});
    std::vector<Section> pieces;
    for (const std::string& name : entry.line("pieces").from(1)) {
      for (Section& piece : sources.read("tilesets/" + name + ".txt")) pieces.push_back(std::move(piece));
    }
    if (!cutters.try_emplace(entry.name(), entry, pieces).second) entry.heading.fail("listed twice");
  }
  return cutters;
}

}  // namespace

Art readArt(const Sources& sources) {
  Art art{readPictures(sources)};
  std::map<std::string, TileCutter> cutters = readCutters(sources);
  for (const std::string& path : sources.list("maps")) {
    std::vector<Section> source = sources.read(path);
    const Section& head = sectionNamed(source, "map");
    auto cutter = cutters.find(head.line("tileset").word(1));
    if (cutter == cutters.end()) head.line("tileset").fail("tilesets.txt has no such tileset");
    MapLayout map = readMapLayout(source, cutter->second);
    if (!art.maps.emplace(map.id, map).second) head.line("id").fail("laid out twice");
  }
  for (const auto& [id, cutter] : cutters) art.tilesets[id] = cutter.tileset();
  return art;
}

}  // namespace kirvane::cartridge
