#pragma once
#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// The ids on which a game server must agree with us, beyond those that the messages spell for themselves: who and what
// of the story its actions name. Everything else that travels by id (maps, items, moves, flags) is the dataset's.
namespace kirvane::online::agreed {

using Id = const char*;

// One of a map's objects, by its place in the map's list. Its key is "MAP_obj_1", as the save has it.
struct MapObject {
  Id map;
  int index;
  std::string key() const { return std::string(map) + "_obj_" + std::to_string(index); }
};

constexpr Id HOME_TOWN = "WISKET_TOWN", LAB = "TOBRINS_LAB", MUSEUM_CITY = "BRACKWELL_CITY";
constexpr Id CHAMPIONS_ROOM = "CHAMPIONS_ROOM", HALL_OF_FAME = "HALL_OF_FAME";
constexpr Id GAME_HALL = "TESSOCH_GAME_HALL", PRIZE_ROOM = "TESSOCH_PRIZE_ROOM";
constexpr Id QUIZ_GYM = "EMBERHOLM_GYM", TRASH_GYM = "DUNHAVEN_GYM";
constexpr MapObject DRINK_GIRL{"TESSOCH_STORE_ROOF", 2}, COIN_SELLER{GAME_HALL, 2}, GYM_ESCORT{MUSEUM_CITY, 5};
constexpr MapObject DAY_CARE_KEEPER{"DAY_CARE", 1}, NAME_RATER{"NAME_RATERS_HOUSE", 1};
constexpr Id RAREST_SPECIES = "ORRERON";  // where it is and who catches it is told to everybody
constexpr int RAREST_NUMBER = 150;        // on the wire, whatever the dataset's is

constexpr Id STARTER_RECEIVED = "EVENT_HAS_PARTNER", CATALOGUE_RECEIVED = "EVENT_HAS_VOSKDEX";
constexpr Id FIRST_LOCK_OPEN = "EVENT_DUNHAVEN_FIRST_LOCK_OPEN", SECOND_LOCK_OPEN = "EVENT_DUNHAVEN_SECOND_LOCK_OPEN";
struct Starter {
  int speciesId;
  Id flag;
};
constexpr Starter AMBREL_STARTER_SPECIES[] = {
    {1, "EVENT_PARTNER_IS_SPRIGGLE"}, {4, "EVENT_PARTNER_IS_KINDLET"}, {7, "EVENT_PARTNER_IS_RIPPLIN"}};
// Online these belong to the server, so none of them outlives an offline game.
constexpr Id TOBRIN_PROLOGUE_FLAGS[] = {STARTER_RECEIVED,
                                        "EVENT_ESCORTED_TO_LAB",
                                        "EVENT_LAB_ARRIVAL_SEEN",
                                        "EVENT_STARTERS_OFFERED",
                                        "EVENT_LAB_BATTLE_FOUGHT",
                                        CATALOGUE_RECEIVED,
                                        "EVENT_PARCEL_DELIVERED",
                                        AMBREL_STARTER_SPECIES[0].flag,
                                        AMBREL_STARTER_SPECIES[1].flag,
                                        AMBREL_STARTER_SPECIES[2].flag};

// Heals that are no visit to a nurse, with what is said after each.
struct RestHeal {
  Id map;
  std::string source;
  Id line;
};
std::span<const RestHeal> restHeals();

// A monster that is given, sold or revived.
struct StoryKirvane {
  Id actionId;
  MapObject source;
  int speciesId, level;
  int moneyCost = 0;
  Id starterOffer = nullptr;  // the professor's question, for the three on his table
};
std::span<const StoryKirvane> storyKirvanes();
const StoryKirvane* storyKirvane(std::string_view actionId);  // null when there is none

// A drink for a machine, on the store's roof.
struct DrinkReward {
  Id actionId, drink, reward;
};
constexpr DrinkReward TESSOCH_DRINK_REWARDS[] = {{"trade_fresh_water", "FRESH_WATER", "TM_COLD_FEET"},
                                                 {"trade_soda_pop", "SODA_POP", "TM_HOT_COALS"},
                                                 {"trade_lemonade", "LEMONADE", "TM_LIVE_WIRE"}};

// What is sold for coins, and for how many; the coins themselves for money, and the machines' bets.
struct GameCornerOption {
  int cost;
  std::string key = "";  // of what is sold
  int bet = 0;
};
struct GameCornerOffer {
  std::string kind, map, source;  // any source that begins so, for the machines
  std::vector<GameCornerOption> options;
};
std::span<const GameCornerOffer> gameCornerOffers();

std::string quizQuestion(int machine);  // its text

struct PaidAction {
  Id actionId;
  MapObject source;
  int cost;
};
constexpr PaidAction MUSEUM_ADMISSION{"museum_admission", {"BRACKWELL_MUSEUM", 1}, 50};

// What a committed action lets the player read: the story's own lines, page after page. A few belong to one action
// only.
struct Presentation {
  Id key;
  std::array<Id, 6> lines{};
  Id actionId = nullptr;
  std::string sourceId{}, mapId{}, itemKey{};  // of that action
};
std::span<const Presentation> actionPresentations();
std::span<const Presentation> itemPresentations();
const Presentation* actionPresentation(std::string_view key);  // null when there is none
const Presentation* itemPresentation(std::string_view key);

// Whom the server answers for when they are talked to, as "MAP_ID:TEXT_CONSTANT".
std::span<const std::string_view> actionTalks();   // who hand over neither item nor monster
std::span<const std::string_view> itemTalks();     // who give or exchange an item
std::span<const std::string_view> kirvaneTalks();  // who give, sell or revive a monster

// Where the lifts go, what opens in a battle's bag, and what may be thrown or cast.
std::span<const std::string> elevatorFloors();
constexpr Id BALLS[] = {"DIZOZE_VEVE", "ULTRA_BALL", "GREAT_BALL", "VOSK_BALL"};
constexpr Id FISHING_RODS[] = {"OLD_ROD", "GOOD_ROD", "SUPER_ROD"};
constexpr Id WORLD_ITEMS[] = {"REPEL", "SUPER_REPEL", "MAX_REPEL", "DOZUZE_VARE"};

}  // namespace kirvane::online::agreed
