// What happens to the player's monsters outside battle: a heal, a new order, a new name.
#include "audio/Sound.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/LocationProjection.h"
#include "online/client/MutationAnswer.h"
#include "online/protocol/AgreedIds.h"
#include "online/wire/PlainText.h"
#include "script/Lines.h"

namespace kirvane::online {

namespace {

using Mons = std::vector<ServerMon>;

struct PartyHeal {
  std::string operationId, mapId, sourceId;
  int healedCount = 0;
  Mons party;
  PlayerLocation location;
};

// Reads the message and checks it against what is already known, without changing anything. The
// healed count can't exceed the size of the held party.
PartyHeal readHeal(AuthoritativeClient& client, const Message& message) {
  using H = PartyHeal;
  constexpr auto INVALID = "authoritative party heal result is invalid";
  const Holdings& held = client.holdings();
  const int members = std::ssize(held.roster().party);
  // The flag isn't stored. It must be true exactly when healed_count is above zero, which is why
  // it is declared after that field and looks at its value.
  const auto applied = [](H& heal, const Value& value) {
    require(flag(INVALID)(value) == (heal.healedCount > 0), INVALID);
  };
  const H heal =
      exactMessage<H>("authoritative party heal result")
          .field("location"_n, &H::location, &validatePlayerLocation)
          .field("operation_id"_n, &H::operationId, textThat(isOperationId, INVALID))
          .field("map_id"_n, &H::mapId, gameKey(ANY_SIZE, INVALID))
          .field("source_id"_n, &H::sourceId, text(1, ANY_SIZE, INVALID, [](char c) { return isNamePart(c); }))
          .field("healed_count"_n, &H::healedCount, whole(0, members, INVALID))
          .custom("applied"_n, applied)
          .field("party"_n, &H::party, [&](const Value& party) { return held.readParty(party); })(message.body);
  // Has to come before the next check, which reads the zone from the snapshot.
  require(client.snapshot(), "party heal arrived without an authority snapshot");
  // The map of the heal, the zone of the snapshot and the zone of the new location must all agree.
  // The equal party size is what lets countHealed walk both parties by one index.
  require(
      heal.mapId == client.snapshot()->zone && heal.mapId == heal.location.zone && std::ssize(heal.party) == members,
      INVALID);
  return heal;
}

// How many the heal has changed.
int countHealed(const Table& data, const Mons& before, const Mons& after) {
  // Revisions show who was healed. If they go from 4, 7, 2 to 4, 8, 2, one monster has changed and
  // the result is 1.
  int risen = 0;
  for (size_t at = 0; at < after.size(); at++) {
    const ServerMon &was = before[at], &is = after[at];
    const int by = is.runtimeRevision - was.runtimeRevision;
    // Members are compared place by place, so a heal can't reorder the party. A revision may stay
    // or rise by one, nothing else.
    require(is.kirvaneId == was.kirvaneId && is.slotIndex == was.slotIndex && is.species == was.species &&
                (by == 0 || by == 1),
            "party heal changed a stable Kirvane identity");
    // A raised revision is accepted only for a monster that needed healing, and its new state must
    // be exactly what healed() makes of the old one.
    if (by == 1)
      require(!fullyHealed(data, was) && is.state() == healed(data, was),
              "party heal changed fields outside the canonical heal");
    else
      require(is.state() == was.state(), "party heal changed a Kirvane without a revision");
    // This holds for unchanged members too, so one that kept its revision must have been in full
    // health already.
    require(fullyHealed(data, is), "party heal projection is not fully healed");
    risen += by;
  }
  return risen;
}

// A nurse's heal has no entry there, and makes her centre the place to wake up in.
const agreed::RestHeal* restHeal(const PartyHeal& heal) {
  for (const agreed::RestHeal& rest : agreed::restHeals())
    if (rest.map == heal.mapId && rest.source == heal.sourceId) return &rest;
  return nullptr;
}

// Checks the heal against the held party, then settles the pending request, moves the player to
// the given location and stores the party. The checks on the message come first, so a bad one is
// rejected before those changes begin.
void healState(AuthoritativeClient& client, const Message& message) {
  const PartyHeal heal = readHeal(client, message);
  Holdings& held = client.holdings();
  const Table data = client.game().data();
  const int risen = countHealed(data, held.roster().party, heal.party);
  // When a heal is sent again, the held party may have it already. Then no revision rises,
  // although the message still says, for example, 2 healed. That mismatch is accepted only from a
  // message marked idempotent.
  const bool isReplay = message.isIdempotent && risen == 0 && heal.healedCount > 0;
  require(risen == heal.healedCount || isReplay, "party heal revision count is inconsistent");
  const agreed::RestHeal* rest = restHeal(heal);
  // A rest heal must leave both the way out and the place to wake up as they were. Without an
  // earlier location there is nothing to compare.
  if (const auto& last = held.location; rest && last)
    require(last->lastOutside == heal.location.lastOutside && last->lastHeal == heal.location.lastHeal,
            "rest heal changed the authoritative respawn anchors");

  client.fence().settleAuthorityPending(heal.operationId, "heal_party");
  projectPlayerLocation(client, heal.location, {.kind = LocationChange::Kind::inPlace});
  held.keepParty(heal.party);
  if (!rest) client.game().save().set("usedVoskcenter"_n, true);
  // Compared before the id is overwritten. A repeat of the heal that was last presented updates
  // the state again, but its line isn't shown twice.
  const bool isPresented = message.isIdempotent && held.presentedHeal == heal.operationId;
  held.presentedHeal = heal.operationId;
  if (!isPresented) client.say(Strings::get(Lines::get(data, rest ? rest->line : "_NurseFarewellText")));
}

// A newcomer must match the species and level that the battle side noted for the catch. It must
// also be at revision 1 and have no party slot.
void requireCaught(AuthoritativeClient& client, const ServerMon& newcomer) {
  const auto& caught = client.battles().caught();
  require(caught && caught->speciesId == newcomer.speciesId && caught->level == newcomer.level &&
              newcomer.runtimeRevision == 1 && !newcomer.partySlot,
          "capture roster state introduced an invalid captured Kirvane");
}

// Accepts a roster that is either the one already held or that one with a single caught monster
// added. Anything else raises an error before the held roster is replaced.
void rosterState(AuthoritativeClient& client, const Message& message) {
  constexpr auto INVALID = "authoritative roster state is invalid";
  Holdings& held = client.holdings();
  const Roster after =
      Schema<Roster>::open()
          .expect("reason"_n, oneOf({"capture"}, INVALID))
          .field("party"_n, &Roster::party, [&](const Value& party) { return held.readParty(party); })
          .field("storage"_n, &Roster::storage, [&](const Value& storage) { return held.readStorage(storage); })
          .check([](const Roster& read) { return !read.party.empty(); }, INVALID)
          .then([](Roster& read) { read.requireDistinct(); })(message.body);
  const Roster& before = held.roster();
  // The counts are unsigned, so a plain subtraction would wrap round if the roster had shrunk.
  // From 6 to 5 this gives 0, and the next check reports the loss.
  const size_t newcomers = after.count() - std::min(after.count(), before.count());
  require(after.count() >= before.count() && newcomers <= 1, "capture roster state changed Kirvane count unexpectedly");
  before.forEach([&](const ServerMon& mon) {
    const ServerMon* kept = after.find(mon.kirvaneId);
    require(kept, "capture roster state removed a stable identity");
    // Stricter than requireGrownFrom, which compares only revisions: here the whole record must be
    // equal.
    require(*kept == mon, "capture roster state changed an existing Kirvane projection");
  });
  after.forEach([&](const ServerMon& mon) {
    if (!before.find(mon.kirvaneId)) requireCaught(client, mon);
  });
  // Follows requireCaught, which still needs the noted catch. A repeat that brings nobody new
  // skips it.
  if (newcomers > 0) client.battles().caughtHasJoined();
  // Comes last because before refers to the held roster itself, and this replaces it.
  held.keep(after);
}

struct PartyOrder : MutationResult {
  Mons party;
};

// The places exchange who stands in them, and the order of the party is that of the places.
void checkOrder(const Mons& before, const PartyOrder& order, MonsterId source, MonsterId target) {
  // Looks up where a monster stood before. An id that wasn't in the party raises an error, so no
  // stranger can come in with a reorder.
  const auto placeOf = [&](MonsterId id) {
    const auto found = std::ranges::find(before, id, &ServerMon::kirvaneId);
    require(found != before.end(), "party reorder introduced a Kirvane identity");
    return found;
  };
  for (const ServerMon& mon : order.party) {
    const auto was = placeOf(mon.kirvaneId);
    // Say 11, 12 and 13 stand in slots 1, 2 and 3, and 11 changes with 13. Then 11 must report the
    // old slot of 13, which is 3, while 13 reports 1 and 12 keeps 2. The list must read 13, 12,
    // 11. After a refusal everyone must still report their own slot.
    const MonsterId swapped = mon.kirvaneId == source ? target : mon.kirvaneId == target ? source : mon.kirvaneId;
    require(mon.runtimeRevision == was->runtimeRevision && mon.species == was->species,
            "party reorder changed stable Kirvane state");
    require(mon.slotIndex == placeOf(order.applied ? swapped : mon.kirvaneId)->slotIndex,
            "party reorder changed an unexpected stable slot");
  }
  require(std::ranges::is_sorted(order.party, {}, &ServerMon::slotIndex), "party reorder changed stable Kirvane state");
}

const AnswerWords REORDER{
    .kind = Mutation::partyReorder,
    .label = "authoritative party reorder result",
    .unsolicited = "unsolicited authoritative party reorder state",
    .refusals = {{"target_not_party", "That KIRVANE is no\nlonger in your party."},
                 {"busy", "The party is busy.\fPlease try again."},
                 {"backend_rejected", "The party change was\nrejected.\fPlease try again."},
                 {"backend_unavailable", "Party storage is\nunavailable.\fPlease try again."}},
    .namesSuccess = true,
};

void partyReorderState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, REORDER);
  Holdings& held = client.holdings();
  const Mons& before = held.roster().party;
  const PartyOrder order = answer.schema<PartyOrder>({"kirvane_id"_n, "target_kirvane_id"_n})
                               .field("party"_n, &PartyOrder::party,
                                      [&](const Value& party) { return held.readParty(party); })(message.body);
  require(order.party.size() == before.size(), answer.invalid());
  // The two ids come from the request that was sent, so the new order is measured against what the
  // player asked for.
  const auto asked = [&](const Name& member) {
    return static_cast<MonsterId>(answer.request().request.get(member).number());
  };
  checkOrder(before, order, asked("kirvane_id"_n), asked("target_kirvane_id"_n));

