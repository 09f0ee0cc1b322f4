#pragma once
#include <span>

#include "kirvane/Monster.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"
#include "ui/widgets/Sheet.h"

namespace kirvane {

// The film of a trade that has been made: one monster goes down the cable, and the other comes back. No button counts.
// At its end it leaves the stack and calls `onDone`. Options, which become fields of its face:
//
//   sent, received          the monsters
//   playerOt, playerOtId    whose the one is that goes
//   enemyName, enemyOtId    whose the one is that comes
//
// How far it is stands in `beat`, counted from 1, and `frame`.
class TradeAnim : public Page {
 public:
  TradeAnim(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  enum class Scene { portrait, vanishing, plug, cable };
  struct Beat;
  static std::span<const Beat> script();
  const Beat& beat() const;
  int frame() const;
  double progress() const;  // of the beat, from 0 to 1; backwards for the monster that comes
  Monster monster() const;  // whom the beat is about
  Sheet art(const Name& key, Size cell = {8, 8}) const;
  std::string line() const;

  void drawPortrait() const;
  void drawVanishing() const;
  void drawPlug() const;
  void drawCable() const;
  void drawHandheld(double x, const Value& owner) const;
  void drawBubble(Point middle) const;

  Portrait sent_, received_;
};

}  // namespace kirvane
