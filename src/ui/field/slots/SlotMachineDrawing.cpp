// The picture of the slot machine: counters above, the reels in the middle, and what they pay at both sides.
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "render/color/PaletteFX.h"
#include "render/font/Font.h"
#include "ui/field/slots/SlotMachine.h"
#include "ui/widgets/Lettering.h"
#include "ui/widgets/Sheet.h"
#include "ui/widgets/TilePlan.h"

namespace kirvane {

namespace {

// A window is two tiles wide and six high, room for three symbols of 16 pixels. Reel 2 starts at
// tile 6 + 3 * 2 = 12, with one tile of cabinet between it and reel 1.
constexpr TileBox reelWindow(int reel) {
  return {6 + 3 * reel, 4, 2, 6};
}

TilePlan cabinetOf(const Game& game) {
  return TilePlan(Data(game.data()).field().get("slotCabinet"_n));
}

}  // namespace

std::optional<PaletteZones> SlotMachine::sgbPalettes(Game& game) {
  const Table data = game.data();
  std::optional<PaletteZones> zones = PaletteFX::wholeNamed(data, "SLOTS1");
  const auto body = PaletteFX::zone(PaletteFX::pal(data, "SLOTS4"), 4, 3, 15, 11);
  if (!zones || !body) return zones;
  // Copied before the first push_back, which may move the zones and leave a reference into them
  // dangling. The reels take these colors back from the body that surrounds them, so their zones
  // have to follow the body's.
  const auto symbols = zones->front().colors;
  zones->push_back(*body);
  for (int reel = 0; reel < Reels::COUNT; reel++) {
    const Rect window = reelWindow(reel).pixels();
    zones->push_back({symbols, window.x, window.y, window.width, window.height});
  }
  return zones;
}

void SlotMachine::draw() {
  drawBlankPage();
  cabinetOf(game()).draw();
  for (int reel = 0; reel < Reels::COUNT; reel++) drawReel(reel);
  drawWinningLine();
  drawLamps();
  drawPrizes();
  Graphics::setColor(BLACK);
  Font::draw(Strings::get("COINS"), 10, 8);
  // The case holds a prize before it is counted out, so the part still to come is taken off: 108
  // coins with 8 uncounted show as 100.
  drawEndingAt(std::to_string(coins() - uncounted_), 88, 8);
  drawEndingAt(Strings::get("BET %d", bet()), 150, 8);
  drawFooterBox(message());
  Graphics::setColor(WHITE);
}

void SlotMachine::drawSymbol(int symbol, Point at, const Rect& within) const {
  const Sheet symbols("assets/generated/slots/symbols.png");
  // Only the part inside `within` is drawn, and the source rectangle moves along with it. A symbol
  // at y 24 in a window that starts at 32 shows its lower 8 rows, taken from row 8 of the sheet.
  const Rect shown = intersection({at.x, at.y, SYMBOL, SYMBOL}, within);
  if (!symbols || shown.empty()) return;
  Graphics::setColor(WHITE);
  Graphics::draw(symbols.image(), {SYMBOL * symbol + shown.x - at.x, shown.y - at.y, shown.width, shown.height},
                 {shown.x, shown.y});
}

void SlotMachine::drawReel(int number) const {
  const Rect window = reelWindow(number).pixels();
  const int offset = reels_[number].offset;
  // Row -1 waits above the window and slides in as the offset grows. At offset 37 the reel stands
  // at symbol 37 / 16 = 2 and all rows are 5 pixels lower, so row -1 shows its last 5 pixels. At a
  // multiple of 16 it is clipped away entirely.
  for (int row = -1; row < Reels::ROWS; row++)
    drawSymbol(Reels::symbolAt(number, offset / SYMBOL, row), {window.x, window.y + row * SYMBOL + offset % SYMBOL},
               window);
}

// The symbols that won take turns with their shadows.
void SlotMachine::drawWinningLine() const {
  const std::optional<Reels::Win> win = works_.win();
  if (phase() != Phase::paying || !win || steps_ / 10 % 2) return;
  for (int reel = 0; reel < Reels::COUNT; reel++) {
    const Rect window = reelWindow(reel).pixels();
    const Point at{window.x, window.y + SYMBOL * win->line[reel]};
    Graphics::fill({at.x, at.y, SYMBOL, SYMBOL}, drawColor(PaletteFX::GRAYS[1]));
    drawSymbol(win->symbol, at, window);
  }
}

// One lamp at each end of each line that is played, and one beneath each reel that turns.
void SlotMachine::drawLamps() const {
  constexpr std::pair<double, int> LINES[] = {{24, 3}, {36, 2}, {52, 1}, {68, 2}, {80, 3}};  // y, and its bet
  const TilePlan cabinet = cabinetOf(game());
  // A bet of 2 lights the heights 36, 52 and 68, the three straight rows; the outer two, for the
  // diagonals, need 3.
  for (const auto& [y, needed] : LINES)
    for (const double x : {32, 120}) cabinet.drawTile(bet() >= needed ? 'O' : 'o', {x, y});
  // A lamp goes out as soon as its reel has a place to rest, even while the reel still rolls
  // towards it.
  for (int reel = 0; reel < Reels::COUNT; reel++)
    cabinet.drawTile(reels_[reel].rest ? 'o' : 'O', {reelWindow(reel).x(0) + 4.0, 88});
}

void SlotMachine::drawPrizes() const {
  for (int symbol = 0; symbol < std::ssize(Reels::PRIZES); symbol++) {
    // Even symbols go to the left column and odd ones to the right, two to a row: symbol 3 stands
    // around x 144 at y 24 + 24 * 1 = 48.
    const double middle = symbol % 2 ? 144 : 16, y = 24 + 24 * (symbol / 2);
    const std::string prize = std::to_string(Reels::PRIZES[symbol]);
    drawSymbol(symbol, {middle - SYMBOL / 2, y}, {0, 0, 160, 144});
    Graphics::setColor(BLACK);
    Font::draw(prize, middle - Font::width(prize) / 2, y + SYMBOL);
  }
}

}  // namespace kirvane
