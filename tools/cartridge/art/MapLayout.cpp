/*
 * Turns the sections of a map's source into a MapLayout. Sources are gathered by id, then withPlan
 * puts in what a map borrows and makes its changes, and only the result can go to readMapLayout,
 * which refuses a section of changes. There the head is read first, then the plan, whose size
 * bounds the cells of all the lists. The cutter is altered on the way: the border and the plan may
 * add blocks to it, so the numbers of new blocks depend on the order of reading.
 */
#include "MapLayout.h"

#include <algorithm>

#include "TileCutter.h"
#include "base/text/Ascii.h"

namespace kirvane::cartridge {
namespace {

constexpr size_t MOST_OBJECTS = 15;  // a save has no room for more

void readHead(MapLayout& map, const Section& head, TileCutter& cutter) {
  head.allowOnly({"id", "tileset", "border", "palette", "north", "south", "west", "east", "place", "landing", "dark"});
  map.id = head.line("id").word(1);
  map.tileset = head.line("tileset").word(1);
  if (const Line* palette = head.find("palette")) map.palette = *palette;
  if (const Line* place = head.find("place")) map.place = *place;
  if (const Line* landing = head.find("landing")) map.landing = Cell{landing->number(1), landing->number(2)};
  map.dark = head.find("dark");
  const Line& border = head.line("border");
  // The piece is looked up first so that an unknown letter fails at the border's own line; blockOf
  // has no line to blame.
  map.borderBlock = cutter.blockOf(cutter.piece(border.word(1)[0], border).letter);
  for (const char* direction : {"north", "south", "west", "east"}) {
    const Line* line = head.find(direction);
    if (line) map.connections.push_back({direction, line->word(1), line->number(2, -63, 63)});
  }
}

// Counts the steps of a ride that starts on this cell. With "right" at x = 2, floor at 3 and 4 and
// a plate on floor at 5, cells is 3; with a wall at 5 it is 2. Letters must be known to the cutter
// by now, which readPlan sees to, because the lookup here has no line to report.
void addSpinner(MapLayout& map, const Plan& plan, const TileCutter& cutter, Cell cell) {
  const auto carries = [&](int x, int y) { return cutter.piece(plan[y][x], {}).carries; };
  Spinner spinner{cell.x, cell.y, carries(cell.x, cell.y)};
  // Each difference is -1, 0 or 1. Both are 0 for "nowhere" and for a cell that carries nothing,
  // so neither becomes a spinner.
  const int dx = (spinner.direction == "right") - (spinner.direction == "left");
  const int dy = (spinner.direction == "down") - (spinner.direction == "up");
  if (dx == 0 && dy == 0) return;
  const auto isFloor = [&](int x, int y) {
    // The bounds must be tested before the role, since roleAt indexes the plan unchecked.
    return x >= 0 && y >= 0 && x < map.width * 2 && y < map.height * 2 && cutter.roleAt(plan, x, y) == Role::floor;
  };
  for (int x = cell.x + dx, y = cell.y + dy; isFloor(x, y); x += dx, y += dy) {
    spinner.cells++;
    if (!carries(x, y).empty()) break;
  }
  // An arrow that is blocked at its first step is left out.
  if (spinner.cells > 0) map.spinners.push_back(spinner);
}

// Needs a plan with rows, and even sides, as readPlan returns it. Twenty letters by eighteen rows
// make 10 by 9 blocks. The size has to be set before addSpinner, which takes its bounds from it.
void cutPlan(MapLayout& map, const Plan& plan, TileCutter& cutter) {
  map.width = plan.front().size() / 2;
  map.height = plan.size() / 2;
  for (int y = 0; y < map.height; y++) {
    for (int x = 0; x < map.width; x++) map.blocks.push_back(cutter.blockAt(plan, x, y));
  }
  for (int y = 0; y < map.height * 2; y++) {
    for (int x = 0; x < map.width * 2; x++) {
      if (cutter.roleAt(plan, x, y) == Role::computer) map.computers.push_back({x, y});
      addSpinner(map, plan, cutter, {x, y});
      if (cutter.roleAt(plan, x, y) == Role::statue) map.statues.push_back({x, y});
    }
  }
}

// Every line of the lists begins with its cell.
Cell readCell(const Line& line, const MapLayout& map) {
  // A map 10 blocks wide takes x from 0 to 19. The size must be known by now, or the ranges would
  // be empty.
  return {line.number(0, 0, map.width * 2 - 1), line.number(1, 0, map.height * 2 - 1)};
}

// Each option moves `at` over the words that belong to it, and the loop then steps to the next
// option. A written party takes the rest of the line, so nothing can follow it.
void readOptions(MapObject& object, const Line& line, size_t first) {
  for (size_t at = first; at < line.size(); at++) {
    line.choice(at, {"hidden", "item", "text", "kirvane", "trainer"});
    if (line.word(at) == "hidden") {
      object.hidden = true;
    } else if (line.word(at) == "item") {
      object.item = line.word(++at);
    } else if (line.word(at) == "text") {
      object.text = line.word(++at);
    } else if (line.word(at) == "kirvane") {
      object.species = line.word(++at);
      object.level = line.number(++at, 1, 100);
    } else {
      object.trainerClass = line.word(++at);
      object.party = line;
      object.party.words = line.from(++at);
      // A level is followed by a species, which is spelled in capitals as no option is.
      if (at + 1 < line.size() && line.word(at + 1) == upperCase(line.word(at + 1))) return;
      // With "trainer NAME 2 hidden", "hidden" differs from its capitals, so 2 is the number of a
      // party and the loop goes on to "hidden". A written party has returned above and leaves
      // trainerParty at 0.
      object.trainerParty = line.number(at, 1);
    }
  }
}

// Words 0 and 1 are the cell, 2 the name, 3 the sprite, 4 and 5 the movement and its range, and
// options begin at 6. The text made from the name stands unless a "text" option replaces it.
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
    if (list.name() == "hidden") map.hiddenItems.push_back({cell.x, cell.y, line});
    // Tested after each line, so the failure points at the object that is one too many.
    if (map.objects.size() > MOST_OBJECTS) line.fail("a map holds fifteen objects");
  }
}

