/*
 * Shows champion teams in a curtained hall, either as an induction that runs by itself or as a
 * browser steered by buttons. perform() picks one by whether a team was given. Both send their
 * monsters through bringOn(), which sets the member and its picture and slides them in by lowering
 * offset_ frame by frame. draw() builds the hall anew from those fields, and the text about a
 * monster or the player appears once the slide has ended.
 */
#include "ui/gen2/ending/HallOfFameScreen.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/gen2/CatalogueRating.h"
#include "kirvane/gen2/Mon.h"
#include "save/gen2/SaveFile.h"
#include "ui/gen2/dex/Catalogue.h"
#include "ui/gen2/party/Marks.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

constexpr ShadePalette HALL_COLORS{{{255, 251, 239}, {247, 222, 148}, {173, 66, 66}, {49, 24, 33}}};
constexpr Point PLINTH_PLACE{52, 28};

}  // namespace

Rgb HallOfFameScreen::paper() const {
  return GbcPalette::color(HALL_COLORS, 0);
}

void HallOfFameScreen::perform() {
  const HallOfFame::Team team(get("team"_n));
  team.absent() ? browse() : induct(team);
}

void HallOfFameScreen::induct(const HallOfFame::Team& team) {
  constexpr int APPLAUSE_FRAMES = 150;
  Music::play(game().data(), "Music_HallOfFame");
  heading_ = then().line("_HallOfFameNewText", "A new champion!");
  fade(lightness_, 0);
  for (const Monster& member : recordsOf<Monster>(team.mons())) {
    bringOn(member, 4);
    pause(APPLAUSE_FRAMES);
  }
  // The last member is cleared before the player comes, since draw() would show both at the same
  // place.
  member_ = {};
  champion_.emplace(game().data(), context().speechData(), save().isFemale(), "hof");
  // The slide sets offset_ to 112 before its first pause, so the new picture is not shown at rest
  // beforehand.
  slideIn(4);
  pause(APPLAUSE_FRAMES);
  // The owned count both fills the first message and chooses the rating in the second.
  const auto [seen, owned] = CatalogueRating::dexCounts(save());
  then().say(Strings::get(CatalogueRating::COUNTS, seen, owned));
  then().say(Strings::get(CatalogueRating::findTobrinRating(owned).text));
  Music::fadeOut();
  fade(lightness_, 3);
  pause(60);
}

void HallOfFameScreen::browse() {
  // The browser starts fully lit, without the induction's fade.
  lightness_ = 0;
  // Places count from 1, and the first absent team ends the list.
  for (int place = 1; !HallOfFame::team(save(), place).absent(); place++) {
    const HallOfFame::Team team = HallOfFame::team(save(), place);
    const bool master = team.winCount() >= HallOfFame::MASTER_COUNT;
    heading_ = master ? then().line("_HallOfFameMasterText", "    Past counting!")
                      : then().line("_HallOfFameTimesText", "    × champion");
    // Set anew for every team, so that no number is left over beside the heading for a master.
    wins_ = master ? std::nullopt : std::optional(team.winCount());
    for (const Monster& member : recordsOf<Monster>(team.mons())) {
      bringOn(member, 16);
      until([this] { return pressedAOrB() || pressed(Button::start); });
      // B leaves the whole browser, while START only breaks off this team. A simply lets the loop
      // go on, and after the last member that leads to the next team.
      if (pressed(Button::b)) return;
      if (pressed(Button::start)) break;
    }
  }
}

void HallOfFameScreen::bringOn(const Monster& monster, int pixelsPerFrame) {
  member_ = monster;
  picture_ = MonPicture::of(game().data(), monster, "hof");
  slideIn(pixelsPerFrame);
  // The animation and the cry wait until the monster stands still.
  picture_.animate(MonAnim::Scene::menu);
  Sound::playCry(game().data(), monster.species());
}

void HallOfFameScreen::slideIn(int pixelsPerFrame) {
  // The speed should divide 112, as 4 does in 28 frames and 16 in 7. With 5 the offset would end
  // at -3, and the picture would rest left of its place.
  for (offset_ = 112; offset_ > 0; offset_ -= pixelsPerFrame) pause(1);
}

