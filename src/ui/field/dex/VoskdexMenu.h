#pragma once
#include "ui/widgets/ListMenu.h"

namespace kirvane {

class Dialogue;

// The catalogue: every species by its number, with its name once it has been seen and a mark once it is owned. A on a
// known one offers its page, its cry and where it lives. The option `onCancel` is called when the player leaves.
class VoskdexMenu : public ListMenu {
 public:
  VoskdexMenu(Game& game, const Table& options);
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  void choose(const ListMenuItem& row);
  void lookUp(Dialogue& then, const std::string& species);
  void print(const std::string& species);
};

}  // namespace kirvane
