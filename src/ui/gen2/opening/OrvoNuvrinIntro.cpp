/*
 * Shows a lake, a meadow, three starters and a blaze, one after another, for 1920 frames in all.
 * `draw` finds the part from the movie's frame and passes on the frame within it, while `sound`
 * gets the movie's own number and so adds the start of the part. Places are worked out from the
 * frame and not stepped on from the last picture. Things that belong to the scenery subtract
 * `top`, the height of the view; those that stay with the viewer do not. The starters and the
 * blaze share the "fire" record and its ridge.
 */
#include "ui/gen2/opening/OrvoNuvrinIntro.h"

#include <algorithm>

#include "audio/Music.h"
#include "base/Numbers.h"

namespace kirvane::gen2 {

namespace {

constexpr int LAKE_FRAMES = 720, MEADOW_FRAMES = 600, STARTER_FRAMES = 100, BLAZE_FRAMES = 300, STARTERS_SHOWN = 3;
// Each part starts where the one before it ends, at 720, 1320 and 1620, so a changed length moves
// all that follows.
constexpr int MEADOW_BEGINS = LAKE_FRAMES, STARTERS_BEGIN = MEADOW_BEGINS + MEADOW_FRAMES;
constexpr int BLAZE_BEGINS = STARTERS_BEGIN + STARTERS_SHOWN * STARTER_FRAMES;

constexpr int CLIMB_BEGINS = 170, CLIMB_ENDS = 450, LEAP_FRAMES = 60;
// Frames of the lake. They come after CLIMB_ENDS because a leap is placed against the water line
// on the screen, which holds once the view has stopped rising.
constexpr int LEAPS[] = {500, 545, 610};
constexpr int BUBBLE_LIFTS = 250, BUBBLE_BURSTS = 490, DRAKE_ROARS = 110;

// The sheets of objects. That of the lake has a row of large cells, with two poses each of a fish and a snail, and
// below it one of small cells. That of the meadow has two rows of large cells.
constexpr double LARGE_CELL = 32, SMALL_CELL = 16;
// The numbers are columns, so the large cells and the small ones each count from 0.
enum LakeCell { FISH = 0, SNAIL = 2, MINNOW = 0, SPLASH = 2, AIR = 5 };
enum MeadowCell { HOPPER = 0, BIRD = 2, KITE = 0, BIG_BUBBLE = 2, BURST = 3 };

Rect smallLakeCell(int column) {
  return cellOf(column, 2, SMALL_CELL, SMALL_CELL);
}

Rect largeCell(int column, int row = 0) {
  return cellOf(column, row, LARGE_CELL, LARGE_CELL);
}

}  // namespace

OrvoNuvrinIntro::OrvoNuvrinIntro(Game& game, const Table& options)
    : Movie(game, options, BLAZE_BEGINS + BLAZE_FRAMES),
      lake_(Scenery::ofBlocks(record().table("water"_n))),
      meadow_(Scenery::ofBlocks(record().table("grass"_n))) {}

void OrvoNuvrinIntro::sound(int frame) {
  if (frame == 0) Music::play(game().data(), "Music_OrvoNuvrinOpening", false);
  if (frame == MEADOW_BEGINS + BUBBLE_BURSTS) play("Sfx_BallPoof");
  if (frame == BLAZE_BEGINS + DRAKE_ROARS) play("Sfx_Fire");
}

void OrvoNuvrinIntro::draw() {
  const int now = frame();
  if (now < MEADOW_BEGINS) return drawLake(now);
  if (now < STARTERS_BEGIN) return drawMeadow(now - MEADOW_BEGINS);
  if (now >= BLAZE_BEGINS) return drawBlaze(now - BLAZE_BEGINS);
  drawStarter((now - STARTERS_BEGIN) / STARTER_FRAMES, (now - STARTERS_BEGIN) % STARTER_FRAMES);
}

void OrvoNuvrinIntro::drawLake(int now) const {
  constexpr int SURFACE = 112, FIRST_WET_ROW = 11;
  const Table act = record().table("water"_n);
  const double depth = 16. * std::clamp(act.get("firstRow"_n).integer(), 0, 32);
  // The view rises from `depth` to 0 between frames 170 and 450, and `floor` keeps it on whole
  // pixels.
  const double top = std::floor(depth * (1 - eased(progress(now, CLIMB_BEGINS, CLIMB_ENDS))));
  const double dawn = progress(now, CLIMB_ENDS - 60, CLIMB_ENDS + 60);
  const int shades = Faded::atEnds(now, LAKE_FRAMES);
  const Faded faded(now < CLIMB_BEGINS ? -shades : shades);
  lake_.draw({blended(colors("waterBg"_n), colors("fennockBg"_n), dawn)},
             {.corner = {std::min(now, CLIMB_ENDS) / 10., top},
              .shift = [&](int row) { return row >= FIRST_WET_ROW && row < 36 ? swing(now / 2 + 7 * row, 2) : 0; }});

  const TileSheet objects(act.get("sprites"_n));
  const std::vector<ShadePalette> wet = palettesOf(record().table("palettes"_n).table("waterOb"_n));
  const int stroke = now / 12 % 2;
  drawObject(objects, largeCell(SNAIL + now / 24 % 2), {112 - now / 6., depth + 104 - top}, paletteAt(wet, 0));
  for (int one = 0; one < 7; one++) {
    const Point at{170 + one % 4 * 22. + one * 5 - now * 0.7,
                   depth + 18 + one * 23 % 52 + swing(now + 9 * one, 3) - top};
    drawObject(objects, smallLakeCell(MINNOW + (stroke + one) % 2), at, paletteAt(wet, 1));
  }
  for (int one = 0; one < 10; one++) {
    // A bubble climbs 3 pixels in 4 frames and starts again after 256, and the steps of 61 spread
    // the ten out. SURFACE is compared in the lake's own measure, before `top` is taken off.
    const double y = depth + 140 - flooredMod(now * 3 / 4 + one * 61, 256);
    if (y > SURFACE)
      drawObject(objects, smallLakeCell(AIR + one % 3), {one * 47 % 150 + 1. * swing(now + 20 * one, 3), y - top},
                 paletteAt(wet, 0));
  }
  // The fish swims in, and leads the way up.
  if (now < CLIMB_ENDS + 30) {
    // Not moved by `top`, so the fish stays in view while the lake sinks past it. It heads for x =
    // -36 at frame 480, which is beyond the left edge for a cell of 32 pixels.
    const double x =
        164 - 100 * eased(progress(now, 60, CLIMB_BEGINS + 40)) - 100 * progress(now, 400, CLIMB_ENDS + 30);
    drawObject(objects, largeCell(FISH + stroke), {x, 60 + 56 * progress(now, 300, CLIMB_ENDS) + swing(now, 4)},
               paletteAt(wet, 1));
  }
  for (size_t leap = 0; leap < std::size(LEAPS); leap++) {
    const int age = now - LEAPS[leap];
    // `part * (1 - part)` is at most a quarter, so the three leaps are 75, 87.5 and 100 pixels
    // high.
    const double from = 124 - 22. * (leap % 2) - 10 * leap, part = progress(age, 0, LEAP_FRAMES);
    if (age >= 0 && age < LEAP_FRAMES) {
      const Chrome::Clip overWater({0, 0, Fit::WIDTH, SURFACE + 8});
      drawObject(objects, largeCell(FISH + stroke),
                 {from - 70 * part, SURFACE + 8 - (300 + 50. * leap) * part * (1 - part)}, colors("fennockOb"_n));
    }
    // One splash at the start and one 6 frames before the landing. The second lasts until age 71,
    // longer than the leap, so both stand outside its test and its clip.
    for (const auto& [since, x] : {std::pair{age, from + 4}, {age - LEAP_FRAMES + 6, from - 58}})
      if (since >= 0 && since < 18)
        drawObject(objects, smallLakeCell(SPLASH + since / 6), {x, SURFACE - 6}, colors("fennockOb"_n));
  }
}

void OrvoNuvrinIntro::drawMeadow(int now) const {
  // The walk ends at 224, which is seven whole hops of 32 frames, so it stops on the ground and
  // not in the air.
  constexpr int GROUND_VIEW = 112, HOP_FRAMES = 32, FIRST_NEAR_ROW = 26, WALK_ENDS = BUBBLE_LIFTS - 26;
  const Faded faded(Faded::atEnds(now, MEADOW_FRAMES));
  const double lifted = eased(progress(now, BUBBLE_LIFTS, BUBBLE_BURSTS - 60)), top = GROUND_VIEW * (1 - lifted);
  const int walked = std::min(now, WALK_ENDS);
  meadow_.draw({colors("grassBg"_n)}, {.corner = {112 - walked / 2., top},
                                       .shift = [&](int row) { return row >= FIRST_NEAR_ROW ? -walked / 2 : 0; }});

  const TileSheet objects(record().table("grass"_n).get("sprites"_n));
  const ShadePalette coat = colors("grassOb"_n);
  drawObject(objects, largeCell(KITE + now / 14 % 2, 1), {16. + swing(now / 2, 6), 30. + swing(now, 3) - top}, coat);

  // It hops along, floats off in a bubble of its own, and a bird has a peck at that.
  const int hop = now < WALK_ENDS ? now % HOP_FRAMES : 0, falling = std::max(0, now - BUBBLE_BURSTS - 24);
  // The drift to the side stops at the burst. 24 frames later the fall begins, and it grows with
  // the square: 30 frames make 75 pixels.
  const Point at{76. + swing(std::max(0, std::min(now, BUBBLE_BURSTS) - BUBBLE_LIFTS) / 2, 8),
                 100 - 56 * lifted - swing(hop, 12) + falling * falling / 12.};
  drawObject(objects, largeCell(HOPPER + (now < BUBBLE_LIFTS && hop < 5)), at, coat);
  if (now >= BUBBLE_LIFTS - 10 && now < BUBBLE_BURSTS + 10) {
    const Graphics::Scope scope;
    // The doubled cell is 64 pixels wide, so 16 to the left and 16 up centre it on the 32 of the
    // hopper.
    Graphics::translate(std::floor(at.x) - 16, std::floor(at.y) - 16);
    Graphics::scale(2, 2);
    drawObject(objects, largeCell(now < BUBBLE_BURSTS ? BIG_BUBBLE : BURST, 1), {}, coat);
  }
  const double flown =
      progress(now, BUBBLE_BURSTS - 80, BUBBLE_BURSTS) - progress(now, BUBBLE_BURSTS, MEADOW_FRAMES) / 8;
  drawObject(objects, largeCell(BIRD + now / 5 % 2), {164 - 46 * flown, 24 + 18 * flown + swing(2 * now, 2)}, coat);
}

// The background's sheet has two poses of the drake in its upper half, and below them a strip of 5 tiles.
void OrvoNuvrinIntro::drawRidge(int scroll, const ShadePalette& sky) const {
  constexpr Rect RIDGE{0, 64, 128, 40};
  const TileSheet tiles(record().table("fire"_n).get("tiles"_n));
  for (double x = -flooredMod(scroll, RIDGE.width); x < Fit::WIDTH; x += RIDGE.width)
    drawObject(tiles, RIDGE, {x, 88}, sky);
  Chrome::fill({0, 128, Fit::WIDTH, 16}, sky, 3);
}

// Its picture lies on the sheet of objects column by column.
void OrvoNuvrinIntro::drawStarter(int which, int now) const {
  constexpr int FIRST_TILES[STARTERS_SHOWN] = {0x10, 0x29, 0x42}, SIDE = 5;
  const ShadePalette sky = Chrome::palette(record().table("palettes"_n).table("fireBg"_n).get(which + 1));
  const int way = which % 2 ? -1 : 1;
  const Faded faded(Faded::atEnds(now, STARTER_FRAMES, 3));
  Chrome::clear(sky);
  Chrome::fill({0, 0, Fit::WIDTH, 16}, sky, 3);
  drawRidge(-3 * way * now, sky);

  // This is 1 at the start, 0 from frame 26 to 78 and -1 at the end. So the first starter goes
  // from 180 through 60 to -60, and the second, whose `way` is -1, takes the opposite path.
  const double away = 1 - eased(progress(now, 0, 26)) - eased(progress(now, STARTER_FRAMES - 22, STARTER_FRAMES));
  const double left = std::floor(60 + way * (110 * away - (now - STARTER_FRAMES / 2) / 5.));
  const TileSheet objects(record().table("fire"_n).get("sprites"_n));
  const Chrome::Colors bound(blended(colors("startersOb"_n), sky, 0.6));
  for (int tile = 0; tile < SIDE * SIDE; tile++) {
    // Tile 7 is in column 1 and row 2. In a mirrored picture the columns are reversed as well,
    // here to 3, since mirroring a tile does not change its place.
    const int column = way > 0 ? tile / SIDE : SIDE - 1 - tile / SIDE;
    objects.draw(FIRST_TILES[which] + tile, left / TileBox::SIDE + column, 5 + tile % SIDE,
                 way > 0 ? TileSheet::upright : TileSheet::mirrored);
  }
}

// Four sizes of a flame lie below the starters.
void OrvoNuvrinIntro::drawBlaze(int now) const {
  constexpr Point MOUTH{70, 76};
  constexpr int FLAMES = 40, FLAME_EVERY = 4;
  const Table act = record().table("fire"_n);
  const ShadePalette sky = Chrome::palette(record().table("palettes"_n).table("fireBg"_n).get(STARTERS_SHOWN + 1));
  // With 3.99 the cut-off value ends at 3, where a full 4 would add one more step in the last
  // frames.
  const int glare = static_cast<int>(3.99 * progress(now, BLAZE_FRAMES - 70, BLAZE_FRAMES - 10));
  const Faded faded(now < DRAKE_ROARS ? -Faded::atEnds(now, BLAZE_FRAMES, 10) : glare);
  Chrome::clear(sky);
  drawRidge(now / 4, sky);
  const bool roars = now >= DRAKE_ROARS;
  const double sunk = 64 * (1 - eased(progress(now, 10, DRAKE_ROARS - 30)));
  drawObject(TileSheet(act.get("tiles"_n)), cellOf(roars, 0, 64, 64), {72. + (roars ? now / 2 % 2 : 0), 65 + sunk},
             sky);
  // Again over the strip that `drawRidge` has filled, since the drake, sunk by up to 64 pixels,
  // was drawn over it.
  Chrome::fill({0, 128, Fit::WIDTH, 16}, sky, 3);

  const TileSheet objects(act.get("sprites"_n));
  // From the youngest to the oldest, so that the older flames cover the younger. Each starts 4
  // frames after the one before, the last at frame 266.
  for (int one = FLAMES - 1; one >= 0; one--) {
    const int age = now - DRAKE_ROARS - one * FLAME_EVERY, angle = 35 + swing(one * 9, 9) + age / 8;
    if (age < 0 || age > 100) continue;
    drawObject(objects, {LARGE_CELL * std::min(age / 9, 3), 48, LARGE_CELL, LARGE_CELL},
               {MOUTH.x - 16 + swing(angle + 16, age + age / 4), MOUTH.y - 16 + swing(angle, age + age / 4)}, sky,
               (age / 4 + one) % 2);
  }
}

}  // namespace kirvane::gen2
