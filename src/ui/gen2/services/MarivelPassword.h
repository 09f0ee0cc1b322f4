#pragma once
#include "ui/gen2/Panel.h"
#include "ui/gen2/talk/ScrollList.h"

namespace kirvane::gen2 {

// The radio host's quiz, above the box with her question. With `mode` "password" it offers `words` in a box of `width`,
// and gives onDone the row from 0; with "prize" it lists `prizes` of {name, cost} beside the `balance`, and gives the
// row from 1. B gives nothing.
class MarivelPassword : public Panel {
 public:
  MarivelPassword(Game& game, const Table& options) : Panel(game, options) {}
  void update(double) override;
  void draw() override;

 private:
  bool offersPrizes() const { return get("mode"_n).is("prize"); }
  std::vector<ListRow> rows() const;
  ScrollList list_{5};
};

}  // namespace kirvane::gen2