  // Must follow checkOrder, because before refers to the held party that is replaced here.
  held.keepParty(order.party);
  answer.settle(order);
  if (order.applied) Sound::play(client.game().data(), "Swap");
  answer.tell(order, "");
}

// Both revisions are empty when the player declined, as no monster was looked at then. Otherwise
// they name the target's revision before and after, which are equal if nothing was applied.
struct Renamed : MutationResult {
  std::string nickname;
  std::optional<int> previousRevision, runtimeRevision;
  Mons party;
};

const AnswerWords RENAME{
    .kind = Mutation::kirvaneRename,
    .label = "authoritative Kirvane rename result",
    .unsolicited = "unsolicited Kirvane rename state",
    .refusals = {{"declined", "Fine! Come any\ntime you like!"},
                 {"unchanged", ""},
                 {"backend_unavailable", "That nickname is still\nbeing checked.\fRetry the same name."},
                 {"backend_rejected", "That nickname could\nnot be saved.\fPlease try again."}},
    .namesSuccess = true,
};

// Reads the answer and checks its form; whether it fits the party is left to checkRenamed. The map
// and the source must be those of the name rater.
Renamed readRenamed(AuthoritativeClient& client, const MutationAnswer& answer, const Message& message) {
  using R = Renamed;
  const std::string invalid = answer.invalid();
  const auto revision = maybe(whole(1, INT32_MAX, "authoritative Kirvane rename revision is invalid"));
  return answer.schema<R>({"offer_id"_n, "kirvane_id"_n})
      .expect("map_id"_n, oneOf({agreed::NAME_RATER.map}, invalid))
      .expect("source_id"_n, oneOf({agreed::NAME_RATER.key()}, invalid))
      .custom(
          "accepted"_n,
          [=](R& read, const Value& value) { require(flag(invalid)(value) == (read.reason != "declined"), invalid); })
      .optional("nickname"_n, &R::nickname, text(0, MAX_NAME_BYTES, invalid))
      .field("previous_revision"_n, &R::previousRevision, revision)
      .field("runtime_revision"_n, &R::runtimeRevision, revision)
      .field("party"_n, &R::party,
             [&](const Value& party) { return client.holdings().readParty(party); })(message.body);
}

