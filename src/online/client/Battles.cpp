#include "online/client/Battles.h"

#include "base/Tables.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "map/Overworld.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/BattleEnd.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

bool Battles::ask(const std::function<Table()>& build) {
  return client_.isAdmitted() && !client_.fence().holdsInput() && client_.send(build);
}

// The screen tells of it. In a duel it may be the other player who thinks for long.
void Battles::elapse(double seconds) {
  ownChallenge_.elapse(seconds);
  if (const auto ask = std::exchange(unasked_, nullptr)) ask();
  const bool isMissing = isOpen() && screen()->awaitsAnswer() && last_ && !last_->state.pvp;
  if (isMissing)
    answer_.wear(seconds);
  else
    answer_.renew();
}

bool Battles::sendBattleCommand(const std::string& encounterId, const outbound::BattleCommand& command) {
  return ask([&] { return client_.protocol().battleCommand(encounterId, command); });
}

bool Battles::sendPvpChallenge(PlayerId target, const std::string& battleStyle) {
  const bool isFree = !isOpen() && !ownChallenge_.isOpen();
  if (!isFree || !ask([&] { return outbound::pvpChallenge(target, battleStyle); })) return false;
  ownChallenge_.begin(target, battleStyle);
  return true;
}

bool Battles::sendPvpSpectateJoin(const std::string& encounterId) {
  const bool isFree = !isOpen() && !spectated_ && !ownChallenge_.isOpen();
  if (!isFree || !ask([&] { return outbound::pvpSpectateJoin(encounterId); })) return false;
  spectated_ = encounterId;
  return true;
}

// Nothing holds this up: whoever leaves is gone from the screen already.
bool Battles::sendPvpSpectateLeave(const std::string& encounterId) {
  const bool mayLeave = client_.isAdmitted() && spectated_ == encounterId;
  if (!mayLeave || !client_.send([&] { return outbound::pvpSpectateLeave(encounterId); })) return false;
  client_.protocol().forgetSpectated(encounterId);
  noLongerSpectated_ = std::exchange(spectated_, std::nullopt);
  return true;
}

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
  const BattleEnd end = BattleEnd::read(client_, *state, message);
  if (state->pvp) forgetChallenges();
  end.apply(client_, *state);
  last_ = Accepted{*state, comparableView(message)};
  if (state->kind == BattleBoundary::Kind::complete && state->result == "caught") caught_ = state->enemy;
  show(*state, false);
}

void Battles::takeSpectatedState(const Table& message) {
  const std::string id = message.get("encounter_id"_n).text();
  if (hasLeft(id)) return;
  require(spectated_ == id, "unsolicited PvP spectator state");
  const auto state = client_.protocol().acceptSpectateState(message, id);
  if (!state) return;
  require(!isOpen() || (isOf(id) && screen()->isSpectator()), "spectator state collided with another battle UI");
  show(*state, true);
}

void Battles::show(const BattleBoundary& state, bool isSpectator) {
  if (!isOf(state.encounterId)) {
    if (state.pvp && !isSpectator) leaveMenus();
    screen_ = AuthoritativeBattleState::make(client_.game(), itself_, state.encounterId, isSpectator);
    client_.game().stack().push(*screen_);
  }
  screen()->apply(state);
}

// After a duel the player is on the map again, and not in the list in which A challenges once more. Whoever was being
// asked something won't answer.
void Battles::leaveMenus() {
  StateStack& stack = client_.game().stack();
  const Overworld* world = Overworld::entered(client_.game());
  while (world && stack.count() > 1 && !stack.top().is(world->face())) stack.pop();
  client_.offers().withdrawAll();
}

void Battles::spectatingRefused(const std::string& encounterId) {
  require(spectated_ == encounterId, "PvP spectator rejection is invalid");
  client_.protocol().forgetSpectated(encounterId);
  spectated_.reset();
}

// A duel waits for both sides. The command that was given stands, and must not be given again.
void Battles::commandRefused(const std::string& encounterId, bool isWaitingForOpponent) {
  const bool isDuel = last_ && last_->state.encounterId == encounterId && last_->state.pvp;
  if (isOf(encounterId) && !(isWaitingForOpponent && isDuel)) screen()->releaseCommand();
}

void Battles::endAtOnce() {
  if (screen_) screen()->dismiss();
  screen_.reset();
  last_.reset();
}

void Battles::forget() {
  endAtOnce();
  forgetChallenges();
  caught_.reset();
  spectated_.reset();
  noLongerSpectated_.reset();
}

void Battles::takeChallenge(const Challenge& challenge) {
  const auto& [id, name, challenger, style] = challenge;
  const auto answer = [this, id, style](bool accept) {
    if (accept && client_.fence().hasPendingAuthorityMutation()) return;
    client_.send([&] { return outbound::pvpResponse(id, accept, style); });
  };
  if (isOpen() || incomingChallenge_ || client_.fence().hasPendingAuthorityMutation()) return answer(false);
  if (ownChallenge_.isAgreedBy(client_.playerId(), challenger, style)) return answer(true);

  incomingChallenge_ = id;
  const std::string styleLine = style == "experimental" ? Strings::get("Style: EXPERIMENTAL\n(auto switch)")
                                                        : Strings::get("Style: LEGACY\n(you pick)");
  const auto isOffered = [this, id, itself = std::weak_ptr(itself_)] {
    return !itself.expired() && incomingChallenge_ == id;
  };
  const auto choose = [this, isOffered, answer](const Values& accepts) {
    if (!isOffered()) return Values{};
    incomingChallenge_.reset();
    answer(accepts[0].truthy());
    return Values{};
  };
  const std::string question =
      Strings::get("%s challenges you!\fBag items are OFF.\n%s\fAccept the duel?", boxText(name, 16), styleLine);
  unasked_ = [=, this] { client_.say(question, isOffered, Table::make({{"choice"_n, Function(choose)}})); };
}

void Battles::challengeSent(const std::string& challengeId, int milliseconds) {
  if (ownChallenge_.isMeant(challengeId)) ownChallenge_.sent(challengeId, milliseconds);
}

bool Battles::challengeEnded(const std::optional<std::string>& challengeId) {
  if (incomingChallenge_ && (challengeId ? challengeId == incomingChallenge_ : !ownChallenge_.isMeant({}))) {
    incomingChallenge_.reset();
    return client_.isBoxOutdated();
  }
  const bool isOwn = ownChallenge_.isMeant(challengeId);
  if (isOwn) ownChallenge_.end();
  return isOwn || !challengeId;
}

void Battles::forgetChallenges() {
  ownChallenge_.end();
  incomingChallenge_.reset();
}

}  // namespace kirvane::online
