/*
 * Shows one species' page and handles its keys in two ways, depending on whether a list was given
 * to browse. show switches species: it resets the page, loads the picture and plays the cry, on
 * entering and on each step through the list. While area_ holds a map, the map takes over both
 * input and drawing, and nests_ belongs to the region it shows. Measures and description appear
 * only for a species that was caught.
 */
#include "ui/gen2/dex/DexEntry.h"

#include <algorithm>

#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "render/font/Font.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

void DexEntry::show(const std::string& species) {
  species_ = species;
  secondPage_ = false;
  picture_ = pictureOf(species);
  picture_.animate(MonAnim::Scene::menu);
  Sound::playCry(game().data(), species);
}

void DexEntry::update(double) {
  frame_++;
  picture_.update();
  // The counter and the picture advance before this, so neither stops while the map is open.
  if (area_) return updateArea();
  const bool browsing = !among().absent();
  // Without a list, the first A or B turns to the second page. The exchange runs only on a press
  // and returns the old value, so the next press falls through and closes.
  if (!browsing && pressedAOrB() && !std::exchange(secondPage_, true)) return beep();
  if (pressed(Button::b) || (!browsing && pressed(Button::a))) {
    beep();
    tell("onClose"_n, {species_});
    return;
  }
  if (!browsing) return;
  choice_ = std::clamp(choice_ + pressed(Button::right) - pressed(Button::left), 0, CHOICES - 1);
  // Up and down come before A, so a press of both moves through the list. A step past either end
  // finds nothing and keeps the species.
  if (const int way = pressed(Button::down) - pressed(Button::up)) {
    if (const Value next = among().get(positionIn(among(), species_) + way); !next.absent()) show(next.text());
  } else if (pressed(Button::a)) {
    choose();
  }
}

void DexEntry::choose() {
  // The cry stands in for the beep, so this returns before it.
  if (choice_ == CRY) {
    picture_.animate(MonAnim::Scene::menu);
    Sound::playCry(game().data(), species_);
    return;
  }
  beep();
  if (choice_ == PAGE) secondPage_ = !secondPage_;
  if (choice_ != AREA) return;
  // The map must exist before findNests, which asks it for its region.
  area_.emplace(game(), save());
  findNests();
}

void DexEntry::findNests() {
  nests_ = Nests::find(game().data(), species_, area_->region(), save());
}

void DexEntry::updateArea() {
  if (pressedAOrB()) return area_.reset();
  // The nests are looked up again only if the map did turn over, as they hold for one region.
  if ((pressed(Button::left) || pressed(Button::right) || pressed(Button::select)) && area_->turnOver()) findNests();
}

void DexEntry::drawArea() const {
  area_->draw(data().speciesName(species_), frame_);
  area_->art().drawTitle(area_->regionName());
  // The marks blink: 40 frames shown, 20 hidden.
  if (frame_ / 20 % 3 != 2)
    for (int nest : nests_) area_->drawMark(GearArt::NEST, nest);
  if (!nests_.empty()) return;
  Chrome::box(2, 15, 16, 3);
  Chrome::printCentered(Strings::get("NONE KNOWN"), 10, 16);
}

void DexEntry::draw() {
  if (area_) return drawArea();
  drawCase();
  drawWindow({1, 1, 18, 15});
  picture_.draw(picture_.standingIn({8, 8}));
  drawTiles(RULE, {1, 9, 18, 1});
  drawTile(NUMBER, 2, 8.25);
  if (const auto number = Catalogue::numberOf(Species::of(game().data(), species_)))
    Chrome::print(formatText("%03d", *number), 3, 8.25, colors_);
  Chrome::print(cutToColumns(data().speciesName(species_), 10), 9, 1.5, colors_);
  drawMeasures();
  if (caught(species_)) {
    std::string words = record().get(secondPage_ ? "text2"_n : "text"_n).text();
    constexpr std::string_view BREAK = "<NEXT>";
    // Each marker becomes a line break for wrapToColumns. The replacement holds no marker, so the
    // search comes to an end.
    for (size_t at; (at = words.find(BREAK)) != words.npos;)
      words = words.substr(0, at) + '\n' + words.substr(at + BREAK.size());
    const std::vector<std::string> lines = wrapToColumns(words, 18);
    // More than three lines are set closer: the fifth, the last that is printed, lands on 10.25 +
    // 4 * 1.125 = 14.75, above the page number's row.
    const double step = lines.size() > 3 ? 1.125 : 1.75;
    for (size_t line = 0; line < std::min<size_t>(lines.size(), 5); line++)
      Chrome::print(lines[line], 1, 10.25 + step * line, colors_);
    Chrome::printRight(secondPage_ ? "2/2" : "1/2", 19, 15, colors_);
  }
  // The choices work only while browsing, so without a list there is no footer.
  if (among().absent()) return;
  drawFooter("");
  const std::string labels[CHOICES] = {Strings::get("PAGE"), Strings::get("AREA"), Strings::get("CRY")};
  for (int one = 0; one < CHOICES; one++) drawChoice(labels[one], 2 + 6 * one, 16.875, 4, one == choice_);
}

// Of one that was only seen, they are unknown.
void DexEntry::drawMeasures() const {
  // A caught species may still lack a record, and then its measures show as unknown too.
  const bool known = caught(species_) && !record().absent();
  const int height = record().get("height"_n).integer(), weight = record().get("weight"_n).integer();
  Chrome::print(cutToColumns(known ? record().get("kind"_n).text() : "?????", 10), 9, 3, colors_);
  Chrome::print(Strings::get("HT"), 9, 5, colors_);
  // Feet are the hundreds and inches the rest: 211 prints as 2 and 11. Weight is in tenths of a
  // pound, so 152 becomes 15.2lb.
  Chrome::printRight(known ? formatText("%d %02d", height / 100, height % 100) : "? ??", 18, 5, colors_);
  drawTile(FEET, 15, 5);
  drawTile(INCHES, 18, 5);
  Chrome::print(Strings::get("WT"), 9, 6.25, colors_);
  drawWeight(known ? Strings::get("%d.%dlb", weight / 10, weight % 10) : Strings::get("???lb"));
  // Positions count from 1 and the sheet's cells from 0; a species not in the list gets no
  // footprint.
  if (const int print = positionIn(art().table("footprintOrder"_n), species_); known && print > 0)
    drawObject(TileSheet(art().get("footprints"_n)), cellOf(0, print - 1, 16, 16), {134, 58}, colors_);
}

// The unit keeps off the number where there is room, as its l looks like a 1.
void DexEntry::drawWeight(std::string_view weight) const {
  constexpr double LEFT = 11, RIGHT = 19, ROW = 6.25, GAP = 3. / 8;
  // The unit begins behind the last digit or question mark: at 4 in 15.2lb.
  const size_t unit = weight.find_last_of("0123456789?") + 1;
  // The gap is whatever room is left of the eight columns, up to 3/8 of one: a text 7.75 columns
  // wide gets 0.25, a wider one than 8 gets none.
  const double gap = std::clamp(RIGHT - LEFT - Font::width(weight) / TileBox::SIDE, 0., GAP);
  Chrome::printRight(weight.substr(unit), RIGHT, ROW, colors_);
  Chrome::printRight(weight.substr(0, unit), RIGHT - Font::width(weight.substr(unit)) / TileBox::SIDE - gap, ROW,
                     colors_);
}

}  // namespace kirvane::gen2
