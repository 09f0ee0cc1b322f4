/*
 * Plays out what happens to the active profile while mods are installed, deleted and switched in
 * the launcher or in the game. The fixture keeps mods as real files in a temporary folder, and
 * play stands for leaving the game and starting an edition through the launcher. The helpers flip,
 * save and apply work the manager's screens by button. One test follows a fixed story, the other a
 * hundred random steps that share a model of what should be active.
 */
#include "base/Random.h"
#include "mods/installed/BundledMods.h"
#include "mods/installed/LauncherMods.h"
#include "mods/manager/Managing.h"
#include "support/TempFolder.h"

namespace kirvane {
namespace {

// Mods on the disk come and go, and are switched in the launcher and in the games of two editions.
class ProfilesOverTime : public Managing {
 protected:
  // The readme makes the package folder exist before the game files are set up in it, and first is
  // on the disk before the first boot.
  ProfilesOverTime() {
    machine_.put("package/readme", "");
    home_.emplace(machine_.pathOf("package"));
    add("first");
    play("oxa");
  }
  // The game ends while its folder still stands, as members are destroyed only after this body.
  // The shipped mods are shared by the whole process and are emptied for the next test.
  ~ProfilesOverTime() override {
    end();
    BundledMods::shipped() = BundledMods();
  }

  // Only files are written, so the running game learns of the mod at the next play.
  void add(const std::string& id, bool experimental = false) {
    home_->saves.put("mods/" + id + "/main.lua", "");
    home_->saves.put("mods/" + id + "/manifest.json",
                     formatText(R"({"id": "%s", "name": "%s", "version": "1.0.0", "entry": "main.lua", "api": 2,
                                    "experimental": %s})",
                                id, id, experimental ? "true" : "false"));
  }
  // The edition is set first and the launcher lists its mods before the boot, as it would for a
  // player.
  void play(const std::string& edition) {
    GameVersion::set(edition);
    LauncherMods::list(edition);
    restart({.files = &Files::game()});
  }
  // Options are written at once, because the next play boots from the file. A question, if one
  // comes up, is answered with yes.
  void flip(const std::string& id) {
    on(id, "s");
    if (asks()) press("A");
    game->writeOptions();
  }
  // Right leads to the profiles and left back to the mods, so that the other helpers find the list
  // they expect.
  void save(const std::string& name) {
    press("r");
    on("SAVE CURRENT AS..", "A");
    answer(name);
    if (asks()) press("A");
    press("l");
  }
  void apply(const std::string& name) {
    press("r");
    on(name, "A");
    press("l");
  }
  std::string active() const { return ModProfiles(game->options()).active().value_or("none"); }
  std::string switchedOn() const {
    std::string ids;
    for (const auto& [id, mod] : loader->roster().all())
      if (mod.enabled) ids += id + " ";
    return ids;
  }

 private:
  TempFolder machine_;
  std::optional<TempGameFiles> home_;
};

TEST_F(ProfilesOverTime, AModThatCameOrWentSinceChangesNone) {
  add("beta");
  // beta is switched on and deleted before a game has ever seen it, and PROFILE 1 must still count
  // as active.
  ASSERT_TRUE(LauncherMods::setEnabled("beta", true, "oxa") && LauncherMods::uninstall("beta"));
  play("oxa");
  EXPECT_EQ(active(), "PROFILE 1");

  add("bold", true);
  play("oxa");
  flip("bold");
  play("oxa");
  apply("PROFILE 1");
  EXPECT_EQ(marks(), "bold first");
  play("oxa");
  EXPECT_EQ(switchedOn(), "bold first ");

  add("gamma");
  play("oxa");
  flip("gamma");
  save("OWN");
  play("tulm");
  apply("OWN");
  // Switches made in oxa don't carry over to tulm: bold is off here although it was on there.
  EXPECT_EQ(marks(), "-bold first gamma");
}

TEST_F(ProfilesOverTime, HoldThroughWhateverIsInstalledSwitchedAndDeleted) {
  // The fixed seed gives the same steps on each run, and done, printed on failure, tells them up
  // to that point.
  Random random(1);
  std::vector<std::string> installed{"first"}, profiles{"PROFILE 1"};
  std::string done;
  for (int step = 0; step < 100 && !HasFailure(); step++) {
    const std::string played = GameVersion::active().id, edition = random.below(2) ? "oxa" : "tulm";
    const std::string mod = installed[random.below(installed.size())], name = profiles[random.below(profiles.size())];
    // Unless a case says otherwise, the active profile must come out of the step unchanged. Only a
    // flip, a save or an apply may set another.
    std::string expected = active();
    switch (random.below(7)) {
      case 0:
        // Between one and five mods stay installed, and a step that would break this is skipped.
        if (installed.size() == 5) continue;
        installed.push_back("m" + std::to_string(step));
        done += "install " + installed.back();
        add(installed.back(), random.below(2));
        play(played);
        break;
      case 1:
        if (installed.size() == 1) continue;
        done += "delete " + mod;
        ASSERT_TRUE(LauncherMods::uninstall(mod));
        std::erase(installed, mod);
        play(played);
        break;
      case 2:
        done += "launcher: switch " + mod + " for " + edition;
        ASSERT_TRUE(LauncherMods::setEnabled(mod, random.below(2), edition));
        play(played);
        break;
      case 3:
        done += "switch " + mod;
        flip(mod);
        expected = active();
        break;
      case 4:
        profiles.push_back("P" + std::to_string(step));
        done += "save " + (expected = profiles.back());
        save(expected);
        break;
      case 5: {
        done += "apply " + (expected = name);
        apply(name);
        // What apply switches on must be the same after a reboot into the same edition.
        const std::string shown = switchedOn();
        play(played);
        EXPECT_EQ(switchedOn(), shown) << done;
        break;
      }
      case 6:
        done += "play " + edition;
        play(edition);
    }
    EXPECT_EQ(active(), expected) << done;
    done += ", ";
  }
}

}  // namespace
}  // namespace kirvane
