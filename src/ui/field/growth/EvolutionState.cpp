/*
 * Plays the movie in phases that `update` tells apart: waiting for the old form's cry, then
 * counting frames while the forms flash, then standing still under a text box. The end of the
 * count applies the evolution, while B stops it with the record untouched; both show a text whose
 * closing leads to `close`. Drawing and colours follow from the same `t`, `done` and `canceled`
 * fields, so the picture agrees with the phase.
 */
#include "ui/field/growth/EvolutionState.h"

#include <cmath>

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Evolution.h"
#include "kirvane/Sprites.h"
#include "render/ImageHandle.h"
#include "render/color/PaletteFX.h"
#include "ui/field/growth/EvolutionScene.h"
#include "ui/widgets/Portrait.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

// Each pass shows the old form for 18 - 2 * pass frames, then swaps for 6 * pass frames, three of
// the new form and three of the old. Pass 1 is still for frames 0 to 15, new for 16 to 18 and old
// for 19 to 21; pass 2 starts at 22. The eight passes take 72 + 216 = 288 frames, which is
// ANIM_LOOP_FRAMES, and after them the new form stays.
bool EvolutionState::flashShowsNewForm(int sinceGrace) {
  constexpr int PASSES = 8, SWAP = 6;
  for (int pass = 1; pass <= PASSES; pass++) {
    sinceGrace -= 18 - 2 * pass;
    if (sinceGrace < pass * SWAP) return sinceGrace >= 0 && sinceGrace % SWAP < SWAP / 2;
    sinceGrace -= pass * SWAP;
  }
  return true;
}

std::string EvolutionState::resultText(const Table& data, const std::string& oldName, const std::string& newSpecies) {
  return romText(data, "_EvolvedText", "%s evolved", {oldName}) +
         romText(data, "_EvolvedIntoText", "\ninto %s!", {Data(data).speciesName(newSpecies)});
}

const ObjectClass& EvolutionState::type() {
  static thread_local const ObjectClass shown({{"sgbPalettes"_n, method(&EvolutionState::zonesForMods)}},
                                              &Screen::type());
  return shown;
}

EvolutionState::EvolutionState(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone,
                               const Value& via)
    : Widget(game, type()) {
  // An absent `via` or a method of a mod's leaves it cancelable; only the two built-in names rule
  // that out.
  with(face(), {{"mon"_n, monster},
                {"newSpecies"_n, newSpecies},
                {"onDone"_n, onDone},
                {"via"_n, via},
                {"cancelable"_n, !via.is(Evolution::TRADE) && !via.is(Evolution::ITEM)},
                {"oldName"_n, monster.displayName(game.data())},
                {"t"_n, 0},
                {"cryT"_n, 0},
                {"done"_n, false},
                {"canceled"_n, false},
                {"holdsUIAnchors"_n, true}});
  loadPicture(monster.species(), "oldSprite"_n, "oldTrueColor"_n);
  loadPicture(newSpecies, "newSprite"_n, "newTrueColor"_n);
  // The music stops for the cry, and the song waits until it has ended. If no cry could be
  // started, the song begins at once.
  Music::stop();
  set("crySrc"_n, Sound::playCry(game.data(), monster.species()).face());
  set("cryWait"_n, is("crySrc"_n));
  if (!is("cryWait"_n)) startSong();
}

void EvolutionState::loadPicture(const std::string& species, const Name& picture, const Name& trueColor) {
  const Portrait loaded = Portrait::load(Sprites::path(game().data(), species, Side::front, "evolution", monster()));
  set(picture, ImageHandle::make(loaded.image));
  set(trueColor, loaded.trueColor);
}

// Lets go of the pictures and the sound only. `mon` and `onDone` must stay, as `close` still reads
// them after leaving.
void EvolutionState::exit() {
  with(face(), {{"oldSprite"_n, {}}, {"newSprite"_n, {}}, {"crySrc"_n, {}}});
}

void EvolutionState::startSong() {
  Music::play(game().data(), Music::special(game().data(), "evolution"));
}

