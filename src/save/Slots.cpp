/*
 * Ties the save files of one scope to their entries in the options file and to what this run
 * plays. Calls that name a slot go through check(), reach the file by way of GuardedFile, and
 * change the registry by way of OptionsFile. The maps in state_ are shared by scope key and can
 * differ from the options, which may be unwritable or chosen for a later run. active() settles the
 * slot in use and may adopt files as it does so, which is why list, create and remove call it
 * before they look at the registry.
 */
#include "save/Slots.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

namespace {

const Failure NOT_REGISTERED{"slot not registered"};

// An empty text and a missing one both become nothing, so a listing never carries an empty label
// or hash.
std::optional<std::string> textOf(const Value& value) {
  return value.text().empty() ? std::nullopt : std::optional(value.text());
}

}  // namespace

Result<void> Slots::isProgress(const Table& save) {
  if (save.absent()) return Failure{"missing save table"};
  if (save.table("player"_n).absent()) return Failure{"missing player record"};
  return {};
}

// Drops the outcome of the write. Where a failed write matters, as in fill() and bind(),
// OptionsFile is called directly.
void Slots::change(const std::function<void(SlotRegistry)>& how) const {
  static_cast<void>(
      OptionsFile(state_).change([&](const Options& options) { how(SlotRegistry(scope_.ensureRegistry(options))); }));
}

// Looks at the form of the id alone. Whether the slot is registered or has a file is for the
// caller to ask.
Result<void> Slots::check(const std::string& slot) const {
  if (!scope_.known()) return scope_.unknown();
  if (slot.empty()) return Failure{"missing slot id"};
  if (!SaveScope::isSlotId(slot)) return Failure{"invalid slot id"};
  return {};
}

std::optional<std::string> Slots::active() const {
  if (!scope_.known()) return std::nullopt;
  // The first call for a scope puts in an empty entry, so adoption is tried here once per scope.
  // adoptFiles() writes to this same entry; its key exists by then, so `found` stays valid and
  // shows the change.
  const auto [found, isNew] = state_.slotInUse.try_emplace(scope_.key());
  // What was adopted is in use even when the options could not be written.
  if (isNew && adoptFiles() && !found->second) found->second = registry().inUse();
  // Another window may have made a slot of the flat file that is played here.
  if (const auto played = state_.flatGame.find(scope_.key()); !found->second && played != state_.flatGame.end()) {
    // If the flat file holds playthrough "p1" and the options bind slot2 to "p1", slot2 becomes
    // the one in use. The first match wins, since the test on found->second skips the rest.
    const Options options = OptionsFile(state_).load();
    for (const std::string& id : SlotRegistry(scope_.registry(options)).ids())
      if (!found->second && scope_.playthroughIn(id, options) == played->second) found->second = id;
  }
  return found->second;
}

Result<GuardedFile> Slots::fileInUse() const {
  if (!scope_.known()) return scope_.unknown();
  const auto slot = active();
  return slot ? file(*slot) : GuardedFile(state_.files(), scope_.flatFile(), isProgress);
}

std::vector<SlotListing> Slots::list() const {
  if (!scope_.known()) return {};
  // Called for what it does, not for its answer: files that get adopted must be registered before
  // the registry is read.
  active();
  const SlotRegistry slots = registry();
  std::vector<SlotListing> rows;
  for (const std::string& id : slots.inUse() ? slots.ids() : onDisk()) {
    // A slot whose file does not decode keeps its row, without a summary, so that it can still be
    // seen and removed.
    const Table save = file(id).read().table;
    rows.push_back({id, save.absent() ? std::nullopt : std::optional(SlotSummary::of(save)),
                    textOf(slots.noted(SlotRegistry::LABEL, id)), textOf(slots.noted(SlotRegistry::CART_HASH, id)),
                    slots.noted(SlotRegistry::SEAL_BROKEN, id).isTrue()});
  }
  return rows;
}

Result<std::string> Slots::create() {
  if (!scope_.known()) return scope_.unknown();
  active();
  // A flat file that could not be moved must stay in use, so no list may be begun beside it.
  if (const auto adopted = adoptFiles(); !adopted) return adopted.failure();
  Result<std::string> slot = std::string();
  // The number is sought on the registry that is being changed, so the id and its entry come from
  // the same list. When freeId fails, nothing is added.
  change([&](SlotRegistry slots) {
    if ((slot = freeId(slots))) slots.add(*slot);
  });
  return slot;
}

Result<void> Slots::select(const std::string& slot) {
  if (auto checked = check(slot); !checked) return checked;
  if (auto adopted = adoptFiles(); !adopted) return adopted;
  change([&](SlotRegistry slots) { slots.select(slot); });
  // Set whether or not the options took the choice, so this run plays the chosen slot even when
  // they can't be written.
  state_.slotInUse[scope_.key()] = slot;
  return {};
}

