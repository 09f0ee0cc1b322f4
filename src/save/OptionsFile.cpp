/*
 * Reads the options file into a full table, and writes it back by reading, editing and writing
 * under one folder lock. `load` has OptionsChanges remember what it returns; `save` gives `change`
 * an edit that carries over what differs from that memory, then renews it. A cart's values are
 * laid over the table on the way in and moved to the cart's own bucket on the way out, so callers
 * see one flat set of keys.
 */
#include "save/OptionsFile.h"

#include "base/Logger.h"
#include "base/Merge.h"
#include "host/FolderLock.h"
#include "save/OptionsChanges.h"
#include "save/PersistenceRoot.h"

namespace kirvane {

namespace {

constexpr Name CART_OPTIONS{"cartOptions"};

// An earlier build kept the credential of sync here. No reader gets it, and only sync takes it out, once it has stored
// it.
Table withOldCredential(const Table& options, const Table& stored) {
  constexpr Name SAVE_SYNC{"saveSync"};
  const Table old = stored.table(SAVE_SYNC);
  if (old.get("deviceToken"_n).absent()) return options;
  // Options::merged has blanked the token in `options`, so writing them as they are would wipe it
  // from the disk. Both levels are copied, so the restored token doesn't show up in the caller's
  // table.
  Table whole = Merge::shallowCopy(options), block = Merge::shallowCopy(options.table(SAVE_SYNC));
  for (const Name& key : {"account"_n, "deviceToken"_n}) block.set(key, old.get(key));
  whole.set(SAVE_SYNC, block);
  return whole;
}

}  // namespace

Options OptionsFile::withCart(Options options) const {
  if (state_.cart.empty()) return options;
  const Table bucket = options.table(CART_OPTIONS).table(state_.cart);
  for (const Name& key : CART_KEYS)
    if (const Value value = bucket.get(key); !value.absent()) options.set(key, value);
  return options;
}

void OptionsFile::splitOffCart(Options options, const Options& stored) const {
  if (state_.cart.empty()) return;
  Table buckets = Merge::shallowCopy(options.table(CART_OPTIONS));
  Table bucket = Merge::shallowCopy(buckets.table(state_.cart));
  for (const Name& key : CART_KEYS) {
    // The bucket must take the value before the next line puts the player's own back. With
    // textSpeed 3 stored and 1 chosen while the cart is played, the bucket gets 1 and the top
    // level stays 3.
    bucket.set(key, options.get(key));
    options.set(key, stored.get(key));
  }
  buckets.set(state_.cart, bucket);
  options.set(CART_OPTIONS, buckets);
}

Options OptionsFile::load() const {
  const FolderLock otherWindowsWait(persistenceFolder());  // or what is mended here might be newer by then
  const GuardedFile::Content content = file().read();
  if (content.damage) Logger::error("options load failed: %s", *content.damage);
  file().heal(content, file().name());
  const Options options = withCart(Options::merged(content.table));
  // Settled with the cart's values already laid in; otherwise they would count as changes at the
  // next save.
  OptionsChanges::settle(options);
  return options;
}

Result<void> OptionsFile::save(const Table& options) const {
  if (options.absent()) return Failure{"there are no options to write"};
  auto written = change([&](const Options& current) { OptionsChanges::carryInto(current, options); });
  // After a failed write the old memory stays, so the same changes are carried again next time.
  if (written) OptionsChanges::settle(options);
  return written;
}

Result<void> OptionsFile::change(const std::function<void(const Options&)>& how) const {
  const FolderLock otherWindowsWait(persistenceFolder());
  const GuardedFile::Content content = file().read();
  const Table& stored = content.table;
  const Options current = withCart(Options::merged(stored));
  how(current);
  // Merged a second time, because `current` has lost the player's values of CART_KEYS under those
  // of the cart.
  splitOffCart(current, Options::merged(stored));
  // Defaults never take the place of settings that may be back in a moment.
  const auto text = stored.absent() && content.unread ? Failure{*content.unread}
                                                      : GuardedFile::encode(withOldCredential(current, stored));
  const auto fault = text ? file().write(*text, GuardedFile::Backup::newest) : GuardedFile::Fault{text.message()};
  if (!fault) return {};
  Logger::error("options save %s", fault->told());
  return Failure{fault->message};
}

void OptionsFile::inherit(const Table& old) const {
  if (const Table options = old.table("options"_n); !options.absent() && !file().exists())
    static_cast<void>(save(options));
}

}  // namespace kirvane
