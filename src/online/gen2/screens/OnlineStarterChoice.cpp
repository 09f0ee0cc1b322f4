/*
 * Lets the player go along a row of monsters, see the picture of one and ask the server for it.
 * The chosen row is the screen's field `index`, counted from 1, and show sets it together with
 * picture_ so that the two agree. A starts a talk that runs claim, which asks the player, settles
 * the pick through the ServiceDesk and closes the screen after the notice; B closes it at once.
 */
#include "online/gen2/screens/OnlineStarterChoice.h"

#include "audio/Sound.h"
#include "base/Method.h"
#include "base/Tables.h"
#include "core/Strings.h"
#include "kirvane/rules/TypeChart.h"
#include "online/gen2/profile/SpeciesNumbers.h"
#include "ui/gen2/Chrome.h"
#include "ui/gen2/talk/Dialogue.h"
#include "ui/widgets/Scrolling.h"

namespace kirvane::gen2::wire {

const ObjectClass& OnlineStarterChoice::type() {
  static thread_local const ObjectClass shown{
      {{"authorityClosed"_n, method(&OnlineStarterChoice::authorityClosed)},
       {"isAuthorityCommitted"_n, method(&OnlineStarterChoice::isAuthorityCommitted)}},
      &Screen::type()};
  return shown;
}

OnlineStarterChoice::OnlineStarterChoice(Game& game, const Table& options) : Panel(game, options, type()) {
  // A position below 1 becomes the first row, so there is a species to show from the start.
  show(std::max(1, positionIn(species(), get("suggestedSpeciesId"_n))));
}

int OnlineStarterChoice::index() const {
  // A missing index counts as 1, and one outside the row is wrapped back into it, so chosen finds
  // a species.
  return wrapped(get("index"_n).integer(1), species().length());
}

Species OnlineStarterChoice::chosen() const {
  return speciesNumbered(data(), species().at(index()).integer());
}

const ServiceDesk& OnlineStarterChoice::desk() const {
  return ServiceDesk::of(face());
}

void OnlineStarterChoice::show(int row) {
  set("index"_n, row);
  picture_ = MonPicture::ofSpecies(game().data(), chosen().id(), "overworld", {});
}

// A refusal counts as well: whether the pick was applied is left to isAuthorityCommitted.
bool OnlineStarterChoice::authorityClosed() const {
  const auto status = desk().status();
  return status && !status->pending && status->result;
}

bool OnlineStarterChoice::isAuthorityCommitted() const {
  return authorityClosed() && desk().status()->result->applied();
}

void OnlineStarterChoice::update(double) {
  frame_++;
  // Left and right in the same step cancel out, and A or B gets its turn.
  if (const int way = pressed(Button::right) - pressed(Button::left)) {
    play("Sfx_Menu");
    show(wrapped(index() + way, species().length()));
  } else if (pressed(Button::a)) {
    beep();
    talk([this](Dialogue& then) { claim(then); });
  } else if (pressed(Button::b)) {
    beep();
    tell("onClose"_n);
  }
}

void OnlineStarterChoice::claim(Dialogue& then) {
  Sound::playCry(game().data(), chosen().id());
  if (!then.ask(Strings::get("Shall %s be\nyour partner?", chosen().name().value_or("")))) return;
  // settle does its own talking when it fails, so the talk just ends and the screen stays open for
  // another choice.
  if (!desk().settle(then, StarterPick{0, species().at(index()).integer()})) return;
  play("Sfx_CaughtMon");
  desk().report(then);
  tell("onClose"_n);
}

void OnlineStarterChoice::draw() {
  constexpr TileBox WINDOW{1, 0, 12, 12};
  // APART is in pixels, but the cursor counts in tiles of 8: for row 3 it stands 28 / 8 * 2 = 7
  // tiles further right than for row 1, and the icon 56 pixels.
  constexpr int APART = 28, STEPS_PER_HOP = 10;
  Chrome::box(WINDOW);
  picture_.draw(picture_.standingIn({WINDOW.x(2) + 4., 1. * WINDOW.y(1)}));
  for (int row = 1; row <= species().length(); row++) {
    const bool isChosen = row == index();
    const Monster icon(Table::make({{"species"_n, speciesNumbered(data(), species().at(row).integer()).id()}}));
    if (isChosen) Chrome::cursor(WINDOW.tx + 1 + APART / 8. * (row - 1), WINDOW.ty + 9);
    // The chosen icon is down for 10 steps and then one pixel up for 10, with the other of its two
    // frames.
    const int hop = isChosen ? frame_ / STEPS_PER_HOP % 2 : 0;
    MonIcon::draw(game().data(), icon, {WINDOW.x(2) + APART * (row - 1.), WINDOW.y(8) + 4. - hop}, hop);
  }
  if (!isOnTop()) return;
  const std::string name = chosen().name().value_or("");
  Chrome::dialogue(Strings::get("%s, the\n%s KIRVANE", name, TypeChart::displayName(chosen().types().at(1).text())));
}

}  // namespace kirvane::gen2::wire
