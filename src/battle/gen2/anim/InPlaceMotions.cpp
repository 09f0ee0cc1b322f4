/*
 * Moves the objects that stay around one place: they bounce, shake, clap, rise, fall or sway
 * there. As with the flights, a handler advances one object by a frame, with its phase in jt and
 * its angles, timers and fractions in var1 and var2. Mostly they change the offsets and leave x
 * and y alone, and they end the object themselves or wait for jt to be raised. The wave is the
 * exception, since it also steers the pool's line override. The table at the end ties names to
 * handlers.
 */
#include "battle/gen2/anim/Motions.h"

namespace kirvane::gen2::motions {

namespace {

void stand(AnimObjects&, AnimObject& it) {
  if (it.jt != 0) it.deinit();
}

// Each bounce is `param` lower.
void drop(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.var1 = 0x30, it.var2 = 0x48;
  it.yOffset = sine(it.var1++, it.var2);
  if (it.var1 & 0x3F) return;
  it.var1 = 0x20;
  // Compared before the subtraction, so the byte can't wrap. With a param of 0x10 the heights are
  // 0x48, 0x38, 0x28, 0x18 and 8, and then it ends.
  it.var2 <= it.param ? it.deinit() : void(it.var2 -= it.param);
}

// To the other side of its line, once it has been `hold` frames on this one.
void changeSides(AnimObject& it, int hold) {
  // The call that changes sides sets the wait, so a side lasts hold + 1 calls: a hold of 2 changes
  // on every third.
  if (it.var1 != 0) return void(it.var1--);
  it.var1 = hold, it.xOffset = -it.xOffset;
}

void shake(AnimObjects&, AnimObject& it) {
  // The low half of param is the distance and the high half the wait: 0x34 shakes 4 pixels to
  // either side with a hold of 3.
  if (begins(it)) it.xOffset = it.param & 0x0F, it.var1 = 0;
  if (it.jt == 1) changeSides(it, it.param >> 4);
  if (it.jt == 2) it.deinit();
}

void paralyzed(AnimObjects& pool, AnimObject& it) {
  if (!begins(it)) return changeSides(it, it.param);
  // Read first, as param is overwritten below with the hold alone. A param of 0xB4 is flipped,
  // starts at -4 and holds for 3.
  const bool flipped = it.param & 0x80;
  it.var1 = 0;
  it.xOffset = (flipped ? -1 : 1) * (it.param & 0x0F);
  it.param = it.param >> 4 & 7;
  if (flipped) showFrameset(pool, it, "PARALYZED_FLIPPED");
}

// A wave that rises to `param`, with the rippling lines below its crest.
void surf(AnimObjects& pool, AnimObject& it) {
  const auto rippleFrom = [&](int line) {
    if (pool.lyOverride) pool.lyOverride->first = u8(line);
  };
  if (begins(it)) {
    pool.lyOverride = {0x58, 0x5E};
  } else if (it.jt == 1 && it.y < it.param) {
    it.jt++;
    rippleFrom(0);
  } else if (it.jt == 1) {
    it.y--;
    it.yOffset = sine(it.var1, 0x10);
    // yOffset is a byte, so a dip of 8 counts here as 0xF8. With y at 0x40 that makes 0x128, and
    // u8 in rippleFrom brings it back to 0x28.
    const int top = it.yOffset + it.y - 0x10;
    if (top < 0) return;
    rippleFrom(top);
    it.xOffset = (it.xOffset + 1) & 7;
    it.var1 += 2;
  } else if (it.jt == 3 && it.y >= 0x70) {
    // The wave is off the screen, so the lines are released together with the object that bent
    // them.
    pool.lyOverride.reset();
    it.deinit();
  } else if (it.jt == 3) {
    if ((it.y += 2) >= 0x10) rippleFrom(it.y - 0x10);
  } else if (it.jt == 4) {
    it.deinit();
  }
}

// Two halves clap together, and rest five frames between swings. Gives where this half is, while it swings.
std::optional<uint8_t> clap(AnimObject& it, int speed) {
  // Bit 7 tells the halves apart. They start half a turn from each other, so their offsets mirror
  // each other and they meet at the same time.
  if (begins(it)) it.var1 = it.param & 0x80 ? 0x30 : 0x10, it.param &= 0x7F;
  if (it.jt != 1) {
    // Phases 2 to 6 are the rest, and 6 % 6 + 1 leads back to the swing in phase 1.
    if (it.jt <= 6) it.jt = it.jt % 6 + 1;
    return std::nullopt;
  }
  const uint8_t offset = sine(it.var1, it.param);
  if (((it.var1 += speed) & 0x1F) == 0) it.jt++;
  return offset;
}

void clampEncore(AnimObjects&, AnimObject& it) {
  // Kept because reinit below replaces framesetId. Adding to that instead would move further along
  // the order on each swing.
  if (it.jt == 0) it.var2 = it.framesetId;
  const auto offset = clap(it, 1);
  if (!offset) return;
  it.xOffset = *offset;
  it.reinit(it.var2 + (s8(*offset) >= 0));
}

void bite(AnimObjects& pool, AnimObject& it) {
  const auto offset = clap(it, 2);
  if (!offset) return;
  it.yOffset = *offset;
  showFrameset(pool, it, s8(*offset) < 0 ? "BITE_1" : "BITE_2");
}

void powder(AnimObjects&, AnimObject& it) {
  if (it.yOffset >= 0x38) return it.deinit();
  // Half a pixel a call, so a fall from 0 to 0x38 takes 112 calls.
  add16(it.yOffset, it.var1, 0x80);
  it.xOffset ^= 0x10;
}

void thunderWave(AnimObjects& pool, AnimObject& it) {
  if (it.jt == 3) it.deinit();
  if (it.jt != 1) return;
  showFrameset(pool, it, "THUNDER_WAVE_EXTRA");
  it.jt++;
}

void wrap(AnimObjects&, AnimObject& it) {
  if (it.jt != 1) return;
  // Relies on the next frameset in the order being the second one of this object.
  it.reinit(it.framesetId + 1);
  it.jt++;
}

void moveUp(AnimObjects&, AnimObject& it) {
  // Up is negative, so a rising offset runs from 0 over 0xFF down to 0xD8, 40 pixels up. Zero is
  // let through as the start.
  if (it.yOffset != 0 && it.yOffset < 0xD8) return it.deinit();
  it.yOffset -= it.param;
}

// `param` is its direction: up, level or down.
void soundWave(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) {
    // Swaps up and down for the other side's turn, and leaves 1, the level one, as it is.
    if (pool.env.battleTurn != 0) it.param = 2 - it.param;
    it.var1 = 8;
    return showFrameset(pool, it, "SOUND_1", it.param);
  }
  if (it.var1 == 0) return it.deinit();
  it.var1--;
  it.xOffset = sine(it.var2, 0x10);
  it.var2 += 2;
  if (it.param != 1) it.yOffset = it.param == 0 ? -it.xOffset : it.xOffset;
}

void amnesia(AnimObjects& pool, AnimObject& it) {
  constexpr uint8_t AMNESIA_OFFSETS[] = {0xEC, 0xF8, 0x00};
  if (it.jt == 2) it.deinit();
  if (!begins(it)) return;
  showFrameset(pool, it, "AMNESIA_1", it.param);
  // A param past the table still picks a frameset but gets no offset.
  it.yOffset = it.param < std::size(AMNESIA_OFFSETS) ? AMNESIA_OFFSETS[it.param] : 0;
}

void floatUp(AnimObjects&, AnimObject& it) {
  it.xOffset = sine(it.var1, 4);
  it.var1 += 2;
  add16(it.yOffset, it.var2, -0x60);
}

void dig(AnimObjects&, AnimObject& it) {
  it.yOffset = sine(it.var1, 0x10);
  it.var1 -= 2, it.x++;
}

void thread(AnimObjects& pool, AnimObject& it) {
  if (!begins(it)) return;
  if (it.param == 0) it.oamFlags |= AnimObjects::OAM_YFLIP;
  showFrameset(pool, it, "STRING_SHOT_1", it.param);
}

// Each bounce is half as high. It rolls on where its angle has no bit of `param`.
void thiefPayday(AnimObjects&, AnimObject& it) {
  if (begins(it)) it.var1 = 0x28, it.var2 = it.y - 0x28;
  it.yOffset = sine(it.var1, it.var2);
  // A param of 0 rolls on each call, 1 on every second and 3 on every fourth.
  if ((it.var1++ & it.param) == 0) it.x--;
  if ((it.var1 & 0x3F) == 0) it.var1 = 0x20, it.var2 >>= 1;
}

void speedLine(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) showFrameset(pool, it, "SPEED_LINE_1", it.param & 0x7F);
  it.xOffset += it.param & 0x80 ? -1 : 1;
}

