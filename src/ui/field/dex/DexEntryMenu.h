#pragma once
#include "kirvane/Monster.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"

namespace kirvane {

// The catalogue's page of one species, which cries as it is made. Its measures and description are shown only when it
// is owned. A and B turn the description's `page`, and close the last one before `onDone` is called.
//
// It is made of a species id, or of {species, forceOwned}, which shows all without marking it as owned.
class DexEntryMenu : public Page {
 public:
  static Portrait portraitOf(const Game& game, const std::string& species);
  // Into whatever is the target, such as a print, which has all pages of the description one below the other.
  static constexpr int ALL_PAGES = 0;
  static Size sheetFor(const Game& game, const Species& species);
  static void render(const Game& game, const Species& species, const Portrait& portrait, bool forceOwned = false,
                     int page = 1);

  DexEntryMenu(Game& game, const Value& speciesOrOpts, const Value& onDone);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  Species species() const { return Species(get("def"_n)); }
  int page() const { return get("page"_n).integer(1); }
};

}  // namespace kirvane
