/*
 * Builds what a mod runs in and fills its `mod` table. `holdingsOf` makes an environment and a
 * storage at the first call for an id, and `loadFile` and `plugInto` both go through it, so either
 * may come first and they meet in one environment. `plugInto` starts the services and lends their
 * functions, with refusals in place of what the manifest does not permit. `release` drops one
 * mod's services, while its environment and storage stay for the session.
 */
#include "mods/services/ModServices.h"

#include "base/CallSite.h"
#include "base/PlainFunction.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "host/net/Fetch.h"
#include "mods/gen2/Gen2Compat.h"
#include "mods/imports/ImportAccess.h"
#include "mods/imports/ModCache.h"
#include "mods/installed/BundledMods.h"
#include "mods/legacy/LegacyCompat.h"
#include "mods/services/AssetTransform.h"
#include "mods/services/Jobs.h"
#include "mods/services/Lend.h"
#include "mods/services/ModNet.h"
#include "mods/services/RequireGate.h"
#include "mods/services/StepCounts.h"
#include "mods/services/Storage.h"
#include "mods/vannor/HostCallbacks.h"
#include "ui/ModUI.h"

namespace kirvane {

namespace {

constexpr const char* NETWORK_PERMISSION = "network";

// The message is made up now and the function keeps a copy of it alone, so it does not depend on
// the manifest's lifetime. For `postLog` it says that mod.postLog needs the network permission and
// a log_url.
Function refusalOf(const ModManifest& manifest, const char* member, const char* permission, const char* andMore = "") {
  const std::string message =
      formatText("[%s] mod.%s needs the %q permission%s in manifest.json", manifest.id, member, permission, andMore);
  return Function([message](const Values&) -> Values { throw errorAtCaller(message); });
}

// Without the permission `available` answers false, so that a mod can ask quietly, and all else is refused.
Table permitted(Table service, const ModManifest& manifest, const char* member, const char* permission) {
  if (manifest.permits(permission)) return service;
  const Function refusal = refusalOf(manifest, member, permission);
  // This turns `available` into a refusal as well, so its quiet answer has to be set after the
  // loop.
  for (const auto& [name, operation] : service.entries()) service.set(name, refusal);
  return with(service, {{"available"_n, plainFunction(+[] { return false; })}});
}

// What jobs and requests have in common.
template <class Service>
Table handlesOf(const std::shared_ptr<Service>& service, bool (*available)()) {
  return Table::make({{"available"_n, plainFunction(available)},
                      {"poll"_n, lend(service, &Service::poll)},
                      {"release"_n, lend(service, &Service::release)},
                      {"cancel"_n, lend(service, &Service::cancel)}});
}

Table stepsFace(const std::shared_ptr<StepCounts::Queue>& queue) {
  return Table::make({{"available"_n, plainFunction(StepCounts::available)},
                      {"sync"_n, plainFunction(StepCounts::sync)},
                      {"poll"_n, lend(queue, &StepCounts::Queue::poll)}});
}

Table importsFace(const std::shared_ptr<ImportAccess>& imports) {
  return Table::make({{"info"_n, lend(imports, &ImportAccess::info)}, {"read"_n, lend(imports, &ImportAccess::read)}});
}

Table cacheFace(const std::shared_ptr<ModCache>& cache) {
  return Table::make({{"write"_n, lend(cache, &ModCache::write)},
                      {"read"_n, lend(cache, &ModCache::read)},
                      {"info"_n, lend(cache, &ModCache::info)},
                      {"exists"_n, lend(cache, &ModCache::exists)},
                      {"delete"_n, lend(cache, &ModCache::remove)}});
}

}  // namespace

// The functions of a mod hold its services only weakly: they end here, whatever the mod has kept.
struct ModServices::Holdings {
  template <class Service, class... Given>
  std::shared_ptr<Service> start(Given&&... given) {
    auto service = std::make_shared<Service>(std::forward<Given>(given)...);
    // This is the lasting owner: a lent function locks its weak pointer for the length of a call
    // and then lets go. Once the list is cleared, calling such a function throws that the mod is
    // no longer loaded.
    services.push_back(service);
    return service;
  }

