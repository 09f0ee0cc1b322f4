#include "save/Playthrough.h"

#include <cmath>
#include <ctime>

#include "base/text/Format.h"
#include "host/Clock.h"
#include "save/Slots.h"

namespace kirvane {

Playthrough::Playthrough(const Table& save, SaveState& state)
    : save_(save), state_(state), scope_(SaveScope::inPlay(state, save_.version())) {}

std::string Playthrough::newId() {
  static uint32_t sequence = 0;
  const auto somewhere = std::make_unique<char>();
  const auto word = [](auto number) { return static_cast<uint32_t>(number); };
  return formatText("%08x%08x%08x%08x", word(wallClockSeconds()), word(std::clock()),
                    word(reinterpret_cast<uintptr_t>(somewhere.get())), ++sequence);
}

// Ask it before reading the options: the first look into a scope may move its flat file, and the binding with it.
std::string Playthrough::slotKey() const {
  return Slots(scope_, state_).active().value_or(SaveScope::FLAT);
}

std::optional<std::string> Playthrough::ensureId() {
  if (save_.absent()) return std::nullopt;
  if (!ownId().empty()) return ownId();
  const std::string slot = slotKey();
  const Options options = OptionsFile(state_).load();
  const bool fresh = state_.freshPlaythrough.is(save_);
  if (fresh) state_.freshPlaythrough = {};
  const std::string bound = scope_.binding(options, slot), id = fresh || bound.empty() ? newId() : bound;
  if (bound.empty()) {
    scope_.bind(options, slot, id);
    static_cast<void>(OptionsFile(state_).save(options));  // the next save binds it again
  }
  save_.ensure("meta"_n).set("playthroughId"_n, id);
  return id;
}

std::variant<std::string, Refusal> Playthrough::selectedId() const {
  if (save_.absent()) return Refusal{"not_in_playthrough", "No selected playthrough is available."};
  if (!SaveScope::edition(save_.version()).known())
    return Refusal{"unknown_game", "The selected game version is unavailable."};
  if (!ownId().empty()) return ownId();
  const std::string slot = slotKey();
  if (std::string bound = scope_.binding(OptionsFile(state_).load(), slot); !bound.empty()) return bound;
  return Refusal{"no_selected_playthrough", "The selected playthrough has no durable tool state."};
}

std::variant<Playthrough::NormalSave, Refusal> Playthrough::selectedNormalSave() const {
  const auto id = selectedId();
  if (const Refusal* refusal = std::get_if<Refusal>(&id)) return *refusal;
  const Save stored(Slots(scope_, state_).fileInUse()->read().table);
  if (stored.version() != SaveScope::edition(save_.version()).key()) return NormalSave{};
  const std::string storedId = Playthrough(stored, state_).ownId();
  if (!storedId.empty() && storedId != std::get<std::string>(id)) return NormalSave{};
  const double savedAt = stored.stamp().get("savedAt"_n).finite(-1);
  return NormalSave{true, savedAt >= 0 ? std::optional(savedAt) : std::nullopt};
}

void Playthrough::remember() const {
  const OptionsFile file(state_);
  const std::string slot = slotKey(), id = ownId();
  const Options current = Options::of(save_);
  const bool live = !current.absent();
  const Options options = live ? current : file.load();
  if (live) file.refreshSlots(options);
  const bool changed = !id.empty() && scope_.binding(options, slot) != id;
  if (changed) scope_.bind(options, slot, id);
  if (live || changed) static_cast<void>(file.save(options));  // progress is written all the same
}

}  // namespace kirvane
