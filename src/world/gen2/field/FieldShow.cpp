/*
 * Shows a field action over a number of frames. play picks the sounds and the motion by id, and
 * its helpers rewrite the specks or the flyer for one frame and then wait for that frame to pass.
 * draw only paints what those members hold at the moment, so each helper empties them when it
 * ends, or the last picture would stay on the map. The caller's effect runs once in the course of
 * the show, at a point that depends on the action.
 */
#include "world/gen2/field/FieldShow.h"

#include <numbers>

#include "audio/Sound.h"
#include "core/Game.h"
#include "render/color/GbcPalette.h"
#include "ui/gen2/MonPicture.h"
#include "world/gen2/MapEffects.h"
#include "world/gen2/Movements.h"
#include "world/gen2/Routines.h"
#include "world/gen2/Sounds.h"
#include "world/gen2/picture/MapColors.h"

namespace kirvane::gen2 {

namespace {

// In the order of the specks. A digit is a shade of the object palette.
struct SpeckArt {
  int palette;
  // Six rows of six characters, and draw relies on the square. A dot is left unpainted, so the map
  // shows through.
  std::array<std::string_view, 6> rows;
};
constexpr int RED_OBJECTS = 0, BLUE_OBJECTS = 1, ROCK_OBJECTS = 7;
constexpr SpeckArt SPECK_ART[] = {
    {MapColors::TREE_PALETTE, {"...333", ".33223", "322023", "320223", "32233.", "333..."}},
    {ROCK_OBJECTS, {"..33..", ".3113.", "311123", "312223", ".3223.", "..33.."}},
    {BLUE_OBJECTS, {"..2...", ".202..", "20002.", "20002.", ".222..", "......"}},
    {RED_OBJECTS, {"..22..", ".2002.", "20012.", "2012..", ".22...", "......"}}};

// The angle is in whole turns, so 0.25 is a quarter. As y grows downwards, that quarter lies below
// the centre. A flattened below 1 squashes the circle into an ellipse seen at a slant.
Point onCircle(double turns, double radius, double flattened = 1) {
  const double angle = 2 * std::numbers::pi * turns;
  return {radius * std::cos(angle), flattened * radius * std::sin(angle)};
}

// Four specks start a quarter turn apart. Over the 32 frames of a cut the radius grows from 3 to 3
// + 0.6 * 31 = 21.6 pixels.
Point whirlOutwards(int number, int frame) {
  return onCircle(number / 4.0 + frame / 48.0, 3 + 0.6 * frame);
}

// The radius shrinks from 14 to 14 - 47 / 4.0 = 2.25 in the 48 frames it is played for. It would
// reach zero at frame 56, and beyond that the specks would come out on the other side.
Point whirlInwards(int number, int frame) {
  return onCircle(number / 6.0 - frame / 20.0, 14 - frame / 4.0, 0.7);
}

// The remainder spreads four specks sideways, from -1.5 to 1.5, and the whole division gives the
// second four a weaker launch. The first four rise until about frame 9 and are level again at 19,
// as 0.1 * 19 - 1.9 is 0; the second four are level at 13.
Point burstAndFall(int number, int frame) {
  return {(number % 4 - 1.5) * frame * 0.6, frame * (0.1 * frame - 1.9 + 0.6 * (number / 4))};
}

// Only the y of the circle is used, as a sway of 3 pixels to either side every 24 frames. The
// numbers 0, 1 and 2 hang at -7, 0 and 7, and the middle one starts 3 pixels lower.
Point flutterDown(int number, int frame) {
  return {7.0 * (number - 1) + onCircle((frame + 9 * number) / 24.0, 3).y, 0.45 * frame - 10 + 3 * (number % 2)};
}

Point waftAway(int number, int frame) {
  const Point around = onCircle(number / 8.0 + frame / 90.0, 4 + 0.8 * frame, 0.8);
  return {around.x, around.y - 0.15 * frame};
}

}  // namespace

// Keeps the earlier value instead of assuming false, so rods can be nested: when the inner one
// ends, the outer one is still held out.
FieldShow::Rod::Rod(World& world) : world_(world), before_(std::exchange(world.routines().fishing, true)) {}

FieldShow::Rod::~Rod() {
  world_.routines().fishing = before_;
}

void FieldShow::play(Sequence& then, FieldMoves::Id id, const Monster& user, const std::function<void()>& effect) {
  using Id = FieldMoves::Id;
  const Sounds& sounds = world_.sounds();
  MapEffects& effects = world_.effects();
  // The effect is optional, and calling an empty std::function would throw.
  const auto change = [&] {
    if (effect) effect();
  };
  const auto jolt = [&](const char* sound, int frames) {
    sounds.play(sound);
    effects.earthquake(0, frames);
  };
  switch (id) {
    case Id::cut:
      sounds.play("Sfx_Cut");
      world_.wait(then, 8);
      change();
      return scatter(then, Speck::leaf, 4, 32, true, whirlOutwards);
    case Id::flash:
      sounds.play("Sfx_Beam");
      effects.fadeOut(MapEffects::Tint::white);
      // Twice the length of the fade, so that the change happens behind a screen that is already
      // white.
      world_.wait(then, 2 * MapEffects::FADE_FRAMES);
      change();
      effects.fadeIn(MapEffects::Tint::white);
      return world_.wait(then, MapEffects::FADE_FRAMES);
    case Id::rockSmash:
      jolt("Sfx_Rocks", 16);
      world_.wait(then, 16);
      change();
      return scatter(then, Speck::shard, 8, 20, true, burstAndFall);
    case Id::fly:
      // takeOff leaves the player hidden and land shows them again, so the change in between can
      // move them unseen.
      takeOff(then, user);
      change();
      return land(then, user);
    case Id::dig:
    case Id::teleport:
    case Id::rope:
      sounds.play("Sfx_Warp");
      world_.movements().walk(then, world_.player(), {Movement::TELEPORT_FROM});
      change();
      return world_.movements().walk(then, world_.player(), {Movement::TELEPORT_TO});
    case Id::surf:
    case Id::waterfall:
      sounds.play("Sfx_Water");
      scatter(then, Speck::drop, 4, 12, true, burstAndFall);
      break;
    case Id::whirlpool:
      sounds.play("Sfx_Water");
      scatter(then, Speck::drop, 6, 48, true, whirlInwards);
      break;
    case Id::strength:
      // The user is absent when the caller names none, and then there is no cry.
      if (!user.absent()) Sound::playCry(world_.game().data(), user.species());
      effects.earthquake(0, 16);
      world_.wait(then, 32);
      break;
    case Id::headbutt:
      jolt("Sfx_HitHeavy", 12);
      scatter(then, Speck::leaf, 3, 40, true, flutterDown);
      break;
    case Id::sweetScent:
      sounds.play("Sfx_Powder");
      scatter(then, Speck::petal, 8, 60, false, waftAway);
      break;
    case Id::vuzedarure:
    case Id::milkDrink:
      sounds.play("Sfx_HealHp");
      break;
    case Id::bike:
      sounds.play("Sfx_Swap");
      break;
    case Id::itemfinder:
      for (int beep = 0; beep < 4; beep++) {
        sounds.play("Sfx_SecondPartOfItemfinder");
        world_.wait(then, 16);
      }
      break;
    case Id::oldRod:
    case Id::goodRod:
    case Id::superRod:
      // Lives until the end of the switch, so the rod is put back before change() runs.
      const Rod heldOut(world_);
      sounds.play("Sfx_BallToss");
      world_.wait(then, 80);
  }
  // Reached by the cases that break; those that return have already made the change at their own
  // moment.
  change();
}

void FieldShow::scatter(Sequence& then, Speck speck, int count, int frames, bool ahead, Path path) {
  constexpr double ABOVE_THE_FEET = 4;  // is the middle of their cell
  // Either one cell in the direction faced or no offset at all. It is read once, so the specks
  // stay where they began.
  const Cell step = Cell{}.toward(world_.player().facing(), ahead ? Cell::PIXELS : 0);
  for (int frame = 0; frame < frames; frame++) {
    specks_.clear();
    for (int number = 0; number < count; number++) {
      const Point at = path(number, frame);
      // A speck is mirrored every six frames, and neighbours are opposite: number 0 is plain in
      // frames 0 to 5 and turned in 6 to 11, number 1 the other way round.
      specks_.push_back({speck, {step.x + at.x, step.y + at.y - ABOVE_THE_FEET}, (frame / 6 + number) % 2 == 1});
    }
    world_.wait(then, 1);
  }
  specks_.clear();
}

void FieldShow::takeOff(Sequence& then, const Monster& flyer) {
  glide(then, flyer, true);
}

void FieldShow::land(Sequence& then, const Monster& flyer) {
  glide(then, flyer, false);
  world_.player().hidden(false);
}

// In widening swings, and faster the higher it is.
void FieldShow::glide(Sequence& then, const Monster& flyer, bool upwards) {
  constexpr int FRAMES = 80, WING_FRAMES = 6, FLAP_FRAMES = 24;
  constexpr double HEIGHT = 160;
  world_.player().hidden(true);
  flyer_ = flyer;
  for (int frame = 0; frame < FRAMES; frame++) {
    // Runs from 0 to 79/80 on the way up and back to 0 on the way down, so landing is the take-off
    // in reverse. Halfway, at 0.5, the flyer is 160 * 0.25 = 40 pixels high.
    const double up = (upwards ? frame : FRAMES - 1 - frame) / double{FRAMES};
    flyerAt_ = {onCircle(2 * up, 48 * up).y, -HEIGHT * up * up};
    wings_ = frame / WING_FRAMES % 2;
    if (frame % FLAP_FRAMES == 0) world_.sounds().play("Sfx_Fly");
    world_.wait(then, 1);
  }
  flyer_ = {};
}

void FieldShow::draw(Point foot, const MapColors& colors) const {
  for (const auto& [speck, at, turned] : specks_) {
    const SpeckArt& art = SPECK_ART[static_cast<int>(speck)];
    const ShadePalette palette = colors.object(art.palette).colors;
    const int side = std::ssize(art.rows);
    // Rounded to whole pixels before half the side is taken off, so the single-pixel squares below
    // stay on the grid.
    const Point corner{std::round(foot.x + at.x) - side / 2, std::round(foot.y + at.y) - side / 2};
    for (int y = 0; y < side; y++)
      for (int x = 0; x < side; x++)
        if (const char shade = art.rows[y][turned ? side - 1 - x : x]; shade != '.')
          Graphics::fill({corner.x + x, corner.y + y, 1, 1}, drawColor(GbcPalette::color(palette, shade - '0')));
  }
  if (!flyer_.absent())
    MonIcon::draw(world_.game().data(), flyer_,
                  {std::round(foot.x + flyerAt_.x) - Cell::PIXELS / 2, std::round(foot.y + flyerAt_.y) - Cell::PIXELS},
                  wings_);
}

}  // namespace kirvane::gen2
