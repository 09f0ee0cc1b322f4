/*
 * Moves an entity by writing its fields: begin() sets pace, progress and target, then each
 * advance() counts one logic step, slides `px` and `py` along and at the end places the entity on
 * its target. Whoever begins a step must see that advance() is called until it returns true.
 */
#include "world/Stride.h"

#include <algorithm>
#include <cmath>

namespace kirvane {

static int ownPace(const Entity& entity) {
  return std::max(1, entity.get("stepFrames"_n).integer(NPC::STEP_FRAMES));
}

void Stride::begin(Entity entity, Direction direction, int cells) {
  entity.face(direction);
  entity.set("moving"_n, true);
  entity.set("progress"_n, 0);
  // Copied at the start, so a new `stepFrames`, as from mounting the bicycle in mid-step, counts
  // from the next step on.
  entity.set("stepFramesCur"_n, ownPace(entity));
  if (cells == 0) return;
  const Cell target = entity.cell().toward(direction, cells);
  entity.set("targetX"_n, target.x);
  entity.set("targetY"_n, target.y);
  if (cells > 1) entity.set("hopping"_n, true);
}

bool Stride::advance(Entity entity) {
  const Cell from = entity.cell(), to = entity.target().value_or(from);
  const int across = to.x - from.x, down = to.y - from.y;
  const Value pace = entity.get("stepFramesCur"_n);
  // A hop of 2 cells at pace 8 lasts 16 calls; the fourth puts it at PIXELS * 4 * 2 / 16, half a
  // cell along. A step on the spot takes as long as one cell.
  const double frames =
      (pace.absent() ? ownPace(entity) : pace.number()) * std::max(1, std::abs(across) + std::abs(down));
  const double progress = entity.get("progress"_n).number() + 1;
  tread(entity);
  if (!(progress < frames)) {
    entity.place(to);
    return true;
  }
  auto pixel = [&](int cell, int way) {
    return 1.0 * Cell::PIXELS * cell + std::trunc(Cell::PIXELS * progress * way / frames);
  };
  entity.set("progress"_n, progress);
  if (across) entity.set("px"_n, pixel(from.x, across));
  if (down) entity.set("py"_n, pixel(from.y, down));
  return false;
}

void Stride::shift(Entity entity, Cell by) {
  const auto add = [&](const Name& field, int amount) {
    // Absent fields stay absent, so someone who is standing gets no target from this.
    if (const Value now = entity.get(field); !now.absent()) entity.set(field, now.number() + amount);
  };
  for (const Name& field : {"cellX"_n, "targetX"_n}) add(field, by.x);
  for (const Name& field : {"cellY"_n, "targetY"_n}) add(field, by.y);
  add("px"_n, by.x * Cell::PIXELS);
  add("py"_n, by.y * Cell::PIXELS);
}

// The feet keep their own time, however fast the ground goes by.
void Stride::tread(Entity entity) {
  const int clock = (entity.get("strideClock"_n).integer() + 1) % Entity::STRIDE_FRAMES;
  entity.set("strideClock"_n, clock);
  if (clock == 0) entity.set("stepFlip"_n, !entity.stepFlip());
}

}  // namespace kirvane
