#pragma once
#include <memory>
#include <optional>

#include "base/Object.h"
#include "battle/picture/BattleEffects.h"
#include "battle/picture/BattleLayout.h"
#include "battle/picture/LowHealthAlarm.h"
#include "battle/picture/SendOuts.h"
#include "core/PaletteZone.h"

namespace kirvane {

class AnimPlayer;
class BattleFrame;

// All that is seen and heard of one battle, which owns this. It knows no rules: it shows what the battle's fields and
// queue say. Making it sets the flags by which the stack and the frame know a battle.
class Presentation {
 public:
  Presentation(BattleState& battle, const Table& data);
  ~Presentation();
  // The methods of a battle's face that forward to here, with those of every screen: the base of the battle's class.
  static const ObjectClass& type();

  // What moves with the logic step.
  AnimPlayer* animPlayer() const { return animPlayer_.get(); }  // null when the dataset has no animations
  BattleEffects& effects() { return effects_; }
  SendOuts& sendOuts() { return sendOuts_; }
  LowHealthAlarm& alarm() { return alarm_; }

  // What only reads.
  const BattleLayout& layout() const { return layout_; }
  BattleFrame& frame() { return *frame_; }
  void draw();
  std::optional<PaletteZones> zones() const;  // none in the classic layout, which colours itself

  void release();  // when the battle leaves the stack: the alarm stops, canvases and tile sheets are freed

 private:
  std::unique_ptr<AnimPlayer> animPlayer_;
  BattleEffects effects_;
  SendOuts sendOuts_;
  LowHealthAlarm alarm_;
  BattleLayout layout_;
  std::unique_ptr<BattleFrame> frame_;
};

}  // namespace kirvane
