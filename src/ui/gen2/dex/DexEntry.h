#pragma once
#include "ui/gen2/dex/DexPage.h"
#include "ui/gen2/gear/RegionMap.h"

namespace kirvane::gen2 {

// A species' page, with its cry and the map of its nests. Up and down go through the list `among`; without one, A turns
// the page and then closes it. Options: save, entry, among, onClose(the species shown last).
class DexEntry : public DexPage {
 public:
  DexEntry(Game& game, const Table& options) : DexPage(game, options) {}
  void enter(const Values&) override { show(get("entry"_n).text()); }
  void update(double) override;
  void draw() override;

 private:
  enum Choice { PAGE, AREA, CRY, CHOICES };
  Table among() const { return Table(get("among"_n)); }
  Table record() const { return game().data().table("gen2Voskdex"_n).table("entries"_n).table(Value(species_)); }
  void show(const std::string& species);
  void choose();
  void findNests();
  void updateArea();

  void drawMeasures() const;
  void drawWeight(std::string_view weight) const;
  void drawArea() const;

  std::string species_;
  MonPicture picture_;
  int choice_ = PAGE, frame_ = 0;
  bool secondPage_ = false;
  std::optional<RegionMap> area_;
  std::vector<int> nests_;
};

}  // namespace kirvane::gen2