void HallOfFameScreen::draw() {
  const Faded faded(lightness_);
  drawHall();
  if (!member_.absent()) drawMember();
  if (champion_) drawChampion();
  Chrome::box({0, 0, 20, 3}, HALL_COLORS);
  if (!wins_) return Chrome::printCentered(heading_, 10, 1, HALL_COLORS);
  Chrome::print(heading_, 2, 1, HALL_COLORS);
  // The number falls on the four blanks with which the heading begins at column 2. From 100 on it
  // ends one column further right, so that the third digit does not push its start to the left.
  Chrome::printRight(std::to_string(*wins_), *wins_ < 100 ? 4 : 5, 1, HALL_COLORS);
}

// Curtains on both sides of a plinth, and confetti at an induction.
void HallOfFameScreen::drawHall() const {
  Chrome::clear(HALL_COLORS);
  for (int fold = 0; fold < 5; fold++) {
    for (double x : {fold * 6., 154 - fold * 6.}) {
      // The folds shorten towards the middle along a curve: 96 pixels at the edge, 82 at the third
      // fold and 40 at the fifth.
      const double length = 96 - fold * fold * 3.5;
      Chrome::fill({x, 0, 6, length + 1}, HALL_COLORS, 3);
      // The lighter strip is one pixel narrower than the dark one beneath. Moving it by one on the
      // right half leaves the dark line on the inner side of both curtains.
      Chrome::fill({x + (x > 80), 0, 5, length}, HALL_COLORS, 2);
      Chrome::fill({x + (x > 80), length - 3, 5, 3}, HALL_COLORS, 1);
    }
  }
  for (const auto& [x, y] : {std::pair{46., 84.}, {38., 90.}}) {
    Chrome::fill({x, y, Fit::WIDTH - 2 * x, 7}, HALL_COLORS, 3);
    Chrome::fill({x + 1, y + 1, Fit::WIDTH - 2 * x - 2, 5}, HALL_COLORS, 1);
  }
  for (int flake = 0; is("team"_n) && flake < 24; flake++) {
    // Flakes fall 2, 3 or 4 pixels in five frames, start at different heights and return to the
    // top after 96: flake 4 at frame 10 is at (6 + 148) % 96 = 58.
    const int fallen = (frame() * (2 + flake % 3) / 5 + flake * 37) % 96;
    Chrome::fill({30. + flake * 53 % 100 + swing(frame() + flake * 11, 3), 1. * fallen, 2, 2}, HALL_COLORS,
                 1 + flake % 2);
  }
  Chrome::box(Chrome::DIALOGUE, HALL_COLORS);
}

void HallOfFameScreen::drawMember() const {
  picture_.draw(picture_.standingIn({PLINTH_PLACE.x + offset_, PLINTH_PLACE.y}));
  // The lines of text wait for the end of the slide.
  if (offset_ > 0) return;
  Chrome::print(cutToColumns(Mon::displayName(member_), 10), 1, 13.25, HALL_COLORS);
  Chrome::printRight(Strings::get("Lv%d", member_.level()) + Marks::gender(member_), 19, 13.25, HALL_COLORS);
  Chrome::print(cutToColumns(data().speciesName(member_.species()), 11), 1, 14.625, HALL_COLORS);
  // A species without a catalogue number gets no number line.
  if (const auto number = Catalogue::numberOf(member_.speciesIn(game().data())))
    Chrome::printRight(Strings::get("No.%03d", *number), 19, 14.625, HALL_COLORS);
  Chrome::print(Strings::get("ID %05d", member_.otId().value_or(0)), 1, 16, HALL_COLORS);
}

void HallOfFameScreen::drawChampion() const {
  champion_->draw({PLINTH_PLACE.x + offset_, PLINTH_PLACE.y});
  if (offset_ > 0) return;
  const SaveSummary summary = SaveSummary::of(save());
  Chrome::print(summary.name, 1, 14, HALL_COLORS);
  Chrome::printRight(Strings::get("ID %05d", save().player().id().value_or(0)), 19, 14, HALL_COLORS);
  Chrome::print(Strings::get("PLAY TIME"), 1, 16, HALL_COLORS);
  Chrome::printRight(formatText("%d:%02d", summary.hours, summary.minutes), 19, 16, HALL_COLORS);
}

}  // namespace kirvane::gen2
