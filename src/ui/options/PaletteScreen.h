#pragma once
#include "ui/options/PickerCursor.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The page behind the COLORS row: a list of the colour modes and of folders, each of which opens a grid of four-colour
// palettes. It reaches the settings through a record like that of PaletteChoice.h, the game's own unless it is given
// one; that may also have `onChange`, and without `palette` there are only modes.
class PaletteScreen : public Widget {
 public:
  struct Tile {
    std::string id, name, pack;
  };
  struct Row {
    std::string label;
    std::string mode;         // of a mode's row
    std::vector<Tile> tiles;  // of a folder
    std::string title;
  };

  PaletteScreen(Game& game, const Table& choice);
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }  // and offers none: the swatches keep their colours

  static const ObjectClass& type();

 private:
  const PickerCursor& cursor() const { return grid_ ? *grid_ : list_; }
  Values access(const Name& accessor, const Values& arguments = {}) const;
  const Row& currentRow() const { return rows_[list_.index - 1]; }
  void buildRoot();
  void enterFromSelection();
  void openFolder();
  void activate();
  void changed();
  void back();
  void publish();

  void drawList() const;
  void drawGrid() const;
  void drawFooter() const;

  std::vector<Row> rows_;
  PickerCursor list_;
  std::optional<PickerCursor> grid_;  // of the folder under the list's cursor, while that is open
};

}  // namespace kirvane
