/*
 * Loads one edition's generated modules on demand, builds frozen registries over them and checks
 * records before they are served. Callers run ready() first, which compares the files with what
 * was loaded, then registries(), then checked() for a record. All of them share `data_` and the
 * raw bytes in `moduleCache_`, which forget() drops together. Once the dataset is retired or
 * rejected, nothing here makes it usable again.
 */
#include "mods/api/ViewedDataset.h"

#include <algorithm>

#include "base/Logger.h"
#include "base/text/SaveSerializer.h"
#include "import/CacheContract.h"
#include "import/CacheLayout.h"
#include "import/DatasetHydration.h"
#include "import/Gen2Dataset.h"
#include "mods/content/Builtins.h"

namespace kirvane {

namespace {

const SerializerLimits MODULE_LIMITS{.maxBytes = DatasetLimits::MODULE_BYTES,
                                     .maxNodes = DatasetLimits::VALUES,
                                     .maxDepth = DatasetLimits::DEPTH,
                                     .maxStringBytes = DatasetLimits::STRING_BYTES,
                                     .maxTableEntries = DatasetLimits::ENTRIES,
                                     .allowComments = true,
                                     .allowArray = true,
                                     .rootName = "generated data"};

// Hydration and the built-in records read these without asking for them.
std::vector<std::string> rootsToHydrate(int generation) {
  if (generation == 2) return {"type_chart", "items", "gen2Constants"};
  return {"type_chart", "constants", "kirvane", "field", "trainer_headers", "maps"};
}

}  // namespace

Result<std::string> ViewedDataset::prefixOf(const EditionRecord& edition, FileStore& files) {
  const auto found = CacheContract::inspect(edition.id, files, {.allowSource = true, .semantic = true});
  return found ? Result<std::string>(found->prefix) : found.failure();
}

// Optional modules are listed only if their file exists, while the others are listed regardless,
// so a missing one shows up when it is read. Sizes are checked before anything is loaded: seven
// modules of 7 MiB each pass the 8 MiB limit, but their 49 MiB fail the total of 48.
Result<ViewedDataset::Plan> ViewedDataset::planOf(const EditionRecord& edition, const std::string& prefix,
                                                  FileStore& files) {
  Plan plan{prefix, CacheContract::semanticModules(edition.generation)};
  for (const std::string& module : CacheContract::optionalSemanticModules(edition.generation))
    if (files.info(prefix + modulePath(module))) plan.modules.push_back(module);
  size_t total = 0;
  for (const std::string& module : plan.modules) {
    const size_t size = files.info(prefix + modulePath(module)).value_or(FileInfo()).size;
    if (size > DatasetLimits::MODULE_BYTES) return Failure{module + ": size limit"};
    if ((total += size) > DatasetLimits::ALL_BYTES) return Failure{"aggregate size limit"};
  }
  return plan;
}

std::optional<std::string> ViewedDataset::bytesOf(const Plan& plan, const std::string& module) const {
  if (!std::ranges::count(plan.modules, module)) return std::nullopt;
  Result<std::string> bytes = files_.read(plan.prefix + modulePath(module), DatasetLimits::MODULE_BYTES + 1);
  return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
}

bool ViewedDataset::staysRejected(const Plan& plan) const {
  // Two empty optionals compare equal, so a module that was rejected as unreadable stays rejected
  // for as long as it still cannot be read.
  return invalid_ && bytesOf(plan, invalid_->module) == invalid_->bytes;
}

void ViewedDataset::reject(const std::string& detail, const std::string& module, std::optional<std::string> bytes) {
  if (invalid_) return;
  // Only the first rejection is kept. It must be stored before forget(), because `module` may
  // refer to a key of `moduleCache_`, which forget() destroys.
  invalid_ = {module, std::move(bytes)};
  forget();
  Logger::warn("dataset %s cache rejected: %s", edition_.id, detail);
}

void ViewedDataset::forget() {
  moduleCache_.clear();
  // A new table instead of an emptied one, so whoever still holds the old data does not see it
  // vanish.
  data_ = Table::make();
  registries_.reset();
}

bool ViewedDataset::ready() {
  if (!usable()) return false;
  const Result<std::string> prefix = prefixOf(edition_, files_);
  if (!prefix) {
    retire();
    Logger::warn("dataset %s unavailable: %s", edition_.id, prefix.message());
    return false;
  }
  const Result<Plan> plan = planOf(edition_, *prefix, files_);
  if (!plan) return reject(plan.message()), false;
  // The new plan is stored either way; what was loaded is dropped only if the prefix or the list
  // of modules differs.
  if (std::exchange(plan_, *plan) != *plan) forget();
  for (const auto& [module, cached] : moduleCache_) {
    const std::optional<std::string> bytes = bytesOf(plan_, module);
    if (bytes == cached) continue;
    // A changed file only means loading afresh, but an unreadable one rejects the dataset. Both
    // clear the map that this loop walks, so the loop has to end here.
    bytes ? forget() : reject(module + ": unreadable generated module", module);
    break;
  }
  return usable();
}

std::string ViewedDataset::moduleOf(const std::string& root) const {
  if (edition_.generation == 1) return root;
  return root == "gen2HeldItems" ? "items" : gen2::Gen2Dataset::moduleOf(root);
}

Table ViewedDataset::root(const std::string& key) {
  const std::string module = moduleOf(key);
  // A module is decoded once and lands under the key that first asked for it. Keys without a
  // module in the plan are looked up in `data_` too, where hydration or the built-ins may have put
  // them.
  if (!usable() || moduleCache_.contains(module) || !std::ranges::count(plan_.modules, module)) return data_.table(key);
  std::optional<std::string> bytes = bytesOf(plan_, module);
  if (!bytes) return reject(module + ": unreadable generated module", module), Table();
  // Counts the bytes really read, as a file may have grown since the plan added up the sizes.
  size_t held = bytes->size();
  for (const auto& [name, cached] : moduleCache_) held += cached.size();
  if (held > DatasetLimits::ALL_BYTES) return reject("aggregate size limit", module, bytes), Table();
  const Result<Table> decoded = SaveSerializer::decode(*bytes, MODULE_LIMITS);
  if (!decoded) return reject(module + ": " + decoded.message(), module, bytes), Table();
  moduleCache_[module] = std::move(*bytes);
  data_.set(key, *decoded);
  return *decoded;
}

std::shared_ptr<Registries> ViewedDataset::registries() {
  if (registries_) return registries_;
  try {
    // The order matters: hydration works on roots that are already in `data_`, and the built-ins
    // are installed before the freeze. A root that fails to load rejects the dataset without
    // raising, hence the check after the loop.
    for (const std::string& key : rootsToHydrate(edition_.generation)) root(key);
    if (!usable()) return nullptr;
    DatasetHydration::apply(data_, edition_);
    const auto made =
        std::make_shared<Registries>(edition_.generation, [this](const std::string& key) { return root(key); });
    Builtins::install(*made, data_);
    made->freeze();
    // Building reads through root(), which may reject the dataset midway; then `made` is dropped
    // and the caller gets null.
    if (usable()) registries_ = made;
  } catch (const Error& failure) {
    reject(failure.what());
  }
  return registries_;
}

Value ViewedDataset::checked(const Registry& registry, const std::string& id) {
  const Value record = registry.get(id);
  // Asked after the record is fetched, since fetching may load a module and thereby reject the
  // dataset.
  if (record.absent() || !usable()) return {};
  const RegistrySpec& spec = registry.spec();
  const Result<void> sound = spec.check(id, record, RegistrySpec::Verb::override);
  if (sound) return record;
  // The part before the first dot is the root: "audio.songs" gives "audio". The module's cached
  // bytes go into the rejection, so that staysRejected() can tell whether the file has been
  // replaced.
  const std::string module = moduleOf(spec.target.substr(0, spec.target.find('.')));
  const auto cached = moduleCache_.find(module);
  reject("invalid " + spec.name + " record: " + sound.message(), module,
         cached == moduleCache_.end() ? std::nullopt : std::optional(cached->second));
  return {};
}

}  // namespace kirvane
