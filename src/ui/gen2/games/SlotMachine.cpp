/*
 * Plays rounds of the slot machine: perform takes a stake, spins and pays until the player leaves
 * or has no coins. It waits between steps, while eachFrame turns the reels and draw shows the
 * state they share. spin gives a turning reel its resting place; eachFrame clears turning there,
 * which is what spin waits for. win_ is set for the length of celebrate, and makes the winning
 * symbols blink and the actors appear.
 */
#include "ui/gen2/games/SlotMachine.h"

#include "core/Strings.h"

namespace kirvane::gen2 {

namespace {

// The cartridge has no colours for this screen.
constexpr ShadePalette CABINET_COLORS{{{255, 255, 255}, {247, 206, 107}, {181, 58, 74}, {41, 20, 33}}};
constexpr ShadePalette UNLIT_LAMPS{{{255, 255, 255}, {123, 41, 58}, {181, 58, 74}, {41, 20, 33}}};
constexpr Rgb SYMBOL_COLORS[][2] = {{{255, 230, 90}, {239, 123, 41}},  {{247, 239, 173}, {140, 132, 214}},
                                    {{255, 222, 222}, {230, 66, 82}},  {{181, 222, 247}, {66, 132, 206}},
                                    {{148, 214, 107}, {156, 66, 156}}, {{239, 230, 206}, {82, 165, 115}}};
constexpr int SYMBOL_SIDE = 16, PIXELS_PER_FRAME = 4, REEL_TOP = 32;

}  // namespace

SlotMachine::SlotMachine(Game& game, const Table& options) : GamePage(game, options, "slots"_n, CABINET_COLORS) {
  for (int number = 0; number < Reels::COUNT; number++) reels_[number].pixels = (2 + 5 * number) * SYMBOL_SIDE;
}

void SlotMachine::eachFrame() {
  for (Reel& reel : reels_) {
    if (reel.turning) reel.pixels += PIXELS_PER_FRAME;
    // Compares for equality, so a resting place has to be a multiple of 4 ahead of the reel, as
    // whole symbols are. The count wraps here and not while turning, since a wrapped count could
    // miss a target beyond the reel's length.
    if (reel.restsAt == reel.pixels) reel = {reel.pixels % (Reels::LENGTH * SYMBOL_SIDE)};
  }
}

void SlotMachine::perform() {
  while (takeStake()) {
    spin();
    if (const auto win = works_.win()) {
      celebrate(*win);
    } else {
      status_ = Strings::get("Not this time.");
      pause(30);
    }
    if (coins() == 0) return then().say(Strings::get("That was your last\ncoin…"));
  }
}

bool SlotMachine::takeStake() {
  const std::vector<std::string> labels{Strings::get("3 COINS"), Strings::get("2 COINS"), Strings::get("1 COIN"),
                                        Strings::get("LEAVE")};
  status_.clear();
  for (;;) {
    // Rows count down from the highest stake: after a stake of 2 the cursor starts on row 2, and
    // before any stake on row 1. stake_ outlives the round, so its lamps stay lit during the
    // question.
    const int last = stake_ > 0 ? Reels::MOST_COINS + 1 - stake_ : 1;
    const auto row =
        then().choose(Strings::get("How many coins?"), labels, {.tx = 10, .ty = 2, .tw = 10, .cursor = last});
    if (!row || *row > Reels::MOST_COINS) return false;
    if (!stake(Reels::MOST_COINS + 1 - *row)) continue;
    stake_ = Reels::MOST_COINS + 1 - *row;
    return true;
  }
}

void SlotMachine::spin() {
  works_.begin(stake_, false, gameRandom());
  status_ = Strings::get("A stops a reel.");
  play("Sfx_ReelTurn");
  for (Reel& reel : reels_) reel.turning = true;
  pause(16);
  for (Reel& reel : reels_) {
    until([this] { return pressed(Button::a); });
    // The next whole symbol is the earliest one asked for: at 96 pixels, 96 / 16 + 1 = 7 stands
    // for 112. A target of 96 would be left behind by the next step before it is compared.
    reel.restsAt = works_.stop(reel.pixels / SYMBOL_SIDE + 1) * SYMBOL_SIDE;
    until([&] { return !reel.turning; });
    play("Sfx_Bump");
  }
}

void SlotMachine::celebrate(const Reels::Win& win) {
  win_ = win;
  wonAt_ = frame();
  status_ = Strings::get("Three in a row!\n%d coins!", win.coins());
  play(win.symbol == 0 ? "Sfx_FirstPlace" : win.symbol == 1 ? "Sfx_SecondPlace" : "Sfx_ThirdPlace");
  pause(70);
  payOut(win.coins());
  pause(20);
  win_.reset();
}

void SlotMachine::draw() {
  constexpr TileBox CABINET{0, 0, 20, 12};
  constexpr std::pair<int, double> LAMPS[] = {{3, 24}, {2, 36}, {1, 52}, {2, 68}, {3, 80}};  // by the stake they need
  Chrome::clear(colors_);
  {
    const Chrome::Colors bound(colors_);
    drawBoard(CABINET);
  }
  for (const auto& [needs, y] : LAMPS) {
    for (double x : {24, 128}) {
      // The board is drawn lit above; here it is drawn again in dull colours, clipped to one lamp
      // of 8 by 8. A stake of 2 leaves the four lamps that need 3 unlit.
      if (needs <= stake_) continue;
      const Chrome::Clip lamp({x, y, 8, 8});
      const Chrome::Colors bound(UNLIT_LAMPS);
      drawBoard(CABINET);
    }
  }
  Chrome::printRight(std::to_string(coins()), 9, 0.625, colors_);
  Chrome::printRight(std::to_string(owed()), 18, 0.625, colors_);
  for (int number = 0; number < Reels::COUNT; number++) drawReel(number);
  drawActors();
  Chrome::dialogue(status_);
}

void SlotMachine::drawReel(int number) const {
  const TileSheet symbols(art().get("sheet2"_n));
  const int pixels = reels_[number].pixels;
  const double left = 40 + 32 * number;
  const Chrome::Clip window({left, REEL_TOP, SYMBOL_SIDE, Reels::ROWS * SYMBOL_SIDE});
  // Row -1 lies above the window and slides in as the reel turns: at 100 pixels the rows hang 4
  // lower, so that its last 4 lines show.
  for (int row = -1; row < Reels::ROWS; row++) {
    const int symbol = Reels::symbolAt(number, pixels / SYMBOL_SIDE, row);
    const Point at{left, 1. * REEL_TOP + row * SYMBOL_SIDE + pixels % SYMBOL_SIDE};
    if (win_ && win_->line[number] == row && frame() / 10 % 2) continue;
    if (!symbols) Chrome::print(std::to_string(symbol + 1), at.x / 8 + 0.5, at.y / 8 + 0.5);
    drawObject(symbols, cellOf(0, symbol, SYMBOL_SIDE, SYMBOL_SIDE), at,
               {colors_[0], SYMBOL_COLORS[symbol][0], SYMBOL_COLORS[symbol][1], colors_[3]});
  }
}

// Their sheet has two poses of a moth, four steps of a bird and its song, and an egg. The bird dances to any prize; the
// two highest draw the moth, and the very highest an egg.
void SlotMachine::drawActors() const {
  constexpr ShadePalette ACTOR_COLORS{{{255, 255, 255}, {255, 247, 222}, {214, 148, 74}, {41, 20, 33}}};
  enum Pose { MOTH = 0, BIRD = 2, BIRD_SINGS = 6, EGG = 7 };
  if (!win_) return;
  const TileSheet actors(art().get("sheet3"_n));
  const int age = frame() - wonAt_;
  // The bird comes in a pixel a frame for 26 frames; after that it sings and dances by turns of
  // 16.
  const double x = Fit::WIDTH - std::min(age, 26);
  drawObject(actors, cellOf(0, age > 26 && age / 16 % 2 ? BIRD_SINGS : BIRD + age / 4 % 4, 24, 32), {x, 57},
             ACTOR_COLORS);
  // The moth starts 40 pixels higher and sinks one a frame to its swinging height.
  if (win_->symbol <= 1)
    drawObject(actors, cellOf(0, MOTH + age / 6 % 2, 24, 32),
               {68. + swing(age / 3, 60), 6. + swing(age, 8) - std::max(0, 40 - age)}, ACTOR_COLORS);
  if (win_->symbol == 0 && age > 26)
    drawObject(actors, cellOf(0, EGG, 24, 32), {x + 7, 44. - swing(age % 32, 24)}, ACTOR_COLORS);
}

}  // namespace kirvane::gen2