void sludge(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) return void(it.var1 = 0x0C);
  if (it.jt == 1) {
    // Waits 12 calls before it bursts, and rises from then on.
    if (it.var1 != 0) return void(it.var1--);
    it.jt++;
    showFrameset(pool, it, "SLUDGE_BUBBLE_BURST");
  }
  if (it.jt == 2) it.yOffset--;
}

void metronomeSparkleSketch(AnimObjects&, AnimObject& it) {
  if (it.yOffset >= 0x20) return it.deinit();
  it.xOffset = cosine(it.param, 8);
  // param is the angle itself. From an even start it meets a multiple of 8 every four calls, and
  // the sparkle then sinks a pixel.
  if (((it.param += 2) & 7) == 0) it.yOffset++;
}

void healBellNotes(AnimObjects& pool, AnimObject& it) {
  if (begins(it)) showFrameset(pool, it, "MUSIC_NOTE_1", it.param);
  if (it.yOffset >= 0x38) return it.deinit();
  it.yOffset++;
  it.xOffset = cosine(it.var1++, 0x18);
  if (it.y % 2 == 0) it.x--;
}

void batonPass(AnimObjects&, AnimObject& it) {
  if (it.param == 0) return;
  it.yOffset = upward(sine(it.var1++, it.param));
  // A bounce takes 32 calls. Halving brings param to 0 in the end, and the object then lies still.
  if ((it.var1 & 0x1F) == 0) it.param >>= 1;
}

