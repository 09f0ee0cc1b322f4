#pragma once
#include "display/TiltedGround.h"
#include "world/gen2/picture/BorderFill.h"
#include "world/gen2/picture/Figures.h"

namespace kirvane::gen2 {

// The overworld as it is seen. It reads the world at each draw and needs neither a step nor a script machine, so water
// moves under a menu. Nothing is loaded before the first draw: a world that is never drawn needs no window.
//
// For mods it leaves `camera`, `viewW` and `viewH` on the world's face.
class WorldPicture final : TerrainSource {
 public:
  explicit WorldPicture(World& world) : world_(world), figures_(world) {}

  void draw(Size room, double scale);  // units of the target, and those of them for a pixel of the world
  void release();
  Value terrainAtlasFor(const Table& map) { return terrain_.forMap(*this, map); }  // for whoever paints a map anew

 private:
  struct Layout {
    Size view;  // in pixels of the world
    double scale;
    Point origin;  // of the view, in the room
  };
  std::optional<Tiles> tilesOf(const Table& map) override;
  std::optional<Frame> animatedTile(const Table& map, int tile) override;

  static Layout layOut(Size room, double scale);
  void tickAnimation();
  void forgetWhatIsStale();
  Point aimCamera(Size view);
  Ground* groundOf(const Map& map);
  std::vector<Area> areasInView(Point camera, Size view);
  bool drawnByPipeline(Size room, const Layout& layout);
  void drawWorld(const std::vector<Area>& areas, Size room, const Layout& layout);
  void drawVeils(Size room) const;

  World& world_;
  Figures figures_;
  BorderFill border_;
  std::map<std::string, std::unique_ptr<Ground>> grounds_;  // none for a map whose tiles are missing
  Map drawnMap_;
  std::pair<unsigned, unsigned> madeFor_{};  // the revisions of files and colours
  std::optional<double> drawnAt_;
  Surface canvas_{Surface::inPixels, Filter::nearest};
  std::optional<TiltedGround> tilted_;
  Gen2PipelineTerrain terrain_;
  bool drawing_ = false, releaseIsDue_ = false;
};

}  // namespace kirvane::gen2
