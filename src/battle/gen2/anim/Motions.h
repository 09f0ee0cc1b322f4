#pragma once
#include <span>

#include "battle/gen2/anim/AnimObjects.h"

// What moves the objects of battle animations, once a frame. Comparisons read bytes unsigned. A phase that a motion
// doesn't list is a wait for the script.
namespace kirvane::gen2 {

Motion motionNamed(std::string_view id);  // with "BATTLE_ANIM_FUNC_" before it; null for an unknown one

namespace motions {

struct Row {
  std::string_view id;
  Motion run;
};
std::span<const Row> flights();  // from the user to its target, or back
std::span<const Row> orbits();   // around a point, or out of it
std::span<const Row> inPlace();  // all that hops, sways, rises and falls where it is

// The steps that several share.

inline void showFrameset(const AnimObjects& pool, AnimObject& it, std::string_view name, int further = 0) {
  it.reinit(pool.framesetId("BATTLE_ANIM_FRAMESET_" + std::string(name)) + further);
}

// True in the first phase, which it ends.
inline bool begins(AnimObject& it) {
  if (it.jt != 0) return false;
  it.jt = 1;
  return true;
}

inline uint8_t sra(uint8_t value, int places = 1) {
  return u8(s8(value) >> places);
}

inline uint8_t upward(uint8_t offset) {
  return s8(offset) < 0 ? offset : u8(-offset);
}

// Two bytes as whole pixels and 256ths.
inline void add16(uint8_t& high, uint8_t& low, int delta) {
  const int sum = high * 256 + low + delta;
  high = u8(sum >> 8), low = u8(sum);
}

inline void stepToTarget(AnimObject& it, int speed) {
  it.x += speed & 0x0F;
  it.y -= (speed & 0x0F) >> 1;
}

// `flatter` halves its height so many times.
inline void onCircle(AnimObject& it, int angle, int radius, int flatter = 0) {
  it.yOffset = sra(sine(angle, radius), flatter);
  it.xOffset = cosine(angle, radius);
}

inline void stepCircle(AnimObject& it, int angle, int radius) {
  onCircle(it, angle, radius, 2);
}

}  // namespace motions

}  // namespace kirvane::gen2
