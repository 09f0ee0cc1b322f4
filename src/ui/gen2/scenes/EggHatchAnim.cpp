/*
 * Plays the hatching as a script in run, which sets the lean, the number of cracks and the steps
 * since the burst. draw reads only that state to choose the picture and place the shell pieces, so
 * the order of steps in run is what the player sees. Naming comes last, after the cry and the
 * message.
 */
#include "ui/gen2/scenes/EggHatchAnim.h"

#include "audio/Music.h"
#include "audio/Sound.h"
#include "core/Strings.h"
#include "core/gen2/Wave.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/TileSheet.h"
#include "ui/gen2/naming/NamingScreen.h"

namespace kirvane::gen2 {

namespace {

constexpr Point NEST{56, 24};
constexpr Point CRACKS[] = {{80, 52}, {74, 57}, {86, 58}, {79, 64}};
constexpr int BURST_STEPS = 32, FRAGMENTS = 10;
enum ShellTile { CRACK, FRAGMENT };

}  // namespace

EggHatchAnim::EggHatchAnim(Game& game, const Table& options)
    : ScriptedPage(game, options),
      mon_(options.get("mon"_n)),
      egg_(MonPicture::egg(game.data())),
      hatchling_(MonPicture::of(game.data(), mon_, "evolution")) {}

Value EggHatchAnim::run() {
  Music::play(game().data(), "Music_Evolution");
  pause(60);
  while (cracks_ < std::ssize(CRACKS)) {
    // The rocking takes 16, 32, 48 and then 64 steps. A full turn of the wave is 64, so at 8 a
    // step the egg sways once every eight steps, up to 3 pixels each way.
    eachStep(16 * (cracks_ + 1), [this](int done) { lean_ = s8(sine(done * 8, 3)); });
    playSound("Sfx_BallWobble");
    cracks_++;
    pause(24);
  }
  Music::stop();
  playSound("Sfx_BallPoof");
  // Setting sinceBurst_ swaps the egg for the hatchling, hides the cracks and starts the
  // fragments.
  eachStep(BURST_STEPS, [this](int done) { sinceBurst_ = done; });
  hatchling_.animate();
  hearOut(Sound::playCry(game().data(), mon_.species()));

  const std::string name = data().speciesName(mon_.species());
  then().sequence().sayWithJingle(then().line("_EggHatchedText", "{STRBUF} came\nout of its EGG!", {name}),
                                  "Sfx_CaughtMon");
  askNickname(then(), mon_);
  return {};
}

// The pieces fly outwards, and fall.
void EggHatchAnim::drawShell() const {
  const TileSheet shell(game().data().table("gen2MenuGfx"_n).table("eggHatch"_n).get("shell"_n));
  const Chrome::Colors colors(egg_.colors());
  const auto drawAt = [&](ShellTile tile, double x, double y, int flip) {
    shell.draw(tile, x / TileBox::SIDE, y / TileBox::SIDE, TileSheet::Flip(flip % 4));
  };
  // Cracks lean with the egg, or they would slide across its shell.
  for (int at = 0; !sinceBurst_ && at < cracks_; at++) drawAt(CRACK, CRACKS[at].x + lean_, CRACKS[at].y, at);
  for (int at = 0; sinceBurst_ && sinceBurst_ < BURST_STEPS && at < FRAGMENTS; at++) {
    // Odd pieces fly faster, 3 pixels a step against 2. The furthest reach is 8 + 31 * 3 = 101,
    // which still fits in a signed byte.
    const int age = *sinceBurst_, angle = at * 64 / FRAGMENTS, reach = 8 + age * (2 + at % 2);
    // At age 16 piece 0 has a reach of 8 + 32 = 40 and has fallen 256 / 16 = 16 pixels. Its flip
    // changes every four steps, so it seems to tumble.
    drawAt(FRAGMENT, 80 + s8(cosine(angle, reach)), 56 + s8(sine(angle, reach)) + age * age / 16, at + age / 4);
  }
}

void EggHatchAnim::draw() {
  Chrome::clear();
  const MonPicture& shown = sinceBurst_ ? hatchling_ : egg_;
  const Point at = shown.standingIn(NEST);
  shown.draw({at.x + lean_, at.y});
  drawShell();
  Chrome::box(Chrome::DIALOGUE);
}

}  // namespace kirvane::gen2
