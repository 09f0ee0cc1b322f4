/*
 * Runs the rules of a trade as a state machine that is fed the peer's messages and hands back the
 * ones to send. With `subset` the games first swap digests, and each withholds the party members
 * that the other would not rebuild; then come the parties, the picks and the answers. The methods
 * handle, pick and confirm store what they are given and leave it to advance to derive the stage
 * from it. Two YES do not finish the trade: settle, or a "bye" from the peer, moves it to done,
 * and apply then swaps the monsters.
 */
#include "link/TradeSession.h"

#include <algorithm>

#include "base/Tables.h"
#include "core/Game.h"
#include "hooks/Runtime.h"
#include "kirvane/BramblitFollower.h"
#include "kirvane/Evolution.h"
#include "kirvane/Save.h"
#include "link/Fingerprint.h"
#include "link/Protocol.h"
#include "link/Wire.h"

namespace kirvane {

namespace {

// Gives the first reason found, in the order species, held item, moves. Both tables lead from a
// kind to ids and from an id to its digest. An id that the peer's table lacks counts as unknown,
// one whose digests are unequal as different.
std::optional<std::string> whyNotShared(const Monster& monster, const Table& mine, const Table& theirs) {
  const auto compare = [&](const Name& kind, const Value& id, const char* unknown,
                           const char* different) -> std::optional<std::string> {
    const Value digest = theirs.table(kind).get(id);
    if (digest.absent()) return unknown;
    return digest.is(mine.table(kind).get(id)) ? std::nullopt : std::optional(different);
  };
  if (auto reason = compare("kirvane"_n, monster.species(), "not on the other game", "different data")) return reason;
  // An item that does nothing when it is held has no digest.
  const Value item = monster.get("item"_n);
  // The item is compared only if the peer sent item digests, which recordsMessage does for
  // generation 2 alone, and if our own data has a digest for it.
  if (!item.absent() && !theirs.table("heldItems"_n).absent() && !mine.table("heldItems"_n).get(item).absent())
    if (auto reason = compare("heldItems"_n, item, "unknown item", "different item")) return reason;
  for (const MoveSlot move : monster.moves())
    if (auto reason = compare("moves"_n, move.id(), "unknown move", "different move data")) return reason;
  return std::nullopt;
}

std::optional<std::string> evolutionByTrade(const Species& species) {
  for (const EvolutionRow row : EvolutionRow::of(species))
    if (row.method() == Evolution::TRADE) return row.species();
  return std::nullopt;
}

}  // namespace

TradeSession::TradeSession(const Table& data, const Party& party, Options options)
    : data_(data),
      party_(party),
      options_(std::move(options)),
      stage_(options_.subset ? Stage::waitRecords : Stage::waitParty) {
  // Slots count from 1, and all are on offer until negotiate strikes some out.
  for (int slot = 1; slot <= party.length(); slot++) sendIndices_.push_back(slot);
}

const char* TradeSession::stageName() const {
  // The value of a Stage is the index here, so both lists must keep the same order.
  constexpr const char* NAMES[] = {"waitRecords", "waitParty", "picking",  "waitPick",
                                   "confirming",  "done",      "cancelled"};
  return NAMES[static_cast<int>(stage_)];
}

LinkMessage TradeSession::recordsMessage(const Table& data) {
  LinkMessage message = LinkMessage::make("records", {{"kirvane"_n, Fingerprint::records(data, "kirvane")},
                                                      {"moves"_n, Fingerprint::records(data, "moves")}});
  if (Fingerprint::generationOf(data) == 2) message.set("heldItems"_n, Fingerprint::records(data, "held_items"));
  return message;
}

TradeSession::Reasons TradeSession::eligibleParty(const Table& party, const Table& myRecords,
                                                  const Table& theirRecords) {
  Reasons reasons;
  for (const Monster monster : Party(party)) reasons.push_back(whyNotShared(monster, myRecords, theirRecords));
  return reasons;
}

LinkMessage TradeSession::opening() const {
  return options_.subset ? recordsMessage(data_) : partyMessage();
}

LinkMessage TradeSession::partyMessage() const {
  return PartyMessage::of(Protocol::packParty(party_, sendIndices_));
}

// A "bye" is looked at before isOver, so that peerHasTraded_ is set even when we have finished
// first. The same word before both have agreed cancels the trade further down.
LinkMessage TradeSession::handle(const LinkMessage& message) {
  const std::string type = message.type();
  if (type == SAYS_BYE) peerSaysBye_ = true;
  if (type == "bye" && agreed()) {  // nobody backs out after his YES
    peerHasTraded_ = true;
    if (!isOver()) stage_ = Stage::done;
  }
  if (isOver()) return {};
  // This has to run before theirConfirm_ is stored below. The YES that completes the agreement
  // still finds agreed() false and does not count; the next one does, as the peer's repeat.
  if (type == "confirm" && agreed()) peerHasHeard_ = true;
  LinkMessage answer;
  if (type == "records" && stage_ == Stage::waitRecords) answer = negotiate(message);
  if (type == PartyMessage::TYPE && !theirPartyCame_) receiveParty(PartyMessage(message));
  // Without a usable index num gives nothing, and theirPick_ stays open for a later message.
  if (type == "pick" && !theirPick_) theirPick_ = Wire::num(message.get("index"_n));
  if (type == "confirm") theirConfirm_ = message.get("ok"_n).isTrue();
  if (type == "bye") cancel();
  advance();
  return answer;
}

LinkMessage TradeSession::negotiate(const Table& theirRecords) {
  const Reasons reasons = eligibleParty(party_, recordsMessage(data_), theirRecords);
  // The reason for slot n is reasons[n - 1]. If the second of three members has one, sendIndices_
  // goes from {1, 2, 3} to {1, 3}. The size is tested first, so a slot beyond the list is dropped
  // and not looked up.
  std::erase_if(sendIndices_, [&](int slot) { return slot > std::ssize(reasons) || reasons[slot - 1]; });
  stage_ = Stage::waitParty;
  return partyMessage();
}

void TradeSession::receiveParty(const PartyMessage& message) {
  // Set before unpacking, so a second party is ignored even if this one is refused.
  theirPartyCame_ = true;
  for (const Value packed : ListOf<Value>(message.mons())) {
    const auto monster = Protocol::unpackMon(data_, packed, {.strict = options_.strict});
    if (!monster && options_.strict) return cancel(monster.message());
    // Leaving out one that failed would shift those behind it, and the peer's index 3 would then
    // mean its fourth monster.
    theirParty_.push_back(monster.valueOr({}));
  }
}

bool TradeSession::canPick(int slot) const {
  return std::ranges::count(sendIndices_, slot);
}

// The peer knows our monsters by their position among those we sent. With {1, 3} on offer, slot 3
// becomes index 2. A slot that is not on offer, such as 2, gives 3, one past the end, so canPick
// has to hold before pick is called.
int TradeSession::wireIndex(int slot) const {
  return static_cast<int>(std::ranges::find(sendIndices_, slot) - sendIndices_.begin()) + 1;
}

LinkMessage TradeSession::pick(int slot) {
  myPick_ = slot;
  advance();
  return LinkMessage::make("pick", {{"index"_n, wireIndex(slot)}});
}

LinkMessage TradeSession::confirm(bool ok) {
  // Noted at the first answer only: mayTrade decides by it which side goes first, so a later call
  // must not change it.
  if (!myConfirm_) answeredLast_ = theirConfirm_.has_value();
  myConfirm_ = ok;
  advance();
  return LinkMessage::make("confirm", {{"ok"_n, ok}});
}

LinkMessage TradeSession::settle(std::optional<bool> delivered, bool linkHasEnded) {
  if (isOver() || !agreed()) return {};
  if (mayTrade(delivered, linkHasEnded)) return stage_ = Stage::done, LinkMessage();
  // The exchange stands last in the chain, so the flag is set only when the repeat is really
  // returned. Once that repeat has been delivered, the next settle passes mayTrade.
  if (!peerSaysBye_ || delivered != true || linkHasEnded || std::exchange(repeatedYes_, true)) return {};
  return LinkMessage::make("confirm", {{"ok"_n, true}});
}

// Take a direct link on which the peer said YES first. Ours was last, so we trade when it is
// delivered; the peer gets false here, repeats its YES through settle and trades when that has
// arrived. Where `delivered` is empty, the side that answered last gets false and waits for the
// "bye", while the other trades at once.
bool TradeSession::mayTrade(std::optional<bool> delivered, bool linkHasEnded) const {
  if (!peerSaysBye_) return delivered.value_or(true);
  if (repeatedYes_ && delivered == true) return true;
  if (linkHasEnded) return false;
  return delivered ? peerHasHeard_ || (*delivered && answeredLast_) : !answeredLast_;
}

LinkMessage TradeSession::leave(std::optional<std::string> error) {
  cancel(std::move(error));
  return LinkMessage::make("bye");
}

// Needs theirPick_ to be set. The index counts from 1: with four monsters 1 to 4 can resolve, 0
// and 5 cannot.
bool TradeSession::pickResolves() const {
  return *theirPick_ >= 1 && *theirPick_ <= std::ssize(theirParty_) && !theirParty_[*theirPick_ - 1].absent();
}

void TradeSession::advance() {
  // A pick or an answer that arrives before the party is kept, and takes effect once the party is
  // here.
  if (isOver() || stage_ == Stage::waitRecords || !theirPartyCame_) return;
  if (theirPick_ && !pickResolves()) return cancel("the other game picked a KIRVANE that isn't there");
  stage_ = !myPick_ ? Stage::picking : !theirPick_ ? Stage::waitPick : Stage::confirming;
  // A single NO leaves the stage at confirming; the trade is cancelled when both answers are in.
  if (stage_ == Stage::confirming && myConfirm_ && theirConfirm_ && !agreed()) cancel();
}

void TradeSession::cancel(std::optional<std::string> error) {
  stage_ = Stage::cancelled;
  error_ = std::move(error);
}

TradeSession::Outcome TradeSession::apply(Game* game) {
  if (stage_ != Stage::done) throw Error("trade not complete");
  // Both are fetched before party_.set overwrites the slot. The stage stays at done afterwards, so
  // apply is to be called once: a second call would swap and emit again.
  const Monster sent = party_.at(*myPick_), received(with(theirParty_[*theirPick_ - 1], {{"traded"_n, true}}));
  Runtime::emit("kirvane.received"_n,
                Table::make({{"mon"_n, received}, {"from"_n, "link"}, {"peerName"_n, orAbsent(options_.peerName)}}));
  party_.set(*myPick_, received);
  if (game) {
    Save save(game->save());
    BramblitFollower::modifyHappiness(save, BramblitFollower::Reason::trade, sent);
    save.markSeen(received.species());
    save.markOwned(received.species());
  }
  // The target is reported to the listeners and the caller; the monster is not evolved here.
  const auto evolveTo = evolutionByTrade(received.speciesIn(data_));
  Runtime::emit("trade.completed"_n,
                Table::make({{"sent"_n, sent}, {"received"_n, received}, {"evolveTo"_n, orAbsent(evolveTo)}}));
  return {sent, received, evolveTo};
}

}  // namespace kirvane
