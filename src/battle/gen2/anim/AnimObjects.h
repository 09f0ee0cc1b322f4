#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "battle/gen2/anim/AnimEnv.h"

namespace kirvane::gen2 {

class AnimObjects;
struct AnimObject;
using Motion = void (*)(AnimObjects& pool, AnimObject& it);

// Every number is a byte, and the motions rely on its wrapping. It stands at (x - 8, y - 16) on the screen.
struct AnimObject {
  uint8_t index = 0;  // by which scripts find it; 0 for a free one
  uint8_t oamFlags = 0, fixY = 0, framesetId = 0, tileId = 0;
  uint8_t x = 0, y = 0, xOffset = 0, yOffset = 0;
  uint8_t param = 0, duration = 0, frame = 0xFF;
  uint8_t jt = 0;  // its phase
  uint8_t var1 = 0, var2 = 0;
  Motion func = nullptr;
  std::string palette{}, objectId{};

  void reinit(int frameset) { framesetId = frameset, duration = 0, frame = 0xFF; }
  void deinit() { index = 0; }  // it is still drawn in this frame
};

struct AnimSprite {
  uint8_t y, x, tile, attr;
  std::string palette;
};

// The ten objects of a battle animation. Each frame moves them, walks their framesets and lists their sprites.
class AnimObjects {
 public:
  static constexpr int NUM_STRUCTS = 10, OAM_LIMIT = 40;
  static constexpr uint8_t OAM_PRIO = 0x80, OAM_YFLIP = 0x40, OAM_XFLIP = 0x20, OAM_PAL1 = 0x10, FIX_COORDS = 0x01;
  using TileLookup = std::function<int(const std::string& sheet)>;
  // The lines on which the vertical scroll is the background pool's.
  struct LineWindow {
    uint8_t first, last;
  };

  AnimObjects(Table data, const Table& constants, const AnimEnv& shared);
  void clear();
  void clearObjs();  // the first seven only, as on the cartridge
  // Null when the object is unknown or all ten are in use.
  AnimObject* queue(const Value& objectId, int x, int y, int param, const TileLookup& tileOffsetFor = {});
  AnimObject* findByIndex(int index);
  int activeCount() const;
  int framesetId(std::string_view name) const;  // raises for one that the constants lack
  const std::vector<AnimSprite>& playFrame();   // raises for a frameset that never yields a frame

  const AnimEnv& env;
  std::array<AnimObject, NUM_STRUCTS> structs{};
  std::vector<AnimSprite> oam{};
  // Motions leave these for the view.
  std::optional<uint8_t> obp0{};
  std::optional<LineWindow> lyOverride{};

 private:
  struct Placing {
    uint8_t flags, x, y;
  };
  std::optional<int> numberOfFrameset(const Value& name) const;
  Table getFrame(AnimObject& it) const;  // the row of its frameset that counts now; absent for none
  Placing initBuffer(const AnimObject& it) const;
  bool updateOam(AnimObject& it);  // true once the list is full

  Table data_, objectOrder_, framesetOrder_;
  uint8_t lastIndex_ = 0;
};

}  // namespace kirvane::gen2
