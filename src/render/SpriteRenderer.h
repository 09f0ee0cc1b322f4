#pragma once
#include "base/Object.h"
#include "core/Direction.h"
#include "render/color/PaletteFX.h"

namespace kirvane {

// How someone stands in this frame.
struct Pose {
  Direction facing = Direction::down;
  bool walking = false;    // in the middle of a step
  bool stepFlip = false;   // on the other foot
  bool topHalf = false;    // without the lowest row of tiles, in whose place the caller draws one of its own
  bool forceFlip = false;  // mirrored, whatever the frame
  std::optional<int> frameOverride;
};

// Draws one person or thing of a map from its sprite sheet: picks the frame, mirrors it, stands it on its cell and
// dresses it in the colours of the mode. Render pipelines read the same frames from its face: `def`, `seed`, `image`,
// `frames`, the sizes and the anchor, the geometry methods and `resolveImage`.
class SpriteRenderer : public Object {
 public:
  static constexpr int DEFAULT_FRAME_WIDTH = 16, DEFAULT_FRAME_HEIGHT = 16;
  static constexpr Point GROUND{8, 12};  // where in its cell someone stands

  // From a record of the dataset's `sprites`. The seed is any text that stays the same for this person. Raises Error
  // when the sheet is missing; needs an open window.
  SpriteRenderer(const Table& def, std::string seed);
  Table def() const { return face().table("def"_n); }
  Size frameSize() const { return size_; }

  struct Frame {
    int number = 0;
    bool mirror = false;
    bool operator==(const Frame&) const = default;
  };
  Frame frameOf(const Pose& pose) const;
  Rect quad(int frame) const;  // of the nearest frame that the sheet has
  // The frame's top left corner, for someone whose cell begins at this pixel of the map.
  Point getScreenOrigin(Point at, Point camera) const;

  void draw(Point at, Point camera, const Pose& pose) const;
  // Another picture in this sprite's colours, at a place on the canvas.
  void drawTile(const std::string& path, Point at, bool flip = false, const std::optional<Rect>& quad = {}) const;
  Image resolveImage() const;  // the sheet as it is coloured now, for those who draw it themselves

  // The second generation's world chooses the colours itself. Each set of them needs a group of its own.
  void setObjPalette(const ShadePalette& colors, const std::string& group = "gen2");
  ObjectPalette gen2Obp() const;  // those, as they draw now

  // Any grey picture in an object palette: its lightest shade see-through. Baked once for each path and group.
  static Image obpImage(const std::string& path, const ObjectPalette& palette);
  static void invalidate();

 private:
  struct Look;
  static const ObjectClass& type();
  const std::optional<ObjectPalette>& ownPalette() const;
  Look lookOf(const std::string& path, const Image& plain) const;
  void blit(const Look& look, const Rect& part, Point at, bool mirror) const;
  Value resolvedHandle();
  void setObjPaletteForMods(const Value& colors, const Value& group);
  Table getFrameGeometry(const Value& frame) const;
  Table getPoseGeometry(const Values& arguments) const;

  std::string path_, seed_;
  Image sheet_;
  Value resolved_;  // the handle that mods were given last
  int frameCount_ = 1;
  Size size_;
  Point anchor_;
  bool walker_ = false, trueColor_ = false;
  std::optional<ObjectPalette> given_;
  // Finding it takes several look-ups in the palette tables, so it is kept until the colours change.
  mutable std::optional<ObjectPalette> ownPalette_;
  mutable std::optional<unsigned> ownPaletteAt_;
};

}  // namespace kirvane
