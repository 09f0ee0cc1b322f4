#pragma once
#include <string>

#include "app/gen1/Notice.h"
#include "base/Value.h"

namespace kirvane {

class Gen1Game;

// The keys that are no buttons of the handheld: quick save and load, the mod manager, speed, colours, tilt, zoom, and
// the display modes of mods. What they change goes into the options file at once.
class Hotkeys {
 public:
  explicit Hotkeys(Gen1Game& game) : game_(game) {}

  bool take(const std::string& key);  // true for each of them, also when it is refused just now
  void zoomStep(int delta);
  void cycleSpeed(int direction);  // of where the player is: map, battle or menu
  void touchSkinHotkey(const std::string& action, bool pressed);

  Notice& notice() { return notice_; }

 private:
  bool takeForDeveloper(const std::string& key);
  void quickSave();
  void toggleManager();
  void holdFastForward(bool held);
  void openSkinMenu();
  void cycleColors();
  void cycleTilt();
  void cycleZoom();
  bool takeForPipeline(const std::string& key);
  void keep(const Value& option, const Value& value);
  bool overworldBusy() const;
  bool roamsFreely() const;

  Gen1Game& game_;
  Notice notice_;
};

}  // namespace kirvane
