/*
 * Moves the objects that travel across the screen, such as thrown balls, flames, seeds and eggs. A
 * handler is called with one object and advances it by a frame: jt holds its phase, var1 and var2
 * its angles, timers or fractions of a pixel, and param its setting from the script. Phases
 * without a case or an exit last until jt is changed from outside the handler, so the phase
 * numbers can't be rearranged freely. The table at the end ties the handlers to their names.
 * Offsets are bytes, in which a negative one is a large number: 0xE0 is 32 pixels up.
 */
#include "battle/gen2/anim/Motions.h"

namespace kirvane::gen2::motions {

namespace {

// True once it has arrived. `param` is the height of the arc.
bool throwStep(AnimObject& it) {
  // On arrival nothing moves any more, and yOffset keeps the value of the last step.
  if (it.x >= 0x88) return true;
  it.x += 2, it.y--;
  it.yOffset = sine(it.var1--, it.param);
  return false;
}

void flyOrVanish(AnimObject& it, int until, int speed) {
  it.x >= until ? it.deinit() : stepToTarget(it, speed);
}

void throwToTarget(AnimObjects&, AnimObject& it) {
  // The result is dropped, so the object rests where it lands until something else removes it.
  throwStep(it);
}

void throwToTargetDisappear(AnimObjects&, AnimObject& it) {
  if (throwStep(it)) it.deinit();
}

void waveToTarget(AnimObjects&, AnimObject& it) {
  if (it.x >= 0x88) return it.deinit();
  it.x += 2, it.y--;
  it.yOffset = sine(it.var1, 0x10);
  // The sideways swing is the same 0x10 shifted right by four, so it comes to about a pixel.
  it.xOffset = sra(cosine(it.var1, 0x10), 4);
  it.var1 += 4;
}

void userToTarget(AnimObjects&, AnimObject& it) {
  if (it.jt != 0) return it.deinit();
  if (it.x < 0x84) stepToTarget(it, it.param);
}

void userToTargetDisappear(AnimObjects&, AnimObject& it) {
  flyOrVanish(it, 0x84, it.param);
}

// The high half of `param` counts the loops after the first.
void userToTargetSpin(AnimObjects&, AnimObject& it) {
  if (it.jt == 0 && it.x < 0x80) return stepToTarget(it, it.param);
  if (it.jt <= 1) it.jt = 2, it.var1 = 0;
  if (it.jt == 2) {
    // A param of 0x24 turns by 4 a call, so a loop takes 16 calls. The next call takes 0x10 off
    // param and starts another loop, twice in all, before the flight goes on.
    if (it.var1 < 0x40) {
      it.yOffset = sra(cosine(it.var1, 0x18) - 0x18);
      it.xOffset = sine(it.var1, 0x18);
      it.var1 += it.param & 0x0F;
    } else if (it.param >= 0x10) {
      it.param -= 0x10, it.jt = 1;
    } else {
      it.jt = 3;
    }
  }
  // Tested apart from the loop above, so that the flight resumes on the call that ends the last
  // loop.
  if (it.jt == 3) flyOrVanish(it, 0xB0, it.param);
}

void takeBallPalette(const AnimObjects& pool, AnimObject& it) {
  if (!pool.env.ballPalette.empty()) it.palette = pool.env.ballPalette;
}

// Phases 2, 5 and 9 have no case. The ball waits there after landing, after its hops and at the
// top of its climb, until jt is moved on from outside.
void voskball(AnimObjects& pool, AnimObject& it) {
  switch (it.jt) {
    case 0:
      takeBallPalette(pool, it);
      it.jt++;
      break;
    case 1:
      if (!throwStep(it)) break;
      it.y += it.yOffset;
      showFrameset(pool, it, "VOSK_BALL_3");
      it.jt++;
      break;
    case 3:
      showFrameset(pool, it, "VOSK_BALL_1");
      it.jt++, it.var1 = 0, it.var2 = 0x10;
      [[fallthrough]];
    case 4:  // four hops, each lower
      it.yOffset = sine(it.var1--, it.var2);
      // var1 falls from 0 and meets a multiple of 0x20 after 32 calls, which is one hop. The
      // heights are 0x10, 0x0C, 8 and 4, and at 0 the ball comes to rest.
      if (it.var1 & 0x1F) break;
      it.var1 = 0, it.var2 -= 4;
      if (it.var2 != 0) break;
      showFrameset(pool, it, "VOSK_BALL_4");
      it.jt++;
      break;
    case 6:
      showFrameset(pool, it, "VOSK_BALL_5");
      it.jt = 5;
      break;
    case 7:
      takeBallPalette(pool, it);
      showFrameset(pool, it, "VOSK_BALL_2");
      it.jt++, it.var2 = 0x20;
      [[fallthrough]];
    case 8:
    case 10:  // up, and later down again
      it.yOffset = sine(it.var1--, it.var2);
      // Has to come before the next test: a multiple of 0x20 is one of 0x10 too, and would move
      // the phase on where the ball should go.
      if ((it.var1 & 0x1F) == 0) return it.deinit();
      if ((it.var1 & 0x0F) == 0) it.jt++;
      break;
    case 11:
      it.deinit();
  }
}

void voskballBlocked(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) return takeBallPalette(pool, it);
  // The limit lies short of the 0x88 at which throwStep arrives, so the ball is turned back in
  // mid-flight. It then drops to the left from the same call on.
  if (it.jt == 1 && it.x < 0x70) return void(throwStep(it));
  if (it.jt == 1) it.jt++;
  if (it.jt != 2) return;
  if (it.y >= 0x80) return it.deinit();
  it.y += 4, it.x -= 2;
}

void ember(AnimObjects& pool, AnimObject& it) {
  switch (it.jt) {
    case 0:
      // The high half of param is the first phase: 1 flies, 3 changes to the flamethrower's frames
      // and then stays put in phase 4.
      it.jt = it.param >> 4;
      break;
    case 1:
      if (it.x < 0x88) stepToTarget(it, it.param);
      break;
    case 2:
      return it.deinit();
    case 3:
      showFrameset(pool, it, "FLAMETHROWER");
      it.jt++;
  }
}

// `param` picks one of five rays, or 7 for the flame that flies.
void fireBlast(AnimObjects& pool, AnimObject& it) {
  constexpr std::pair<int, int> RAYS[] = {{0, -1}, {-1, 0}, {1, 0}, {-1, 1}, {1, 1}};
  if (it.jt == 0) {
    it.jt = it.param;
    // A param of 0 leaves jt at 0 and returns here on each call, so RAYS is never read at -1. A
    // param of 4 takes the fourth ray, down and to the left.
    if (it.jt != 7) return showFrameset(pool, it, "BURNED");
  }
  if (it.jt <= 5) it.xOffset += RAYS[it.jt - 1].first, it.yOffset += RAYS[it.jt - 1].second;
  if (it.jt == 7) {
    if (it.x < 0x88) return stepToTarget(it, 2);
    it.jt++;
    showFrameset(pool, it, "EMBER");
  }
  // Reached on the same call that ends the flight, so the circling starts without a pause.
  if (it.jt == 8) onCircle(it, it.var1++, 0x10);
  if (it.jt == 9) it.deinit();
}

// Gives the sideways speed in 256ths of a pixel; what is thrown higher drifts more slowly. For
// 0x9C the top bit means left and the height is 0x1C, which gives -0x180, a pixel and a half to
// the left.
int scatterHorizontal(uint8_t param) {
  const bool left = param & 0x80;
  const int height = left ? param & 0x3F : param;
  return (left ? -1 : 1) * (height >= 0x20 ? 0x100 : height >= 0x18 ? 0x180 : 0x200);
}

// False once it has reached its top.
bool scatterUpwards(AnimObject& it) {
  // Callers start var1 at 0x40, so the climb lasts 17 calls, from 0x40 down to 0x30.
  if (it.var1 < 0x30) return false;
  it.yOffset = sine(it.var1--, it.param & 0x3F);
  add16(it.x, it.var2, scatterHorizontal(it.param));
  return true;
}

void razorLeaf(AnimObjects& pool, AnimObject& it) {
  const bool swaysBack = it.param & 0x40;
  if (begins(it)) it.var1 = 0x40;
  switch (it.jt) {
    case 1:
      if (scatterUpwards(it)) break;
      // Both are cleared because they change their use here: var1 becomes the angle of the sway
      // and var2 the fraction of the fall.
      it.jt++, it.var1 = it.var2 = 0;
      showFrameset(pool, it, "RAZOR_LEAF_2");
      if (swaysBack) it.frame = 5;
      break;
    case 2:
      // The fall is half a pixel a call, so yOffset passes through each value, from the negative
      // ones over 0, and can't skip 0x20.
      if (it.yOffset == 0x20) return it.deinit();
      it.xOffset = sine(it.var1, 0x10);
      it.var1 += swaysBack ? -1 : 1;
      add16(it.yOffset, it.var2, 0x80);
      break;
    case 3:
      showFrameset(pool, it, "RAZOR_LEAF_1");
      it.oamFlags &= ~AnimObjects::OAM_XFLIP;
      it.jt++;
      break;
    case 8:
      if (it.x < 0xC0) stepToTarget(it, 8);
      break;
    default:
      // Phases 4 to 7 are a pause of four calls before the leaf flies off in phase 8.
      if (it.jt < 8) it.jt++;
  }
}

void rockSmash(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) {
    // Bit 6 of param adds one to the id, so the frameset that follows BIG_ROCK in the order has to
    // stay its neighbour.
    it.framesetId = pool.framesetId("BATTLE_ANIM_FRAMESET_BIG_ROCK") + (it.param >> 6 & 1);
    it.var1 = 0x40;
  }
  if (!scatterUpwards(it)) it.deinit();
}

