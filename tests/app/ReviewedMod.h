#pragma once
#include <gmock/gmock.h>

#include "app/Home.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "support/TempFolder.h"
#include "support/Zip.h"

namespace kirvane {

// A mod that ships with the game, of a seed made up for the test. An online game runs no other. Its source follows that
// of mods/prowler.lua, and both games' shells must be gone before it goes.
class ReviewedMod {
 public:
  explicit ReviewedMod(TempGameFiles& files, const std::string& source = "") {
    const std::string prowler = *readMachineFile("tests/app/mods/prowler.lua");
    files.saves.put("bundled-mods/prowler-1.zip",
                    zipOf({{"prowler/manifest.json", manifest("prowler")}, {"prowler/main.lua", prowler + source}}));
    shipped() = BundledMods(std::vector{ShippedSeed{"prowler", "1"}});
    EXPECT_THAT(shipped().mountAvailable().mounted, testing::ElementsAre("prowler"));
    EXPECT_TRUE(LauncherMods::setEnabled("prowler", true));
  }
  ~ReviewedMod() {
    EXPECT_TRUE(shipped().unmount("prowler"));
    shipped() = BundledMods();
  }
  ReviewedMod(const ReviewedMod&) = delete;

  static std::string manifest(const std::string& id) {
    return R"({"id": ")" + id + R"(", "name": "it", "version": "1", "entry": "main.lua", "gen2compat": true,
              "permissions": ["background", "network", "filesystem", "engine_internals"]})";
  }

 private:
  static BundledMods& shipped() { return BundledMods::shipped(); }
};

// For `lua`: tells of each table that a mod can reach and that has a ticket, or a function of these names.
inline std::string tellSecrets(const std::string& names) {
  return R"(
    for each, path in pairs(game.prowl()) do
      if type(each) == 'table' then
        for key, value in next, each do
          if tostring(value):find('one-use-ticket', 1, true) or tostring(key):find('one-use-ticket', 1, true) then
            tell(path .. '.' .. tostring(key))
          end
          for _, name in ipairs({)" +
         names + R"(}) do
            if key == name then tell(path .. '.' .. name) end
          end
        end
      end
    end)";
}

}  // namespace kirvane
