/*
 * Holds the story's ids in fixed tables and gives them out as spans or, by id, as single rows.
 * Tables that need no computed text are constants of the file; the heals, coin offers and lift
 * floors are built inside their functions on the first call. Spans and row pointers refer to
 * static storage, so callers may keep them without copying. A look-up walks its table from the top
 * and gives null when no row matches.
 */
#include "online/protocol/AgreedIds.h"

#include <algorithm>
#include <vector>

#include "core/Strings.h"

namespace kirvane::online::agreed {

namespace {

// A row reads: action, object, species, level, price, offer text. So `buy_fish` is object 4 of
// CORRIE_VOSKCENTER, species 129 at level 5 for 500. Rows that stop after the level cost 0 and
// have a null offer. The three revivals share one object, so a source alone doesn't tell which row
// is meant; the action id does.
constexpr StoryKirvane STORY_KIRVANE_REWARDS[] = {
    {"choose_kindlet", {LAB, 2}, 4, 5, 0, "_LabOfferKindletText"},
    {"choose_ripplin", {LAB, 3}, 7, 5, 0, "_LabOfferRipplinText"},
    {"choose_spriggle", {LAB, 4}, 1, 5, 0, "_LabOfferSpriggleText"},
    {"buy_fish", {"CORRIE_VOSKCENTER", 4}, 129, 5, 500},
    {"company_gift", {"STELLICO_7F", 1}, 131, 15},
    {"roof_house_gift", {"TESSOCH_ROOF_HOUSE", 2}, 133, 25},
    {"dojo_left_prize", {"OSTMERE_DOJO", 6}, 106, 30},
    {"dojo_right_prize", {"OSTMERE_DOJO", 7}, 107, 30},
    {"revive_shell_fossil", {"EMBERHOLM_LAB_FOSSIL_ROOM", 1}, 140, 30},
    {"revive_frond_fossil", {"EMBERHOLM_LAB_FOSSIL_ROOM", 1}, 138, 30},
    {"revive_amber", {"EMBERHOLM_LAB_FOSSIL_ROOM", 1}, 142, 30},
};

// Rows with just a key and lines leave `actionId` null and the other texts empty. Line slots that
// aren't filled are null as well, so a reader has to stop at the first null or after six.
// `parcel_delivery` fills all six, and a seventh line would not compile until the array in
// `Presentation` grows. `key()` runs when the program starts, so static initialisers of other
// files must not count on this table being ready.
const Presentation ACTION_PRESENTATIONS[] = {
    {"tobrin_escort",
     {"_LabTulmFidgetsText", "_LabTobrinChooseText", "_LabTulmProtestText", "_LabTobrinSoothesText"},
     "tobrin_escort",
     "WISKET_TOWN_ESCORT",
     HOME_TOWN},
    {"parcel_delivery",
     {"_LabParcelHandedOverText", "_LabParcelThanksText", "_LabTobrinRequestText", "_LabTobrinPresentsVoskdexText",
      "_LabReceivedVoskdexText", "_LabTobrinClosingText"},
     "parcel_delivery",
     MapObject{LAB, 5}.key(),
     LAB},
    {"tavish_enters_separator", {"_TavishInstructsText"}},
    {"tavish_restored", {"_TavishRestoredText"}},
    {"ship_departure", {"_DockShipHasSailedText"}},
    {"hideout_stairs", {"_GameHallPosterText"}},
    {"caretaker_rescue", {"_TowerCaretakerText"}},
    {"card_door", {"_CardDoorOpensText"}},
    {"guards_drink", {"_GuardParchedText", "_GuardGoOnText"}},
    {"museum_ticket", {"_MuseumClerkThanksText"}},
    {"mansion_switch", {"_MansionSwitchPressedText"}},
    {"karsel_quiz_right", {"_QuizRightText"}},
    {"portulan_trash_miss", {"_TrashCanEmptyText"}},
    {"portulan_trash_first", {"_TrashCanFirstLockText"}},
    {"portulan_trash_reset", {"_TrashCanResetText"}},
    {"portulan_trash_already_open", {"_TrashCanDoneText"}},
    {"portulan_trash_opened", {"_TrashCanSecondLockText"}},
};

// The source here comes out as "SORVALE_MART_obj_1". The last text is the item's key, which the
// action rows leave empty.
const Presentation ITEM_PRESENTATIONS[] = {
    {"parcel_pickup",
     {"_SorvaleMartClerkCallsText", "_SorvaleMartParcelText"},
     "parcel_pickup",
     MapObject{"SORVALE_MART", 1}.key(),
     "SORVALE_MART",
     "TOBRINS_PARCEL"},
};

// TAVISHS_HOUSE and BRACKWELL_MUSEUM stand both here and among the item talks, with different text
// constants. A talk therefore has to be matched by the whole string, not by its map.
constexpr std::string_view ACTION_TALKS[] = {
    "TAVISHS_HOUSE:TEXT_TAVISH_MONSTER",
    "TESSOCH_GAME_HALL:TEXT_GAME_HALL_POSTER",
    "BRACKWELL_MUSEUM:TEXT_MUSEUM_CLERK",
    "GLOAMWICK_TOWER_7F:TEXT_TOWER_CARETAKER",
};

constexpr std::string_view ITEM_TALKS[] = {
    "BRACKWELL_GYM:TEXT_BRACKWELL_GYM_ROWDEN",
    "MERROW_GYM:TEXT_MERROW_GYM_MARISSE",
    "DUNHAVEN_GYM:TEXT_DUNHAVEN_GYM_VOLLEN",
    "TESSOCH_GYM:TEXT_TESSOCH_GYM_IVERNE",
    "FENMARK_GYM:TEXT_FENMARK_GYM_NOXLEY",
    "OSTMERE_GYM:TEXT_OSTMERE_GYM_SEREVA",
    "EMBERHOLM_GYM:TEXT_EMBERHOLM_GYM_ASHGAR",
    "SORVALE_GYM:TEXT_SORVALE_GYM_MORDECK",
    "DUNHAVEN_ROD_HOUSE:TEXT_DUNHAVEN_ROD_GIVER",
    "FENMARK_ROD_HOUSE:TEXT_FENMARK_ANGLER",
    "PIER_ROAD_ROD_HOUSE:TEXT_PIER_ROAD_ANGLERS_BROTHER",
    "FERN_GATE:TEXT_FERN_GATE_AIDE",
    "DUNE_GATE_2F:TEXT_DUNE_GATE_AIDE",
    "MARSH_GATE_2F:TEXT_MARSH_GATE_AIDE",
    "TULMS_HOUSE:TEXT_TULMS_HOUSE_SISTER_SITTING",
    "TESSOCH_STORE_ROOF:TEXT_STORE_ROOF_GIRL",
    "BRACKWELL_MUSEUM:TEXT_MUSEUM_AMBER",
    "BRACKWELL_MUSEUM:TEXT_MUSEUM_KEEPER",
    "CORRIE_DEEPS:TEXT_CORRIE_SHELL_FOSSIL",
    "CORRIE_DEEPS:TEXT_CORRIE_FROND_FOSSIL",
    "CRESS_LANE:TEXT_CRESS_LANE_SAMPLER",
    "SORVALE_CITY:TEXT_SORVALE_FISHER",
    "SORVALE_MART:TEXT_SORVALE_MART_CLERK",
    "BRIDGE_ROAD:TEXT_BRIDGE_ROAD_RECRUITER",
    "MERROW_CITY:TEXT_MERROW_THIEF",
    "MERROW_BIKE_SHOP:TEXT_BIKE_SHOP_CLERK",
    "TAVISHS_HOUSE:TEXT_TAVISH_RESTORED",
    "SS_CORVELLE_CAPTAINS_CABIN:TEXT_SS_CORVELLE_CAPTAIN",
    "DUNHAVEN_FAN_CLUB:TEXT_FAN_CLUB_CHAIRMAN",
    "PSYCHICS_HOUSE:TEXT_OSTMERE_PSYCHIC",
    "COPYCATS_HOUSE_2F:TEXT_COPYCAT",
    "STELLICO_2F:TEXT_STELLICO_2F_WORKER",
    "STELLICO_11F:TEXT_STELLICO_PRESIDENT",
    "EMBERHOLM_LAB_STUDY:TEXT_EMBERHOLM_LAB_MIMIC",
    "WARDENS_HOUSE:TEXT_WARDEN",
    "PARK_SECRET_HOUSE:TEXT_PARK_SECRET_RANGER",
    "MEADOW_HIDDEN_HOUSE:TEXT_HIDDEN_HOUSE_GIRL",
    "CARETAKERS_HOUSE:TEXT_CARETAKER_AT_HOME",
    "PIER_GATE_2F:TEXT_PIER_GATE_GIRL",
    "TESSOCH_CITY:TEXT_TESSOCH_OLD_MAN",
    "TESSOCH_DINER:TEXT_TESSOCH_DINER_LOSER",
    "TESSOCH_STORE_3F:TEXT_STORE_GAMES_CLERK",
};

// Nine talks serve the eleven rewards above, as the three revivals go through one object.
constexpr std::string_view KIRVANE_TALKS[] = {
    "TOBRINS_LAB:TEXT_LAB_KINDLET_BALL",
    "TOBRINS_LAB:TEXT_LAB_RIPPLIN_BALL",
    "TOBRINS_LAB:TEXT_LAB_SPRIGGLE_BALL",
    "CORRIE_VOSKCENTER:TEXT_CORRIE_SALESMAN",
    "STELLICO_7F:TEXT_STELLICO_7F_KEEPER",
    "TESSOCH_ROOF_HOUSE:TEXT_ROOF_HOUSE_NUBBET",
    "OSTMERE_DOJO:TEXT_DOJO_MITTOCK_BALL",
    "OSTMERE_DOJO:TEXT_DOJO_CLOGGAN_BALL",
    "EMBERHOLM_LAB_FOSSIL_ROOM:TEXT_EMBERHOLM_LAB_REVIVER",
};

// `Row` has to be named by the caller, because a plain array doesn't let the compiler deduce it
// through a span. `member` is the field to search by.
template <class Row, class Member>
const Row* rowOf(std::span<const Row> rows, Member member, std::string_view id) {
  // The id is a `string_view`, so the comparison is by characters; two `const char*` would be
  // compared by address. With a duplicate key the first row would win.
  const auto found = std::ranges::find(rows, id, member);
  return found == rows.end() ? nullptr : &*found;
}

}  // namespace

std::span<const RestHeal> restHeals() {
  // Built on the first call, since `key()` and `Strings::source` run then. The ward is named by a
  // source of its own, the other two by an object key such as "OXAS_HOUSE_obj_1".
  static const RestHeal HEALS[] = {
      {"GLOAMWICK_TOWER_5F", "GLOAMWICK_TOWER_5F_WARD", "_TowerWardText"},
      {"OXAS_HOUSE", MapObject{"OXAS_HOUSE", 1}.key(), "_MotherRestedText"},
      {"STELLICO_9F", MapObject{"STELLICO_9F", 1}.key(),
       Strings::source("There. Now go and\nmake me some more\vpatients.")},
  };
  return HEALS;
}

std::span<const StoryKirvane> storyKirvanes() {
  return STORY_KIRVANE_REWARDS;
}

std::span<const Presentation> actionPresentations() {
  return ACTION_PRESENTATIONS;
}

std::span<const Presentation> itemPresentations() {
  return ITEM_PRESENTATIONS;
}

std::span<const GameCornerOffer> gameCornerOffers() {
  // Gives "TESSOCH_PRIZE_ROOM_vendor_", to which the rows add 1, 2 or 3. The three prize rows have
  // the same kind and map, so the source is what tells them apart.
  const std::string vendor = std::string(PRIZE_ROOM) + "_vendor_";
  // The price of `buy_coins` is in money, the others are in coins. For the machines the cost
  // equals the bet and the key stays empty. Their source ends in "_slot_", so that it is the
  // beginning of a machine's source and not the whole of it.
  static const GameCornerOffer OFFERS[] = {
      {"buy_coins", GAME_HALL, COIN_SELLER.key(), {{1000, "BUY_50"}}},
      {"spin", GAME_HALL, std::string(GAME_HALL) + "_slot_", {{1, "", 1}, {2, "", 2}, {3, "", 3}}},
      {"redeem_prize", PRIZE_ROOM, vendor + "1", {{180, "PONDRIL_L9"}, {500, "BRENNOCK_L8"}, {1200, "NEEPLE_L17"}}},
      {"redeem_prize", PRIZE_ROOM, vendor + "2", {{2800, "WYRMLET_L18"}, {5500, "STAGGART_L25"}, {9999, "NUBBET_L26"}}},
      {"redeem_prize", PRIZE_ROOM, vendor + "3", {{3300, "TM_LONG_LEAP"}, {5500, "TM_BLIZZARD"}, {7700, "TM_ALL_OUT"}}},
  };
  return OFFERS;
}

std::string quizQuestion(int machine) {
  // Machine 3 gives "_QuizQuestion3Text". The number isn't checked, so the caller has to pass one
  // that has a question.
  return "_QuizQuestion" + std::to_string(machine) + "Text";
}

const StoryKirvane* storyKirvane(std::string_view actionId) {
  return rowOf<StoryKirvane>(STORY_KIRVANE_REWARDS, &StoryKirvane::actionId, actionId);
}

const Presentation* actionPresentation(std::string_view key) {
  return rowOf<Presentation>(ACTION_PRESENTATIONS, &Presentation::key, key);
}

const Presentation* itemPresentation(std::string_view key) {
  return rowOf<Presentation>(ITEM_PRESENTATIONS, &Presentation::key, key);
}

std::span<const std::string_view> actionTalks() {
  return ACTION_TALKS;
}

std::span<const std::string_view> itemTalks() {
  return ITEM_TALKS;
}

std::span<const std::string_view> kirvaneTalks() {
  return KIRVANE_TALKS;
}

std::span<const std::string> elevatorFloors() {
  static const std::vector<std::string> FLOORS = [] {
    // The hideout's floors are written out because they skip B3F and count downwards.
    std::vector<std::string> floors{"HIDEOUT_B1F", "HIDEOUT_B2F", "HIDEOUT_B4F"};
    // Adds TESSOCH_STORE_1F to 5F and then STELLICO_1F to 11F, which makes 19 floors with the
    // hideout's three. The order is that of the list callers see.
    for (const auto& [building, top] : {std::pair{"TESSOCH_STORE_", 5}, {"STELLICO_", 11}})
      for (int floor = 1; floor <= top; floor++) floors.push_back(building + std::to_string(floor) + "F");
    return floors;
  }();
  return FLOORS;
}

}  // namespace kirvane::online::agreed