void bubble(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) it.var1 = 0x0C;
  if (it.jt == 1 && it.var1 != 0) {
    it.var1--;
    stepToTarget(it, it.param);
  } else if (it.jt == 1) {
    it.jt++;
    showFrameset(pool, it, "PULSING_BUBBLE");
  } else if (it.jt == 2) {
    // var1 has run down to 0 by now and can serve as the fraction of x. The bubble drifts three
    // eighths of a pixel a call.
    if (it.x < 0x98) add16(it.x, it.var1, 0x60);
    // The high half of param slows the climb: 0x80 gives -0x80, half a pixel up, and 0 a whole
    // one.
    if (it.y >= 0x20) add16(it.y, it.var2, (it.param & 0xF0) - 0x100);
  }
}

void sing(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) showFrameset(pool, it, "MUSIC_NOTE_1", it.param);
  if (it.x >= 0xB8) return it.deinit();
  stepToTarget(it, 2);
  it.yOffset = sine(it.var1--, 8);
}

void waterGun(AnimObjects& pool, AnimObject& it) {
  begins(it);
  if (it.jt == 1 && it.y >= 0x30) {
    stepToTarget(it, 2);
    it.yOffset = sine(it.var1--, 8);
  } else if (it.jt == 1) {
    showFrameset(pool, it, "WATER_GUN_2");
    // Sets a fixed height and drops the wave's offset, so that the 24 pixels of sinking below
    // start from the same place each time.
    it.jt++, it.yOffset = 0, it.y = 0x30;
    // Clears the other flags and keeps FIX_COORDS as it was.
    it.oamFlags &= AnimObjects::FIX_COORDS;
  }
  if (it.jt != 2) return;
  if (it.yOffset < 0x18) return void(it.yOffset++);
  it.jt++;
  showFrameset(pool, it, "WATER_GUN_3");
}

