/*
 * Gathers the field moves and tools behind the FieldActions interface. Most overrides pass the
 * call straight to the member for their subject, and the rest are worked out in Field.cpp. The
 * members are public so that callers can also reach methods with no forwarder here, such as
 * Darkness::setDark.
 */
#pragma once
#include "map/FieldActions.h"
#include "world/field/Boulders.h"
#include "world/field/Darkness.h"
#include "world/field/Fishing.h"
#include "world/field/Surfing.h"
#include "world/field/Travel.h"
#include "world/field/Trees.h"

namespace kirvane {

// The field moves and the bag's tools, a class for each subject. README.md tells the data that they go by.
class Field final : public FieldActions {
 public:
  explicit Field(OverworldController& world) : world_(world) {}

  // Also false when a member knows the move but its badge is missing.
  bool partyKnows(const std::string& move) const override;
  // Looks at the moves alone, so finding a member here doesn't mean that the move may be used.
  Table knowerOf(const std::string& move) const;  // the first in the party, or absent

  void flyTo(const std::string& mapId) override { travel.flyTo(mapId); }
  void beginTeleportOut() override { travel.beginTeleportOut(); }
  void useFlashFieldMove(const Function& onDone) override { darkness.useFlash(onDone); }
  void useStrengthFieldMove(const Table& member, const Function& onDone) override {
    boulders.useStrength(member, onDone);
  }
  SurfVerdict useSurfFieldMove() const override { return surfing.verdict(); }
  void trySurf(Cell water, const Function& onDone) override { surfing.mount(water, onDone); }
  void stopSurfing(const Function& onDone) override { surfing.dismount(onDone); }
  CutVerdict useCutFieldMove() const override { return trees.verdict(); }
  bool tryCut(Cell tree) override { return trees.tryCut(tree); }
  void useVuzedarureFieldMove(const Table& user, const Table& target) override;
  bool facingIsShoreOrWater() const override { return fishing.facesWater(); }
  void goFishing(const std::string& rod) override { fishing.cast(rod); }
  bool hasHiddenItemLeft() const override;
  void wakeSleeper(const std::string& mapId, const Entity& sleeper) override;

 private:
  // Must stay above the subject members. Members are initialised in the order of declaration, and
  // each of those takes this reference.
  OverworldController& world_;

 public:
  Boulders boulders{world_};
  Darkness darkness{world_};
  Fishing fishing{world_};
  Surfing surfing{world_};
  Travel travel{world_};
  Trees trees{world_};
};

}  // namespace kirvane
