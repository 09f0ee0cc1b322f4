#pragma once
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"

namespace kirvane {

class GameOwner;

// The keys that are no buttons of the handheld: quick save and load, speed, colours, tilt, zoom, the display modes of
// mods, and a skin's hotkeys. What they change goes into the options file at once. Each generation says when they
// count.
class Hotkeys {
 public:
  virtual ~Hotkeys() = default;
  bool take(const std::string& key);  // true for each of them, also when it is refused just now
  bool has(const std::string& key) const;
  virtual void turnWheel(int delta) = 0;
  virtual void cycleSpeed(int direction) = 0;
  void touchSkinHotkey(const std::string& action, bool pressed);
  struct Gate {
    Table top, overworld;
  };
  virtual Gate pipelineGate() const = 0;  // by which a mod's display mode may be switched

 protected:
  explicit Hotkeys(GameOwner& owner);
  void keep(const Value& option, const Value& value);

  std::map<std::string, std::function<void()>> keys_;                                // a generation adds its own
  virtual bool counts(const std::string& key) const { return keys_.contains(key); }  // or else it is anybody's
  virtual bool maySaveNow() const = 0;
  virtual void quickLoad() = 0;
  virtual void cycleColors() = 0;
  virtual void cycleTilt() = 0;
  virtual Table buildOptionsMenu() = 0;

 private:
  void quickSave();
  void holdFastForward(bool held);
  void openSkinMenu();
  bool takeForPipeline(const std::string& key);

  GameOwner& owner_;
  bool fastForwardHeld_ = false;
};

}  // namespace kirvane
