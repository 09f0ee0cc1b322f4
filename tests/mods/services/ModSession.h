#pragma once
#include <gmock/gmock.h>

#include "base/ModCode.h"
#include "mods/manifest/ModManifest.h"
#include "mods/services/ModServices.h"
#include "save/SaveState.h"
#include "support/FaultyDisk.h"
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
    // Through the mod's own `load`, so that a failing disk is not asked for the source.
    Function& load = loaders_[id];
    if (load.absent()) {
      ship(manifest(id).path + "/main.lua", "return load(...)");
      load = *services_.loadFile(manifest(id), manifest(id).path + "/main.lua");
    }
    const Values chunk =
        ModCode::run(load, {"local mod, game, given = ... " + source, "@" + manifest(id).path + "/main.lua"});
    if (chunk[0].absent()) return "does not compile: " + chunk[1].text();
    std::string told;
    const char* between = "";
    for (const Value& value : ModCode::run(Function(chunk[0]), {mod, game, given}))
      told += std::exchange(between, " | ") + spelled(value);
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
  std::map<std::string, Function> loaders_;
  ModServices services_;
};

// One disk for the mods' own files and for all that is kept, with a game in an identified playthrough.
struct ModServicesTest : testing::Test {
  ModServicesTest() {
    SaveState::shared() = {&disk};
    session.game = literal("{save = {version = 'oxa', meta = {playthroughId = 'p1'}}, stack = {states = {}}}");
  }
  ~ModServicesTest() override { SaveState::shared() = {}; }

  FaultyDisk disk;
  ModSession session{disk};
};

inline const std::string AT_CALLER = "raised mods/demo/main.lua:1: ";

}  // namespace kirvane
