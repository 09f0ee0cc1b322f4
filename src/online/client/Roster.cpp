/*
 * Finds monsters by id, checks that a roster has followed properly from an earlier one, and works
 * out what a full heal makes of a monster. The checks raise errors and change nothing.
 */
#include "online/client/Roster.h"

#include "core/Data.h"

namespace kirvane::online {

namespace {

// The pointer leads into the given vector and lasts only until that changes.
const ServerMon* findIn(const std::vector<ServerMon>& mons, MonsterId id) {
  const auto found = std::ranges::find(mons, id, &ServerMon::kirvaneId);
  return found == mons.end() ? nullptr : &*found;
}

}  // namespace

const ServerMon* Roster::find(MonsterId id) const {
  const ServerMon* found = member(id);
  return found ? found : findIn(storage, id);
}

const ServerMon* Roster::member(MonsterId id) const {
  return findIn(party, id);
}

void Roster::requireDistinct() const {
  // One set serves both lists, so a monster that is in the party and in storage fails too.
  std::set<MonsterId> met;
  for (const ServerMon& mon : party) require(met.insert(mon.kirvaneId).second, "duplicate party Kirvane identity");
  for (const ServerMon& mon : storage) require(met.insert(mon.kirvaneId).second, "duplicate stored Kirvane identity");
}

void Roster::requireGrownFrom(const Roster& before, bool delivered, const std::string& label) const {
  requireDistinct();
  // The flag counts as 0 or 1: after a delivery, 6 must have become 7. As ids are distinct and all
  // earlier ones are found below, the extra one is new.
  require(count() == before.count() + delivered, label + " changed the roster count unexpectedly");
  before.forEach([&](const ServerMon& was) {
    const ServerMon* is = find(was.kirvaneId);
    require(is, label + " removed a stable Kirvane identity");
    require(is->runtimeRevision == was.runtimeRevision, label + " changed an existing runtime revision");
  });
}

MonState healed(const Table& data, MonState mon) {
  mon.hp = mon.maxHp();
  mon.status.reset();
  for (MonState::Move& move : mon.moves) {
    const Table known = Data(data).moves().table(Value(move.id));
    require(!known.absent(), "party heal references an unavailable move");
    const int basePp = known.get("pp"_n).integer();
    // The division drops the remainder: a base of 8 with two ups gives 8 + 2 * 1 = 10.
    move.pp = basePp + move.ppUps * (basePp / 5);
  }
  return mon;
}

bool fullyHealed(const Table& data, const MonState& mon) {
  return healed(data, mon) == mon;
}

}  // namespace kirvane::online
