/*
 * Ties the effect names found in the animation data to AnimEffect values and to the number of
 * frames each one blocks the animation. Both lookups search the same table, one by name and the
 * other by effect, so an effect needs a single row here. What an effect looks like is decided
 * elsewhere, and its length there must be kept in step with the number here by hand.
 */
#include "battle/picture/AnimEffect.h"

#include <algorithm>

namespace kirvane {
namespace {

// Also the answer for enum values that have no row, such as none, unknown and rumble.
constexpr int FRAMES_OF_UNKNOWN_EFFECT = 8;

struct NamedEffect {
  std::string_view name;
  AnimEffect effect;
  // Rows that leave this out do not hold the animation up: the palette changes, whose shades are
  // held until they are replaced, and the emitters. Where BattleEffects plays a fixed program the
  // number can be checked against it: its long flash lasts 48 frames and its screen shake 72,
  // while the HUD shake is over after 32 of its 44.
  int frames = 0;
};

// Some block a little longer than their motion lasts, as on the console.
constexpr NamedEffect NAMED_EFFECTS[] = {
    {"SE_DARK_SCREEN_FLASH", AnimEffect::darkScreenFlash, 4},
    {"SE_FLASH_SCREEN_LONG", AnimEffect::flashScreenLong, 48},
    {"SE_DARK_SCREEN_PALETTE", AnimEffect::darkScreenPalette},
    {"SE_LIGHT_SCREEN_PALETTE", AnimEffect::lightScreenPalette},
    {"SE_DARKEN_MON_PALETTE", AnimEffect::darkenMonPalette},
    {"SE_RESET_SCREEN_PALETTE", AnimEffect::resetScreenPalette},
    {"SE_SHAKE_SCREEN", AnimEffect::shakeScreen, 72},
    {"SE_SHAKE_ENEMY_HUD", AnimEffect::shakeEnemyHud, 44},
    {"SE_WAVY_SCREEN", AnimEffect::wavyScreen, 255},
    {"SE_DELAY_ANIMATION_10", AnimEffect::delay10, 10},
    {"SE_SLIDE_MON_OFF", AnimEffect::slideMonOff, 24},
    {"SE_SLIDE_ENEMY_MON_OFF", AnimEffect::slideEnemyMonOff, 24},
    {"SE_SLIDE_MON_HALF_OFF", AnimEffect::slideMonHalfOff, 19},
    {"SE_SLIDE_MON_UP", AnimEffect::slideMonUp, 14},
    {"SE_SLIDE_MON_DOWN", AnimEffect::slideMonDown, 21},
    {"SE_SLIDE_MON_DOWN_AND_HIDE", AnimEffect::slideMonDownAndHide, 19},
    {"SE_MOVE_MON_HORIZONTALLY", AnimEffect::moveMonHorizontally, 3},
    {"SE_RESET_MON_POSITION", AnimEffect::resetMonPosition, 3},
    {"SE_SHAKE_BACK_AND_FORTH", AnimEffect::shakeBackAndForth, 96},
    {"SE_BOUNCE_UP_AND_DOWN", AnimEffect::bounceUpAndDown, 108},
    {"SE_SQUISH_MON_PIC", AnimEffect::squishMonPic, 26},
    {"SE_MINIMIZE_MON", AnimEffect::minimizeMon, 6},
    {"SE_SHOW_MON_PIC", AnimEffect::showMonPic, 3},
    {"SE_SHOW_ENEMY_MON_PIC", AnimEffect::showEnemyMonPic, 3},
    {"SE_HIDE_MON_PIC", AnimEffect::hideMonPic, 3},
    {"SE_HIDE_ENEMY_MON_PIC", AnimEffect::hideEnemyMonPic, 3},
    {"SE_BLINK_MON", AnimEffect::blinkMon, 60},
    {"SE_BLINK_ENEMY_MON", AnimEffect::blinkEnemyMon, 60},
    {"SE_FLASH_MON_PIC", AnimEffect::flashMonPic, 4},
    {"SE_FLASH_ENEMY_MON_PIC", AnimEffect::flashEnemyMonPic, 4},
    {"SE_TRANSFORM_MON", AnimEffect::transformMon, 4},
    {"SE_SUBSTITUTE_MON", AnimEffect::substituteMon, 3},
    {"SE_SPIRAL_BALLS_INWARD", AnimEffect::spiralBallsInward},
    {"SE_SHOOT_BALLS_UPWARD", AnimEffect::shootBallsUpward},
    {"SE_SHOOT_MANY_BALLS_UPWARD", AnimEffect::shootManyBallsUpward},
    {"SE_WATER_DROPLETS_EVERYWHERE", AnimEffect::waterDropletsEverywhere},
    {"SE_LEAVES_FALLING", AnimEffect::leavesFalling},
    {"SE_PETALS_FALLING", AnimEffect::petalsFalling},
    {"SFX_TINK", AnimEffect::tink, FRAMES_OF_UNKNOWN_EFFECT},
    {"SE_HIDE_ATTACKER_PIC", AnimEffect::hideAttackerPic, FRAMES_OF_UNKNOWN_EFFECT},
};

}  // namespace

// The name must match exactly, case included. Anything else, the empty name too, becomes unknown
// and never none, so a caller can tell a mistyped effect from a row without one.
AnimEffect animEffectNamed(std::string_view name) {
  const auto* found = std::ranges::find(NAMED_EFFECTS, name, &NamedEffect::name);
  return found == std::end(NAMED_EFFECTS) ? AnimEffect::unknown : found->effect;
}

// Zero and the fallback differ: SE_DARK_SCREEN_PALETTE is found and gives 0, while unknown is not
// found and gives 8.
int framesBlockedBy(AnimEffect effect) {
  const auto* found = std::ranges::find(NAMED_EFFECTS, effect, &NamedEffect::effect);
  return found == std::end(NAMED_EFFECTS) ? FRAMES_OF_UNKNOWN_EFFECT : found->frames;
}

}  // namespace kirvane
