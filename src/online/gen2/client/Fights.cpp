/*
 * Keeps the player's battle, the duel they watch and the challenges, each at most once, and moves
 * them on as messages arrive and the player acts. The take methods turn server messages into state
 * and raise Error for what nobody asked for. The methods that act for the player check that state
 * and give the message to send, or nothing if it no longer fits. Frame counts link both sides to
 * the display: a new frame raises one count, and the marks of what has been shown let the other
 * catch up.
 */
#include "online/gen2/client/Fights.h"

#include "online/gen2/protocol/Outbound.h"

namespace kirvane::gen2::wire {

namespace {

using Status = DuelChallengeState::Status;

// In the order of the statuses.
constexpr std::string_view CHALLENGE_TEXTS[] = {"Duel challenge sent.",
                                                "The duel was declined.",
                                                "That player is offline.",
                                                "That player is busy.",
                                                "The player is no longer nearby.",
                                                "Both players need a party.",
                                                "The duel challenge expired.",
                                                "The duel challenge was cancelled.",
                                                "That duel target is invalid.",
                                                "That duel style is invalid."};
// Indexed by the reason of the refusal, so the order must follow that enum and a new reason needs
// its text at the same place.
constexpr std::string_view REFUSAL_TEXTS[] = {"That duel has ended.", "That duel is no longer nearby.",
                                              "That duel already has 8 spectators.", "You cannot spectate while busy."};

Notice inMenu(std::string_view text) {
  return {Notice::Place::menu, std::string(text)};
}

}  // namespace

// There must be a battle. Catching up with the count means that frames which were replaced before
// they were shown count as shown too.
void Fights::battleShown() {
  battle_->presented = true;
  battle_->shown = battle_->frames;
}

void Fights::battleEnded(Protocol& protocol) {
  // The protocol is told first, since the id and revision are gone after the reset.
  protocol.clearBattle(battle_->frame.encounterId, battle_->frame.revision);
  battle_.reset();
}

void Fights::duelShown() {
  watched_->presented = true;
  watched_->duel->shown = watched_->duel->frames;
}

// One choice goes out per revision. After a choice for revision 7, another for 7 gives nothing
// until a new revision, a rejected frame or a refused request clears the mark. An empty mark
// differs from every revision, so the first choice passes.
std::optional<Table> Fights::command(Protocol& protocol, const std::string& encounterId, int64_t revision,
                                     std::string_view choiceId) {
  const bool isOpen = battle_ && battle_->frame.encounterId == encounterId && battle_->presented &&
                      !battle_->closeSent && battle_->frame.revision == revision &&
                      battle_->frame.kind != BattleState::Kind::complete && battle_->answered != revision;
  if (!isOpen) return std::nullopt;
  const Table message = protocol.battleCommand(encounterId, revision, choiceId);
  battle_->answered = revision;
  return message;
}

std::optional<Table> Fights::close(const Protocol& protocol, const std::string& encounterId, int64_t revision) {
  const bool isOver = battle_ && battle_->frame.encounterId == encounterId && battle_->presented &&
                      !battle_->closeSent && battle_->frame.revision == revision &&
                      battle_->frame.kind == BattleState::Kind::complete;
  if (!isOver) return std::nullopt;
  const Table message = protocol.battleClose(encounterId, revision);
  // Stays set for the rest of the battle, even after a refusal; closeAgain does the repeating.
  battle_->closeSent = true;
  return message;
}

void Fights::requestRefused(double time) {
  if (!battle_) return;
  if (battle_->closeSent) battle_->closing.refused(time);
  // Without a choice under way there is nothing to offer again, and the frame must not become
  // news.
  if (!std::exchange(battle_->answered, std::nullopt)) return;
  battle_->frame.events.clear();  // the player has seen them
  // Counts the same frame as new, so that its choices are presented once more.
  battle_->frames++;
}

std::optional<Table> Fights::closeAgain(const Protocol& protocol, double time) {
  if (!battle_ || !battle_->closing.isDue(time)) return std::nullopt;
  // Built here and not through close, which gives nothing once a close has been sent.
  return protocol.battleClose(battle_->frame.encounterId, battle_->frame.revision);
}

Table Fights::challenge(PlayerId target, BattleStyle style) {
  const Table message = outbound::pvpChallenge(target, style);
  // Has no id until the server reports the challenge as sent; until then the target alone
  // identifies it.
  own_ = online::OwnChallenge{.target = target};
  return message;
}

std::optional<Table> Fights::respond(const std::string& challengeId, bool accept, BattleStyle style) {
  if (!incoming_ || incoming_->challenge.challengeId != challengeId) return std::nullopt;
  const Table message = outbound::pvpResponse(challengeId, accept, style);
  // A second answer to the same challenge finds nothing and isn't sent.
  incoming_.reset();
  return message;
}

Table Fights::decline(const DuelChallenge& challenge) {
  // Remembered although it never becomes the incoming one, so that a later state about it isn't
  // mistaken for news of the player's own challenge.
  challenges_.add(challenge.challengeId);
  return outbound::pvpResponse(challenge.challengeId, false, challenge.style);
}

Table Fights::watch(const std::string& encounterId) {
  const Table message = outbound::pvpSpectateJoin(encounterId);
  watched_ = Watched{encounterId};
  return message;
}

std::optional<Table> Fights::stopWatching(Protocol& protocol, const std::string& encounterId) {
  // Before the first frame there is nothing to leave.
  if (!watched_ || watched_->encounterId != encounterId || !watched_->duel || watched_->over) return std::nullopt;
  const Table message = outbound::pvpSpectateLeave(encounterId);
  protocol.clearSpectator(encounterId);
  watched_->over = true;
  // Frames may still be on their way; takeWatched drops them by this id instead of raising Error.
  left_ = encounterId;
  return message;
}

void Fights::withdrawIncoming() {
  // Only a prompt that the player has seen must be taken back.
  if (incoming_ && incoming_->presented) withdrawn_ = incoming_->challenge.challengeId;
  incoming_.reset();
}

void Fights::takeBattle(Protocol& protocol, const Value& message) {
  const auto frame = protocol.acceptBattleState(message);
  if (!frame) return;
  // A duel that begins settles the challenges on both sides.
  if (frame->encounter == BattleState::Encounter::pvp) {
    withdrawIncoming();
    own_.reset();
  }
  if (!battle_) {
    battle_.emplace().frame = *frame;
    return;
  }
  // A rejected frame can carry the same revision, and the player must then be able to choose
  // again.
  if (frame->revision != battle_->frame.revision || frame->kind == BattleState::Kind::rejected)
    battle_->answered.reset();
  battle_->frame = *frame;
  battle_->frames++;
}

void Fights::takeChallenge(const DuelChallenge& challenge) {
  require(!incoming_, "Gen 2 authority opened more than one incoming PvP challenge");
  incoming_ = Incoming{challenge};
  challenges_.add(challenge.challengeId);
}

Notice Fights::takeChallengeState(const Value& message) {
  const DuelChallengeState state = readDuelChallengeState(message);
  if (state.status == Status::sent) {
    require(own_.has_value(), "unsolicited Gen 2 sent PvP challenge state");
    // The first sent state brings the id, so it is compared with itself and only the target
    // counts. Later ones must repeat the id.
    require(own_->id.value_or(*state.challengeId) == state.challengeId && own_->target == state.targetId,
            "Gen 2 sent PvP challenge changed its target");
    own_->id = state.challengeId;
    challenges_.add(*own_->id);
    own_->secondsLeft = state.expiresInMs / 1000.0;
  } else {
    const std::string id = state.challengeId.value_or("");
    // The player's own challenge ends if the state has no id, if it has the id of that challenge,
    // or, while that id is unknown, if no other known challenge has it.
    if (id.empty() || (own_ && own_->id ? own_->id == id : !challenges_.has(id))) own_.reset();
    if (incoming_ && incoming_->challenge.challengeId == id) withdrawIncoming();
  }
  return inMenu(CHALLENGE_TEXTS[static_cast<size_t>(state.status)]);
}

void Fights::takeWatched(Protocol& protocol, const Value& message) {
  const std::string encounterId = Table(message).get("encounter_id"_n).text();
  if (!left_.empty() && encounterId == left_) {
    // Only an initial frame shows that a new request for the same duel has been answered; others
    // belong to the earlier visit.
    if (!isWatching(left_) || !Table(message).get("initial"_n).isTrue()) return;
    left_.clear();  // it is being watched anew
  }
  require(watched_.has_value(), "unsolicited Gen 2 PvP spectator state");
  require(isWatching(encounterId), "Gen 2 PvP spectator state belongs to another request");
  const auto frame = protocol.acceptSpectatorState(message, encounterId);
  if (!frame) return;
  if (watched_->duel) {
    watched_->duel->frame = *frame;
    watched_->duel->frames++;
  } else {
    watched_->duel.emplace().frame = *frame;
  }
}

std::optional<Notice> Fights::takeWatchingRefused(Protocol& protocol, const Value& message) {
  const SpectateRejection refusal = readSpectateRejection(message);
  // The player left before this refusal arrived, so it is no news to them.
  if (!left_.empty() && refusal.encounterId == left_ && !isWatching(left_)) return std::nullopt;
  require(watched_.has_value(), "unsolicited Gen 2 PvP spectator rejection");
  require(isWatching(refusal.encounterId), "Gen 2 PvP spectator rejection belongs to another request");
  if (watched_->duel) protocol.clearSpectator(refusal.encounterId);
  watched_->over = true;
  left_ = refusal.encounterId;
  return inMenu(REFUSAL_TEXTS[static_cast<size_t>(refusal.reason)]);
}

}  // namespace kirvane::gen2::wire
