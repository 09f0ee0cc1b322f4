#pragma once
#include <map>
#include <set>

#include "core/Cell.h"
#include "map/Entity.h"

namespace kirvane {

class OverworldController;

// In online play the loaded map is what the game server says of it. These bring its word onto the map in sight, where
// they stay until that map is left; whatever isn't there is passed over.
class ServersMap {
 public:
  explicit ServersMap(OverworldController& world) : world_(world) {}

  // Doors and blocks need the map's entry script, but the scenes that it begins are not for the client to play.
  void runEntryScript(const Value& from);
  // A map that the server leads to is there at once. Its picture comes out of the dark by itself, also under a text
  // box: the overworld's `arrivalFade` counts the steps that are left.
  static constexpr int FADE_STEPS = 24;
  void comeIntoSight(const std::string& fromMapId);
  void advanceFade();    // once a logic step, whatever is on top
  void reloadInPlace();  // its objects and blocks anew from the save; nobody else notices

  void applyAuthoritativeCut(Cell tree, bool animate);
  struct Boulder : Cell {
    std::string objectId;  // "MAP_obj_1"
    bool visible = true;
  };
  void applyAuthoritativeBoulders(const std::vector<Boulder>& boulders, bool slide);
  void applyAuthoritativeStoryObject(const std::string& objectId);  // there or not, as the save has it now
  void applyAuthoritativeFieldStory(const std::map<std::string, bool>& flags);

  // The map's own monsters of these species, which the server brings and takes itself: no story shows them either.
  void hideAuthorityStaticLegendaries(const std::set<std::string>& species);
  std::string addRuntimeObject(const std::string& mapId, const Table& object, const std::string& owner);  // its id
  void removeRuntimeObject(const std::string& objectId, const std::string& owner);

 private:
  Entity npcOf(const std::string& objectId) const;  // absent while it isn't there
  Table objectOfId(const std::string& objectId) const;
  void show(const std::string& objectId, bool visible);
  bool isServers(const Table& object) const;

  OverworldController& world_;
  std::set<std::string> serversSpecies_;
};

}  // namespace kirvane
