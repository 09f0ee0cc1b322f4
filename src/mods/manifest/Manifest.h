#pragma once
#include "base/Result.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// Judges a mod's "manifest.json". It touches no file: whether those that it names are there is the loader's question.
class Manifest {
 public:
  static constexpr const char* FILE_NAME = "manifest.json";
  static constexpr const char* PROFILES[] = {"content", "overhaul", "total_conversion"};
  static constexpr const char* PERMISSIONS[] = {"network", "filesystem", "engine_internals", "steps", "background"};
  // Two linked games must agree on what these hold.
  static constexpr const char* LINK_REGISTRIES[] = {"kirvane", "moves", "type_chart", "statuses", "move_effects"};

  // Fails with the first fault. Under api 1 an unknown profile, permission or game is only logged. The texts that
  // panels draw are made valid UTF-8, in `raw` as well.
  static Result<ModManifest> validate(const Value& raw, const std::string& path);
  static Result<ModManifest> decode(std::string_view json, const std::string& path);

  // "owner/repo", of that or of the repository's address; empty for an absent or blank value.
  static Result<std::string> parseGithub(const Value& value);
  static bool isId(std::string_view text);          // letters, digits, "_" and "-"
  static bool isRepository(std::string_view text);  // "owner/repo"

  // `conflicts` and then `incompatible`, each text once.
  static Table conflictEntries(const Table& raw);
};

}  // namespace kirvane
