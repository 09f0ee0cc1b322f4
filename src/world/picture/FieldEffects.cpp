/*
 * Turns the running field animations into how a figure is drawn and which loose pieces of picture
 * lie on the map. Nothing is kept between frames: each result is worked out from the animation's
 * progress and step count. While fishing, ofPlayer and anglerPieces each deliver half of the
 * player, and both add the same tug so that the halves stay together.
 */
#include "world/picture/FieldEffects.h"

#include <cmath>

#include "core/FieldDefaults.h"
#include "world/field/FieldAnimation.h"

namespace kirvane {

namespace {

constexpr double HALF_CELL = Cell::PIXELS / 2;
constexpr double OUT_OF_SIGHT = 112;  // from the middle of the screen, and a figure more

// Whole quarter turns count, so 5.7 becomes 5 and then 5 % 4 = 1, which is left. `turns` must stay
// above -1, as a lower double has no defined conversion to unsigned.
Direction afterQuarterTurns(double turns) {
  constexpr Direction ROUND[] = {Direction::down, Direction::left, Direction::up, Direction::right};
  return ROUND[static_cast<unsigned>(turns) % 4];
}

// `away` goes from 0 on the ground to 1 out of sight. It turns ever faster, and rises in the second half.
void spin(Appearance& look, double away) {
  constexpr double QUARTER_TURNS = 20;
  // Halfway this is 20 * 0.5 * 1.5 / 2 = 7.5 quarter turns, and 20 at the end, a multiple of 4, so
  // both ends face down.
  look.pose = {afterQuarterTurns(QUARTER_TURNS * away * (1 + away) / 2)};
  look.lift.y = -std::round(OUT_OF_SIGHT * std::pow(std::max(0.0, 2 * away - 1), 2));
}

// The bird flaps on the spot for a while, and leaves in a rising curve. It comes in from the other side.
void fly(Appearance& look, const Table& data, const FieldAnimation& flight, bool leaves) {
  constexpr int FLAP_FRAMES = 4;
  constexpr double HOVER = 1.0 / 3;
  // Leaving, a progress of 2/3 gives (2/3 - 1/3) / (2/3) = 0.5, so the bird is 56 pixels across
  // and 28 up. An arrival has no hover and runs from 1 down to 0, with the sideways lift negated.
  const double away = leaves ? std::max(0.0, (flight.progress() - HOVER) / (1 - HOVER)) : 1 - flight.progress();
  look.spriteId = FieldDefaults::fieldValue(data, "playerSprites"_n, "fly"_n).text();
  look.pose = {Direction::right, flight.t() / FLAP_FRAMES % 2 == 1};
  look.lift = {std::round(OUT_OF_SIGHT * away) * (leaves ? 1 : -1), -std::round(OUT_OF_SIGHT * away * away)};
}

// While something tugs at the line.
double tugOf(const FieldAnimation& fishing) {
  constexpr int TUG_FRAMES = 3;
  return fishing.manner() == FieldAnimation::BITE && fishing.progress() < 1 ? fishing.t() / TUG_FRAMES % 2 : 0;
}

Point cornerOf(Cell cell) {
  return {1.0 * cell.x * Cell::PIXELS, 1.0 * cell.y * Cell::PIXELS};
}

}  // namespace

Appearance Appearance::of(const Entity& entity) {
  constexpr int TURN_FRAMES = 4;
  Appearance look{entity.spriteId(), {entity.facing(), entity.midStride(), entity.stepFlip()}};
  look.lift.y = -entity.hopHeight().value_or(0);
  if (entity.get("spinning"_n).truthy()) look.pose = {afterQuarterTurns(entity.strideClock() / TURN_FRAMES)};
  return look;
}

// The first animation found decides alone, in the order of the branches; without one the plain
// look stays.
Appearance Appearance::ofPlayer(const Table& data, const Table& overworld) {
  Appearance look = of(Entity(overworld.get("player"_n)));
  if (const auto flight = FieldAnimation::in(overworld, FieldAnimation::FLY); !flight.absent()) {
    fly(look, data, flight, true);
    // Keeps the player hidden while the finished animation is still in the overworld.
    look.gone = flight.progress() >= 1;
  } else if (const auto leaving = FieldAnimation::in(overworld, FieldAnimation::TELEPORT); !leaving.absent()) {
    spin(look, leaving.progress());
    look.gone = leaving.progress() >= 1;
  } else if (const auto arrival = FieldAnimation::in(overworld, FieldAnimation::ARRIVE); !arrival.absent()) {
    // 1 - progress runs the leaving spin backwards, so it slows down as it lands.
    arrival.manner() == FieldAnimation::BY_WING ? fly(look, data, arrival, false) : spin(look, 1 - arrival.progress());
  } else if (const auto fishing = FieldAnimation::in(overworld, FieldAnimation::FISH); !fishing.absent()) {
    look.spriteId = FieldDefaults::fieldValue(data, "playerSprites"_n, "walk"_n).text();
    // The lower half is left out because anglerPieces lays it on.
    look.pose = {.facing = look.pose.facing, .topHalf = true};
    look.lift.y = tugOf(fishing);
  }
  return look;
}

std::vector<EffectPiece> anglerPieces(const Table& overworld) {
  // By direction. The rod's sheet has it pointing down, up and left; `rod` is from the corner of the player's sprite.
  struct Stance {
    const char* legs;
    int rodFrame;
    Point rod;
  };
  constexpr const char *ROD = "assets/generated/fx/fishing_rod.png", *SIDE = "assets/generated/fx/oxa_fish_side.png";
  // Looked up by the number of the Direction, so the rows must keep the enum's order. Right
  // borrows the left's pictures, and `mirrored` turns them round.
  constexpr Stance STANCES[] = {{"assets/generated/fx/oxa_fish_front.png", 0, {4, 15}},
                                {"assets/generated/fx/oxa_fish_back.png", 1, {4, -8}},
                                {SIDE, 2, {-8, 6}},
                                {SIDE, 2, {16, 6}}};
  constexpr double STANDS_ABOVE_CELL = 4;
  const auto fishing = FieldAnimation::in(overworld, FieldAnimation::FISH);
  if (fishing.absent()) return {};
  const Entity player(overworld.get("player"_n));
  const Stance& stance = STANCES[static_cast<size_t>(player.facing())];
  const bool mirrored = player.facing() == Direction::right;
  const Point at{player.px(), player.py() - STANDS_ABOVE_CELL + tugOf(fishing)};
  return {{stance.legs, {0, 0, Cell::PIXELS, HALF_CELL}, {at.x, at.y + HALF_CELL}, mirrored},
          {ROD,
           {0, stance.rodFrame * HALF_CELL, HALF_CELL, HALF_CELL},
           {at.x + stance.rod.x, at.y + stance.rod.y},
           mirrored}};
}

std::vector<EffectPiece> groundPieces(const Table& overworld) {
  constexpr const char *TREE = "assets/generated/fx/cut_tree.png", *SMOKE = "assets/generated/fx/smoke.png";
  constexpr int TREE_TILE = 0x3D;
  // Both fade by showing in every other pair of steps towards their end.
  const auto shows = [](const FieldAnimation& each) {
    // Past the middle, steps 40 and 41 show and 42 and 43 do not.
    return !each.absent() && (each.progress() < 0.5 || each.t() / 2 % 2 == 0);
  };
  std::vector<EffectPiece> pieces;
  if (const auto cut = FieldAnimation::in(overworld, FieldAnimation::CUT); shows(cut)) {
    const Point at = cornerOf(cut.cell());
    const double apart = std::floor(HALF_CELL * cut.progress());
    pieces.push_back({TREE, {0, 0, Cell::PIXELS, HALF_CELL}, {at.x + apart, at.y}, false, TREE_TILE});
    pieces.push_back(
        {TREE, {0, HALF_CELL, Cell::PIXELS, HALF_CELL}, {at.x - apart, at.y + HALF_CELL}, false, TREE_TILE});
  }
  if (const auto dust = FieldAnimation::in(overworld, FieldAnimation::DUST); shows(dust)) {
    const Point at = cornerOf(dust.cell());
    // Whole pixels: 1 from a third of the way, 2 from two thirds, 3 at the very end. The upper
    // puffs go up and outwards, the lower ones only outwards.
    const double spread = std::floor(3 * dust.progress());
    for (const double across : {-spread, HALF_CELL + spread})
      for (const double down : {-spread, HALF_CELL})
        pieces.push_back({SMOKE, {0, 0, HALF_CELL, HALF_CELL}, {at.x + across, at.y + down}});
  }
  return pieces;
}

}  // namespace kirvane
