#pragma once
#include <variant>

#include "online/gen2/protocol/Vocabulary.h"

namespace kirvane::gen2::wire {

// A monster as both sides see it. Its name is text from outside, like all labels and texts here.
struct BattleMon {
  int speciesId = 0, level = 0, hp = 0, maxHp = 0;
  std::string speciesKey, name;
  std::optional<Ailment> status;
  bool shiny = false;
  std::optional<char> form;  // of the species that comes as letters
  bool operator==(const BattleMon&) const = default;
};

struct BattlePartyMon : BattleMon {
  int partySlot = 0;  // from 1
  bool active = false;
  bool operator==(const BattlePartyMon&) const = default;
};

struct BattleTrainer {
  std::string trainerId, classId, name;
  bool operator==(const BattleTrainer&) const = default;
};

// One answer to the prompt. An item's choice without a target takes the item back.
struct BattleChoice {
  enum class Kind { action, move, switchMon, itemParty, itemMove, learnMove, evolution };
  enum class Group { fight, party, pack, run };
  std::string choiceId;  // opaque
  Kind kind = Kind::action;
  std::string label;
  bool enabled = false;
  std::optional<int> pp, maxPp;
  std::optional<Group> actionGroup;
  std::optional<int> targetPartySlot, targetMoveSlot;  // from 1
  bool operator==(const BattleChoice&) const = default;
};

enum class BattleSide { player, enemy };
struct BattleText {
  std::string text;  // may break into lines
  bool operator==(const BattleText&) const = default;
};
struct BattleAnimation {
  enum class HitSound { none, normal, super, weak };
  BattleSide side = BattleSide::player;
  std::string moveKey;
  int parameter = 0;
  HitSound hitSound = HitSound::none;
  bool operator==(const BattleAnimation&) const = default;
};
struct BattleHp {
  BattleSide side = BattleSide::player;
  int hp = 0, maxHp = 0;
  bool operator==(const BattleHp&) const = default;
};
struct BattleSwitch {
  BattleSide side = BattleSide::player;
  BattleMon mon;
  bool operator==(const BattleSwitch&) const = default;
};
struct BattleFaint {
  BattleSide side = BattleSide::player;
  bool operator==(const BattleFaint&) const = default;
};
// What is shown, in its order, on the way from the last state to this one.
using BattleEvent = std::variant<BattleText, BattleAnimation, BattleHp, BattleSwitch, BattleFaint>;

enum class BattleResult { win, lose, aborted, caught, run, fled, draw };

struct BattleState {
  enum class Encounter { trainer, wild, pvp };
  static constexpr std::string_view ENCOUNTERS[] = {"trainer", "wild", "pvp"};  // in that order
  enum class Kind { active, rejected, complete };
  enum class Prompt { action, move, switchMon, itemParty, itemMove, learnMove, evolution, wait, complete };
  std::string encounterId;
  Encounter encounter = Encounter::trainer;
  int64_t revision = 0;
  Kind kind = Kind::active;
  Prompt prompt = Prompt::action;
  std::optional<BattleTrainer> trainer;  // none in the wild
  BattleMon player, enemy;
  std::vector<BattlePartyMon> party;
  std::vector<BattleChoice> choices;
  std::vector<BattleEvent> events;
  std::optional<BattleResult> result;
  std::string itemLabel;  // of the item that is being used
  bool operator==(const BattleState&) const = default;
};
BattleState readBattleState(const Value& message);
// Whether a refused command has left the battle as it was.
bool haveSameMechanics(const BattleState& one, const BattleState& other);

// A duel as a third player sees it.
struct SpectatorState {
  struct Side {
    BattleTrainer trainer;
    BattleMon activeKirvane;
    bool operator==(const Side&) const = default;
  };
  std::string encounterId;
  int64_t revision = 0;
  bool complete = false, initial = false;
  Side host, guest;
  std::vector<BattleEvent> events;
  std::optional<BattleResult> result;  // the host's
  bool operator==(const SpectatorState&) const = default;
};
SpectatorState readSpectatorState(const Value& message);

}  // namespace kirvane::gen2::wire
