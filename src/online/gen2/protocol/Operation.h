#pragma once
#include <variant>

#include "online/gen2/protocol/FieldState.h"
#include "online/gen2/protocol/Profile.h"

// What a player can change of the own profile. The server answers each with the whole new profile first, and then with
// whether it was done.
namespace kirvane::gen2::wire {

// A member of the party, and the state of it that the player saw.
struct OperationTarget {
  MonsterId kirvaneId = 0;
  int64_t runtimeRevision = 0;
  bool operator==(const OperationTarget&) const = default;
};

struct PartyReorder {
  std::vector<MonsterId> partyOrder;
  bool operator==(const PartyReorder&) const = default;
};
struct PcTransfer {
  enum class Action { deposit, withdraw, swap, release };
  Action action = Action::deposit;
  MonsterId kirvaneId = 0;
  std::optional<MonsterId> partyKirvaneId;  // that goes into storage in a swap
  bool operator==(const PcTransfer&) const = default;
};
struct MartOperation {
  static constexpr int MOST_PRICE = 65535;
  enum class Action { buy, sell };
  int64_t interactionSeq = 0;
  Action action = Action::buy;
  std::string martId, variantId, itemKey;
  int quantity = 0, unitPrice = 0;
  int oldAmount = 0;   // that the player held
  int moneyDelta = 0;  // that a sale brings or a purchase costs
  int totalPrice() const { return action == Action::buy ? unitPrice * quantity : unitPrice * quantity / 2; }
  int newAmount() const { return action == Action::buy ? oldAmount + quantity : oldAmount - quantity; }
  bool operator==(const MartOperation&) const = default;
};
struct CenterHeal {
  int64_t interactionSeq = 0;
  bool operator==(const CenterHeal&) const = default;
};
struct FieldItemUse {
  OperationTarget target;
  std::string itemKey;
  int moveSlot = 0;  // from 1; 0 for what isn't used on one move
  bool operator==(const FieldItemUse&) const = default;
};
struct ItemDiscard {
  std::string itemKey;
  int quantity = 0;
  bool operator==(const ItemDiscard&) const = default;
};
struct KirvaneItemUse {
  OperationTarget target;
  std::string itemKey;
  int selectionSlot = 0;  // of the move that makes room for a new one, from 1
  bool operator==(const KirvaneItemUse&) const = default;
};
struct HeldItemChange {
  enum class Action { give, take, swap };
  OperationTarget target;
  Action action = Action::give;
  std::optional<int> heldItemId;  // the cartridge's number of what it holds
  std::optional<std::string> incomingItemKey;
  bool operator==(const HeldItemChange&) const = default;
};
struct StarterPick {
  int64_t interactionSeq = 0;
  int speciesId = 0;
  bool operator==(const StarterPick&) const = default;
};

struct Operation {
  using What = std::variant<PartyReorder, PcTransfer, MartOperation, CenterHeal, FieldItemUse, ItemDiscard,
                            KirvaneItemUse, HeldItemChange, StarterPick>;
  std::string operationId;  // the same when it is tried again
  int64_t expectedRevision = 0;
  What what;
  bool operator==(const Operation&) const = default;
};

// The message that asks for it. Raises Error for one that couldn't be meant, and nothing must be sent then.
Table request(const Operation& operation);

struct OperationResult {
  std::string reason;  // "applied", or why not
  int64_t profileRevision = 0;
  bool applied() const { return reason == "applied"; }
  bool mayRetry() const { return reason == "backend_unavailable"; }
};
// The type of the message that answers it.
std::string_view resultType(const Operation& pending);
bool isOperationResult(std::string_view messageType);
// Held against the profile that the client holds, which must carry the change already.
OperationResult readOperationResult(const Value& message, const Operation& pending, const Profile& held);

// An item that was picked up on the map. The server sends it unasked.
struct FieldLoot {
  enum class Source { hidden, visible, fruit };
  enum class Reason { applied, inventoryFull, alreadyCollected, alreadyPicked, authorityLost, persistenceFailed };
  Source source = Source::hidden;
  std::string mapId, itemKey;
  Reason reason = Reason::applied;
};

FieldLoot readFieldLoot(const Value& message, int64_t profileRevision, const FieldState& field);

}  // namespace kirvane::gen2::wire
