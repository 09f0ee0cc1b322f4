#pragma once
#include <gmock/gmock.h>

#include "mods/manifest/ModManifest.h"
#include "mods/services/ModServices.h"
#include "support/Lua.h"

namespace kirvane {

// Mods that have their environment and services, and no loader.
class ModSession {
 public:
  explicit ModSession(FileStore& files, int generation = 1, bool developer = false)
      : files_(files), services_(files, generation, developer, errors, [this] { return Value(game); }) {}

  // A mod is made when it is first named.
  ModManifest& manifest(const std::string& id) {
    auto [found, isNew] = manifests_.try_emplace(id);
    if (isNew) found->second = {.id = id, .path = "mods/" + id};
    return found->second;
  }
  void ship(const std::string& path, std::string_view bytes) {
    must(files_.createFolder(parentOf(path)));
    must(files_.write(path, bytes));
  }
  ModServices& services() { return services_; }

  // Runs this as the mod's "main.lua", with `mod` and `game`. Tells what it gave, or "raised" and the message.
  std::string run(const std::string& source, const std::string& id = "demo") try {
    Table& mod = tables_[id];
    if (mod.absent()) services_.plugInto(mod = Table::make(), manifest(id));
    const std::string path = manifest(id).path + "/main.lua";
    ship(path, "local mod, game, given = ... " + source);
    const auto chunk = services_.loadFile(manifest(id), path);
    if (!chunk) return "does not compile: " + chunk.message();
    std::string told;
    for (const Value& value : (*chunk)({mod, game, given})) told += (told.empty() ? "" : " | ") + spelled(value);
    return told;
  } catch (const Error& raised) {
    return std::string("raised ") + raised.what();
  }

  // Source and what it tells, one after another in one mod.
  using Cases = std::initializer_list<std::pair<std::string, std::string>>;
  void expect(Cases cases, const std::string& id = "demo") {
    for (const auto& [source, told] : cases) EXPECT_EQ(run(source, id), told) << source;
  }

  Table errors = Table::make(), game;
  Value given;

 private:
  FileStore& files_;
  std::map<std::string, ModManifest> manifests_;
  std::map<std::string, Table> tables_;
  ModServices services_;
};

inline const std::string AT_CALLER = "raised mods/demo/main.lua:1: ";

}  // namespace kirvane
