#pragma once
#include "online/protocol/BattlePresentationWire.h"
#include "online/protocol/SafariState.h"
#include "online/wire/Forms.h"

namespace kirvane::online {

// A monster as a battle shows it. Its texts are any bytes: made plain before they are shown.
struct BattleMon {
  struct Move {
    int slot = 0, pp = 0;
    std::optional<std::string> key;
    std::optional<int> moveId;
    bool disabled = false;
  };
  int speciesId = 0, level = 0, hp = 0, maxHp = 0;
  std::optional<std::string> speciesKey, name, status;
  std::vector<Move> moves;       // never the enemy's
  std::optional<int> partySlot;  // from 1
};

// An evolution that is offered, or one that has been decided.
struct EvolutionRecord {
  MonsterId kirvaneId = 0;
  int partySlot = 0, fromSpeciesId = 0, toSpeciesId = 0, level = 0;
  bool accepted = false;
};

// One answer to a forced choice. What it lacks, or has in another form, is nothing.
struct BattleChoice {
  std::optional<std::string> kind, moveKey;
  std::optional<int> targetSlot, forgetSlot;
  std::optional<bool> accept;
};

// A "battle_state" or a "pvp_spectate_state", with the members of its view among its own.
struct BattleBoundary {
  enum class Kind { command, choice, complete, rejected, replacement };
  struct ItemBalance {
    std::string itemKey;
    int amount = 0;
  };

  std::string encounterId;
  Kind kind = Kind::command;
  int64_t revision = 0;
  std::optional<BattleMon> player, enemy;
  std::optional<std::string> battleKind, detail, result;
  bool pvp = false;
  std::vector<std::string> messages;
  std::optional<std::vector<presentation::Row>> rows;

  // Only for one who fights.
  std::vector<BattleMon> party;
  std::optional<int> activePartySlot;
  std::optional<std::string> opponentName;
  bool awaitingReplacement = false;
  std::optional<int> safariBalls;  // in the timed catching area
  std::optional<SafariState> safari;
  std::vector<EvolutionRecord> evolutionHistory;
  std::optional<EvolutionRecord> evolution;
  std::vector<BattleChoice> choices;
  std::optional<int> money;
  std::optional<ItemBalance> itemBalance;
  std::optional<std::string> defeatedTrainerId;

  // Only for one who watches.
  bool initial = false;
  int64_t turn = 0;
  std::string hostName, guestName;
};

// Each gives nothing, without a look at the rest, for a state whose revision isn't above `previous`.
std::optional<BattleBoundary> readBattleState(const Value& message, std::string_view encounterId, int64_t previous,
                                              bool allowSameRevisionRejection);
std::optional<BattleBoundary> readSpectateState(const Value& message, std::string_view encounterId, int64_t previous);

// A state's view as text, without what a refusal changes in it: equal for a refusal and the state that it repeats.
std::string comparableView(const Table& message);

}  // namespace kirvane::online