// What the party must look like; gives the one whose name was looked at, or null when the player had declined.
const ServerMon* checkRenamed(const Mons& before, const Renamed& result, const Table& request) {
  const std::string nickname = request.get("nickname"_n).text();
  const ServerMon* target = nullptr;
  require(result.party.size() == before.size(), "Kirvane rename changed party length");
  for (size_t at = 0; at < before.size(); at++) {
    // Starts from the record held before, applies the rename to this copy, and requires the answer
    // to look the same. Members other than the target are compared unaltered.
    ServerMon expected = before[at];
    if (request.get("kirvane_id"_n).is(expected.kirvaneId)) {
      target = &result.party[at];
      require(result.previousRevision == expected.runtimeRevision, "Kirvane rename previous revision is invalid");
      if (result.applied) {
        // An applied rename takes revision 4 to 5. An empty nickname in the request removes the
        // name, and the message then has to carry an empty one as well.
        expected.runtimeRevision++;
        expected.nickname = nickname.empty() ? std::nullopt : std::optional(nickname);
      }
      require(result.runtimeRevision == expected.runtimeRevision, "authoritative Kirvane rename revision is invalid");
      require(result.nickname == expected.nickname.value_or(""),
              "Kirvane rename projection differs from the canonical nickname");
    }
    require(result.party[at].identity() == expected.identity(), "Kirvane rename changed a stable Kirvane identity");
    require(result.party[at].state() == expected.state(), "Kirvane rename changed fields outside the nickname");
  }
  // Points into the party of the result, so the result must outlive it.
  return target;
}