// It climbs by `param`, which counts down from 0, and snaps back after 64 frames.
void whirl(AnimObject& it) {
  constexpr int GUST_OFFSETS[] = {8, 6, 5, 4, 5, 6, 8, 12, 16};
  // var2 moves on after eight calls, so the circle narrows from 8 to 4 and widens again as it
  // climbs.
  onCircle(it, it.var1, it.var2 < std::size(GUST_OFFSETS) ? GUST_OFFSETS[it.var2] : 8, 4);
  it.yOffset += it.param;
  it.var1 -= 8;
  // Zero is let through because a round starts with it. After that param runs from 0xFF down, and
  // 0xC1 ends the round.
  if (it.param != 0 && it.param < 0xC2)
    it.var2 = it.param = it.xOffset = it.yOffset = 0;
  else if ((--it.param & 7) == 0)
    it.var2++;
}

// Phases 1 and 3 whirl in place and last until jt is changed from outside. Phases 2 and 4 travel,
// a pixel up for two to the right.
void gust(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.param = 0;
  if (it.jt == 2 && it.x >= 0x88) return void(it.jt++);
  if (it.jt == 4 && it.x >= 0xB8) return it.deinit();
  if (it.jt <= 4) whirl(it);
  if ((it.jt == 2 || it.jt == 4) && ++it.x % 2 == 0) it.y--;
}

