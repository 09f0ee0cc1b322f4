#pragma once
#include "map/FieldActions.h"
#include "map/Map.h"

namespace kirvane {

class OverworldController;

// CUT. A felled tree changes a block of the dataset's map, so it is put back when the map is left.
class Trees {
 public:
  explicit Trees(OverworldController& world) : world_(world) {}

  FieldActions::CutVerdict verdict() const;
  bool tryCut(Cell cell);
  bool fell(Cell cell);  // at once; false where no tree stands
  void startCutTreeAnim(Cell cell, const Function& onDone);
  void regrow();

 private:
  struct Stump {
    Map map;
    int bx, by, before, after;
  };
  std::optional<Stump> stumpAt(Cell cell) const;  // that a cut would leave

  OverworldController& world_;
  std::vector<Stump> felled_;
};

}  // namespace kirvane
