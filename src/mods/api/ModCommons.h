#pragma once
#include "base/Method.h"
#include "hooks/EventBus.h"
#include "hooks/HookBus.h"
#include "mods/api/DatasetViews.h"
#include "mods/api/ModInput.h"
#include "mods/content/Registries.h"
#include "mods/loader/Roster.h"
#include "mods/services/ModServices.h"

namespace kirvane {

class Game;

// All that the mods of one boot work on through their `mod` tables. Whatever a mod leaves here carries its id, so that
// it can be taken out again.
struct ModCommons {
  ModCommons(FileStore& files, ModTarget target, bool developer, Game* game);
  void rollback(const std::string& modId);

  FileStore& files;
  const ModTarget target;
  const bool developer;
  Game* const game;  // may be null

  Table data;
  Table errors = Table::make();
  Roster roster{errors, target};
  Registries content;
  std::shared_ptr<EventBus> events;
  std::shared_ptr<HookBus> hooks;
  ModInput input;
  // Each by mod id.
  Table exports = Table::make(), optionSchemas = Table::make(), migrations = Table::make(), modSave = Table::make();
  Table modOptions;
  Table imageCache = Table::make();  // by path
  DatasetViews datasets{files};
  ModServices services;
};

// One mod's place there. It makes the functions of that mod's table, which the mod may keep for longer than the session
// lasts: then they raise.
class ModSeat {
 public:
  ModSeat(const std::shared_ptr<ModCommons>& commons, const ModManifest& manifest)
      : commons_(commons), manifest_(&manifest) {}

  struct Call {
    ModCommons& commons;
    const ModManifest& manifest;
    const Values& given;  // of a method, the first is the table that it was called on
    const std::string& id() const { return manifest.id; }
    const Value& operator[](size_t index) const { return given[index]; }
  };
  template <class Run>
  Function bind(Run run) const {
    return bindAll([run](const Call& call) mutable {
      if constexpr (std::is_void_v<decltype(run(call))>)
        return run(call), Values{};
      else
        return asValues(run(call));
    });
  }

 private:
  Function bindAll(std::function<Values(const Call&)> run) const;

  std::weak_ptr<ModCommons> commons_;
  const ModManifest* manifest_;  // the roster's
};

}  // namespace kirvane