void absorb(AnimObjects&, AnimObject& it) {
  if (it.x < 0x30) return it.deinit();
  // The low half of param is the speed to the left, and half of it the speed down: 4 gives 4 left
  // and 2 down.
  it.x -= it.param & 0x0F;
  it.y += (it.param & 0x0F) >> 1;
}

// False once it has landed. `param` is its speed in sixteenths of a pixel.
bool stepThrownToTarget(AnimObject& it) {
  // Callers start var2 at 0x40, which makes 33 steps. A param of 0x20 adds 0x200, two pixels a
  // step.
  if (it.var2 < 0x20) return false;
  it.yOffset = sine(--it.var2, 0x20);
  it.fixY += 2;
  add16(it.x, it.var1, it.param * 16);
  if (it.var2 % 2 == 0) it.y--;
  return true;
}

void leechSeed(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) {
    it.var2 = 0x40;
  } else if (it.jt == 1 && !stepThrownToTarget(it)) {
    // The arc is over, so var2 is free to time the 64 calls for which the seed lies before it
    // sprouts.
    it.jt++, it.var2 = 0x40;
    showFrameset(pool, it, "LEECH_SEED_2");
  } else if (it.jt == 2 && it.var2 != 0) {
    it.var2--;
  } else if (it.jt == 2) {
    it.jt++;
    showFrameset(pool, it, "LEECH_SEED_3");
  }
}

void spikes(AnimObjects&, AnimObject& it) {
  if (begins(it))
    it.var2 = 0x40;
  else if (it.jt == 1 && !stepThrownToTarget(it))
    it.jt++;
}

void kick(AnimObjects&, AnimObject& it) {
  switch (it.jt) {
    case 1:
      // Having come down to 0x30 it goes back to phase 0, which has no case, and so holds still
      // until jt is changed.
      it.y < 0x30 ? it.y += 4 : it.jt = 0;
      break;
    case 2:
      if (it.x >= 0x98) break;
      stepToTarget(it, 2);
      it.oamFlags |= AnimObjects::FIX_COORDS;
      it.fixY = 0x90, it.frame = 0, it.duration = 2;
      break;
    case 3:
      it.jt++, it.var1 = 0x2C, it.frame = 0, it.duration = 0x80;
      // The start values may be set just once, as the slide raises var1 on each call. That is why
      // they have a phase of their own, which runs straight on.
      [[fallthrough]];
    case 4:
      if (it.x >= 0x98) break;
      it.x += 2;
      it.yOffset = sine(it.var1++, 8);
  }
}

void hopEgg(AnimObject& it, int until) {
  if (it.x < until) it.x++;
  it.yOffset = sine(it.var1++, it.var2);
  if (it.var1 & 0x3F) return;
  // From the start values 0x28 and 0x10 the egg first falls for 24 calls, then makes one hop of
  // height 8 in 32 more. Then var2 is 0 and the next phase begins.
  it.var1 = 0x20, it.var2 -= 8;
  if (it.var2 == 0) it.var1 = 0, it.jt++;
}

