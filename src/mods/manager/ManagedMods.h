#pragma once
#include "mods/loader/Roster.h"
#include "mods/manager/ModProfile.h"
#include "mods/manager/ToggleResolution.h"

namespace kirvane {

class Game;
class Loader;

// A mod as the manager shows it. Its state is that of the boot, while `enabled` follows every switch since.
struct ListedMod : ModRecord {
  bool forced = false;    // onto a game that it isn't made for
  bool supported = true;  // made for this game

  const std::string& name() const { return manifest.name.empty() ? id() : manifest.name; }
  bool staged() const { return enabled != (state != ModState::disabled); }
  bool otherGame() const { return state == ModState::wrongGeneration || !(forced || supported); }
  const char* glyph() const;
};

// What the manager knows of a game's mods, and every write that it makes about them. It asks the player nothing.
class ManagedMods {
 public:
  explicit ManagedMods(Game& game) : game_(game) {}

  void refresh();  // also lets go of the active profile when the setup has left it
  const std::vector<ListedMod>& all() const { return mods_; }  // by id
  const ListedMod* find(const std::string& id) const;
  std::string nameOf(const std::string& id) const;
  std::set<std::string> enabledSet() const;
  std::vector<ModManifest> manifests() const;
  std::vector<const ListedMod*> staged() const;
  bool restartPending() const { return overridden_ || !staged().empty(); }
  Table errors() const;

  bool showsOwnSetup() const;   // neither safe mode's nor a cart's: only that can be told from profiles
  bool inEnforcedCart() const;  // whose player changes nothing of the plain game
  bool cartDecidesAbout(const std::string& id) const;
  ToggleResolution resolve(const std::string& id, bool want, const std::set<std::string>& enabled) const;
  // Both count from the next boot, and tell whether the answers are on the disk.
  bool commit(const ModProfile::Answers& flips);
  bool force(const std::string& id, bool on);
  bool canForce() const { return loader(); }

  Table options() const;  // the game's; one to throw away when it has none
  void writeOptions() const;
  const ModTarget& target() const { return target_; }

  Table schemaFor(const std::string& id) const;
  Value option(const std::string& id, const std::string& key) const;
  void setOption(const std::string& id, const std::string& key, const Value& value);  // an absent value removes it

 private:
  Loader* loader() const;
  void listLastStatus();
  bool matches(const ModProfile& profile) const;
  void changed();

  Game& game_;
  ModTarget target_;
  std::vector<ListedMod> mods_;
  bool overridden_ = false;
};

}  // namespace kirvane
