#include "Piece.h"

#include <algorithm>

namespace kirvane::cartridge {
namespace {

// The frames of a piece that joins, in their order. Behind them come those that take the place of the last one here and
// there.
enum Joint { ALONE, ACROSS, ALONG, CROSSING, INSIDE, JOINT_COUNT };

Role readRole(const Line& line, size_t word) {
  return Role(line.choice(word, {"solid", "floor", "grass", "door", "stairs", "counter", "ledge", "water", "bookshelf",
                                 "computer", "statue"}));
}

// Beyond the plan everything goes on as it is at the edge, so that paths and shores run into the next map.
char letterAt(const Plan& plan, int x, int y) {
  const std::string& row = plan[std::clamp<int>(y, 0, plan.size() - 1)];
  return row[std::clamp<int>(x, 0, row.size() - 1)];
}

Joint jointAt(const std::string& joins, const Plan& plan, int tileX, int tileY) {
  auto joined = [&](int dx, int dy) {
    return joins.find(letterAt(plan, tileX / 2 + dx, tileY / 2 + dy)) != joins.npos;
  };
  int dx = tileX % 2 ? 1 : -1;
  int dy = tileY % 2 ? 1 : -1;
  if (!joined(dx, 0)) return joined(0, dy) ? ALONG : ALONE;
  if (!joined(0, dy)) return ACROSS;
  return joined(dx, dy) ? INSIDE : CROSSING;
}

// Frames of two cells lie like bricks, each row beginning with the other half. Of five of them, each further frame
// shows in one.
int insideFrame(int x, int y, int columns, int frames) {
  const int brick = columns == 1 ? x : (x + y % 2) / 2, turn = (brick * 2 + y) % 5;
  return turn < frames - JOINT_COUNT ? JOINT_COUNT + turn : INSIDE;
}

std::vector<std::string> readColors(const Section& section, int width, int height) {
  std::vector<std::string> colors(width * height);
  for (const Line& line : section.all("color")) {
    bool whole = line.size() == 2;
    int left = whole ? 0 : line.number(2, 0, width - 1), top = whole ? 0 : line.number(3, 0, height - 1);
    int across = whole ? width : line.number(4, 1, width - left),
        down = whole ? height : line.number(5, 1, height - top);
    for (int y = top; y < top + down; y++) std::fill_n(&colors[y * width + left], across, line.word(1));
  }
  return colors;
}

}  // namespace

Piece::Piece(const Section& section, const std::vector<std::string>& kindNames)
    : heading(section.heading),
      picture(readPicture(section, {"is", "at", "joins", "tile", "block", "color", "felled", "carries"})) {
  if (heading.word(1).size() != 1) heading.fail("one letter stands for a piece");
  letter = heading.word(1)[0];
  if (picture.width % CELL_PIXELS != 0 || picture.height % CELL_PIXELS != 0) {
    heading.fail("a piece is made of whole cells, 16 pixels each way");
  }
  roles.assign(columns() * rows(), Role::solid);
  kinds.resize(roles.size());
  const auto describe = [&](size_t cell, const Line& line, size_t word) {
    kindNames.empty() ? void(roles[cell] = readRole(line, word)) : void(kinds[cell] = line.choice(word, kindNames));
  };
  for (size_t cell = 0; section.find("is") && cell < roles.size(); cell++) describe(cell, section.line("is"), 1);
  for (const Line& line : section.all("at")) {
    describe(line.number(2, 0, rows() - 1) * columns() + line.number(1, 0, columns() - 1), line, 3);
  }
  colors = readColors(section, columns() * 2, rows() * 2);
  if (const Line* line = section.find("joins")) {
    if (columns() > 2 || rows() < JOINT_COUNT) line->fail("a piece that joins has five frames of one cell or two");
    joins = line->word(1);
  }
  for (const Line& line : section.all("tile")) {
    fixedTiles.push_back(
        {line.number(1, 0, columns() * 2 - 1), line.number(2, 0, rows() * 2 - 1), uint8_t(line.number(3, 0, 254))});
  }
  if (const Line* line = section.find("felled")) felled = line->word(1)[0];
  if (const Line* line = section.find("carries")) {
    line->choice(1, {"up", "down", "left", "right", "nowhere"});
    carries = line->word(1);
  }
  if (const Line* line = section.find("block")) fixedBlock = line->number(1);
}

int Piece::cellShownAt(const Plan& plan, int tileX, int tileY) const {
  int x = tileX / 2, y = tileY / 2;
  if (!joins.empty()) {
    const Joint joint = jointAt(joins, plan, tileX, tileY);
    const int frame = joint == INSIDE ? insideFrame(x, y, columns(), rows()) : joint;
    return frame * columns() + (x + y) % columns();
  }
  // A large piece begins where its letter does, and repeats for as long as the letter goes on.
  int left = x, top = y;
  while (left > 0 && plan[y][left - 1] == letter) left--;
  while (top > 0 && plan[top - 1][x] == letter) top--;
  return (y - top) % rows() * columns() + (x - left) % columns();
}

bool Piece::isCutOffAt(const Plan& plan, int x, int y) const {
  if (!joins.empty()) return false;
  auto shows = [&](size_t atX, size_t atY, int cell) {
    return atY < plan.size() && atX < plan[atY].size() && plan[atY][atX] == letter &&
           cellShownAt(plan, atX * 2, atY * 2) == cell;
  };
  int cell = cellShownAt(plan, x * 2, y * 2);
  return (cell % columns() + 1 < columns() && !shows(x + 1, y, cell + 1)) ||
         (cell / columns() + 1 < rows() && !shows(x, y + 1, cell + columns()));
}

}  // namespace kirvane::cartridge
