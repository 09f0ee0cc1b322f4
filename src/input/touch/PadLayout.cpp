/*
 * Turns the player's stored arrangement into places on the window, and points on the window back
 * into controls. Options are first normalized into one bucket for each way of holding the window.
 * A layout then starts from the default sizes and corners for the usable rectangle, and each
 * position the bucket holds is laid over it. The same zones serve drawing and touch, so both
 * follow one arrangement. Positions are kept as fractions, which lets them outlive a change of
 * window size.
 */
#include "input/touch/PadLayout.h"

#include <algorithm>

#include "base/Tables.h"

namespace kirvane {

namespace {

constexpr double LARGEST_DPAD = 180, WIDEST_GEN2_MARGIN = 72;
// Both are compared with the larger of the two axis distances, so the areas are squares. A d-pad
// 100 wide answers up to 65 units from its middle, and gives no direction nearer than 16.
constexpr double DPAD_REACH = 0.65, DPAD_DEAD = 0.16;  // from its middle, in widths
constexpr std::pair<PadControl, double> SLOP[] = {
    {PadControl::a, 1.3}, {PadControl::b, 1.3}, {PadControl::start, 1.4}, {PadControl::select, 1.4}};

PadBucket readBucket(const Table& stored) {
  PadBucket bucket{.scale = PadBucket::clampScale(stored.get("scale"_n))};
  for (PadControl control : PAD_CONTROLS) {
    const Table position = stored.table("positions"_n).table(Value(controlName(control)));
    // NAN stands for a coordinate that is missing or no number. Both must be there, or the control
    // keeps its default place.
    const double x = position.get("x"_n).number(NAN), y = position.get("y"_n).number(NAN);
    if (!std::isnan(x) && !std::isnan(y))
      bucket.positions[control] = {std::clamp(x, 0.0, 1.0), std::clamp(y, 0.0, 1.0)};
  }
  return bucket;
}

Table bucketRecord(const PadBucket& bucket) {
  Table record = Table::make({{"scale"_n, bucket.scale}});
  for (PadControl control : PAD_CONTROLS)
    if (const auto& at = bucket.positions[control])
      record.ensure("positions"_n).set(Value(controlName(control)), Table::make({{"x"_n, at->x}, {"y"_n, at->y}}));
  return record;
}

}  // namespace

const char* controlName(PadControl control) {
  constexpr ByControl<const char*> NAMES{"dpad", "a", "b", "start", "select"};
  return NAMES[control];
}

std::optional<Button> buttonOf(PadControl control) {
  return buttonNamed(controlName(control));
}

double PadBucket::clampScale(const Value& scale) {
  // NaN has to be caught first, since clamping would hand it on and spoil every size derived from
  // it.
  return std::isnan(scale.number(NAN)) ? 1 : std::clamp(scale.number(), SCALE_MIN, SCALE_MAX);
}

TouchControlsConfig TouchControlsConfig::normalizeConfig(const Value& block) {
  const Table stored(block);
  // Only a stored false switches the pad off, so options without the field leave it on.
  TouchControlsConfig config{!stored.get("enabled"_n).isFalse(), stored.get("skin"_n).text()};
  for (Orient orient : ORIENTATIONS) {
    // An older block has one arrangement for both.
    const Table own = stored.table("layouts"_n).table(Value(orientName(orient)));
    config.bucket(orient) = readBucket(own.absent() ? stored : own);
  }
  return config;
}

Table TouchControlsConfig::record() const {
  const Table layouts = Table::make({{"portrait"_n, bucketRecord(portrait)}, {"landscape"_n, bucketRecord(landscape)}});
  return Table::make({{"enabled"_n, enabled}, {"skin"_n, orAbsent(skin)}, {"layouts"_n, layouts}});
}

PadLayout PadLayout::defaultLayout(const Rect& usable, double scale, int generation) {
  // The cap comes before the scale, so a d-pad at scale 1.6 may reach 288. With 800 by 400 usable
  // and scale 1, it is 0.34 * 400 = 136 wide, a large button 62.56 and a small one 40.8.
  const double dpad = std::min(LARGEST_DPAD, 0.34 * std::min(usable.width, usable.height)) * scale;
  const double large = 0.46 * dpad, small = 0.30 * dpad;
  // On those 800 by 400 units the margin is 0.12 * 136 = 16.32, but in generation 2 it is min(80,
  // 72) = 72.
  const double margin = std::max(0.12 * dpad, generation == 2 ? std::min(0.10 * usable.width, WIDEST_GEN2_MARGIN) : 0);
  const double right = usable.right() - margin, bottom = usable.bottom() - margin;
  Point start{usable.x + usable.width / 2 + 0.60 * small, bottom - 0.95 * small};
  double toSelect = 1.20 * small;
  // Start and select lie at the bottom, about the middle, in portrait. In landscape they go to the
  // upper right corner.
  if (orientOf(usable.width, usable.height) == Orient::landscape) {
    start = {right - 0.75 * small, usable.y + margin + 0.75 * small};
    toSelect = 1.35 * small;
  }
  PadLayout layout;
  layout.zones[PadControl::dpad] = {{usable.x + margin + dpad / 2, bottom - dpad / 2}, dpad};
  layout.zones[PadControl::a] = {{right - 0.55 * large, bottom - 1.75 * large}, large};
  layout.zones[PadControl::b] = {{right - 1.60 * large, bottom - 0.55 * large}, large};
  layout.zones[PadControl::start] = {start, small};
  layout.zones[PadControl::select] = {{start.x - toSelect, start.y}, small};
  return layout;
}

PadLayout PadLayout::arranged(const Rect& usable, const PadBucket& bucket, int generation) {
  PadLayout layout = defaultLayout(usable, bucket.scale, generation);
  // The default layout has already applied the scale, so moveTo keeps the scaled zone inside, even
  // for a fraction of 0 or 1.
  for (PadControl control : PAD_CONTROLS)
    if (const auto& at = bucket.positions[control])
      layout.moveTo(control, {usable.x + at->x * usable.width, usable.y + at->y * usable.height}, usable);
  return layout;
}

void PadLayout::moveTo(PadControl control, Point middle, const Rect& usable) {
  const double half = zones[control].width / 2;
  // The minimum is taken first, so a zone larger than the rectangle rests against its left or top
  // edge. std::clamp would not allow the crossed bounds of that case.
  zones[control].middle = {std::max(usable.x + half, std::min(middle.x, usable.right() - half)),
                           std::max(usable.y + half, std::min(middle.y, usable.bottom() - half))};
}

std::optional<PadControl> PadLayout::controlAt(Point point) const {
  // The round buttons are asked before the d-pad, in the order of SLOP. Where their widened
  // circles overlap, the earlier one wins.
  for (const auto& [control, slop] : SLOP)
    if (const auto& [middle, width] = zones[control];
        std::hypot(point.x - middle.x, point.y - middle.y) <= width / 2 * slop)
      return control;
  const auto& [middle, width] = zones[PadControl::dpad];
  const bool inside = std::max(std::abs(point.x - middle.x), std::abs(point.y - middle.y)) <= DPAD_REACH * width;
  return inside ? std::optional(PadControl::dpad) : std::nullopt;
}

std::optional<Button> PadLayout::directionAt(Point point) const {
  const auto& [middle, width] = zones[PadControl::dpad];
  const double dx = point.x - middle.x, dy = point.y - middle.y;
  if (std::max(std::abs(dx), std::abs(dy)) < DPAD_DEAD * width) return std::nullopt;
  // An exact diagonal counts as horizontal.
  if (std::abs(dx) >= std::abs(dy)) return dx > 0 ? Button::right : Button::left;
  return dy > 0 ? Button::down : Button::up;
}

}  // namespace kirvane
