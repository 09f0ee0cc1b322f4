#pragma once
#include "ui/widgets/Scrolling.h"
#include "ui/widgets/Widget.h"

namespace kirvane {

struct ScrollMetrics;

// Tells the player what had to be done to a save before it could be played. It only reads.
class QuarantineReport : public Widget {
 public:
  static constexpr int VISIBLE = 13, COLUMNS = 18;

  QuarantineReport(Game& game, const Table& report);
  void update(double) override;
  void draw() override;
  int maxOffset() const;

  // For a headset's pointer.
  ScrollMetrics scrollMetrics() const;
  void scrollTo(int line) { set("offset"_n, line); }

 private:
  static const ObjectClass& type();
  Table lines() const { return Table(get("lines"_n)); }
  int offset() const { return rowNumber(get("offset"_n), 0); }
};

}  // namespace kirvane
