#include "save/Playthrough.h"

#include <ctime>

#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "host/Clock.h"
#include "host/Sha256.h"
#include "save/ProgressText.h"

namespace kirvane {

namespace {

constexpr Name PLAYTHROUGH_ID{"playthroughId"};
constexpr size_t DIGITS = 32;

// What the player last said about a game that another would erase.
struct {
  std::string theirs;
  Table ours;
  bool mayGo = false;
} lastWord;

std::string idIn(const Save& stored, std::string_view text) {
  if (stored.absent()) return "";
  Playthrough::identify(stored, text);
  return stored.stamp().get(PLAYTHROUGH_ID).text();
}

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
  const std::string id = idIn(stored, content.text);
  const double savedAt = stored.stamp().get("savedAt"_n).finite(-1);
  return {true, Stored{id, savedAt >= 0 ? std::optional(savedAt) : std::nullopt}, content.text};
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
  const std::string known = lastText();
  return stored && stored->id == idIn(Save(SaveSerializer::decode(known).valueOr({})), known);
}

void Playthrough::takeOverFrom(const Table& earlier) const {
  if (const std::string known = Playthrough(earlier, state_).lastText(); !known.empty())
    ProgressText(save_, state_).isAsIn(known);
  if (lastWord.ours.is(earlier)) lastWord.ours = save_;
}

void Playthrough::takeOverSelected() const {
  if (const Slot found = slot(); found.game) ProgressText(save_, state_).isAsIn(found.text);
}

bool Playthrough::isDecided(const Slot& other, bool mayGo) const {
  return lastWord.ours.is(save_) && lastWord.theirs == other.text && lastWord.mayGo == mayGo;
}

bool Playthrough::endangersOther() const {
  const Slot found = slot();
  const bool holdsOurs = found.game && found.text == lastText();
  return found.isUsed && !holdsOurs && !isDecided(found, true);
}

void Playthrough::decideOnOther(bool mayGo) const {
  lastWord = {slot().text, save_, mayGo};
}

bool Playthrough::sparesOther() const {
  return isDecided(slot(), false);
}

}  // namespace kirvane