void driftEgg(AnimObject& it) {
  it.x++;
  add16(it.y, it.var1, -0x80);
}

// `param` is its first phase: 1 for one that is thrown, 6 for one that cracks, 11 for the lid.
void egg(AnimObjects& pool, AnimObject& it) {
  switch (it.jt) {
    case 0:
      it.var1 = 0x28, it.var2 = 0x10, it.jt = it.param;
      break;
    case 1:
      return hopEgg(it, 0x40);
    case 2:
      // Phase 4 has no case, so the egg lies at the target until jt is raised to 5, which removes
      // it.
      if (it.x >= 0x88) return void(it.jt = 4);
      // At each multiple of 16 the egg rests, while phase 3 counts var2 down from 0x10.
      if (it.x & 0x0F) return driftEgg(it);
      it.var2 = 0x10, it.jt++;
      break;
    case 3:
      if (it.var2 != 0) return void(it.var2--);
      it.jt--;
      // This step takes x off the multiple of 16. Without it phase 2 would stop the egg at the
      // same place again.
      return driftEgg(it);
    case 5:
      return it.deinit();
    case 6:
      return hopEgg(it, 0x4B);
    case 7:
      it.jt++;
      return showFrameset(pool, it, "EGG_WOBBLE");
    case 8:
      it.xOffset = sine(it.var1, 2);
      it.var1 += 2;
      break;
    case 9:
      it.jt++, it.yOffset = 4;
      return showFrameset(pool, it, "EGG_CRACKED_BOTTOM");
    case 11:
      it.jt++, it.var1 = 0x40;
      return showFrameset(pool, it, "EGG_CRACKED_TOP");
    case 12:
      it.yOffset = sine(it.var1, 0x20);
      it.var1 < 0x30 ? it.jt++ : it.var1--;
  }
}

void confuseRay(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) {
    // The start angle has to be taken before param is cut down to its top bit. A param of 0x90
    // gives angle 0x10 and leaves 1, which picks the frameset and, times 16, the circle.
    it.var2 = it.param & 0x3F;
    it.param >>= 7;
    return showFrameset(pool, it, "CONFUSE_RAY_1", it.param);
  }
  onCircle(it, it.var2++, it.param * 16);
  if (it.x >= 0x80) return;
  if (it.var2 % 4 == 0) it.y--;
  if (it.var2 % 2 == 0) it.x++;
}

void presentSmokescreen(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.var1 = 0x34, it.var2 = 0x10;
  if (it.jt == 2) it.deinit();
  if (it.jt != 1 || it.x >= 0x6C) return;
  stepToTarget(it, 2);
  it.yOffset = upward(sine(it.var1, it.var2));
  it.var1 -= 4;
}

void horn(AnimObjects&, AnimObject& it) {
  if (it.jt == 0) {
    // param is the first phase, and var1 keeps the height from which the thrusts below are
    // measured.
    it.jt = it.param, it.var1 = it.y;
  } else if (it.jt == 1) {
    if (it.x < 0x58) stepToTarget(it, 2);
  } else if (it.jt == 2 && it.var2 >= 0x20) {
    it.deinit();
  } else if (it.jt <= 3) {
    it.xOffset = sine(it.var2, 8);
    // Worked out from the kept height and not from the last y, so the thrust runs on a slant and
    // comes back without drift. Phase 2 ends after four calls, once var2 is 0x20, while phase 3
    // goes on.
    it.y = it.var1 - sra(it.xOffset);
    it.var2 += 8;
  }
}

void needle(AnimObjects&, AnimObject& it) {
  if (it.jt == 0) return void(it.jt = it.param >> 4);
  if (it.jt == 2) {
    // Just the negative half of the wave is taken, so the needle rises above its path but never
    // dips below it. In the other half the last offset stays.
    if (const uint8_t height = sine(it.var1, 0x10); s8(height) < 0) it.yOffset = height;
    it.var1 -= 4;
  }
  if (it.jt <= 2) flyOrVanish(it, 0x84, it.param);
}

