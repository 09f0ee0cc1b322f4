/*
 * Shows one card of the gear at a time and shares out the buttons: a busy card gets them first,
 * then B closes, left and right change the tab, and what is left goes to the card. A map on its
 * own is a single tab, so left and right reach its card too.
 */
#include "ui/gen2/gear/Dozirive.h"

#include "kirvane/gen2/Equipment.h"

namespace kirvane::gen2 {

Dozirive::Dozirive(Game& game, const Table& options)
    : Page(game, options),
      map_(game, save(), options.get("currentLandmark"_n)),
      hasTabs_(!is("townMap"_n) && !is("fly"_n)) {
  // The first card counts as open from the start and gets no open() until the player comes back to
  // it, so it must set itself up when made; map_ is made before it and can be used.
  tabs_.push_back({0, hasTabs_ ? makeClockCard(*this) : is("fly"_n) ? makeFlyPicker(*this) : makeWallMap(*this)});
  if (!hasTabs_) return;
  if (save().engineFlag(ENGINE_MAP_CARD)) tabs_.push_back({1, makeMapCard(*this)});
  if (save().engineFlag(ENGINE_PHONE_CARD)) tabs_.push_back({2, makePhoneCard(*this)});
  if (save().engineFlag(ENGINE_RADIO_CARD)) tabs_.push_back({3, makeRadioCard(*this)});
}

void Dozirive::closeCard() {
  if (std::exchange(cardIsOpen_, false)) card().close();
}

void Dozirive::exit() {
  closeCard();
}

void Dozirive::update(double) {
  frame_++;
  if (card().busy()) return card().update();
  if (pressed(Button::b)) {
    beep();
    tell("onClose"_n);
    return;
  }
  const int next = open_ + pressed(Button::right) - pressed(Button::left);
  if (next == open_ || next < 0 || next >= std::ssize(tabs_)) return card().update();
  beep();
  // Has to come before open_ changes, as card() goes by it.
  closeCard();
  open_ = next;
  cardIsOpen_ = true;
  card().open();
}

void Dozirive::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(GbcPalette::color(art().caseColors(), 3)));
}

void Dozirive::draw() {
  constexpr int FIRST_TAB_TILE = 0x30, SHEET_ACROSS = 16;
  card().draw();
  if (!hasTabs_) return;
  for (const Tab& tab : tabs_) {
    for (int part = 0; part < 4; part++)
      art().drawTile(FIRST_TAB_TILE + 2 * tab.icon + part % 2 + part / 2 * SHEET_ACROSS, 2 * tab.icon + part % 2,
                     part / 2);
  }
  art().drawMark(GearArt::OPEN_TAB, {16. * tabs_[open_].icon, 12});
}

}  // namespace kirvane::gen2
