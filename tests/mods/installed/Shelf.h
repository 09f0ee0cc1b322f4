#pragma once
#include <gmock/gmock.h>

#include <filesystem>

#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "support/Lua.h"
#include "support/TempFolder.h"
#include "support/Zip.h"

namespace kirvane {

// A game folder with a package in it, and a save folder, both on the disk. The options lie in memory.
class Shelf : public testing::Test {
 protected:
  Shelf() {
    GameVersion::set("oxa");
    machine.put("game/package/readme", "");
    files.emplace(machine.pathOf("game/package"));
    SaveState::shared() = {&optionsDisk};
  }
  ~Shelf() override {
    SaveState::shared() = {};
    BundledMods::shipped() = BundledMods();
  }

  static std::string manifest(const std::string& id, const std::string& members = "") {
    return formatText(R"({"id": "%s", "name": "Mod %s", "version": "1.0.0", "entry": "main.lua"%s})", id, id,
                      members.empty() ? "" : ", " + members);
  }
  TempFolder& saves() { return files->saves; }
  void put(const std::string& id, const std::string& members = "") {
    saves().put("mods/" + id + "/manifest.json", manifest(id, members));
  }
  void store(const std::string& options) { ASSERT_TRUE(OptionsFile().save(literal(options))); }
  std::string stored(const Name& key) const { return spelled(OptionsFile().load().get(key)); }

  // The bytes of every file below a folder, by its path from there.
  using Contents = std::map<std::string, std::string>;
  static Contents contentsOf(const std::string& folder) {
    Contents all;
    std::error_code missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder, missing))
      if (!entry.is_directory()) all[entry.path().string().substr(folder.size() + 1)] = *readMachineFile(entry.path());
    return all;
  }

  // It takes so many more saves of the options, and is then full.
  struct : MemoryStore {
    Result<void> write(const std::string& path, std::string_view bytes) override {
      if (savesLeft == 0) return Failure{"disk full"};
      const Result<void> written = MemoryStore::write(path, bytes);
      if (path == "options.lua" && savesLeft > 0) savesLeft--;
      return written;
    }
    int savesLeft = -1;
  } optionsDisk;
  TempFolder machine;
  std::optional<TempGameFiles> files;
};

}  // namespace kirvane
