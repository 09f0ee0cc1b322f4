/*
 * Checks how a mod profile is captured from the installed mods and the options, compared with
 * them, given back, and carried in files. A captured profile is a Lua table, so most checks
 * compare its spelled form with a literal. Export writes into the profiles folder of the saves,
 * import appends to a list what it reads from there, and decode filters whatever a file holds.
 */
#include "base/text/SaveSerializer.h"
#include "mods/installed/Shelf.h"
#include "save/Slots.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Profiles = Shelf;

TEST_F(Profiles, CaptureASetupAndGiveBackWhatStillApplies) {
  Slots slots(SaveScope::edition("tulm"));
  const std::string slot = *slots.create();
  must(slots.select(slot));
  // A mod without an entry counts as on, hence a and c. Options of x are dropped because x isn't
  // among the mods, t because it is a table, tulm because it is empty and moon because it is no
  // known edition.
  const ModProfile profile =
      ModProfile::capture({{.id = "a"}, {.id = "b"}, {.id = "c"}},
                          literal("{mods = {b = false}, modOptions = {a = {n = 1, t = {}}, x = {n = 1}}, "
                                  "modsByVersion = {oxa = {a = 1, c = false}, tulm = {}, moon = {a = true}}}"));
  EXPECT_EQ(spelled(profile), spelled(literal("{enabled = {a = true, b = false, c = true}, options = {a = {n = 1}}, "
                                              "enabledByVersion = {oxa = {a = true, c = false}}, slots = {tulm = '" +
                                              slot + "'}}")));
  // For tulm the general switches count, so c is wanted but absent. For oxa its own entry turns c
  // off, and nothing is missing.
  EXPECT_THAT(profile.missingIds({"a"}, "tulm"), ElementsAre("c"));
  EXPECT_THAT(profile.missingIds({"a"}, "oxa"), IsEmpty());
  profile.table("slots"_n).set("oxa"_n, slot);
  ASSERT_EQ(profile.slotMoves().size(), 1);
  EXPECT_EQ(profile.slotMoves()[0].edition, "tulm");

  const Table options = literal("{modsByVersion = {oxa = {z = true}, orvo = {a = false}}}");
  EXPECT_FALSE(profile.matches({.id = "b"}, options, "tulm"));
  // The profile's oxa entry replaces the old one whole, so z is gone, while orvo, of which the
  // profile knows nothing, is left alone.
  profile.restoreVersions(options);
  EXPECT_EQ(spelled(options), spelled(literal("{modsByVersion = {oxa = {a = true, c = false}, orvo = {a = false}}}")));
}

TEST_F(Profiles, TravelAsFilesAndNeverReplaceOneAnother) {
  ModProfile profile = ModProfile::capture({{.id = "a"}}, {});
  profile.name("../my set!");
  // In the file name each character other than a letter becomes an underscore, so the name can't
  // lead out of the folder.
  EXPECT_EQ(profile.export_().valueOr(""), saves().pathOf("profiles/___MY_SET_.dvlmodlist"));
  saves().put("profiles/notes.txt", "");
  const Table list = Table::make();
  // files must pass over notes.txt, or its import would fail here.
  for (int time = 0; time < 3; time++)
    for (const std::string& path : ModProfile::files()) ASSERT_TRUE(ModProfile::import(path, list));
  EXPECT_EQ(spelled(list.get(1)), spelled(profile));
  // A taken name is cut to eight characters and numbered, so the third copy ends in 3.
  EXPECT_EQ(ModProfile(list.get(3)).name(), "../my se3");
  EXPECT_EQ(ModProfile::import("profiles/gone", list).message(), "EMPTY FILE");
}

TEST(ProfileFiles, KeepOnlyWhatIsWellFormed) {
  const auto decoded = [](const std::string& file) {
    const auto profile = ModProfile::decode(SaveSerializer::encode(literal(file)));
    return profile ? spelled(*profile) : profile.message();
  };
  // The file is read as data: a call in it is refused, not run.
  EXPECT_EQ(ModProfile::decode("return os.exit()").message(), "BAD FILE");
  EXPECT_EQ(decoded("{format = 'dvlcart'}"), "NOT A MODLIST");
  EXPECT_EQ(decoded("{format = 'dvlmodlist', profile = {name = 5}}"), "BAD FILE");
  // The name is cut to ten characters. In enabled, 0 and 'yes' become true, as both are true in
  // Lua. Entries without a string key, nested tables in options, unknown editions and slots that
  // aren't strings are dropped.
  EXPECT_EQ(
      decoded(R"({format = 'dvlmodlist', profile = {name = 'A VERY LONG NAME', more = 1, enabled = {a = 0, true},
                        options = {a = {n = 1, 2, t = {}}, b = 5}, slots = {oxa = 'slot1', tulm = 2, moon = 'x'},
                        enabledByVersion = {oxa = {a = 'yes'}, tulm = {true}}}})"),
      spelled(literal("{name = 'A VERY LON', enabled = {a = true}, options = {a = {n = 1}}, slots = {oxa = 'slot1'},"
                      "enabledByVersion = {oxa = {a = true}}}")));
}

}  // namespace
}  // namespace kirvane
