#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/Object.h"
#include "display/TiltedGround.h"
#include "display/UIAnchor.h"
#include "display/WorldLayout.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

class Game;
class HeadsetCapture;

// What the game works out from its whole stack before each frame.
struct FrameFlags {
  bool uiFill = false;              // the interface fills the view, at a scale that need not be whole
  std::optional<double> battleDim;  // the veil round a battle over the live map
  bool extendedWorldBand = false;   // paper behind the interface, from the top of the view to its bottom
  bool uiWorldHold = false;         // a world is the backdrop, also in a frame that doesn't draw it
  bool uiCentered = false;          // the interface neither docks to the edges nor follows the zoom
  bool uiAnchorHold = false;        // a screen composes its own picture, so nothing docks
  Table vrBattleState;              // the battle that a headset shows in depths
};

// Holds the canvases that a first-generation frame is drawn into, and composes them into the window. Screens draw in
// four greys into the interface canvas; the overworld draws its map into a world canvas that fills the view.
//
//   GameViewport::begin(1);
//   renderer.setUISize(160, 144);
//   renderer.setFlags(flags);
//   renderer.beginFrame(overworldIsTheBase);
//   ... the screens draw ...
//   renderer.endFrame(zones, worldZones);
//   GameViewport::finish(game);
//
// The flags and this frame's veils are fields of its face, which mods read and write as well. The methods on its face
// (RendererFace.cpp) are theirs to replace, and then the engine gets their answers too, as far as it can use them.
class Renderer : public Object {
 public:
  static constexpr int WIDTH = CLASSIC_SCREEN.width, HEIGHT = CLASSIC_SCREEN.height;
  static constexpr int MAX_UI_WIDTH = 640, MAX_UI_HEIGHT = 576;
  static constexpr int UPRIGHT_MARGIN = WorldLayout::UPRIGHT_MARGIN;

  explicit Renderer(const Surface::Maker& make = Surface::inPixels);
  ~Renderer() override;
  // At each boot. The game's screens and dataset decide the colour round the picture; without a game it is black.
  void init(const Game* game = nullptr);
  void releaseCanvases();  // at the end of a session
  // Starts again from a bare interface canvas, so that a headset's scene and the flat one never need memory together.
  void resetVRTransition();

  // All of these measure the window anew.
  int fitScale() const;     // whole framebuffer pixels for each game pixel
  int uiScale() const;      // the same for the interface, which steps down over a zoomed-out world
  Point drawScale() const;  // window units for each game pixel
  FrameRects frameRects() const;
  Size worldViewSize() const { return worldLayout().size; }
  // Whether the world lies in perspective. Ask this and not Tilt: the graphics card may have no room for it.
  bool tilted() const { return worldLayout().tilted; }

  Size uiSize() const;
  void setUISize(double width, double height);  // any size out of bounds means the classic one
  FrameFlags flags() const;
  void setFlags(const FrameFlags& flags);

  // Makes the interface canvas the target, transparent or white.
  void beginFrame(bool transparent);
  // Makes the world canvas the target and gives its size, which holds until the frame ends: set the camera after this.
  Size beginWorldPass();
  void endWorldPass();
  bool worldActive() const { return world_.has_value(); }
  // Inside the world pass, while it is tilted: for what stands, in its own colours and at Tilt::groundPoint.
  void beginUprightPass();
  void endUprightPass();
  // For the boxes that a wide battle docks to the edges. Gives the target to go back to.
  Canvas beginBattleHUDPass();
  void endBattleHUDPass(const Canvas& previous = {});

  // What screens ask of this frame while they draw.
  void setUIAnchor(const Rect& region, Anchor anchor);
  void setBattleUIAnchor(const Rect& region, Anchor anchor);
  // A pipeline's picture of the world, in window pixels. False, and none, for what is no canvas.
  bool setWorldOverride(const Value& canvas);
  void setWorldFade(const Color& veil);            // over the world and under the interface
  void setScreenVeil(double shade, double alpha);  // over everything: 0 is black, 1 white
  void setBattleWipe(const std::string& style, double progress);

  // Absent world zones fall back to those of the interface; empty ones don't. Leaves the game viewport as the target.
  FrameGeometry endFrame(std::optional<PaletteZones> zones, std::optional<PaletteZones> worldZones = std::nullopt);

  const Canvas& canvas() const { return ui_.canvas(); }
  const Canvas& worldCanvas() const { return worldSurface_.canvas(); }
  const Canvas& uprightCanvas() const { return upright_.canvas(); }

  std::function<void(Size)> vrChat;  // draws the chat window onto a headset's panel of this size, while there is one

 private:
  friend class Composition;
  friend class HeadsetCapture;
  static const ObjectClass& type();
  static Function clipToViewForMods();
  WorldLayout::Room worldRoom() const { return {DisplayMetrics::measure(), uiSize(), fitScale()}; }
  WorldLayout worldLayout() const;
  void reserve(const WorldLayout& layout);
  void showSurfaces();
  void closePasses();
  void blitCanvas(const ZoneBlit& blit, const Canvas& source, const std::optional<PaletteZones>& zones);
  std::optional<int> scaleByMod(const Name& method) const;
  std::optional<Size> sizeByMod(const Name& method, Size least, Size most) const;

  Surface ui_, battleHUD_, worldSurface_, upright_, present_;
  TiltedGround ground_;
  std::unique_ptr<HeadsetCapture> headset_;
  Size uiSize_ = CLASSIC_SCREEN;
  Table game_;
  std::optional<WorldLayout> world_;  // of this frame's world pass
  std::optional<Size> refused_;       // the smallest world that the graphics card had no room for
  bool uprightActive_ = false;
  Transform beforeUpright_;
  std::vector<UIAnchor> anchors_;
};

}  // namespace kirvane
