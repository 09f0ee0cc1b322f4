#pragma once
#include "ui/field/slots/Reels.h"
#include "ui/widgets/Page.h"

namespace kirvane {

// A game for the coins of the player's case. Up and down choose the `bet`, A plays it and stops the reels one by one, B
// gets up; so does whoever has no coin left. Options: `lucky` for better odds, and `onDone`. Its `phase` is "betting",
// "spinning", "paying" or "broke".
//
// It is drawn from the dataset's `field.slotCabinet` (TilePlan.h), whose letters o and O are a lamp that is off and on.
class SlotMachine : public Page {
 public:
  enum class Phase { betting, spinning, paying, broke };

  SlotMachine(Game& game, const Table& options);
  void update(double) override;
  void draw() override;
  std::optional<PaletteZones> sgbPalettes(Game& game) override;

 private:
  struct Reel {
    int offset = 0;           // in pixels
    std::optional<int> rest;  // none while it turns freely
    bool isStill() const { return rest == offset; }
  };

  Phase phase() const;
  void begin(Phase phase);
  int coins() const;
  int bet() const;
  void takeBet();
  void spin();
  void settle();
  void countOut();
  std::string message() const;

  // SlotMachineDrawing.cpp
  void drawReel(int number) const;
  void drawWinningLine() const;
  void drawLamps() const;
  void drawPrizes() const;
  void drawSymbol(int symbol, Point at, const Rect& within) const;

  static constexpr int SYMBOL = 16;  // in pixels
  Reels works_;
  std::array<Reel, Reels::COUNT> reels_{{{0, 0}, {2 * SYMBOL, 2 * SYMBOL}, {4 * SYMBOL, 4 * SYMBOL}}};
  int uncounted_ = 0;  // of a prize: in the case already, but not yet on the counter
  unsigned steps_ = 0;
  bool played_ = false;
};

}  // namespace kirvane
