#pragma once
#include "base/Record.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// The storage system's own menu. Its rows are `entries` of {id, label}, which "ui.pc.items" may change; one with
// `onSelect` is a mod's. Options: save, onClose; without that callback it leaves the stack by itself.
class PcMenu : public Page {
 public:
  static const ObjectClass& type();

  PcMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  ListOf<Table> entries() const { return ListOf<Table>(get("entries"_n)); }
  int index() const;
  void choose();
  void close();
};

}  // namespace kirvane::gen2
