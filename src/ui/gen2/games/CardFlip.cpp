/*
 * Runs the card game's page: the player pays a stake, picks one of two cards, bets on a field of
 * the table and sees the card turned. perform() repeats playRound() and has the deck shuffled when
 * it is used up, while CardTable decides what was drawn, what can still win and what it pays.
 * steer() handles both choices, leaving the meaning of a step to the function passed in. stage_
 * links the script to the drawing, which takes from it which cards and markers to show.
 */
#include "ui/gen2/games/CardFlip.h"

#include <algorithm>

#include "core/Strings.h"

namespace kirvane::gen2 {

namespace {

// The cartridge has no colours for this screen.
constexpr ShadePalette BAIZE_COLORS{{{255, 255, 247}, {230, 214, 148}, {49, 123, 82}, {20, 41, 33}}};
constexpr ShadePalette MARKER_COLORS{{{255, 255, 247}, {255, 230, 90}, {222, 58, 49}, {165, 24, 33}}};
// These are the two middle shades of each suit; suitColors() adds the lightest and darkest from
// the baize.
constexpr Rgb SUIT_COLORS[CardTable::SUITS][2] = {{{255, 230, 90}, {239, 123, 41}},
                                                  {{247, 239, 173}, {140, 132, 214}},
                                                  {{255, 222, 222}, {230, 66, 82}},
                                                  {{181, 222, 247}, {66, 132, 206}}};
constexpr TileBox BETTING_TABLE{9, 0, 11, 12};
// The rows of the second sheet, below the four suits, and the tiles of the third.
constexpr Rect CARD_BACK{0, 64, 24, 32}, CARD_FACE{0, 96, 24, 32}, CARD_EDGE{0, 128, 24, 32};
// The values are columns in the third sheet.
enum CardMark { CHIP, CROSS };

ShadePalette suitColors(int suit) {
  return {BAIZE_COLORS[0], SUIT_COLORS[suit][0], SUIT_COLORS[suit][1], BAIZE_COLORS[3]};
}

Rect fieldOf(const CardTable::Bet& bet) {
  constexpr int HEADS = CardTable::Bet::HEADS;
  // Starts from a field for cards, two tiles wide for each suit and one tile high for each number.
  // Column 3 and row 4 mean suit 1 and number 2, which gives tile 14, 7 and a size of 2 by 1.
  TileBox field{BETTING_TABLE.tx + 3 + 2 * bet.firstSuit(), 5 + bet.firstNumber(), 2 * bet.suits(), bet.numbers()};
  // A heading takes over one axis and keeps the other. Column 0 and row 4 cover numbers 2 and 3,
  // so the field is at tile 10, 7 and is 1 by 2.
  if (bet.column < HEADS) field = {BETTING_TABLE.tx + 1 + bet.column, field.ty, 1, field.th};
  if (bet.row < HEADS) field = {field.tx, 2 + bet.row, field.tw, 1 + bet.row};
  return field.pixels();
}

}  // namespace

CardFlip::CardFlip(Game& game, const Table& options) : GamePage(game, options, "cardFlip"_n, BAIZE_COLORS) {}

void CardFlip::perform() {
  // The deck holds only zeros until it is first shuffled.
  table_.shuffle(Dice());
  // The stake is taken only after a yes, and the game also ends if stake() returns false.
  while (then().ask(Strings::get("A round is %d\ncoins. Play?", +CardTable::STAKE)) && stake(CardTable::STAKE)) {
    playRound();
    // Twelve rounds use all 24 cards, so the shuffle has to come before a thirteenth, which would
    // read past the deck.
    if (table_.round() < CardTable::ROUNDS) continue;
    table_.shuffle(Dice());
    then().say(Strings::get("The cards are\nshuffled anew."));
  }
}

void CardFlip::steer(Stage stage, const std::function<void(int, int)>& move) {
  stage_ = stage;
  // A step of nothing lets the function set its status text before the first button is pressed.
  move(0, 0);
  // The pause comes before the first look at A, so the press that ended the step before does not
  // end this one too.
  for (pause(1); !pressed(Button::a); pause(1))
    move(pressed(Button::right) - pressed(Button::left), pressed(Button::down) - pressed(Button::up));
  beep();
}

void CardFlip::playRound() {
  status_ = Strings::get("Pick a card.");
  steer(Stage::picking, [&](int right, int) { picked_ = std::clamp(picked_ + right, 0, 1); });
  // The bet of the last round stays as long as it can still win.
  if (!table_.canWin(bet_)) bet_ = table_.firstThatCanWin();
  // A on a field whose cards were all seen only starts the betting again.
  do {
    steer(Stage::betting, [&](int right, int down) {
      // Left and right come first, so that the marker does not move diagonally.
      bet_ = bet_.moved(right, right == 0 ? down : 0);
      status_ = table_.canWin(bet_) ? Strings::get("What is it?\nThis pays %d.", bet_.prize())
                                    : Strings::get("That has been\nout already.");
    });
  } while (!table_.canWin(bet_));
  stage_ = Stage::turning;
  play("Sfx_Swap");
  pause(10);
  // The card is set before the stage that shows its face.
  card_ = table_.turn(picked_);
  stage_ = Stage::turned;
  const bool won = bet_.covers(card_);
  status_ = won ? Strings::get("So it is!\n%d coins!", bet_.prize()) : Strings::get("Not this time.");
  play(won ? "Sfx_ThirdPlace" : "Sfx_Denied");
  pause(50);
  if (won) payOut(bet_.prize());
  waitForPress();
  stage_ = Stage::empty;
  status_.clear();
}

void CardFlip::draw() {
  Chrome::fill(Chrome::SCREEN.pixels(), colors_, 2);
  drawTable();
  drawCards();
  for (int round = 0; round < CardTable::ROUNDS; round++)
    drawObject(TileSheet(art().get(round < table_.round() ? "off"_n : "on"_n)),
               {8. + round % 6 * 10, 4. + round / 6 * 9}, colors_);
  Chrome::box(0, 9, 9, 3);
  Chrome::printRight(std::to_string(coins()), 8, 10);
  drawObject(TileSheet(art().get("sheet3"_n)), cellOf(0, CHIP, 8, 8), {12, 80}, MARKER_COLORS);
  Chrome::dialogue(status_);
}

void CardFlip::drawTable() const {
  constexpr int HEADS = CardTable::Bet::HEADS;
  {
    const Chrome::Colors bound(colors_);
    drawBoard(BETTING_TABLE);
  }
  const TileSheet marks(art().get("sheet3"_n));
  for (int suit = 0; suit < CardTable::SUITS; suit++) {
    {
      // The whole board is drawn again in each suit's colours, but the clip lets only that suit's
      // heading through.
      const Chrome::Clip heading(fieldOf({HEADS + suit, 1}));
      const Chrome::Colors bound(suitColors(suit));
      drawBoard(BETTING_TABLE);
    }
    for (int number = 0; number < CardTable::NUMBERS; number++) {
      const Rect field = fieldOf({HEADS + suit, HEADS + number});
      // Crosses mark turned cards only; the one left lying in a round gets none.
      if (table_.wasSeen({suit, number})) drawObject(marks, cellOf(0, CROSS, 8, 8), {field.x + 4, field.y}, colors_);
    }
  }
  // This relies on the order of Stage: before betting there is no marker, during it the cursor,
  // and afterwards a chip in the middle of the field.
  if (stage_ < Stage::betting) return;
  const Rect field = fieldOf(bet_);
  if (stage_ == Stage::betting) return drawCursor(field);
  drawObject(marks, cellOf(0, CHIP, 8, 8), {field.x + field.width / 2 - 4, field.y + field.height / 2 - 4},
             MARKER_COLORS);
}

void CardFlip::drawCards() const {
  const TileSheet cards(art().get("sheet2"_n));
  for (int one = 0; one < 2 && stage_ != Stage::empty; one++) {
    const Point at{8. + 32 * one, 30};
    // Once the choice is made, only the picked card stays on the table.
    if (one != picked_ && stage_ != Stage::picking) continue;
    drawObject(cards,
               stage_ == Stage::turned    ? CARD_FACE
               : stage_ == Stage::turning ? CARD_EDGE
                                          : CARD_BACK,
               at, colors_);
    if (stage_ == Stage::picking && one == picked_) drawCursor({at.x, at.y, CARD_BACK.width, CARD_BACK.height});
    if (stage_ != Stage::turned) continue;
    drawObject(cards, cellOf(0, card_.suit, 16, 16), {at.x + 4, at.y + 13}, suitColors(card_.suit));
    Chrome::print(std::to_string(card_.number + 1), at.x / 8 + 1, at.y / 8 + 0.5, colors_);
  }
}

void CardFlip::drawCursor(const Rect& around) const {
  // The shade changes between 2 and 3 every 12 frames.
  const int shade = 2 + frame() / 12 % 2;
  for (double y : {around.y - 1, around.bottom()})
    Chrome::fill({around.x - 1, y, around.width + 3, 2}, MARKER_COLORS, shade);
  // The fields of the last suit reach the screen's right edge, so their right bar is held two
  // pixels inside it.
  for (double x : {around.x - 1, std::min(around.right(), Fit::WIDTH - 2.)})
    Chrome::fill({x, around.y, 2, around.height}, MARKER_COLORS, shade);
}

}  // namespace kirvane::gen2
