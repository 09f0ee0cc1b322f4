#pragma once
#include "ui/widgets/Widget.h"

namespace kirvane {

// What a playthrough has come to, in a box: name, badges, catalogue and time. On top of the stack it waits for A or B,
// and leaves; after A it calls `onAccept`.
class SaveCard : public Widget {
 public:
  static constexpr int HEIGHT = 9, DATED_HEIGHT = 11;  // the taller one also tells when the save was written

  SaveCard(Game& game, const Table& save, const TileBox& box, const Value& onAccept = {});
  void update(double) override;
  void draw() override;

 private:
  struct Line {
    std::string left, right;
  };
  Line dateLine(const Value& savedAt) const;
  TileBox box_;
  std::vector<Line> lines_;
};

}  // namespace kirvane
