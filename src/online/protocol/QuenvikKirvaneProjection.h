#pragma once
#include "kirvane/Monster.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// Which monster of the server's one is, where it is kept, and how often it has changed.
struct MonIdentity {
  MonsterId kirvaneId = 0;
  std::optional<int> partySlot;  // from 0; none in storage
  std::optional<int> slotIndex;  // 0 to 5 are the party
  int runtimeRevision = 0;
  bool operator==(const MonIdentity&) const = default;
};

// What it is like, with the dataset's ids for the server's numbers.
struct MonState {
  using PerStat = std::array<int, 5>;  // by `Stat`
  struct Move {
    std::string id;
    int pp = 0, ppUps = 0;
    bool operator==(const Move&) const = default;
  };

  int speciesId = 0;
  std::string species;
  int level = 0, hp = 0, exp = 0, catchRate = 0;
  bool noEvo = false;
  PerStat dvs{}, statExp{}, stats{};
  std::optional<std::string> status, nickname;
  std::vector<Move> moves;
  bool operator==(const MonState&) const = default;

  int maxHp() const { return stats[static_cast<size_t>(Stat::hp)]; }
  Monster record(const Table& shown = Table::make()) const;  // for menus and mods, which may hold an older one
};

struct ServerMon : MonIdentity, MonState {
  std::optional<std::string> gameVersion;  // unchecked, and no part of either

  const MonIdentity& identity() const { return *this; }
  const MonState& state() const { return *this; }
  bool operator==(const ServerMon& other) const { return identity() == other.identity() && state() == other.state(); }
};

struct ServerItem {
  std::string key;
  int amount = 0;
};

// From the catalogue's number of each record, or else its index, to its id.
std::map<int, std::string> indexByNumber(const Table& records, const std::string& label);

// Reads the party, storage and bag that a welcome or a result carries. What the dataset can't show exactly raises
// Error.
class QuenvikKirvaneProjection {
 public:
  explicit QuenvikKirvaneProjection(Table data);

  ServerMon buildMon(const Value& entry) const;  // without its identity and place
  std::vector<ServerMon> projectParty(const Value& entries, bool requireSlotIndex = false) const;  // by slot
  std::vector<ServerMon> projectStorage(const Value& entries) const;
  std::vector<ServerItem> projectItems(const Value& entries) const;  // in the bag's order, without those that are out

 private:
  Table data_;
  Rule<ServerMon> entry_;
};

}  // namespace kirvane::online
