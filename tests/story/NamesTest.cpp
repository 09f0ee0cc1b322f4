// Every script against the map that it is written for.
#include "base/Tables.h"
#include "battle/Victories.h"
#include "core/Data.h"
#include "save/battery/Records.h"
#include "script/MapScripts.h"
#include "story/StoryTest.h"
#include "support/BatteryImages.h"
#include "ui/LetterPage.h"

namespace kirvane {
namespace {

// Runs the checks on one edition's data, named by the parameter. GetParam is static in GoogleTest,
// so it can be used here although StoryTest is built before the parameter interface.
struct NamesTest : StoryTest, testing::WithParamInterface<const char*> {
  NamesTest() : StoryTest(GetParam()) {}

  // Looks through the map's objects for one whose given field equals the value, so the same search
  // serves names and index numbers.
  bool hasObject(const Value& mapId, const Name& field, const Value& value) const {
    return std::ranges::any_of(recordsOf(Data(data()).maps().table(mapId).table("objects"_n)),
                               [&](const Table& object) { return object.get(field).is(value); });
  }

  // Looks up what one script row refers to. Column 1 is the verb and its arguments start at column
  // 2. A verb that no branch below mentions leaves `known` true and passes.
  void checkRow(const Value& mapId, const Table& row) const {
    const std::string verb = row.get(1).text();
    const Value first = row.get(2), second = row.get(3);
    const Data dataset(data());
    const auto isIn = [&](const Table& records, const Value& id) { return !records.get(id).absent(); };
    const auto among = [&](std::set<std::string> verbs) { return verbs.contains(verb); };
    bool known = true;
    if (among({"show_object", "hide_object"})) known = hasObject(first, "name"_n, second);
    if (among({"move_npc", "move_npc_to", "walk_npc", "face_object", "place_npc"}))
      known = first.is("player") || hasObject(mapId, "index"_n, first);
    // Text that does not begin with an underscore is taken as the words themselves and needs no
    // entry.
    if (among({"show_text", "ask", "save_end_battle_text"}))
      known = !first.text().starts_with('_') || isIn(dataset.text(), first);
    if (among({"give_item", "take_item", "check_item"})) known = isIn(dataset.items(), first);
    if (among({"give_kirvane", "static_battle", "play_cry", "mark_seen"})) known = isIn(dataset.species(), first);
    // Column 5 is looked up when it holds text, and is joined to the species check so that neither
    // result hides the other.
    if (const Value told = row.get(5); verb == "give_kirvane" && told.kind() == Kind::text)
      known = known && isIn(dataset.text(), told);
    if (verb == "warp") known = isIn(dataset.maps(), first);
    // Here column 2 is "trainer", column 3 the class and column 4 the party, which must exist
    // among that class's parties.
    if (verb == "start_battle" && first.is("trainer"))
      known = isIn(dataset.trainers().table(second).table("parties"_n), row.get(4));
    EXPECT_TRUE(known) << mapId.text() << ": " << verb << " " << first.shown() << " " << second.shown();
  }
};

TEST_P(NamesTest, EveryRowIsValidAndNamesWhatTheCartridgeHas) {
  int checked = 0;
  for (const auto& [mapId, map] : Data(data()).maps().entries()) {
    const Table scripts = MapScripts::get(data(), mapId.text());
    if (scripts.absent()) continue;
    EXPECT_THAT(MapScripts::validateContribution(scripts), testing::IsEmpty()) << mapId.text();
    for (const Value& constant : recordsOf<Value>(scripts.table("onlineTalks"_n)))
      EXPECT_FALSE(MapScripts::baseTalk(mapId.text(), constant.text()).absent()) << constant.text();
    for (const auto& [constant, script] : scripts.table("talk"_n).entries()) {
      // A talk whose constant has no text entry under this map's label is passed over, and its
      // rows are not looked up.
      if (Data(data()).textEntry(Table(map).get("label"_n).text(), constant.text()).absent()) continue;
      for (const Table& row : recordsOf(Table(script))) checkRow(mapId, row), checked++;
    }
  }
  // Guards against passing on nothing, for instance if all talks were skipped above.
  EXPECT_GT(checked, 0);
}

INSTANTIATE_TEST_SUITE_P(Editions, NamesTest, testing::Values("oxa", "tulm", "corsel"));

// For each edition, sends every glyph of both letter pages that lies above the case row through
// encoding and back, and then looks up each flag a victory sets or clears among the battery save's
// events. The page's end key is skipped because it is no letter.
TEST(BatterySaves, HoldWhatCanBeTypedAndWhatVictoriesRecord) {
  const battery::LauncherFiles files;
  for (const char* edition : {"oxa", "tulm", "corsel"}) {
    SCOPED_TRACE(edition);
    const auto set = *battery::SaveConvert::loadData(edition);
    for (const bool lower : {false, true}) {
      const LetterPage& page = LetterPage::builtIn(lower);
      for (int row = 1; row < page.caseRow(); row++)
        for (int column = 1; column <= page.columns(row); column++) {
          if (LetterPage::Spot{row, column} == page.end()) continue;
          const std::string glyph = *page.text({row, column});
          // A new field for each glyph, so nothing of the last one can be read back.
          std::string field(battery::NAME_LENGTH, '\0');
          battery::encodeName(battery::ImageView(field), glyph, true, *set);
          EXPECT_EQ(battery::decodeName(battery::ImageView(field), *set), glyph);
        }
    }
    for (const auto& [key, victory] : Victories::table().entries())
      for (const Value& flag : VictoryRecord(victory).deactivate())
        EXPECT_TRUE(set->events.index(flag.text())) << flag.text();
  }
}

}  // namespace
}  // namespace kirvane
