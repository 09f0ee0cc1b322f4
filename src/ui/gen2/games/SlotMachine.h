#pragma once
#include "ui/field/slots/Reels.h"
#include "ui/gen2/games/GamePage.h"

namespace kirvane::gen2 {

// Up to three coins are staked, and A stops one reel after the other. The works are those of the first generation.
class SlotMachine : public GamePage {
 public:
  SlotMachine(Game& game, const Table& options);
  void draw() override;

 private:
  struct Reel {
    int pixels = 0;  // how far it has turned
    bool turning = false;
    std::optional<int> restsAt{};
  };
  void perform() override;
  void eachFrame() override;
  bool takeStake();
  void spin();
  void celebrate(const Reels::Win& win);

  void drawReel(int number) const;
  void drawActors() const;

  Reels works_;
  std::array<Reel, Reels::COUNT> reels_;
  std::optional<Reels::Win> win_;
  int stake_ = 0, wonAt_ = 0;
};

}  // namespace kirvane::gen2
