/*
 * Shows who holds the rights: a studio's own lines if there are any, else the cartridge's notice
 * in pictures, else plain words. The years are drawn through a callback, so that a caller can put
 * its own drawing in their place. `drawYears` is the usual one.
 */
#include "ui/opening/CopyrightCard.h"

#include <span>

#include "core/GameVersion.h"
#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

// The strip holds each piece of the years once.
constexpr int YEARS[] = {0, 1, 2, 1, 3, 1, 4};
constexpr int THIRD_EDITION_YEARS[] = {0, 1, 2, 3, 1, 2};

void writeHolders() {
  Graphics::setColor(BLACK);
  Font::draw(Strings::get("Ostrevan"), 80, 56);
  Font::draw(Strings::get("Practice"), 80, 72);
  Font::draw(Strings::get("Harbek inc."), 16, 88);
}

}  // namespace

CopyrightCard::CopyrightCard(const Table& title, const Table& otherMaker)
    : strip_(moviePicture(title.table("copyright"_n), "assets/generated/title/copyright.png")),
      maker_(moviePicture(title.table("harbekInc"_n), "assets/generated/title/harbek_inc.png")),
      thirdEdition_(GameVersion::isCorsel() || title.get("layout"_n).text() == "corsel_bramblit") {
  // The other record is a fallback, read when the title's has given no picture.
  if (!maker_) maker_ = moviePicture(otherMaker);
  if (thirdEdition_) nine_ = moviePicture(title.table("nine"_n), "assets/generated/title/nine.png");
}

void CopyrightCard::drawTiles(int first, int count, Point at) const {
  if (strip_) Graphics::draw(strip_, {8.0 * first, 0, 8.0 * count, 8}, {at.x, at.y});
}

void CopyrightCard::drawYears(Point at) const {
  // The two lists differ in length, so one is made a span to give both branches a common type.
  for (const int tile : thirdEdition_ ? std::span<const int>(THIRD_EDITION_YEARS) : YEARS) {
    drawTiles(tile, 1, at);
    at.x += 8;
  }
  // `at` now stands behind the last tile: six tiles from x 16 put this at 64.
  show(nine_, at);
}

void CopyrightCard::draw(const Table& studio, const std::function<void(Point)>& years) const {
  const Value card = studio.get("card"_n), credit = studio.get("credit"_n);
  if (card.truthy() || credit.truthy()) {
    writeCentred(card.text(), 64);
    writeCentred(credit.text(), 80);
  } else if (strip_ && maker_) {
    drawNotice(years);
  } else {
    writeHolders();
  }
}

void CopyrightCard::drawNotice(const std::function<void(Point)>& years) const {
  // `draw` comes here with both pictures loaded; the words here and below serve direct callers.
  if (!strip_) return writeHolders();
  for (const double y : {56, 72, 88}) years({16, y});
  // Tiles 0 to 4 of the strip are used for the years, 5 to 10 for this line and 11 to 18 for the
  // next.
  drawTiles(5, 6, {80, 56});
  drawTiles(11, 8, {80, 72});
  if (maker_) return show(maker_, {80, 88});
  Graphics::setColor(BLACK);
  Font::draw(Strings::get("Harbek"), 80, 88);
}

}  // namespace kirvane
