#pragma once
#include "battle/BattleState.h"
#include "battle/picture/EffectRecords.h"
#include "battle/picture/ZoneColors.h"

namespace kirvane {

// A battle at the instant in which it is drawn: what all layers of both layouts go by.
struct BattleMoment {
  // `colorMode`: the background is drawn in greys and coloured afterwards.
  BattleMoment(BattleState& shown, bool colorMode);

  bool enemyStatusShows() const;
  bool playerStatusShows() const;
  bool playerHasMonsterOut() const;  // in a safari and in the demonstration nobody fights for the player
  bool enemyBringsParty() const;     // whose balls the opening shows
  bool messageShows() const;

  void drawFlash(Size surface) const;  // where it stands in for an animation

  BattleState& battle;
  const Table data;
  const Scenery scenery;
  const EffectFields effects;
  const std::string phase;
  const int frame;
  const double slide;  // how far the pictures still have to come in, in pixels
  const Point shake;
  const std::optional<ShadeMap> shades;
  const bool mono;
  const std::optional<ZoneColors> colors;  // only in colour mode
  const bool statusVisible, bottomVisible;
};

}  // namespace kirvane
