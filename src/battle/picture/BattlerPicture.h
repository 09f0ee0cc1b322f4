#pragma once
#include "battle/picture/BattleMoment.h"
#include "battle/picture/BattlePictures.h"

namespace kirvane {

// Draws who stands on each side of the classic screen: a trainer, or a monster with all that happens to its picture.
class BattlerPicture {
 public:
  enum class Ground {
    classic,
    grayCanvas,  // in with the background, which is coloured afterwards
    wideRegion,  // which has a clip of its own
  };

  BattlerPicture(const BattleMoment& now, Ground ground, Point shake = {})
      : now_(now), ground_(ground), shake_(shake) {}

  enum class Sides { both, enemy, player };
  void drawPicsLayer(Sides sides = Sides::both) const;  // but not over the move menus
  void drawEnemySide() const;
  void drawPlayerSide() const;

 private:
  using Picture = BattlePictures::Picture;
  Picture picImage(const Value& handle) const;  // the variant that this frame shows
  bool fxHidden(const Battler& battler) const;
  void drawBattlerPic(const Battler& battler, const Image& image, Point at, double scale) const;
  void drawInMotion(const Battler& battler, const Image& image, Point at, double scale) const;
  void drawSubstituteDoll(const Battler& battler) const;
  void drawMinimizedBlob(const Battler& battler, Point at) const;

  const BattleMoment& now_;
  Ground ground_;
  Point shake_;
};

}  // namespace kirvane
