#pragma once
#include "base/Value.h"
#include "core/Assets.h"
#include "render/PictureCache.h"

namespace kirvane {

// The two sheets that battles take from the edition's cache as they are, past every mod. None where it is missing.
class FixedSheets {
 public:
  static Image balls() { return at("assets/generated/battle/balls.png"); }
  static Image doll() { return at("assets/generated/sprites/monster.png"); }

 private:
  static Image at(const std::string& path) {
    static PictureCache sheets;
    return sheets.tryGet(path, [&] {
      const Image image = Assets::unshadowedImage(path);
      return image ? image : throw Error("battles go without " + path);
    });
  }
};

}  // namespace kirvane
