/*
 * Holds a new profile to what one operation could make of the profile before it. checkTransition
 * passes the operation to TransitionCheck, which has one overload for each kind. Apart from a
 * party reorder, which is held to the asked order, an overload names the members of Profile that
 * may differ, has checkRest compare all the others, and tests the open ones for which it has a
 * rule. Amounts and Residents flatten the item and monster lists, so that a move between lists can
 * be followed by key or id. The first failed require ends the check with its message.
 */
#include "online/gen2/profile/ProfileTransition.h"

#include "online/gen2/protocol/SharedItems.h"

namespace kirvane::gen2::wire {

namespace {

using P = Profile;
using Amounts = std::map<std::string, int, std::less<>>;  // of balls and all else

// Balls and other items share one map, so the rules for an operation need not know which list
// holds a key. If a key stood in both, the inventory row would win, as it is read last.
Amounts amountsOf(const Profile& profile) {
  Amounts amounts;
  for (const std::vector<ItemAmount>* rows : {&profile.balls, &profile.inventory})
    for (const ItemAmount& row : *rows) amounts[row.itemKey] = row.amount;
  return amounts;
}

// An item that is used up may stay at 0 or go.
bool hasAllOf(const Amounts& amounts, const Amounts& expected) {
  // A missing key counts as 0, and keys that stand only in `amounts` go unseen, so checkAmounts
  // calls this both ways round. With {a: 0} expected, {} and {a: 0} pass. {b: 2} passes too, until
  // the second call finds b.
  return std::ranges::all_of(expected, [&](const auto& item) {
    const auto found = amounts.find(item.first);
    return (found == amounts.end() ? 0 : found->second) == item.second;
  });
}

enum class Place { party, storage, unavailable };
// What a PC transfer must keep of a monster. `reason` is filled only for those in `unavailable`;
// where it is empty, the PC check has none to compare.
struct Resident {
  Place place;
  int speciesId;
  std::optional<UnavailableMon::Reason> reason;
  bool operator==(const Resident&) const = default;
};
using Residents = std::map<MonsterId, Resident>;

Residents residentsOf(const Profile& profile) {
  Residents residents;
  for (const PartyMember& mon : profile.party) residents[mon.kirvaneId] = {Place::party, mon.speciesId, {}};
  for (const StoredMon& mon : profile.storage) residents[mon.kirvaneId] = {Place::storage, mon.speciesId, {}};
  for (const UnavailableMon& mon : profile.unavailable)
    residents[mon.kirvaneId] = {Place::unavailable, mon.speciesId, mon.reason};
  return residents;
}

// No id and an unknown id both give nothing, so the result can be compared with a Place, or with
// nullopt for a monster that has to be gone.
std::optional<Place> placeOf(const Residents& residents, std::optional<MonsterId> id) {
  const auto found = id ? residents.find(*id) : residents.end();
  return found == residents.end() ? std::nullopt : std::optional(found->second.place);
}

class TransitionCheck {
 public:
  TransitionCheck(const Profile& previous, const Profile& next, const Operation& operation)
      : previous_(previous), next_(next), operation_(operation) {}

  void operator()(const PartyReorder& asked) const {
    require(next_.party.size() == asked.partyOrder.size(), "Gen 2 party reorder profile has the wrong party size");
    // Position counts: for asked ids 3, 1, 2 the party must list them in just that order.
    require(std::ranges::equal(next_.party, asked.partyOrder, {}, &PartyMember::kirvaneId),
            "Gen 2 party reorder profile changed the requested order");
  }

  void operator()(const HeldItemChange& asked) const {
    const std::string subject = "held-item profile";
    checkRest(subject, &P::party, &P::balls, &P::inventory);
    const SharedItem* incoming = asked.incomingItemKey ? SharedItems::all().find(*asked.incomingItemKey) : nullptr;
    const SharedItem* old = asked.heldItemId ? SharedItems::all().findHeld(*asked.heldItemId) : nullptr;
    Amounts expected = amountsOf(previous_);
    // Giving the item that is already held moves nothing. Otherwise one comes out of the bag and
    // the old one goes back: 2 of the new and 0 of the old become 1 and 1. The test reads the
    // amount before it is lowered, and operator[] makes a missing key 0, so an item that the bag
    // lacks raises.
    if (incoming && incoming != old)
      require(expected[incoming->key]-- > 0, "Gen 2 held-item profile has no incoming item");
    if (old && incoming != old) expected[old->key]++;
    checkAmounts(expected, "Gen 2 held-item profile changed the wrong inventory amount",
                 "Gen 2 held-item profile introduced an inventory identity");

    // The expected member is the old one with the new item or with none, so any other difference
    // fails. The revision is copied over because checkTarget has its own rule for it.
    const auto holdsIt = [&](const PartyMember& before, const PartyMember& after) {
      PartyMember changed = before;
      changed.runtimeRevision = after.runtimeRevision;
      changed.gen2.heldItemId = incoming ? incoming->nativeId : std::nullopt;
      return after == changed;
    };
    checkTarget(asked.target, subject, holdsIt, "Gen 2 held-item profile changed the target incorrectly",
                "Gen 2 held-item target left the active party");
  }

