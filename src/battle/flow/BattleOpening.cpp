/*
 * Sets the stage for a battle and queues everything seen before the first command. `begin`
 * prepares music and pictures at once, then adds rows in the order they are to be shown: the foe's
 * announcement, the enemy's monster if a person sends it, a pause, and the player's monster. The
 * rows run later, when the queue plays, and so read the battle as it is by then. A battle that
 * cannot be fought goes to `blackOutAtOnce` instead, and one restored from a checkpoint to
 * `resumeCheckpoint`.
 */
#include "battle/flow/BattleOpening.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleEnding.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Disguise.h"
#include "battle/flow/Faints.h"
#include "battle/flow/Replacements.h"
#include "battle/picture/BattlePictures.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "hooks/Runtime.h"
#include "kirvane/BramblitFollower.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// In pixels.
constexpr int FOE_WALKS_OFF = 64, PLAYER_WALKS_OFF = -72, WALKING_PACE = 4;

}  // namespace

void BattleOpening::begin() {
  Course course = battle_.course();
  // Must come first: with no battler on the player's side, the send-out below would have nobody to
  // name.
  if (course.dead() && battle_.player().absent()) return blackOutAtOnce();

  course.musicKind(battle_.voice().computeMusicKind());
  // Given for meeting the leader, whatever the result turns out to be.
  if (course.isGymLeader()) BramblitFollower::modifyHappiness(battle_.save(), BramblitFollower::Reason::gymLeader);
  battle_.voice().playBattleTheme();

  const bool againstPerson = course.isTrainer() || course.isLink();
  setStage(againstPerson);
  announceFoe(againstPerson);
  if (againstPerson) sendOutEnemy();
  battle_.queue().wait(Timing::BATTLE_START_SENDOUT);
  // In safari and demo battles no monster is sent out here, so the player's back picture is not
  // walked off either.
  if (!battle_.variant().isSafari() && !battle_.variant().demo()) sendOutPlayer();

  course.playQueue();
  battle_.syncSides();
  // Mods hear of the start once the opening is queued, not once it has been shown.
  tellMods();
}

// Sets only the opacity and the theme again. The music kind, the pictures and the queue are left
// alone.
void BattleOpening::resumeCheckpoint() {
  battle_.scenery().isOpaque(battle_.presentation().layout().isOpaque());
  battle_.voice().playBattleTheme();
}

void BattleOpening::blackOutAtOnce() {
  Game& game = battle_.game();
  // Held to the end of the method, as the course keeps the battle alive after it has left the
  // stack.
  Course course = battle_.course();
  // Has to precede `tellMods` and `handBack`, which both read the result.
  course.result(BattleResult::LOSE);
  game.stack().remove(course);
  Music::restoreMap(battle_.data());
  battle_.ending().tellMods(true);

  const Function handBack = battle_.ending().handBack();
  // This one loss passes without the blackout message, and `onFinish` is called directly.
  // Otherwise the function goes to the text box.
  if (battle_.faints().isTobrinsLabStarterRival()) {
    handBack({});
    return;
  }
  const std::string name = battle_.save().player().name();
  TextBox::show(
      game, battle_.romText("_NobodyCanFightText", "%s is out of\nuseable KIRVANE!\f%s blacked\nout!", {name, name}),
      handBack);
}

void BattleOpening::setStage(bool againstPerson) {
  Scenery scenery = battle_.scenery();
  const Variant variant = battle_.variant();
  scenery.isOpaque(battle_.presentation().layout().isOpaque());
  scenery.introSlide(Timing::BATTLE_SLIDE_IN_FRAMES);
  // A link opponent without a picture of its own is given the player's front sprite.
  if (battle_.course().isLink() && scenery.trainerPic().absent())
    scenery.trainerPic(BattlePictures::playerSprite(battle_.data(), Side::front, {.battle = scenery}));
  // `sendOutEnemy` reads this flag to decide whether there is anyone to walk off, so the stage
  // must be set before it.
  scenery.showEnemyTrainer(againstPerson && !scenery.trainerPic().absent());
  scenery.introBalls(true);
  scenery.playerBackPic(BattlePictures::playerSprite(
      battle_.data(), Side::back, {.demo = variant.demo(), .tobrinDemo = variant.tobrinDemo(), .battle = scenery}));
  scenery.showPlayerBack(!scenery.playerBackPic().absent());
}

