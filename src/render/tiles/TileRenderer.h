#pragma once
#include <array>
#include <memory>

#include "base/Object.h"
#include "core/PaletteZone.h"
#include "host/Geometry.h"
#include "render/tiles/TileMap.h"

namespace kirvane {

// Draws the ground of one map: its tiles with water and flowers moving, the void around it, and tall grass over
// someone's feet. It keeps only the tiles in and around the view, so a map's size costs nothing. The camera is the
// map's pixel at the top left corner of the canvas. Mods find it as a map's `renderer`, and call `rebuild`.
class TileRenderer : public Object {
 public:
  // With the dataset, ADVANCED bakes the map's colours as they are now: after a change of mode or darkness it takes a
  // new renderer. Raises Error when the tileset's picture is missing; needs an open window.
  TileRenderer(TileMap map, const Table& data);
  ~TileRenderer() override;

  void drawBorderFill(Point camera, Size view);  // over the whole view, so before all else
  void drawMapOnly(Point camera, Size view);     // a neighbour
  void draw(Point camera, Size view);            // the map that the player is on

  // The lower tiles of a cell of 16 pixels again, their lightest shade see-through.
  void drawCellBottom(int cx, int cy, Point camera);
  void drawCellBottomRaw(int cx, int cy, Point camera);  // through the caller's shader
  void markCellBottomRedraw(int cx, int cy, Point camera, const ShadePalette& colors);

  bool baked() const;  // its picture has its final colours and wants no zone
  void rebuild();      // after a block or the tileset's animation has changed
  void release();      // it is never drawn again

  // What lies beyond the edge of outdoor maps, by the ids that the option `voidFill` holds.
  static constexpr std::array<std::string_view, 3> VOID_FILLS{"trees", "water", "black"};
  static std::string_view voidFill();
  static void setVoidFill(std::string_view mode);  // an unknown one means "trees"
  static std::string_view cycleVoidFill();
  static std::string_view voidFillLabel(std::string_view mode = voidFill());
  static void applyOptions(const Table& options);

 private:
  struct Layers;
  static const ObjectClass& type();
  Layers& layers() const;
  void drawBody(Point camera, Size view, int ring);
  template <class Each>
  void eachBottomTile(int cx, int cy, Each each) const;
  TileMap map_;
  std::unique_ptr<Layers> layers_;  // none once released
};

}  // namespace kirvane
