#pragma once
#include "base/FileStore.h"
#include "base/Value.h"

namespace kirvane {

struct ModManifest;

// A mod may ship a recipe in place of pictures: it makes them from the player's own cache, into a folder of the mod's
// that `Assets` looks into. A stamp there tells of which recipe and which import they were made.
struct AssetTransform {
  static constexpr const char *SOURCE_ROOT = "assets/generated/", *DERIVED_ROOT = "save/mod-derived/";

  // Succeeds when the mod's pictures are up to date, or when it has no recipe. `force` passes over the stamp.
  static Result<void> runFor(const ModManifest& mod, FileStore& files, bool force = false);
};

}  // namespace kirvane
