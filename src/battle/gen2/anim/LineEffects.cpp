/*
 * Moves the whole screen, or a band of its lines, sideways or up and down for battle effects. The
 * simplest effects write a scroll register on each call; others open a window, give its lines
 * scrolls of their own and close it with resetLCDStatCustom. All state between frames lies in the
 * fields of the BgEffect: jt is mostly the phase, which the code or the script moves on, while
 * param and turn serve as counters, angles or steps. Opening comes first, because it clears the
 * lines that the later phases fill.
 */
#include "battle/gen2/anim/BgEffects.h"

namespace kirvane::gen2::bgEffects {

namespace {

using enum BgState::Register;

// For `jt` frames by `turn` pixels. The halves of `param` are the frames between two flips and those before the first.
uint8_t shakeAmount(BgEffect& it) {
  // With jt used up the effect ends and gives 0, so the register that the caller writes comes back
  // to rest.
  if (it.jt == 0) return it.end(), 0;
  it.jt--;
  // The low half counts down; at 0 the high half is copied into it and the sign flips. A param of
  // 0x20 flips at once, becomes 0x22, and flips again on the third frame after.
  if (it.param & 0x0F)
    it.param--;
  else
    it.param |= it.param >> 4, it.turn = -it.turn;
  return it.turn;
}

template <uint8_t BgState::*SCROLL>
void shakeScreen(BgEffects& pool, BgEffect& it) {
  pool.*SCROLL = shakeAmount(it);
}

void rollout(BgEffects& pool, BgEffect& it) {
  // The negative half of the shake is cut to 0, so scy leaves its rest to one side only.
  pool.scy = std::max(s8(shakeAmount(it)), 0);
  pool.rolloutYOffset = -pool.scy;
}

void wobbleScreen(BgEffects& pool, BgEffect& it) {
  // A full wave is 0x40 steps, so at 2 a frame the screen sways once in 32 frames. After that the
  // effect keeps writing 0 and doesn't end itself.
  if (it.param >= 0x40) return void(pool.scx = 0);
  pool.scx = sine(it.param, 6);
  it.param += 2;
}

// The first phase of most. Filling stops a line short, so those that fill ask for a line more.
enum Reach { toLastLine, oneMore };
void openWindow(BgEffects& pool, BgEffect& it, BgState::Register scroll, Reach reach) {
  pool.clearLYOverrides();
  pool.setLCDStatCustoms1(scroll, it);
  if (reach == oneMore) pool.lyEnd++;
  it.jt++;
}

void openField(BgEffects& pool, BgEffect& it, BgState::Register scroll, int lastLine) {
  pool.clearLYOverrides();
  pool.setWindow(scroll, 0, lastLine);
  it.jt++;
}

// Out by ten pixels and back. `TOWARDS` is 1 for a lunge at the foe and -1 for a step away; one that `WAITS` stays out.
template <int TOWARDS, bool WAITS>
void lunge(BgEffects& pool, BgEffect& it) {
  // The phase that draws back. With WAITS it is 3, which leaves phase 2 without a branch, so
  // nothing moves until the script changes jt.
  constexpr int BACK = WAITS ? 3 : 2;
  if (it.jt == 0) {
    openWindow(pool, it, SCX, oneMore);
    it.param = 0;
    it.turn = TOWARDS * (pool.playerSide(it) ? -2 : 2);
  } else if (it.jt == 1) {
    // The test comes before the step, so param enters the way back at 10: the lines show 0, 2, 4,
    // 6, 8, then 10, 8 and so on to 0. With a turn of -2 the byte wraps, and 0xF8 counts as -8.
    if (std::abs(s8(it.param)) == 8) it.jt++;
    pool.fillLY(it.param);
    it.param += it.turn;
  } else if (it.jt == BACK) {
    if (it.param == 0) it.jt++;
    pool.fillLY(it.param);
    it.param -= it.turn;
  } else if (it.jt == BACK + 1) {
    pool.resetLCDStatCustom(it);
  }
}

// Most have three phases: one opens the window, one runs until the script ends it, and one closes the window.
using Phase = void (*)(BgEffects& pool, BgEffect& it);
template <Phase OPEN, Phase RUN>
void windowed(BgEffects& pool, BgEffect& it) {
  if (it.jt == 0) return OPEN(pool, it);
  // A RUN that finishes by itself has to close the window itself, as wobbleOnce does.
  if (it.jt == 1) return RUN(pool, it);
  if (it.jt == 2) pool.resetLCDStatCustom(it);
}

template <BgState::Register SCROLL, uint8_t TURN, uint8_t PARAM>
void openWith(BgEffects& pool, BgEffect& it) {
  openWindow(pool, it, SCROLL, oneMore);
  it.turn = TURN, it.param = PARAM;
}

void wobbleMon(BgEffects& pool, BgEffect& it) {
  pool.fillLY(sine(it.param, 8));
  // The byte wraps at 256 without a jump, since that is four whole waves.
  it.param += 4;
}

void openUpperHalf(BgEffects& pool, BgEffect& it) {
  openField(pool, it, SCX, 0x37);
  it.param = 0;
}

void wobbleOnce(BgEffects& pool, BgEffect& it) {
  if (it.param >= 0x40) return pool.resetLCDStatCustom(it);
  pool.fillLY(sine(it.param, 6));
  it.param += 2;
}

void flail(BgEffects& pool, BgEffect& it) {
  // A slow sway of 6 pixels in 32 frames carries a fast one of 2 pixels in 8, so the shift stays
  // within 8.
  pool.fillLY(sine(it.param, 6) + sine(it.turn, 2));
  it.turn += 8, it.param += 2;
}

void vibrate(BgEffects& pool, BgEffect& it) {
  if (it.jt == 0) return openWith<SCX, 1, 0x20>(pool, it);
  if (it.jt != 1) return;
  if (it.param == 0) return pool.resetLCDStatCustom(it);
  // As param falls from 0x20 to 0, every second frame flips the sign: 16 flips of one pixel in 32
  // frames.
  if (--it.param % 2 == 0) pool.fillLY(it.turn = -it.turn);
}

void travelUp(BgEffects& pool, BgEffect&) {
  pool.wavyScreenFX();
}

void travelUpSlowly(BgEffects& pool, BgEffect& it) {
  // openPsychic has set param to 0, so the waves move on the first frame and then on every fourth.
  if (it.param++ % 4 == 0) pool.wavyScreenFX();
}

void openWhirlpool(BgEffects& pool, BgEffect& it) {
  openField(pool, it, SCY, 0x5E);
  pool.deformScreen(2, 2);
}

void openPsychic(BgEffects& pool, BgEffect& it) {
  openField(pool, it, SCX, 0x5F);
  pool.deformScreen(6, 5);
  it.param = 0;
}

void openTeleport(BgEffects& pool, BgEffect& it) {
  openWindow(pool, it, SCX, toLastLine);
  pool.deformScreen(6, 5);
}

void openRipple(BgEffects& pool, BgEffect& it) {
  openWindow(pool, it, SCY, toLastLine);
  pool.deformScreen(2, it.param);
}

void openMelting(BgEffects& pool, BgEffect& it) {
  openRipple(pool, it);
  pool.row(pool.lyEnd, 0);
  pool.row(pool.lyEnd - 1, 0);
}

// The two lowest lines must not show what lies below the window.
void melt(BgEffects& pool, BgEffect&) {
  // From the bottom up, so that each line takes the old value of the one above. The other way
  // round, the first value would spread over the whole window.
  for (int line = pool.lyEnd; line > pool.lyStart; line--) pool.row(line, pool.row(line - 1));
  pool.row(pool.lyStart, BgEffects::BLANK_LINE);
  // The lowest line may keep only a scroll of 0, the one above it 0 or 1, as 1 still shows the
  // lowest line. BLANK_LINE is left as it is.
  for (const int above : {0, 1})
    if (const uint8_t scroll = pool.row(pool.lyEnd - above); scroll > above && scroll != BgEffects::BLANK_LINE)
      pool.row(pool.lyEnd - above, 0);
}

void openWithdrawal(BgEffects& pool, BgEffect& it) {
  openWindow(pool, it, SCY, oneMore);
  it.turn = 1;
}

// The two highest bits of `param` are its speed, the others its depth.
void withdraw(BgEffects& pool, BgEffect& it) {
  // A param of 0x50 means speed 1 and depth 0x10: turn shifts the picture by 1 to 0x0F, and there
  // it stays.
  if (it.turn >= (it.param & 0x3F)) return;
  pool.displaceLY(it.turn);
  it.turn += it.param >> 6;
}

void bounceDown(BgEffects& pool, BgEffect& it) {
  if (it.turn >= 0x38) return;
  // The cosine starts half a round in, at its lowest, and the 0x10 lifts its range to between 0
  // and 0x20.
  pool.displaceLY(u8(it.turn + cosine(it.param, 0x10) + 0x10));
  it.param += 2;
}

// Eight lines at a time, with a breath between.
void digDown(BgEffects& pool, BgEffect& it) {
  switch (it.jt) {
    case 0:
      return openWith<SCY, 2, 0>(pool, it);
    case 1:
      // param is 0 on the first visit, so the first eight lines sink without a wait. The 0x10 set
      // here is spent on the next visit, once turn has reached a multiple of 8.
      if (it.param != 0) return void(it.param--);
      it.param = 0x10, it.jt++;
      break;
    case 2:
      // With the window used up, this phase idles until the script moves jt to 3.
      if (pool.lyEnd - pool.lyStart - 1 < it.turn) break;
      if (it.turn % 8 == 0) it.jt--;
      pool.displaceLY(it.turn);
      it.turn += 2;
      break;
    case 3:
      pool.resetLCDStatCustom(it);
  }
}

void doubleTeam(BgEffects& pool, BgEffect& it) {
  const auto doubleTeamOverrides = [&](int pixels) {
    for (int line = 0; line < pool.span(); line++) pool.row(pool.lyStart + line, line % 2 == 0 ? pixels : -pixels);
  };
  switch (it.jt) {
    case 0:
      openWindow(pool, it, SCX, oneMore);
      it.turn = 0;
      break;
    case 1:
      // Even and odd lines part by a pixel more each frame. param stops at 0x10, the middle of the
      // sway in phase 2.
      return it.param >= 0x10 ? void(it.jt++) : doubleTeamOverrides(it.param++);
    case 2:
      doubleTeamOverrides(sine(it.turn, 2) + it.param);
      it.turn += 4;
      break;
    case 3:
      // Together again from 0x10 to 0; the step below 0 wraps to 0xFF, which marks the end. Phase
      // 4 has no case and waits for the script.
      return it.param == 0xFF ? void(it.jt++) : doubleTeamOverrides(it.param--);
    case 5:
      pool.resetLCDStatCustom(it);
  }
}

void waveDeformMon(BgEffects& pool, BgEffect& it) {
  if (it.jt == 0) return openWindow(pool, it, SCX, toLastLine);
  // param stops growing at 0x20, and the last wave stands until the script starts phase 2, which
  // counts down from there.
  if (it.jt == 1 && it.param < 0x20) pool.deformScreen(it.param++, 4);
  if (it.jt == 2) it.param == 0 ? pool.resetLCDStatCustom(it) : pool.deformScreen(it.param--, 4);
}

void settlingWaves(BgEffects& pool, BgEffect& it) {
  if (it.jt == 0) {
    openWindow(pool, it, SCX, toLastLine);
    it.turn = 0x40;
  } else if (it.jt == 1 && it.turn == 0) {
    pool.resetLCDStatCustom(it);
  } else if (it.jt == 1) {
    // From 0x40 this gives 8 for one frame, 7 down to 1 for eight frames each, and 0 for the last
    // seven.
    const int amount = it.turn-- >> 3 & 0x0F;
    pool.deformScreen(amount, amount);
  }
}

// It leaves the window open for the two that follow.
void startWater(BgEffects& pool, BgEffect& it) {
  openWindow(pool, it, SCY, toLastLine);
  it.end();
}

// A ring that spreads from the line `jt` of the window, and flattens.
void water(BgEffects& pool, BgEffect& it) {
  // Sixteen frames, as turn grows by 2. The lines are cleared but the window isn't closed, so
  // another ring or endWater can still use it.
  if (it.turn >= 0x20) {
    pool.clearLYOverrides();
    return it.end();
  }
  pool.deformWater(it.turn, 3 - (it.turn >> 4), it.param, it.jt);
  it.param += 4, it.turn += 2;
}

void endWater(BgEffects& pool, BgEffect& it) {
  pool.resetLCDStatCustom(it);
}

void rollingWater(BgEffects& pool, BgEffect& it) {
  // These tests don't exclude each other: phase 0 goes on to phase 1 in the same frame. While lcdc
  // is none, the waves don't rotate.
  if (it.jt == 0) pool.initSurfWaves(2, 2), it.jt++;
  if (it.jt == 1 && pool.lcdc != none) pool.rotateSurfWave();
  if (it.jt == 2) pool.resetLCDStatCustom(it);
}

}  // namespace

std::span<const Row> ofLines() {
  static constexpr Row OF_LINES[] = {
      {"SHAKE_SCREEN_X", shakeScreen<&BgState::scx>},
      {"SHAKE_SCREEN_Y", shakeScreen<&BgState::scy>},
      {"ROLLOUT", rollout},
      {"WOBBLE_SCREEN", wobbleScreen},
      {"TACKLE", lunge<1, false>},
      {"BETA_PURSUIT", lunge<-1, false>},
      {"VITAL_THROW", lunge<-1, true>},
      {"WOBBLE_MON", windowed<openWith<SCX, 0, 0>, wobbleMon>},
      {"WOBBLE_PLAYER", windowed<openUpperHalf, wobbleOnce>},
      {"FLAIL", windowed<openWith<SCX, 0, 0>, flail>},
      {"VIBRATE_MON", vibrate},
      {"WHIRLPOOL", windowed<openWhirlpool, travelUp>},
      {"PSYCHIC", windowed<openPsychic, travelUpSlowly>},
      {"TELEPORT", windowed<openTeleport, travelUp>},
      {"NIGHT_SHADE", windowed<openRipple, travelUp>},
      {"ACID_ARMOR", windowed<openMelting, melt>},
      {"WITHDRAW", windowed<openWithdrawal, withdraw>},
      {"BOUNCE_DOWN", windowed<openWith<SCY, 1, 0x20>, bounceDown>},
      {"DIG", digDown},
      {"DOUBLE_TEAM", doubleTeam},
      {"WAVE_DEFORM_MON", waveDeformMon},
      {"BETA_SEND_OUT_MON2", settlingWaves},
      {"START_WATER", startWater},
      {"WATER", water},
      {"END_WATER", endWater},
      {"SURF", rollingWater},
  };
  return OF_LINES;
}

}  // namespace kirvane::gen2::bgEffects
