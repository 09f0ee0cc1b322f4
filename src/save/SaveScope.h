#pragma once
#include "save/SaveState.h"

namespace kirvane {

// One family of saves, an edition's or a cart's: what its files are called, and where the options keep its slots.
class SaveScope {
 public:
  static constexpr const char* FLAT = "legacy";  // stands for the flat file where a slot is named

  static SaveScope edition(const std::string& id = "");  // without an id, the active one
  static SaveScope cart(const std::string& id);
  // The cart that is being played, whatever the edition; or else the edition.
  static SaveScope inPlay(const SaveState& state, const std::string& editionId = "");

  // Both kinds of ids become file names.
  static bool isCartId(std::string_view id);
  static bool isSlotId(std::string_view id);

  bool known() const;
  Failure unknown() const { return {isCart_ ? "unknown cart" : "unknown version"}; }
  bool isCart() const { return isCart_; }
  std::string key() const { return isCart_ ? "cart_" + id_ : id_; }

  // Only of a scope that is known.
  std::string folder() const { return "saves/" + key(); }
  std::string slotFile(const std::string& slot) const { return folder() + "/" + slot + ".lua"; }
  std::string flatFile() const;  // the single file that is in use until there is a slot

  Table registry(const Table& options) const { return options.table(registries()).table(id_); }
  Table ensureRegistry(Table options) const { return options.ensure(registries()).ensure(id_); }

  // The playthrough that lies in a slot, or is played there and was never saved; empty when none is known.
  std::string playthroughIn(const std::string& slot, const Table& options) const;
  void bind(const std::string& slot, const std::string& playthrough, Table options) const;

 private:
  SaveScope(std::string id, bool isCart) : id_(std::move(id)), isCart_(isCart) {}
  Name registries() const { return isCart_ ? "cartSlots"_n : "saveSlots"_n; }
  std::string id_;
  bool isCart_;
};

}  // namespace kirvane
