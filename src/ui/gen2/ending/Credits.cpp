/*
 * Plays the closing roll: cards of text between two moving banners, then an end card that waits
 * for a press. perform() is the script; it builds the cards once and steps through them, changing
 * card_, scene_ and two separate fades. draw() and drawSurround() turn that state into a picture,
 * with one backdrop routine for both. The scene picks the palette as well as the monsters, so it
 * changes only while the backdrop is faded out.
 */
#include "ui/gen2/ending/Credits.h"

#include <algorithm>

#include "audio/Music.h"
#include "base/text/Ascii.h"
#include "core/GameVersion.h"
#include "core/Strings.h"
#include "kirvane/gen2/Mon.h"
#include "ui/gen2/MonPicture.h"
#include "ui/widgets/Lettering.h"

namespace kirvane::gen2 {

namespace {

// BANNER_CELL is the width in pixels after which a banner repeats, and the side of a monster's
// pose.
constexpr int CREDITS_SCENES = 4, BANNER_CELL = 32;

}  // namespace

Credits::Credits(Game& game, const Table& options)
    : Show(game, options), palettes_(palettesOf(art().table("palettes"_n))) {}

std::vector<Credits::Card> Credits::cards() const {
  // The roles are kept as source strings here and go through Strings::get below, when their cards
  // are made.
  constexpr const char* ROLES[] = {
      Strings::source("STORY AND\nSIGNPOSTS"),     Strings::source("ROADS, ROOFS\nAND RIVERS"),
      Strings::source("KIRVANE, FRONT\nAND BACK"), Strings::source("SONGS, CRIES\nAND BEEPS"),
      Strings::source("WINDING OF\nTHE CLOCK"),    Strings::source("PROGRAMMING\nAND MENDING")};
  std::vector<Card> all{{"KIRVANE", Strings::get("%s VERSION", upperCase(GameVersion::active().label))},
                        {Strings::get("STARRING"), save().player().name().value_or("")}};
  Card team;
  for (const Monster& member : save().party())
    if (!member.isEgg()) team.push_back(Mon::displayName(member));
  // Three names go on a card, without eggs: five members give WITH and three names, then AND and
  // two. An empty team adds no card.
  for (size_t first = 0; first < team.size(); first += 3) {
    // The reference holds only until the next card is added, which may move the vector's contents.
    Card& card = all.emplace_back(Card{first == 0 ? Strings::get("WITH") : Strings::get("AND")});
    card.insert(card.end(), team.begin() + first, team.begin() + std::min(first + 3, team.size()));
  }
  all.push_back({Strings::get("A STEP BEHIND"), save().rival().get("name"_n).text()});
  all.push_back({Strings::get("WAITING UP"), save().mom().name().value_or("")});
  all.push_back(wrapToColumns(Strings::get("OUR THANKS TO\nALL WHO SAW TO"), 18));
  for (const char* role : ROLES) all.push_back(wrapToColumns(Strings::get(role), 18));
  all.push_back(wrapToColumns(Strings::get("AND TO YOU,\nFOR WALKING\nALL THIS WAY"), 18));
  return all;
}

void Credits::eachFrame() {
  // The flag stays set once a press has raised it, so one press ends both the wait and the loop
  // over the cards in perform().
  skipped_ |= is("skippable"_n) && (pressedAOrB() || pressed(Button::start));
}

void Credits::perform() {
  constexpr int FRAMES_PER_CARD = 170;
  Music::play(game().data(), "Music_Credits");
  const std::vector<Card> all = cards();
  for (size_t at = 0; at < all.size() && !skipped_; at++) {
    // The scenes are spread evenly over the cards: of 14, cards 0 to 3 have scene 0, 4 to 6 scene
    // 1, 7 to 10 scene 2 and 11 to 13 scene 3.
    if (const int scene = at * CREDITS_SCENES / all.size(); scene != scene_) {
      fade(lightness_, 3);
      scene_ = scene;
    }
    fade(lightness_, 0);
    // The words are at 3 whenever the card changes, both at the start and after each pass, so the
    // change is not seen.
    card_ = all[at];
    fade(wordsLightness_, 0);
    // Waiting one frame at a time lets a skip cut the card short.
    for (int left = FRAMES_PER_CARD; left > 0 && !skipped_; left--) pause(1);
    fade(wordsLightness_, 3);
  }
  atEnd_ = true;
  fade(lightness_, 0);
  fade(wordsLightness_, 0);
  pause(60);
  waitForPress();
  Music::fadeOut();
  // The words go at once, and the backdrop then fades without them.
  wordsLightness_ = 3;
  fade(lightness_, 3);
  pause(60);
}

void Credits::drawSurround(double width, double height, const Fit& picture) {
  if (!fillSurround(width, height, drawColor(paper()))) return;
  const Graphics::Scope scope;
  Graphics::translate(picture.x, picture.y);
  Graphics::scale(picture.scale, picture.scale);
  // The bounds are the window's edges in the picture's own pixels: with a width of 800, the
  // picture at 80 and a scale of 4, they are -20 and 180.
  drawBackdrop(-picture.x / picture.scale, (width - picture.x) / picture.scale);
}

void Credits::draw() {
  Chrome::clear(colors());
  drawBackdrop(0, Fit::WIDTH);
  const Faded faded(wordsLightness_);
  const TileSheet theEnd(art().get("theEnd"_n));
  if (atEnd_ && theEnd)
    return drawObject(theEnd, {8 * art().get("theEndX"_n).finite(), 8 * art().get("theEndY"_n).finite()}, colors());
  const Card lines = atEnd_ ? Card{Strings::get("THE END")} : card_;
  // This starts one step above the first line and keeps the block centred on 8.5: one line stands
  // at 8.5, three at 6.75, 8.5 and 10.25.
  double ty = 8.5 - 0.875 * (lines.size() + 1);
  for (const std::string& line : lines) Chrome::printCentered(line, 10, ty += 1.75, colors());
}

// The upper banner moves to the left and the lower one to the right.
void Credits::drawBackdrop(double from, double to) const {
  const Faded faded(lightness_);
  const TileSheet border(art().get("border"_n));
  // The art counts its tiles from 1, and a missing field counts as the first.
  const auto tileOf = [&](const Name& field) { return 8. * (art().get(field).finite(1) - 1); };
  // Rounding down keeps the tiles on the picture's grid in the surround too: from -20 they start
  // at -24.
  for (double x = 8 * std::floor(from / 8); x < to; x += 8)
    for (double y = 0; y < Fit::HEIGHT; y += 8)
      drawObject(border, {tileOf("borderFillTile"_n), 0, 8, 8}, {x, y}, colors());
  for (const bool lower : {false, true}) {
    const int moved = frame() / 3 % BANNER_CELL * (lower ? 1 : -1);
    // Starts with the last cell at or before the left bound, so no gap opens there: from 0, a
    // shift of 5 starts at -27 and one of -5 at -5. As the cells are alike, the jump back after 32
    // pixels does not show.
    for (double x = moved + BANNER_CELL * std::floor((from - moved) / BANNER_CELL); x < to; x += BANNER_CELL) {
      drawObject(border, {tileOf(lower ? "borderBottomTile"_n : "borderTopTile"_n), 0, BANNER_CELL, 8},
                 {x, lower ? 104. : 32.}, colors());
      drawMonster({x, lower ? 112. : 0.}, frame() / 14 + 2 * lower);
    }
  }
}

// Without the cartridge's scenes, the party's icons stand in.
void Credits::drawMonster(Point at, int beat) const {
  const Table scene = art().table("scenes"_n).table(scene_ + 1);
  if (const TileSheet poses(scene.get("image"_n)); poses) {
    // With three poses or fewer, the first one returns between the other two to fill the four
    // beats.
    constexpr int OF_THREE[] = {0, 1, 0, 2};
    const int pose = scene.get("frames"_n).integer() > 3 ? beat % 4 : OF_THREE[beat % 4];
    return drawObject(poses, cellOf(0, pose, BANNER_CELL, BANNER_CELL), at, colors());
  }
  const Party party = save().party();
  // Party places count from 1. With two members, the four scenes show 1, 2, 1, 2; an empty party
  // shows nothing.
  if (party.length() > 0)
    MonIcon::draw(game().data(), party.at(scene_ % party.length() + 1), {at.x + 8, at.y + 8}, beat % 2);
}

}  // namespace kirvane::gen2
