/*
 * Turns the animation's timed events, and the hits of a battle, into changes of screen shades,
 * shakes, battler pictures and sounds. applyAnimEffect starts an effect and returns at once;
 * updateFx then moves whatever is running on by a frame. The running state lives in the battle's
 * own fields, reached through fields(), and not in this class. Who attacks is read from the
 * queue's state, so that must be set before an event is applied. Hits differ from animation events
 * in that they also make the queue wait until they have been seen.
 */
#include "battle/picture/BattleEffects.h"

#include <algorithm>

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/picture/AnimRoles.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/Presentation.h"
#include "core/Timing.h"
#include "kirvane/rules/MoveDef.h"
#include "render/color/PaletteFX.h"

namespace kirvane {
namespace {

// Entry n is the shade that shade n is shown as, from 0 for the lightest to 3 for black; {0, 1, 2,
// 3} changes nothing.
constexpr ShadeMap ALL_WHITE{0, 0, 0, 0}, DARK_SCREEN{3, 3, 2, 1}, LIGHT_SCREEN{0, 0, 1, 2};

// There the lightest shade is the paper of every zone, and effects leave it alone.
bool colorsByRegions() {
  return PaletteFX::mode() == "gbc" || PaletteFX::mode() == "gbc_inv";
}

// Down to black, up to white and back: once slowly, and twice at double the speed.
std::vector<ShadeStep> longFlash() {
  // Where zones have their own paper this is 0, so dusk and night leave the lightest shade at 0;
  // elsewhere they take it to 1 and then 2.
  const uint8_t keepsPaper = colorsByRegions() ? 0 : 1;
  const ShadeMap dusk{keepsPaper, 2, 3, 3}, night{static_cast<uint8_t>(2 * keepsPaper), 3, 3, 3}, black{3, 3, 3, 3};
  const ShadeMap plain{0, 1, 2, 3}, glare{0, 0, 0, 1};
  std::vector<ShadeStep> steps;
  // Twelve maps at 2, 1 and 1 frames make 48, the time that framesBlockedBy gives for this effect.
  for (const int frames : {2, 1, 1})
    for (const ShadeMap& map :
         {dusk, night, black, night, dusk, plain, LIGHT_SCREEN, glare, ALL_WHITE, glare, LIGHT_SCREEN, plain})
      steps.push_back({map, frames});
  return steps;
}

// Jumps aside and back, a pixel less each time. From 8 that is 8 rounds of 5 + 4 frames, 72 in
// all; from 2 it is 18.
ShakeProgram fastShakeProg(int amplitude) {
  ShakeProgram program;
  for (int dx = amplitude; dx >= 1; dx--) program.insert(program.end(), {{.dx = dx, .frames = 5}, {.frames = 4}});
  return program;
}

// Glides out and back a pixel at a time: with amplitude 3 the offsets are 1, 2, 3, 2, 1, 0. Each
// lasts 2 frames, so that two times take 24.
ShakeProgram slowShakeProg(int amplitude, int times) {
  ShakeProgram program;
  for (int time = 0; time < times; time++)
    for (int step = 1; step <= 2 * amplitude; step++)
      program.push_back({.dx = amplitude - std::abs(amplitude - step), .frames = 2});
  return program;
}

// The same dwindling jump as fastShakeProg, but downward and in rounds of 3 + 3 frames: 48 in all.
ShakeProgram verticalShakeProg() {
  ShakeProgram program;
  for (int dy = 8; dy >= 1; dy--) program.insert(program.end(), {{.dy = dy, .frames = 3}, {.frames = 3}});
  return program;
}

ShakeProgram hudShakeProg() {
  ShakeProgram program;
  for (int time = 0; time < 8; time++) program.insert(program.end(), {{.dx = 2, .frames = 2}, {.dx = -2, .frames = 2}});
  return program;
}

// A plain hit on the player has no program here, since applyHitFx blinks the picture instead. An
// empty program means neither shake nor wait.
ShakeProgram shakeOfHit(HitType type) {
  switch (type) {
    case HitType::enemyPlain:
      return verticalShakeProg();
    case HitType::enemyAdded:
      return fastShakeProg(8);
    case HitType::enemyHarmless:
      return slowShakeProg(6, 2);
    case HitType::playerAdded:
      return fastShakeProg(2);
    case HitType::playerHarmless:
      return slowShakeProg(3, 2);
    default:
      return {};
  }
}

// The sign of x that leads away from the opponent: left for the player, right for the enemy.
int outwardOf(const Table& battler) {
  return Battler(battler).isPlayer() ? -1 : 1;
}

enum class Whom { attacker, defender };
// A move starts a motion that runs on over the following frames; the others take effect at once.
enum class PicChange { move, stepIn, reset, hide, minimize, restore };
struct PictureEffect {
  AnimEffect effect;
  Whom whom;
  PicChange change;
  // Read only when the change is a move.
  PicMotion motion = PicMotion::none;
};
// Searched by effect, so the order of rows does not matter. Whom is relative to the animation's
// attacker, not to player and enemy.
constexpr PictureEffect PICTURE_EFFECTS[] = {
    {AnimEffect::slideMonOff, Whom::attacker, PicChange::move, PicMotion::slideOff},
    {AnimEffect::slideEnemyMonOff, Whom::defender, PicChange::move, PicMotion::slideOff},
    {AnimEffect::slideMonHalfOff, Whom::attacker, PicChange::move, PicMotion::slideHalf},
    {AnimEffect::slideMonUp, Whom::attacker, PicChange::move, PicMotion::slideUp},
    {AnimEffect::slideMonDown, Whom::attacker, PicChange::move, PicMotion::slideDown},
    {AnimEffect::slideMonDownAndHide, Whom::attacker, PicChange::move, PicMotion::slideDownHide},
    {AnimEffect::shakeBackAndForth, Whom::attacker, PicChange::move, PicMotion::shakeBF},
    {AnimEffect::bounceUpAndDown, Whom::attacker, PicChange::move, PicMotion::bounce},
    {AnimEffect::squishMonPic, Whom::attacker, PicChange::move, PicMotion::squish},
    {AnimEffect::blinkMon, Whom::attacker, PicChange::move, PicMotion::blink},
    {AnimEffect::blinkEnemyMon, Whom::defender, PicChange::move, PicMotion::blink},
    {AnimEffect::moveMonHorizontally, Whom::attacker, PicChange::stepIn},
    {AnimEffect::resetMonPosition, Whom::attacker, PicChange::reset},
    {AnimEffect::showMonPic, Whom::attacker, PicChange::reset},
    {AnimEffect::showEnemyMonPic, Whom::defender, PicChange::reset},
    {AnimEffect::hideMonPic, Whom::attacker, PicChange::hide},
    {AnimEffect::hideAttackerPic, Whom::attacker, PicChange::hide},
    {AnimEffect::hideEnemyMonPic, Whom::defender, PicChange::hide},
    {AnimEffect::minimizeMon, Whom::attacker, PicChange::minimize},
    {AnimEffect::flashMonPic, Whom::attacker, PicChange::restore},
    {AnimEffect::flashEnemyMonPic, Whom::defender, PicChange::restore},
};

}  // namespace

EffectFields BattleEffects::fields() const {
  return EffectFields(battle_.face());
}

// Unflipped it is the attacker and flipped the defender: if the player attacks, flipped gives the
// enemy.
Battler BattleEffects::animFxBattler(bool flipped) const {
  return battle_.lineup().battler(battle_.queueState().animAttackerIsPlayer() != flipped);
}

// Who has dug or flown stays out of sight until the second half of the move shows them.
void BattleEffects::resetPicFx() {
  const bool attackerHides = roleOfAnimation(battle_.queueState().animName()) == AnimRole::hiding;
  for (auto& [battler, picture] : fields().allPicFx()) {
    picture.stop();
    picture.offset({});
    // Two checks are needed: one for a battler that is already invulnerable, and one for the
    // attacker whose hiding animation is the current one. The minimized state is not touched here.
    if (!Battler(battler).invulnerable() && !(attackerHides && battler.is(animFxBattler(false)))) picture.hidden(false);
  }
}

// Lifts just the hiding; a motion or an offset stays as it is.
void BattleEffects::bringBack(const Battler& hidden) {
  if (PicFx picture = fields().picFx(hidden); !picture.absent()) picture.hidden(false);
}

void BattleEffects::applyAnimEffect(const AnimEvent& event) {
  ScreenFx fx = fields().ensureFx();
  // The sound does not replace the effect: an event may hold both. One with a sound alone has the
  // effect none, which falls through to applyToPicture and finds no row.
  if (!event.sound.empty()) playAnimSound(event.sound);
  switch (event.effect) {
    case AnimEffect::tink:
      return void(Sound::play(battle_.data(), "Tink"));
    case AnimEffect::darkScreenPalette:
      // Held shades stay after the event, until another map is held or resetScreenPalette passes
      // none.
      return fx.holdShades(DARK_SCREEN);
    case AnimEffect::lightScreenPalette:
      return fx.holdShades(LIGHT_SCREEN);
    case AnimEffect::darkenMonPalette:
      // With colours by regions the paper keeps its shade 0, as in longFlash.
      return fx.holdShades(colorsByRegions() ? ShadeMap{0, 1, 3, 3} : ShadeMap{1, 2, 3, 3});
    case AnimEffect::resetScreenPalette:
      return fx.holdShades(std::nullopt);
    case AnimEffect::darkScreenFlash:
      // Two maps of 2 frames each, matching the 4 frames that the animation waits.
      return fx.playShades({{PaletteFX::INV_MAP, 2}, {ALL_WHITE, 2}});
    case AnimEffect::flashScreenLong:
      return fx.playShades(longFlash());
    case AnimEffect::shakeScreen:
      return fx.shakeScreen(fastShakeProg(8));
    case AnimEffect::rumble:
      // One pixel aside and back, then one down and back: 5 + 4 + 3 + 3 = 15 frames.
      return fx.shakeScreen({{.dx = 1, .frames = 5}, {.frames = 4}, {.dy = 1, .frames = 3}, {.frames = 3}});
    case AnimEffect::shakeEnemyHud:
      return fx.shakeEnemyHud(hudShakeProg());
    case AnimEffect::wavyScreen:
      return fx.startWave();
    case AnimEffect::transformMon:
      return takeDefendersShape();
    default:
      return applyToPicture(event.effect);
  }
}

// Effects without a row are ignored, such as emitters and plain delays, as is a battler that has
// no picture.
void BattleEffects::applyToPicture(AnimEffect effect) {
  constexpr double STEP_IN = 8;
  const auto* row = std::ranges::find(PICTURE_EFFECTS, effect, &PictureEffect::effect);
  if (row == std::end(PICTURE_EFFECTS)) return;
  const Battler battler = animFxBattler(row->whom == Whom::defender);
  PicFx picture = fields().picFxFor(battler);
  if (picture.absent()) return;
  // Returns before the lines below, so starting a motion does not itself show a hidden picture.
  if (row->change == PicChange::move) return picture.start(row->motion);
  picture.stop();
  // Assigned for each of the remaining changes, so all but hide also bring the picture back into
  // view.
  picture.hidden(row->change == PicChange::hide);
  // Against the outward direction, so both sides step towards the opponent: the player's picture 8
  // to the right, the enemy's 8 to the left.
  if (row->change == PicChange::stepIn) picture.offset({-outwardOf(battler) * STEP_IN, 0});
  if (row->change == PicChange::reset) picture.offset({});
  if (row->change == PicChange::minimize) picture.minimized(true);
  if (row->change == PicChange::restore) picture.minimized(false);
}

// Takes the sprite of the defender's species, but asks for it by the attacker's side, as that is
// where it will stand. If there is none, the attacker keeps its own; either way it is no longer
// minimized.
void BattleEffects::takeDefendersShape() {
  Battler attacker = animFxBattler(false);
  const Battler defender = animFxBattler(true);
  if (attacker.absent() || defender.absent()) return;
  const Value shape = BattlePictures::speciesSprite(battle_.data(), defender.mon().species(), attacker.isPlayer());
  if (!shape.absent()) attacker.sprite(shape);
  fields().picFxFor(attacker).minimized(false);
}

// The queue's animation decides whether the user cries, and soundMove whose sound data is used;
// the two may differ.
void BattleEffects::playAnimSound(const std::string& soundMove) {
  const QueueState queue = battle_.queueState();
  playMoveSound(queue.animName(), soundMove, queue.animAttackerIsPlayer());
}

void BattleEffects::playMoveSound(const std::string& animation, const std::string& soundMove, bool attackerIsPlayer) {
  const Table sound = MoveDef::in(battle_.data(), soundMove).anim();
  const AnimRole role = roleOfAnimation(animation);
  // For the two crying roles the move's own sound is not played; its data supplies just the tempo.
  if (role != AnimRole::cry && role != AnimRole::notes) return Sound::playMove(battle_.data(), sound);
  const Value tempo = sound.get("tempo"_n);
  // With no attacker there is silence, and a tempo that is not a number is passed on as none.
  if (const Battler attacker = battle_.lineup().battler(attackerIsPlayer); !attacker.absent())
    Sound::playMoveCry(battle_.data(), attacker.mon().species(),
                       tempo.kind() == Kind::number ? std::optional(tempo.integer()) : std::nullopt);
}

void BattleEffects::applyHitFx(const Hit& hit) {
  ScreenFx fx = fields().ensureFx();
  // A table is a move's sound and a text the name of an effect; a value of any other kind plays
  // nothing.
  const Value sfx = hit.sfx();
  if (sfx.kind() == Kind::table) Sound::playMove(battle_.data(), Table(sfx));
  if (sfx.kind() == Kind::text) Sound::play(battle_.data(), sfx.text());

  // A plain hit on the player without a blink goes on to the next branch, where its shake is
  // empty, so the queue does not wait.
  if (hit.type() == HitType::playerPlain && !hit.blink().absent()) {
    fx.startBlink(hit.blink());
    battle_.queueState().waitFrames(Timing::BLINK_MON);
  } else if (const ShakeProgram shake = shakeOfHit(hit.type()); !shake.empty()) {
    fx.shakeScreen(shake);
    // The wait is summed from the program itself, so the two cannot drift apart: a plain hit on
    // the enemy waits 48 frames.
    int frames = 0;
    for (const ShakeStep& step : shake) frames += step.frames;
    battle_.queueState().waitFrames(frames);
  }
}

// The shown status is kept apart from the real one and catches up when this is called.
void BattleEffects::syncShownStatus() {
  for (Battler battler : battle_.lineup().both())
    if (!battler.absent()) battler.shownStatus(battler.mon().status());
}

// One call is one frame for everything that is running, so calling it twice doubles the speed.
void BattleEffects::updateFx() {
  if (Scenery scenery = battle_.scenery(); scenery.introSlide() > 0) scenery.introSlide(scenery.introSlide() - 1);
  EffectFields running = fields();
  running.advanceSlides();
  running.fx().advance();
  // Motions are told which way is outward, so that the same one serves both sides.
  for (auto& [battler, picture] : running.allPicFx()) picture.advance(outwardOf(battler));
  advanceUnveiling();
  battle_.presentation().sendOuts().advance();
  battle_.presentation().alarm().advance();
}

// The ghost flickers and fades away, and what it really is fades in, ten frames to a stage.
void BattleEffects::advanceUnveiling() {
  // The flashing and the fading out come first; after GONE frames the ghost is no longer to be
  // seen.
  constexpr int STAGE = 10, GONE = GHOST_FLASH_FRAMES + GHOST_FADE_OUT_FRAMES;
  Variant variant = battle_.variant();
  const auto before = variant.ghostReveal();
  if (!before) return;
  Battler enemy = battle_.enemy();
  // The count stands still while there is no enemy and goes on from there later.
  if (enemy.absent()) return;
  // Counts from 1. A count beyond the end is cut back, so that it still reaches the closing lines.
  const int t = std::min(*before, GHOST_REVEAL_FRAMES) + 1;
  variant.ghostReveal(t);
  // The exchange happens on the first frame after the fade out, before fading in begins. It hangs
  // on this one value, so the count must go up by one at a time and not jump over it. Name and
  // sprite are each replaced only if the battle knows the real one.
  if (t == GONE + 1) {
    if (const auto name = variant.ghostReal().name()) enemy.name(*name);
    if (const Value sprite = variant.ghostReal().sprite(); sprite.truthy()) enemy.sprite(sprite);
  }

  // Rounds up to whole stages: frames 1 to 10 after start give 1, and 11 to 20 give 2. The
  // division is between integers, and must be for the fade to go in steps.
  const auto stagesAfter = [t](int start) -> double { return (t - start + STAGE - 1) / STAGE; };
  PicFx picture = fields().picFxFor(enemy);
  // Ten frames at full strength, then ten at half: t = 1 to 10 gives 1, and 11 to 20 gives 0.5.
  if (t <= GHOST_FLASH_FRAMES) return picture.fade((t - 1) / STAGE % 2 ? 0.5 : 1);
  if (t <= GONE) return picture.fade(1 - stagesAfter(GHOST_FLASH_FRAMES) * STAGE / GHOST_FADE_OUT_FRAMES);
  if (t < GHOST_REVEAL_FRAMES) return picture.fade(stagesAfter(GONE) * STAGE / GHOST_FADE_IN_FRAMES);
  // On the last frame the fade is taken off altogether and the count cleared, so later calls
  // return early.
  picture.fade(std::nullopt);
  variant.ghostReveal(std::nullopt);
  variant.scopeReveal(false);
}

}  // namespace kirvane
