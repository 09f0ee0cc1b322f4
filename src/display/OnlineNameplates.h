#pragma once
#include <optional>
#include <string>

#include "base/Record.h"
#include "host/Geometry.h"

namespace kirvane {

// The name over another player's head in this frame. Pipelines get these records too.
class Nameplate : public Record {
 public:
  using Record::Record;
  Table entity() const { return table("entity"_n); }
  std::string label() const { return get("text"_n).text(); }
  Point foot() const { return {get("footX"_n).number(), get("footY"_n).number()}; }
  Point cellCentre() const { return {get("worldX"_n).number(), get("worldY"_n).number()}; }
  double worldHeight() const { return get("worldHeight"_n).number(); }
};

// Draws the names that online play has stamped on other players' entities: `onlineName`, `onlinePlayerId` and
// `onlineMode`. Each drawing gives the number of plates that it drew; one that doesn't fit whole is left out. Options:
//
//   renderer(plate, centreX, bottomY, width, height)   draws one in our place; false when it hasn't
//   labelScale = 0.5, headProject(plate)               in a projected view: the letters' size, and where a head is
class OnlineNameplates {
 public:
  static constexpr int MAX_GLYPHS = 12, TEXT_HEIGHT = 9, PIPELINE_LABEL_DIVISOR = 2;
  static constexpr int SCREEN_HEAD_LIFT = 22, WORLD_HEAD_HEIGHT = 18;
  static constexpr const char* VOXEL_MOD = "voxel_world";
  using Plates = ListOf<Nameplate>;

  static std::optional<std::string> compactName(const Value& name);  // safe to draw, whoever has sent it
  static Plates collect(const Table& entities);

  static int drawFlat(const Plates& plates, Point camera, Size surface, const Table& options = {});
  static int drawTilt(const Plates& plates, Point camera, Size surface, const Table& options = {});
  // `project(x, y)` takes a pixel of the ground to one of the target, on which a pixel of the world is `scale` wide.
  static int drawProjected(const Plates& plates, const Value& project, double scale, Size surface,
                           const Table& options = {});
  // A `headProject` by the library of the voxel mod, for pipelines that bring none; absent without that mod.
  static Function voxelHeadProjector(const Table& game, const Table& overworld);

  // Adds `nameplates` and `drawNameplates(project, scale, options)` to what a world pipeline is given.
  static void offerTo(Table context, const Plates& plates, const Table& game, const Table& overworld, Size surface);
  static Table face();
};

}  // namespace kirvane
