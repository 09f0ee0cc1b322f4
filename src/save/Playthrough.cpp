#include "save/Playthrough.h"

#include <ctime>

#include "base/text/Format.h"
#include "host/Clock.h"
#include "host/Sha256.h"

namespace kirvane {

namespace {

constexpr Name PLAYTHROUGH_ID{"playthroughId"};
constexpr size_t DIGITS = 32;

// What the player last said about a game that another would erase.
struct {
  std::string theirs, ours;
  bool mayGo = false;
} lastWord;

}  // namespace

Playthrough::Playthrough(const Table& save, SaveState& state) : save_(save), state_(state) {}

std::string Playthrough::newId() {
  static uint32_t sequence = 0;
  const auto somewhere = std::make_unique<char>();
  const auto word = [](auto number) { return static_cast<uint32_t>(number); };
  return formatText("%08x%08x%08x%08x", word(wallClockSeconds()), word(std::clock()),
                    word(reinterpret_cast<uintptr_t>(somewhere.get())), ++sequence);
}

void Playthrough::begin(Save save) {
  save.ensure("meta"_n).set(PLAYTHROUGH_ID, newId());
}

void Playthrough::identify(Save save, std::string_view text) {
  if (save.stamp().get(PLAYTHROUGH_ID).text().empty())
    save.ensure("meta"_n).set(PLAYTHROUGH_ID, sha256(text).substr(0, DIGITS));
}

std::string Playthrough::ensureId() const {
  if (save_.absent()) return "";
  if (ownId().empty()) begin(save_);
  return ownId();
}

Playthrough::Slot Playthrough::slot() const {
  const auto file = Slots(SaveScope::inPlay(state_, save_.version()), state_).fileInUse();
  if (!file || !file->exists()) return {};
  const GuardedFile::Content content = file->read();
  if (content.table.absent()) return {.isUsed = true};
  const Save stored(content.table);
  identify(stored, content.text);
  const double savedAt = stored.stamp().get("savedAt"_n).finite(-1);
  return {true, Stored{Playthrough(stored, state_).ownId(), savedAt >= 0 ? std::optional(savedAt) : std::nullopt},
          sha256(content.text)};
}

std::variant<Playthrough::Stored, Refusal> Playthrough::selected() const {
  if (save_.absent()) return Refusal{"not_in_playthrough", "No selected playthrough is available."};
  if (!SaveScope::edition(save_.version()).known())
    return Refusal{"unknown_game", "The selected game version is unavailable."};
  if (auto stored = slot().game) return *std::move(stored);
  return Refusal{"no_selected_playthrough", "The selected playthrough has no durable tool state."};
}

bool Playthrough::isStored() const {
  const auto stored = slot().game;
  return stored && stored->id == ownId();
}

// One that came out of a checkpoint was never read from a file.
bool Playthrough::holdsOurs(const Slot& found) const {
  const std::string known = state_.lastTexts.get(save_).text();
  return found.game && found.game->id == ensureId() && (known.empty() || sha256(known) == found.digest);
}

bool Playthrough::isDecided(const Slot& other, bool mayGo) const {
  return lastWord.ours == ensureId() && lastWord.theirs == other.digest && lastWord.mayGo == mayGo;
}

bool Playthrough::endangersOther() const {
  const Slot found = slot();
  return found.isUsed && !holdsOurs(found) && !isDecided(found, true);
}

void Playthrough::decideOnOther(bool mayGo) const {
  lastWord = {slot().digest, ensureId(), mayGo};
}

bool Playthrough::sparesOther() const {
  return isDecided(slot(), false);
}

}  // namespace kirvane
