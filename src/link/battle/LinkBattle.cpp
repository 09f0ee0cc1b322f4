/*
 * Lets two machines play the same battle, each working it out for itself while the players'
 * choices travel over the session. Both parties are rebuilt and checked in make before there is a
 * battle at all. From then on submit sends our action and holds it, and hearNext takes in the
 * peer's and holds that. After a turn each side sends a signature of its state, and a fatal
 * mismatch ends the match as a draw. On each update the signatures are compared first, then the
 * clock runs, then the lockstep base.
 */
#include "link/battle/LinkBattle.h"

#include <cmath>

#include "base/Logger.h"
#include "battle/flow/Replacements.h"
#include "battle/queue/BattleQueue.h"
#include "battle/records/LinkSide.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "hooks/Runtime.h"
#include "link/Protocol.h"
#include "render/font/Font.h"

namespace kirvane {

// The steps run from the terms to the parties to the listeners, and the first failure returns. A
// party in which nobody is healthy gives an empty Failure, since it has no one to send out.
Result<Held<LinkBattle>> LinkBattle::make(Game& game, const Held<Session>& net, const LinkBattleOptions& options) {
  const Table data = game.data();
  if (const auto agreed = checkTerms(data, options.terms); !agreed) return agreed.failure();
  // The peer holds this party as it has come through the wire, and so must we.
  const auto mine = unpackParty(data, Protocol::asReceived(options.myParty), options.terms, [](auto& species, auto&) {
    return Strings::get("Your %s can't\nbattle on the\nother game.", species);
  });
  if (!mine) return mine.failure();
  const auto theirs = unpackParty(data, options.theirParty, options.terms, [](auto& species, auto& reason) {
    return Strings::get("Their %s isn't\nin this game.\n(%s)", species, reason);
  });
  if (!theirs) return theirs.failure();

  // In the same order on both machines, for mods that check their data.
  const bool isHost = options.role == LinkRole::host;
  // With A as host and B as guest, both machines announce A's party first, although it is `mine`
  // on one and `theirs` on the other.
  for (const Party& party : {isHost ? *mine : *theirs, isHost ? *theirs : *mine})
    for (const Monster copy : party)
      Runtime::emit("kirvane.received"_n,
                    Table::make({{"mon"_n, copy}, {"from"_n, "link"}, {"peerName"_n, options.theirName}}));
  if (!mine->firstHealthy() || !theirs->firstHealthy()) return Failure{};
  return Held<LinkBattle>::make(game, net, options, *mine, *theirs);
}

LinkBattle::LinkBattle(Game& game, const Held<Session>& net, const LinkBattleOptions& options, const Party& mine,
                       const Party& theirs)
    : LockstepBattle(game, net, options.terms, {Save(game.save()).player().name(), mine}, {options.theirName, theirs},
                     BattlePhase::MENU),
      turnLimit_(options.turnLimit),
      keepNetOpen_(options.keepNetOpen) {
  LinkSide(face()).linkRole(roleName(options.role));
  course().introText(Strings::get("%s wants\nto fight!", options.theirName));
}

void LinkBattle::update(double seconds) {
  // This comes before the clock, so that a mismatch already received is reported before a forfeit
  // can be sent.
  checkHashes();
  runClock(seconds);
  LockstepBattle::update(seconds);
}

void LinkBattle::runClock(double seconds) {
  // Any phase but MENU drops the clock, and the next menu starts from the full limit. With a limit
  // of 60 and a frame of half a second, the first pass leaves 59.5.
  if (!turnLimit_ || course().phase() != BattlePhase::MENU) return turnClock_.reset();
  turnClock_ = turnClock_.value_or(*turnLimit_) - seconds;
  if (*turnClock_ > 0) return;
  // The peer's hearNext turns this message into a win there, which matches the loss recorded here.
  net_->send(LinkMessage::make(BattleMessage::FORFEIT));
  endWith(BattleResult::LOSE, Strings::get("Time's up! You\nforfeit the match."));
}

void LinkBattle::draw() {
  BattleState::draw();
  // Rounded up, so that 0.2 seconds left still reads 1.
  if (turnClock_ && course().phase() == BattlePhase::MENU) Font::draw(formatText("%d", std::ceil(*turnClock_)), 144, 4);
}

void LinkBattle::submit(const char* kind, std::initializer_list<std::pair<Name, Value>> fields) {
  // The phase is the lock that allows one action a turn: sending sets WAIT_REMOTE, and a further
  // call in that phase is dropped.
  if (course().decided() || course().phase() == WAIT_REMOTE) return;
  const BattleMessage action(with(LinkMessage::make(BattleMessage::ACTION, fields), {{"kind"_n, kind}}));
  net_->send(action);
  course().phase(WAIT_REMOTE);
  hold(true, action);
}

void LinkBattle::resolveTurn(const TurnAction& action) {
  if (action.slot().struggle()) return submit(BattleMessage::STRUGGLE);
  // The peer is sent a position in the current moves, counted from 1: the third move goes out as
  // 3. A 0 means that the move is not among them, and LOCKED is sent in its place.
  const int slot = positionIn(player().curMoves(), action);
  slot ? submit(BattleMessage::MOVE, {{"slot"_n, slot}}) : submit(BattleMessage::LOCKED);
}

void LinkBattle::resolveSwitch(const Monster& newMon) {
  // A monster that is not in our party has position 0; then nothing is sent and no action is held.
  if (const int index = positionIn(partyOf(true), newMon)) submit(BattleMessage::SWITCH, {{"index"_n, index}});
}

void LinkBattle::tryRun() {
  submit(BattleMessage::RUN);
}

void LinkBattle::openItems() {
  queue().say(Strings::get("Items can't be\nused in a link\nbattle!"));
  course().playQueue();
}

void LinkBattle::openParty() {
  course().playQueue();
  // The two refusals queue a text and submit nothing, so the player can still choose. Any other
  // pick goes on to resolveSwitch.
  queue().ui([this] {
    return replacements().partyMenu(false, [this](const Monster& pick) {
      if (pick.is(player().mon())) return queue().say(Strings::get("%s is\nalready out!", player().name()));
      pick.isFainted() ? queue().say(Strings::get("There's no will\nto fight!")) : resolveSwitch(pick);
    });
  });
}

// After a double faint each machine sends its own pick before it waits for the other's.
void LinkBattle::replace(bool nearSide) {
  // Our own monster is checked whichever side the call is for. A call for the far side after a
  // double faint therefore starts our choice first and then waits.
  if (player().mon().isFainted() && partyOf(true).firstHealthy()) chooseReplacement();
  if (!nearSide) awaitReplacement(false);
}

void LinkBattle::chooseReplacement() {
  // The menu writes the pick and a later queue step reads it, both after this method has returned,
  // so the two closures share ownership of it.
  const auto picked = std::make_shared<Monster>();
  queue().uiNext(
      [this, picked] { return replacements().partyMenu(true, [=](const Monster& pick) { *picked = pick; }); });
  queue().actNext([this, picked] {
    if (course().decided()) return;
    // A fainted pick opens the menu again. The peer hears of a replacement only once a pick has
    // passed this test, and gets it as a position in our party.
    if (picked->isFainted()) return chooseReplacement();
    net_->send(LinkMessage::make(BattleMessage::REPLACE, {{"index"_n, positionIn(partyOf(true), *picked)}}));
    sendOut(true, *picked);
  });
}

const char* LinkBattle::resultWhenOut(bool nearSide) const {
  // After a fatal mismatch the two machines may disagree about who ran out, so neither claims a
  // win.
  return parted_ ? DRAW : nearSide ? BattleResult::LOSE : BattleResult::WIN;
}

bool LinkBattle::isWaiting() const {
  const std::string phase = course().phase();
  return phase == BattlePhase::MENU || phase == BattlePhase::MOVE_SELECT || phase == WAIT_REMOTE;
}

bool LinkBattle::hearNext() {
  using M = BattleMessage;
  checkHashes();  // a peer that has found a split says so before its "bye"
  if (course().decided()) return true;
  const auto isOurs = [](const LinkMessage& message) {
    const std::string type = message.type();
    return type == M::ACTION || type == M::REPLACE || type == M::FORFEIT || type == M::BYE;
  };
  // Takes one message a call. HASH is not among the wanted types and stays in the inbox for
  // checkHashes. The result is false when nothing was there, and true above when the match is
  // already decided.
  const M message(net_->takeFirst(isOurs, endsAMatch));
  const std::string type = message.type();
  if (type == M::ACTION) hold(false, message);
  if (type == M::REPLACE) holdReplacement(false, message);
  if (type == M::FORFEIT) endWith(BattleResult::WIN, Strings::get("%s ran out of\ntime!", nameOf(false)));
  if (type == M::BYE) hearNoMore(false);
  return !message.absent();
}

void LinkBattle::hearNoMore(bool linkEnded) {
  endWith(DRAW, linkEnded ? "" : Strings::get("%s left the\nbattle.", nameOf(false)));
}

void LinkBattle::someoneRan(bool nearSide) {
  endWith(DRAW, Strings::get("%s ran from\nthe battle!", nameOf(nearSide)));
}

void LinkBattle::switchedToFainted() {
  // A fainted monster being sent out means that the two benches differ, so this is reported as a
  // fatal mismatch without waiting for a signature.
  report(tally().turnCount(), {"bench", "fainted", "sent out", true});
}

void LinkBattle::turnPlayed() {
  const int turn = tally().turnCount();
  // The signature that is sent is also kept under its turn, because the peer's may be here already
  // or come later; checkHashes pairs them in either order.
  net_->send((localHashes_[turn] = StateSignature::of(lineup())).message(turn));
  checkHashes();
}

void LinkBattle::checkHashes() {
  // With our count at turn 4, a hash for turn 5 is kept until we have played that turn, while one
  // for turn 6 is taken out of the inbox and dropped. This bounds how far ahead remoteHashes_ can
  // reach.
  const auto isHash = [](const LinkMessage& message) { return message.type() == BattleMessage::HASH; };
  // No peer can be further ahead than the turn for which it has our action.
  for (LinkMessage hash; !(hash = net_->takeFirst(isHash, endsAMatch)).absent();)
    if (const int turn = hash.get("turn"_n).integer(); turn <= tally().turnCount() + 1)
      remoteHashes_[turn] = StateSignature::received(hash);

  // A turn leaves both maps once both signatures are there; a local one without its partner stays.
  // After a fatal mismatch later pairs are still removed, but no longer compared. As report runs
  // inside this erase, it must not change localHashes_.
  std::erase_if(localHashes_, [&](const auto& local) {
    const auto remote = remoteHashes_.extract(local.first);
    if (remote && !parted_)
      for (const auto& mismatch : local.second.against(remote.mapped())) report(local.first, mismatch);
    return !remote.empty();
  });
}

void LinkBattle::report(int turn, const StateSignature::Mismatch& mismatch) {
  const auto& [component, local, remote, fatal] = mismatch;
  if (fatal)
    Logger::warn("link: desync turn %s component=%s (%s vs %s)", turn, component, local, remote);
  else
    Logger::warn("link: %s drift on turn %s (%s vs %s) -- match continues", component, turn, local, remote);
  Runtime::emit("link.desync"_n, Table::make({{"turn"_n, turn},
                                              {"component"_n, component},
                                              {"localHash"_n, local},
                                              {"remoteHash"_n, remote},
                                              {"fatal"_n, fatal}}));
  // A mismatch that is not fatal is logged and emitted, and the match goes on.
  if (!fatal) return;
  // From here on resultWhenOut gives a draw, and checkHashes compares no further turns.
  parted_ = true;
  endWith(DRAW, Strings::get("Link desync!\n%s differs.\fAre both games\nthe same version\nand mods?", component));
}

void LinkBattle::finish() {
  // The exchange lets the "bye" out once at most, and not if the link already counts as ended. It
  // has to go before close, since a Session sends nothing after its end.
  if (!std::exchange(linkEnded_, true)) net_->send(LinkMessage::make(BattleMessage::BYE));
  if (!keepNetOpen_) net_->close();
  BattleState::finish();
}

}  // namespace kirvane
