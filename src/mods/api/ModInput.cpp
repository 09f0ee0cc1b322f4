/*
 * Presses buttons on the game's input table for mods and keeps a ledger of open holds by mod id.
 * Both ways in go through take(): press() notes the hold until release() or releaseAll() ends it,
 * while tap() ends it at once and notes nothing.
 */
#include "mods/api/ModInput.h"

#include <algorithm>

#include "base/Logger.h"

namespace kirvane {

// Through the face, as a tool may stand in for the game's input. Letting go never raises.
void ModInput::Hold::letGo() const {
  try {
    input.call("sourceRelease"_n, {buttonName(button), source});
  } catch (const std::exception& failure) {
    Logger::warn("%s could not let go of its button: %s", source, failure.what());
  }
}

ModInput::Hold ModInput::take(const std::string& modId, const Value& game, const Value& button) {
  const Table input = Table(game).table("input"_n);
  if (input.absent()) throw Error("mod.input needs the live game (see game.ready)");
  const std::optional<Button> known = buttonNamed(button.text());
  if (!known) throw Error("unknown GB button: " + button.shown());
  // The counter rises with each press, so two holds by mod `a` get the sources mod:a:1 and
  // mod:a:2, even for the same button.
  const Hold hold{input, *known, formatText("mod:%s:%d", modId, ++ledgers_[modId].seq)};
  input.call("sourcePress"_n, {buttonName(hold.button), hold.source});
  return hold;
}

void ModInput::tap(const std::string& modId, const Value& game, const Value& button) {
  take(modId, game, button).letGo();
}

Value ModInput::press(const std::string& modId, const Value& game, const Value& button) {
  const Hold hold = take(modId, game, button);
  ledgers_[modId].holds.push_back(hold);
  return hold.token;
}

bool ModInput::release(const std::string& modId, const Value& token) {
  std::vector<Hold>& holds = ledgers_[modId].holds;
  const auto found = std::ranges::find_if(holds, [&](const Hold& hold) { return hold.token.is(token); });
  if (found == holds.end()) return false;
  // Copied first, as erase() destroys the element that `found` points to. The hold has left the
  // ledger before input is called, so its token cannot end it twice.
  const Hold hold = *found;
  holds.erase(found);
  hold.letGo();
  return true;
}

void ModInput::releaseAll(const std::string& modId) {
  // The whole ledger goes, its counter included, so the mod's next press is numbered 1 again. An
  // id without a ledger gives an empty node, and nothing happens.
  if (const auto ledger = ledgers_.extract(modId))
    for (const Hold& hold : ledger.mapped().holds) hold.letGo();
}

void ModInput::releaseAll() {
  for (const auto& [modId, ledger] : std::exchange(ledgers_, {}))
    for (const Hold& hold : ledger.holds) hold.letGo();
}

}  // namespace kirvane
