/*
 * Lists, selects, creates, renames and deletes the save slots of an edition or a cart, and puts
 * failures into that scope's notice. What lists_ holds are copies: ensureSlots() reads one when it
 * is first needed, refreshSlots() reads it again, and forgetAll() marks them as old. registry()
 * builds a new Slots for each call, so none is kept between steps. Where a write reports success,
 * the list, the options file or the mark is read back, and NOT_STORED is told if the change isn't
 * there.
 */
#include "launcher/SaveSlots.h"

#include "base/text/Ascii.h"
#include "core/Strings.h"
#include "host/FolderLock.h"
#include "save/PersistenceRoot.h"

namespace kirvane::launcher {

// The registry doesn't tell when its options file can't be written, so a change is read back.
static const Failure NOT_STORED{"the list of slots could not be written"};

static SaveScope saveScopeOf(const std::string& scope) {
  const auto cart = SaveSlots::cartOfScope(scope);
  return cart ? SaveScope::cart(*cart) : SaveScope::edition(scope);
}

const SlotListing* SaveSlots::List::find(const std::string& id) const {
  const auto found = std::ranges::find(slots, id, &SlotListing::id);
  return found == slots.end() ? nullptr : &*found;
}

std::optional<std::string> SaveSlots::cartOfScope(const std::string& scope) {
  constexpr std::string_view PREFIX = "cart_";
  // "cart_abc" gives "abc". The bare prefix names no cart, so saveScopeOf() takes it for an
  // edition's id.
  if (!scope.starts_with(PREFIX) || scope == PREFIX) return std::nullopt;
  return scope.substr(PREFIX.size());
}

Slots SaveSlots::registry(const std::string& scope) {
  return Slots(saveScopeOf(scope));
}

std::string SaveSlots::nameOf(const SlotListing& slot) {
  const auto player = slot.summary ? slot.summary->name : std::nullopt;
  // The player's own label wins over the name in the save, and a slot with neither is called a new
  // game.
  return slot.label.value_or(player.value_or(Strings::get("NEW GAME")));
}

const SaveSlots::List& SaveSlots::ensureSlots(const std::string& scope) {
  if (!of(scope).loaded) refreshSlots(scope);
  return of(scope);
}

void SaveSlots::refreshSlots(const std::string& scope) {
  const Slots slots = registry(scope);
  List& list = of(scope);
  list.slots = slots.list();
  list.active = slots.active().value_or("");
  // Another window may have deleted the one that was loaded here, or have made the first.
  if (!list.slots.empty() && !list.find(list.active)) {
    // The slot in use is remembered by this process and would go on naming one that isn't listed.
    // It is dropped before active() is asked again.
    SaveState::shared().slotInUse.erase(saveScopeOf(scope).key());
    list.active = slots.active().value_or("");
  }
  list.loaded = true;
}

void SaveSlots::forgetAll() {
  // The old rows stay readable through of() until ensureSlots() or refreshSlots() replaces them.
  for (auto& [scope, list] : lists_) list.loaded = false;
}

void SaveSlots::selectSlot(const std::string& scope, const std::string& id) {
  if (const auto selected = registry(scope).select(id)) {
    of(scope).active = id;  // for as long as this process runs, in any case
    // The options are loaded anew to see what was stored. If that differs, the notice says so, but
    // the selection above still holds.
    if (SlotRegistry(saveScopeOf(scope).registry(OptionsFile().load())).inUse() != id)
      uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(NOT_STORED));
  } else {
    uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(selected));
    refreshSlots(scope);
  }
}

void SaveSlots::newSlot(const std::string& scope) {
  const auto created = registry(scope).create();
  if (!created) return uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(created.failure()));
  refreshSlots(scope);
  // An id that isn't in the list just read was not stored, so it must not be selected.
  if (!of(scope).find(*created)) return uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(NOT_STORED));
  selectSlot(scope, *created);
  uses_.pages["slots-" + scope] = INT_MAX;  // the last one, where it is listed
}

void SaveSlots::beginRename(const std::string& scope, const std::string& id) {
  const SlotListing* slot = of(scope).find(id);
  uses_.text.ask({.key = "rename",
                  .title = Strings::get("Name save slot"),
                  .text = slot ? slot->label.value_or("") : "",
                  .footnote = Strings::source("Enter to save - Esc to cancel - empty clears"),
                  .commit = [this, scope, id](const std::string& label) {
                    Result<void> renamed = registry(scope).rename(id, label);
                    refreshSlots(scope);
                    const SlotListing* stored = of(scope).find(id);
                    // The label is compared without its outer blanks, and an absent one equals "",
                    // so " Ann " matches "Ann" and clearing a label counts as stored.
                    if (renamed && stored && stored->label.value_or("") != trimmed(label)) renamed = NOT_STORED;
                    if (!renamed) uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(renamed));
                    return Result<void>();
                  }});
}

void SaveSlots::deleteSlot(const std::string& scope, const std::string& id) {
  const FolderLock otherWindowsWait(persistenceFolder());  // or one might save between the look and the last step
  // What couldn't be read for a moment, or was saved since, is listed as an empty slot.
  const SlotListing* shown = of(scope).find(id);
  // The row shows no summary, yet there is a save behind it now. The list is read again instead,
  // so that the player can see what would be deleted.
  if (shown && !shown->summary && registry(scope).source(id)) {
    uses_.notices.end(Notices::slots(scope));  // it may tell of the last deletion
    return refreshSlots(scope);
  }
  const Result<void> removed = registry(scope).remove(id);
  refreshSlots(scope);
  if (removed && of(scope).find(id)) return uses_.notices.tell(Notices::slots(scope), Notice::ofWrite(NOT_STORED));
  uses_.notices.tell(Notices::slots(scope), Notice::of(removed, "Deleted " + id + "."));
}

void SaveSlots::markSealBroken(const std::string& scope) {
  List& list = of(scope);
  // This goes by the active slot as last read, so the list must have been loaded: of() alone would
  // make one with an empty id.
  const Result<void> marked = registry(scope).markSealBroken(list.active);
  uses_.notices.tell(Notices::slots(scope),
                     Notice::ofWrite(marked && !registry(scope).sealBroken(list.active) ? NOT_STORED : marked));
  refreshSlots(scope);
}

}  // namespace kirvane::launcher
