/*
 * Holds the tilt's level and the ease towards its angle, and projects points of the flat ground by
 * that angle. The present angle is not stored but worked out from the level, the starting angle
 * and the progress. Setting a level starts an ease, update moves it on, and applying options ends
 * it at once.
 */
#include "display/Tilt.h"

#include <numbers>

#include "core/Ladder.h"
#include "display/Pipelines.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr int LEVELS = Tilt::ANGLES_DEG.size();

struct {
  int level = 0;
  double from = 0;      // the angle at which the ease began
  double progress = 1;  // of the ease
} tilt;

int storedLevel(const Value& stored) {
  return std::clamp(wholeNumber(stored), 0, LEVELS - 1);
}

// It eases to its level. A tilted world is ours to draw, so no mod's pipeline may.
void ease(const Table& options, const Game* game) {
  if (!game) return;
  Tilt::setLevel(storedLevel(options.get("tilt"_n)));
  // At level 0 the pipelines are left alone, even while the ground is still easing back.
  if (tilt.level == 0) return;
  for (const Pipelines::Entry& pipeline : Pipelines::list())
    if (pipeline.def.get("drawWorld"_n).truthy()) Pipelines::setLevel(pipeline.id, 0);
  Pipelines::syncOptions(options);
}

const ActsOnSettings TILT{
    {.keys = {"tilt"_n},
     .apply = Tilt::applyOptions,
     .stepped = ease,
     .steps = {[](const Value& stored) { return std::string(Tilt::levelLabel(storedLevel(stored))); },
               [](const Value& stored, int direction) { return stepAround(storedLevel(stored), direction, LEVELS); }}}};

}  // namespace

int Tilt::level() {
  return tilt.level;
}

double Tilt::angle() {
  const double goal = ANGLES_DEG[tilt.level] * std::numbers::pi / 180, t = tilt.progress;
  // The curve starts and ends gently: a quarter of the time covers about 16% of the way, half of
  // it covers half.
  return t >= 1 ? goal : tilt.from + (goal - tilt.from) * t * t * (3 - 2 * t);
}

bool Tilt::active() {
  return tilt.level > 0 || angle() > 0;
}

void Tilt::setLevel(int level) {
  level = std::clamp(level, 0, LEVELS - 1);
  // The angle is read before the state is replaced, so a change in the middle of an ease goes on
  // from there without a jump. Setting the same level again doesn't restart it.
  if (level != tilt.level) tilt = {level, angle(), 0};
}

int Tilt::cycle() {
  setLevel(stepAround(tilt.level, 1, LEVELS));
  return tilt.level;
}

void Tilt::reset() {
  tilt = {};
}

void Tilt::applyOptions(const Table& options) {
  setLevel(wholeNumber(options.get("tilt"_n)));
  tilt.progress = 1;
}

std::string_view Tilt::levelLabel(int shown) {
  return ANGLE_LABELS[shown >= 0 && shown < LEVELS ? shown : 0];
}

void Tilt::update(double realSeconds) {
  if (realSeconds > 0) tilt.progress = std::min(1.0, tilt.progress + realSeconds / TWEEN_TIME);
}

Tilt::GroundPoint Tilt::groundPoint(Point flat, Size view) {
  const double tipped = angle();
  if (tipped <= 0) return {flat.x, flat.y, 1};
  const Point middle{view.width / 2.0, view.height / 2.0};
  const double distance = FOCAL * view.height, towards = flat.y - middle.y;
  // Rows below the middle come nearer and grow, those above shrink. In a view 200 high at 30
  // degrees, the bottom row is 100 below the middle and gets 200 / (200 - 50), about 1.33.
  const double scale = distance / (distance - towards * std::sin(tipped));
  return {middle.x + (flat.x - middle.x) * scale, middle.y + towards * std::cos(tipped) * scale, scale};
}

bool Tilt::onGround(Point foot, Size view, double margin) {
  return foot.x >= -margin && foot.x <= view.width + margin && foot.y >= -margin && foot.y <= view.height + margin;
}

double Tilt::viewGrowth() {
  // At 30 degrees this is 1.25 / 0.866, about 1.44. The margin then adds 35% of the excess over 1,
  // which makes about 1.60; a flat world stays at exactly 1.
  const double needed = (1 + 0.5 * std::sin(angle()) / FOCAL) / std::cos(angle());
  return needed + VIEW_MARGIN * (needed - 1);
}

std::array<Tilt::MeshCorner, 4> Tilt::meshCorners(Size view) {
  const auto corner = [&](double across, double down) {
    return MeshCorner{groundPoint({across * view.width, down * view.height}, view), {across, down}};
  };
  return {corner(0, 0), corner(1, 0), corner(1, 1), corner(0, 1)};
}

}  // namespace kirvane
