/*
 * Tests whether the player may do a thing now, and only then has the client's part for it make the
 * message and sends it. The tests stand left of && or return early, because making a message may
 * leave a request under way. Starting something mostly asks for a free player; battle commands,
 * closing and leaving go to their part with few tests or none. The last methods only read the
 * client's state for the screens.
 */
#include "online/gen2/client/Requests2.h"

namespace kirvane::gen2::wire {

namespace {

using Kind = Interaction::Kind;

// The service at which a change is made. All others are made from the START menu.
std::optional<Kind> serviceFor(const Operation::What& change) {
  if (std::holds_alternative<PcTransfer>(change)) return Kind::kirvanePc;
  if (std::holds_alternative<MartOperation>(change)) return Kind::kirvaneMart;
  if (std::holds_alternative<CenterHeal>(change)) return Kind::voskcenterHeal;
  if (std::holds_alternative<StarterPick>(change)) return Kind::starterChoice;
  return std::nullopt;
}

}  // namespace

const Player* Requests2::playerInWorld() const {
  const Player* player = client_.localPlayer();
  return player && player->mode == Player::Mode::world ? player : nullptr;
}

bool Requests2::isFree() const {
  return isAdmitted() && !client_.isPresenting() && !client_.field().isBusy();
}

bool Requests2::isStandingFree() const {
  return isFree() && playerInWorld() && !playerInWorld()->movement;
}

std::optional<std::string> Requests2::change(const Operation::What& what, int64_t expectedRevision) {
  const auto service = serviceFor(what);
  const auto* open = service ? client_.interactions().inUse(*service) : nullptr;
  // A PcTransfer needs an interaction of kind kirvanePc in use; a change that has no service needs
  // the player in the world with nothing open.
  const bool isInPlace = service ? open != nullptr : playerInWorld() && !client_.interactions().open();
  const Fights& fights = client_.fights();
  if (!isAdmitted() || !isInPlace || fights.battle() || fights.hasDuel() || client_.field().isPending())
    return std::nullopt;
  const auto asked = client_.operations().ask(what, expectedRevision, open);
  if (!asked || !client_.send(asked->message)) return std::nullopt;
  return asked->operationId;
}

std::optional<std::string> Requests2::sendStoryCommand(const std::string& actionId) {
  if (!isAdmitted()) return std::nullopt;
  const auto asked = client_.interactions().command(actionId);
  if (!asked || !client_.send(asked->message)) return std::nullopt;
  return asked->operationId;
}

bool Requests2::giveUpChange() {
  client_.operations().giveUpWhatWasPutOff();
  client_.recovery().giveUpWhatWasPutOff();
  // True also when nothing was under way. Only the profile operations count here, not a recovery
  // that still waits for its answer.
  return !client_.operations().isPending();
}

// A change that the server couldn't store counts as pending too, so it holds the interaction open
// until it is settled or given up.
bool Requests2::closeInteraction(int64_t interactionSeq, const std::optional<std::string>& floor) {
  return !client_.operations().isPending() &&
         client_.send([&] { return client_.interactions().close(interactionSeq, floor); });
}

const FieldState* Requests2::fieldHere() const {
  const auto& field = client_.protocol().fieldState();
  // The field state may be of another map than the snapshot, and counts only once both name the
  // same one. The pointer goes into the client's state, so ask again each time.
  return playerInWorld() && field && playerInWorld()->zoneId == field->mapId ? &*field : nullptr;
}

bool Requests2::sendFieldIntent(const std::string& intentId) {
  return isFree() && fieldHere() && !isProfileChangePending() &&
         client_.send(client_.field().ask(client_.protocol(), intentId));
}

// One that the server couldn't look after yet is asked for again.
bool Requests2::requestHomeRecovery() {
  // A recovery that is pending may be asked for again even if a profile change is reported; a new
  // one has to wait until none is.
  const bool mayAsk = client_.recovery().isPending() || !isProfileChangePending();
  return mayAsk && isStandingFree() && client_.send(client_.recovery().ask(client_.time()));
}

bool Requests2::requestRuntimeHandoff(const std::string& target) {
  return isStandingFree() && client_.requestRuntimeHandoff(target);
}

bool Requests2::sendBattleCommand(const std::string& encounterId, int64_t revision, const std::string& choiceId) {
  return client_.send([&] { return client_.fights().command(client_.protocol(), encounterId, revision, choiceId); });
}

bool Requests2::closeBattle(const std::string& encounterId, int64_t revision) {
  return client_.send([&] { return client_.fights().close(client_.protocol(), encounterId, revision); });
}

bool Requests2::sendPvpChallenge(PlayerId target, const std::string& battleStyle) {
  // Only the exact word legacy gives that style; anything else, the empty string too, means
  // experimental.
  const BattleStyle style = battleStyle == "legacy" ? BattleStyle::legacy : BattleStyle::experimental;
  return isFree() && !isProfileChangePending() &&
         client_.send([&] { return client_.fights().challenge(target, style); });
}

// Anyone may challenge a player who is taken up with something, so declining is always possible.
bool Requests2::answerDuel(const std::string& challengeId, bool accepts, BattleStyle style) {
  const bool isTakenUp = client_.interactions().open() || client_.fights().battle() || client_.fights().watched() ||
                         client_.field().isBusy() || isProfileChangePending();
  // During a battle, accepting sends nothing and gives false, while declining still goes to
  // respond.
  return (!accepts || !isTakenUp) &&
         client_.send([&] { return client_.fights().respond(challengeId, accepts, style); });
}

bool Requests2::sendPvpSpectateJoin(const std::string& encounterId) {
  return isFree() && !isProfileChangePending() && client_.send([&] { return client_.fights().watch(encounterId); });
}

bool Requests2::sendPvpSpectateLeave(const std::string& encounterId) {
  return client_.send([&] { return client_.fights().stopWatching(client_.protocol(), encounterId); });
}

std::vector<Requests2::Seen> Requests2::playersInSight() const {
  const Player* own = client_.localPlayer();
  if (!own) return {};
  // The player comes first in the list, with neither name nor encounter.
  std::vector<Seen> seen{{.id = own->playerId, .cell = own->cell}};
  for (const Player& other : client_.snapshot()->players) {
    if (other.playerId == own->playerId || other.zoneId != own->zoneId) continue;
    seen.push_back({other.playerId, other.playerName.value_or(""), other.cell});
    if (other.mode == Player::Mode::world) continue;
    const std::string fight = other.encounterId.value_or("");
    // A fighter whose id isn't a UUID stays in the list with an empty encounterId, which leaves
    // nothing to watch.
    seen.back().encounterId = online::isUuid(fight) ? fight : "";
  }
  return seen;
}

const Profile* Requests2::profile() const {
  const auto& profile = client_.operations().profile();
  // Points into the client's own profile; null until one has come.
  return profile ? &*profile : nullptr;
}

}  // namespace kirvane::gen2::wire
