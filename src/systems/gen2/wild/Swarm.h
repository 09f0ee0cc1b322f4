#pragma once
#include "core/gen2/ClockStamp.h"
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// Other wild monsters for a day: on one map for each kind of swarm, or in all waters of one fish group. One daily flag
// keeps all of it alive.
class Swarm {
 public:
  enum SwarmKind { PRIMARY, SECONDARY };  // only the third edition has the second
  static SwarmKind kindOf(int scriptByte) { return scriptByte == SECONDARY ? SECONDARY : PRIMARY; }

  explicit Swarm(Save save) : save_(std::move(save)) {}
  void set(const std::string& map, SwarmKind kind = PRIMARY);
  void setFishing(int fishSwarm);

  bool active() const;
  std::optional<std::string> mapId(SwarmKind kind = PRIMARY) const;
  std::optional<SwarmKind> onMap(const std::string& map) const;
  int fishing() const;  // a FishSwarm
  // The encounter tables as they are on that map today. Those given are never changed.
  Table tables(const Table& encounters, const std::string& map) const;

  enum Answer { STILL_ON, OVER };  // as scripts hear it
  Answer check();                  // forgets one that is over
  // The world asks along with Daily::checkDailyResetTimer. True when a new day has ended one.
  bool timeEvents(int day = ClockStamp::now().day);

 private:
  Table maps() const;
  bool hasMaps() const;
  bool checkDailyReset(int day);
  Save save_;
};

}  // namespace kirvane::gen2
