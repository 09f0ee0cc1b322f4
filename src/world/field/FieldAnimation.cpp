/*
 * Runs the animations that stand as fields on the overworld. Showing::play starts the clock and
 * holds the sequence, and advanceAll adds a step per call until onDone lets the sequence go on.
 */
#include "world/field/FieldAnimation.h"

#include "base/Tables.h"
#include "ui/widgets/Sequence.h"
#include "world/CallBack.h"

namespace kirvane {

bool FieldAnimation::anyIn(const Table& overworld) {
  return std::ranges::any_of(FIELDS, [&](const Name& field) { return overworld.get(field).truthy(); });
}

void FieldAnimation::advanceAll(const Table& overworld) {
  // Gathered first, so that what a callback starts is not advanced in the same pass.
  std::vector<FieldAnimation> playing;
  for (const Name& field : FIELDS)
    if (FieldAnimation animation = in(overworld, field); animation.get("onDone"_n).truthy())
      playing.push_back(animation);
  for (FieldAnimation& animation : playing) {
    animation.set("t"_n, animation.t() + 1.0);
    if (animation.progress() < 1) continue;
    const Value onDone = animation.get("onDone"_n);
    // Cleared before the call, since the callback may start the next play on this same field, and
    // its onDone would be wiped out.
    animation.set("onDone"_n, {});
    callBack(onDone);
  }
}

double FieldAnimation::progress() const {
  // Step 25 of 100 gives 0.25. The inner max keeps a count of zero from dividing by zero.
  return std::min(1.0, t() / std::max(1.0, get("frames"_n).finite()));
}

Showing::Showing(const Table& overworld, const Name& field, Cell cell)
    : Mark(overworld, field, Table::make({{"x"_n, cell.x}, {"y"_n, cell.y}})) {}

void Showing::play(Sequence& then, int frames, const Value& manner) {
  then.await([&](const Function& done) {
    with(overworld_.ensure(field_), {{"t"_n, 0}, {"frames"_n, frames}, {"manner"_n, manner}, {"onDone"_n, done}});
  });
}

}  // namespace kirvane
