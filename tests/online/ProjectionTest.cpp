/*
 * Checks how the server's party, storage, bag and Voskdex snapshots are turned into the records
 * the game uses, against a tiny dataset. Numbers from the server are looked up in the dataset to
 * get its keys, and what it can't resolve is refused. Each test states one good result and then
 * changes the input by path, where places in a list count from 1.
 */
#include "Messages.h"
#include "online/protocol/QuenvikKirvaneProjection.h"
#include "online/protocol/QuenvikVoskdexProjection.h"

namespace kirvane::online {
namespace {

// The gaps are deliberate. A has different dex and index numbers, so a mix-up of the two would
// show; C has dex 120, beyond the dexSize of 100; and D has no number at all.
Table smallDataset() {
  return Table(
      json("{'kirvane':{'A':{'dex':1,'index':9,'catchRate':45,'baseStats':{'hp':50,'attack':40}},'B':{'dex':4},'C':{'"
           "dex':120},"
           "'D':{}},'moves':{'BUMP':{'index':33}},'items':{'X':{},'Y':{}},'constants':{'dexSize':100}}"));
}

// The caller supplies the members that give identity and place, since party and storage differ
// only in these. The level stands outside 'gen1', and the party test adds a differing one inside.
std::string entry(const std::string& place) {
  return "{" + place +
         ",'runtime_revision':2,'level':50,'gen1':{'species_id':1,'dvs':{'attack':15,'defense':14,'speed':13,'special':"
         "12},"
         "'stat_exp':{'hp':65535},'max_hp':120,'current_hp':7,'experience':9,'status':'PSN','nickname':'Bo',"
         "'moves':[{'move_id':33,'pp':3}]}}";
}

TEST(Projection, APartyBecomesRecordsInTheOrderOfItsSlots) {
  const QuenvikKirvaneProjection projection(smallDataset());
  const std::string party =
      "[" + entry("'kirvane_id':8,'party_slot':1") + "," + entry("'kirvane_id':9,'party_slot':0") + "]";
  // Kirvane 9 comes second in the message but has party slot 0, so it must be first in the result.
  const ServerMon first = projection.projectParty(json(party)).at(0);
  EXPECT_EQ(first.kirvaneId, 9);
  // The HP value under 'dvs' isn't sent but made from the lowest bits of the other four: 15, 14,
  // 13 and 12 give 1, 0, 1, 0, which is 10. Attack is (40 + 15) * 2 * 50 / 100 + 5 = 60. Defense
  // has no base value in the dataset and counts from 0: 14 * 2 * 50 / 100 + 5 = 19. Missing stat
  // experience becomes 0.
  EXPECT_EQ(Json::encode(first.record()),
            Json::encode(json("{'species':'A','level':50,'exp':9,'hp':7,'catchRate':45,'status':'PSN','nickname':'Bo',"
                              "'dvs':{'hp':10,'attack':15,'defense':14,'speed':13,'special':12},"
                              "'statExp':{'hp':65535,'attack':0,'defense':0,'speed':0,'special':0},"
                              "'stats':{'hp':120,'attack':60,'defense':19,'speed':18,'special':17},"
                              "'moves':[{'id':'BUMP','pp':3,'ppUps':0}]}")));
  EXPECT_EQ(raised([&] { projection.projectParty(json(party), true); }), "slot_index must be an integer in 0..225");

  const auto project = [&](const Table& entries) { projection.projectParty(entries); };
  // Maximum HP may lie between what no stat experience gives and what the present amount gives.
  // With base 50, DV 10 and level 50 that is 120 * 50 / 100 + 60 = 120 at the least, and with
  // 65535 experience (120 + 63) * 50 / 100 + 60 = 151, rounded down. So 119 and 152 fail, and
  // without a maximum from the server 151 becomes the limit for current HP.
  expectFailures(party, project,
                 {{"1.party_slot=2", "bootstrap party slots must be contiguous"},
                  {"1.party_slot=0", "duplicate bootstrap party_slot"},
                  {"1.kirvane_id=9", "duplicate bootstrap Kirvane identity"},
                  {"1.gen1.level=49", "bootstrap Kirvane levels differ"},
                  {"1.gen1.species_id=2", "bootstrap species is unavailable"},
                  {"1.gen1.dvs.speed=16", "speed DV must be an integer in 0..15"},
                  {"1.gen1.max_hp=151", ""},
                  {"1.gen1.max_hp=152", "bootstrap maximum HP differs from Gen-1 mechanics"},
                  {"1.gen1.max_hp=119", "bootstrap maximum HP differs from Gen-1 mechanics"},
                  {"1.gen1.max_hp=null; 1.gen1.current_hp=152", "current HP must be an integer in 0..151"},
                  {"1.gen1.nickname={}", "bootstrap nickname is invalid"},
                  {"1.gen1.status=5", "bootstrap status is invalid"},
                  {"1.gen1.moves=[]", "bootstrap Kirvane has no usable Gen-1 move"},
                  {"1.gen1.moves=[1,1,1,1,1]", "bootstrap Kirvane has more than four moves"},
                  {"1.gen1.moves.1.move_id=34", "bootstrap move is unavailable"}});
  expectToSurviveDamage(party, project);
}

TEST(Projection, StorageIsSortedAndTheBagLeavesOutWhatIsUsedUp) {
  const QuenvikKirvaneProjection projection(smallDataset());
  // Storage slots run from 6 to 225 and, unlike the party, must arrive in order. Behind slot 7, a
  // second 7 is a duplicate, 6 is out of order and 5 is out of range.
  expectFailures("[" + entry("'kirvane_id':8,'slot_index':7") + "," + entry("'kirvane_id':9,'slot_index':225") + "]",
                 [&](const Table& entries) { EXPECT_EQ(projection.projectStorage(entries).at(1).slotIndex, 225); },
                 {{"2.slot_index=7", "duplicate storage Kirvane identity"},
                  {"2.slot_index=6", "storage slots must be sorted"},
                  {"2.slot_index=5", "slot_index must be an integer in 6..225"},
                  {"2.party_slot=0", "storage Kirvane must not have a party slot"}});
  // X has an amount of 0 and is left out of the result, but it is still checked: giving it Y's key
  // or number is a duplicate, and an unknown key is refused.
  const auto bag = [&](const Table& entries) {
    EXPECT_THAT(projection.projectItems(entries), testing::ElementsAre(testing::FieldsAre("Y", 3)));
  };
  expectFailures("[{'item_key':'X','item_number':1,'amount':0},{'item_key':'Y','item_number':2,'amount':3}]", bag,
                 {{"1.item_key='Y'", "duplicate bootstrap item identity"},
                  {"1.item_number=2", "duplicate bootstrap item identity"},
                  {"1.item_key='Z'", "bootstrap item is unavailable"}});
}

TEST(Projection, TheCatalogueIsStrictlySortedAndWithinTheDatasets) {
  const auto project = [](const Table& snapshot) {
    EXPECT_EQ(Json::encode(QuenvikVoskdexProjection::project(smallDataset(), snapshot).record()),
              R"({"owned":{"B":true},"seen":{"A":true,"B":true}})");
  };
  // Seen numbers must rise and stay within dexSize. 120 is refused with the message about sorting
  // although it is larger than 4 and the dataset has a C with that number, while 5 is within range
  // but belongs to no species. Whatever was caught must also be in the seen list.
  expectFailures("{'schema_version':1,'unlocked':false,'seen_species_ids':[1,4],'caught_species_ids':[4]}", project,
                 {{"more=1", "authoritative Voskdex snapshot has an unexpected field"},
                  {"unlocked=null", "authoritative Voskdex snapshot is missing unlocked"},
                  {"schema_version=2", "authoritative Voskdex schema version is unsupported"},
                  {"seen_species_ids.3=4", "authoritative Voskdex seen list is not strictly sorted"},
                  {"seen_species_ids.3=120", "authoritative Voskdex seen list is not strictly sorted"},
                  {"seen_species_ids.3=5", "authoritative Voskdex species is unavailable"},
                  {"seen_species_ids=[1]", "authoritative caught Voskdex species was not seen"}});
  // A number may come from 'dex' or from 'index', and both share one space, so these two entries
  // collide at 1.
  EXPECT_EQ(raised([] { indexByNumber(Table(json("{'A':{'dex':1},'B':{'index':1}}")), "move"); }),
            "duplicate move numeric identity");
}

}  // namespace
}  // namespace kirvane::online
