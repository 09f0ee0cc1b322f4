/*
 * Plays eight acts one after another, picking the act and its own frame from the movie's frame
 * number. The constructor loads a set of scenery, objects and palettes for each act, and `draw`
 * hands that set to the act's drawing method through a member pointer. Those methods keep nothing
 * between frames: places, poses and fades are worked out from `now`, which starts at 0 in each
 * act. The cry is timed from the same table of lengths, so it moves along when an earlier act
 * changes.
 */
#include "ui/gen2/opening/BelmireIntro.h"

#include <algorithm>

#include "audio/Music.h"
#include "base/Numbers.h"

namespace kirvane::gen2 {

namespace {

enum ActNumber { ONE_LETTER, TWO_LETTERS, QUESTION, RUN, LEAP, FACE, ANSWER, WORD, ACT_COUNT };
constexpr int LETTER_WAKES = 50, SECOND_LETTER_WAKES = 90, FACE_CALLS = 90;
constexpr int ANSWER_BEGINS = 170, FRAMES_PER_ANSWER_LETTER = 22, ANSWER_PALES = 340, FIRST_ANSWER_PALETTE = 2;

}  // namespace

BelmireIntro::Set::Set(const Table& act)
    : scenery(Scenery::ofLayers(act)),
      objects(act.get("sprites"_n)),
      moreObjects(act.get("sprites1"_n)),
      background(palettesOf(act.table("palettes"_n).table("bg"_n))),
      coats(palettesOf(act.table("palettes"_n).table("obj"_n))) {
  // Brings the list to exactly eight palettes, with the default for those the record lacks, so
  // that an index up to 7 exists in each act.
  background.resize(8, Chrome::DEFAULT_BOX_PALETTE);
}

std::span<const BelmireIntro::Act> BelmireIntro::acts() {
  // In the order of ActNumber, as `draw` uses one index for an act and its set. The lengths add up
  // to 1920 frames.
  static constexpr Act ACTS[ACT_COUNT] = {
      {"glyphidA"_n, 140, &BelmireIntro::drawOneLetter}, {"glyphidHI"_n, 170, &BelmireIntro::drawTwoLetters},
      {"glyphids"_n, 230, &BelmireIntro::drawQuestion},  {"background"_n, 420, &BelmireIntro::drawRun},
      {"nymbrelJump"_n, 160, &BelmireIntro::drawLeap},   {"nymbrelClose"_n, 180, &BelmireIntro::drawFace},
      {"nymbrelBack"_n, 390, &BelmireIntro::drawAnswer}, {"belmireGlyphids"_n, 230, &BelmireIntro::drawWord}};
  return ACTS;
}

int BelmireIntro::framesBefore(size_t act) {
  int frames = 0;
  for (const Act& earlier : acts().first(act)) frames += earlier.frames;
  return frames;
}

BelmireIntro::BelmireIntro(Game& game, const Table& options) : Movie(game, options, framesBefore(ACT_COUNT)) {
  for (const Act& act : acts()) sets_.emplace_back(record().table("acts"_n).table(act.name));
}

void BelmireIntro::sound(int frame) {
  if (frame == 0) Music::play(game().data(), "Music_BelmireOpening", false);
  if (frame == framesBefore(FACE) + FACE_CALLS) cry("NYMBREL");
}

void BelmireIntro::draw() {
  // Frame 150 lies past the 140 of the first act, so `act` is 1 and `now` is 10. The loop ends in
  // the last act at the latest, because Movie stops one frame short of the whole length.
  size_t act = 0;
  while (frame() >= framesBefore(act + 1)) act++;
  const int now = frame() - framesBefore(act);
  const bool pales = act == WORD || (act == ANSWER && now >= ANSWER_PALES);
  const int shades = Faded::atEnds(now, acts()[act].frames, act < RUN ? 8 : 4);
  const Faded faded(pales ? shades : -shades);
  (this->*acts()[act].draw)(sets_[act], now);
}

// A ring of sparks, which are the first four tiles of the objects.
void BelmireIntro::drawPulse(const Set& set, Point middle, int age) const {
  // 64 steps make a full turn, and a quarter of it, 16, turns the sine into the cosine. The ring
  // grows from 14 to 69 pixels while the cell goes from 2 to 1 at age 19 and to 0 at 38. A
  // negative age draws nothing, so callers need not test for it.
  constexpr int SPARKS = 16, LASTS = 56;
  for (int one = 0; age >= 0 && age < LASTS && one < SPARKS; one++) {
    const int angle = one * 64 / SPARKS, radius = 14 + age;
    drawObject(set.objects, cellOf(2 - age * 3 / LASTS, 0, 8, 8),
               {middle.x - 4 + swing(angle + 16, radius), middle.y - 4 + swing(angle, radius)},
               paletteAt(set.coats, 0));
  }
}

void BelmireIntro::drawOneLetter(const Set& set, int now) const {
  set.scenery.draw(set.background, {.palettesShown = now < LETTER_WAKES ? 1 : 8, .skyShade = 3});
  drawPulse(set, {76, 76}, now - LETTER_WAKES);
}

void BelmireIntro::drawTwoLetters(const Set& set, int now) const {
  const int shown = now < LETTER_WAKES ? 1 : now < SECOND_LETTER_WAKES ? 2 : 8;
  set.scenery.draw(set.background, {.palettesShown = shown, .skyShade = 3});
  drawPulse(set, {44, 76}, now - LETTER_WAKES);
  drawPulse(set, {116, 76}, now - SECOND_LETTER_WAKES);
}

void BelmireIntro::drawQuestion(const Set& set, int now) const {
  // The added 4 keeps the bob between 0 and 8, so the view does not rise above the top of the
  // scenery.
  set.scenery.draw(set.background, {.corner = {16 + 64 * eased(progress(now, 30, 190)), 4. + swing(now / 2, 4)}});
}

// The runner has two rows of two poses. The further objects are two small monsters, a row of four poses each.
void BelmireIntro::drawRun(const Set& set, int now) const {
  constexpr int FIRST_TREE_ROW = 5, FIRST_NEAR_ROW = 12, SPEED = 4, PASSES = 150, CAMERA_FOLLOWS = 200;
  // The near rows move 4 pixels for each pixel of the trees, and the rows before 5 stand still:
  // 100 frames after the camera starts, these are 400, 100 and 0 pixels.
  const int run = std::max(0, now - CAMERA_FOLLOWS);
  const Scenery::View view{.shift = [&](int row) {
    return row >= FIRST_NEAR_ROW ? -SPEED * run : row >= FIRST_TREE_ROW ? -run : 0;
  }};
  set.scenery.draw(set.background, view);

  for (int one = 0; one < 2; one++) {
    // The second monster is startled at frame 130, 20 before the first. The leap lasts 32 frames,
    // half a turn of `swing`, so it ends back on the ground.
    const int startled = now - PASSES + 20 * one;
    const int pose = startled < 0 ? now / 30 % 2 : startled < 32 ? 2 : 3;
    drawObject(set.moreObjects, cellOf(pose, one, 32, 32),
               {20. + 76 * one + SPEED * run, 88. - (pose == 2 ? swing(startled, 14) : 0)},
               paletteAt(set.coats, 1 + one), one == 0);
  }
  // From 170, off the right edge, to 48 by frame 200, and towards -82 at the end, where the 64
  // pixels of the picture are out of sight.
  const double x = 170 - 122 * progress(now, PASSES - 50, CAMERA_FOLLOWS) - 130 * progress(now, 370, 420);
  const int pose = now / 6 % 4;
  drawObject(set.objects, cellOf(pose % 2, pose / 2, 64, 48), {x, 98}, paletteAt(set.coats, 0));
  set.scenery.drawFront(set.background, view);

  constexpr int SWAYS[] = {0, 1, 0, 2};
  const TileSheet grass(record().get("grassFrames"_n));
  for (double left = flooredMod((SPEED + 1) * run, 32) - 32; left < Fit::WIDTH; left += 32)
    drawObject(grass, cellOf(SWAYS[now / 10 % 4], 0, 32, 8), {left, 136}, paletteAt(set.background, 1));
}

// Two poses of a letter from behind begin the objects, and tile $80 is a tuft.
void BelmireIntro::drawLeap(const Set& set, int now) const {
  constexpr int TUFT = 0x80;
  const Scenery::View view{.corner = {0, -20 * (1 - eased(progress(now, 0, 110)))}};
  set.scenery.draw(set.background, view);
  for (int one = 0; one < 4; one++)
    drawObject(set.objects, cellOf((now / 10 + one) % 2, 0, 24, 24),
               {8. + 40 * one, 122. + swing(now + 16 * one, 3) - 5 * (one % 3 == 0)}, paletteAt(set.coats, 0));
  // Drawn after the letters, so that the front of the scenery and then the tufts cover them.
  set.scenery.drawFront(set.background, view);
  const Chrome::Colors bound(paletteAt(set.background, 0));
  set.objects.fill(TUFT, {0, TileBox::ROWS - 1, TileBox::COLUMNS, 1});
}

void BelmireIntro::drawFace(const Set& set, int now) const {
  set.scenery.draw(set.background, {.corner = {80 * eased(progress(now, 0, FACE_CALLS - 10)), 0}});
}

void BelmireIntro::drawAnswer(const Set& set, int now) const {
  // One letter at frame 170, two at 192, and the sixth, which has the last palette, at 280.
  const int letters = now < ANSWER_BEGINS ? 0 : 1 + (now - ANSWER_BEGINS) / FRAMES_PER_ANSWER_LETTER;
  std::vector<ShadePalette> palettes = set.background;
  for (size_t one = FIRST_ANSWER_PALETTE; one < palettes.size(); one++)
    palettes[one] = Chrome::palette(fade(one % 2 ? "glyphidAppear2"_n : "glyphidAppear"_n));
  if (now >= ANSWER_PALES) {
    const int step = std::min(1 + (now - ANSWER_PALES) / 5, 8);
    palettes.assign(palettes.size(), Chrome::palette(fade("toWhite"_n).get(step)));
  }
  set.scenery.draw(palettes, {.corner = {0, 112 * (1 - eased(progress(now, 70, ANSWER_BEGINS + 10)))},
                              .palettesShown = FIRST_ANSWER_PALETTE + letters,
                              .skyShade = 2});
}

// Each letter has a palette, whose two dark colours come out of the white at their own paces.
void BelmireIntro::drawWord(const Set& set, int now) const {
  constexpr int BEGINS = 24, FRAMES_PER_LETTER = 12, STEPS = 16;
  std::vector<ShadePalette> palettes = set.background;
  int shown = 1;
  for (int age = now - BEGINS; age >= 0 && shown < std::ssize(palettes); age -= FRAMES_PER_LETTER, shown++) {
    const int step = std::min(1 + age / 2, STEPS);
    // A letter starts as a copy of the first palette, whose colours also serve where the fade has
    // none. At frame 36 the first letter is at age 12 and step 7, and the second at age 0 and step
    // 1.
    ShadePalette& letter = palettes[shown] = palettes[0];
    letter[2] = readRgb(fade("wordSlow"_n).get(step)).value_or(letter[2]);
    letter[3] = readRgb(fade("wordFast"_n).get(step)).value_or(letter[3]);
  }
  set.scenery.draw(palettes, {.palettesShown = shown});
}

}  // namespace kirvane::gen2
