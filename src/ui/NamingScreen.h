#pragma once
#include "ui/LetterPage.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

// The grid of letters on which the player spells a name. It leaves the stack, then calls `onDone` with the name and
// whether it came from the grid; an empty name means that none was chosen. Options: title, maxLen = 7, default, onDone,
// and presets, which a menu offers first; introBox gives that menu the shape it has in the opening speech. With byText
// a name has maxLen characters of text, and a glyph may take several.
class NamingScreen : public Widget {
 public:
  explicit NamingScreen(Game& game, const Table& options = {});
  void enter(const Values&) override;
  void update(double) override;
  void draw() override;
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  void confirm();
  void jumpToEnd();
  Table grid() const;  // the page that is shown, as "ui.naming.grid" has made it

  static const ObjectClass& type();

 private:
  LetterPage page() const;
  LetterPage::Spot cursor() const { return {get("row"_n).integer(1), get("col"_n).integer(1)}; }
  void moveTo(LetterPage::Spot spot);
  Table glyphs() const { return Table(get("glyphs"_n)); }
  Table presets() const { return Table(get("presets"_n)); }
  int maxLen() const { return get("maxLen"_n).integer(); }

  void offerPresets();
  void showGrid();
  bool onVRPointer(double x, double y);
  void pick(const LetterPage& page);
  bool fits(const std::string& glyph) const;
  std::string typed() const;
  void flipCase() { set("lower"_n, !is("lower"_n)); }
  void finish(const std::string& name, bool typed);
};

}  // namespace kirvane
