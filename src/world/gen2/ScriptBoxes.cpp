/*
 * Puts a script's texts, questions and windows on the state stack and takes them down again. The
 * standing text, the picture and the funds have one place each, and putUp empties a place before
 * filling it, so a second picture replaces the first. A text that does not stay closes by itself
 * and then continues the script; one that stays is left up until the next text, an answer,
 * dropText or clear.
 */
#include "world/gen2/ScriptBoxes.h"

#include "core/Game.h"
#include "core/StateStack.h"
#include "ui/gen2/boxes/FundsBox.h"
#include "ui/gen2/boxes/PictureWindow.h"
#include "ui/widgets/ChoiceBox.h"
#include "ui/widgets/TextBox.h"
#include "world/gen2/MapEffects.h"

namespace kirvane::gen2 {

void ScriptBoxes::showText(const std::string& text, const Function& done, bool stay, int hold) {
  dropText();
  // While a fade lifts, the call waits in a scene and then starts over with the same arguments.
  // The capture copies the text and `done`, as the caller's references may be gone by then.
  if (world_.effects().fadeIsLifting())
    return world_.play([=, this](Sequence& then) {
      world_.waitUntil(then, [this] { return !world_.effects().fadeIsLifting(); });
      showText(text, done, stay, hold);
    });
  kirvane::Game& game = world_.game();
  if (!stay) {
    // A hold of 30 becomes {auto = {delay = 30}}; a hold of 0 leaves the options empty.
    const Table options = hold > 0 ? Table::make({{"auto"_n, Table::make({{"delay"_n, hold}})}}) : Table();
    TextBox::show(game, text, world_.later([done](const Values&) { done({}); }), options);
    return;
  }
  const Function onShown = world_.later([this, done, hold](const Values&) {
    // Without an `update` it lets the world and its script go on.
    if (!text_.absent()) text_.set("update"_n, false);
    // With no hold the script goes on as soon as the text is shown; with 30 a scene waits that
    // long first.
    if (hold <= 0) return void(done({}));
    world_.play(done, [this, hold](Sequence& then) {
      world_.wait(then, hold);
      return Values{};
    });
  });
  putUp(text_,
        Held<TextBox>::make(game, text, Value(), Table::make({{"stay"_n, Table::make({{"onShown"_n, onShown}})}}))
            .face());
}

void ScriptBoxes::askYesOrNo(const Function& done) {
  world_.game().stack().push(Held<ChoiceBox>::make(world_.game(), world_.later([this, done](const Values& answer) {
    // The text goes before the script continues, as `done` may put up a new one in the same place,
    // which a later drop would take away.
    dropText();
    done({answer[0].truthy()});
  })));
}

void ScriptBoxes::dropText() {
  takeDown(text_);
}

void ScriptBoxes::showPicture(const std::string& species) {
  putUp(picture_, Held<PictureWindow>::make(world_.game(), species).face());
}

void ScriptBoxes::showFunds(Funds shown) {
  // The two flags are money and coins: `money` gives true and false, `coins` false and true,
  // `both` true twice.
  putUp(funds_, Held<FundsBox>::make(world_.game(), shown != Funds::coins, shown != Funds::money).face());
}

void ScriptBoxes::clear() {
  for (Table* place : {&text_, &picture_, &funds_}) takeDown(*place);
}

void ScriptBoxes::putUp(Table& place, const Table& box) {
  takeDown(place);
  world_.game().stack().push(place = box);
}

void ScriptBoxes::takeDown(Table& place) {
  // The place is emptied before the box leaves the stack, and an empty place is passed over, so
  // clear() may be called at any time.
  if (!place.absent()) world_.game().stack().remove(std::exchange(place, {}));
}

}  // namespace kirvane::gen2
