#pragma once

namespace kirvane {

// The cartridge's waiting times, in logic steps unless a name says pixels. Much of its running time is spent in pauses
// that change nothing on the screen; whoever leaves them out plays visibly faster than the hardware.
struct Timing {
  static constexpr int DELAY3 = 3;  // the short pause that lets the background settle

  static constexpr int FADE_IN_FROM_BLACK = 32;  // fades hold each shade for 8 steps
  static constexpr int FADE_OUT_TO_BLACK = 32;
  static constexpr int FADE_OUT_TO_WHITE = 24;
  static constexpr int FADE_IN_FROM_WHITE = 24;
  static constexpr int WARP_FADE_OUT = FADE_OUT_TO_BLACK;
  static constexpr int WARP_FADE_IN = 0;         // a new map is shown at once
  static constexpr int POST_BATTLE_RETURN = 10;  // before the map is entered again
  static constexpr int FIELD_TELEPORT = 60 + DELAY3;

  static constexpr int TEXT_SCROLL_LINE = 5;
  static constexpr int TEXT_SCROLL_PAIR = 2 * TEXT_SCROLL_LINE;
  static constexpr int TEXT_PRE_ADVANCE = DELAY3;  // the arrow shows, presses do not count yet
  static constexpr int TEXT_PAGE_CLEAR = 20;       // the empty box before a new page
  static constexpr int YES_NO_ANSWER = 15;         // the answer stays before the screen is restored

  static constexpr int BATTLE_SLIDE_IN_FRAMES = 72;  // both pictures slide in over 144 pixels
  static constexpr int BATTLE_SLIDE_PX_PER_FRAME = 2;
  static constexpr int TRAINER_INTRO_SFX_GAP = 20;  // between the intro sound and the row of balls
  static constexpr int BATTLE_START_SENDOUT = 40;
  static constexpr int MOVE_ANIM_PRE = DELAY3;
  static constexpr int MOVE_STATUS_OR_MISS = 30;
  static constexpr int SHAKE_VERTICAL = 48;
  static constexpr int SHAKE_HORIZ_HEAVY = 72;
  static constexpr int SHAKE_HORIZ_SLOW = 48;
  static constexpr int SHAKE_HORIZ_LIGHT = 18;
  static constexpr int SHAKE_HORIZ_SLOW2 = 24;
  static constexpr int BLINK_MON = 60;    // six times 5 steps hidden and 5 shown
  static constexpr int FAINT_SLIDE = 14;  // 7 rows
  static constexpr int FAINT_SLIDE_ROW = 2;
  static constexpr int FAINT_SLIDE_STEP = 8 / FAINT_SLIDE_ROW;  // pixels a step
  static constexpr int CRIT_OHKO_TEXT = 20;
  static constexpr int SWITCH_PLAYER_MON = 50;
  static constexpr int TRAINER_VICTORY = 40;

  static constexpr int HP_BAR_PIXELS = 48;
  static constexpr int HP_BAR_PIXEL_STEP = 2;  // for each pixel the bar moves
  static constexpr int HP_BAR_HP_STEP = 1;     // for each point, where the number counts along: on the player's side

  // The bar's length. Who still stands shows at least one pixel.
  static int hpBarPixels(int hp, int maxHP);
  // The bar moves one point at a time: what one of these moves costs, the end of a drain, and a whole one.
  static int hpDrainStepFrames(int fromHP, int toHP, int maxHP, bool playerSide);
  static int hpDrainClosingFrames(bool playerSide);
  static int hpDrainFrames(int fromHP, int toHP, int maxHP, bool playerSide);
};

}  // namespace kirvane