  void operator()(const FieldItemUse& asked) const {
    // The item may alter the monster's state but not its species or level.
    checkUse("field item", asked.target, asked.itemKey, [](const PartyMember& before, const PartyMember& after) {
      return before.speciesId == after.speciesId && before.level == after.level;
    });
  }

  void operator()(const KirvaneItemUse& asked) const {  // it may evolve
    checkUse("Kirvane item", asked.target, asked.itemKey, [](const PartyMember&, const PartyMember&) { return true; });
  }

  void operator()(const ItemDiscard& asked) const {
    // Both item lists are left open here because checkDecrease compares the amounts over the two
    // together.
    checkRest("discard profile", &P::balls, &P::inventory, &P::starter, &P::voskdex, &P::story);
    checkDecrease(asked.itemKey, asked.quantity);
  }

  void operator()(const MartOperation& asked) const {
    checkRevision("Mart profile");
    require(next_.money == previous_.money + asked.moneyDelta, "Gen 2 Mart profile changed the wrong money balance");
    Amounts expected = amountsOf(previous_);
    // The difference between the operation's two amounts is applied to what the old profile had:
    // from 3 to 5 adds 2, from 5 to 2 takes 3 off.
    expected[asked.itemKey] += asked.newAmount() - asked.oldAmount;
    checkAmounts(expected, "Gen 2 Mart profile changed the wrong inventory balance",
                 "Gen 2 Mart profile introduced an inventory identity");
    checkRest("Mart profile", &P::money, &P::balls, &P::inventory);
  }

  void operator()(const CenterHeal&) const {
    checkRest("Center heal profile", &P::party, &P::starter, &P::voskdex, &P::story);
    checkPartySize("Center heal profile");
    // The party size has to be checked first: members are paired by position, and a shorter new
    // party would be read past its end.
    for (size_t at = 0; at < previous_.party.size(); at++) checkHealed(previous_.party[at], next_.party[at]);
  }

  void operator()(const PcTransfer& asked) const {
    using Action = PcTransfer::Action;
    checkRest("PC profile", &P::party, &P::storage, &P::unavailable, &P::starter, &P::voskdex, &P::story);
    const Residents before = residentsOf(previous_), after = residentsOf(next_);
    // The sizes are cast before the subtraction, as unsigned ones would wrap: from 4 members to 3
    // must give -1.
    const int grown = static_cast<int>(next_.party.size()) - static_cast<int>(previous_.party.size());
    const bool deposits = asked.action == Action::deposit, releases = asked.action == Action::release;
    if (deposits) require(grown == -1, "Gen 2 PC deposit changed the wrong party size");
    if (asked.action == Action::withdraw) require(grown == 1, "Gen 2 PC withdrawal changed the wrong party size");
    if (releases) require(grown == 0, "Gen 2 PC release changed the party");
    if (asked.action == Action::swap) {
      require(placeOf(before, asked.partyKirvaneId) == Place::party &&
                  placeOf(after, asked.partyKirvaneId) == Place::storage,
              "Gen 2 PC swap changed the wrong party Kirvane");
      require(grown == 0, "Gen 2 PC swap changed the party size");
    }
    // Where the target ends: in no list after a release, in storage after a deposit, in the party
    // after a withdrawal or swap. It has to start in the party for a deposit and in storage for
    // the rest. The party's side of a swap was checked above.
    const auto target = releases ? std::nullopt : std::optional(deposits ? Place::storage : Place::party);
    require(placeOf(before, asked.kirvaneId) == (deposits ? Place::party : Place::storage) &&
                placeOf(after, asked.kirvaneId) == target,
            "Gen 2 PC profile changed the wrong target Kirvane");

    const auto isTarget = [&](MonsterId id) { return id == asked.kirvaneId || id == asked.partyKirvaneId; };
    // A monster that is gone has no place, so it fails the first test unless it is a target. The
    // `continue` is thus reached only for a target, such as one that was released.
    for (const auto& [id, mon] : before) {
      require(isTarget(id) || placeOf(after, id) == mon.place, "Gen 2 PC profile contains roster drift");
      const auto now = after.find(id);
      if (now == after.end()) continue;
      require(now->second.speciesId == mon.speciesId, "Gen 2 PC profile changed a stable Kirvane species");
      require(!mon.reason || now->second.reason == mon.reason,
              "Gen 2 PC profile changed an unavailable Kirvane reason");
    }
    for (const auto& one : after) require(before.contains(one.first), "Gen 2 PC profile introduced a Kirvane identity");
  }

