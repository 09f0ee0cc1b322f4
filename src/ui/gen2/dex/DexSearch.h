#pragma once
#include "ui/gen2/dex/DexPage.h"

namespace kirvane::gen2 {

// Asks for one or two types, and has a monster rummage for them. `onClose` is given the list of what it found.
class DexSearch : public DexPage {
 public:
  DexSearch(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

 private:
  enum Row { FIRST_TYPE, SECOND_TYPE, BEGIN, ROWS };
  void finishSearch();

  std::vector<std::string> types_;  // the first is none
  std::array<int, 2> chosen_{};
  int row_ = FIRST_TYPE, searchesFor_ = 0;
  bool foundNone_ = false;
};

}  // namespace kirvane::gen2
