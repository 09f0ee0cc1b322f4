#include "ui/widgets/Lettering.h"

#include "base/text/Format.h"
#include "host/graphics/Graphics.h"
#include "render/font/Font.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

std::string labelText(const Value& label) {
  return label.kind() == Kind::number ? label.shown() : label.text();
}

std::string moneyText(double amount) {
  return formatText("¥%d", amount);
}

void drawBlankPage() {
  Graphics::setColor(WHITE);
  Graphics::fill(TileBox{0, 0, TileBox::COLUMNS, TileBox::ROWS}.pixels());
  Graphics::setColor(BLACK);
}

void drawEndingAt(std::string_view text, double right, double y) {
  Font::draw(text, right - Font::width(text), y);
}

void drawMoneyBox(double amount) {
  constexpr TileBox BOX{11, 0, 9, 3};
  BOX.draw();
  drawEndingAt(moneyText(amount), BOX.x(BOX.tw - 1), BOX.y(1));
}

std::vector<std::string> lastLines(std::string_view text) {
  std::vector<std::string> lines;
  for (TextPage& page : TextBox::paginate(text))
    for (TextLine& line : page) lines.push_back(std::move(line.text));
  if (lines.size() > 2) lines.erase(lines.begin(), lines.end() - 2);
  return lines;
}

void drawFooterBox(std::string_view text) {
  constexpr TileBox BOX = TextBoxGeometry{}.box;
  BOX.draw();
  int row = 0;
  for (const std::string& line : lastLines(text)) Font::draw(line, BOX.x(1), BOX.y(row += 2));
}

}  // namespace kirvane
