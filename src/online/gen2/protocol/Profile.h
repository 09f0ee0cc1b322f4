#pragma once
#include <map>

#include "online/gen2/protocol/Starter.h"

namespace kirvane::gen2::wire {

// The monster itself, as the server holds it. One that isn't `runtimeReady` has no moves, and only its share of HP.
struct MonState {
  struct Move {
    int moveId = 0, pp = 0, ppUps = 0;
    bool operator==(const Move&) const = default;
  };
  struct Dvs {
    int attack = 0, defense = 0, special = 0, speed = 0;
    bool operator==(const Dvs&) const = default;
  };
  struct StatExp {
    int hp = 0, attack = 0, defense = 0, special = 0, speed = 0;
    bool operator==(const StatExp&) const = default;
  };
  bool runtimeReady = false;
  int speciesId = 0, level = 0, experience = 0;
  Dvs dvs;
  StatExp statExp;
  std::vector<Move> moves;
  int hpPercent = 0;
  std::optional<int> currentHp, maxHp;
  std::optional<Ailment> status;
  int statusTurns = 0;  // of sleep
  std::optional<int> toxicCounter;
  std::optional<int> heldItemId;  // the cartridge's number
  int happiness = 0, voskrus = 0;
  std::optional<std::string> nickname, otName;
  std::optional<int> otId;
  bool traded = false, noEvo = false;
  bool operator==(const MonState&) const = default;
};

struct PartyMember {
  MonsterId kirvaneId = 0;
  int slotIndex = 0, partySlot = 0;  // both from 0; the first is where it lies, the second its turn
  int speciesId = 0, level = 0;
  int64_t runtimeRevision = 0;
  MonState gen2;
  bool operator==(const PartyMember&) const = default;
};

struct StoredMon {
  MonsterId kirvaneId = 0;
  int slotIndex = 0, speciesId = 0, level = 0;
  int64_t runtimeRevision = 0;
  std::string runtimeStateHash;
  bool runtimeReady = false;
  std::optional<std::string> nickname;  // may be empty
  bool operator==(const StoredMon&) const = default;
};

// One that this generation can't use. It keeps its slot all the same.
struct UnavailableMon {
  enum class Reason { egg, notGen2Species, isProtected };
  MonsterId kirvaneId = 0;
  int slotIndex = 0, speciesId = 0;
  Reason reason = Reason::egg;
  bool operator==(const UnavailableMon&) const = default;
};

struct ItemAmount {
  std::string itemKey;
  int amount = 0;
  bool operator==(const ItemAmount&) const = default;
};

struct Voskdex {
  bool unlocked = false;
  std::vector<int> seen, caught;  // species, rising
  bool operator==(const Voskdex&) const = default;
};

struct StoryProgress {
  using Flags = std::map<std::string, bool>;  // only `visibility` holds false
  int64_t revision = 0;
  Flags flags, badges, visibility, collected;
  bool operator==(const StoryProgress&) const = default;
};

// All that the server keeps of the player and tells nobody else. It always comes whole.
struct Profile {
  static constexpr int LAST_PARTY_SLOT = 5, LAST_SLOT = 225;  // those between are storage's
  int64_t revision = 0;
  PlayerId playerId = 0;
  std::string trainerName;
  int64_t money = 0;
  Starter starter;
  Voskdex voskdex;
  StoryProgress story;
  std::vector<PartyMember> party;
  std::vector<StoredMon> storage;  // by slot, as those below
  std::vector<UnavailableMon> unavailable;
  std::vector<ItemAmount> balls, inventory;  // there is a row for each of the four balls, and for any other item held
  std::vector<std::string> defeatedTrainers;

  const PartyMember* member(MonsterId kirvaneId) const;  // of the party, or null
  int amountOf(std::string_view itemKey) const;
  int occupiedSlots(int low, int high) const;
  bool operator==(const Profile&) const = default;
};

// What a profile is held against. A refresh that a rejected operation has announced counts before the next revision.
struct ProfileFence {
  PlayerId playerId = 0;
  std::string trainerName;
  std::optional<int64_t> previousRevision, announcedRevision;
};
Profile readProfile(const Value& message, const ProfileFence& fence);

}  // namespace kirvane::gen2::wire
