/*
 * Keeps each cart as a file of its own and a registry of summary fields under one key of the
 * options. Reading a cart goes through `get`, which decodes the file and hashes the result, so
 * hash and content never come from the registry. `install` and `uninstall` change the file first
 * and the registry after it, `list` rebuilds the registry from the files, and `index` answers from
 * the registry alone. `capture` touches neither: it turns mods into pins and lets CartManifest
 * parse the whole.
 */
#include "carts/CartStore.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Ascii.h"
#include "base/text/Join.h"
#include "base/text/SaveSerializer.h"
#include "base/text/Semver.h"
#include "mods/manager/ModProfile.h"
#include "mods/manifest/Demand.h"
#include "save/OptionsFile.h"
#include "save/SaveScope.h"

namespace kirvane {

namespace {

constexpr Name OPTIONS_KEY{"carts"};

Failure notInstalled(const std::string& id) {
  return {formatText("cart %q is not installed", id)};
}

// Takes the fields from the cart's own record, never from the old registry entry. `list` compares
// these records with the stored ones, so a field added here reaches existing registries at the
// next `list`.
Table registryRecord(const InstalledCart& installed) {
  const Table cart = installed.cart.record();
  Table record = Table::make({{"hash"_n, installed.hash}, {"file"_n, CartStore::fileFor(installed.cart.id)}});
  for (const Name& key :
       {"id"_n, "title"_n, "version"_n, "author"_n, "base"_n, "seal"_n, "shell"_n, "finish"_n, "speeds"_n, "summary"_n})
    record.set(key, cart.get(key));
  return record;
}

// An empty answer lets `capture` pin the mod to GitHub; any text makes the pin local and is shown
// as the reason. With neither repo nor version it reads "no GitHub repo is recorded and version is
// missing, so it pins as 0.0.0".
std::string whyOnlyLocal(const CartStore::Available& mod, bool semantic) {
  std::vector<std::string> reasons;
  if (mod.github.empty()) reasons.push_back("no GitHub repo is recorded");
  if (mod.version.empty())
    reasons.push_back("version is missing, so it pins as 0.0.0");
  else if (!semantic)
    reasons.push_back(
        formatText("version %q is not a semantic version, so it pins as %s", mod.version, CartPin::UNPINNED_VERSION));
  // Looked at only when nothing else stands in the way, so a mod without a repo is not also blamed
  // for its hash. A SHA-256 digest is 64 hex digits.
  if (reasons.empty() && !isLowercaseHex(mod.sha256, 64)) reasons.push_back("no archive hash is known yet");
  return joinedBy(" and ", reasons);
}

}  // namespace

std::string CartStore::fileFor(const std::string& id) {
  return CartManifest::DIR + ("/" + id) + CartManifest::EXT;
}

Result<InstalledCart> CartStore::get(const std::string& id) const {
  // The id becomes part of a path, so it is checked before a file is touched.
  if (!SaveScope::isCartId(id)) return Failure{"unknown cart id"};
  // A failed read and an empty file both count as not installed.
  const std::string text = files_.read(fileFor(id)).valueOr("");
  if (text.empty()) return notInstalled(id);
  const Result<CartRecord> cart = CartManifest::decode(text);
  if (!cart) return cart.failure();
  // A renamed copy would otherwise list the same cart twice, and its id would lead to another
  // file.
  if (cart->id != id) return Failure{formatText("cart file %s names %q", fileFor(id), cart->id)};
  // The hash is of the decoded record, not of the bytes in the file.
  return InstalledCart{*cart, CartManifest::hash(*cart)};
}

Result<CartLabelArt> CartStore::labelArt(const std::string& id) const {
  const Result<InstalledCart> installed = get(id);
  if (!installed) return installed.failure();
  if (!installed->cart.labelArt) return Failure{"cart carries no label art"};
  return *installed->cart.labelArt;
}

Result<std::string> CartStore::export_(const std::string& id) const {
  const Result<InstalledCart> installed = get(id);
  return installed ? Result<std::string>(CartManifest::encode(installed->cart)) : installed.failure();
}

Result<InstalledCart> CartStore::install(std::string_view bytes) {
  const Result<CartRecord> cart = CartManifest::decode(bytes);
  if (!cart) return cart.failure();
  // The same version may be installed again. If the old file is missing or cannot be decoded,
  // `get` fails, there is nothing to compare with, and the new cart goes in.
  if (const Result<InstalledCart> old = get(cart->id); old && Semver::compare(cart->version, old->cart.version) == -1)
    return Failure{formatText("%s %s is older than the installed %s", cart->title, cart->version, old->cart.version)};
  Result<void> written = files_.createFolder(CartManifest::DIR);
  // The record is encoded anew, so the file need not match the given bytes. When the folder could
  // not be made, this is skipped and that failure is returned.
  if (written) written = files_.write(fileFor(cart->id), CartManifest::encode(*cart));
  // Read back, as a number keeps fewer digits in the file than the hash would take of it.
  const Result<InstalledCart> installed = written ? get(cart->id) : written.failure();
  if (!installed) return installed;
  // Reached only when the file reads back, so a cart that `get` refuses gains no entry here.
  Options options = OptionsFile().load();
  options.ensure(OPTIONS_KEY).set(cart->id, registryRecord(*installed));
  static_cast<void>(OptionsFile().save(options));  // the next list mends it
  return installed;
}

Result<void> CartStore::uninstall(const std::string& id) {
  if (!SaveScope::isCartId(id)) return Failure{"unknown cart id"};
  const Options options = OptionsFile().load();
  // Either trace is enough to go on: a file dropped into the folder may have no entry yet, and an
  // entry may outlast its file.
  const bool present = files_.info(fileFor(id)).has_value(), known = !options.table(OPTIONS_KEY).get(id).absent();
  if (!present && !known) return notInstalled(id);
  // If the file cannot be removed, the entry stays with it. Without an entry the work ends here
  // too, and the options are not saved.
  if (Result<void> removed = present ? files_.remove(fileFor(id)) : Result<void>(); !removed || !known) return removed;
  options.table(OPTIONS_KEY).set(id, {});
  return OptionsFile().save(options);
}

std::vector<Table> CartStore::index() {
  std::vector<Table> rows;
  // The key decides the id, whatever the record says. Entries with an invalid id or no record are
  // passed over; a missing title falls back to the id, a missing file to the name that the id
  // gives.
  for (const auto& [id, stored] : OptionsFile().load().table(OPTIONS_KEY).entries())
    if (const Table record(stored); SaveScope::isCartId(id.text()) && !record.absent())
      rows.push_back(with(record, {{"id"_n, id},
                                   {"title"_n, record.get("title"_n).text(id.text())},
                                   {"file"_n, record.get("file"_n).text(fileFor(id.text()))}}));
  // Lower case puts "apple" before "Banana"; the id settles equal titles.
  std::ranges::sort(rows, {}, [](const Table& row) {
    return std::pair(lowerCase(row.get("title"_n).text()), row.get("id"_n).text());
  });
  return rows;
}

std::vector<InstalledCart> CartStore::list() const {
  std::vector<InstalledCart> carts;
  Table registry = Table::make();
  for (const std::string& name : files_.list(CartManifest::DIR)) {
    if (!name.ends_with(CartManifest::EXT)) continue;
    // The id is the name up to its last dot. What `get` refuses is left out of the list and also
    // of the new registry.
    if (const Result<InstalledCart> installed = get(name.substr(0, name.rfind('.')))) {
      carts.push_back(*installed);
      registry.set(installed->cart.id, registryRecord(*installed));
    }
  }
  std::ranges::sort(carts, {},
                    [](const InstalledCart& one) { return std::pair(lowerCase(one.cart.title), one.cart.id); });
  Options options = OptionsFile().load();
  // Saves only when the files and the registry disagree. The registry is replaced as a whole, so
  // entries whose file is gone drop out.
  if (SaveSerializer::encode(options.ensure(OPTIONS_KEY)) != SaveSerializer::encode(registry))
    static_cast<void>(OptionsFile().save(with(options, {{OPTIONS_KEY, registry}})));
  return carts;
}

// Filters only after the full `list`, so the registry still covers the carts of all editions.
std::vector<InstalledCart> CartStore::listFor(const std::string& edition) const {
  std::vector<InstalledCart> carts = list();
  std::erase_if(carts, [&](const InstalledCart& one) { return one.cart.base != edition; });
  return carts;
}

Result<CartStore::Captured> CartStore::capture(const Table& identity, const std::vector<Available>& available,
                                               const Table& modOptions) {
  if (identity.absent()) return Failure{"cart identity is required"};
  std::vector<UnresolvedPin> unresolved;
  Table pins = Table::make();
  for (const Available& mod : available) {
    if (!CartManifest::isPinId(mod.id)) continue;
    // A version that does not parse is replaced in the pin, but `unresolved` keeps it as the mod
    // gave it.
    const bool semantic = Semver::parse(mod.version).has_value();
    const std::string reason = whyOnlyLocal(mod, semantic);
    if (!reason.empty()) unresolved.push_back({mod.id, mod.name.empty() ? mod.id : mod.name, mod.version, reason});
    const Table values = plainOptionValues(modOptions.table(mod.id));
    // Each pin is appended in the order of `available`, which becomes the order of the cart's
    // mods. Local pins keep whatever repo and hash are known.
    pins.append(CartPin{.id = mod.id,
                        .source = reason.empty() ? CartPin::GITHUB : CartPin::LOCAL,
                        .version = semantic ? mod.version : CartPin::UNPINNED_VERSION,
                        .repo = mod.github,
                        .sha256 = mod.sha256,
                        .enabled = mod.enabled,
                        .options = values.empty() ? Table() : values}
                    .record());
  }
  // Works on a copy, so the caller's identity keeps its own fields. A `load_order` in it is
  // blanked and does not reach the parser beside the new pins.
  const auto cart =
      CartManifest::parse(with(Merge::shallowCopy(identity), {{"mods"_n, pins}, {"load_order"_n, Value()}}));
  if (!cart) return cart.failure();
  return Captured{*cart, unresolved};
}

}  // namespace kirvane