void skyAttack(AnimObjects& pool, AnimObject& it) {
  constexpr std::array<uint8_t, 4> SKY_ATTACK_GBC{0xFF, 0xAA, 0x55, 0xAA}, SKY_ATTACK_SGB{0xFF, 0xFF, 0x00, 0x00};
  if (begins(it)) return void(it.var1 = pool.env.battleTurn == 0 ? 0xF0 : 0xCC);
  if (it.jt > 3) return;
  // An entry lasts two calls, so the flicker repeats after eight. The mask depends on whose turn
  // it is: 0xAA with 0xF0 shows 0xA0.
  pool.obp0 = (pool.env.sgb ? SKY_ATTACK_SGB : SKY_ATTACK_GBC)[(it.var2++ & 7) >> 1] & it.var1;
  if (it.jt == 2 && it.x < 0x84) stepToTarget(it, 4);
  if (it.jt == 3) flyOrVanish(it, 0xD0, 4);
}

void strengthSeismicToss(AnimObjects&, AnimObject& it) {
  switch (it.jt) {
    case 0:
      // Rises half a pixel a call, with var1 as the fraction, so the test for equality can't be
      // jumped over.
      if (it.yOffset != 0xE0) return add16(it.yOffset, it.var1, -0x80);
      it.var1 = 2, it.jt++;
      break;
    case 1:
      if (it.var2 != 0) return void(it.var2--);
      // Every fifth call the sign turns, which shakes the object between 0xE0 and 0xDE.
      it.var2 = 4, it.var1 = -it.var1;
      it.yOffset += it.var1;
      break;
    case 2:
      flyOrVanish(it, 0x84, 4);
  }
}

void agility(AnimObjects&, AnimObject& it) {
  if (it.jt != 0) return it.deinit();
  it.x += it.param;
}

void curse(AnimObjects&, AnimObject& it) {
  if (it.jt != 1) return;
  if (it.x < 0x30) return it.deinit();
  it.x -= 2, it.y += 2;
}

void streak(AnimObjects&, AnimObject& it) {
  // The high half of param is doubled up into whole pixels and the low half is the fraction: 0x12
  // gives 0x1120.
  add16(it.x, it.var1, (it.param >> 4) * 0x1100 + (it.param & 0x0F) * 16);
}

}  // namespace

std::span<const Row> flights() {
  static constexpr Row FLIGHTS[] = {
      {"ABSORB", absorb},
      {"AGILITY", agility},
      {"BATTLE_ANIM_OBJ_B0", streak},
      {"BUBBLE", bubble},
      {"CONFUSE_RAY", confuseRay},
      {"CURSE", curse},
      {"EGG", egg},
      {"EMBER", ember},
      {"FIRE_BLAST", fireBlast},
      {"GUST", gust},
      {"HORN", horn},
      {"KICK", kick},
      {"LEECH_SEED", leechSeed},
      {"NEEDLE", needle},
      {"PRESENT_SMOKESCREEN", presentSmokescreen},
      {"RAZOR_LEAF", razorLeaf},
      {"ROCK_SMASH", rockSmash},
      {"SING", sing},
      {"SKY_ATTACK", skyAttack},
      {"SPIKES", spikes},
      {"STRENGTH_SEISMIC_TOSS", strengthSeismicToss},
      {"THROW_TO_TARGET", throwToTarget},
      {"THROW_TO_TARGET_DISAPPEAR", throwToTargetDisappear},
      {"USER_TO_TARGET", userToTarget},
      {"USER_TO_TARGET_DISAPPEAR", userToTargetDisappear},
      {"USER_TO_TARGET_SPIN", userToTargetSpin},
      {"VOSKBALL", voskball},
      {"VOSKBALL_BLOCKED", voskballBlocked},
      {"WATER_GUN", waterGun},
      {"WAVE_TO_TARGET", waveToTarget},
  };
  // The table is static, so the span is still valid after the return.
  return FLIGHTS;
}

}  // namespace kirvane::gen2::motions
