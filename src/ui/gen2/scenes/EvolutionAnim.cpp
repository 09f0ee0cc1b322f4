/*
 * Plays an evolution as a script in run: the old form, a flicker between dark shapes, then either
 * the new form in a burst of lights or the old one again. changed_ selects one of two pictures and
 * is used by run, advance and draw alike; during the flicker it only alternates, and afterwards it
 * holds the outcome. The party and the save are touched only after the flicker has run to its end.
 */
#include "ui/gen2/scenes/EvolutionAnim.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "core/gen2/Wave.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/Glyphid.h"
#include "kirvane/gen2/Mon.h"
#include "map/gen2/Overworld.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/ItemUse.h"

namespace kirvane::gen2 {

EvolutionAnim::EvolutionAnim(Game& game, const Table& options)
    : ScriptedPage(game, options), mon_(options.get("mon"_n)), entry_(options.get("entry"_n)) {
  // Index 0 is the old form and 1 the new, to match changed_ used as an index.
  pictures_ = {MonPicture::of(game.data(), mon_, "evolution"),
               MonPicture::ofSpecies(game.data(), entry_.into(), "evolution",
                                     {mon_.shiny(), Glyphid::letterFromDVs(mon_.dvs())}, Side::front, mon_)};
}

Value EvolutionAnim::run() {
  // The name is taken before anything changes, so the closing lines still call the monster what it
  // was called before.
  const std::string name = Mon::displayName(mon_);
  Music::stop();
  print(Strings::get("What? %s\nis evolving!", name));
  pause(Evolution::EVOLVING_FRAMES);
  present(mon_.species());
  Music::play(game().data(), "Music_Evolution");
  pause(Evolution::MUSIC_FRAMES);

  const Monster evolved = flicker() ? evolve() : Monster();
  // The flicker leaves changed_ at whichever form came last, so it is set again from the result.
  // An evolution that yields no monster counts as stopped.
  changed_ = !evolved.absent();
  dark_ = false;
  if (changed_) {
    playSound("Sfx_BallPoof");
    eachStep(Evolution::BALL_SPAWN_FRAMES + Evolution::BALL_TAIL_FRAMES, [this](int done) { lightAge_ = done; });
    lightAge_.reset();
  }
  Music::stop();
  present(changed_ ? entry_.into() : mon_.species());
  closeText();
  if (changed_) {
    then().say(Strings::get("Congratulations!\nYour %s", name));
    print(Strings::get("evolved into\n%s!", data().speciesName(entry_.into())));
    hearOut(playSound("Sfx_CaughtMon"));
    pause(Evolution::CONGRATS_FRAMES);
    closeText();
    // Moves are offered one at a time: each waits for done before the next begins.
    for (const std::string& move : Evolution::learnedOnEvolve(game().data(), entry_.into(), evolved.level(), evolved))
      then().sequence().await([&](const Function& done) { learnMoveOn(game(), evolved, move, done); });
  } else {
    then().say(Strings::get("Huh? %s\nstopped evolving!", name));
  }
  if (Overworld* world = Overworld::of(game())) world->playMapMusic();
  return Table::make({{"evolved"_n, changed_}, {"mon"_n, changed_ ? evolved : mon_}});
}

void EvolutionAnim::present(const std::string& species) {
  pictures_[changed_].animate();
  hearOut(Sound::playCry(game().data(), species));
  // advance updates only the picture that changed_ selects, so changed_ must not move during this
  // wait.
  if (pictures_[changed_].animating()) until([this] { return !pictures_[changed_].animating(); });
}

bool EvolutionAnim::flicker() {
  dark_ = true;
  for (const Evolution::FlashRound& round : Evolution::flashRounds()) {
    bool stopped = false;
    // B is read only in the waits, not during the flashes. The countdown tests for exactly zero
    // after subtracting, so a wait must be at least 1.
    until([&, left = round.wait]() mutable { return (stopped = !is("force"_n) && held(Button::b)) || --left == 0; });
    if (stopped) return false;
    // Three flashes make six stretches of SWAP_FRAMES, with old and new form by turns.
    eachStep(2 * round.flashes * Evolution::SWAP_FRAMES,
             [this](int done) { changed_ = done / Evolution::SWAP_FRAMES % 2 == 1; });
  }
  return true;
}

Monster EvolutionAnim::evolve() {
  const Monster evolved = Evolution::apply(game().data(), mon_, entry_);
  if (evolved.absent()) return evolved;
  Party party(get("party"_n));
  if (party.absent()) party = save().party();
  // The monster is looked up in the party first, and the index option is used only when it isn't
  // found there. An empty slot is left alone.
  const int found = positionIn(party, mon_), index = found ? found : get("index"_n).integer();
  if (!party.at(index).absent()) party.set(index, evolved);
  save().markVoskdex(evolved.species());
  return evolved;
}

// Two every other frame, half a turn apart, and each pair a little further round.
void EvolutionAnim::drawLights() const {
  constexpr ShadePalette LIGHT{{{255, 255, 255}, {255, 230, 115}, {247, 165, 41}, {}}};
  for (int born = 0; born < std::min(*lightAge_, Evolution::BALL_SPAWN_FRAMES); born += 2) {
    // At age 10 the pair born at 0 has moved 9 steps and the one born at 8 just 1, so the pairs
    // form a widening spiral.
    const int radius = Evolution::BALL_RADIUS_START + (*lightAge_ - 1 - born) * Evolution::BALL_RADIUS_STEP;
    if (radius >= Evolution::BALL_RADIUS_END) continue;
    for (const int angle : {born * 3, born * 3 + 0x20}) {
      const double x = Evolution::BALL_ORIGIN_X + s8(cosine(angle, radius));
      const double y = Evolution::BALL_ORIGIN_Y + s8(sine(angle, radius));
      // The darkest and largest shade is drawn first, with half widths of 4, 3 and 2, so the
      // bright middle ends on top. Two crossed rectangles leave the corners out and make each
      // layer look round.
      for (const int shade : {2, 1, 0}) {
        const double half = shade + 2;
        Chrome::fill({x - half, y - half + 1, 2 * half, 2 * half - 2}, LIGHT, shade);
        Chrome::fill({x - half + 1, y - half, 2 * half - 2, 2 * half}, LIGHT, shade);
      }
    }
  }
}

void EvolutionAnim::draw() {
  constexpr ShadePalette SHADOW{{{255, 255, 255}, {66, 66, 90}, {33, 33, 49}, {}}};
  Chrome::clear();
  const MonPicture& picture = pictures_[changed_];
  picture.draw(picture.standingIn({56, 16}), true, dark_ ? SHADOW : picture.colors());
  if (lightAge_) drawLights();
  // Without text the empty box is drawn, so that the frame stays on screen between messages.
  if (!drawText()) Chrome::box(Chrome::DIALOGUE);
}

}  // namespace kirvane::gen2
