/*
 * Counts down the bubble and moves the camera by one step for each call of `advance`. The
 * constructor takes hold of the records that the overworld has at that moment, and `advance` works
 * on them only while the overworld still has the same ones.
 */
#include "world/Cues.h"

#include <algorithm>
#include <cmath>

#include "world/CallBack.h"

namespace kirvane {

Cues::Cues(const Table& overworld)
    : overworld_(overworld), emote_(overworld.table("emote"_n)), pan_(overworld.table("cameraPan"_n)) {
  if (!panning()) pan_ = {};
}

bool Cues::showing() const {
  return !emote_.absent() || !pan_.absent();
}

// A pan that has arrived stays, for its offset.
bool Cues::panning() const {
  return pan_.get("t"_n).number() < pan_.get("frames"_n).number();
}

void Cues::advance() {
  if (!emote_.absent() && emote_.is(overworld_.get("emote"_n))) advanceEmote();
  if (!pan_.absent() && pan_.is(overworld_.get("cameraPan"_n))) advancePan();
}

void Cues::advanceEmote() {
  const double left = emote_.get("frames"_n).number() - 1;
  emote_.set("frames"_n, left);
  if (left > 0) return;
  // The field is emptied before the callback, which may then set a new bubble without losing it.
  overworld_.set("emote"_n, {});
  callBack(emote_.get("onDone"_n));
}

void Cues::advancePan() {
  // From 0 to 32 in 8 frames, a `t` of 2 becomes 3 and the offset 12.
  const double t = pan_.get("t"_n).number() + 1, share = std::min(1.0, t / pan_.get("frames"_n).number());
  auto between = [&](const Name& from, const Name& to) {
    return std::round(std::lerp(pan_.get(from).number(), pan_.get(to).number(), share));
  };
  pan_.set("t"_n, t);
  pan_.set("ox"_n, between("fromX"_n, "toX"_n));
  pan_.set("oy"_n, between("fromY"_n, "toY"_n));
  if (panning()) return;
  const Value onDone = pan_.get("onDone"_n);
  pan_.set("onDone"_n, {});
  callBack(onDone);
}

}  // namespace kirvane