void EvolutionState::awaitCry() {
  constexpr int SHORTEST = 3, LONGEST = 180;
  const double waited = get("cryT"_n).number() + 1;
  set("cryT"_n, waited);
  // The first two updates always wait; from the 3rd to the 180th it waits while the cry plays, and
  // the 181st goes on even if it is still playing.
  if (waited < SHORTEST || (waited <= LONGEST && StartedSound::isPlaying(get("crySrc"_n)))) return;
  set("cryWait"_n, false);
  startSong();
}

void EvolutionState::update(double) {
  // `t` stands still during the cry, so the grace and the flashing are counted from the start of
  // the song.
  if (is("cryWait"_n)) return awaitCry();
  const double t = get("t"_n).number() + 1;
  set("t"_n, t);
  if (is("done"_n)) return;
  // B is ignored up to frame 80 and works from 81. At frame 368 the evolution takes place, but a
  // press of B in that very frame still wins.
  if (is("cancelable"_n) && t > CANCEL_GRACE_FRAMES && pressed(Button::b))
    cancel();
  else if (t >= FLASH_FRAMES)
    evolve();
}

void EvolutionState::cancel() {
  // `done` keeps `update` from cancelling or evolving a second time while the text is open, and
  // `canceled` makes `draw` go back to the old form.
  with(face(), {{"done"_n, true}, {"canceled"_n, true}});
  TextBox::show(game(),
                romText(game().data(), "_EvolutionStoppedText", "Huh? %s\nstopped evolving!", {get("oldName"_n)}),
                boundTo(*this, &EvolutionState::close));
}

void EvolutionState::evolve() {
  set("done"_n, true);
  // The first change to the monster in this scene. From here on its record has the new species,
  // which the colours and the moves are then taken from.
  Evolution::apply(game(), monster(), newSpecies(), get("via"_n).text());
  Sound::playCry(game().data(), newSpecies());
  TextBox::show(game(), resultText(game().data(), get("oldName"_n).text(), newSpecies()),
                boundTo(*this, &EvolutionState::close), TextBox::soundOpts(game(), "Get_Item2"));
}

void EvolutionState::close() {
  Music::restoreMap(game().data());
  leave();
  // A stopped evolution teaches nothing and calls `onDone` directly; otherwise that comes after
  // the last lesson.
  if (is("canceled"_n))
    call(get("onDone"_n));
  else
    EvolutionScene::learnEvolutionMoves(game(), monster(), get("onDone"_n));
}

void EvolutionState::draw() {
  constexpr double WIDTH = 160, HEIGHT = 96, FLOOR = 64, TOP = 8;
  Graphics::setColor(WHITE);
  Graphics::fill(Rect{0, 0, WIDTH, HEIGHT});
  // During the grace the difference is negative, which shows the old form. The new one appears
  // first at t = 96, which is frame 16 of the flashing.
  const bool evolved =
      is("done"_n) ? !is("canceled"_n) : flashShowsNewForm(std::max(0, get("t"_n).integer()) - CANCEL_GRACE_FRAMES);
  const Image picture = ImageHandle::imageOf(get(evolved ? "newSprite"_n : "oldSprite"_n));
  if (!picture) return;
  // The picture stands on the floor at 64: one of 40 by 40 is drawn at x 60, y 24. One taller than
  // 56 would start above 8, so it is held there and reaches below the floor.
  Portrait{picture, is(evolved ? "newTrueColor"_n : "oldTrueColor"_n)}.draw(
      {std::floor((WIDTH - picture.width()) / 2), std::max(TOP, FLOOR - picture.height())}, Portrait::mirrored);
}

// The monster's record is the form on the screen, before and after.
std::optional<PaletteZones> EvolutionState::sgbPalettes(Game& game) {
  // Both forms are black until `done`, then take the species' own colours. Without a BLACK palette
  // those colours are used from the start.
  std::optional<ShadePalette> colors = is("done"_n) ? std::nullopt : PaletteFX::pal(game.data(), "BLACK");
  if (!colors) colors = PaletteFX::monPal(game.data(), monster().species());
  return colors ? PaletteZones{PaletteFX::whole(*colors)} : pageColors(game);
}

}  // namespace kirvane
