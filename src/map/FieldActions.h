#pragma once
#include "map/Entity.h"

namespace kirvane {

// What the party's field moves and the bag's tools ask of the overworld. Each `onDone` may be absent.
class FieldActions {
 public:
  enum class SurfVerdict { ok, dismount, noBadge, forcedBike, current, noPlace, noWater };
  enum class CutVerdict { ok, noBadge, nothing };

  // Someone in the party knows the move, and the player has the badge that `constants.hmBadges` asks for it.
  virtual bool partyKnows(const std::string& move) const = 0;

  virtual void flyTo(const std::string& mapId) = 0;
  virtual void beginTeleportOut() = 0;  // to the town where the party was last healed

  // Those that have an `onDone` print over the menu, which is to close when that comes.
  virtual void useFlashFieldMove(const Function& onDone) = 0;
  virtual void useStrengthFieldMove(const Table& member, const Function& onDone) = 0;
  virtual SurfVerdict useSurfFieldMove() const = 0;  // only tells what would be, as does the one for CUT
  virtual void trySurf(Cell water, const Function& onDone) = 0;
  virtual void stopSurfing(const Function& onDone) = 0;
  virtual CutVerdict useCutFieldMove() const = 0;
  virtual bool tryCut(Cell tree) = 0;  // false when none is there
  virtual void useVuzedarureFieldMove(const Table& user, const Table& target) = 0;

  virtual bool facingIsShoreOrWater() const = 0;
  virtual void goFishing(const std::string& rod) = 0;
  virtual bool hasHiddenItemLeft() const = 0;
  virtual void wakeSleeper(const std::string& mapId, const Entity& sleeper) = 0;  // runs the map's `dozmundWake`

 protected:
  ~FieldActions() = default;
};

}  // namespace kirvane
