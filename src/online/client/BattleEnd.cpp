/*
 * Checks what a battle message says about the player's lasting state and then carries it over.
 * read() only validates: it compares the message with holdings, save and snapshot as they were
 * before the battle, and raises at the first conflict. apply() comes second and writes what read()
 * has gathered, along with the balances in the battle state itself. Much hangs on isSettled(): a
 * settled battle must bring a party and a voskdex, and any other must bring neither.
 */
#include "online/client/BattleEnd.h"

#include "core/Flags.h"
#include "kirvane/Save.h"
#include "online/client/AuthoritativeClient.h"
#include "online/client/LocationProjection.h"
#include "online/protocol/AgreedIds.h"
#include "online/wire/Schema.h"

namespace kirvane::online {

namespace {

using Mons = std::vector<ServerMon>;

// A battle between players counts as unsettled even when complete, so it may bring no party,
// voskdex or blackout.
bool isSettled(const BattleBoundary& state) {
  return state.kind == BattleBoundary::Kind::complete && !state.pvp;
}

void checkEvolution(const ServerMon& before, const ServerMon& after, const EvolutionRecord& evolution) {
  // The record counts party slots from 1 and ServerMon from 0, so slot 3 there is 2 here.
  const int slot = evolution.partySlot - 1;
  // A declined evolution has a record too; the species must then still be fromSpeciesId. Accepted
  // or not, the slot stays the same and the level afterwards is the recorded one.
  require(before.partySlot == slot && after.partySlot == slot && before.speciesId == evolution.fromSpeciesId &&
              after.speciesId == (evolution.accepted ? evolution.toSpeciesId : evolution.fromSpeciesId) &&
              after.level == evolution.level,
          "terminal battle conflicts with its evolution history");
}

// For one that was in the party before the battle. Its slotIndex may not change, and its species
// only with an evolution on record.
void checkVeteran(const Table& data, const ServerMon& before, const ServerMon& after, const PartyOutcome& outcome) {
  require(after.slotIndex == before.slotIndex, "terminal battle changed a stable Kirvane identity");
  const auto evolution = std::ranges::find(outcome.evolutions, after.kirvaneId, &EvolutionRecord::kirvaneId);
  if (evolution == outcome.evolutions.end())
    require(after.species == before.species, "terminal battle changed species without evolution proof");
  else
    checkEvolution(before, after, *evolution);
  // One battle is one step: from revision 7 only 8 is accepted, neither 7 nor 9.
  const bool changedOnce = after.runtimeRevision - 1 == before.runtimeRevision;
  // After a loss the healing belongs to the same step, so the revision still rises by one alone.
  if (outcome.lost)
    require(changedOnce && fullyHealed(data, after), "blackout party revision or healed state is invalid");
  else
    require(changedOnce, "terminal battle Kirvane revision did not advance exactly once");
}

// A fresh catch starts at revision 1 and has the species and level of the enemy in the battle
// state.
bool isCaught(const ServerMon& newcomer, const std::optional<BattleMon>& caught) {
  return caught && newcomer.runtimeRevision == 1 && newcomer.speciesId == caught->speciesId &&
         newcomer.level == caught->level;
}

// The last battle of the league, after which the hall of fame waits.
bool makesChampion(const BattleBoundary& state, const std::optional<LeagueState>& league) {
  return isSettled(state) && state.result == "win" && league && league->stage == 0 && league->awaitingHall;
}

// The message puts the new champion into the hall of fame, at (4, 7) facing up, while the latest
// snapshot still shows the champion's room. That is why world and shard are compared with the
// snapshot but the zone is not. The hall must also be among the visited zones already.
PlayerLocation championsLocation(AuthoritativeClient& client, const Value& record) {
  constexpr Cell BEFORE_THE_MACHINE{4, 7};
  require(!Table(record).absent(), "Champion battle state omitted its persistent location");
  const PlayerLocation location = validatePlayerLocation(record);
  const Snapshot* snapshot = client.snapshot();
  require(snapshot, "Champion location arrived without an authority snapshot");
  const PlayerState* local = client.localPlayer();
  require(local, "Champion location snapshot has no local player");
  const VisibleLocation hall{.world = snapshot->world,
                             .zone = agreed::HALL_OF_FAME,
                             .shard = snapshot->shard,
                             .cell = BEFORE_THE_MACHINE,
                             .facing = Direction::up};
  require(snapshot->zone == agreed::CHAMPIONS_ROOM && local->zoneId.value_or(snapshot->zone) == snapshot->zone &&
              location.visible() == hall && std::ranges::count(location.visitedZones, agreed::HALL_OF_FAME) > 0,
          "Champion battle location is invalid");
  // Tested while nothing has been changed yet; the move itself is the last step of apply().
  preflightPlayerLocationProjection(client, location);
  return location;
}

// Online a lost battle costs nothing, and the snapshots that follow take the player to be healed.
void checkBlackout(AuthoritativeClient& client, const BattleBoundary& state, const Value& blackout) {
  struct Point : OutsidePoint {
    Direction facing = Direction::down;
  };
  if (!isSettled(state)) return require(blackout.absent(), "non-settled battle state exposed persistent blackout");
  if (state.result != "lose") return require(blackout.absent(), "non-loss battle state exposed blackout money");
  require(client.snapshot(), "battle loss arrived without an authority snapshot");
  // The holdings still have the money from before the battle, because apply() hasn't run.
  const bool keptMoney = state.money == client.holdings().money();
  // A loss in the lab is part of the story and leads to no blackout, so here the record must be
  // absent, while any other settled loss needs one.
  if (client.snapshot()->zone == agreed::LAB)
    return require(blackout.absent() && keptMoney, "scripted Tobrin Lab loss changed persistent money or location");
  constexpr auto INVALID = "authoritative blackout state is invalid";
  // The range from 0 to 0 accepts no money_lost but 0. The point is only checked and then dropped.
  const Point point = Schema<Point>::exact("authoritative blackout state")
                          .field("zone_id"_n, &Point::zone, gameKey(ANY_SIZE, INVALID))
                          .field("x"_n, &Point::x, whole(0, FARTHEST_CELL, INVALID))
                          .field("y"_n, &Point::y, whole(0, FARTHEST_CELL, INVALID))
                          .field("facing"_n, &Point::facing, direction(INVALID))
                          .expect("money_lost"_n, whole(0, 0, INVALID))(blackout);
  require(keptMoney && liesOnMap(client.game().data(), point.zone, point), INVALID);
}

void checkEvolutionOffer(const Mons& party, const EvolutionRecord& offer) {
  // Slots count from 1 here. A slot of 0 wraps round to the largest size_t and fails the first
  // test, which also keeps party[at] within the party. The party is the one from before the
  // battle, so its level may lie below that of the offer.
  const size_t at = offer.partySlot - 1;
  require(at < party.size() && party[at].kirvaneId == offer.kirvaneId && party[at].speciesId == offer.fromSpeciesId &&
              party[at].level <= offer.level,
          "evolution choice references a foreign Kirvane");
}

std::optional<Mons> partyAfter(AuthoritativeClient& client, const BattleBoundary& state, const Value& party) {
  if (!isSettled(state)) {
    require(party.absent(), state.pvp ? "PvP battle state exposed a persistent party"
                                      : "non-terminal battle state exposed a persistent party");
    return std::nullopt;
  }
  require(!Table(party).absent(), "terminal PvE battle state omitted its persistent party");
  require(state.result.has_value(), "terminal battle has no result");
  const Holdings& held = client.holdings();
  Mons after = held.readParty(party);
  // The enemy is passed on as caught only when the result says so. Otherwise a newcomer has
  // nothing to match and is refused.
  requirePartyAfterBattle(client.game().data(), held.roster().party, after,
                          {.lost = state.result == "lose",
                           .evolutions = state.evolutionHistory,
                           .caught = state.result == "caught" ? state.enemy : std::nullopt});
  return after;
}

std::optional<QuenvikVoskdexProjection> catalogueAfter(AuthoritativeClient& client, const BattleBoundary& state,
                                                       const std::optional<StoryState>& story, const Value& record) {
  // Two booleans that must differ: settled with a record and unsettled without one pass, and the
  // other two cases are refused.
  require(isSettled(state) != record.absent(), "battle Voskdex projection presence is invalid");
  if (record.absent()) return std::nullopt;
  const auto catalogue = QuenvikVoskdexProjection::project(client.game().data(), record);
  // A story in this message isn't in the save yet, so it goes before the save's flags. If it lacks
  // the flag, the catalogue counts as locked.
  const bool unlocked =
      story ? story->flags.contains(agreed::CATALOGUE_RECEIVED) && story->flags.at(agreed::CATALOGUE_RECEIVED)
            : Flags::get(client.game().save(), agreed::CATALOGUE_RECEIVED);
  require(catalogue.unlocked == unlocked, "battle Voskdex unlock differs from authoritative story");
  return catalogue;
}

}  // namespace

// Each member of `after` is either known by its kirvaneId or the one permitted catch. The count
// then reveals losses: 3 before and 1 newcomer need 4 after, so exchanging one for a catch, which
// leaves 3, is refused. A catch that doesn't show up in the party passes.
void requirePartyAfterBattle(const Table& data, const Mons& before, const Mons& after, const PartyOutcome& outcome) {
  size_t newcomers = 0;
  for (const ServerMon& mon : after) {
    const auto veteran = std::ranges::find(before, mon.kirvaneId, &ServerMon::kirvaneId);
    if (veteran != before.end())
      checkVeteran(data, *veteran, mon, outcome);
    else
      require(++newcomers == 1 && isCaught(mon, outcome.caught), "terminal battle introduced an unexpected Kirvane");
  }
  require(after.size() == before.size() + newcomers, "terminal battle removed a stable Kirvane identity");
  // checkVeteran() looks up records for party members only, so a record with a foreign id would go
  // unnoticed without this loop.
  for (const EvolutionRecord& evolution : outcome.evolutions)
    require(std::ranges::count(before, evolution.kirvaneId, &ServerMon::kirvaneId) > 0,
            "terminal battle evolution history references a foreign Kirvane");
}

BattleEnd BattleEnd::read(AuthoritativeClient& client, const BattleBoundary& state, const Table& message) {
  BattleEnd end;
  // Read first, because the league decides whether a location is due or forbidden.
  end.league = maybe(validateLeague)(message.get("league"_n));
  const Value location = message.get("location"_n);
  if (makesChampion(state, end.league))
    end.location = championsLocation(client, location);
  else
    require(location.absent(), "non-Champion battle state exposed a persistent location");
  checkBlackout(client, state, message.get("blackout"_n));
  // Read before the voskdex, whose unlocking is compared with it.
  end.story = maybe(validateStory)(message.get("story"_n));
  end.voskdex = catalogueAfter(client, state, end.story, message.get("voskdex"_n));
  if (state.evolution) checkEvolutionOffer(client.holdings().roster().party, *state.evolution);
  end.party = partyAfter(client, state, message.get("party"_n));
  return end;
}

// What may still be refused comes first.
void BattleEnd::apply(AuthoritativeClient& client, const BattleBoundary& state) const {
  Holdings& held = client.holdings();
  Table save = client.game().save();
  if (state.itemBalance) held.keepItem(state.itemBalance->itemKey, state.itemBalance->amount);
  if (story) held.advanceStory(*story, "battle story revision moved backwards");
  if (party) held.keepParty(*party);
  if (state.money) held.keepMoney(*state.money);
  // A full safari record goes to the holdings. A bare ball count only changes a visit that the
  // save already has, and starts none.
  if (state.safari)
    held.keepSafari(*state.safari);
  else if (Table visit = save.table("safari"_n); state.safariBalls && !visit.absent())
    visit.set("balls"_n, *state.safariBalls);
  if (state.defeatedTrainerId) save.ensure("defeatedTrainers"_n).set(Value(*state.defeatedTrainerId), true);
  if (voskdex) save.set("voskdex"_n, voskdex->record());
  if (league) held.league = league;
  // The reload waits until the save has the new story, trainers and voskdex. The move to the hall
  // of fame comes last, once the rest is in place.
  if (story) client.world().reloadInPlace();
  if (location) projectPlayerLocation(client, *location);
}

}  // namespace kirvane::online
