#pragma once
#include "ui/options/PickerCursor.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The page behind the COLORS row: a list of the colour modes and of folders, each of which opens a grid of four-colour
// palettes. It reaches the settings through a record like that of PaletteChoice.h, the game's own unless it is given
// one; that may also have `onChange`, and without `palette`, the catalogue, there are only modes. Where it stands is
// in its face and nowhere else: view, group, index, scroll, and in `stackTrail` the same of the levels behind it.
class PaletteScreen : public Widget {
 public:
  PaletteScreen(Game& game, const Table& choice);
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }  // and offers none: the swatches keep their colours

  static const ObjectClass& type();

 private:
  class Row;
  struct Tile {
    std::string id, name, pack;
  };
  enum class View { root, tiles, mono };

  View view() const;
  Table items() const;
  Tile tileAt(int position) const;
  int storedPosition() const;  // in this grid; 0 when the stored choice is not there
  PickerCursor cursor() const;
  void keep(const PickerCursor& moved);
  Table catalogue() const { return Table(get("opts"_n)).table("palette"_n); }
  Values askCatalogue(const Name& function, const Values& arguments = {}) const;
  Values access(const Name& accessor, const Values& arguments = {}) const;

  Table buildRoot() const;
  void enterFromSelection();
  void openFolder(const Row& folder);
  void activate();
  void changed();
  void back();

  std::string title() const;
  void drawList() const;
  void drawGrid() const;
  void drawFooter() const;
};

}  // namespace kirvane
