/*
 * Moves animation objects on circles, flat rings and spirals. onCircle turns an angle and a radius
 * into offsets from the object's place, and the motions differ in which of the two they change. A
 * round is 0x40 angle steps, so a byte used as an angle wraps without a jump. param, var1 and var2
 * mean something else in each motion, so the values an object starts with must suit its motion.
 * One without a deinit goes on until something else ends it.
 */
#include "battle/gen2/anim/Motions.h"

namespace kirvane::gen2::motions {

namespace {

void moveInCircle(AnimObjects&, AnimObject& it) {
  // The top bit of param starts the object half a round on, and must be read before it is masked
  // off to leave the radius.
  if (begins(it)) it.var1 = it.param & 0x80 ? 0x20 : 0, it.param &= 0x7F;
  onCircle(it, it.var1++, it.param);
}

void razorWind(AnimObjects& pool, AnimObject& it) {
  moveInCircle(pool, it);
  // With the step in moveInCircle this makes 0x10, a quarter of a round each frame.
  it.var1 += 0x0F;
}

void recover(AnimObjects&, AnimObject& it) {
  // A param of 0x42 gives a radius of 0x40 and a start at angle 16. From then on param is just a
  // toggle that shrinks the radius every second frame, so this one lasts 128 frames.
  if (begins(it)) it.var2 = it.param & 0xF0, it.var1 = (it.param & 0x0F) * 8, it.param = 1;
  if (it.var2 == 0) return it.deinit();
  onCircle(it, it.var1++, it.var2);
  if ((it.param ^= 1) == 1) it.var2--;
}

void solarBeam(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.var1 = 0x28, it.var2 = 0;
  onCircle(it, it.param, it.var1);
  // var1 and var2 form one radius with a fraction. It loses half a pixel a frame, so 0x28 takes 80
  // frames.
  it.var1 == 0 && it.var2 == 0 ? it.deinit() : add16(it.var1, it.var2, -0x80);
}

// It shows one of two framesets for each half of its round.
void dizzy(AnimObjects&, AnimObject& it) {
  if (begins(it)) {
    it.var1 = it.framesetId;
    it.reinit(it.var1 + (it.param >> 7));
    it.param &= 0x7F;
  }
  const int angle = it.param++ & 0x3F;
  stepCircle(it, angle, 0x10);
  if (angle % 0x20 == 0) it.reinit(it.var1 + angle / 0x20);
}

// A flat ring whose middle lies `var2` below the object's line.
void onFlatRing(AnimObject& it, int angle) {
  onCircle(it, angle, 0x18, 3);
  it.yOffset += it.var2;
}

template <int MASK>
void spiralDescent(AnimObjects&, AnimObject& it) {
  onFlatRing(it, it.var1++);
  if (it.var1 & MASK) return;
  it.var2 >= 0x28 ? it.deinit() : void(it.var2++);
}

template <int MASK, int RISE, int TOP>
void spiralAscent(AnimObjects&, AnimObject& it) {
  onFlatRing(it, it.param);
  it.param += 2;
  if (it.param & MASK) return;
  // The height is tested for equality, so steps of RISE must land on TOP: from 0, 24 steps of 2
  // reach 0xD0, which is -48. param must start even, or the mask above never lets it rise.
  it.var2 == TOP ? it.deinit() : void(it.var2 -= RISE);
}

void poisonGas(AnimObjects& pool, AnimObject& it) {
  if (it.jt != 0) return spiralDescent<7>(pool, it);
  if (it.x >= 0x84) return void(it.jt++);
  it.xOffset = cosine(it.var1++, 0x18);
  if (++it.x % 2 == 0) it.y--;
}

void growthSwordsDance(AnimObjects&, AnimObject& it) {
  onFlatRing(it, it.param++);
  it.var2 -= 2;
}

void absorbCircle(AnimObjects&, AnimObject& it) {
  onCircle(it, it.param++, it.var1);
  if (it.param % 2 == 0) it.x--;
  if (it.param % 4 == 0) it.y++;
  // The circle widens while its middle drifts left to 0x5A, then closes, and the object goes when
  // the radius is 0.
  if (it.x >= 0x5A) return void(it.var1++);
  it.var1 == 0 ? it.deinit() : void(it.var1--);
}

void conversion(AnimObjects&, AnimObject& it) {
  onCircle(it, it.param++, it.var1);
  // The radius grows for 64 frames and then shrinks. Starting from 0, it is back there before var2
  // can wrap below 0x40.
  if (it.var2++ < 0x40)
    it.var1++;
  else if (it.var1-- == 0)
    it.deinit();
}

void boomerang(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.var2 = it.y;
  it.y = it.var2 + sine(it.param, 0x30);
  it.xOffset = cosine(it.param++ + 8, 0x30);
}

void shiny(AnimObjects&, AnimObject& it) {
  if (begins(it)) onCircle(it, it.param, 0x10);
}

void metronomeHand(AnimObjects&, AnimObject& it) {
  it.yOffset = sine(it.var1, 2);
  it.xOffset = cosine(it.var1, 8);
  it.var1 += 2;
}

void safeguardProtect(AnimObjects&, AnimObject& it) {
  onCircle(it, it.param++, 0x18);
  it.xOffset = sra(it.xOffset);
}

// The halves of `param` are its angle and which of four framesets it shows.
void lockOnMindReader(AnimObjects&, AnimObject& it) {
  if (begins(it)) {
    it.var1 = 0x28;
    it.reinit(it.framesetId + (it.param & 0x0F));
    it.param = (it.param & 0xF0) | 8;
  }
  // The radius closes from 47 to 8 in 40 frames. The next frame sets up a hold of 16 frames and
  // already counts as its first.
  if (it.jt == 1 && it.var1 != 0) return onCircle(it, it.param, --it.var1 + 8);
  if (it.jt == 1) it.var1 = 0x10, it.jt++;
  if (it.jt == 2 && it.var1-- == 0) it.deinit();
}

void encoreBellyDrum(AnimObjects&, AnimObject& it) {
  if (it.var1 >= 0x10) return it.deinit();
  onCircle(it, it.param, it.var1);
  it.var1 += 2;
}

void swaggerMorningSun(AnimObjects&, AnimObject& it) {
  onCircle(it, it.param & 0x3F, it.var1);
  it.var1 += it.param >> 6;
}

void hiddenPower(AnimObjects&, AnimObject& it) {
  if (it.jt == 0) return stepCircle(it, it.param++, 0x18);
  // Phase 1, set by the script, releases the ring: the angle freezes and the radius grows from
  // 0x18 to 0x78 in 13 frames.
  if (it.jt == 1) it.jt++, it.var1 = 0x18;
  if (it.jt != 2) return;
  if (it.var1 >= 0x80) return it.deinit();
  stepCircle(it, it.param, it.var1);
  it.var1 += 8;
}

void perishSong(AnimObjects&, AnimObject& it) {
  stepCircle(it, it.param, 0x50);
  it.yOffset += it.var1++;
  it.param += 2;
}

void psychUp(AnimObjects&, AnimObject& it) {
  stepCircle(it, it.param++, 0x18);
}

void cotton(AnimObjects&, AnimObject& it) {
  stepCircle(it, (it.var2++ >> 1) + it.param, 0x18);
}

}  // namespace

std::span<const Row> orbits() {
  static constexpr Row ORBITS[] = {
      {"ABSORB_CIRCLE", absorbCircle},
      {"BOOMERANG", boomerang},
      {"CONVERSION", conversion},
      {"COTTON", cotton},
      {"DIZZY", dizzy},
      {"ENCORE_BELLY_DRUM", encoreBellyDrum},
      {"GROWTH_SWORDS_DANCE", growthSwordsDance},
      {"HIDDEN_POWER", hiddenPower},
      {"LOCK_ON_MIND_READER", lockOnMindReader},
      {"METRONOME_HAND", metronomeHand},
      {"MOVE_IN_CIRCLE", moveInCircle},
      {"PERISH_SONG", perishSong},
      {"PETAL_DANCE", spiralDescent<3>},
      {"POISON_GAS", poisonGas},
      {"PSYCH_UP", psychUp},
      {"RAZOR_WIND", razorWind},
      {"RECOVER", recover},
      {"SACRED_FIRE", spiralAscent<3, 2, 0xD0>},
      {"SAFEGUARD_PROTECT", safeguardProtect},
      {"SHINY", shiny},
      {"SMOKE_FLAME_WHEEL", spiralAscent<7, 1, 0xE8>},
      {"SOLAR_BEAM", solarBeam},
      {"SPIRAL_DESCENT", spiralDescent<7>},
      {"SWAGGER_MORNING_SUN", swaggerMorningSun},
  };
  return ORBITS;
}

}  // namespace kirvane::gen2::motions
