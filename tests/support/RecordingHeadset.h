/*
 * Stands in for the headset of the running program and keeps a trail of what is asked of it. Calls
 * without a result append a word or two to one text, which a test takes and empties. Surfaces that
 * are captured are kept as pictures under their names. The public fields set what the headset
 * answers, so a test changes them before it draws a frame.
 */
#pragma once
#include <map>

#include "base/text/Format.h"
#include "display/headset/OpenXR.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

// A headset that keeps what it is handed and tells what it was asked, until the test ends.
class RecordingHeadset : public OpenXR {
 public:
  RecordingHeadset() {
    // The test owns this object, often on its stack, so the shared pointer must not delete it.
    install(std::shared_ptr<OpenXR>(this, [](OpenXR*) {}));
  }
  ~RecordingHeadset() override { install({}); }
  std::string told() { return std::exchange(told_, ""); }  // since the last time, with "; " between

  bool active = true, standalone = false, inWorld = false, takesInput = true, takesFrames = true;
  std::string refuses;  // the name of a surface
  std::optional<Value> world;
  HeadsetRay ray;
  std::map<std::string, PixelData> surfaces;  // "panel", "field", "device" and the four depths

  bool requested() const override { return true; }
  bool isActive() const override { return active; }
  bool isQuestBuild() const override { return standalone; }
  bool inWorldUI() const override { return inWorld; }
  HeadsetRay pointer() const override { return ray; }
  std::string battleUI() const override { return "spatial"; }

  void init() override { tell("init"); }
  void recenter() override { tell("recenter"); }
  void applyOptions(const Table&) override { tell("options"); }
  void setActivityFocused(bool focused) override { tell(formatText("focused %s", focused)); }
  void noteInputDiscontinuity() override { tell("interrupted"); }
  void cancelChat(Game&) override { tell("cancel chat"); }
  void cancelFrame() override { tell("cancel frame"); }
  bool syncInput(Input* input, double, bool worldMovement, bool) override {
    tell(!input ? "sync launcher" : worldMovement ? "sync world" : "sync screen");
    return takesInput;
  }
  void drawPointer(Size size, PointerLayer layer) override {
    tell(formatText("pointer %d on %dx%d", static_cast<int>(layer), size.width, size.height));
  }
  void drawScrollbar(int scroll, int total, int visible) override {
    tell(formatText("bar %d %d %d", scroll, total, visible));
  }

  // Noted even when the frame is then declined.
  bool beginFrame() override { return tell("begin"), takesFrames; }
  bool captureUI(Size, bool) override { return take("panel"); }
  bool captureBattle(Size) override { return take("field"); }
  bool captureBattleLayer(BattleLayer layer, Size) override {
    // Indexed by the layer's number, so these names must stand in the order of BattleLayer.
    return take(std::array{"enemy", "attack", "player", "hud"}[static_cast<size_t>(layer)]);
  }
  void submitFrame(bool worldLayers) override { tell(worldLayers ? "submit layers" : "submit"); }
  bool hasWorldRenderer() const override { return world.has_value(); }
  // Dereferences the world that was set; hasWorldRenderer says whether there is one.
  Value renderWorld(Renderer&, const Zones&, const Zones&, const Canvas& device) override {
    surfaces["device"] = device.read();
    return *world;
  }

 private:
  void tell(const std::string& what) { told_ += (told_.empty() ? "" : "; ") + what; }
  // The picture is kept before the answer is worked out, so a refused surface is still found among
  // the surfaces. It comes from the current target, or from the window when none is set.
  bool take(const std::string& name) {
    tell(name);
    surfaces[name] = Graphics::target() ? Graphics::target().read() : Graphics::readWindow();
    return name != refuses;
  }
  std::string told_;
};

}  // namespace kirvane
