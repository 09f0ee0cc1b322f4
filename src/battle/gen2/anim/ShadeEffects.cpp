/*
 * Changes palettes over time: of the whole screen through the registers, of one monster through
 * monShade, or line by line through a window. Lists of shades close with DONE or AGAIN, and when
 * nthPal or nextPal gives nothing, the effect winds up. Effects on monsters put NORMAL_PAL back
 * before they end, while walkPalettes leaves the last palette standing. As elsewhere, jt is the
 * phase, except in flash, where it counts frames.
 */
#include "battle/gen2/anim/BgEffects.h"

namespace kirvane::gen2::bgEffects {

namespace {

constexpr uint8_t DONE = BgEffects::LIST_END, AGAIN = BgEffects::LIST_AGAIN;
// As a template, each list has static storage, which lets it be a reference argument of the
// effects below.
template <uint8_t... BYTES>
constexpr std::array<uint8_t, sizeof...(BYTES)> SHADES{BYTES...};

// `param` flashes, each held for `turn` more frames.
template <uint8_t OTHER>
void flash(BgEffects& pool, BgEffect& it) {
  if (it.jt != 0) return void(it.jt--);
  it.jt = it.turn;
  if (it.param == 0) return it.end();
  // The last value of param is 0, which is even, so the flashing stops on the normal palette. A
  // param of 4 and a turn of 2 give OTHER, normal, OTHER, normal, three frames each.
  pool.bgp = --it.param % 2 == 0 ? BgState::NORMAL_PAL : OTHER;
}

template <const auto& LIST, uint8_t BgState::*... REGISTERS>
void walkPalettes(BgEffects& pool, BgEffect& it) {
  const auto palette = BgEffects::nthPal(it, LIST);
  if (!palette) return it.end();
  ((pool.*REGISTERS = *palette), ...);
}

// Of one monster. The halves of `param` are the frames between two shades and those before the first.
template <const auto& LIST>
void rapidCyclePals(BgEffects& pool, BgEffect& it) {
  uint8_t& shade = pool.monShade[it.firstAim];
  if (it.jt == 0) {
    // The timer moves to turn, and param is cleared before nextPal first uses the effect.
    it.turn = it.param, it.param = 0, it.jt++;
  } else if (it.jt > 1) {
    shade = BgState::NORMAL_PAL;
    it.end();
  } else if (it.turn & 0x0F) {
    it.turn--;
  } else {
    // Refills the low half for the next wait: 0x20 becomes 0x22, so a shade is taken every third
    // frame.
    it.turn |= it.turn >> 4;
    const auto next = BgEffects::nextPal(it, LIST);
    // At the end of the list the shade stays one more frame, and the phase after puts the normal
    // one back.
    next ? shade = *next : it.jt++;
  }
}

// One darkens while the other pales.
void fadeBoth(BgEffects& pool, BgEffect& it) {
  constexpr uint8_t FADE_BOTH[][2] = {{0xE4, 0xE4}, {0xF8, 0x90}, {0xFC, 0x40}, {0xF8, 0x90}};
  if (it.jt == 0) {
    it.param = 0, it.jt++;
  } else if (it.jt > 1) {
    pool.monShade = {BgState::NORMAL_PAL, BgState::NORMAL_PAL};
    // A cycle takes 32 frames, four pairs of eight each, so the wrap of param at 256 falls between
    // two cycles.
    it.end();
  } else if (const int frame = it.param++; frame % 8 == 0) {
    pool.monShade[pool.sideKey(it)] = FADE_BOTH[frame / 8 % 4][0];
    pool.monShade[opposite(pool.sideKey(it))] = FADE_BOTH[frame / 8 % 4][1];
  }
}

// Paints every second line, from white to normal. False when that is through.
bool openBlind(BgEffects& pool, BgEffect& it, bool withLastLine) {
  constexpr uint8_t BETA_SEND_OUT_PALS[] = {0x00, 0x40, 0x90, 0xE4};
  // Each palette holds for eight calls, so the call after the 32nd returns false. The caller must
  // zero param before another pass.
  const size_t step = it.param++ >> 3;
  if (step >= std::size(BETA_SEND_OUT_PALS)) return false;
  for (int line = 0; line < pool.span() / 2; line++) pool.row(pool.lyStart + 2 * line, BETA_SEND_OUT_PALS[step]);
  if (withLastLine) pool.row(pool.lyEnd - 1, BETA_SEND_OUT_PALS[step]);
  return true;
}

void blind(BgEffects& pool, BgEffect& it) {
  switch (it.jt) {
    case 0:
      // The lines hold palettes here and not scrolls, so their neutral value is NORMAL_PAL instead
      // of 0.
      pool.clearLYOverrides(BgState::NORMAL_PAL);
      pool.setLCDStatCustoms1(BgState::Register::BGP, it);
      pool.lyEnd++;
      pool.fillLY(0x00);
      it.param = 0, it.jt++;
      break;
    case 2:
      // Moving the start down by a line makes the second pass paint the lines that the first left
      // white. Phases 1 and 4 have no case and wait for the script.
      if (!openBlind(pool, it, false)) it.param = 0, pool.lyStart++, it.jt++;
      break;
    case 3:
      if (!openBlind(pool, it, true)) it.jt++;
      break;
    case 5:
      pool.resetVideoHRAM();
      it.end();
  }
}

constexpr auto& OB_GRAY_YELLOW = SHADES<0xE4, 0x90, AGAIN>;
constexpr auto& OB_MID_GRAY_YELLOW = SHADES<0xE4, 0xD8, AGAIN>;
constexpr auto& BG_INVERTED = SHADES<0x1B, 0x63, 0x87, AGAIN>;
constexpr auto& DARK_THEN_LIGHT = SHADES<0xE4, 0xF8, 0xFC, 0xF8, 0xE4, 0x90, 0x40, 0x90, AGAIN>;
// The run of zeros is the wait: each holds white for one more step.
constexpr auto& WHITE_FOR_A_WHILE = SHADES<0xE4, 0x90, 0x40, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x40, 0x90, 0xE4, DONE>;

}  // namespace

std::span<const Row> ofShades() {
  static constexpr Row OF_SHADES[] = {
      {"FLASH_INVERTED", flash<0x1B>},
      {"FLASH_WHITE", flash<0x00>},
      {"WHITE_HUES", walkPalettes<SHADES<0xE4, 0xE0, 0xD0, DONE>, &BgState::bgp>},
      {"BLACK_HUES", walkPalettes<SHADES<0xE4, 0xF4, 0xF8, DONE>, &BgState::bgp>},
      {"ALTERNATE_HUES", walkPalettes<DARK_THEN_LIGHT, &BgState::bgp, &BgState::obp1>},
      {"CYCLE_OBPALS_GRAY_AND_YELLOW", walkPalettes<OB_GRAY_YELLOW, &BgState::obp0>},
      {"CYCLE_MID_OBPALS_GRAY_AND_YELLOW", walkPalettes<OB_MID_GRAY_YELLOW, &BgState::obp0>},
      {"CYCLE_BGPALS_INVERTED", walkPalettes<BG_INVERTED, &BgState::bgp>},
      {"RAPID_FLASH", rapidCyclePals<SHADES<0xE4, 0x6C, AGAIN>>},
      {"FADE_MON_TO_LIGHT", rapidCyclePals<SHADES<0xE4, 0x90, 0x40, DONE>>},
      {"FADE_MON_TO_BLACK", rapidCyclePals<SHADES<0xE4, 0xF8, 0xFC, DONE>>},
      {"FADE_MON_TO_LIGHT_REPEATING", rapidCyclePals<SHADES<0xE4, 0x90, 0x40, 0x90, AGAIN>>},
      {"FADE_MON_TO_BLACK_REPEATING", rapidCyclePals<SHADES<0xE4, 0xF8, 0xFC, 0xF8, AGAIN>>},
      {"CYCLE_MON_LIGHT_DARK_REPEATING", rapidCyclePals<DARK_THEN_LIGHT>},
      {"FLASH_MON_REPEATING", rapidCyclePals<SHADES<0xE4, 0xFC, 0xE4, 0x00, AGAIN>>},
      {"FADE_MON_TO_WHITE_WAIT_FADE_BACK", rapidCyclePals<WHITE_FOR_A_WHILE>},
      {"FADE_MON_FROM_WHITE", rapidCyclePals<SHADES<0x00, 0x40, 0x90, 0xE4, DONE>>},
      {"FADE_MONS_TO_BLACK_REPEATING", fadeBoth},
      {"BETA_SEND_OUT_MON1", blind},
  };
  return OF_SHADES;
}

}  // namespace kirvane::gen2::bgEffects
