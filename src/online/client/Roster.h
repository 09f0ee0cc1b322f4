#pragma once
#include "online/protocol/QuenvikKirvaneProjection.h"

namespace kirvane::online {

// The player's monsters as the server holds them: those along, by slot, and those in the shared storage. Two are equal
// when nothing has happened to any monster in between, so a copy tells later whether a result still fits.
struct Roster {
  std::vector<ServerMon> party, storage;
  bool operator==(const Roster&) const = default;

  size_t count() const { return party.size() + storage.size(); }
  const ServerMon* find(MonsterId id) const;    // null when there is none
  const ServerMon* member(MonsterId id) const;  // of the party
  void requireDistinct() const;                 // raises Error when one monster is there twice
  // Raises Error unless everyone is still there and unchanged, and one has come when one was delivered. The label
  // begins the failure.
  void requireGrownFrom(const Roster& before, bool delivered, const std::string& label) const;
  template <class Act>
  void forEach(const Act& act) const {
    std::ranges::for_each(party, act);
    std::ranges::for_each(storage, act);
  }
};

// What a full heal makes of a monster. Raises Error for a move that the dataset lacks.
MonState healed(const Table& data, MonState mon);
bool fullyHealed(const Table& data, const MonState& mon);

}  // namespace kirvane::online