void BattleOpening::announceFoe(bool againstPerson) {
  BattleQueue& queue = battle_.queue();
  const Variant variant = battle_.variant();
  if (againstPerson) {
    queue.act([this] { battle_.scenery().introSfx(Sound::play(battle_.data(), "Trainer_Appeared").face()); });
    // Passed as a function because the sound does not exist yet: the row before starts it and
    // leaves its handle in the scenery.
    queue.waitSfx([this] { return battle_.scenery().introSfx(); });
    queue.wait(Timing::TRAINER_INTRO_SFX_GAP);
  } else if (!variant.ghost() && !variant.scopeReveal()) {
    queue.act([this] { battle_.voice().cryAndWait(battle_.enemy()); });
  }
  queue.say(battle_.course().introText());
  if (variant.scopeReveal()) battle_.disguise().queueScopeReveal();
  queue.act([this] { battle_.scenery().introBalls(false); });
}

void BattleOpening::sendOutEnemy() {
  BattleQueue& queue = battle_.queue();
  BattleEffects& effects = battle_.presentation().effects();
  // Asked while queueing, when the flag still says what `setStage` chose; the row further down
  // clears it.
  if (battle_.scenery().showEnemyTrainer()) {
    queue.act([&effects] { effects.fields().slidePic(SlideSlot::foe, 0, FOE_WALKS_OFF, WALKING_PACE); });
    // As long as the walk takes: 64 pixels at 4 a step are 16.
    queue.wait(FOE_WALKS_OFF / WALKING_PACE);
  }
  // Hiding the picture and clearing its slide share a row, so the offset is not dropped while the
  // trainer still shows.
  queue.act([this, &effects] {
    battle_.scenery().showEnemyTrainer(false);
    battle_.scenery().enemySendingOut(true);
    effects.fields().clearSlide(SlideSlot::foe);
  });
  // The text is made now, though it is shown later.
  queue.sayAuto(battle_.replacements().sentOutText());
  queue.act([this] { battle_.replacements().growInEnemy(); });
  queue.act([this] { battle_.voice().cryAndWait(battle_.enemy()); });
}

void BattleOpening::sendOutPlayer() {
  BattleQueue& queue = battle_.queue();
  BattleEffects& effects = battle_.presentation().effects();
  queue.act([&effects] { effects.fields().slidePic(SlideSlot::back, 0, PLAYER_WALKS_OFF, WALKING_PACE); });
  // The way is negative because the player leaves to the left, so the sign is turned for the wait:
  // 72 / 4 = 18.
  queue.wait(-PLAYER_WALKS_OFF / WALKING_PACE);
  queue.act([this, &effects] {
    battle_.scenery().showPlayerBack(false);
    battle_.scenery().sendingOut(true);
    effects.fields().clearSlide(SlideSlot::back);
  });
  queue.sayAuto(battle_.voice().sendOutText(battle_.player().name()));
  battle_.presentation().sendOuts().queueSendOutAnim(true);
  // Takes effect at once, before the queued send-out has been played.
  battle_.replacements().markParticipant();
}

void BattleOpening::tellMods() const {
  if (!Runtime::wants("battle.started"_n)) return;
  const Monster enemy = battle_.enemy().mon();
  // A battle may have no trainer, and its enemy may have no monster; the event then carries absent
  // values for them.
  const Trainer trainer = battle_.lineup().trainer();
  Runtime::emit("battle.started"_n, Table::make({{"battle"_n, battle_.face()},
                                                 {"kind"_n, battle_.battleKind()},
                                                 {"trainerId"_n, trainer.absent() ? Value() : trainer.id()},
                                                 {"species"_n, enemy.absent() ? Value() : enemy.species()},
                                                 {"level"_n, enemy.absent() ? Value() : enemy.level()}}));
}

}  // namespace kirvane