  void operator()(const StarterPick& asked) const {
    checkRevision("starter profile");
    const auto& choice = next_.starter.choice;
    // The operation's id has to come back as the id of the choice, which ties the choice to this
    // very request.
    require(previous_.starter.required() && choice && choice->choiceId == operation_.operationId &&
                choice->speciesId == asked.speciesId,
            "Gen 2 starter profile choice does not match the request");
    checkRest("starter profile", &P::party, &P::storage, &P::unavailable, &P::starter, &P::voskdex, &P::story);

    constexpr auto CHANGED = "Gen 2 starter profile changed an existing Kirvane";
    const int added = countNew(previous_.party, next_.party, *choice, CHANGED) +
                      countNew(previous_.storage, next_.storage, *choice, CHANGED);
    require(previous_.unavailable == next_.unavailable, CHANGED);
    // The bool counts as 1 or 0: a delivered starter must be new once over party and storage
    // together, a pending one not at all.
    require(added == !choice->pendingDelivery(), choice->pendingDelivery()
                                                     ? "Gen 2 pending starter profile changed the Kirvane roster"
                                                     : "Gen 2 starter profile did not add exactly one Kirvane");
  }

 private:
  // An operation is asked against one revision and makes the next: asked at 41, the old profile
  // must be at 41 and the new one at 42.
  void checkRevision(const std::string& subject) const {
    require(previous_.revision == operation_.expectedRevision && next_.revision == previous_.revision + 1,
            "Gen 2 " + subject + " revision fence changed");
  }

  // All but these members has stayed.
  template <class... Members>
  void checkRest(const std::string& subject, Members... changed) const {
    checkRevision(subject);
    // The named members are copied from the new profile into the old one, and the result must
    // equal the new one. A member that a caller doesn't name is therefore held fixed, while a
    // named one is merely let through and needs a test of its own wherever a rule applies.
    Profile expected = previous_;
    expected.revision = next_.revision;
    ((expected.*changed = next_.*changed), ...);
    require(expected == next_, "Gen 2 " + subject + " contains unrelated state drift");
  }

  void checkPartySize(const std::string& subject) const {
    require(previous_.party.size() == next_.party.size(), "Gen 2 " + subject + " contains unrelated state drift");
  }

  void checkAmounts(const Amounts& expected, std::string_view wrong, std::string_view introduced) const {
    const Amounts now = amountsOf(next_);
    require(hasAllOf(now, expected), wrong);
    require(hasAllOf(expected, now), introduced);
  }

  void checkDecrease(const std::string& key, int quantity) const {
    Amounts expected = amountsOf(previous_);
    // Comes before the subtraction, so the expected amount can't fall below 0: with 3 of an item,
    // 3 may go but not 4.
    require(expected.contains(key) && expected[key] >= quantity, "Gen 2 inventory mutation has no source item");
    expected[key] -= quantity;
    checkAmounts(expected, "Gen 2 inventory mutation changed the wrong amount",
                 "Gen 2 inventory mutation introduced an item identity");
  }

  // One member has changed, and moved on by one revision. The others are what they were.
  template <class Test>
  void checkTarget(const OperationTarget& target, const std::string& subject, Test fits, std::string_view wrong,
                   std::string_view left) const {
    checkPartySize(subject);
    bool isThere = false;
    for (size_t at = 0; at < previous_.party.size(); at++) {
      // Members are paired by position, so the others must keep their places as well as their
      // state.
      const PartyMember &before = previous_.party[at], &after = next_.party[at];
      if (before.kirvaneId != target.kirvaneId) {
        require(before == after, "Gen 2 " + subject + " changed an unrelated party Kirvane");
        continue;
      }
      isThere = true;
      // The operation names the revision it was asked for: one named at 7 must be at 7 before and
      // at 8 after. `fits` adds what the kind of operation demands.
      require(before.runtimeRevision == target.runtimeRevision && after.runtimeRevision == target.runtimeRevision + 1 &&
                  after.kirvaneId == before.kirvaneId && after.slotIndex == before.slotIndex &&
                  after.partySlot == before.partySlot && fits(before, after),
              wrong);
    }
    require(isThere, left);
  }

  template <class Test>
  void checkUse(const std::string& subject, const OperationTarget& target, const std::string& key, Test fits) const {
    checkRest(subject + " profile", &P::party, &P::inventory, &P::starter, &P::voskdex, &P::story);
    // Balls are not among the members let through above, so they stay as they were in both cases.
    if (SharedItems::all().find(key)->isUsedUp())
      checkDecrease(key, 1);
    else
      require(previous_.inventory == next_.inventory, "Gen 2 HM use changed inventory");
    // A use that leaves the monster's state as it was is refused, even where `fits` would accept
    // it.
    const auto hasChanged = [&](const PartyMember& before, const PartyMember& after) {
      return !(before.gen2 == after.gen2) && fits(before, after);
    };
    checkTarget(target, subject, hasChanged, "Gen 2 " + subject + " changed the target identity incorrectly",
                "Gen 2 " + subject + " target left the active party");
  }

