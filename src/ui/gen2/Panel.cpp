/*
 * Holds what the screens share: their options become fields of the face, and save, sound and
 * dialogue are reached from the game. A Page is drawn from the size of the window: drawWidescreen
 * fills the surround, then enters the Fit and draws the screen in the console's pixels. An Overlay
 * instead gets a class with only enter, exit and draw.
 */
#include "ui/gen2/Panel.h"

#include "audio/Sound.h"
#include "core/StateStack.h"
#include "display/DisplayOptions.h"
#include "render/color/GbcPalette.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

namespace {

const ObjectClass& overlayType() {
  static thread_local const ObjectClass shown{
      {"enter"_n, method(&Screen::enter)}, {"exit"_n, method(&Screen::exit)}, {"draw"_n, method(&Screen::draw)}};
  return shown;
}

}  // namespace

Panel::Panel(Game& game, const Table& options, const ObjectClass& type) : Widget(game, type) {
  for (const auto& [key, value] : options.entries())
    if (face().get(key).absent()) face().set(key, value);
}

Save Panel::save() const {
  const Save given(get("save"_n));
  return given.absent() ? context().save() : given;
}

bool Panel::isOnTop() const {
  return game().stack().top().is(face());
}

void Panel::play(const std::string& sound) const {
  Sound::play(game().data(), sound);
}

void Panel::talk(std::function<void(Dialogue&)> body) const {
  Dialogue::run(game(), face(), save(), std::move(body));
}

const ObjectClass& Page::type() {
  static thread_local const ObjectClass shown(
      {{"drawsWidescreen"_n, [](Object&, const Values&) { return Values{true}; }},
       {"drawWidescreen"_n, method(&Page::drawWidescreen)},
       {"paperColor"_n, method(&Page::paperColor)}},
      &Screen::type());
  return shown;
}

Page::Page(Game& game, const Table& options, const ObjectClass& type) : Panel(game, options, type) {
  set("isOpaque"_n, true);
}

Rgb Page::paper() const {
  return GbcPalette::color(GbcPalette::DMG_SHADES, 0);
}

void Page::drawSurround(double width, double height, const Fit&) {
  fillSurround(width, height, drawColor(paper()));
}

bool Page::fillSurround(double width, double height, const Color& wanted) {
  // Passed as a function, so the palette is resolved only if Letterbox::fill calls it.
  const auto lightest = [] { return drawColor(GbcPalette::resolve(GbcPalette::DMG_SHADES)[0]); };
  const Color chosen = Letterbox::fill(wanted, lightest);
  Graphics::fill({0, 0, width, height}, chosen);
  return chosen == wanted;
}

void Page::drawWidescreen(double width, double height) {
  const Fit fit = Fit::of(width, height);
  // Must come before the Fit is entered, since from then on the scissor cuts off whatever lies
  // outside the picture.
  drawSurround(width, height, fit);
  const Fit::Entered picture(fit);
  drawScreen(face());
}

Table Page::paperColor() const {
  const Rgb color = paper();
  return Table::list({color.red, color.green, color.blue});
}

Overlay::Overlay(Game& game, const Table& options) : Panel(game, options, overlayType()) {}

}  // namespace kirvane::gen2