void kirvaneRenameState(AuthoritativeClient& client, const Message& message) {
  const MutationAnswer answer(client, RENAME);
  const PendingMutation& request = answer.request();
  const Renamed result = readRenamed(client, answer, message);
  Holdings& held = client.holdings();
  // The party is compared with the copy that mutate stored on sending. If it has changed while the
  // rename was pending, the answer no longer fits.
  require(held.projected("").party == request.projected.party, "local Kirvane rename projection changed while pending");
  const ServerMon* target = checkRenamed(held.roster().party, result, request.request);
  const bool declined = result.reason == "declined";
  // Declining must have touched nothing: no target, no nickname and no revisions. Any other answer
  // needs a target, which the last lines rely on.
  require(!declined || (!target && result.nickname.empty() && !result.previousRevision && !result.runtimeRevision),
          "Zuri Vadiz decline result is invalid");
  require(declined || target, "Kirvane rename result references a Kirvane outside the party");

  client.fence().settleAuthorityPending(request.operationId(), "kirvane_rename");
  answer.settle(result);
  // If settling has left a change in the fence, the offer stays open, since a retry has to come
  // from the same offer.
  if (!client.fence().mutation) client.offers().withdraw("kirvane_rename");
  if (result.applied) held.keepParty(result.party);
  // An unchanged name passes on to the success line below, which is why its refusal text is empty.
  if (!result.applied && result.reason != "unchanged") return answer.tell(result, "");
  // A monster whose nickname was removed is called by its species.
  const std::string name = target->nickname.value_or(Data(client.game().data()).speciesName(target->species));
  client.say("OK! This KIRVANE\nhas been renamed\n" + boxText(name) + "!");
}

}  // namespace

MessageHandlers rosterMessages() {
  return {{"heal_state", healState, "party heal arrived before admission"},
          {"party_reorder_state", partyReorderState, "party reorder arrived before admission"},
          {"kirvane_rename_state", kirvaneRenameState, "Kirvane rename arrived before admission"},
          {"roster_state", rosterState, "authoritative roster state is invalid"}};
}

}  // namespace kirvane::online
