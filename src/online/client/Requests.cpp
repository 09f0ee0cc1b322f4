/*
 * Turns what menus, prompts and scripts ask for into messages to the server, and answers their
 * questions from the state the client holds. Lasting changes go through mutate, which records the
 * one pending change in the client's fence; the message handlers settle it there later. Lighter
 * requests go through ask, which sends only while no such change is pending and records none
 * itself. Party positions are translated into monster ids before anything is sent.
 */
#include "online/client/Requests.h"

#include <cmath>

#include "base/text/Json.h"
#include "map/Overworld.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/StoryActions.h"

namespace kirvane::online {

namespace {

Owner::Answer answerFor(bool isSent) {
  return isSent ? Owner::Answer::awaited : Owner::Answer::busy;
}

}  // namespace

bool Requests::isAdmitted() const {
  return client_.isAdmitted();
}

// Input that comes before admission is dropped, not kept for later.
void Requests::captureOverworldInput(const Input& input) {
  if (isAdmitted()) client_.input().captureOverworldInput(input);
}

std::vector<Table> Requests::drawPlayers() const {
  return client_.world().drawPlayers();
}

// The server answers for a text when any one of the three story tables supports it. The line is
// worked out from the save in either case.
OnlineOverworld::Talk Requests::talk(const std::string& mapId, const std::string& textConstant) const {
  const Game& game = client_.game();
  return {.isServers = QuenvikStoryActions::supports(mapId, textConstant) ||
                       QuenvikStoryItemActions::supports(mapId, textConstant) ||
                       QuenvikStoryKirvaneActions::supports(mapId, textConstant),
          .line = QuenvikStoryKirvaneActions::textForProjectedState(game.data(), game.save(), mapId, textConstant)};
}

// Positions count from 1, so 1 reads party[0]. Zero, which a prompt gives when the player turned
// away, and positions past the end give no id, and most callers then refuse to send.
std::optional<MonsterId> Requests::memberId(int member) const {
  const auto& party = client_.holdings().roster().party;
  return member >= 1 && member <= std::ssize(party) ? std::optional(party[member - 1].kirvaneId) : std::nullopt;
}

bool Requests::isInWorld() const {
  const PlayerState* player = client_.localPlayer();
  return player && player->mode == PlayerState::Mode::world;
}

// The server knows the answer to an offer by that offer, and all others by an id of their own.
bool Requests::mutate(Mutation kind, const Build& build, const std::optional<std::string>& offerId) {
  // Two ways lead through here. A new change needs an empty fence, and a retry needs a pending
  // change of the same kind that the server has put off.
  Fence& fence = client_.fence();
  const bool isRetry = fence.awaitsRetry() && fence.mutation->kind == kind;
  if (!isAdmitted() || (fence.hasPendingAuthorityMutation() && !isRetry)) return false;
  // A retry goes out under the operation id it had before. When the caller names an offer, that id
  // must be the offer's own, so a put-off rename for one offer can't be resumed through another.
  const std::string operationId = isRetry ? fence.mutation->operationId() : offerId.value_or(nextOperationId());
  if (offerId && operationId != *offerId) return false;
  Table request;
  const bool isSent = client_.send([&] {
    request = build(operationId);
    // The arguments of a retry are compared by their encoded JSON. If the quantity was 3 and is
    // now 4, the texts differ and an empty table is returned in place of the request.
    const bool isAnother = isRetry && Json::encode(request) != Json::encode(fence.mutation->request);
    return isAnother ? Table() : request;
  });
  if (!isSent) return false;
  // A retry keeps the stored record and only clears its retryable mark. A new change also stores
  // how the holdings look at this moment, because the answer is checked against that: the rename
  // handler compares the party in it with the current one.
  if (isRetry)
    fence.mutation->retryable = false;
  else
    fence.mutation = {.kind = kind,
                      .request = request,
                      .boarder = client_.offers().boarder(request.get("selection"_n).integer()),
                      .projected = client_.holdings().projected(request.get("item_key"_n).text())};
  return true;
}

bool Requests::sendFieldItem(const std::string& item, int member, int moveSlot, int forgetSlot) {
  const auto id = memberId(member);
  return id && mutate(Mutation::fieldItem, [&](const std::string& operation) {
           return outbound::useFieldItem(operation, item, *id, moveSlot, forgetSlot);
         });
}

bool Requests::sendMachineTeach(const std::string& machine, int member, int forgetSlot) {
  const auto id = memberId(member);
  return id && mutate(Mutation::machineTeach, [&](const std::string& operation) {
           return outbound::teachMachine(operation, machine, *id, forgetSlot);
         });
}

bool Requests::sendWorldItem(const std::string& item) {
  return isInWorld() && mutate(Mutation::worldItem,
                               [&](const std::string& operation) { return outbound::useWorldItem(operation, item); });
}

Owner::Answer Requests::discard(const Game&, const std::string& item, int quantity) {
  return answerFor(mutate(Mutation::discardItem, [&](const std::string& operation) {
    return outbound::discardItem(operation, item, quantity);
  }));
}

Owner::Answer Requests::reorder(Party, int member, int target) {
  auto id = memberId(member), targetId = memberId(target);
  if (!id || !targetId) return Answer::gone;
  // Say the pending request moves 7 to 9, and the player now picks 9 first and 7 second. The ids
  // are swapped back to 7 and 9, so the request encodes to the same text and mutate accepts it as
  // a retry.
  const auto& open = client_.fence().mutation;
  // One that was put off is the same from either end.
  if (open && open->kind == Mutation::partyReorder && open->request.get("kirvane_id"_n).is(*targetId))
    std::swap(id, targetId);
  return answerFor(mutate(Mutation::partyReorder, [&](const std::string& operation) {
    return outbound::partyReorder(operation, *id, *targetId);
  }));
}

// Both positions must hold a monster, and they must be two different ones.
bool Requests::sendVuzedarure(int source, int target) {
  const auto id = memberId(source), targetId = memberId(target);
  return id && targetId && id != targetId && mutate(Mutation::vuzedarure, [&](const std::string& operation) {
           return outbound::vuzedarure(operation, *id, *targetId);
         });
}

bool Requests::sendFieldMove(const std::string& kind, int member, const std::string& targetMap) {
  // The member must fit the kind: "elevator" and "home" go out only when the position names
  // nobody, such as 0, and other kinds only when it names someone. An empty target map is sent as
  // no target.
  const bool needsMember = kind != "elevator" && kind != "home";
  const auto id = memberId(member);
  const outbound::MaybeText target = targetMap.empty() ? outbound::MaybeText() : targetMap;
  return isInWorld() && id.has_value() == needsMember && mutate(Mutation::fieldMove, [&](const std::string& operation) {
           return outbound::fieldMove(operation, kind, id, target);
         });
}

bool Requests::sendPcTransfer(const std::string& action, MonsterId kirvaneId, std::optional<MonsterId> partyId) {
  return mutate(Mutation::pcTransfer, [&](const std::string& operation) {
    return outbound::pcTransfer(operation, action, kirvaneId, partyId);
  });
}

bool Requests::sendShopPurchase(const std::string& item, int quantity) {
  return mutate(Mutation::shopPurchase,
                [&](const std::string& operation) { return outbound::shopPurchase(operation, item, quantity); });
}

bool Requests::sendShopSale(const std::string& item, int quantity) {
  return mutate(Mutation::shopSale,
                [&](const std::string& operation) { return outbound::shopSale(operation, item, quantity); });
}

// The offer id is given to mutate as well, where it becomes the operation id. The daycare choice
// does the same.
bool Requests::sendKirvaneRename(const std::string& offerId, MonsterId kirvaneId, const std::string& nickname) {
  return mutate(
      Mutation::kirvaneRename,
      [&](const std::string& operation) { return outbound::kirvaneRename(operation, offerId, kirvaneId, nickname); },
      offerId);
}

bool Requests::sendDaycareChoice(const std::string& offerId, int selection) {
  return mutate(
      Mutation::daycareChoice,
      [&](const std::string& operation) { return outbound::daycareChoice(operation, offerId, selection); }, offerId);
}

// Nothing is stored in the fence, so there is nothing to settle or retry afterwards.
bool Requests::ask(const std::function<Table()>& build) {
  return isAdmitted() && !client_.fence().hasPendingAuthorityMutation() && client_.send(build);
}

bool Requests::sendFieldAction(const std::string& action, const std::string& rod) {
  return ask([&] { return client_.protocol().fieldAction(action, rod.empty() ? outbound::MaybeText() : rod); });
}

bool Requests::sendPvpChallenge(PlayerId target, const std::string& battleStyle) {
  return client_.battles().sendPvpChallenge(target, battleStyle);
}

bool Requests::sendPvpSpectateJoin(const std::string& encounterId) {
  return client_.battles().sendPvpSpectateJoin(encounterId);
}

std::vector<Requests::Seen> Requests::playersInSight() const {
  const Overworld* world = Overworld::entered(client_.game());
  if (!world) return {};
  // The player comes first, with the cell the overworld has for them, and is therefore skipped in
  // the snapshot below.
  std::vector<Seen> seen{{.id = client_.playerId(), .cell = world->player().cell()}};
  for (const PlayerState& player : client_.snapshot()->players) {
    if (player.playerId == client_.playerId()) continue;
    // Positions in the snapshot may lie between cells and go to the nearest one: 4.6 becomes 5.
    const Cell cell{static_cast<int>(std::round(player.x)), static_cast<int>(std::round(player.y))};
    seen.push_back({player.playerId, player.playerName.value_or(""), cell});
    // Only players in an encounter get an encounter id, which is empty if the snapshot names none.
    if (player.mode == PlayerState::Mode::encounter) seen.back().encounterId = player.encounterId.value_or("");
  }
  return seen;
}

SocialLayer* Requests::friends() {
  return client_.friends().layer().get();
}

const Roster& Requests::roster() const {
  return client_.holdings().roster();
}

// Read back from the pending request itself. A purchase of three gives its item, 3 and false for
// isSale; any other kind of change gives nothing.
std::optional<Requests::Deal> Requests::unsettledDeal() const {
  const auto& pending = client_.fence().mutation;
  const bool isSale = pending && pending->kind == Mutation::shopSale;
  if (!isSale && !(pending && pending->kind == Mutation::shopPurchase)) return std::nullopt;
  return Deal{pending->request.get("item_key"_n).text(), pending->request.get("quantity"_n).integer(), isSale};
}

bool Requests::transferIsUnsettled() const {
  const auto& pending = client_.fence().mutation;
  return pending && pending->kind == Mutation::pcTransfer;
}

bool Requests::requestRuntimeHandoff(const std::string& target) {
  // The target is noted only once the request has gone out, so a refused one leaves the fence as
  // it was.
  if (!ask([&] { return outbound::runtimeHandoff(target); })) return false;
  client_.fence().runtimeHandoff = target;
  return true;
}

}  // namespace kirvane::online
