/*
 * Keeps the player's profile and the single operation that may be under way on it, from the
 * request to its outcome. The server sends the changed profile first and the result after it:
 * takeProfile notes that the change has come, and takeResult accepts an applied result only then.
 * A result may also put the operation off, to be asked again under the same id, or announce a
 * refreshed profile that ends it. Whatever ends an operation goes through end, which keeps the
 * result for status and remembers the id, so that a repeated answer is passed over.
 */
#include "online/gen2/client/ProfileOperations.h"

#include "online/gen2/client/OperationRules.h"
#include "online/gen2/profile/ProfileTransition.h"
#include "online/gen2/protocol/OperationWording.h"

namespace kirvane::gen2::wire {

namespace {

using Place = Notice::Place;

// What the player reads of each outcome. The last text is for all other reasons.
struct OutcomeTexts {
  Place place;
  std::vector<std::pair<std::string_view, std::string_view>> byReason;
  std::string_view otherwise;

  Notice of(std::string_view reason) const {
    const auto found = std::ranges::find(byReason, reason, &std::pair<std::string_view, std::string_view>::first);
    return {place, std::string(found == byReason.end() ? otherwise : found->second)};
  }
};

constexpr std::string_view ITEM_CHANGED = "Item state changed. Please reopen the menu.",
                           MON_CHANGED = "Kirvane state changed. Please reopen the menu.",
                           HELD_CHANGED = "Held-item state changed. Please reopen the menu.",
                           BAG_CHANGED = "Inventory changed. Please reopen the PACK.";

// In the order of the operations.
const OutcomeTexts OUTCOMES[] = {
    {Place::menu,
     {{"applied", "Party order updated."},
      {"backend_unavailable", "Party update is temporarily unavailable. Try again."},
      {"busy", "Party cannot be changed during a battle."}},
     "Party order changed. Please reopen the menu."},
    {Place::anywhere,
     {{"applied", "PC storage updated."},
      {"backend_unavailable", "PC storage is temporarily unavailable. Retry the request."},
      {"busy", "PC storage is busy."}},
     "PC storage changed. Please reopen it."},
    {Place::anywhere,
     {{"applied", "Purchase complete."},
      {"stale_profile", "The Mart profile changed. Please reopen it."},
      {"backend_unavailable", "The Mart is temporarily unavailable. Try again."},
      {"busy", "The Mart is busy."}},
     "The Mart operation was not completed."},
    {Place::anywhere,
     {{"applied", "Your Kirvane are fully healed."},
      {"stale_profile", "Your party changed. Please speak to the nurse again."},
      {"backend_unavailable", "Healing is temporarily unavailable. Try again."},
      {"busy", "The Kirvane Center is busy."},
      {"not_at_center", "The Kirvane Center session ended."}},
     "Your Kirvane could not be healed."},
    {Place::menu,
     {{"applied", "Item used."},
      {"stale_profile", ITEM_CHANGED},
      {"stale_kirvane", ITEM_CHANGED},
      {"target_not_party", ITEM_CHANGED},
      {"inventory_drift", ITEM_CHANGED},
      {"backend_unavailable", "Item use is temporarily unavailable. Try again."},
      {"no_effect", "It would have no effect."}},
     "The item could not be used."},
    {Place::menu,
     {{"applied", "Item discarded."},
      {"stale_profile", BAG_CHANGED},
      {"inventory_drift", BAG_CHANGED},
      {"backend_unavailable", "Discarding is temporarily unavailable. Try again."}},
     "The item was not discarded."},
    {Place::menu,
     {{"applied", "Kirvane updated."},
      {"stale_profile", MON_CHANGED},
      {"stale_kirvane", MON_CHANGED},
      {"target_not_party", MON_CHANGED},
      {"inventory_drift", MON_CHANGED},
      {"backend_unavailable", "Kirvane item use is temporarily unavailable. Try again."},
      {"no_effect", "It would have no effect."},
      {"cannot_forget_hm", "HM moves cannot be forgotten."},
      {"incompatible", "That Kirvane is not compatible."},
      {"move_known", "That Kirvane already knows the move."},
      {"evolution_disabled", "Evolution is not available."},
      {"max_level", "That Kirvane is already at the maximum level."}},
     "The item could not be used."},
    {Place::menu,
     {{"applied", "Held item updated."},
      {"stale_profile", HELD_CHANGED},
      {"stale_kirvane", HELD_CHANGED},
      {"target_not_party", HELD_CHANGED},
      {"inventory_drift", HELD_CHANGED},
      {"held_item_drift", HELD_CHANGED},
      {"backend_unavailable", "Held-item service is temporarily unavailable. Try again."},
      {"busy", "Held items cannot be changed right now."},
      {"item_unavailable", "That item is not available."},
      {"runtime_not_ready", "That Kirvane is not ready."}},
     "The held item was not changed."},
    {Place::anywhere,
     {{"applied", "Your starter joined your Kirvane roster."},
      {"backend_unavailable", "Starter selection is temporarily unavailable."},
      {"busy", "Starter selection is busy."}},
     "The starter table session ended."},
};

// A request that the protocol can't express gives nothing instead of an error, so that ask can
// refuse it without ending the session.
std::optional<Table> messageFor(const Operation& operation) {
  try {
    return request(operation);
  } catch (const Error&) {  // it couldn't be meant
    return std::nullopt;
  }
}

Notice noticeOf(const Operation& operation, const OperationResult& result, const Profile& profile) {
  const auto* mart = std::get_if<MartOperation>(&operation.what);
  // A sale shares its table entry with a purchase, which would say that the purchase is complete.
  if (mart && mart->action == MartOperation::Action::sell && result.applied())
    return {Place::anywhere, "Sale complete."};
  if (std::holds_alternative<StarterPick>(operation.what) && result.applied() &&
      profile.starter.choice->pendingDelivery())
    return {Place::anywhere,
            "Your party and PC are full. Your starter is waiting in Reward Overflow. Free a Kirvane slot to receive "
            "it."};
  // The table is read by the position of the kind within the variant. A new kind needs its entry
  // at the same position, or the texts of all that follow are shifted.
  return OUTCOMES[operation.what.index()].of(result.reason);
}

// Whether the new profile is what the operation makes of the old one. Otherwise the server has changed it for a reason
// of its own, and the answer is still to come.
bool carries(const Profile& previous, const Profile& next, const Operation& operation) {
  // The transition check reports by raising Error. Here a mismatch is an ordinary answer and
  // mustn't end the session.
  try {
    checkTransition(previous, next, operation);
    return true;
  } catch (const Error&) {
    return false;
  }
}

// The server has put the party into another order, and nothing else.
void checkPartyRefresh(const Profile& previous, const Profile& next) {
  require(next.party.size() == previous.party.size(), "Gen 2 party refresh changed party membership");
  for (const PartyMember& mon : next.party) {
    const PartyMember* before = previous.member(mon.kirvaneId);
    require(before, "Gen 2 party refresh introduced a Kirvane identity");
    // The new places are copied into the old monster, so any other difference makes the comparison
    // fail.
    PartyMember moved = *before;
    moved.slotIndex = mon.slotIndex;
    moved.partySlot = mon.partySlot;
    require(moved == mon, "Gen 2 party refresh changed Kirvane runtime state");
  }
  // The same method for the whole profile: what may change is taken over from the new one, and the
  // rest must be equal.
  Profile expected = previous;
  expected.revision = next.revision;
  expected.party = next.party;
  require(expected == next, "Gen 2 party refresh contains unrelated profile drift");
}

// It has moved monsters between party and boxes, or let some come and go.
void checkPcRefresh(const Profile& previous, const Profile& next) {
  Profile expected = previous;
  expected.party = next.party;
  expected.storage = next.storage;
  expected.unavailable = next.unavailable;
  // Compared before the revision is taken over, as a new number alone would otherwise pass for a
  // changed roster.
  require(!(expected == previous), "Gen 2 PC roster refresh did not change the canonical roster");
  expected.revision = next.revision;
  require(expected == next, "Gen 2 PC roster refresh contains unrelated profile drift");
}

}  // namespace

std::optional<ProfileOperations::Asked> ProfileOperations::ask(const Operation::What& what, int64_t expectedRevision,
                                                               const Interaction* open) {
  // The caller names the revision it was looking at, so a choice made on an older profile is
  // refused. An operation under way blocks others until it is put off.
  if (!profile_ || profile_->revision != expectedRevision || (pending_ && !pending_->retryable)) return std::nullopt;
  const auto possible = possibleOperation(*profile_, open, what);
  if (!possible) return std::nullopt;
  // A repeat keeps the id of the first request, and a new id is drawn only when nothing is
  // pending.
  Operation operation{pending_ ? pending_->operation.operationId : nextOperationId(), expectedRevision, *possible};
  // Only the very same operation may follow one that was put off. Another one has to wait until
  // giveUpWhatWasPutOff or a new profile has ended it.
  if (pending_ && !(pending_->operation == operation)) return std::nullopt;
  const auto message = messageFor(operation);
  if (!message) return std::nullopt;
  // Nothing is changed before the message exists, so a refused request leaves the earlier state
  // alone. From here the last result of this kind is gone, and the pending entry starts without
  // answer or retry.
  settled_[operation.what.index()].reset();
  pending_ = Pending{operation};
  return Asked{operation.operationId, *message};
}

std::optional<ProfileOperations::Status> ProfileOperations::status(std::string_view operationId) const {
  if (pending_ && pending_->operation.operationId == operationId)
    return Status{.pending = true, .retryable = pending_->retryable, .result = pending_->answer};
  // One result is kept for each kind of operation, so an id is found only until the next request
  // of its kind.
  for (const auto& settled : settled_)
    if (settled && settled->operationId == operationId) return Status{.result = settled->result};
  return std::nullopt;
}

Notice ProfileOperations::end(const OperationResult& result) {
  // The wording needs the pending operation, so it is made before that is cleared.
  const Notice notice = noticeOf(pending_->operation, result, *profile_);
  settled_[pending_->operation.what.index()] = Settled{pending_->operation.operationId, result};
  answered_.add(pending_->operation.operationId);
  pending_.reset();
  return notice;
}

// Whatever the answer: a newer profile carries the change, or rules it out.
std::optional<Notice> ProfileOperations::endIfDecided() {
  // While the profile is still at the revision the operation was asked on, either outcome is
  // possible. Asked on 7 with the profile now at 8, it ends as applied if 8 carried the change,
  // and as stale otherwise.
  if (pending_->operation.expectedRevision == profile_->revision) return std::nullopt;
  return end({pending_->profileApplied ? "applied" : "stale_profile", profile_->revision});
}

void ProfileOperations::giveUpWhatWasPutOff() {
  // Ends with the answer that put it off. A starter pick stays in the list of those put off, so a
  // profile that brings it later is still accepted.
  if (pending_ && pending_->retryable) end(*pending_->answer);
}

std::optional<Notice> ProfileOperations::takeProfile(const Value& message, const Session& session) {
  ProfileFence fence{.playerId = session.playerId, .trainerName = session.characterName};
  // A story's step may confirm the profile as it is, and a request that was repeated brings it twice.
  if (profile_ && Table(message).get("revision"_n).is(profile_->revision)) {
    // The same revision must mean the same content. This is settled before the fence gets a
    // previous revision, since a repeat brings no newer one.
    require(readProfile(message, fence) == *profile_, "Gen 2 story profile reaffirmation changed private state");
    return std::nullopt;
  }
  if (profile_) fence.previousRevision = profile_->revision;
  // Set only after a result has announced a refresh; otherwise it stays empty.
  if (pending_) fence.announcedRevision = pending_->refreshRevision;
  Profile next = readProfile(message, fence);
  if (!profile_) {
    // The first profile has no predecessor to be compared with, so its starter is held against the
    // one from the welcome.
    require(next.starter == session.starter, "Gen 2 initial profile conflicts with welcome starter state");
    profile_ = std::move(next);
    return std::nullopt;
  }

  const bool isStarter = isPending<StarterPick>(), isRefresh = pending_ && pending_->refreshRevision.has_value();
  // A refresh replaces the operation's own change, so it is checked by its own rules and never
  // counts as the change that was asked for.
  if (isRefresh) isPending<PartyReorder>() ? checkPartyRefresh(*profile_, next) : checkPcRefresh(*profile_, next);
  // An operation asked on revision 7 can only be carried by revision 8. A later profile may still
  // rule it out.
  const bool isNext = pending_ && pending_->operation.expectedRevision + 1 == next.revision;
  const bool isChange = isNext && !isRefresh && carries(*profile_, next, pending_->operation);
  const bool isLateStarter =
      std::ranges::any_of(putOff_, [&](const Operation& pick) { return carries(*profile_, next, pick); });
  // The starter may change only through a pick, be it the pending one or one that was put off
  // earlier.
  if (!(isStarter && isChange) && !isLateStarter) checkStarterKept(*profile_, next);

  profile_ = std::move(next);
  if (isRefresh) {
    // Read before end, which clears the pending operation. The notice that end returns is left
    // aside for one about the refresh.
    const bool isParty = isPending<PartyReorder>();
    end(*pending_->answer);
    return isParty ? Notice{Place::menu, "Party refreshed. Please reopen the menu."}
                   : Notice{Place::anywhere, "PC storage refreshed. Please reopen it."};
  }
  // The request for a starter names no revision: until one has come, no other change rules it out.
  for (Operation& pick : putOff_) pick.expectedRevision = profile_->revision;
  // With the revision moved along, the pick isn't taken for stale below, and a repeat that names
  // the new revision equals the pending operation. Once no starter is required, the old number
  // stays and lets a pick that was put off end.
  if (isStarter && profile_->starter.required()) pending_->operation.expectedRevision = profile_->revision;
  if (isChange) pending_->profileApplied = true;
  // An operation that was put off may get no further answer, so the profile decides it. Otherwise
  // the result is still awaited.
  return pending_ && pending_->retryable ? endIfDecided() : std::nullopt;
}

std::optional<Notice> ProfileOperations::takeResult(const Value& message) {
  const std::string type = Table(message).get("type"_n).text();
  // Comes before the checks below, because a repeated answer would otherwise count as unsolicited
  // and raise an error.
  if (answered_.has(Table(message).get("operation_id"_n).text())) return std::nullopt;
  const bool isAnswer = pending_ && resultType(pending_->operation) == type;
  require(isAnswer, "unsolicited Gen 2 " + std::string(wordingOfResult(type).record));
  const std::string subject = "Gen 2 " + std::string(wordingOf(pending_->operation).subject);
  require(profile_.has_value(), subject + " arrived before the private profile");
  const OperationResult result = readOperationResult(message, pending_->operation, *profile_);
  // The order is profile first, then result. An applied result without its profile would leave the
  // player with a success that the profile doesn't show.
  require(!result.applied() || pending_->profileApplied, subject + " ACK arrived before its private profile");
  require(result.reason != "choice_conflict", "Quenvik Gen 2 starter choice changed unexpectedly. Reconnect required.");

  if (result.mayRetry()) {
    // A newer profile may have come before this answer. Then there is nothing to repeat, and the
    // operation ends at once.
    if (const auto ended = endIfDecided()) return ended;
    // The server may still carry out this pick later, even after the player has given it up, so
    // takeProfile needs it to recognise the change.
    if (isPending<StarterPick>()) putOff_.push_back(pending_->operation);
    pending_->retryable = true;
    pending_->answer = result;
    return noticeOf(pending_->operation, result, *profile_);
  }
  // The result names a revision that hasn't come yet. Asked on 7 and answered with 8, the
  // operation stays pending until profile 8 arrives, and isn't retryable meanwhile, so ask refuses
  // everything.
  const bool isAnnounced = result.profileRevision > profile_->revision;
  if (isAnnounced && (result.reason == "party_drift" || result.reason == "roster_drift")) {
    require(result.profileRevision == pending_->operation.expectedRevision + 1,
            "Gen 2 PC roster refresh skipped its operation revision");
    pending_->refreshRevision = result.profileRevision;
    pending_->profileApplied = false;
    pending_->answer = result;
    // For the party the player is told only once the refreshed profile is there.
    if (result.reason == "party_drift") return std::nullopt;
    return Notice{Place::anywhere, "PC storage is refreshing."};
  }
  // All other results are final, also a drift whose profile is here already.
  return end(result);
}

}  // namespace kirvane::gen2::wire
