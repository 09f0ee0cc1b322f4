/*
 * Runs the title as three stages held in stage_. While inviting, a first press of A or START
 * settles the entrance, and a press after that holds the monster, plays its cry and starts the
 * countdown in crying_. When the count reaches zero the menu is pushed, and its entries lead on to
 * the save's card, the options or the callbacks. The scene is stepped only while inviting.
 */
#include "ui/opening/TitleState.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "save/ProgressFile.h"
#include "ui/Screens.h"
#include "ui/field/SaveCard.h"
#include "ui/widgets/Menu.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

using Stage = TitleScene::Stage;

const ObjectClass& TitleState::type() {
  static thread_local const ObjectClass shown(
      {{"wantsFillScale"_n, method(&TitleState::wantsFillScale)}, {"sgbPalettes"_n, method(&TitleState::zonesForMods)}},
      &Screen::type());
  return shown;
}

TitleState::TitleState(Game& game, const Table& callbacks) : Widget(game, type()) {
  copy(callbacks, {"onNewGame"_n, "onContinue"_n});
  set("isOpaque"_n, true);
}

void TitleState::enter(const Values&) {
  scene_ = TitleScene(game().data());
  stage_ = Stage::inviting;
}

void TitleState::update(double) {
  if (stage_ == Stage::answered) {
    if (--crying_ == 0) openMenu();
    return;
  }
  // An update that still finds behindMenu goes back to inviting here, so the scene moves on again
  // after the menu.
  stage_ = Stage::inviting;
  if (!pressed(Button::a) && !pressed(Button::start)) return scene_.step();
  if (!scene_.settled()) return scene_.settle();
  Sound::playCry(game().data(), scene_.holdMonster());
  stage_ = Stage::answered;
  crying_ = CRY_STEPS;
}

void TitleState::draw() {
  scene_.draw(stage_);
}

void TitleState::openMenu() {
  Table items = Table::make();
  const auto add = [&](const char* label, void (TitleState::*chosen)()) {
    items.append(MenuItem::make(Strings::get(label), boundTo(*this, chosen), true));
  };
  if (ProgressFile().exists()) add("CONTINUE", &TitleState::showSave);
  add("NEW GAME", &TitleState::newGame);
  add("OPTION", &TitleState::openOptions);

  // Two rows an entry and one more: 5 rows without a save file, 7 with CONTINUE.
  const int height = 2 * items.length() + 1;
  Table options = Table::make();
  TileBox{1, TileBox::ROWS - 2 - height, 11, height}.writeTo(options);  // standing on the meadow
  stage_ = Stage::behindMenu;
  game().stack().push(Held<Menu>::make(game(), items, options));
}

void TitleState::showSave() {
  // A file that exists may still fail to give a save, hence the second check before the card.
  const Save save = ProgressFile().peek();
  if (save.absent()) {
    TextBox::show(game(), Strings::get("The saved game\ncannot be read."));
    return;
  }
  const TileBox box{0, TileBox::ROWS - SaveCard::DATED_HEIGHT, TileBox::COLUMNS, SaveCard::DATED_HEIGHT};
  game().stack().push(Held<SaveCard>::make(game(), save, box, boundTo(*this, &TitleState::resume)));
}

void TitleState::openOptions() {
  Screens::push(game(), "OptionsMenu");
}

}  // namespace kirvane
