/*
 * Takes a fallen monster from the faint itself to what it means for the battle. The faint is shown
 * through entries put next in the queue, while the consequences wait at its end until the turn has
 * played out. For the enemy's side that means experience, then a win, a beaten trainer or the next
 * opponent; for the player's side, a blackout or the question of who follows. Both handlers read
 * the course's result, because both sides may fall in one turn and a loss must stand.
 */
#include "battle/flow/Faints.h"

#include <algorithm>

#include "audio/Sound.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleEnding.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/ExpAward.h"
#include "battle/flow/Replacements.h"
#include "battle/flow/Running.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Game.h"
#include "core/Timing.h"
#include "hooks/Runtime.h"
#include "kirvane/BramblitFollower.h"
#include "map/Overworld.h"
#include "render/font/Font.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/TextBox.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

// At 30 levels or more: an enemy of level 45 against a level 15 monster counts, one of level 44
// does not.
constexpr int HOPELESS_GAP = 30;  // in levels: the follower blames whoever sent it out
constexpr int FAINT_CLIP = 4;     // of its recorded voice
// A trainer comes back from this far right of where he stood, and stops short of it.
constexpr int TRAINER_COMES_FROM = 64, TRAINER_STOPS_AT = 16, TRAINER_PACE = 2;
// The slide covers 64 - 16 = 48 at a pace of 2, which takes 24 frames, and the trainer's pause is
// added to that.
constexpr int TRAINER_RETURN_FRAMES = (TRAINER_COMES_FROM - TRAINER_STOPS_AT) / TRAINER_PACE + Timing::TRAINER_VICTORY;

// The name takes room that the page's first line may not have left. Then it gets a line of its own, and the line that
// would have pushed it out of the window waits for a press.
std::string withSpeaker(const std::string& name, std::string page) {
  const std::string named = name + ": " + page;
  // Measures up to the first line break of either kind, since the name lengthens that line alone.
  // The limit counts 8 pixels for each column.
  if (Font::width(named.substr(0, named.find_first_of("\n\v"))) <= Theme::textBox.maxCols * 8) return named;
  std::ranges::replace(page, '\n', '\v');
  return name + ":\n" + page;
}

}  // namespace

// May be called more than once for the same faint. The flag on the battler lets the first call
// through and turns the rest away.
void Faints::onFaint(Battler battler) {
  if (battle_.byMod("onFaint"_n, battler)) return;
  if (battler.mon().absent() || battler.faintQueued()) return;
  // Set before listeners are told, so one that brings about another call for this battler does not
  // queue a second faint.
  battler.faintQueued(true);
  const bool isPlayer = battler.isPlayer();
  // Taken off the record, so a monster that falls before the enemy does is not counted when the
  // experience is shared.
  if (isPlayer) battle_.tally().participates(battler.mon(), false);
  if (Runtime::wants("battle.fainted"_n))
    Runtime::emit("battle.fainted"_n, Table::make({{"battle"_n, battle_.face()}, {"battler"_n, battler}}));
  if (isPlayer && !battle_.course().isLink()) {
    using Reason = BramblitFollower::Reason;
    const bool hopeless = 1.0 * battle_.enemy().mon().level() - battler.mon().level() >= HOPELESS_GAP;
    BramblitFollower::modifyHappiness(battle_.save(), hopeless ? Reason::carelessTrainer : Reason::fainted,
                                      battler.mon());
  }
  showFaint(battler);
  // At the very end, when the rest of the turn has played.
  battle_.queue().act([this, isPlayer] { isPlayer ? battle_.playerMonFainted() : battle_.enemyMonFainted(); });
}

// Which side fell and whether the enemy is wild are read now and copied. Each entry is queued as
// next, so these steps run in the order written here and ahead of the consequences.
void Faints::showFaint(Battler battler) {
  BattleQueue& queue = battle_.queue();
  const bool isPlayer = battler.isPlayer(), isWild = battle_.course().isWild();
  queue.actNext([=, this]() mutable {
    battler.fainted(true);
    if (isPlayer)
      battle_.scenery().faintCry(Sound::playCry(battle_.data(), battler.mon().species(), FAINT_CLIP).face());
    else if (!isWild)
      Sound::play(battle_.data(), "Knockout_Drop");
    battle_.presentation().effects().fields().ensureFx().startFaint(battler);
  });
  queue.waitNext(Timing::FAINT_SLIDE);
  // The player's side waits for the cry begun above, a wild enemy brings the victory music at
  // once, and a trainer's monster lands with a sound.
  if (isPlayer)
    queue.waitSfxNext([this] { return battle_.scenery().faintCry(); });
  else if (isWild)
    queue.actNext([this] { battle_.voice().playVictoryMusic(); });
  else
    queue.actNext([this] { Sound::play(battle_.data(), "Knockout_Land"); });
  queue.sayNext(isPlayer ? battle_.romText("_OwnOneFaintsText", "%s\nfainted!", {battler.name()})
                         : battle_.romText("_FoeFaintsText", "Enemy %s\nfainted!", {battler.name()}));
}

