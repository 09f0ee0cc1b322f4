#include "MapLayout.h"

#include "TileCutter.h"

namespace kirvane::cartridge {
namespace {

void readHead(MapLayout& map, const Section& head, TileCutter& cutter) {
  head.allowOnly({"id", "tileset", "border", "palette", "north", "south", "west", "east"});
  map.id = head.line("id").word(1);
  map.tileset = head.line("tileset").word(1);
  if (const Line* palette = head.find("palette")) map.palette = *palette;
  const Line& border = head.line("border");
  map.borderBlock = cutter.blockOf(cutter.piece(border.word(1)[0], border).letter);
  for (const char* direction : {"north", "south", "west", "east"}) {
    const Line* line = head.find(direction);
    if (line) map.connections.push_back({direction, line->word(1), line->number(2, -63, 63)});
  }
}

void cutPlan(MapLayout& map, const Plan& plan, TileCutter& cutter) {
  map.width = plan.front().size() / 2;
  map.height = plan.size() / 2;
  for (int y = 0; y < map.height; y++) {
    for (int x = 0; x < map.width; x++) map.blocks.push_back(cutter.blockAt(plan, x, y));
  }
  for (int y = 0; y < map.height * 2; y++) {
    for (int x = 0; x < map.width * 2; x++) {
      if (cutter.roleAt(plan, x, y) == Role::computer) map.computers.push_back({x, y});
    }
  }
}

// Every line of the lists begins with its cell.
Cell readCell(const Line& line, const MapLayout& map) {
  return {line.number(0, 0, map.width * 2 - 1), line.number(1, 0, map.height * 2 - 1)};
}

void readOptions(MapObject& object, const Line& line, size_t first) {
  for (size_t at = first; at < line.size(); at++) {
    line.choice(at, {"hidden", "item", "trainer"});
    if (line.word(at) == "hidden") {
      object.hidden = true;
    } else if (line.word(at) == "item") {
      object.item = line.word(++at);
    } else {
      object.trainerClass = line.word(++at);
      object.trainerParty = line.number(++at, 1);
    }
  }
}

MapObject readObject(const Line& line, Cell cell) {
  line.choice(4, {"STAY", "WALK"});
  line.choice(5, {"ANY_DIR", "UP_DOWN", "LEFT_RIGHT", "DOWN", "UP", "LEFT", "RIGHT", "NONE"});
  MapObject object{line.word(2), "TEXT_" + line.word(2), line.word(3), cell.x, cell.y, line.word(4), line.word(5)};
  readOptions(object, line, 6);
  return object;
}

void readList(MapLayout& map, const Section& list) {
  for (const Line& line : list.lines) {
    Cell cell = readCell(line, map);
    if (list.name() == "warps") map.warps.push_back({cell.x, cell.y, line.word(2), line.number(3, 1)});
    if (list.name() == "signs") map.signs.push_back({cell.x, cell.y, line.word(2)});
    if (list.name() == "objects") map.objects.push_back(readObject(line, cell));
  }
}

}  // namespace

Plan readPlan(const Section& section, const TileCutter& cutter) {
  Plan plan;
  for (const Line& row : section.lines) {
    if (row.text.size() != section.lines.front().text.size()) row.fail("the rows of a plan are equally long");
    plan.push_back(row.text);
  }
  if (plan.empty() || plan.size() % 2 != 0 || plan.front().size() % 2 != 0) {
    section.heading.fail("a plan is made of whole blocks, two cells each way");
  }
  for (size_t y = 0; y < plan.size(); y++) {
    const Line& row = section.lines[y];
    for (size_t x = 0; x < plan[y].size(); x++) {
      const Piece& piece = cutter.piece(plan[y][x], row);
      if (piece.isCutOffAt(plan, x, y)) row.fail(piece.heading.word(0) + " is cut off at column " + std::to_string(x));
    }
  }
  return plan;
}

MapLayout readMapLayout(const std::vector<Section>& source, TileCutter& cutter) {
  MapLayout map;
  readHead(map, sectionNamed(source, "map"), cutter);
  cutPlan(map, readPlan(sectionNamed(source, "plan"), cutter), cutter);
  for (const Section& section : source) {
    section.heading.choice(0, {"map", "plan", "warps", "signs", "objects"});
    if (section.name() != "map" && section.name() != "plan") readList(map, section);
  }
  return map;
}

}  // namespace kirvane::cartridge
