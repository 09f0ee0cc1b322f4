/*
 * Builds the parts that show one battle, marks the battle's face with the fields it is known by,
 * and hands drawing, palette zones and release on to those parts. The animation player is made
 * only if the data has animations, so `release` has to test for it, while the frame is made with
 * the object.
 */
#include "battle/picture/Presentation.h"

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/picture/AnimPlayer.h"
#include "battle/picture/BattleFrame.h"
#include "battle/picture/WideBattle.h"

namespace kirvane {

Presentation::Presentation(BattleState& battle, const Table& data)
    : effects_(battle),
      sendOuts_(battle),
      alarm_(battle),
      layout_(battle),
      frame_(std::make_unique<BattleFrame>(battle)) {
  constexpr double BG_WORLD_DIM = 0.55;  // the veil over the map round a battle
  with(battle.face(), {{"isOpaque"_n, true},
                       {"isBattle"_n, true},
                       {"isBattleState"_n, true},
                       {"isBattle3D"_n, true},
                       {"letterboxWhite"_n, true},
                       {"holdsUIAnchors"_n, true},
                       {"BG_WORLD_DIM"_n, BG_WORLD_DIM}});
  if (const Table animations = data.table("battle_anims"_n); !animations.absent())
    animPlayer_ = std::make_unique<AnimPlayer>(animations);
}

// Defined here because the owning pointers need the full `AnimPlayer` and `BattleFrame` types,
// which the header only declares.
Presentation::~Presentation() = default;

void Presentation::draw() {
  frame_->draw();
}

std::optional<PaletteZones> Presentation::zones() const {
  return layout_.wideLayout() ? std::optional(WideBattle::zones()) : std::nullopt;
}

void Presentation::release() {
  LowHealthAlarm::silence();
  frame_->release();
  if (animPlayer_) animPlayer_->release();
}

}  // namespace kirvane
