#include "mods/services/ModServices.h"

#include "mods/manifest/ModManifest.h"
#include "mods/sandbox/Sandbox.h"
#include "mods/services/RequireGate.h"
#include "ui/ModUI.h"

namespace kirvane {

ModServices::ModServices(FileStore& files, int generation, bool developer, Table errors, std::function<Value()> game)
    : files_(files),
      generation_(generation),
      developer_(developer),
      errors_(std::move(errors)),
      game_(std::move(game)) {}

ModServices::~ModServices() = default;

Result<Function> ModServices::loadFile(const ModManifest& manifest, const std::string& path) {
  Table& env = environments_[manifest.id];
  if (env.absent())
    env = Sandbox::envFor({manifest.id, manifest.permits("network"), requireGate(manifest, generation_, developer_)});
  return Sandbox::loadFile(files_, path, env);
}

void ModServices::plugInto(Table mod, const ModManifest&) {
  mod.set("ui"_n, ModUI::face());
}

void ModServices::release(const std::string& modId) {
  environments_.erase(modId);
}

}  // namespace kirvane
