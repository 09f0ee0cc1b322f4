#pragma once
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "base/Result.h"

namespace kirvane {
class FileStore;
}

namespace kirvane::gen2::wire {

enum class KirvaneItemKind { hpUp, rareCandy, stone, machine };

// An item as server and client know it, whatever the player's cartridge calls it.
struct SharedItem {
  enum class Use { none, onMonster, onMove };
  std::string key;
  int number = 0;
  std::string displayName;
  std::string pocket;  // "ITEM", "BALL", "KEY_ITEM" or "TM_HM"
  bool isKeyItem = false, stackable = false;
  std::string machineKind;      // "TM" or "HM", of a machine
  std::optional<int> nativeId;  // the cartridge's number, of what a monster can hold
  Use fieldUse = Use::none;     // as medicine, outside battle

  bool canDiscard() const;
  std::optional<KirvaneItemKind> kirvaneItemKind() const;  // of what changes a monster for good
  bool isUsedUp() const { return machineKind != "HM"; }
};

// All items of an online game. The build makes the table from the practice cartridge's sources, and a server must go by
// the same.
class SharedItems {
 public:
  static constexpr const char* FILE_IN_PACKAGE = "online/gen2-items.json";
  static Result<SharedItems> read(FileStore& package);
  static const SharedItems& all();  // the game's own. Raises Error when its package lacks them

  // Null for what isn't there.
  const SharedItem* find(std::string_view key) const;
  const SharedItem* findHeld(int nativeId) const;

 private:
  std::map<std::string, SharedItem, std::less<>> items_;
  std::map<int, std::string> heldKeys_;
};

}  // namespace kirvane::gen2::wire