// select() overwrites the slot in use, so it is kept and put back. While slot1 is played, choosing
// slot2 makes the registry name slot2, leaves slotInUse at slot1 and sets slotForNextBoot to
// slot2. A failed select changes neither map here.
void Slots::selectForNextBoot(const std::string& slot) {
  const auto inUse = active();
  if (!select(slot)) return;
  state_.slotInUse[scope_.key()] = inUse;
  state_.slotForNextBoot[scope_.key()] = slot;
}

Result<void> Slots::remove(const std::string& slot) {
  if (auto checked = check(slot); !checked) return checked;
  active();
  if (!registry().has(slot)) return NOT_REGISTERED;
  // The file goes before the entry: if it can't be removed, the slot stays listed.
  if (auto removed = file(slot).remove(); !removed) return removed;
  change([&](SlotRegistry slots) {
    slots.drop(slot);
    state_.slotInUse[scope_.key()] = slots.inUse();
  });
  static_cast<void>(bind(slot, ""));  // its number may be given out again
  return {};
}

Result<void> Slots::write(const std::string& slot, const Table& save) {
  if (auto checked = check(slot); !checked) return checked;
  if (auto whole = isProgress(save); !whole) return whole;
  // Encoded before the file is touched, so a save that can't be encoded leaves the old one in
  // place.
  const auto text = GuardedFile::encode(save);
  if (!text) return text.failure();
  if (const auto fault = file(slot).write(*text, GuardedFile::Backup::previous)) return Failure{fault->message};
  static_cast<void>(bind(slot, save.table("meta"_n).get("playthroughId"_n).text()));
  // A save without a hash leaves the one noted earlier as it is.
  const std::string hash = save.table("meta"_n).get("cartHash"_n).text();
  if (scope_.isCart() && !hash.empty()) static_cast<void>(setCartHash(slot, hash));  // the slot need not be listed yet
  return {};
}

// The slot is listed before it is written, as both the cart hash and the remove() that undoes a
// failed write need a registered slot.
Result<void> Slots::fill(const std::string& slot, const Table& save) {
  const auto add = [&](const Options& options) { SlotRegistry(scope_.ensureRegistry(options)).add(slot); };
  if (auto listed = OptionsFile(state_).change(add); !listed) return listed;  // nobody would ever see it
  const Result<void> written = write(slot, save);
  if (!written) static_cast<void>(remove(slot));
  return written;
}

std::optional<std::string> Slots::source(const std::string& slot) const {
  if (!check(slot)) return std::nullopt;
  GuardedFile::Content content = file(slot).read();
  return content.table.absent() ? std::nullopt : std::optional(std::move(content.text));
}

// Tells where the file belongs, not that it is there.
std::optional<std::string> Slots::diskPath(const std::string& slot) const {
  const std::string base = persistenceFolder();
  if (!check(slot) || scope_.isCart() || base.empty()) return std::nullopt;
  return base + "/" + scope_.slotFile(slot);
}

Result<void> Slots::note(const Name& kind, const std::string& slot, const Value& value) {
  if (auto checked = check(slot); !checked) return checked;
  const SlotRegistry known = registry();
  if (!known.has(slot)) return NOT_REGISTERED;
  // An equal value is not written again, which spares the options file a change.
  if (!known.noted(kind, slot).is(value)) change([&](SlotRegistry slots) { slots.note(kind, slot, value); });
  return {};
}

Result<void> Slots::rename(const std::string& slot, std::string_view label) {
  return note(SlotRegistry::LABEL, slot, orAbsent(trimmed(label)));
}

Result<void> Slots::bind(const std::string& slot, const std::string& playthrough) const {
  const OptionsFile file(state_);
  // Kept in memory even when the options already agree, as active() looks here to recognise the
  // flat game after it became a slot.
  if (slot == SaveScope::FLAT) state_.flatGame[scope_.key()] = playthrough;
  if (scope_.playthroughIn(slot, file.load()) == playthrough) return {};
  return file.change([&](const Options& options) { scope_.bind(slot, playthrough, options); });
}

std::optional<std::string> Slots::cartHash(const std::string& slot) const {
  return check(slot) ? textOf(registry().noted(SlotRegistry::CART_HASH, slot)) : std::nullopt;
}

Result<void> Slots::setCartHash(const std::string& slot, const std::string& hash) {
  return note(SlotRegistry::CART_HASH, slot, orAbsent(hash));
}

bool Slots::sealBroken(const std::string& slot) const {
  return check(slot) && registry().noted(SlotRegistry::SEAL_BROKEN, slot).isTrue();
}

Result<void> Slots::markSealBroken(const std::string& slot) {
  return note(SlotRegistry::SEAL_BROKEN, slot, true);
}

}  // namespace kirvane
