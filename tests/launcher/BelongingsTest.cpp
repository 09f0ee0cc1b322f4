// Whatever is pressed and dropped, what the player had is still there.
#include "base/Random.h"
#include "carts/CartStore.h"
#include "core/Data.h"
#include "kirvane/Kirvane.h"
#include "launcher/AtTheLauncher.h"
#include "save/ModSwitches.h"
#include "save/NewGame.h"
#include "save/battery/SaveConvert.h"
#include "support/Lua.h"
#include "support/Practice.h"
#include "support/StandIns.h"

namespace kirvane {
namespace {

using testing::HasSubstr;

// Compares what the player owns before and after something is done in the launcher. The static
// helpers make files to drop, dropAll waits until they have been dealt with, and belongings takes
// a snapshot that expectKept holds against the next one.
class Belongings : public AtTheLauncher {
 protected:
  static std::string batteryImage(const std::string& player = "ROWAN") {
    const Table data = practice::dataset();
    Save save = newGame(Data(data).boot());
    save.player().name(player);
    save.party().add(Kirvane::make(data, "KINDLET", 12));
    return battery::SaveConvert::exportSav(save, "oxa")->image;
  }
  static std::string cart(const std::string& fields, const std::string& mod = "lamp") {
    const auto made = CartStore::capture(
        literal("{id = 'night', title = 'Night', version = '1.0.0', author = 'Ivy', base = 'oxa', shell = '#445566', " +
                fields + "}"),
        {{mod, "", "1.0.0"}}, {});
    return CartManifest::encode(made->cart);
  }
  static std::string skin(const std::string& name) {
    return zipOf({{"skin.lua", "return {name = '" + name + "', pages = {{}}}"}});
  }
  // All files are queued before one frame handles them, so they arrive together. It returns once
  // no arrival is pending and nothing is waited for. The assertion leaves only this helper, so the
  // test itself goes on after a timeout.
  void dropAll(const std::vector<std::pair<std::string, std::string>>& dropped) {
    for (const auto& [name, bytes] : dropped) {
      machine.put(name, bytes);
      pushEvent(event::FileDropped{machine.pathOf(name)});
    }
    frame();
    ASSERT_TRUE(until([&] { return !app().arrivals.pending() && !app().waits.any(); }));
  }
  // All that is the player's: files with what is in them, slots with their names, profiles, and which mods are on.
  std::map<std::string, std::string> belongings() {
    std::map<std::string, std::string> found;
    // Folders still to be visited. Each round takes one path off, notes it if it is a file and
    // adds its contents if it is a folder; a path that does not exist yet is skipped.
    std::vector<std::string> open{"saves", "carts", "mods", "skins", "exports", "profiles"};
    while (!open.empty()) {
      const std::string path = open.back();
      open.pop_back();
      const auto info = files.saves.info(path);
      if (!info) continue;
      if (info->type == FileInfo::Type::file) found[path] = *files.saves.read(path);
      for (const std::string& name :
           info->type == FileInfo::Type::folder ? files.saves.list(path) : std::vector<std::string>())
        open.push_back(path + "/" + name);
    }
    const Options options = OptionsFile().load();
    for (const ModProfile& profile : LauncherMods::getProfiles(options).list) {
      // Makes an entry with an empty value, so that losing the profile is noticed apart from
      // changes to its contents, which stand under setup.
      found["profile " + profile.name()];
      found["setup " + profile.name()] = profile.encode();
    }
    std::vector<SaveScope> scopes;
    for (const InstalledCart& cart : CartStore().list()) scopes.push_back(SaveScope::cart(cart.cart.id));
    for (const EditionRecord& edition : GameVersion::all()) {
      scopes.push_back(SaveScope::edition(edition.id));
      for (const auto& [id, version] : LauncherMods::installedVersions())
        found["answer " + id + "-" + edition.id] =
            Value(ModSwitches(options).enabled(id, edition.id).value_or(true)).shown();
    }
    for (const SaveScope& scope : scopes)
      for (const SlotListing& slot : Slots(scope).list())
        found["slot " + scope.key() + "-" + slot.id] = slot.label.value_or("");
    return found;
  }
  // What a step is there to change.
  static bool isMeant(const std::string& belonging, const std::string& did) {
    const auto changes = [&](const char* kind, std::initializer_list<const char*> steps) {
      return belonging.starts_with(kind) &&
             std::ranges::any_of(steps, [&](const char* step) { return did.find(step) != did.npos; });
    };
    return changes("slot ", {"rename"}) || changes("profile ", {"profren"}) || changes("setup ", {"profren"}) ||
           changes("answer ", {"able-all", "modheadact", "prof-sw", "mod-scope-profile"}) ||
           (belonging.starts_with("answer ") && did == "mod-toggle-" + belonging.substr(7));
  }
  static void expectKept(const std::map<std::string, std::string>& before,
                         const std::map<std::string, std::string>& after, const std::string& by) {
    // Goes through the old snapshot alone: new things may appear, but each old one must still be
    // there with the same value unless the step was meant to change it.
    for (const auto& [path, bytes] : before) {
      const auto there = after.find(path);
      EXPECT_TRUE(isMeant(path, by) || (there != after.end() && there->second == bytes))
          << path << " is gone or another after " << by;
    }
  }
  StandIns noPrograms;  // neither a browser nor a file dialog
};

// Broken files lie between good ones, to show that a failure does not hold up the rest and that
// each message appears at the place its kind of file belongs to, whichever tab is open.
TEST_F(Belongings, DroppedTogetherAreTakenInTurnAndEachGetsItsWord) {
  open();
  press("tab-mods");
  dropAll({{"mine.sav", batteryImage()},
           {"cut.sav", "cut"},
           {"torn.zip", "PK"},
           {"lamp.zip", archive("lamp")},
           {"night.dvlcart", cart("")},
           {"photo.gb", "a photo"},
           {"tulm.gb", practice::cartridge("tulm")}});
  EXPECT_TRUE(app().roms.ready("tulm"));
  EXPECT_THAT(told("rom-oxa"), testing::StartsWith("photo.gb: Expected"));
  EXPECT_THAT(told("slots-oxa"), testing::StartsWith("Imported save into slot1.\ncut.sav: "));
  EXPECT_THAT(told("mods"), testing::MatchesRegex("not a zip file: torn.zip .*\nInstalled lamp"));
  EXPECT_EQ(told("carts"), "Imported Night. It is in this list now.");

  // With the cart chosen, a dropped save goes to the slots of the cart and no longer to those of
  // the edition.
  press("cartpop-id-night");
  press("tab-game");
  dropAll({{"another.sav", batteryImage()}});
  EXPECT_EQ(told("slots-cart_night"), "Imported save into slot2.") << "though it is the plain game's";
}

TEST_F(Belongings, ThatAnotherWindowHasMadeShowOnceThisOneIsLookedAt) {
  open();
  const std::string slot = putSave("oxa", "ROWAN");
  // The save was written behind the launcher's back; regaining the focus is what makes it look
  // again.
  send(event::FocusChanged{true});
  EXPECT_TRUE(shows("slot-oxa-" + slot));
}

TEST_F(Belongings, WhenAnotherWindowDeletesTheLoadedSlotTheNextOneIsLoaded) {
  const std::string left = putSave("oxa", "ROWAN"), deleted = putSave("oxa", "JUNE");
  open();
  press("slot-oxa-" + deleted);
  // A state of its own stands for the other window. With the shared one, this window would know of
  // the deletion at once and the test would show nothing.
  SaveState ofOtherWindow;
  must(Slots(SaveScope::edition("oxa"), ofOtherWindow).remove(deleted));
  send(event::FocusChanged{true});
  EXPECT_EQ(app().slots.of("oxa").active, left);
  EXPECT_EQ(Slots(SaveScope::edition("oxa")).active(), left) << "and is what Play continues";
}

TEST_F(Belongings, ThatWereAwayForAMomentAreNotDeletedAsAnEmptySlot) {
  // Deleting takes two presses of the same control, the second of which confirms the first.
  const auto pressDelete = [&] { press("slot-oxa-slot1-del"), press("slot-oxa-slot1-del"); };
  open();
  press("slot-new-oxa");
  pressDelete();
  EXPECT_EQ(told("slots-oxa"), "Deleted slot1.");
  const std::string path = "saves/oxa/" + putSave("oxa", "ROWAN") + ".lua", save = *files.saves.read(path);
  // The save is missing while the launcher looks and back before the presses, so the launcher
  // still takes the slot for an empty one.
  must(files.saves.remove(path));
  send(event::FocusChanged{true});
  files.saves.put(path, save);
  // The file is there again, so these presses must not delete it. They bring the slot up to date
  // instead, and only the next two, made with the save in view, remove it.
  pressDelete();
  EXPECT_EQ(files.saves.read(path).valueOr("gone"), save);
  EXPECT_EQ(told("slots-oxa"), "");
  EXPECT_TRUE(shows("slot-oxa-slot1-export")) << "and the player sees whose it is";
  pressDelete();
  EXPECT_TRUE(files.saves.isMissing(path));
}

TEST_F(Belongings, AreNeverReplacedByTheirNames) {
  import("tulm");
  open();
  dropAll({{"night.dvlcart", cart("")}});
  // Gives the cart a save of its own, so that there is a game in it when another cart of the same
  // id arrives.
  must(Slots(SaveScope::cart("night"))
           .write(*Slots(SaveScope::cart("night")).create(), literal("{player = {name = 'IVY'}}")));
  const std::string mine = *files.saves.read("carts/night.dvlcart");
  // Same id but another author: the launcher asks first, and no must leave the file as it was. The
  // next one has another base and is turned down without a question.
  dropAll({{"theirs/night.dvlcart", cart("author = 'Teo'")}});
  press("confirm-no");
  dropAll({{"theirs/night.dvlcart", cart("base = 'tulm'")}});
  EXPECT_THAT(told("carts"), HasSubstr("That cart could not be imported: "));
  EXPECT_EQ(*files.saves.read("carts/night.dvlcart"), mine);
  press("cartpop-close");

  press("tab-skins");
  // Three files of one name: the second differs and gets a new name, the third equals the first
  // and adds nothing.
  dropAll({{"a/skin.zip", skin("First")}, {"b/skin.zip", skin("Second")}, {"c/skin.zip", skin("First")}});
  EXPECT_EQ(files.saves.list("skins"), (std::vector<std::string>{"skin.zip", "skin_2.zip"}));

  press("tab-mods");
  for (const char* control : {"mod-profile-gear", "prof-ed-1", "profact-1"}) press(control);
  press("prof-new-top");
  // Clears the name that the prompt starts with, so that the typed one stands alone and clashes
  // with the other profile.
  for (int letters = 0; letters < 12; letters++) key("backspace");
  type("PROFILE 1");
  press("profsave-ok");
  EXPECT_EQ(app().text.prompt()->error, "Another profile has that name.");
}

TEST_F(Belongings, ACartThatWasKeptUnderAMadeUpIdStillLoads) {
  std::string kept = cart("author = 'Teo'");
  // The 12 characters are exactly the old id field. The cart now carries the id night_2, matching
  // its file name, and the id it was given stands beside it as givenId; it must load under the
  // former.
  kept.replace(kept.find("id = \"night\""), 12, "id = \"night_2\"");
  files.saves.put("carts/night_2.dvlcart", kept.insert(kept.find("{") + 1, "givenId = \"night\", "));
  open();
  EXPECT_EQ(app().carts.ensureCarts("oxa").at(0).cart.id, "night_2");
}

TEST_F(Belongings, OfAFinishedGameStayInItsExport) {
  const std::string image = batteryImage();
  open();
  dropAll({{"old.sav", image}});
  press("slot-oxa-slot1-export");
  // Pressed twice on purpose: an export with the same bytes must not make another file.
  press("slot-oxa-slot1-export");
  EXPECT_EQ(files.saves.list("exports/oxa").size(), 1u) << "the same again is no second file";
  for (int presses = 0; presses < 2; presses++) press("slot-oxa-slot1-del");
  // This save lands in slot1 again, so its export would have the same name as the earlier one. It
  // must become a second file, and the first must keep its bytes.
  dropAll({{"new.sav", batteryImage("IVY")}});
  press("slot-oxa-slot1-export");
  EXPECT_EQ(files.saves.list("exports/oxa").size(), 2u);
  EXPECT_TRUE(files.saves.read("exports/oxa/dravelin-oxa-slot1.sav").valueOr("") == image);
}

// The parameter is the number of steps to take.
class PressedAtRandom : public Belongings, public testing::WithParamInterface<int> {};

TEST_P(PressedAtRandom, ItLeavesAllBelongings) {
  for (const char* name : {"ROWAN", "IVY"}) putSave("oxa", name);
  for (const char* id : {"lamp", "rope"}) putMod(id);
  files.saves.put("skins/skin.zip", skin("Mine"));
  // Opened only after the saves, mods and skin are in place, so the launcher finds them at its
  // start.
  open({480, 700});
  dropAll({{"night.dvlcart", cart("")}});
  const std::string image = batteryImage();
  // Chosen to clash with what is there: an older version of an installed mod, a skin of the same
  // name, a cart of the same id by another author, and files that are damaged or no game at all.
  const std::pair<std::string, std::string> pool[] = {{"a.sav", image},
                                                      {"b.sav", image + "trailer"},
                                                      {"lamp.zip", archive("lamp", "", "0.1.0")},
                                                      {"new.zip", archive("new")},
                                                      {"torn.zip", "PK"},
                                                      {"junk.gb", "junk"},
                                                      {"skin.deltaskin", skin("Theirs")},
                                                      {"night.dvlcart", cart("author = 'Teo'")}};
  // What deletes, leaves, or hands over to somebody else.
  const auto isLeftAlone = [&](const std::string& key) {
    for (const char* part :
         {"-del", "profact-3", "req-remove", "play-", "quit", "slot-oxa-slot", "skins-my-skins", "-act"})
      if (key.find(part) != key.npos && !key.ends_with("-export") && !key.ends_with("-rename")) return true;
    // Yes is avoided only for the question that would really replace the cart; other questions may
    // be confirmed.
    return key == "confirm-yes" && app().questions.open() && app().questions.open()->title == "Replace your cart?";
  };
  // A fixed seed, so a failing run can be repeated step by step.
  Random random(11);
  auto before = belongings();
  for (int step = 0; step < GetParam(); step++) {
    std::string did;
    // Noted before the step, as the step itself may switch to another profile.
    const std::string inUse = LauncherMods::getProfiles().active;
    // One step in eight drops a file; one in eight of the others types, which is 7 of 64; the
    // remaining 49 of 64 press a control.
    if (random.below(8) == 0) {
      const auto& [name, bytes] = pool[random.below(std::size(pool))];
      dropAll({{name, bytes}});
      did = "a drop of " + name;
    } else if (random.below(8) == 0) {
      did = app().text.focused() ? "typing into " + app().text.focused()->key : "escape";
      type("PROFILE 1");
      // With a field in focus it is return or escape by chance; without one it is escape, and no
      // random number is drawn.
      key(app().text.focused() && random.below(2) ? "return" : "escape");
    } else {
      std::vector<std::string> keys;
      // The map is sorted by name, so the same seed picks the same controls in each run.
      for (const auto& [key, control] : controls)
        if (!isLeftAlone(key)) keys.push_back(key);
      ASSERT_FALSE(keys.empty());
      press(did = keys[random.below(static_cast<int>(keys.size()))]);
    }
    ASSERT_FALSE(inGame()) << did;
    auto after = belongings();
    before.erase("setup " + inUse);  // it follows whatever is switched
    expectKept(before, after, did);
    // Each step is measured against the one before. A change that was meant becomes the new state
    // to keep, and things that have just arrived are watched from now on.
    before = std::move(after);
  }
}

INSTANTIATE_TEST_SUITE_P(, PressedAtRandom, testing::Values(150));
// Ten times as many steps, under a prefix of its own so that it can be picked or left out by a
// test filter.
INSTANTIATE_TEST_SUITE_P(Long, PressedAtRandom, testing::Values(1500));

}  // namespace
}  // namespace kirvane