  std::shared_ptr<Storage> storage;
  // Optional because it is filled after construction, when `storage` exists for it to read from.
  std::optional<LegacyCompat> compat;
  // A shared_ptr<void> still runs the real destructor, so clearing the list cancels requests and
  // frees job places.
  std::vector<std::shared_ptr<void>> services;
};

ModServices::ModServices(FileStore& files, int generation, bool developer, Table errors, std::function<Value()> game)
    : files_(files),
      generation_(generation),
      developer_(developer),
      errors_(std::move(errors)),
      game_(std::move(game)),
      steps_(std::make_unique<StepCounts>(files)) {}

ModServices::~ModServices() {
  if (mods_.empty()) return;
  // These calls run while the holdings still exist, since the members are destroyed after this
  // body.
  HostCallbacks::reset();
  ModUI::restore();
  gen2::Gen2Compat::endSession();
}

ModServices::Holdings& ModServices::holdingsOf(const ModManifest& manifest) {
  if (const auto known = mods_.find(manifest.id); known != mods_.end()) return *known->second;
  if (generation_ == 2) gen2::Gen2Compat::bind(game_);
  auto mod = std::make_unique<Holdings>(std::make_shared<Storage>(manifest.id));
  // Holds the storage itself and asks for the game at each read, so it follows whichever game is
  // running then.
  const auto stored = [storage = mod->storage, game = game_](const std::string& key) {
    return storage->readBytes(Table(game()), key)[0];
  };
  mod->compat.emplace(Sandbox::Options{manifest.id,
                                       manifest.permits(NETWORK_PERMISSION),
                                       requireGate(manifest, generation_, developer_, errors_),
                                       {},
                                       BundledMods::shipped().reviewedModulesFor(manifest.id)},
                      LegacyFiles(manifest.id, manifest.path, files_, SaveState::shared().files(), stored));
  // Entered when complete: if something above throws, the next call starts afresh instead of
  // finding half a mod.
  return *(mods_[manifest.id] = std::move(mod));
}

Result<Function> ModServices::loadFile(const ModManifest& manifest, const std::string& path) {
  return Sandbox::loadFile(files_, path, holdingsOf(manifest).compat->env());
}

void ModServices::plugInto(Table mod, const ModManifest& manifest) {
  Holdings& held = holdingsOf(manifest);
  const auto jobs = held.start<Jobs>(files_, manifest.id, manifest.path);
  const auto net = held.start<ModNet>(manifest.id, manifest.logUrl);
  const Table job = with(handlesOf(jobs, [] { return true; }), {{"run"_n, lend(jobs, &Jobs::run)}});
  const Table fetch = with(handlesOf(net, Fetch::available), {{"get"_n, lend(net, &ModNet::get)}});
  // Without the permission the queue is null, and `permitted` replaces the `poll` lent from it. A
  // real queue is given `*steps_`, which outlives it because `steps_` is declared before `mods_`.
  const Table steps = stepsFace(manifest.permits("steps") ? held.start<StepCounts::Queue>(*steps_) : nullptr);
  // The permission alone is not enough: with an empty log_url the mod gets the refusal that names
  // both.
  const bool logs = manifest.permits(NETWORK_PERMISSION) && !manifest.logUrl.empty();
  with(mod, {{"ui"_n, ModUI::face()},
             {"storage"_n, held.storage->face()},
             {"imports"_n, importsFace(held.start<ImportAccess>(manifest, files_))},
             {"cache"_n, cacheFace(held.start<ModCache>(manifest.id, SaveState::shared().files()))},
             {"job"_n, permitted(job, manifest, "job", "background")},
             {"fetch"_n, permitted(fetch, manifest, "fetch", NETWORK_PERMISSION)},
             {"steps"_n, permitted(steps, manifest, "steps", "steps")},
             {"postLog"_n, logs ? lend(net, &ModNet::postLog)
                                : refusalOf(manifest, "postLog", NETWORK_PERMISSION, " and a log_url")}});
}

void ModServices::release(const std::string& modId) {
  // Leaves the entry in `mods_`, so `legacyReport` still covers the mod and a later `plugInto`
  // starts new services in the same environment.
  if (const auto known = mods_.find(modId); known != mods_.end()) known->second->services.clear();
  HostCallbacks::undo(modId);
  gen2::Gen2Compat::rollback(modId);
}

void ModServices::runTransform(const ModManifest& manifest) {
  if (const auto current = AssetTransform::runFor(manifest, files_); !current)
    errors_.append(manifest.id + ": " + current.message());
}

Table ModServices::legacyReport(const Value& modId) const {
  Table all = Table::make();
  for (const auto& [id, mod] : mods_)
    if (const Table rows = mod->compat->report(); !rows.empty()) all.set(Value(id), rows);
  if (modId.absent()) return all;
  // A mod that is unknown or used nothing gets an empty table, not an absent one.
  return all.table(modId).absent() ? Table::make() : all.table(modId);
}

}  // namespace kirvane
