/*
 * Gives a game a lasting id and judges whether the slot in use still holds that game. The id lies
 * in the save's meta and is also bound to the slot through Slots; `ensureId` brings the two
 * together, and `bind` is called again after a write. To judge a slot, its text is compared with
 * the one last read or written for this save, which SaveState keeps by table. What the player
 * decides about a game in the way lies in one record that all instances share.
 */
#include "save/Playthrough.h"

#include <algorithm>
#include <ctime>

#include "base/text/Format.h"
#include "base/text/SaveSerializer.h"
#include "host/Clock.h"
#include "save/ProgressText.h"

namespace kirvane {

namespace {

constexpr Name PLAYTHROUGH_ID{"playthroughId"};

// What the player last said about a game that another would erase.
struct {
  std::string theirs;
  Table ours;
  bool mayGo = false;
} lastWord;

}  // namespace

// `scope_` is made from `save_`, so it must stay declared after it in the class.
Playthrough::Playthrough(const Table& save, SaveState& state)
    : save_(save), state_(state), scope_(SaveScope::inPlay(state, save_.version())) {}

// The counter keeps ids of one run apart even within the same second; time, processor time and a
// heap address help to tell runs apart. Each is cut to 32 bits, which gives four groups of eight
// digits.
std::string Playthrough::newId() {
  static uint32_t sequence = 0;
  const auto somewhere = std::make_unique<char>();
  const auto word = [](auto number) { return static_cast<uint32_t>(number); };
  return formatText("%08x%08x%08x%08x", word(wallClockSeconds()), word(std::clock()),
                    word(reinterpret_cast<uintptr_t>(somewhere.get())), ++sequence);
}

void Playthrough::begin() const {
  Save(save_).ensure("meta"_n).set(PLAYTHROUGH_ID, newId());
  state_.newGame = save_;
}

std::string Playthrough::ensureId() const {
  if (save_.absent()) return "";
  const bool isNew = state_.newGame.is(save_);
  // Cleared before `bind` below, which calls this method again: that inner call must find an
  // ordinary save with an id and return at once, or the two would call each other without end.
  if (isNew) state_.newGame = {};
  if (!isNew && !ownId().empty()) return ownId();
  const std::string bound = boundId();
  if (ownId().empty()) Save(save_).ensure("meta"_n).set(PLAYTHROUGH_ID, bound.empty() ? newId() : bound);
  // A new game is bound here only when the slot has neither a name nor a file. Otherwise the slot
  // keeps its binding until this game has been written there.
  if (bound.empty() && !(isNew && slot().isUsed)) bind();
  return ownId();
}

void Playthrough::leaveNameToOther() const {
  const std::string own = ownId();
  const Slot here = slot();
  if (own.empty() || here.text == lastText()) return;
  if (isOursRenamed(here)) return Save(save_).ensure("meta"_n).set(PLAYTHROUGH_ID, idIn(here.game));
  const Options options = OptionsFile(state_).load();
  const auto isOurs = [&](const std::string& slot) { return scope_.playthroughIn(slot, options) == own; };
  // A name that this slot is bound to stays, even if another slot has it too. It is replaced only
  // when it is found solely elsewhere.
  if (!isOurs(slotKey()) && std::ranges::any_of(SlotRegistry(scope_.registry(options)).ids(), isOurs))
    Save(save_).ensure("meta"_n).set(PLAYTHROUGH_ID, newId());
}

// Ask it before reading the options: the first look into a scope may move its flat file, and what is bound to it.
std::string Playthrough::slotKey() const {
  return Slots(scope_, state_).active().value_or(SaveScope::FLAT);
}

std::string Playthrough::boundId() const {
  const std::string slot = slotKey();
  return scope_.playthroughIn(slot, OptionsFile(state_).load());
}

void Playthrough::bind() const {
  static_cast<void>(Slots(scope_, state_).bind(slotKey(), ensureId()));  // otherwise the next save does
}

std::string Playthrough::idIn(const Save& stored) const {
  const std::string id = stored.stamp().get(PLAYTHROUGH_ID).text();
  return id.empty() ? boundId() : id;
}

Playthrough::Slot Playthrough::slot() const {
  const auto file = Slots(scope_, state_).fileInUse();
  if (!file || !file->exists()) return {};
  const GuardedFile::Content content = file->read();
  return {true, Save(content.table), content.text, content.unread.has_value()};
}

std::variant<Playthrough::Stored, Refusal> Playthrough::selected() const {
  if (save_.absent()) return Refusal{"not_in_playthrough", "No selected playthrough is available."};
  if (!SaveScope::edition(save_.version()).known())
    return Refusal{"unknown_game", "The selected game version is unavailable."};
  const Save stored = slot().game;
  // -1 stands for no usable time, and a negative one in the save is treated the same way below.
  const double savedAt = stored.stamp().get("savedAt"_n).finite(-1);
  const std::string id = idIn(stored);
  if (id.empty()) return Refusal{"no_selected_playthrough", "The selected playthrough has no durable tool state."};
  return Stored{id, savedAt >= 0 ? std::optional(savedAt) : std::nullopt};
}

bool Playthrough::isStored() const {
  const Save stored = slot().game, known(SaveSerializer::decode(lastText()).valueOr({}));
  return !stored.absent() && !known.absent() && idIn(stored) == idIn(known);
}

void Playthrough::takeOverFrom(const Table& earlier) const {
  if (const std::string known = Playthrough(earlier, state_).lastText(); !known.empty())
    ProgressText(save_, state_).isAsIn(known);
  // `isDecided` asks for the very same table, so the player's answer would lapse when a new table
  // takes the old one's place.
  if (lastWord.ours.is(earlier)) lastWord.ours = save_;
}

void Playthrough::takeOverSelected() const {
  if (const Slot found = slot(); !found.game.absent()) ProgressText(save_, state_).isAsIn(found.text);
}

bool Playthrough::isDecided(const Slot& other, bool mayGo) const {
  return lastWord.ours.is(save_) && lastWord.theirs == other.text && lastWord.mayGo == mayGo;
}

// "Keep both" leaves this game's last save where it is, under a new name.
bool Playthrough::isOursRenamed(const Slot& found) const {
  // Puts the found game's id into our last text and compares the whole. If the last save had id
  // "a" and the slot has "b" with all else equal, it is ours; one more difference makes it another
  // game.
  Save last(SaveSerializer::decode(lastText()).valueOr(Table::make()));
  last.ensure("meta"_n).set(PLAYTHROUGH_ID, idIn(found.game));
  return SaveSerializer::equalData(last, found.game);
}

bool Playthrough::endangersOther() const {
  const Slot found = slot();
  // The check for an absent game comes first for a reason: a game that was never saved has an
  // empty last text, which could equal the empty text of an unreadable file and make that pass for
  // ours.
  const bool holdsOurs =
      !found.game.absent() && !found.hidesNewer && (found.text == lastText() || isOursRenamed(found));
  return found.isUsed && !holdsOurs && !isDecided(found, true);
}

void Playthrough::decideOnOther(bool mayGo) const {
  // Keeps the slot's text as it is now, so once the slot changes, the decision no longer fits and
  // the question is open again.
  lastWord = {slot().text, save_, mayGo};
}

bool Playthrough::sparesOther() const {
  return isDecided(slot(), false);
}

}  // namespace kirvane
