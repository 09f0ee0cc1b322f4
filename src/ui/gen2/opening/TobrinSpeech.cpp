/*
 * Plays the opening speech as one script, perform, which changes the picture, its fade and its
 * offset while draw shows them as they stand. The questions are visited in between, and their
 * answers go into the player's record. Gender is asked first because the player's picture, the
 * usual name and the shrinking colours depend on it.
 */
#include "ui/gen2/opening/TobrinSpeech.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/text/Format.h"
#include "ui/gen2/MonPicture.h"
#include "ui/gen2/show/PlayerPicture.h"

namespace kirvane::gen2 {

namespace {

// The professor has no class, and so no colours in the cartridge.
constexpr ShadePalette PROFESSOR_COLORS{{{255, 255, 255}, {247, 197, 156}, {140, 115, 90}, {0, 0, 0}}};

}  // namespace

void TobrinSpeech::draw() {
  Chrome::clear();
  const Faded faded(lightness_);
  // At 3 the picture is wholly faded, so it is left out; this is also the state before the first
  // one.
  if (picture_ && lightness_ < 3) picture_({52. + offset_, 28});
}

TobrinSpeech::Picture TobrinSpeech::sheetPicture(const Name& field, const ShadePalette& colors) const {
  // The function holds its own sheet and colours, so it can be drawn long after this call.
  return [sheet = TileSheet(record().get(field)), colors](Point corner) { drawObject(sheet, corner, colors); };
}

void TobrinSpeech::perform() {
  const bool asks = !is("authoritativePresentation"_n);
  Save::Player player = save().player();
  Music::stop();
  if (asks && record().get("playerPicFemale"_n).truthy()) {
    const Value gender = then().visit("Gen2GenderSelect", Table::make({{"data"_n, record()}}))[0];
    player.gender(gender.text() == FEMALE ? FEMALE : MALE);
  }
  if (asks) then().visit("Gen2InitClock");

  Music::play(game().data(), record().get("music"_n).text());
  const Picture professor = sheetPicture("tobrinPic"_n, PROFESSOR_COLORS);
  bringOn(professor);
  say(1);
  showDemo();
  bringOn(professor);
  say(5);
  bringOn([you = PlayerPicture(game().data(), record(), save().isFemale(), "intro")](Point at) { you.draw(at); });
  if (asks) {
    say(6);
    slideTo(44);
    // An empty name leaves the player's name as it was.
    if (const std::string name = then().visit("Gen2NamePick")[0].text(); !name.empty()) player.name(name);
    slideTo(0);
  }
  say(7);
  shrink();
}

void TobrinSpeech::say(int number) {
  then().say(record().table("text"_n).get(Value(formatText("_TobrinText%d", number))).text());
}

void TobrinSpeech::bringOn(Picture picture) {
  // The exchange happens while nothing is visible. On the first call the fade is already at 3.
  fade(lightness_, 3);
  picture_ = std::move(picture);
  fade(lightness_, 0);
}

void TobrinSpeech::showDemo() {
  const std::string species = record().get("demoSpecies"_n).text();
  const MonPicture demo = MonPicture::ofSpecies(game().data(), species, "tobrin", {});
  // Without a picture of the species, the speech's own sheet stands in, in the colours `demo`
  // gives.
  bringOn(demo ? Picture([demo](Point corner) { demo.draw(demo.standingIn(corner)); })
               : sheetPicture("bubbitPic"_n, demo.colors()));
  say(2);
  Sound::playCry(game().data(), species);
  pause(30);
  say(3);
  say(4);
}

void TobrinSpeech::slideTo(int offset) {
  // Moves 4 pixels a frame, so the distance must be a multiple of 4 or the loop never meets its
  // goal: 44 takes 11 frames.
  for (; offset_ != offset; pause(1)) offset_ += offset > offset_ ? 4 : -4;
}

void TobrinSpeech::shrink() {
  constexpr int FRAMES_PER_SIZE = 20;
  Music::fadeOut();
  play("Sfx_Shrink");
  // Each size stays for 20 frames and is replaced without a fade. The pause after the loop gives
  // the last one its turn before it fades.
  for (const Name& size : {"shrink1"_n, "shrink2"_n}) {
    pause(FRAMES_PER_SIZE);
    picture_ = sheetPicture(size, PlayerPicture::colorsOf(game().data(), save().isFemale()));
  }
  pause(FRAMES_PER_SIZE);
  fade(lightness_, 3);
  pause(FRAMES_PER_SIZE);
}

}  // namespace kirvane::gen2
