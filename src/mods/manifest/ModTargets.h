#pragma once
#include "core/Version.h"
#include "mods/manifest/ModManifest.h"

namespace kirvane {

// The game that a question about a mod is asked for. Either half may be unknown.
struct ModTarget {
  std::string version = {};  // an edition's id
  std::optional<int> generation = {};
  std::string_view engine = Version::ENGINE;

  // The placeholder of a tree that was never released, of which no mod's range can know.
  bool devEngine() const { return engine.starts_with("0.0.0-"); }
};

// Which games a mod is for. Loader, launcher and manager all ask here, so that the player is shown what will happen.
class ModTargets {
 public:
  static Editions generationVersions(int generation);
  // Of an edition's id, "gen" and a number, or "all"; nothing for a token that names no game.
  static std::optional<Editions> expand(const Value& token);
  struct Normalized {
    Editions versions;
    std::vector<std::string> unknown;
  };
  static Normalized normalize(const Value& tokens);
  static Editions union_(const Editions& a, const Editions& b);
  static Editions legacy(bool gen2compat);  // what a manifest without `games` is for
  static bool covers(const Editions& versions, int generation);
  static Editions versions(const ModManifest& manifest);

  // Without a known edition the generation decides, and without that the active edition's.
  static bool supports(const ModManifest& manifest, const ModTarget& target);
  static bool runsHere(const ModManifest& manifest, const ModTarget& target, bool forced) {
    return forced || supports(manifest, target);
  }
  static bool specApplies(const DependencySpec& spec, const ModTarget& target);

  static std::string label(const ModManifest& manifest);  // "Gen 1+2", "Oxa/Orvo"
  static std::string chip(const ModManifest& manifest);   // the same in capitals
  static std::string gameLabel(const std::string& version);
  static std::string detail(const ModManifest& manifest, const std::string& version);
};

// A version or a range that can't be read is not within; an empty range takes anything.
bool versionWithin(std::string_view version, std::string_view range);

}  // namespace kirvane
