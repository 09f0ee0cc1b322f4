/*
 * Plays the refusal sound, then shows the message in a text box that is given `onDone`.
 */
#include "ui/field/SaveFailure.h"

#include "audio/Sound.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

void tellSaveFailed(Game& game, const Value& onDone) {
  Sound::play(game.data(), "Denied");
  TextBox::show(game, Strings::get("The game could\nnot be saved!"), onDone);
}

}  // namespace kirvane
