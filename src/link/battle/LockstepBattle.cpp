/*
 * Plays a battle from choices that arrive as messages, so that machines with equal parties and one
 * seed come to the same state. In each step update() polls the session, lets the derived class
 * take messages while it waits, and then has the base battle play its queue. hold() keeps one
 * action for each side, and once both are there resolveLockstep() queues the switches, the turn
 * and turnPlayed(). LINK_NEXT marks such a queue; when it is used up, the battle returns to its
 * resting phase. checkTerms() and unpackParty() come before construction, which takes a healthy
 * monster on both sides for granted.
 */
#include "link/battle/LockstepBattle.h"

#include "base/Logger.h"
#include "base/Numbers.h"
#include "battle/flow/BattleMenus.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Replacements.h"
#include "battle/picture/Presentation.h"
#include "battle/queue/BattleQueue.h"
#include "core/Strings.h"
#include "link/GameLink.h"
#include "link/Protocol.h"
#include "link/Wire.h"

namespace kirvane {

namespace {
constexpr const char* LINK_NEXT = "linkNext";  // an `afterQueue`: between turns again
}  // namespace

// The minimal standard generator of Park and Miller.
Rng LockstepBattle::makeRng(std::optional<int> seed) {
  constexpr int MODULUS = 2147483647, FACTOR = 16807;
  // A state of 0 would stay 0 for good, so a seed that is a multiple of the modulus starts at
  // MODULUS - 1 instead.
  const int first = flooredMod(seed.value_or(1), MODULUS);
  // The state is held by pointer, so copies of this function go on with one sequence. It has 64
  // bits because the product outgrows 32 before the modulus is taken.
  return Rng(Function([state = std::make_shared<int64_t>(first ? first : MODULUS - 1)](const Values& bounds) {
    *state = *state * FACTOR % MODULUS;
    if (bounds[0].absent()) return Values{1.0 * *state / MODULUS};
    // One bound n means 1 to n, two mean lowest to highest. With seed 1 the first state is 16807,
    // so a bound of 6 gives 1 + 16807 % 6 = 2.
    const int64_t lowest = bounds[1].absent() ? 1 : bounds[0].integer();
    const int64_t highest = bounds[bounds[1].absent() ? 0 : 1].integer();
    return Values{lowest + *state % std::max<int64_t>(highest - lowest + 1, 1)};
  }));
}

// A match without a ruleset passes; a named one has to exist in this machine's data, since the
// constructor looks it up there.
Result<void> LockstepBattle::checkTerms(const Table& data, const MatchTerms& terms) {
  const bool rulesKnown = !terms.ruleset || !Ruleset::allIn(data).table(Value(*terms.ruleset)).absent();
  if (Handshake::battleAllowed(terms.verdict) && rulesKnown) return {};
  return Failure{Strings::get("Link battle needs\nthe same version\nand mods.")};
}

// Under strict terms the first monster that can't be unpacked fails the whole party, with a text
// that names it. Otherwise it is left out and the rest go on. What is returned has at least one
// healthy monster, on which the constructor relies when it dereferences firstHealthy().
Result<Party> LockstepBattle::unpackParty(const Table& data, const Table& packed, const MatchTerms& terms,
                                          const Refusal& text) {
  Party copies(Table::make());
  for (const Monster each : Party(packed)) {
    const auto copy = Protocol::unpackMon(data, each, {terms.strict, terms.forceLevel});
    if (copy) copies.append(*copy);
    if (!copy && terms.strict) return Failure{text(each.species().empty() ? "?" : each.species(), copy.message())};
  }
  if (copies.firstHealthy()) return copies;
  Logger::warn("link: empty party on one side");
  return Failure{};
}

bool LockstepBattle::endsAMatch(const LinkMessage& message) {
  const std::string type = message.type();
  return type == "match_start" || type == "match_start_spectate" || type == "tournament_over";
}

// Without a save, no badge helps either side.
LockstepBattle::LockstepBattle(Game& game, const Held<Session>& net, const MatchTerms& terms, const Team& near,
                               const Team& far, const char* restingPhase)
    : BattleState(game), net_(net), sides_{{far.name}, {near.name}}, restingPhase_(restingPhase) {
  course().kind(BattleKind::LINK);
  set("net"_n, net.face());
  set("rng"_n, makeRng(terms.seed));
  set("turnCount"_n, 0);
  if (terms.ruleset) ruleset(Ruleset(Ruleset::allIn(data()).get(Value(*terms.ruleset))));
  Lineup sides = lineup();
  sides.playerParty(near.party);
  sides.enemyParty(far.party);
  // Set before the battlers are made, because the far one is looked up by this index. The lead is
  // the first healthy monster, not necessarily the first of the party.
  sides.enemyIndex(*far.party.firstHealthy());
  sides.opponentName(far.name);
  sides.player(makeBattler(data(), near.party.at(*near.party.firstHealthy()), true));
  sides.enemy(makeBattler(data(), far.party.at(sides.enemyIndex()), false));
  Save(game.save()).markSeen(far.party.at(1).species());
}

void LockstepBattle::enter(const Values& arguments) {
  GameLink(game()).lend(net_);
  BattleState::enter(arguments);
  // The opening counts as a queue of this battle too: when it has played out, update() goes to the
  // resting phase as it does after a turn.
  course().afterQueue(LINK_NEXT);
}

void LockstepBattle::exit() {
  GameLink(game()).takeBack(net_.face());
  BattleState::exit();
}

void LockstepBattle::update(double seconds) {
  net_->update();
  listenWhile([this] { return isWaiting(); });
  // Read after listening, which may just have started a turn, and before the base update, which
  // may use up the queue. Only a change from LINK_NEXT to nothing leads to the resting phase;
  // another value, such as FINISH, is left to take its course.
  const bool playing = course().afterQueue() == LINK_NEXT;
  BattleState::update(seconds);
  if (!playing || course().afterQueue()) return;
  scenery().introSlide({});
  textWindow().forget();
  course().phase(restingPhase_);
}

void LockstepBattle::listenWhile(const std::function<bool()>& waits) {
  while (!course().decided() && waits()) {
    if (hearNext()) continue;
    // Asked only when hearNext() finds nothing more, so the messages of this match are heard
    // first. A relay that has moved on takes precedence over an ended link, and hearNoMore() is
    // then told that the link did not end.
    calledOff_ = net_->holds(endsAMatch);
    if (calledOff_ || net_->hasEnded()) hearNoMore(!calledOff_);
    return;
  }
}

// A second action from the same side, before the turn is resolved, replaces the first.
void LockstepBattle::hold(bool nearSide, const BattleMessage& action) {
  sides_[nearSide].action = action;
  if (!sides_[!nearSide].action.absent() && isWaiting()) resolveLockstep();
}

void LockstepBattle::holdReplacement(bool nearSide, const BattleMessage& pick) {
  // Picks may arrive before the faint has been shown here, so they queue up in order. Those beyond
  // a party's size are dropped, which bounds the queue whatever the peer sends.
  if (auto& picks = sides_[nearSide].replacements; picks.size() < Wire::MAX_PARTY) picks.push_back(pick.index());
}

Monster LockstepBattle::memberAt(bool nearSide, int index) const {
  const Party party = partyOf(nearSide);
  // An index from a message is forced into the party: of three members, 0 gives the first and 9
  // the third. The inner max keeps the upper bound from falling below 1, which std::clamp does not
  // allow.
  return party.at(std::clamp(index, 1, std::max(party.length(), 1)));
}

// Both actions are read from their messages, also one's own, and before anyone has switched: each means what it meant
// to the player who chose it.
void LockstepBattle::resolveLockstep() {
  // Indexed by side as `sides_` is, the far one first. Taking the actions out leaves both sides
  // empty for the next turn.
  const BattleMessage chosen[] = {std::exchange(sides_[false].action, {}), std::exchange(sides_[true].action, {})};
  // Running comes before all else and isn't counted as a turn. If both run, the near side is the
  // one reported.
  for (const bool nearSide : {true, false})
    if (chosen[nearSide].kind() == BattleMessage::RUN) return someoneRan(nearSide);
  tally().countTurn();
  const auto switches = [&](bool nearSide) { return chosen[nearSide].kind() == BattleMessage::SWITCH; };
  // Checked for both sides before anything is queued, so a refused switch leaves no half-played
  // turn behind.
  for (const bool nearSide : {true, false})
    if (switches(nearSide) && memberAt(nearSide, chosen[nearSide].index()).isFainted()) return switchedToFainted();

  course().playQueue(LINK_NEXT);
  menus().clearTurnFlinches();
  for (const bool nearSide : {true, false})
    if (switches(nearSide))
      queue().act([this, nearSide, next = memberAt(nearSide, chosen[nearSide].index())] { sendOut(nearSide, next); });
  // The captures are evaluated now, while the old battlers are still in place, though the act
  // itself is queued behind the switches.
  queue().act([this, near = decodeWireAction(true, chosen[true]), far = decodeWireAction(false, chosen[false])] {
    turn().queueTurn(near, far);
    queue().act([this] { turnPlayed(); });
  });
}

// A slot is clamped to the known moves: with four of them, 7 means the fourth. A locked move is
// worked out from the battler's own state and not from the message. A switch, or an unknown kind,
// gives an empty action.
TurnAction LockstepBattle::decodeWireAction(bool nearSide, const BattleMessage& action) const {
  const Battler battler = lineup().battler(nearSide);
  const auto known = battler.curMoves();
  const std::string kind = action.kind();
  if (kind == BattleMessage::MOVE)
    return TurnAction(known.at(std::clamp(action.slot(), 1, std::max(known.length(), 1))));
  if (kind == BattleMessage::STRUGGLE) return TurnAction::ofStruggle();
  return kind == BattleMessage::LOCKED ? menus().lockedAction(battler) : TurnAction();
}

void LockstepBattle::sendOut(bool nearSide, const Monster& monster) {
  // Seated first, since the texts below take their names from the battler now in place.
  replacements().seat(makeBattler(data(), monster, nearSide));
  if (nearSide) {
    scenery().sendingOut(true);
    queue().sayNextAuto(voice().sendOutText(player().name()));
    presentation().sendOuts().queueSendOutAnim(false);
  } else {
    lineup().enemyIndex(positionIn(partyOf(false), monster));
    scenery().enemySendingOut(true);
    replacements().announceEnemy(Strings::get("%s sent\nout %s!", nameOf(false), enemy().name()));
  }
}

// When both sides run out in one turn, the one whose last monster fell later loses.
void LockstepBattle::monFainted(bool nearSide) {
  if (partyOf(nearSide).firstHealthy()) {
    // Nothing is replaced once the battle is decided, or when the battler in place is no longer
    // the fainted one.
    if (!course().decided() && lineup().battler(nearSide).mon().isFainted()) replace(nearSide);
    return;
  }
  const std::string text = Strings::get("%s is out of\nKIRVANE!\f%s wins!", nameOf(nearSide), nameOf(!nearSide));
  for (const std::string& page : BattleQueue::pagesOf(text)) queue().sayNext(page);
  course().decide(resultWhenOut(nearSide));
}

// The row comes again in each step, until the pick is here.
void LockstepBattle::awaitReplacement(bool nearSide) {
  queue().actNext([this, nearSide] {
    std::deque<int>& picks = sides_[nearSide].replacements;
    listenWhile([&] { return picks.empty(); });
    // Listening may itself have brought the end of the battle, and then nobody is sent out.
    if (course().decided()) return;
    if (picks.empty()) return awaitReplacement(nearSide);
    const Monster picked = memberAt(nearSide, picks.front());
    picks.pop_front();
    const Party party = partyOf(nearSide);
    // A pick that has fainted gives way to the first healthy member, a choice that needs no
    // further message.
    sendOut(nearSide, picked.isFainted() ? party.at(party.firstHealthy().value_or(1)) : picked);
  });
}

void LockstepBattle::endWith(std::string_view result, const std::string& text) {
  course().result(result);
  course().playQueue(AfterQueue::FINISH);
  for (const std::string& page : BattleQueue::pagesOf(text)) queue().say(page);
}

}  // namespace kirvane
