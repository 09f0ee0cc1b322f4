#pragma once
#include "kirvane/Monster.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// A monster as the server holds it, with the dataset's ids for its numbers.
struct ServerMon {
  using PerStat = std::array<int, 5>;  // by `Stat`
  struct Move {
    std::string id;
    int pp = 0, ppUps = 0;
  };

  MonsterId kirvaneId = 0;
  std::optional<int> partySlot;  // from 0; none in storage
  std::optional<int> slotIndex;  // 0 to 5 are the party
  int runtimeRevision = 0;
  std::optional<std::string> gameVersion;  // unchecked

  int speciesId = 0;
  std::string species;
  int level = 0, hp = 0, exp = 0, catchRate = 0;
  bool noEvo = false;
  PerStat dvs{}, statExp{}, stats{};
  std::optional<std::string> status, nickname;
  std::vector<Move> moves;

  Monster record() const;  // a new one, for menus and battles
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
