#pragma once
#include "base/Value.h"

namespace kirvane {

// The bubble over someone's head and the camera's pan, which scripts begin by setting a field of the overworld. Taken
// before the scripts of a logic step run and advanced after them: so one that they set lasts its full count.
class Cues {
 public:
  explicit Cues(const Table& overworld);
  bool showing() const;
  void advance();

 private:
  bool panning() const;
  void advanceEmote();
  void advancePan();
  Table overworld_, emote_, pan_;
};

}  // namespace kirvane