// Both sides may have gone down together, in either order. Who has blacked out wins nothing, and meets nobody new.
void Faints::enemyMonFainted() {
  Course course = battle_.course();
  // Checked before the award, so a player who has already blacked out gains no experience and no
  // win.
  if (course.result() == BattleResult::LOSE) return;
  battle_.award().awardExp();
  if (!course.isTrainer()) return course.decide(BattleResult::WIN);
  // If the trainer has another monster but the player has none standing, nobody is sent out, and
  // the player's own faint decides the battle.
  const auto next = battle_.lineup().enemyParty().firstHealthy();
  if (!next)
    defeatTrainer();
  else if (battle_.playerPartyView().firstHealthy())
    battle_.replacements().sendNextEnemy(*next);
}

void Faints::defeatTrainer() {
  BattleQueue& queue = battle_.queue();
  const Save save = battle_.save();
  const Trainer trainer = battle_.lineup().trainer();
  // Goes by the level of the last enemy: a base of 20 at level 12 pays 240.
  const double prize = 1.0 * trainer.baseMoney() * battle_.enemy().mon().level();
  // Paid right away. The text that names the sum comes last, after the trainer's return and his
  // words.
  battle_.ending().pay(prize);

  queue.actNext([this] { battle_.voice().playVictoryMusic(); });
  queue.sayNext(battle_.romText("_FoeIsBeatenText", "%s beat\n%s!", {save.player().name(), trainer.name()}));
  bringTrainerBack();
  sayLastWords();
  queue.sayNext(battle_.romText("_PrizeMoneyText", "%s won\n¥%d!", {save.player().name(), prize}));
  battle_.course().decide(BattleResult::WIN);
}

void Faints::bringTrainerBack() {
  battle_.queue().actNext([this] {
    Scenery scenery = battle_.scenery();
    // Without a picture the slide is skipped, but the wait queued below still runs its full
    // length.
    if (scenery.trainerPic().absent()) return;
    scenery.showEnemyTrainer(true);
    battle_.presentation().effects().fields().slidePic(SlideSlot::foe, TRAINER_COMES_FROM, TRAINER_STOPS_AT,
                                                       TRAINER_PACE);
  });
  battle_.queue().waitNext(TRAINER_RETURN_FRAMES);
}

void Faints::sayLastWords() {
  const Course course = battle_.course();
  bool isFirst = true;
  for (const std::string& page : BattleQueue::pagesOf(course.endBattleText())) {
    // Only the first page carries the trainer's name, and with it the sound if one is set. Later
    // pages are said as they are.
    if (!std::exchange(isFirst, false))
      battle_.queue().sayNext(page);
    else if (const std::string named = withSpeaker(battle_.lineup().trainer().name(), page); course.endBattleSound())
      battle_.queue().sayNextWaitSfx(named, *course.endBattleSound());
    else
      battle_.queue().sayNext(named);
  }
}

void Faints::playerMonFainted() {
  const Course course = battle_.course();
  // Once the loss is recorded, a second call cannot repeat the blackout. The line below does
  // nothing then either, since the battle is decided.
  if (!battle_.playerPartyView().firstHealthy() && course.result() != BattleResult::LOSE) return blackOut();
  // A wild one that has fallen too leaves nothing to run from.
  if (!course.decided() && course.isWild() && !battle_.enemy().mon().isFainted()) askForNext();
}

void Faints::blackOut() {
  BattleQueue& queue = battle_.queue();
  // The rival comes back and gloats wherever this battle takes place, the lab included.
  if (battle_.lineup().oppClass() == Trainer::FIRST_RIVAL) {
    bringTrainerBack();
    const std::string boast = battle_.romText("_RivalGloatsText", "{RIVAL}: Ha!\nThat was easy!");
    for (const std::string& page : BattleQueue::pagesOf(TextBox::substitute(battle_.game(), boast)))
      queue.sayNext(page);
  }
  // The first battle in the lab skips the blackout texts and the darkened scene, yet it still ends
  // as a loss below.
  if (!isTobrinsLabStarterRival()) {
    const std::string name = battle_.save().player().name();
    battle_.scenery().blackedOut(true);
    queue.sayNext(battle_.romText("_NoneLeftStandingText", "%s is out of\nuseable KIRVANE!", {name}));
    queue.sayNext(battle_.romText("_AllGoesDarkText", "%s blacked\nout!", {name}));
  }
  battle_.course().decide(BattleResult::LOSE);
}

// Unless the player gets away, the command menu asks for the next one.
void Faints::askForNext() {
  battle_.queue().say(battle_.romText("_SendAnotherText", "Send out another\nKIRVANE?"));
  battle_.queue().ui([this] {
    const Function answered = battle_.bound([this](const Values& given) {
      // Answering no becomes an attempt to run, with the speed of the party's first member,
      // whichever one has just fallen. Answering yes does nothing here.
      if (!given[0].truthy()) battle_.running().attempt(battle_.save().party().at(1).stats()[Stat::speed]);
      return Values{};
    });
    return Held<ChoiceBox>::make(battle_.game(), answered).face();
  });
}

// Prefers the map the player is on in the running world, and falls back to the place noted in the
// save when no world has been entered.
std::string Faints::currentMapId() const {
  const Overworld* world = Overworld::entered(battle_.game());
  return world ? world->map().id() : battle_.save().player().spot().map;
}

bool Faints::isTobrinsLabStarterRival() const {
  return battle_.lineup().oppClass() == Trainer::FIRST_RIVAL && currentMapId() == "TOBRINS_LAB";
}

}  // namespace kirvane
