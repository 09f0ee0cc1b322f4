/*
 * Runs the saving of a game as one sequence of questions and messages, started by the first
 * update, over the card.
 */
#include "ui/gen2/system/SaveMenu.h"

#include "audio/Sound.h"
#include "core/Strings.h"
#include "ui/field/Saving.h"
#include "ui/gen2/system/SaveCard.h"
#include "ui/widgets/Sequence.h"

namespace kirvane::gen2 {

static void offerToSave(Sequence& then, const Function& writer) {
  constexpr int STEPS_OF_SAVING = 30;
  // The second check is reached just after a yes to the first, and a no to either ends it without
  // writing.
  if (!then.ask(Strings::get("Save your\nprogress?")) || !mayReplaceSavedGame(then)) return;
  then.say(Strings::get("Saving…\nDon't turn it off."),
           Table::make({{"auto"_n, Table::make({{"delay"_n, STEPS_OF_SAVING}})}}));
  // A missing writer counts as a failed save.
  if (!writer.absent() && writer({})[0].truthy())
    return then.sayWithJingle(Strings::get("{PLAYER} saved\nthe game."), "Sfx_Save");
  Sound::play(then.game().data(), "Sfx_Denied");
  then.say(Strings::get("The game could\nnot be saved!"));
}

void SaveMenu::update(double) {
  // Later updates find the flag set, so the questions aren't started twice.
  if (std::exchange(begun_, true)) return;
  // Writer and onDone are copied into the sequence, which thus needs nothing of the menu while it
  // runs.
  Sequence::run(game(), [writer = Function(get("writer"_n)), onDone = get("onDone"_n)](Sequence& then) {
    offerToSave(then, writer);
    call(onDone);
  });
}

void SaveMenu::draw() {
  drawSaveCard(save(), 0, 0);
}

}  // namespace kirvane::gen2
