/*
 * Shows a single letter on its stationery until A or B is pressed; the entry's type picks the
 * paper, the colours and where the author's name goes.
 */
#include "ui/gen2/mail/MailRead.h"

#include "ui/gen2/Chrome.h"
#include "ui/gen2/mail/Stationery.h"

namespace kirvane::gen2 {

namespace {

// Places in Stationery's list of designs, counted from 0, so they depend on its order: 3 is the
// stripes of the post, 6 the carved eye.
constexpr int POSTCARD_PAPER = 3, RUNE_PAPER = 6;

}  // namespace

MailRead::MailRead(Game& game, const Table& options) : Page(game, options) {
  // On other papers, or without a species, carrier_ stays the default picture, which draw goes
  // through all the same.
  if (const auto species = letter().species(); species && stationery() == POSTCARD_PAPER)
    carrier_ = MonPicture::ofSpecies(game.data(), *species, "summary", {});
}

void MailRead::update(double) {
  if (pressedAOrB()) tell("onClose"_n);
}

Rgb MailRead::paper() const {
  return GbcPalette::color(Stationery::colors(stationery()), 0);
}

void MailRead::draw() {
  const int kind = stationery();
  const ShadePalette colors = Stationery::colors(kind);
  Stationery::draw(kind);
  carrier_.draw(carrier_.standingIn({12, 77}), true);
  const Mail::Lines lines = Mail::lines(letter());
  Chrome::print(lines.top, 2, 7, colors);
  Chrome::print(lines.bottom, 2, 9, colors);
  Chrome::print(letter().author(), kind == POSTCARD_PAPER ? 8 : kind == RUNE_PAPER ? 6 : 5, 14, colors);
}

}  // namespace kirvane::gen2
