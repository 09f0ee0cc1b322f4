#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// A screen that covers all below it and has colours of its own: those of people, unless it says otherwise.
class Page : public Widget {
 public:
  bool hasZones() const override { return true; }
  std::optional<PaletteZones> sgbPalettes(Game& game) override { return pageColors(game); }

  static const ObjectClass& type();

 protected:
  explicit Page(Game& game, const Value& onDone = {}, const ObjectClass& type = Page::type());
  void finish();  // leaves the stack, then calls `onDone`

  // All of the screen in the colours of a species; none where it has none.
  static std::optional<PaletteZones> speciesColors(const Game& game, const std::string& species);
};

}  // namespace kirvane
