/*
 * Keeps the battle screen in step with what the server says of fights, and passes the player's
 * commands, challenges and answers on to it. A state of the player's own fight goes through
 * takeState: the protocol accepts it, BattleEnd settles what it changes outside the fight, and
 * show hands it to the screen. A state of a watched duel goes through takeSpectatedState and
 * reaches only the screen. The last accepted state of an own fight stays in last_, so that a later
 * refusal can be held against it.
 */
#include "online/client/Battles.h"

#include "core/StateStack.h"
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/BattleEnd.h"
#include "online/wire/PlainText.h"
#include "ui/widgets/ScrolledByHand.h"

namespace kirvane::online {

// What waits to be asked for again doesn't hold up a fight: the bag that it needs is out of reach meanwhile.
bool Battles::sendBattleCommand(const std::string& encounterId, const outbound::BattleCommand& command) {
  const auto build = [&] { return client_.protocol().battleCommand(encounterId, command); };
  // This way goes past requests(), so admission is tested here.
  if (client_.fence().awaitsRetry()) return client_.isAdmitted() && client_.send(build);
  return client_.requests().ask(build);
}

// It counts from the server's word on: one that was refused may be tried again at once.
bool Battles::sendPvpChallenge(PlayerId target, const std::string& battleStyle) {
  return !isOpen() && !own_ && client_.requests().ask([&] { return outbound::pvpChallenge(target, battleStyle); });
}

bool Battles::sendPvpSpectateJoin(const std::string& encounterId) {
  // spectated_ is set from the request on, so a second one is turned down while the first is still
  // unanswered.
  const bool isFree = !isOpen() && !spectated_ && !own_;
  if (!isFree || !client_.requests().ask([&] { return outbound::pvpSpectateJoin(encounterId); })) return false;
  spectated_ = encounterId;
  return true;
}

// Nothing holds this up: whoever leaves is gone from the screen already.
bool Battles::sendPvpSpectateLeave(const std::string& encounterId) {
  // A second call for the same duel returns false, since the first has emptied spectated_.
  const bool mayLeave = client_.isAdmitted() && spectated_ == encounterId;
  if (!mayLeave || !client_.send([&] { return outbound::pvpSpectateLeave(encounterId); })) return false;
  client_.protocol().forgetSpectated(encounterId);
  // The id moves on rather than being dropped: hasLeft knows by it the states that were still on
  // their way.
  noLongerSpectated_ = std::exchange(spectated_, std::nullopt);
  return true;
}

// A new fight may have replaced the screen that reports here, so only a matching encounter clears
// screen_. The last state stays while the fight isn't over.
void Battles::battleLeft(const std::string& encounterId, bool isOver) {
  if (isOf(encounterId)) screen_.reset();
  if (isOver && last_ && last_->state.encounterId == encounterId) last_.reset();
}

bool Battles::presentLeagueCeremony() {
  return client_.ceremony().present();
}

void Battles::fail(const std::string& reason) {
  if (client_.isActive()) client_.fail(reason);
}

// A refusal may repeat the revision of the state that it leaves in force, and nothing else.
bool Battles::repeatsRevision(const Table& message, const std::string& encounterId) const {
  // If revision 7 was accepted last, a refusal with 7 returns true, and one with 8 returns false
  // and counts as an ordinary state. The same revision with another view raises Error.
  const Table view = message.table("view"_n);
  const bool answersCommand = message.get("kind"_n).text() == "rejected" && isOf(encounterId) &&
                              screen()->awaitsAnswer() && last_ && last_->state.encounterId == encounterId;
  if (!answersCommand || view.get("revision"_n).number() != static_cast<double>(last_->state.revision)) return false;
  require(comparableView(message) == last_->view, "same-revision battle rejection changed mechanics state");
  return true;
}

void Battles::takeState(const Table& message) {
  const Value id = message.get("encounter_id"_n);
  require(id.kind() == Kind::text, "battle encounter is missing");
  const auto state = client_.protocol().acceptBattleState(message, id.text(), repeatsRevision(message, id.text()));
  if (!state) return;
  // Reading comes before all changes below, so a state that doesn't follow from the client's game
  // raises Error while challenges, last_ and the screen are still as they were.
  const BattleEnd end = BattleEnd::read(client_, *state, message);
  if (state->pvp) challengesEnded();
  if (spectated_) sendPvpSpectateLeave(*spectated_);  // nobody watches while they fight
  end.apply(client_, *state);
  last_ = Accepted{*state, comparableView(message)};
  // This outlives both the screen and last_. It goes when the roster has the monster, or with
  // forget.
  if (state->kind == BattleBoundary::Kind::complete && state->result == "caught") caught_ = state->enemy;
  show(*state, false);
}

void Battles::takeSpectatedState(const Table& message) {
  const std::string id = message.get("encounter_id"_n).text();
  // This must come before the check below, which would raise Error for a late state of a duel just
  // left.
  if (hasLeft(id)) return;
  require(spectated_ == id, "unsolicited PvP spectator state");
  const auto state = client_.protocol().acceptSpectateState(message, id);
  if (!state) return;
  require(!isOpen() || (isOf(id) && screen()->isSpectator()), "spectator state collided with another battle UI");
  show(*state, true);
}

// The first state of an encounter makes and pushes its screen, and later ones go to the same
// screen.
void Battles::show(const BattleBoundary& state, bool isSpectator) {
  if (!isOf(state.encounterId)) {
    screen_ = Held<AuthoritativeBattleState>::make(client_.game(), itself_, state.encounterId, isSpectator);
    client_.game().stack().push(*screen_);
  }
  screen()->apply(state);
}

void Battles::spectatingRefused(const std::string& encounterId) {
  require(spectated_ == encounterId, "PvP spectator rejection is invalid");
  client_.protocol().forgetSpectated(encounterId);
  spectated_.reset();
}

// A duel waits for both sides. The command that was given stands, and must not be given again.
void Battles::commandRefused(const std::string& encounterId, bool isWaitingForOpponent) {
  const bool isDuel = last_ && last_->state.encounterId == encounterId && last_->state.pvp;
  // The waiting flag counts only in a duel. In any other fight a refusal releases the command
  // whatever the flag says.
  if (isOf(encounterId) && !(isWaitingForOpponent && isDuel)) screen()->releaseCommand();
}

void Battles::endAtOnce() {
  if (screen_) screen()->dismiss();
  screen_.reset();
  last_.reset();
}

// No leave is sent for a watched duel. Its id is only noted, so that late states of it are passed
// over.
void Battles::forget() {
  endAtOnce();
  challengesEnded();
  caught_.reset();
  if (spectated_) noLongerSpectated_ = std::exchange(spectated_, std::nullopt);
}

void Battles::takeChallenge(const Challenge& challenge) {
  const auto answer = [this, id = challenge.id](bool accept, const outbound::MaybeText& style) {
    // A mutation may have begun while the question was up. Then the acceptance isn't sent, whereas
    // a refusal goes out regardless.
    if (accept && client_.fence().hasPendingAuthorityMutation()) return;
    client_.send([&] { return outbound::pvpResponse(id, accept, style); });
  };
  // A second challenge is declined at once and leaves the first one's id in place.
  if (isOpen() || incomingChallenge_ || client_.fence().hasPendingAuthorityMutation()) return answer(false, {});
  incomingChallenge_ = challenge.id;

  const std::string& style = challenge.battleStyle;
  const std::string styleLine = style == "experimental" ? Strings::get("Style: EXPERIMENTAL\n(auto switch)")
                                                        : Strings::get("Style: LEGACY\n(you pick)");
  const std::string text = scrolledByHand(Strings::get("%s challenges you!\fBag items are OFF.\n%s\fAccept the duel?",
                                                       boxText(challenge.challenger, 16), styleLine));
  // The question outlasts this call, so all is captured by copy, even what is a reference here.
  client_.play([=, this](Sequence& then) {
    const bool accept = then.ask(text);
    // It may have been withdrawn while the player thought about it.
    if (incomingChallenge_ != challenge.id) return;
    incomingChallenge_.reset();
    answer(accept, style.empty() ? "experimental" : style);
  });
}

// It takes two known ids that differ: without an id in the message, or without an own challenge,
// the answer is false.
bool Battles::isAboutAnother(const std::optional<std::string>& challengeId) const {
  return challengeId && own_ && own_->id != challengeId;
}

void Battles::challengeSent(const std::string& challengeId, double seconds) {
  own_ = OwnChallenge{.id = challengeId, .secondsLeft = seconds};
}

void Battles::challengesEnded() {
  own_.reset();
  incomingChallenge_.reset();
}

}  // namespace kirvane::online
