/*
 * Plays back what the battle has already worked out, one queued event at a time, as text, sound,
 * animation and moving bars. The battle runs ahead of the picture: when an event is shown, the
 * monsters may already have changed further, so the handlers take HP, level and status from the
 * event and look into the remaining queue where the later state would mislead. showAll drives it
 * all, and show picks the handler. Some events ask the player something, and the answer goes back
 * to the battle, whose new events join the queue.
 */
#include "battle/gen2/screen/EventShow.h"

#include "base/Merge.h"
#include "battle/gen2/moves/Transformation.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/screen/Commands.h"
#include "battle/gen2/screen/Entrances.h"
#include "battle/gen2/turn/Experience.h"
#include "battle/gen2/turn/Faints.h"
#include "battle/gen2/turn/Switching.h"
#include "core/Strings.h"
#include "core/Timing.h"
#include "ui/gen2/ItemUse.h"
#include "ui/gen2/hud/HpBar.h"

namespace kirvane::gen2 {

namespace {

// To be shown: one that has taken another's shape grows and learns as itself.
Monster copyAsItself(const Monster& monster) {
  // The guard lasts until the function returns, so the deep copy is taken while the monster is
  // itself, and the copy stays so after the guard has gone.
  const Transformation::AsItself itself(monster);
  return Monster(Merge::deepCopy(monster));
}

}  // namespace

// A switch that the player has asked for waits until all is shown: what is queued still tells of who stood there.
void EventShow::showAll() {
  screen.queue(battle.takeEvents());
  while (!screen.events.empty()) {
    // Copied out before the pop, which would leave a reference dangling. It also means that
    // handlers find only later events in the queue.
    const BattleEvent event = screen.events.front();
    screen.events.pop_front();
    show(event);
    // Goes on only when the queue is empty and a shift was chosen in offerShift.
    if (!screen.events.empty() || !shiftTo_) continue;
    Commands(screen).sayComeBack();
    // The exchange empties the wish as it is read, so one answer makes one switch. The events that
    // follow from it are queued below, and the loop goes round again to show them.
    Switching(battle).shiftSwitch(*std::exchange(shiftTo_, std::nullopt));
    Faints(battle).resolveFaints();
    screen.queue(battle.takeEvents());
  }
  if (battle.over()) return;
  // With nothing left to tell, the picture may be brought level with the battle; done earlier, it
  // would give away what is still queued.
  for (const Camp side : BOTH_CAMPS) stage.catchUp(side);
}

// Of all other kinds there is only the text to show. Commands replaces a fainted monster.
void EventShow::show(const BattleEvent& event) {
  static constexpr struct {
    std::string_view id;
    void (EventShow::*show)(const BattleEvent&);
  } KINDS[] = {
      {BattleEvent::MOVE, &EventShow::move},           {BattleEvent::DAMAGE, &EventShow::damage},
      {BattleEvent::HEAL, &EventShow::heal},           {BattleEvent::STAGE, &EventShow::stageChange},
      {BattleEvent::STATUS, &EventShow::status},       {BattleEvent::FAINT, &EventShow::faint},
      {BattleEvent::SEND, &EventShow::send},           {BattleEvent::RUN, &EventShow::run},
      {BattleEvent::TRANSFORM, &EventShow::transform}, {BattleEvent::TRAINER_RETURN, &EventShow::trainerReturn},
      {BattleEvent::WIN_TEXT, &EventShow::winText},    {BattleEvent::EXPERIENCE, &EventShow::experience},
      {BattleEvent::LEVEL, &EventShow::level},         {BattleEvent::CHOOSE_FORGET, &EventShow::chooseForget}};
  // A kind without a row gives null and falls to message, so a new kind needs a row only if it has
  // more to show than text.
  const auto* kind = rowWithId(KINDS, event.kind());
  (this->*(kind ? kind->show : &EventShow::message))(event);
}

bool EventShow::isToCome(std::string_view kind, Camp side) const {
  return std::ranges::any_of(screen.events,
                             [&](const BattleEvent& later) { return later.kind() == kind && later.side() == side; });
}

void EventShow::animateIfWanted(const AnimView::Cue& cue) {
  if (screen.context().options().battleScene()) screen.animate(cue);
}

void EventShow::message(const BattleEvent& event) {
  // Status and guise change before the text, so that the picture agrees with the words being read.
  if (event.cured()) stage.showStatus(event.side(), "");
  if (event.uncovered()) stage.sides[event.side()].guise = ShownSide::itself;
  if (event.sfx().empty()) return screen.say(event.text());
  const StartedSound sound = screen.playSound(event.sfx());
  screen.say(event.text());
  if (event.waitSfx()) screen.hearOut(sound);
}

void EventShow::move(const BattleEvent& event) {
  ShownSide& user = stage.sides[event.side()];
  const std::string effect = battle.moveDef(event.move()).effect();
  // A charge counts only when the parameter is positive. Otherwise the pointer stays null, and the
  // user ends this event in view.
  const Effects::Charge* charge = event.animParam().positive() ? Effects::charge(effect) : nullptr;
  const bool animated = !event.missed() && screen.context().options().battleScene();
  screen.announce(event.text());

  // One that comes back is unseen until its animation shows it.
  const bool wasAway = std::exchange(user.away, false);
  AnimView::Cue cue = stage.cue(event.move(), event.side(), event.animParam().value());
  // Set on the cue and not on the stage: user.away is already false, so the user is in view once
  // the animation is over.
  cue.hidden[event.side()] |= wasAway;
  // A move that missed, is not to be animated or has no animation to play gets a pause instead, so
  // that its text stays for a while.
  if (!animated || !screen.animate(cue)) screen.pause(Timing::MOVE_STATUS_OR_MISS);
  user.away = charge && charge->vanish;
  if (effect == "EFFECT_SUBSTITUTE" && !event.missed()) user.guise = ShownSide::substitute;
}

void EventShow::moveHpTo(Camp side, int hp) {
  StatusBox& box = stage.sides[side].box;
  const int from = box.hp, pixels = std::abs(HpBar::pixels(hp, box.maxHp) - HpBar::pixels(from, box.maxHp));
  // Longer ways take more steps: 10 pixels give 4 + 15 = 19, 5 pixels give 4 + 7 = 11. The 4 also
  // keeps the divisor above zero when the HP changes by less than a pixel.
  const int steps = hp == from ? 0 : 4 + pixels * 3 / 2;
  // Worked out from the start each time, so rounding does not add up and the last step lands on hp
  // exactly. The wide type keeps the product from overflowing.
  screen.eachStep(steps, [&](int done) { box.hp = from + static_cast<int64_t>(hp - from) * done / steps; });
}

void EventShow::damage(const BattleEvent& event) {
  const Camp side = event.side();
  if (event.isBlow()) {
    // A blow that does not state its effectiveness sounds like a neutral one.
    const int effectiveness = event.effectiveness().value(Matchups::NEUTRAL);
    screen.playSound(effectiveness > Matchups::NEUTRAL   ? "Sfx_SuperEffective"
                     : effectiveness < Matchups::NEUTRAL ? "Sfx_NotVeryEffective"
                                                         : "Sfx_Damage");
    // A blow's shake is played even with battle scenes switched off; other damage goes through
    // animateIfWanted. The cue belongs to the side opposite the one that is hurt.
    screen.animate(stage.cue(side == Camp::enemy ? "ANIM_ENEMY_DAMAGE" : "ANIM_PLAYER_DAMAGE", opposite(side)));
  } else if (!event.anim().empty()) {
    animateIfWanted(stage.cue(event.anim(), event.animSide().value_or(opposite(side))));
  }
  moveHpTo(side, event.hp());
}

void EventShow::heal(const BattleEvent& event) {
  if (!event.anim().empty()) animateIfWanted(stage.cue(event.anim(), event.side()));
  screen.playSound("Sfx_HealHp");
  moveHpTo(event.side(), event.hp());
}

void EventShow::stageChange(const BattleEvent& event) {
  const Camp side = event.side();
  screen.playSound(event.stages() > 0 ? "Sfx_StatUp" : "Sfx_StatDown");
  // Only a fall has an animation here; a rise has its sound and text.
  if (event.stages() < 0)
    animateIfWanted(stage.cue(side == Camp::enemy ? "ANIM_ENEMY_STAT_DOWN" : "ANIM_PLAYER_STAT_DOWN", opposite(side)));
  screen.say(event.text());
}

void EventShow::status(const BattleEvent& event) {
  static constexpr struct {
    std::string_view id;
    const char* animation;
  } SIGNS[] = {{Status::SLEEP, "ANIM_SLP"},    {Status::POISON, "ANIM_PSN"}, {Status::TOXIC, "ANIM_PSN"},
               {Status::PARALYZE, "ANIM_PAR"}, {Status::BURN, "ANIM_BRN"},   {Status::FREEZE, "ANIM_FRZ"}};
  // A status without a row is still shown in the box and told, only without an animation.
  if (const auto* sign = rowWithId(SIGNS, event.status())) animateIfWanted(stage.cue(sign->animation, event.side()));
  stage.showStatus(event.side(), event.status());
  screen.say(event.text());
}

void EventShow::faint(const BattleEvent& event) {
  const Camp side = event.side();
  // The outcome may be a win before this faint is shown, so a queued send for the enemy means that
  // another monster is still to come and the music must wait.
  const bool wins = side == Camp::enemy && battle.fields().outcome().is(battleOutcome::WIN) &&
                    !isToCome(BattleEvent::SEND, Camp::enemy);
  if (side == Camp::player) screen.playCry(stage.sides.player.mon);
  Entrances(screen).collapse(side);
  if (wins) screen.playVictoryMusic();
  screen.say(event.text());
}

// The battle may have transformed the monster before its entrance is shown. The first
// transformation still queued for it then tells what it was when it came in.
std::string EventShow::ownSpeciesOf(const Monster& monster) const {
  for (const BattleEvent& later : screen.events)
    if (later.kind() == BattleEvent::TRANSFORM && later.mon().is(monster)) return later.from();
  return monster.species();
}

void EventShow::offerShift(const BattleEvent& replacement) {
  // The replacement must still be the enemy's active monster. If the battle has moved past it, the
  // question would be about somebody who has already gone. The player also needs a monster able to
  // fight now and another on the bench.
  const bool mayShift = screen.context().options().shiftsInBattle() && !battle.fields().inBattleTowerBattle() &&
                        !battle.over() && replacement.mon().is(battle.enemy()) && Battle::canFight(battle.player()) &&
                        !battle.bench(Camp::player).empty();
  if (!mayShift) return;
  screen.hush();
  stage.sides.enemy.balls = BallRow::of(battle.party(Camp::enemy));
  if (screen.then().ask(Strings::get("%s\nis about to use\v%s.\fWill %s\nchange KIRVANE?",
                                     battle.trainer().nameOr("TRAINER"), Battle::monName(replacement.mon()),
                                     battle.save().player().name().value_or(""))))
    shiftTo_ = Commands(screen).pickFighter(Commands::Switch::offered);
}

void EventShow::send(const BattleEvent& event) {
  const Camp side = event.side();
  if (event.mon().absent()) return screen.say(event.text());
  // Asked before the old monster is called back, while the new one is not yet on the stage. The
  // answer only sets shiftTo_, and showAll acts on it later.
  if (event.replacement()) offerShift(event);
  Entrances(screen).callBack(side);
  stage.seat(side, event.mon(), ownSpeciesOf(event.mon()));
  ShownSide& shown = stage.sides[side];
  // Taken from the event and not from the monster, which may have been hurt or have grown since it
  // came in.
  shown.box.hp = event.hp();
  shown.box.level = event.level();
  shown.experience = event.experience();
  shown.box.experience = HpBar::expFraction(event.level(), event.experience(), shown.curve);
  stage.showStatus(side, event.status());
  screen.announce(event.text());
  Entrances(screen).sendOut(side);
}

void EventShow::run(const BattleEvent& event) {
  screen.decided = true;
  screen.playSound("Sfx_Run");
  // The side is optional; without one, no figure is hidden.
  if (!event.get("side"_n).absent()) stage.sides[event.side()].figure.hidden = true;
  screen.say(event.text());
}

void EventShow::transform(const BattleEvent& event) {
  stage.showAs(event.side(), event.species(), stage.sides[opposite(event.side())].mon);
}

void EventShow::trainerReturn(const BattleEvent&) {
  screen.hush();
  Entrances(screen).trainerReturns();
}

// A trainer's words are the story's, and are read at the player's own pace.
void EventShow::winText(const BattleEvent& event) {
  screen.hush();
  screen.then().say(event.text());
}

void EventShow::fillExperienceBar() {
  ShownSide& own = stage.sides.player;
  const double from = own.box.experience, to = HpBar::expFraction(own.box.level, own.experience, own.curve);
  // One step for each pixel, rounded up, so that even a part of a pixel moves the bar. If it would
  // not grow, there are no steps and no sound.
  const int steps = static_cast<int>(std::ceil(std::max(0.0, to - from) * HpBar::LENGTH_PX));
  if (steps > 0) screen.playSound("Sfx_ExpBar");
  screen.eachStep(steps, [&](int done) { own.box.experience = from + (to - from) * done / steps; });
}

void EventShow::experience(const BattleEvent& event) {
  screen.say(event.text());
  ShownSide& own = stage.sides.player;
  // A monster on the bench also earns experience, but only the one whose box is in view has a bar
  // to fill.
  if (!own.boxShown || !own.mon.is(battle.party().at(event.index()))) return;
  // The full amount is added here, even past the next level; level then starts the bar from 0 and
  // fills it from this same total.
  own.experience += std::clamp(event.amount(), 0, CountSlot::MOST);
  fillExperienceBar();
}

void EventShow::level(const BattleEvent& event) {
  const Monster monster = battle.party().at(event.index());
  if (monster.absent()) return message(event);
  screen.grown.insert(event.index());
  const StatSet stats = event.stats().absent() ? copyAsItself(monster).stats() : event.stats();  // a mod's has none
  if (ShownSide& own = stage.sides.player; own.boxShown && own.mon.is(monster)) {
    // The gain in maximum HP is added to the current HP: 20 of 50 with a new maximum of 53 becomes
    // 23 of 53. The exchange stores the new maximum while giving back the old one.
    own.box.hp += stats.hp() - std::exchange(own.box.maxHp, stats.hp());
    own.box.level = event.level();
    own.box.experience = 0;
    // Raises the total to the least that the level needs, for a level that came without enough
    // experience shown.
    own.experience = std::max(own.experience, Mon::experienceForLevel(own.curve, event.level()));
    fillExperienceBar();
  }
  message(event);
  screen.newStats = stats;
  screen.set("message"_n, event.text());
  // The stats stay up until the player presses a button, and are then taken away before the next
  // event.
  screen.until([&] { return screen.pressedAOrB(); });
  screen.newStats.reset();
}

void EventShow::chooseForget(const BattleEvent& event) {
  const Monster monster = battle.party().at(event.index());
  const Monster asItself = copyAsItself(monster);
  // Nothing is asked if it knows the move already, judged by its own moves and not by those of a
  // shape it has taken.
  if (monster.absent() || asItself.moves().has(event.newMove().id())) return;
  screen.hush();
  Experience learner(battle);
  const auto slot = askWhichToForget(screen.then().sequence(), asItself, event.moveName());
  // Backing out and a refused replacement both end in declining, so each question leaves the
  // battle with an answer.
  if (!slot || !learner.resolveForget(event.index(), *slot, event.newMove(), event.moveName()))
    learner.declineForget(event.index(), event.moveName());
  screen.queue(battle.takeEvents(), true);
}

}  // namespace kirvane::gen2
