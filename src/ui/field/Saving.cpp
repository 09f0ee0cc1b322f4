/*
 * Asks before another saved game is replaced, and reports a save that failed. One form of the
 * question answers through a callback, the other wraps it for use within a `Sequence`.
 */
#include "ui/field/Saving.h"

#include "audio/Sound.h"
#include "base/ModCode.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "save/Playthrough.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

void mayReplaceSavedGame(Game& game, const Function& answer, std::string_view aboutAnother) {
  const Playthrough ours(game.save());
  if (!ours.endangersOther()) return static_cast<void>(answer({true}));
  const Function decide = ModCode::ours([ours, answer](const Values& given) {
    // Recorded before the answer is passed on, because the caller may begin to save at once.
    ours.decideOnOther(given[0].truthy());
    return answer(given);
  });
  if (aboutAnother.empty())
    aboutAnother = Strings::source("Another game is\nsaved here.\fErase that one\nand save yours?");
  // A game that is itself stored gets its own wording, even if the caller gave `aboutAnother`.
  const std::string_view question =
      ours.isStored() ? Strings::source("This game was also\nsaved elsewhere.\fErase that save\nand keep yours?")
                      : aboutAnother;
  // The cursor starts on "no", as "yes" gives up a save.
  TextBox::ask(game, Strings::get(question), decide, Table::make({{"defaultNo"_n, true}}));
}

bool mayReplaceSavedGame(Sequence& then) {
  return then.await([&](const Function& done) { mayReplaceSavedGame(then.game(), done); })[0].truthy();
}

void tellSaveFailed(Game& game, const Value& onDone) {
  Sound::play(game.data(), "Denied");
  TextBox::show(game, Strings::get("The game could\nnot be saved!"), onDone);
}

}  // namespace kirvane