void rapidSpin(AnimObjects&, AnimObject& it) {
  // Steps of 4 from 0 meet 0xD0 after 12 calls. The test is for equality, so the start has to be a
  // multiple of 4.
  it.yOffset == 0xD0 ? it.deinit() : void(it.yOffset -= 4);
}

void betaPursuit(AnimObjects&, AnimObject& it) {
  switch (it.jt) {
    case 0:
      it.jt = it.param != 0 ? 2 : 1;
      // 20 pixels up. Six steps of 4 bring the byte over 0 to 4, where phase 1 ends it.
      if (it.param == 0) it.yOffset = 0xEC;
      break;
    case 1:
      return it.yOffset == 4 ? it.deinit() : void(it.yOffset += 4);
    case 2:
      if (it.yOffset != 0xD8) it.yOffset -= 4;
      break;
    case 3:
      it.deinit();
  }
}

// It begins again at the top, so that one object is a steady fall. `param` picks how hard the wind blows.
void rainSandstorm(AnimObjects&, AnimObject& it) {
  constexpr int WINDS[] = {2, 8, 4};
  if (it.jt == 0) return void(it.jt = it.param + 1);
  // A param above 2 has no wind, and such an object stays still.
  if (it.jt > std::size(WINDS)) return;
  it.yOffset = it.yOffset + 4 >= 0x70 ? 0 : it.yOffset + 4;
  it.xOffset += WINDS[it.jt - 1];
}

void ancientPower(AnimObjects&, AnimObject& it) {
  if (it.var1 >= 0x20) return it.deinit();
  // var1 runs through half a turn in 32 calls, so the rock goes out and comes back once before it
  // is removed.
  it.yOffset = -sine(it.var1++, it.param);
}

}  // namespace

std::span<const Row> inPlace() {
  static constexpr Row IN_PLACE[] = {
      {"AMNESIA", amnesia},
      {"ANCIENT_POWER", ancientPower},
      {"BATON_PASS", batonPass},
      {"BETA_PURSUIT", betaPursuit},
      {"BITE", bite},
      {"CLAMP_ENCORE", clampEncore},
      {"DIG", dig},
      {"DROP", drop},
      {"FLOAT_UP", floatUp},
      {"HEAL_BELL_NOTES", healBellNotes},
      {"METRONOME_SPARKLE_SKETCH", metronomeSparkleSketch},
      {"MOVE_UP", moveUp},
      {"NULL", stand},
      {"PARALYZED", paralyzed},
      {"POWDER", powder},
      {"RAIN_SANDSTORM", rainSandstorm},
      {"RAPID_SPIN", rapidSpin},
      {"SHAKE", shake},
      {"SLUDGE", sludge},
      {"SOUND", soundWave},
      {"SPEED_LINE", speedLine},
      {"STRING", thread},
      {"SURF", surf},
      {"THIEF_PAYDAY", thiefPayday},
      {"THUNDER_WAVE", thunderWave},
      {"WRAP", wrap},
  };
  return IN_PLACE;
}

}  // namespace kirvane::gen2::motions
