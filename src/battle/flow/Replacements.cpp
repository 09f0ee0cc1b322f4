/*
 * Brings monsters into play for both sides, mostly through queued rows so that text, animation and
 * the change itself keep their order. A player's pick comes from partyMenu, and swapFor withdraws
 * the old monster before bringInPlayer seats the new one. Ordinary entries on either side pass
 * through replace, which cleans up after the one who leaves, and then seat, which stores the
 * battler and tells the mods. After a foe's faint, sendNextEnemy offers a shift first, lets the
 * foe in, and only then carries out the wish the player left in a shared pointer.
 */
#include "battle/flow/Replacements.h"

#include "base/text/Ascii.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Game.h"
#include "core/ModScreen.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "core/Timing.h"
#include "hooks/Runtime.h"
#include "ui/widgets/Theme.h"

namespace kirvane {

namespace {

constexpr int ENEMY_BALLS_FRAMES = 16;
constexpr const char *SHIFT_STYLE = "shift", *SET_STYLE = "set";

}  // namespace

// The awaited table links the menu with its answer: the menu carries it as OPENED_BY, and it is
// marked ENDED as soon as a pick is given, even a refused one.
Table Replacements::partyMenu(bool forced, std::function<void(const Monster&)> picked) {
  Table awaited = Table::make();
  const auto answer = [this, forced, picked = std::move(picked), awaited, isDone = false](const Values& given) mutable {
    awaited.set(ModScreen::ENDED, true);
    if (isDone) return Values{};  // a mod's menu may answer again
    const Monster pick(given[0]);
    // Must be settled before picked runs. That call may seat the pick at once, and refusalOf would
    // then find it in play already and leave a forced menu open to a second answer.
    isDone = !forced || !refusalOf(pick);  // those that aren't forced open anew after a refusal
    picked(pick);
    return Values{};
  };
  Table menu = battle_.queue().buildScreen("PartyMenu", {Table::make({{"battle"_n, battle_.face()},
                                                                      {"party"_n, battle_.playerPartyView()},
                                                                      {"forceSwitch"_n, forced ? Value(true) : Value()},
                                                                      {"onSwitch"_n, battle_.bound(answer)}})});
  if (!menu.absent()) menu.set(ModScreen::OPENED_BY, awaited);
  return menu;
}

// No value means the pick may come in. Fainting is tested first, so openReplacementMenu can rely
// on getting a line for any fainted pick.
std::optional<std::string> Replacements::refusalOf(const Monster& pick) const {
  if (pick.isFainted()) return battle_.romText("_TooWornOutText", "It is too worn\nout to fight!");
  const Battler player = battle_.player();
  if (pick.is(player.mon())) return battle_.romText("_InPlayAlreadyText", "%s is\nin play already!", {player.name()});
  return std::nullopt;
}

void Replacements::openParty() {
  battle_.course().playQueue();
  battle_.queue().ui([this] {
    return partyMenu(false, [this](const Monster& pick) {
      const auto refusal = refusalOf(pick);
      if (!refusal) return battle_.resolveSwitch(pick);
      battle_.queue().say(*refusal);
      // A row of its own, so that the menu opens again after the refusal has been said.
      battle_.queue().act([this] { battle_.openParty(); });
    });
  });
}

// Without a good pick the queue drains, and the command menu sends the player here again.
void Replacements::openReplacementMenu() {
  if (battle_.byMod("openReplacementMenu"_n)) return;
  battle_.course().playQueue();
  battle_.queue().ui([this] {
    return partyMenu(true, [this](const Monster& pick) {
      if (pick.isFainted()) return battle_.queue().say(*refusalOf(pick));
      bringInPlayer(pick);
    });
  });
}

// Switching takes the place of the player's move: the foe acts next, then the turn ends. The rows
// that swapFor adds go in before the foe's, which therefore meets the new monster.
void Replacements::resolveSwitch(const Monster& newMon) {
  BattleQueue& queue = battle_.queue();
  battle_.course().playQueue();
  queue.act([this, newMon] { swapFor(newMon, false); });
  queue.act([this] { battle_.turn().enemyActs(); });
  queue.act([this] { battle_.turn().endOfTurn(); });
}

void Replacements::swapFor(const Monster& mon, bool sharesAlone) {
  battle_.queue().sayNextAuto(battle_.voice().withdrawText(battle_.player().name()), Timing::SWITCH_PLAYER_MON);
  battle_.presentation().sendOuts().queueRetreatAnim();
  // The change waits for its own row, so the old battler is still the player's while its retreat
  // is shown.
  battle_.queue().actNext([this, mon, sharesAlone] { bringInPlayer(mon, sharesAlone); });
}

void Replacements::bringInPlayer(const Monster& mon, bool sharesAlone) {
  // Comes first, since the participant mark and the send-out text below read the player's current
  // battler.
  replace(BattleState::makeBattler(battle_.data(), mon, true, battle_.save()));
  // Forgetting before marking leaves the newcomer as the sole participant; otherwise it joins
  // those already marked.
  if (sharesAlone) battle_.tally().forgetParticipants();
  markParticipant();
  battle_.cursors().sendOutMonCursors();
  battle_.scenery().sendingOut(true);
  battle_.queue().insertAtHead();
  battle_.queue().sayNextAuto(battle_.voice().sendOutText(battle_.player().name()));
  battle_.presentation().sendOuts().queueSendOutAnim(false);
}

void Replacements::bringInEnemy(int position) {
  Lineup lineup = battle_.lineup();
  const Monster mon = lineup.enemyParty().at(position);
  // Set before replace, whose event hands the lineup to the mods, so they find the newcomer's
  // index there.
  lineup.enemyIndex(position);
  replace(BattleState::makeBattler(battle_.data(), mon, false));
  lineup.aiUses(battle_.turn().aiUsesFor());
  battle_.save().markSeen(mon.species());
  battle_.scenery().enemySendingOut(true);
}

// Whoever leaves takes its copied moves along, and is out of the other's grip.
void Replacements::replace(const Battler& incoming) {
  // The leaving battler is looked up by side, so this has to happen before seat puts the newcomer
  // in its place.
  battle_.mimic().restoreMimicked(battle_.lineup().battler(incoming.isPlayer()));
  battle_.lineup().battler(!incoming.isPlayer()).clearTrapping();
  seat(incoming);
}

void Replacements::seat(const Battler& incoming) {
  Lineup lineup = battle_.lineup();
  // Kept for the event, as the next step overwrites it.
  const Battler previous = lineup.battler(incoming.isPlayer());
  incoming.isPlayer() ? lineup.player(incoming) : lineup.enemy(incoming);
  battle_.syncSides();
  if (!Runtime::wants("battle.battler_switched"_n)) return;
  Runtime::emit("battle.battler_switched"_n, Table::make({{"battle"_n, lineup},
                                                          {"side"_n, battle_.sideOf(incoming)},
                                                          {"battler"_n, incoming},
                                                          {"previous"_n, previous}}));
}

// Reads the name of the enemy now seated, so bringInEnemy has to come first. Without a trainer the
// opponent's name is used, and failing that the general word for a foe.
std::string Replacements::sentOutText() const {
  const Lineup lineup = battle_.lineup();
  const std::string foe =
      lineup.trainer().absent() ? lineup.opponentName().value_or(Strings::get("FOE")) : lineup.trainer().name();
  return battle_.romText("_FoeSendsOutText", "%s sent\nout %s!", {foe, lineup.enemy().name()});
}

void Replacements::growInEnemy() {
  battle_.scenery().enemySendingOut(false);
  battle_.presentation().sendOuts().startGrowIn(battle_.enemy());
}

void Replacements::announceEnemy(const std::string& text) {
  battle_.queue().sayNextAuto(text);
  // The cry is queued from within the growing's row, which keeps the order of line, growth and
  // cry.
  battle_.queue().actNext([this] {
    growInEnemy();
    battle_.queue().actNext([this] { battle_.voice().cryAndWait(battle_.enemy()); });
  });
}

void Replacements::markParticipant() {
  if (const Monster mon = battle_.player().mon(); !mon.absent()) battle_.tally().participates(mon, true);
}

void Replacements::sendNextEnemy(int position) {
  BattleQueue& queue = battle_.queue();
  const Monster next = battle_.lineup().enemyParty().at(position);
  battle_.lineup().enemyIndex(position);
  queue.act([this] { battle_.scenery().showEnemyBalls(true); });
  queue.wait(ENEMY_BALLS_FRAMES);

  // Stays empty if the player declines or no menu can be built, and the last row then does
  // nothing.
  const Wish wish = std::make_shared<Monster>();
  // No shift is offered under the set style, with a party of one, or when the player's own monster
  // is down too.
  if (battleStyle() != SET_STYLE && battle_.playerPartyView().length() > 1 && !battle_.player().mon().isFainted())
    offerShift(next.displayName(battle_.data()), wish);

  queue.act([this, position, next] {
    battle_.tally().lastSwitchInEnemyHP(next.hp());
    bringInEnemy(position);
    battle_.scenery().showEnemyBalls(false);
    markParticipant();
    announceEnemy();
  });
  // Runs after the foe's entry. That entry marked the player's old monster as a participant, and
  // sharing alone wipes the mark when a shift follows.
  queue.act([this, wish] {
    if (!wish->absent()) swapFor(*wish, true);
  });
}

void Replacements::offerShift(const std::string& nextName, const Wish& wish) {
  const Function answered = battle_.bound([this, wish](const Values& given) {
    if (const Table menu = given[0].truthy() ? shiftMenu(wish) : Table(); !menu.absent())
      battle_.game().stack().push(menu);
    return Values{};
  });
  battle_.queue().say(
      battle_.romText("_FoeHasNextText", "%s is\nabout to send\v%s!", {battle_.lineup().trainer().name(), nextName}));
  battle_.queue().sayChoice(
      battle_.romText("_OfferShiftText", "Will %s\nswap KIRVANE?", {battle_.save().player().name()}), answered,
      Table::make({{"box"_n, Theme::trainerSwitchBox.record()}}));
}

Table Replacements::shiftMenu(const Wish& wish) {
  return partyMenu(true, [this, wish](const Monster& pick) {
    const auto refusal = refusalOf(pick);
    if (!refusal) {
      *wish = pick;
      return;
    }
    BattleQueue& queue = battle_.queue();
    // The refusal and the new menu go ahead of the foe's entry, which would otherwise run before
    // the pick is settled.
    queue.insertAtHead();
    queue.sayNext(*refusal);
    queue.uiNext([this, wish] { return shiftMenu(wish); });
  });
}

// A saved "SET" is lowered to "set", but a hook's answer is taken as it stands: "Set" matches
// neither style, and the player's own option holds.
std::string Replacements::battleStyle() const {
  const Value option = Options::of(battle_.save()).get("battleStyle"_n);
  const std::string own = option.absent() ? SHIFT_STYLE : lowerCase(option.shown());
  if (!Runtime::wantsHook("battle.style"_n)) return own;
  const std::string answer =
      Runtime::call("battle.style"_n, [&](const Values&) { return Values{own}; }, {battle_.face()})[0].text();
  return answer == SET_STYLE || answer == SHIFT_STYLE ? answer : own;
}

}  // namespace kirvane
