/*
 * Holds what certain won fights bring besides money, and finds the record for a given class and
 * party. Gym leaders are kept as short rows, from which flags and text labels are put together by
 * fixed patterns; the other fights are added by hand. The records are built once per thread, and
 * lookups go through the same key function as most of the entries.
 */
#include "battle/Victories.h"

#include "base/Tables.h"
#include "base/text/Ascii.h"

namespace kirvane {

namespace {

constexpr const char *ITEM_JINGLE = "Get_Item1", *KEEPSAKE_JINGLE = "Get_Keepsake";

// `name` is used as it stands in text labels and in capitals in flags and class names.
// `badgeSound` may be null, for no sound, but `tmSound` is passed on unchecked and needs a value.
// The last two fields count the texts, which are numbered from 1.
struct GymLeader {
  const char* name;  // as the labels of their texts have it
  int party;
  const char *gym, *badge, *machine;
  int trainers;
  const char *badgeSound, *tmSound;
  int badgeTexts = 1, giftTexts = 2;
};

// The trailing numbers are `badgeTexts` and `giftTexts`: Rowden has 2 and the usual 2, Marisse 1
// and 1.
constexpr GymLeader GYM_LEADERS[] = {
    {"Rowden", 1, "BRACKWELL", "BOULDERBADGE", "TM_BIDE", 1, ITEM_JINGLE, ITEM_JINGLE, 2},
    {"Marisse", 1, "MERROW", "TIDEBADGE", "TM_BUBBLEBEAM", 2, KEEPSAKE_JINGLE, ITEM_JINGLE, 1, 1},
    {"Vollen", 1, "DUNHAVEN", "THUNDERBADGE", "TM_THUNDERBOLT", 3, nullptr, KEEPSAKE_JINGLE},
    {"Iverne", 1, "TESSOCH", "FERNBADGE", "TM_MEGA_DRAIN", 7, nullptr, ITEM_JINGLE},
    {"Noxley", 1, "FENMARK", "SOULBADGE", "TM_TOXIC", 6, nullptr, KEEPSAKE_JINGLE},
    {"Sereva", 1, "OSTMERE", "MINDBADGE", "TM_PSYWAVE", 7, KEEPSAKE_JINGLE, ITEM_JINGLE},
    {"Ashgar", 1, "EMBERHOLM", "VOLCANOBADGE", "TM_FIRE_BLAST", 7, KEEPSAKE_JINGLE, ITEM_JINGLE},
    {"Mordeck", 3, "SORVALE", "CLAYBADGE", "TM_FISSURE", 8, ITEM_JINGLE, ITEM_JINGLE},
};

// OPP_MORDECK and 3 give "OPP_MORDECK#3". Keys written out by hand below must have the same form.
std::string victoryKey(const std::string& oppClass, int partyIndex) {
  return oppClass + "#" + std::to_string(partyIndex);
}

// With "_RowdenBadge", 1, 2 and "Text" it gives _RowdenBadge1Text and _RowdenBadge2Text. A count
// of 0 gives an empty list.
Table numbered(const std::string& before, int first, int count, const std::string& after) {
  Table names = Table::make();
  for (int number = first; number < first + count; number++) names.append(before + std::to_string(number) + after);
  return names;
}

// Trainers count from 0, unlike texts: BRACKWELL_GYM with 1 trainer gives only
// EVENT_BRACKWELL_GYM_TRAINER_0_BEATEN.
Table trainerFlags(const std::string& place, int count) {
  return numbered("EVENT_" + place + "_TRAINER_", 0, count, "_BEATEN");
}

// The smallest record, with nothing but the flag of the won fight. Fuller ones are built on top of
// it.
Table settingFlag(const std::string& whose) {
  return Table::make({{"flag"_n, "EVENT_" + whose + "_BEATEN"}});
}

// For Rowden the flags are EVENT_ROWDEN_BEATEN and EVENT_ROWDENS_GIFT_GIVEN, and the labels
// include _RowdenOffersText and _RowdenNoRoomText. A new leader therefore needs flags and texts
// named in the same way.
Table recordOf(const GymLeader& leader) {
  const std::string id = upperCase(leader.name), text = std::string("_") + leader.name;
  return with(settingFlag(id), {{"badge"_n, leader.badge},
                                {"deactivate"_n, trainerFlags(std::string(leader.gym) + "_GYM", leader.trainers)},
                                {"dialogue"_n, numbered(text + "Badge", 1, leader.badgeTexts, "Text")},
                                {"badgeSound"_n, leader.badgeSound ? Value(leader.badgeSound) : Value()},
                                {"item"_n, leader.machine},
                                {"gotFlag"_n, "EVENT_" + id + "S_GIFT_GIVEN"},
                                {"tmPre"_n, Table::list({text + "OffersText"})},
                                {"tmDialogue"_n, numbered(text + "Gift", 1, leader.giftTexts, "Text")},
                                {"tmSound"_n, leader.tmSound},
                                {"noRoom"_n, text + "NoRoomText"}});
}

Table builtInVictories() {
  Table all = Table::make();
  for (const GymLeader& leader : GYM_LEADERS)
    all.set(victoryKey("OPP_" + upperCase(leader.name), leader.party), recordOf(leader));
  // Extends the entry made by the loop above, so it has to come after it. Each pair is a map and
  // an object on it.
  all.table("OPP_ROWDEN#1"_n)
      .set("hide"_n, Table::list({Table::list({"BRACKWELL_CITY", "BRACKWELL_GYM_ESCORT"}),
                                  Table::list({"WEST_ROAD", "WEST_ROAD_EARLY_TULM"})}));
  // Another fight with the leader of party 3. It has its own flag, EVENT_COMPANY_MORDECK_BEATEN,
  // so winning it doesn't count as beating the gym, and it has no badge.
  all.set("OPP_MORDECK#2"_n,
          with(settingFlag("COMPANY_MORDECK"), {{"dialogue"_n, Table::list({"_CompanyMordeckWonText"})}}));
  all.set("OPP_BLACKBELT#1"_n, with(settingFlag("DOJO_MASTER"), {{"deactivate"_n, trainerFlags("OSTMERE_DOJO", 4)},
                                                                 {"dialogue"_n, Table::list({"_DojoPrizeText"})}}));
  for (const std::string member : {"ISMELDE", "BRUGOR", "OMBRINE", "DRAYVEN"})
    all.set(victoryKey("OPP_" + member, 1), settingFlag(member));
  return all;
}

}  // namespace

// Built at the first call on each thread; later calls there get the same records without building
// them again.
Table Victories::table() {
  static thread_local const Table records = builtInVictories();
  return records;
}

// The party matters: OPP_MORDECK has entries for 2 and 3, but none for the default 1.
VictoryRecord Victories::find(const std::string& oppClass, int partyIndex) {
  return VictoryRecord(table().get(victoryKey(oppClass, partyIndex)));
}

}  // namespace kirvane
