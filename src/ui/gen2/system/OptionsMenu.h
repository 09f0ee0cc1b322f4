#pragma once
#include "ui/gen2/Panel.h"
#include "ui/widgets/OptionRows.h"

namespace kirvane::gen2 {

// All settings in one list, `rows`, as "ui.options.rows" has left it. A change takes effect at once; whoever gets
// `onDone(options)` stores them. The way out is B, START, or a row with `cancel`.
class OptionsMenu : public Page {
 public:
  OptionsMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  void exit() override;

  static const ObjectClass& type();

 private:
  ListOf<OptionRow> rows() const { return ListOf<OptionRow>(get("rows"_n)); }
  int index() const;
  int scroll() const;
  void operate(const OptionRow& row);
  void close();

  bool isHandedBack_ = false;
};

}  // namespace kirvane::gen2
