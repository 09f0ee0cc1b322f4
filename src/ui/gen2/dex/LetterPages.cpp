/*
 * Turns through the letter forms recorded in a save and shows them on two pages, an album with a
 * grid and a printer of stamps. Both pages own a CaughtLetters, which keeps the list, the place in
 * it and the picture of that place in step. Their updates move it by the buttons pressed, and
 * their draws only read it.
 */
#include "ui/gen2/dex/LetterPages.h"

#include "base/Numbers.h"
#include "core/Strings.h"
#include "kirvane/gen2/Glyphid.h"

namespace kirvane::gen2 {

CaughtLetters::CaughtLetters(const Table& data, const Save& save) : data_(data) {
  // Entries for which Glyphid::index gives nothing are left out, so letters_ can be shorter than
  // the save's list.
  for (const Value& one : ListOf<Value>(Glyphid::dex(save)))
    if (const auto letter = Glyphid::index(one)) letters_.push_back(*letter);
  turn(0);
}

void CaughtLetters::turn(int way) {
  // A step of 0 loads a picture only while there is none, so the pages can pass 0 on idle frames
  // without loading it again.
  if (letters_.empty() || (way == 0 && picture_)) return;
  // The floored remainder wraps at both ends: of 5 letters, place 0 with a step of -1 gives 4.
  at_ = flooredMod(at_ + way, letters_.size());
  picture_ = MonPicture::ofSpecies(data_, Glyphid::SPECIES, "dex", {.letter = letter()});
}

void LetterAlbum::update(double) {
  if (!closes()) letters_.turn(pressed(Button::right) - pressed(Button::left));
}

void LetterAlbum::draw() {
  constexpr int PER_ROW = 9;
  drawCase();
  drawWindow({1, 1, 18, 15});
  letters_.picture().draw(letters_.picture().standingIn({52, 4}));
  Chrome::printCentered(Glyphid::word(letters_.letter()).value_or(""), 10, 8, colors_);
  drawTiles(RULE, {1, 9, 18, 1});
  int place = 0;
  for (int letter : letters_.all()) {
    // Whole division comes first: place 10 is column 1 of row 1, so it stands at 3.5 across and
    // 12.25 down.
    drawChoice(Glyphid::name(letter).value_or(""), 1.5 + place % PER_ROW * 2, 10.5 + place / PER_ROW * 1.75, 1,
               letter == letters_.letter());
    place++;
  }
  drawFooter(Strings::get("%d OF %d LETTERS", place, Glyphid::NUM_GLYPHID));
}

void GlyphidPrinter::update(double) {
  letters_.turn(pressed(Button::right) - pressed(Button::left));
  if (!pressedAOrB()) return;
  beep();
  tell("onDone"_n);
}

// A stamp in one ink, with its perforated edge, on an envelope's brown.
void GlyphidPrinter::draw() {
  constexpr ShadePalette INK{{{255, 251, 239}, {230, 189, 156}, {173, 82, 66}, {90, 33, 41}}};
  constexpr Rect STAMP{42, 8, 76, 82};
  Chrome::fill(Chrome::SCREEN.pixels(), INK, 1);
  Chrome::fill(STAMP, INK);
  // The holes are squares in the background's shade, one every 6 pixels along each edge.
  for (double x = STAMP.x + 4; x < STAMP.right() - 2; x += 6)
    for (double y : {STAMP.y, STAMP.bottom() - 2}) Chrome::fill({x, y, 2, 2}, INK, 1);
  for (double y = STAMP.y + 4; y < STAMP.bottom() - 2; y += 6)
    for (double x : {STAMP.x, STAMP.right() - 2}) Chrome::fill({x, y, 2, 2}, INK, 1);
  Chrome::fill({STAMP.x + 5, STAMP.y + 5, STAMP.width - 10, STAMP.height - 10}, INK, 2);
  Chrome::fill({STAMP.x + 7, STAMP.y + 7, STAMP.width - 14, STAMP.height - 14}, INK);
  letters_.picture().draw(letters_.picture().standingIn({52, 12}), false, INK);
  Chrome::printCentered(Glyphid::name(letters_.letter()).value_or(""), 10, 9, INK);
  Chrome::dialogue(Strings::get("Stamps: %d\nLEFT, RIGHT: turn", letters_.all().size()));
}

}  // namespace kirvane::gen2
