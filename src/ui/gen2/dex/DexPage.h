#pragma once
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/show/Staging.h"

namespace kirvane::gen2 {

// What the catalogue's pages share: a case with windows in it. Each ends by calling `onClose`.
class DexPage : public Page {
 protected:
  DexPage(Game& game, const Table& options);
  // The tiles of the sheet, from its first.
  enum Tile { CASE, FRAME, CAUGHT = 9, NUMBER, FEET, INCHES, RAIL, LAMP, RULE, LENS };

  Table art() const { return game().data().table("gen2MenuGfx"_n).table("voskdex"_n); }
  bool seen(const std::string& species) const { return save().seen().get(Value(species)).truthy(); }
  bool caught(const std::string& species) const { return save().caught().get(Value(species)).truthy(); }
  MonPicture pictureOf(const std::string& species) const;  // of the letters, the first that was caught
  bool closes();                                           // with B

  void drawCase() const;
  void drawWindow(const TileBox& inside) const;
  void drawTile(int tile, double tx, double ty) const;
  void drawTiles(int tile, const TileBox& area) const;
  void drawChoice(const std::string& label, double tx, double ty, int tw, bool chosen) const;  // on a bar, if it is
  void drawFooter(const std::string& words) const;                                             // the last row

  ShadePalette colors_, barColors_;

 private:
  void drawSurround(double width, double height, const Fit&) override;
  TileSheet tiles_;
};

}  // namespace kirvane::gen2
