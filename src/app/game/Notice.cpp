/*
 * Shows lines of text in a box at the top left until their time runs out. A new text replaces the
 * old one and its remaining time.
 */
#include "app/game/Notice.h"

#include <sstream>
#include <utility>

#include "host/graphics/Graphics.h"
#include "render/font/Font.h"

namespace kirvane {

namespace {
constexpr double SECONDS_A_LINE = 2;
constexpr int TILE = 8, COLUMNS = 20;
}  // namespace

void Notice::show(const std::string& lines) {
  lines_.clear();
  std::istringstream rest(lines);
  for (std::string line; std::getline(rest, line);) lines_.push_back(line);
  // Two lines stand for 4 seconds; an empty text gets none and isn't drawn.
  secondsLeft_ = SECONDS_A_LINE * static_cast<double>(lines_.size());
}

void Notice::update(double realSeconds) {
  // Stops at exactly 0, which `draw` tests for.
  secondsLeft_ = std::max(0.0, secondsLeft_ - realSeconds);
}

void Notice::draw() const {
  if (secondsLeft_ == 0) return;
  const Graphics::Scope scope;
  Graphics::setColor(WHITE);
  // Two lines need a box 5 tiles high, with the text at y 8 and 24.
  Font::drawBox(0, 0, COLUMNS, 2 * static_cast<int>(lines_.size()) + 1);
  Graphics::setColor(BLACK);
  double y = TILE;
  for (const std::string& line : lines_) Font::draw(line, TILE, std::exchange(y, y + 2 * TILE));
}

}  // namespace kirvane
