#pragma once
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"

namespace kirvane {

class GameOwner;

// The keys that are no buttons of the handheld: quick save and load, speed, colours, tilt, zoom and the display modes
// of mods. What they change goes into the options file at once. Each generation says when they count.
class Hotkeys {
 public:
  virtual ~Hotkeys() = default;
  bool take(const std::string& key);  // true for each of them, also when it is refused just now
  bool has(const std::string& key) const;
  virtual void turnWheel(int delta) = 0;
  virtual void cycleSpeed(int direction) = 0;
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

 private:
  void quickSave();
  bool takeForPipeline(const std::string& key);

  GameOwner& owner_;
};

}  // namespace kirvane
