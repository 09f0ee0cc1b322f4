#pragma once
#include <map>
#include <set>

#include "base/FileStore.h"
#include "mods/manifest/ModTargets.h"

namespace kirvane {

enum class ModState { pending, disabled, loaded, failed, invalid, blockedDependency, conflict, wrongGeneration };
const char* stateName(ModState state);  // as mods and the manager know it

// One installed mod, and how it has fared in this boot.
struct ModRecord {
  ModManifest manifest;
  bool enabled = true;  // the player's switch as this boot applies it; a mod that fails keeps it
  ModState state = ModState::pending;
  bool failed = false;  // or skipped; there is no way back
  std::string failure = {};
  std::string skipReason = {};  // or the note on one that was forced
  bool forcedGen2 = false;

  const std::string& id() const { return manifest.id; }
  bool active() const { return enabled && !failed; }
  void switchTo(bool on);  // before the load
};

// The mods of one boot, and which of them may run, in which order. None of this runs their code.
class Roster {
 public:
  Roster(Table errors, ModTarget target) : errors_(std::move(errors)), target_(std::move(target)) {}

  void discover(FileStore& files);
  void add(ModManifest manifest);
  std::map<std::string, ModRecord>& all() { return mods_; }
  const std::map<std::string, ModRecord>& all() const { return mods_; }
  ModRecord* find(const std::string& id);
  std::vector<ModRecord*> active();  // by priority, and then by id: the order of every pass, and of its errors

  void fail(ModRecord& mod, ModState state, const std::string& reason);
  void skip(ModRecord& mod, const std::string& reason);  // not for this game: no fault, so no error

  void gateGeneration(const std::set<std::string>& forced);
  void validate(FileStore& files);

  void enforceDependencies();  // again after every failure, as it takes dependants along
  // Fails what can't stand together, and gives the rest with dependencies first. Otherwise the lower rank goes first.
  using Rank = std::function<int(const std::string& id)>;
  std::vector<ModRecord*> resolve(const Rank& rank);

 private:
  std::string faultOf(const ModManifest& manifest, FileStore& files) const;
  std::vector<DependencySpec> applying(const std::vector<DependencySpec>& specs) const;
  void checkDependency(ModRecord& mod, const DependencySpec& spec);
  void failCycles();
  void enforceConflicts();
  std::vector<ModRecord*> order(const Rank& rank);

  std::map<std::string, ModRecord> mods_;
  Table errors_;
  ModTarget target_;
};

}  // namespace kirvane
