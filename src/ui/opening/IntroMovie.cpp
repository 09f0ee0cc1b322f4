#include "ui/opening/IntroMovie.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Timing.h"
#include "host/graphics/DrawnByMod.h"
#include "render/color/PaletteFX.h"
#include "ui/opening/Stagecraft.h"

namespace kirvane {

namespace {

// With an empty record in place of an absent one, the lookups in it need no check of their own.
Table recordOrEmpty(const Table& record) {
  return record.absent() ? Table::make() : record;
}

// Zones are in tiles: the stage takes rows 4 to 13 and the black bars the rows above and below.
// Without the bars' palette the stage is coloured alone, and without the stage's nothing is.
std::optional<PaletteZones> fightZones(const Table& data) {
  const auto stage = PaletteFX::pal(data, "PURPLEMON"), bars = PaletteFX::pal(data, "BLACK");
  if (!stage) return std::nullopt;
  if (!bars) return PaletteZones{PaletteFX::zone(*stage, 0, 4, 19, 13)};
  return PaletteZones{PaletteFX::zone(*bars, 0, 0, 19, 3), PaletteFX::zone(*stage, 0, 4, 19, 13),
                      PaletteFX::zone(*bars, 0, 14, 19, 17)};
}

}  // namespace

const ObjectClass& IntroMovie::type() {
  // Apart from `wantsFillScale` and `sgbPalettes`, these are the names that the methods below hand
  // to `byMod` or `drawnByMod`; change both together.
  static thread_local const ObjectClass shown({{"wantsFillScale"_n, method(&IntroMovie::wantsFillScale)},
                                               {"startPhase"_n, method(&IntroMovie::startPhase)},
                                               {"fightStep"_n, method(&IntroMovie::fightStep)},
                                               {"exitToTitle"_n, method(&IntroMovie::exitToTitle)},
                                               {"finish"_n, method(&IntroMovie::finish)},
                                               {"drawCopyright"_n, method(&IntroMovie::drawCopyright)},
                                               {"drawCopyPrefix"_n, method(&IntroMovie::drawCopyPrefix)},
                                               {"drawSplash"_n, method(&IntroMovie::drawSplash)},
                                               {"drawFight"_n, method(&IntroMovie::drawFight)},
                                               {"sgbPalettes"_n, method(&IntroMovie::zonesForMods)}},
                                              &Screen::type());
  return shown;
}

IntroMovie::IntroMovie(Game& game, const Value& onDone) : Widget(game, type()) {
  const Table field = Data(game.data()).field(), intro = recordOrEmpty(field.table("intro"_n));
  with(face(), {{"onDone"_n, onDone},
                {"isOpaque"_n, true},
                {"finished"_n, false},
                {"introCfg"_n, intro},
                {"studio"_n, recordOrEmpty(intro.table("studio"_n))},
                {"skipAll"_n, intro.get("skip"_n).truthy()}});
  card_ = CopyrightCard(field.table("title"_n));
  splash_ = Splash(intro);
  fight_ = IntroFight(intro);
  // Comes last, so that a mod's `startPhase` finds the record filled.
  startPhase(COPYRIGHT);
}

void IntroMovie::startPhase(int phase) {
  if (byMod("startPhase"_n, phase)) return;
  // `update` adds one before it looks at the timer, so the first step of a phase sees 1.
  with(face(), {{"phase"_n, phase}, {"timer"_n, 0}});
  if (phase != FIGHT) return;
  const Table data = game().data();
  Music::play(data, Table(get("introCfg"_n)).get("music"_n).text(Music::special(data, "introBattle")), false);
}

void IntroMovie::exitToTitle() {
  if (byMod("exitToTitle"_n)) return;
  // A second call during the hold must not start it again, as that would set its timer back to 0.
  if (!is("finished"_n) && phase() != WHITE_HOLD) startPhase(WHITE_HOLD);
}

void IntroMovie::finish() {
  if (byMod("finish"_n)) return;
  // The flag is set before `leave` and the callback, so a call of `finish` from within either does
  // nothing.
  if (is("finished"_n)) return;
  set("finished"_n, true);
  leave();
  call(get("onDone"_n));
}

void IntroMovie::exit() {
  card_ = {};
  splash_ = {};
  fight_ = {};
}

void IntroMovie::update(double) {
  if (is("skipAll"_n)) return finish();
  const bool skipping = pressed(Button::a) || pressed(Button::start);
  set("timer"_n, timer() + 1.0);
  if (phase() == COPYRIGHT) {
    if (timer() >= COPYRIGHT_FRAMES) startPhase(SPLASH);
  } else if (phase() == SPLASH) {
    stepSplash(skipping);
  } else if (phase() == FIGHT) {
    if (skipping) return exitToTitle();
    // The fighters stand still for the first few steps of the phase, until the timer has passed
    // `DELAY3`.
    if (timer() > Timing::DELAY3) fightStep();
  } else if (timer() >= POST_FADE_WHITE) {
    finish();
  }
}

void IntroMovie::stepSplash(bool skipping) {
  if (timer() == Splash::STAR_START) Sound::play(game().data(), "Opening_Star");
  // A press before the star appears or once the waves have ended is ignored. One in between leads
  // to the fight, where a further press leads to the white hold.
  const bool skippable = timer() >= Splash::STAR_START && timer() < Splash::WAVES_END;
  if ((skipping && skippable) || timer() >= Splash::SPLASH_FRAMES) startPhase(FIGHT);
}

void IntroMovie::fightStep() {
  if (byMod("fightStep"_n)) return;
  fight_.step(game().data());
  // Looked at right after the step, so the hold starts in the same update in which the last beat
  // ends.
  if (fight_.over()) exitToTitle();
}

void IntroMovie::draw() {
  // In the white hold none of the phases below matches, and this is all that is drawn.
  whiten();
  if (phase() == COPYRIGHT) drawCopyright();
  if (phase() == SPLASH) drawSplash();
  if (phase() == FIGHT) drawFight();
  Graphics::setColor(WHITE);
}

void IntroMovie::drawCopyright() {
  if (drawnByMod(*this, "drawCopyright"_n)) return;
  // The years go through `drawCopyPrefix` and not straight to the card, so that a mod can replace
  // them alone.
  card_.draw(Table(get("studio"_n)), [this](Point at) { drawCopyPrefix(at.x, at.y); });
}

std::optional<PaletteZones> IntroMovie::sgbPalettes(Game& game) {
  if (phase() == SPLASH) return Splash::zones(game.data());
  return phase() == FIGHT ? fightZones(game.data()) : std::nullopt;
}

void IntroMovie::drawCopyPrefix(double x, double y) {
  if (!drawnByMod(*this, "drawCopyPrefix"_n, x, y)) card_.drawYears({x, y});
}

void IntroMovie::drawSplash() {
  if (!drawnByMod(*this, "drawSplash"_n)) splash_.draw(timer());
}

void IntroMovie::drawFight() {
  if (!drawnByMod(*this, "drawFight"_n)) fight_.draw();
}

}  // namespace kirvane
