#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Value.h"
#include "core/PaletteZone.h"
#include "host/Geometry.h"

namespace kirvane {

class Canvas;
class Game;
class Input;
class Renderer;

// The depths at which a headset shows a battle, from the farthest to the nearest.
enum class BattleLayer { enemy, attack, player, hud };

// Where the controller's ray meets the window.
struct HeadsetRay {
  bool active = false, down = false;
  Point at;  // from 0 to 1 across and down
  bool suppressClick = false;
};

// All that the game asks of a headset and tells it. A port derives its layer from this and installs it before the
// program runs. The answers given here are those of a run without one. Main thread only.
class OpenXR {
 public:
  static void install(std::shared_ptr<OpenXR> layer);  // none takes it away
  static bool installed();
  virtual ~OpenXR() = default;

  // The session.
  virtual void configure(const std::vector<std::string>& /*arguments*/) {}
  virtual void init() {}  // after every boot
  virtual void shutdown() {}
  virtual bool requested() const { return false; }     // for this run
  virtual bool isActive() const { return false; }      // frames go to it now
  virtual bool isQuestBuild() const { return false; }  // the game runs in the headset itself
  virtual bool ownsPacing() const { return false; }
  virtual void applyOptions(const Table& /*options*/) {}
  virtual void setActivityFocused(bool /*focused*/) {}
  virtual void recenter() {}

  // Its controllers. The stick turns with the head only while it walks the world. False while there is no input to
  // take.
  virtual bool syncInput(Input*, double /*seconds*/, bool /*worldMovement*/, bool /*chatOwnsInput*/) { return true; }
  virtual void noteInputDiscontinuity() {}

  // Its pointer, which reaches screens through their pointer members (ui/widgets/VRPointerHooks.h).
  enum class PointerLayer { panel, state, chat };  // the interface, the handheld's own screen, a panel of chat alone
  virtual HeadsetRay pointer() const { return {}; }
  virtual void updatePointer(Game&) {}
  virtual bool chatCaptured() const { return false; }
  virtual void cancelChat(Game&) {}
  virtual void drawPointer(Size, PointerLayer) {}
  virtual void drawScrollbar(int /*scroll*/, int /*total*/, int /*visible*/) {}

  // A frame. Each capture takes the target that is set, and says whether it did.
  virtual bool beginFrame() { return false; }
  virtual void cancelFrame() {}
  virtual bool captureUI(Size, bool /*panel*/) { return false; }
  virtual bool captureBattle(Size) { return false; }
  virtual bool captureBattleLayer(BattleLayer, Size) { return false; }
  virtual void submitFrame(bool /*worldLayers*/) {}
  virtual std::string battleUI() const { return ""; }  // "spatial" gives the status boxes lighter plates

  // A world of its own making, in which the handheld is a thing to look at. It answers a canvas handle, or nothing.
  using Zones = std::optional<PaletteZones>;
  virtual bool hasWorldRenderer() const { return false; }
  virtual Value renderWorld(Renderer&, const Zones&, const Zones& /*worldZones*/, const Canvas& /*device*/) {
    return {};
  }
  virtual void invalidateWorldRenderer() {}
  virtual bool inWorldUI() const { return false; }
  virtual void setInWorldUI(bool) {}

  // Focus or visibility has changed, so what the controllers were doing counts no more.
  void interruptInput(Game& game) {
    cancelChat(game);
    noteInputDiscontinuity();
  }
};

OpenXR& headset();

}  // namespace kirvane
