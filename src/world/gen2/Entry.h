#pragma once
#include "world/gen2/Place.h"
#include "world/gen2/World.h"

namespace kirvane::gen2 {

// What a mod may want otherwise than an entry has it.
struct EntryWishes {
  std::string via{};                     // as "map.entered" tells it
  bool music = false, follower = false;  // these stay as they are
};

// Loads maps: the one that the player is on, those around it, and the light in which they lie.
class Entry {
 public:
  static constexpr int NEIGHBOR_HOPS = 2;
  explicit Entry(World& world) : world_(world) {}

  // At once, without a transition. Raises Error for a map that the dataset lacks, and changes nothing then.
  void setMap(const Place& place, EntryMethod method, const EntryWishes& wishes = {});
  void refreshNeighbors();  // from the dataset, with their people
  void crossSeam();         // when the player has stepped beyond the edge
  void reload(bool withSetup);
  bool sceneDue() const { return sceneDue_; }
  bool startScene();  // the script of the scene, once after each entry

  // The loaded map or one around it, with the cell as that map counts it. No map where there is none.
  std::pair<Map, Cell> locate(Cell cell) const;
  int cellCollisionAcross(Cell cell) const;

  std::optional<int> scene(const std::string& mapId) const;  // none for a map that has no scenes
  void setScene(const std::string& mapId, int scene);

  Daytime daytime() const { return daytime_; }
  bool applyPalettes();  // by the clock, the map and flash; true when that is another light than before

 private:
  void rebuildNeighbors(const Map& left);
  void moveRoamers(EntryMethod method);

  World& world_;
  Daytime daytime_ = Daytime::day;
  bool sceneDue_ = false;
};

// One of the world's `neighbors`.
class Neighbor : public Record {
 public:
  using Record::Record;
  Map map() const { return Map(get("map"_n)); }
  Point offset() const {
    return {get("ox"_n).number(), get("oy"_n).number()};
  }  // its corner, in the loaded map's pixels
  Cell corner() const { return Cell::from(offset().x / Cell::PIXELS, offset().y / Cell::PIXELS); }
};

}  // namespace kirvane::gen2
