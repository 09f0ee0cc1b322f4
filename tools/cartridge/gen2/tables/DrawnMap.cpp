/*
 * Cuts each map's written plan into the blocks of its tileset. cutMaps reads the maps and passes
 * them on one by one, and cutMap finds the cutter for the tileset and asks it for the border and
 * the blocks.
 */
#include "gen2/tables/DrawnMap.h"

#include "art/MapLayout.h"

namespace kirvane::cartridge::gen2 {
namespace {

DrawnMap cutMap(std::vector<Section> source, Tilesets& tilesets) {
  DrawnMap map{std::move(source)};
  for (const Section& section : map.source)
    section.heading.choice(
        0, {"map", "plan", "scenes", "callbacks", "warps", "triggers", "signs", "objects", "script", "trainer"});
  const Section& head = map.head();
  head.allowOnly({"id", "tileset", "environment", "landmark", "music", "light", "fish", "phone", "border", "north",
                  "south", "west", "east"});
  TileCutter& cutter = tilesets.cutter(head.line("tileset"), 1);
  map.border = cutter.blockOf(cutter.piece(head.line("border").word(1)[0], head.line("border")).letter);
  const Plan plan = readPlan(sectionNamed(map.source, "plan"), cutter);
  // A block is two letters wide and two rows high: a plan of 20 by 18 makes 10 by 9 blocks, stored
  // row by row.
  map.width = plan.front().size() / 2;
  map.height = plan.size() / 2;
  for (int at = 0; at < map.width * map.height; at++)
    map.blocks.push_back(cutter.blockAt(plan, at % map.width, at / map.width));
  return map;
}

}  // namespace

DrawnMaps cutMaps(const Build& build, Tilesets& tilesets) {
  const MapSources written = readMapSources(build.sources, "gen2/maps");
  DrawnMaps maps;
  for (const auto& [id, source] : written) {
    build.names.map(sectionNamed(source, "map").line("id"), 1);
    maps.emplace(id, cutMap(withPlan(source, written), tilesets));
  }
  return maps;
}

}  // namespace kirvane::cartridge::gen2
