#pragma once
#include <string_view>

namespace kirvane {

// What a move's animation asks of the screen besides its own sprites. The data names them; they become these when an
// animation is compiled.
enum class AnimEffect {
  none,
  unknown,

  darkScreenFlash,
  flashScreenLong,
  darkScreenPalette,
  lightScreenPalette,
  darkenMonPalette,
  resetScreenPalette,
  shakeScreen,
  shakeEnemyHud,
  wavyScreen,
  delay10,

  slideMonOff,
  slideEnemyMonOff,
  slideMonHalfOff,
  slideMonUp,
  slideMonDown,
  slideMonDownAndHide,
  moveMonHorizontally,
  resetMonPosition,
  shakeBackAndForth,
  bounceUpAndDown,
  squishMonPic,
  minimizeMon,
  showMonPic,
  showEnemyMonPic,
  hideMonPic,
  hideEnemyMonPic,
  blinkMon,
  blinkEnemyMon,
  flashMonPic,
  flashEnemyMonPic,
  transformMon,
  substituteMon,

  // Emitters: their sprites are computed, not stored.
  spiralBallsInward,
  shootBallsUpward,
  shootManyBallsUpward,
  waterDropletsEverywhere,
  leavesFalling,
  petalsFalling,

  // What compiling adds.
  tink,
  hideAttackerPic,
  rumble,
};

AnimEffect animEffectNamed(std::string_view name);
int framesBlockedBy(AnimEffect effect);  // for how long the animation stands still over it

}  // namespace kirvane
