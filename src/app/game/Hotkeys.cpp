/*
 * Looks up the action of a key in a table and runs it, and offers keys that don't count there to
 * the display modes of mods. Changed options are written through the owner straight away.
 */
#include "app/game/Hotkeys.h"

#include "app/game/GameOwner.h"
#include "base/BoundTo.h"
#include "core/Strings.h"
#include "display/Pipelines.h"
#include "display/Tilt.h"
#include "ui/field/Saving.h"

namespace kirvane {

// The virtual functions are called when a key is pressed, not here, so the table can be filled
// before the derived class exists.
Hotkeys::Hotkeys(GameOwner& owner)
    : keys_{{"f1", [this] { quickSave(); }},
            {"f2", [this] { quickLoad(); }},
            {"1", [this] { cycleSpeed(1); }},
            {"2", [this] { cycleColors(); }},
            {"3", [this] { cycleTilt(); }}},
      owner_(owner) {}

bool Hotkeys::take(const std::string& key) {
  // Ours come first, so that no mod can shadow one.
  if (!counts(key)) return takeForPipeline(key);
  // `at` throws for an unknown key, so an override of `counts` may accept only keys in the table.
  keys_.at(key)();
  return true;
}

// Asks neither `counts` nor the gate, so `take` may still turn down a key that is found here.
bool Hotkeys::has(const std::string& key) const {
  return keys_.contains(key) || std::ranges::any_of(Pipelines::list(), [&](const Pipelines::Entry& mode) {
           return mode.def.get("hotkey"_n).is(key);
         });
}

// A save from the middle of a scene has half of its flags, which can shut the story for good.
void Hotkeys::quickSave() {
  if (!maySaveNow()) return owner_.notice().show(Strings::get("Can't save now."));
  // The answer may come later, so the callback finds the owner again through its face and does
  // nothing if there is none.
  mayReplaceSavedGame(owner_, boundTo(owner_.face(), [](const Values& given) {
                        auto* owner = objectOf<GameOwner>(given[0]);
                        if (owner && given[1].truthy() && !owner->writeSave())
                          owner->notice().show(Strings::get("The save failed!"));
                        return Values{};
                      }));
}

bool Hotkeys::takeForPipeline(const std::string& key) {
  const Gate gate = pipelineGate();
  if (!Pipelines::hotkey(key, gate.top, gate.overworld)) return false;
  Pipelines::syncOptions(owner_.options());
  Tilt::setLevel(owner_.options().get("tilt"_n).integer());
  owner_.writeOptions();
  return true;
}

void Hotkeys::keep(const Value& option, const Value& value) {
  Table options = owner_.options();
  if (options.absent()) return;
  options.set(option, value);
  owner_.writeOptions();
}

}  // namespace kirvane
