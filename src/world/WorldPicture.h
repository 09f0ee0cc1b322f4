#pragma once
#include <functional>
#include <map>
#include <tuple>

#include "host/Clock.h"
#include "render/tiles/TileRenderer.h"
#include "world/picture/Figures.h"

namespace kirvane {

class Game;

// The overworld as it is seen: the map with its neighbours and the void around them, who stands on them, and their
// colours. It reads all that from the overworld's face at each draw and needs no update, so the map lives on under a
// menu. Nothing is loaded before the first draw: an overworld that is never drawn needs no window.
//
// It reads `map`, `neighbors`, `player`, `npcs`, `entities`, `cameraPan`, `emote`, `healAnim`, `poisonFlash`, `dark`,
// `shipAnim`, `shake` and `lastOutdoor`. For mods it leaves `camera` there, a `renderer` on each map and a `sprite` on
// each entity.
class WorldPicture {
 public:
  using Clock = std::function<double()>;  // in seconds
  explicit WorldPicture(Game& game, Clock clock = monotonicSeconds) : game_(game), clock_(std::move(clock)) {}

  void draw(const Table& overworld);  // the whole world pass
  // What stands over the map has the map's colours.
  std::optional<PaletteZones> interfaceZones(const Table& overworld) const;
  // Of the last draw. They cover the whole world canvas, or are empty where it has its colours already.
  const PaletteZones& worldZones() const { return zones_; }
  void release();  // when the overworld is left; a later draw begins anew

  // The map record's own `palette`, else the one in `field.palettes` for the map, else for its tileset. A room without
  // any has that of the place outside.
  static std::string paletteNameFor(const Table& data, const Table& overworld, const Map& map);

 private:
  struct Ground {
    Map map;
    std::optional<Held<TileRenderer>> tiles;  // none when its picture is missing
    void release();
  };
  void drawWorldPass(const Table& overworld);
  void drawShip(const Table& overworld, Point camera, Size view);
  void tickAnimation();
  void forgetPictures();
  void forgetWhatIsStale(const Table& overworld);
  TileRenderer* tilesOf(const Map& map);
  std::vector<Area> areasInView(const Table& overworld, Point camera, Size view);
  void layZones(const std::vector<Area>& areas, Size view);
  ListOf<Entity> playersInSight() const;  // in online play, with their followers
  bool drawnByPipeline(const Table& overworld, const Table& otherPlayers, Size view);

  Game& game_;
  Clock clock_;
  bool drawing_ = false, releaseIsDue_ = false;
  std::optional<double> drawnAt_;
  std::tuple<std::string, unsigned, unsigned> madeFor_;  // a map, and the revisions of files and colours
  std::map<std::string, Ground> grounds_;
  Figures figures_;
  PaletteZones zones_;
};

}  // namespace kirvane
