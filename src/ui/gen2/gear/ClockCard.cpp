#include "core/gen2/Clock.h"
#include "ui/gen2/gear/Dozirive.h"
#include "ui/gen2/show/TimeText.h"

namespace kirvane::gen2 {

namespace {

// Under the time, a needle wanders along the sky from midnight to midnight.
class ClockCard : public GearCard {
 public:
  using GearCard::GearCard;

  void draw() const override {
    constexpr double SKY_LEFT = 16, SKY_WIDTH = 128;
    const Save save = Context(gear.game()).save();  // whatever save is shown: a game server tells the time of this one
    const ShadePalette& colors = gear.art().caseColors();
    gear.art().drawCard("clock"_n);
    gear.art().drawHeader(Clock::daytimeLabel(Clock::hour(save)));
    Chrome::printCentered(Clock::weekdayName(Clock::weekday(save) + 1).value_or(""), 10, 3.5, colors);
    {
      const Graphics::Scope scope;
      Graphics::scale(2, 2);
      Chrome::printCentered(timeText(Clock::hour(save), Clock::minute(save)), 5, 2.75, colors);
    }
    gear.art().drawMark(GearArt::NEEDLE,
                        {SKY_LEFT - 3 + SKY_WIDTH * Clock::minutes(save) / Clock::MINUTES_PER_DAY, 73});
    Chrome::dialogue(Strings::get("LEFT, RIGHT: cards\nB: put it away"), colors);
  }
};

}  // namespace

std::unique_ptr<GearCard> makeClockCard(Dozirive& gear) {
  return std::make_unique<ClockCard>(gear);
}

}  // namespace kirvane::gen2
