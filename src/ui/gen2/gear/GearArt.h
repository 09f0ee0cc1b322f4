#pragma once
#include "kirvane/gen2/Save.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// The tiles that the gear's cards and the regions' maps share, each in the palette that the cartridge gives it.
class GearArt {
 public:
  GearArt(const Table& data, const Save& save);
  const ShadePalette& caseColors() const { return paletteAt(palettes_, 0); }

  void drawCard(const Name& card) const { drawScreen(record_.table("cards"_n).table(card)); }
  void drawRegion(const Name& region) const { drawScreen(record_.table("maps"_n).table(region)); }
  void drawTile(int tile, double tx, double ty) const;
  void drawHeader(std::string words = "") const;   // the two top rows, with up to two lines beside the tabs
  void drawTitle(const std::string& title) const;  // in the place of the tabs

  enum Mark { OPEN_TAB, PLACE, NEEDLE, NEST };
  void drawMark(Mark mark, Point at) const;

 private:
  void drawScreen(const Table& tiles) const;
  int paletteOf(int tile) const;

  Table record_;
  TileSheet tiles_, marks_;
  std::vector<ShadePalette> palettes_;
};

}  // namespace kirvane::gen2
