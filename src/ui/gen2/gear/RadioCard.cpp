/*
 * Turns the dial of the gear's radio, with a Radio that lives only from the first turn until the
 * card closes. place_ is the position on the dial: 0 lies below the first station, and any other
 * is one above the index in stations_. It is above 0 only while radio_ exists, which draw relies
 * on.
 */
#include <algorithm>

#include "core/Game.h"
#include "core/Strings.h"
#include "kirvane/gen2/Equipment.h"
#include "ui/gen2/gear/Dozirive.h"
#include "ui/gen2/gear/Radio.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

// Up and down go from station to station. It opens below the first, where the map's song is left alone.
class RadioCard : public GearCard {
 public:
  explicit RadioCard(Dozirive& gear) : GearCard(gear), stations_(Radio::stations(gear.game().data())) {
    // Taken before the far stations are dropped, so the scale is the same with or without the
    // second card. With 5 as the highest, channel 4 puts the needle at 16 - 3 + 128 * 4 / 5 =
    // 115.4. The 1 for an empty list avoids a division by zero.
    highest_ = stations_.empty() ? 1 : stations_.back().channel;
    if (!gear.save().engineFlag(ENGINE_FAR_RADIO_CARD)) std::erase_if(stations_, Radio::isFar);
  }

  void close() override {
    if (radio_) radio_->switchOff();
    radio_.reset();
    place_ = 0;
  }

  void update() override {
    // Going back down to place 0 tunes channel 0, which no station can have, so static is heard
    // there.
    const int place = std::clamp<int>(place_ - gear.pressedDown(), 0, stations_.size());
    if (place != place_) {
      place_ = place;
      if (!radio_) radio_ = std::make_shared<Radio>(gear.game(), gear.save());
      // A mod that hears of a new day may close the card, here and below.
      std::shared_ptr(radio_)->tune(channel());
    }
    // The copy keeps the Radio alive through its own update, even if close resets radio_
    // meanwhile.
    if (const auto radio = radio_) radio->update();
  }

  void draw() const override {
    constexpr double SCALE_LEFT = 16, SCALE_WIDTH = 128;
    const ShadePalette& colors = gear.art().caseColors();
    gear.art().drawCard("radio"_n);
    gear.art().drawHeader(Strings::get("RADIO"));
    gear.art().drawMark(GearArt::NEEDLE, {SCALE_LEFT - 3 + SCALE_WIDTH * channel() / highest_, 25});
    if (place_ > 0) {
      Chrome::print(Strings::get("CHANNEL %d", channel()), 7, 6.875, colors);
      Chrome::print(cutToColumns(radio_->station().name, 12), 7, 8.125, colors);
    }
    radio_ ? radio_->draw(colors) : Chrome::dialogue(Strings::get("UP and DOWN turn\nthe dial."), colors);
  }

 private:
  int channel() const { return place_ > 0 ? stations_[place_ - 1].channel : 0; }

  std::vector<Radio::Station> stations_;
  std::shared_ptr<Radio> radio_;
  int place_ = 0, highest_;
};

}  // namespace

std::unique_ptr<GearCard> makeRadioCard(Dozirive& gear) {
  return std::make_unique<RadioCard>(gear);
}

}  // namespace kirvane::gen2
