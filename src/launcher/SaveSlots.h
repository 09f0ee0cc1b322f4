#pragma once
#include <map>

#include "launcher/Notices.h"
#include "launcher/Tabs.h"
#include "launcher/TextEntry.h"
#include "save/Slots.h"

namespace kirvane::launcher {

// The save slots as the launcher lists them. A scope is an edition's id, or "cart_" and a cart's.
class SaveSlots {
 public:
  struct List {
    std::vector<SlotListing> slots;
    std::string active;
    bool loaded = false;
    const SlotListing* find(const std::string& id) const;
  };
  struct Uses {
    Notices& notices;
    TextEntry& text;
    Pages& pages;
  };
  explicit SaveSlots(Uses uses) : uses_(uses) {}
  static std::optional<std::string> cartOfScope(const std::string& scope);
  static Slots registry(const std::string& scope);
  static std::string nameOf(const SlotListing& slot);  // as its row has it

  List& of(const std::string& scope) { return lists_[scope]; }  // as it was last read
  const List& ensureSlots(const std::string& scope);
  void refreshSlots(const std::string& scope);
  void forgetAll();  // somebody else has written saves

  void selectSlot(const std::string& scope, const std::string& id);
  void newSlot(const std::string& scope);
  void beginRename(const std::string& scope, const std::string& id);
  void deleteSlot(const std::string& scope, const std::string& id);
  void markSealBroken(const std::string& scope);  // of its active slot

 private:
  Uses uses_;
  std::map<std::string, List> lists_;
};

}  // namespace kirvane::launcher
