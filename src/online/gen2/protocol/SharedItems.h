#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace kirvane::gen2::wire {

// An item as server and client know it, whatever the player's cartridge calls it.
struct SharedItem {
  std::string key;
  int number = 0;
  std::string displayName;
  std::string pocket;  // "ITEM", "BALL", "KEY_ITEM" or "TM_HM"
  bool isKeyItem = false, stackable = false;
  std::string machineKind;      // "TM" or "HM" of a machine
  std::optional<int> nativeId;  // the cartridge's number, of what a monster can hold
  bool usedInField = false;     // on a member of the party
  bool usedOnMove = false;      // on one of its moves
};

enum class KirvaneItemKind { hpUp, rareCandy, stone, machine };

// The build makes the table from the practice cartridge's sources, and the server must go by the same.
class SharedItems {
 public:
  static constexpr const char* FILE_IN_PACKAGE = "online/gen2-items.json";
  static const SharedItems& all();  // raises Error when the package has none

  const SharedItem* find(std::string_view key) const;
  const SharedItem* byNativeId(int nativeId) const;

  // The keys of what may be thrown away, and of what is used on a monster for good.
  bool canDiscard(std::string_view key) const;
  std::optional<KirvaneItemKind> kirvaneItemKind(std::string_view key) const;
  const SharedItem* heldItem(std::string_view key) const;   // null for what nobody can hold
  const SharedItem* fieldItem(std::string_view key) const;  // null for what isn't medicine

 private:
  std::map<std::string, SharedItem, std::less<>> items_;
  std::map<int, const SharedItem*> byNativeId_;
};

}  // namespace kirvane::gen2::wire
