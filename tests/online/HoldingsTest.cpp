/*
 * Checks how story, items and party sent by the server are validated and written into the save
 * through Holdings, and that the ids both sides have agreed on exist in the game's data. The
 * validators are tried first on records with one member changed at a time. The HoldingsTest cases
 * then apply valid records to a practice game and read the save back, and also check that a
 * refused record changes nothing. The AgreedIds cases use the same dataset but merely look names
 * up in it.
 */
#include "Messages.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "map/Entity.h"
#include "online/client/Holdings.h"
#include "online/protocol/AgreedIds.h"
#include "support/Practice.h"
#include "support/TestGame.h"

namespace kirvane::online {
namespace {

struct HoldingsTest : testing::Test {
  HoldingsTest() : data(practice::dataset()), game(data) {}

  StoryState story(std::string_view members) const {
    // The members given here are laid over an otherwise empty story of revision 5, and the result
    // still has to pass validateStory.
    return validateStory(
        changed("{'revision':5,'flags':{},'badges':{},'object_visibility':{},'collected_objects':{}}", members));
  }
  bool flag(const std::string& name) const { return Flags::get(game.save(), name); }

  // The order of these members matters: game is built from data and holdings from game, and
  // members are initialised in the order of their declaration.
  Table data;
  TestGame game;
  Holdings holdings{game};
};

TEST(StoryState, EachKindOfRecordIsHeldToItsRules) {
  expectFailures("{'revision':1,'flags':{'A':true},'badges':{},'object_visibility':{},'collected_objects':{}}",
                 &validateStory,
                 {{"revision=0", "welcome story state is missing"},
                  {"revision='1'", "welcome story state is missing"},
                  {"flags=3", "story flags must be an object"},
                  {"flags.B=1", "story flags is invalid"},
                  {"collected_objects={'a b':true}", "collected story objects is invalid"}});
  expectFailures("{'revision':1,'stage':4,'completion_count':0,'awaiting_hall':true}", &validateLeague,
                 {{"stage=5", "authoritative league state is invalid"}});
  const auto daycare = [](const Table& record) { validateDaycare(record); };
  constexpr auto BROKEN = "active Day Care state is invalid";
  // The numbers depend on each other: deposit level 10 and 3 levels grown give the projected level
  // 13, which the gen1 record repeats. Changing one of them alone has to fail.
  constexpr auto KEPT =
      "{'revision':2,'active':true,'steps':9,'levels_grown':3,'deposit_level':10,'projected_level':13,'fee':400,"
      "'kirvane':{'kirvane_id':7,'species_id':1,'runtime_revision':4,'gen1':{'species_id':1,'level':13}}}";
  expectFailures(KEPT, daycare,
                 {{"fee=300", BROKEN},
                  {"levels_grown=2", BROKEN},
                  {"kirvane.party_slot=0", BROKEN},
                  {"kirvane.gen1.species_id=2", BROKEN},
                  {"kirvane=null", BROKEN},
                  {"steps=-1", "authoritative Day Care state is invalid"},
                  {"active=false", "inactive Day Care state has a Kirvane or quote"}});
  expectToSurviveDamage(KEPT, daycare);
  // An inactive record may not carry anything over from a stay, so even a count of 5 steps is
  // refused.
  expectFailures("{'revision':2,'active':false,'steps':0,'levels_grown':0}", daycare,
                 {{"steps=5", "inactive Day Care state has a Kirvane or quote"}});
}

TEST_F(HoldingsTest, TheStoryIsMergedIntoTheSave) {
  // These flags are set locally beforehand, to show which of them outlive the merge. EVENT_LOCAL
  // does, because the server's record doesn't mention it.
  for (const char* local : {"EVENT_LOCAL", "EVENT_UNDONE", "EVENT_HAS_PARTNER", "EVENT_PARTNER_IS_SPRIGGLE"})
    Flags::set(game.save(), local);
  game.save().ensure("visited"_n).set("SORVALE_CITY"_n, true);
  game.save().ensure("inventory"_n).set("TIDEBADGE"_n, true);
  // The partner flags follow from this number and not from the flags sent: species 4 sets
  // EVENT_PARTNER_IS_KINDLET, though the record below says SPRIGGLE.
  holdings.starterSpeciesId = 4;
  holdings.beginStory(
      story("flags={'EVENT_UNDONE':false,'EVENT_PARTNER_IS_SPRIGGLE':true,'VISITED_WISKET_TOWN':true,'VISITED_NOWHERE':"
            "true};badges={'BOULDERBADGE':true,'TIDEBADGE':false};"
            "object_visibility={'TOBRINS_LAB_obj_05':true,'TOBRINS_LAB_obj_1':false};"
            "collected_objects={'CORRIE_CAVE_obj_3':true,'HIDDEN_ITEM:SCREE_ROAD:03:14':true}"));
  EXPECT_TRUE(flag("EVENT_LOCAL"));
  for (const char* gone : {"EVENT_UNDONE", "EVENT_HAS_PARTNER", "EVENT_PARTNER_IS_SPRIGGLE"}) EXPECT_FALSE(flag(gone));
  EXPECT_TRUE(flag("EVENT_PARTNER_IS_KINDLET"));
  const auto saved = [&](const char* member) { return Json::encode(game.save().get(Value(member))); };
  // The visited towns are replaced and not merged: SORVALE_CITY was there before and is gone.
  // VISITED_NOWHERE names no known map and is left out.
  EXPECT_EQ(saved("visited"), R"({"WISKET_TOWN":true})");
  // The server counts a map's objects while the save names them. The number may have leading
  // zeros, so obj_05 is found as the fifth object.
  EXPECT_EQ(saved("objectToggles"), R"({"TOBRINS_LAB":{"LAB_TOBRIN":true,"LAB_TULM":false}})");
  EXPECT_EQ(saved("itemsTaken"), R"({"CORRIE_CAVE_obj_3":true,"HIDDEN_ITEM:SCREE_ROAD:03:14":true})");
  // A hidden item is recorded twice: under its full key in itemsTaken, and here without the prefix
  // and with underscores for colons.
  EXPECT_EQ(saved("hiddenTaken"), R"({"SCREE_ROAD_03_14":true})");
  EXPECT_EQ(saved("inventory"), R"({"BOULDERBADGE":true})");

  // Each story below also carries a valid flag. Were the flags written before the objects are
  // looked up, EVENT_LATER would stay behind in the save after the failure.
  const std::string before = Json::encode(game.save());
  // In turn: a number beyond the map's objects, an unknown map, no number at all, and no object
  // part.
  for (const char* object : {"TOBRINS_LAB_obj_99", "NOWHERE_obj_1", "TOBRINS_LAB_obj_", "TOBRINS_LAB"})
    EXPECT_EQ(raised([&] {
                holdings.beginStory(
                    story("flags={'EVENT_LATER':true};object_visibility={'" + std::string(object) + "':true}"));
              }),
              "story visibility references an unavailable ROM object")
        << object;
  EXPECT_EQ(Json::encode(game.save()), before);
  EXPECT_EQ(raised([&] { holdings.advanceStory(story("revision=4"), "backwards"); }), "backwards");
  // The same revision may come again, as 5 does here; a lower one raises the message that the
  // caller passed in.
  EXPECT_EQ(raised([&] { holdings.advanceStory(story("revision=5"), "backwards"); }), "");
}

TEST_F(HoldingsTest, ItemsKeepTheirPlaceInTheBagUntilTheyAreGone) {
  holdings.keepItems({{"POTION", 2}, {"REPEL", 1}, {"VOSK_BALL", 5}});
  // Amounts are totals and not differences, so POTION ends at 9 and not at 11. A zero takes the
  // item out of the bag, and VOSK_BALL, which isn't named, keeps its amount and place.
  holdings.keepItems({{"POTION", 9}, {"REPEL", 0}});
  EXPECT_EQ(Json::encode(game.save().get("bagOrder"_n)), R"(["POTION","VOSK_BALL"])");
  EXPECT_EQ(holdings.count("POTION"), 9);
  EXPECT_EQ(holdings.count("REPEL"), 0);
  // One unknown item refuses the whole batch: POTION comes before it in the list and still has to
  // stay at 9.
  EXPECT_EQ(raised([&] { holdings.keepItems({{"POTION", 1}, {"NOTHING", 1}}); }), "story item is unavailable");
  EXPECT_EQ(holdings.count("POTION"), 9);
}

TEST_F(HoldingsTest, ThePartyIsShownInTheListThatMenusHold) {
  // Fetched before anything is kept, as an open menu would do. Holdings has to change this very
  // table; if it put a new one into the save, the length and species read below would be out of
  // date.
  const Table shown = game.save().ensure("party"_n);
  ServerMon first, second;
  first.species = "SPRIGGLE", first.kirvaneId = 1, first.moves = {{"BUMP", 3, 3}};
  second.species = "KINDLET", second.kirvaneId = 2;
  holdings.keep({{first, second}, {}});
  EXPECT_EQ(Monster(shown.get(2)).species(), "KINDLET");
  holdings.keepParty({second});
  EXPECT_EQ(shown.length(), 1);
  EXPECT_EQ(Monster(shown.get(1)).species(), "KINDLET");

  const int basePp = Data(data).moves().table("BUMP"_n).get("pp"_n).integer();
  // The division drops the remainder before it is multiplied: a base of 12 would give 12 + 3 * 2 =
  // 18.
  EXPECT_EQ(healed(data, first).moves[0].pp, basePp + 3 * (basePp / 5));
  // The same identity in both lists of the roster counts as a duplicate, not just twice within one
  // list.
  EXPECT_EQ(raised([&] { Roster{{first}, {first}}.requireDistinct(); }), "duplicate stored Kirvane identity");
}

// What the server names must be there to be named.
struct AgreedIds : HoldingsTest {
  Table objectsOf(const std::string& map) const { return Data(data).maps().table(Value(map)).table("objects"_n); }
  void expectObject(const agreed::MapObject& object) const {
    const bool found = std::ranges::any_of(
        recordsOf(objectsOf(object.map)), [&](const Table& one) { return NPC::idOf(object.map, one) == object.key(); });
    EXPECT_TRUE(found) << object.key();
  }
  void expectLine(const char* label) const {
    // A line may be null, or text that doesn't start with an underscore. Neither is a label, so
    // there is nothing to look up.
    const bool isLabel = label && *label == '_';
    EXPECT_TRUE(!isLabel || Data(data).text().get(Value(label)).kind() == Kind::text) << label;
  }
};

TEST_F(AgreedIds, EveryTalkIsOneOfItsMapsTexts) {
  std::set<std::string_view> met;
  for (const auto& talks : {agreed::actionTalks(), agreed::itemTalks(), agreed::kirvaneTalks()})
    for (const std::string_view talk : talks) {
      // A talk is written as map, colon, text constant. The texts are filed under the map's label
      // and not its name, so the label is fetched first.
      const size_t colon = talk.find(':');
      const std::string map(talk.substr(0, colon)), constant(talk.substr(colon + 1));
      const std::string label = Data(data).maps().table(Value(map)).get("label"_n).text();
      EXPECT_FALSE(Data(data).textEntry(label, constant).absent()) << talk;
      // The set spans all three lists, so a talk that two of them share fails as well.
      EXPECT_TRUE(met.insert(talk).second) << talk;
    }
}

TEST_F(AgreedIds, EveryObjectItemMapAndLineIsInTheCartridge) {
  for (const auto& object : {agreed::DRINK_GIRL, agreed::COIN_SELLER, agreed::GYM_ESCORT, agreed::DAY_CARE_KEEPER,
                             agreed::NAME_RATER, agreed::MUSEUM_ADMISSION.source})
    expectObject(object);
  // Rewards name their species by number while the data is keyed by name, hence the index.
  const auto species = indexByNumber(Data(data).species(), "species");
  for (const agreed::StoryKirvane& reward : agreed::storyKirvanes()) {
    expectObject(reward.source);
    expectLine(reward.starterOffer);
    EXPECT_TRUE(species.contains(reward.speciesId)) << reward.actionId;
  }
  for (const agreed::GameCornerOffer& offer : agreed::gameCornerOffers()) {
    EXPECT_FALSE(objectsOf(offer.map).absent()) << offer.map;
    if (offer.kind != "redeem_prize") continue;
    for (const agreed::GameCornerOption& option : offer.options) {
      const bool isMachine = option.key.starts_with("TM_");
      // Machines are looked up whole among the items. Other prizes are species with a level behind
      // them: SPRIGGLE_L9 becomes SPRIGGLE. Searching from the end keeps a name that has _L inside
      // it intact.
      const std::string prize = isMachine ? option.key : option.key.substr(0, option.key.rfind("_L"));
      EXPECT_FALSE((isMachine ? Data(data).items() : Data(data).species()).get(Value(prize)).absent()) << option.key;
    }
  }
  EXPECT_FALSE(Data(data).species().get(Value(agreed::RAREST_SPECIES)).absent());
  for (const auto& presentations : {agreed::actionPresentations(), agreed::itemPresentations()})
    for (const agreed::Presentation& presentation : presentations)
      for (const char* line : presentation.lines) expectLine(line);
  for (const agreed::RestHeal& heal : agreed::restHeals()) {
    EXPECT_FALSE(objectsOf(heal.map).absent()) << heal.map;
    expectLine(heal.line);
  }
  const auto expectItem = [&](const char* item) { EXPECT_FALSE(Data(data).items().get(Value(item)).absent()) << item; };
  for (const auto& reward : agreed::TESSOCH_DRINK_REWARDS) expectItem(reward.drink), expectItem(reward.reward);
  for (const char* item : agreed::BALLS) expectItem(item);
  for (const char* item : agreed::FISHING_RODS) expectItem(item);
  for (const char* item : agreed::WORLD_ITEMS) expectItem(item);
  for (const std::string& floor : agreed::elevatorFloors())
    EXPECT_FALSE(Data(data).maps().get(Value(floor)).absent()) << floor;
  for (const char* map : {agreed::HOME_TOWN, agreed::CHAMPIONS_ROOM, agreed::HALL_OF_FAME, agreed::PRIZE_ROOM,
                          agreed::QUIZ_GYM, agreed::TRASH_GYM})
    EXPECT_FALSE(objectsOf(map).absent()) << map;
}

}  // namespace
}  // namespace kirvane::online