  static void checkHealed(const PartyMember& before, const PartyMember& after) {
    // Only the revision and the gen2 state are let through here; both are tested further down.
    PartyMember stable = before;
    stable.runtimeRevision = after.runtimeRevision;
    stable.gen2 = after.gen2;
    require(stable == after, "Gen 2 Center heal changed a stable Kirvane identity");
    const MonState& now = after.gen2;
    MonState healed = before.gen2;
    require(now.runtimeReady == healed.runtimeReady, "Gen 2 Center heal changed Kirvane runtime readiness");
    // From here on `healed` grows out of the old state, and `now` has to match it. Where the
    // maximum is empty the current HP becomes empty too, so a heal can't bring up a number that
    // was not known before.
    healed.currentHp = healed.maxHp;
    healed.hpPercent = 100;
    require(
        now.currentHp == healed.currentHp && now.maxHp == healed.maxHp && now.hpPercent == healed.hpPercent,
        now.runtimeReady ? "Gen 2 Center heal did not restore exact HP" : "Gen 2 Center heal exposed provisional HP");
    healed.status.reset();
    healed.statusTurns = 0;
    healed.toxicCounter.reset();
    require(now.moves.size() == healed.moves.size(), "Gen 2 Center heal changed the move list");
    for (size_t at = 0; at < healed.moves.size(); at++) {
      MonState::Move& move = healed.moves[at];
      // exchange puts the new PP into the expected move and hands back the old. The moves must
      // then agree in all else, and PP may not fall: 5 to 20 passes, 20 to 15 does not.
      const int pp = std::exchange(move.pp, now.moves[at].pp);
      require(move == now.moves[at] && move.pp >= pp, "Gen 2 Center heal changed move identity or reduced PP");
    }
    require(now == healed, "Gen 2 Center heal changed unrelated Kirvane runtime state");
    // A heal that changes nothing keeps the revision; any change of the state adds exactly one.
    require(after.runtimeRevision == before.runtimeRevision + !(now == before.gen2),
            "Gen 2 Center heal runtime revision is invalid");
  }

  // How many are new in one list, each of which must be the chosen one.
  template <class Mon>
  static int countNew(const std::vector<Mon>& before, const std::vector<Mon>& after, const StarterChoice& choice,
                      std::string_view changed) {
    int added = 0;
    const auto wasThere = [&](const Mon& mon) { return std::ranges::count(before, mon) > 0; };
    for (const Mon& mon : after) {
      // An equal record in the old list makes a monster an old one. Without it, an id that the old
      // list knows means that an existing monster was altered, which gets a different message from
      // a wrong newcomer.
      if (wasThere(mon)) continue;
      require(std::ranges::count(before, mon.kirvaneId, &Mon::kirvaneId) == 0, changed);
      require(mon.kirvaneId == choice.kirvaneId && mon.speciesId == choice.speciesId,
              "Gen 2 starter profile introduced the wrong Kirvane");
      added++;
    }
    // Finds monsters that went missing: from 2 to 3 with one new is right, but one new and one
    // lost leaves 2 where 3 are due.
    require(after.size() == before.size() + added, changed);
    return added;
  }

  const Profile &previous_, &next_;
  const Operation& operation_;
};

}  // namespace

void checkTransition(const Profile& previous, const Profile& next, const Operation& operation) {
  // The kind held in `what` picks the overload, so a kind added there needs an operator() here.
  std::visit(TransitionCheck(previous, next, operation), operation.what);
}

void checkStarterKept(const Profile& previous, const Profile& next) {
  if (previous.starter == next.starter) return;
  const auto &before = previous.starter.choice, &after = next.starter.choice;
  // Runs last in the test below, once both choices are known to be there and the new one is no
  // longer pending. The monster must be new to the whole profile, not just moved within it.
  const auto hasCome = [&] {
    const Residents residents = residentsOf(next);
    const auto mon = residents.find(*after->kirvaneId);
    return !residentsOf(previous).contains(*after->kirvaneId) && mon != residents.end() &&
           mon->second.place != Place::unavailable && mon->second.speciesId == after->speciesId;
  };
  // The one change allowed is from pending to delivered, under the same choice id and species.
  require(before && after && before->pendingDelivery() && !after->pendingDelivery() &&
              before->choiceId == after->choiceId && before->speciesId == after->speciesId && hasCome(),
          "Gen 2 profile changed starter state without a claim");
}

}  // namespace kirvane::gen2::wire