// Finds the place of the named section in the vector and returns it open to change. The reference
// holds only until the vector grows or loses sections.
Section& partOf(std::vector<Section>& source, const std::string& name) {
  return source[&sectionNamed(source, name) - source.data()];
}

// "X Y LETTERS": a run of cells, from there to the right.
void changePlan(Section& plan, const Line& change) {
  std::string& row = plan.lines[change.number(1, 0, std::ssize(plan.lines) - 1)].text;
  const std::string& letters = change.word(2);
  // The start is limited so that the letters fit and the row keeps its length: in a row of 20,
  // three letters start at 17 at the latest.
  row.replace(change.number(0, 0, std::ssize(row) - std::ssize(letters)), letters.size(), letters);
}

}  // namespace

// Checks all that later steps take for granted: equal rows, even sides, known letters and whole
// pieces. The rows are all collected before the pieces are checked, because isCutOffAt looks to
// the right and below.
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

MapSources readMapSources(const Sources& sources, const std::string& folder, MapSources all) {
  for (const std::string& path : sources.list(folder)) {
    const std::vector<Section> source = sources.read(path);
    // A heading that is marked for other editions leaves the whole map out.
    if (!std::ranges::count(source, "map", &Section::name) && sources.content(path).find(" [map]") != path.npos)
      continue;
    const Line& id = sectionNamed(source, "map").line("id");
    // Maps handed in as known count too, so an id must be new among them as well.
    if (!all.emplace(id.word(1), source).second) id.fail("laid out twice");
  }
  return all;
}

// Works on its own copy, so the lender stays as it was. The lender is completed first, with its
// own changes made, and this map's changes then go on top of the lent plan.
std::vector<Section> withPlan(std::vector<Section> source, const MapSources& lenders, int depth) {
  if (const Line* like = sectionNamed(source, "map").find("like")) {
    const auto lender = lenders.find(like->word(1));
    if (lender == lenders.end()) like->fail("no map or plan has this id");
    // Each level of depth follows one more lender. With three lenders, a fourth level means that
    // one has come round again.
    if (depth > std::ssize(lenders)) like->fail("these maps borrow from one another in a ring");
    const std::vector<Section> lent = withPlan(lender->second, lenders, depth + 1);
    Section& head = partOf(source, "map");
    // readHead does not list this key among those it allows, so it goes once it has been followed.
    std::erase_if(head.lines, [](const Line& line) { return line.word(0) == "like"; });
    for (const char* key : {"tileset", "border"}) {
      // A line of the map's own wins; only what is missing is borrowed.
      if (!head.find(key)) head.lines.push_back(sectionNamed(lent, "map").line(key));
    }
    // This may move the sections in memory, so `head` must not be used after it.
    source.push_back(sectionNamed(lent, "plan"));
  }
  const auto isChanges = [](const Section& section) { return section.name() == "changes"; };
  for (const Section& section : source) {
    for (size_t at = 0; isChanges(section) && at < section.lines.size(); at++)
      changePlan(partOf(source, "plan"), section.lines[at]);
  }
  // Only now, as the loop above still reads these sections. Where changes overlap, the later one
  // has won.
  std::erase_if(source, isChanges);
  return source;
}

MapLayout readMapLayout(const std::vector<Section>& source, TileCutter& cutter) {
  MapLayout map;
  readHead(map, sectionNamed(source, "map"), cutter);
  // Read before the loop wherever its section stands, because readCell needs the size.
  cutPlan(map, readPlan(sectionNamed(source, "plan"), cutter), cutter);
  for (const Section& section : source) {
    section.heading.choice(0, {"map", "plan", "wild", "warps", "signs", "objects", "hidden"});
    if (section.name() == "wild")
      map.wild = section;
    else if (section.name() != "map" && section.name() != "plan")
      readList(map, section);
  }
  return map;
}

}  // namespace kirvane::cartridge
