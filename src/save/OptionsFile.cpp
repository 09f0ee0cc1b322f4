#include "save/OptionsFile.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/Merge.h"
#include "save/ModAnswers.h"

namespace kirvane {

namespace {

constexpr Name MOD_OPTIONS{"modOptions"}, CART_OPTIONS{"cartOptions"};

bool isFullSnapshot(const Table& options) {
  return std::ranges::none_of(Options::defaults().entries(),
                              [&](const auto& entry) { return options.get(entry.first).absent(); });
}

Table foldModOptions(Table stored, const Table& given) {
  for (const auto& [mod, values] : given.entries()) {
    if (values.kind() == Kind::table)
      Merge::layOver(stored.ensure(mod), Table(values));
    else
      stored.set(mod, values);
  }
  return stored;
}

// An earlier build kept the credential of sync here. No reader gets it, and only sync takes it out, once it has stored
// it.
Table withOldCredential(const Table& options, const Table& stored) {
  constexpr Name SAVE_SYNC{"saveSync"};
  const Table old = stored.table(SAVE_SYNC);
  if (old.get("deviceToken"_n).absent()) return options;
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
  Table buckets = Merge::shallowCopy(stored.table(CART_OPTIONS));
  Merge::layOver(buckets, options.table(CART_OPTIONS));
  Table bucket = Merge::shallowCopy(buckets.table(state_.cart));
  for (const Name& key : CART_KEYS) {
    bucket.set(key, options.get(key));
    options.set(key, stored.get(key));
  }
  buckets.set(state_.cart, bucket);
  options.set(CART_OPTIONS, buckets);
}

Options OptionsFile::load() const {
  const GuardedFile::Content content = file().read();
  if (content.damage) Logger::error("options load failed: %s", *content.damage);
  file().heal(content, file().name());
  return withCart(Options::merged(content.table));
}

Result<Options> OptionsFile::save(const Table& given) const {
  const Table stored = file().read().table;
  const Table whole = isFullSnapshot(given) ? Table::make() : withCart(Options(Merge::shallowCopy(stored)));
  Merge::layOver(whole, given);
  Options options = Options::merged(whole);
  if (const Table mods = stored.table(MOD_OPTIONS); !mods.absent())
    options.set(MOD_OPTIONS, foldModOptions(mods, given.table(MOD_OPTIONS)));
  splitOffCart(options, Options::merged(stored));
  if (const auto written = write(withOldCredential(options, stored)); !written) return written.failure();
  return withCart(options);
}

void OptionsFile::forgetModOption(const std::string& mod, const std::string& key) const {
  const Table stored = file().read().table;
  Table values = stored.table(MOD_OPTIONS).table(mod);
  if (values.get(key).absent()) return;
  values.set(key, {});
  static_cast<void>(write(stored));
}

Result<void> OptionsFile::write(const Table& options) const {
  const auto text = GuardedFile::encode(options);
  const auto fault = text ? file().write(*text, GuardedFile::Backup::newest) : GuardedFile::Fault{text.message()};
  if (!fault) return {};
  Logger::error("options save %s", fault->told());
  return Failure{fault->message};
}

void OptionsFile::refreshSlots(Options options) const {
  const Options stored = load();
  for (const Name& key : {"saveSlots"_n, "cartSlots"_n, "saveSync"_n}) options.set(key, stored.get(key));
}

Result<Options> OptionsFile::saveLive(const Options& options) const {
  if (options.absent()) return Failure{"there are no options to write"};
  refreshSlots(options);
  ModAnswers::copy(load(), options);
  return save(options);
}

void OptionsFile::inherit(const Table& old) const {
  if (const Table options = old.table("options"_n); !options.absent() && !file().exists())
    static_cast<void>(save(options));
}

}  // namespace kirvane
