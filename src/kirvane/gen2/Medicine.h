/*
 * Holds constant rows that pair an item with the figures its effect needs. ItemEffects makes a
 * record from each row, so another item of a known kind takes just another row. Rows are mostly
 * filled by position, so the order of a struct's fields matters, and fields with defaults come
 * last.
 */
#pragma once
#include <climits>

#include "core/Strings.h"
#include "kirvane/gen2/Happiness.h"
#include "kirvane/gen2/Roles.h"

// What is used on a member of the party outside battle, a table to a family. `ItemEffects` does it offline, and a game
// server goes by the same rows.
namespace kirvane::gen2::medicine {

// The two fill values work by being cut to what is missing, so FILLS_HP must be no less than the
// HP a monster can lack, and a sum with FILLS_PP has to be made in something wider than int.
inline constexpr int FILLS_HP = 999, FILLS_PP = INT_MAX, VITAMIN_GAIN = 2560;
inline constexpr std::string_view ANY_STATUS = "all";

struct Medicine {
  const char* item;
  int amount;
  const char* bitter = nullptr;  // what its taste does to friendship
  bool cures = false;
};
// FULL_RESTORE names its fields to set `cures` while leaving `bitter` null.
inline constexpr Medicine HEAL_HP[] = {
    {"POTION", 20},
    {"SUPER_POTION", 50},
    {"HYPER_POTION", 200},
    {"MAX_POTION", FILLS_HP},
    {.item = "FULL_RESTORE", .amount = FILLS_HP, .cures = true},
    {"FRESH_WATER", 50},
    {"SODA_POP", 60},
    {"LEMONADE", 80},
    {"MEADOW_MILK", 100},
    {roles::PLAIN_BERRY, 10},
    {"HONEY_BERRY", 30},
    {roles::BERRY_JUICE, 20},
    {"LAKE_TOFFEE", 20},
    {"BARK_DUST", 50, Happiness::BITTERPOWDER},
    {"GNARL_ROOT", 200, Happiness::GNARLROOT},
};

// healClass is compared with the class of the monster's status, unless it is ANY_STATUS, and it
// also picks the text.
struct Cure {
  const char* item;
  std::string_view healClass;
  const char* bitter = nullptr;
};
inline constexpr Cure HEAL_STATUS[] = {
    {"ANTIDOTE", "psn"},
    {"SOUR_BERRY", "psn"},
    {"BURN_HEAL", "brn"},
    {"FROST_BERRY", "brn"},
    {"ICE_HEAL", "frz"},
    {"EMBER_BERRY", "frz"},
    {"AWAKENING", "slp"},
    {"BRISK_BERRY", "slp"},
    {"PARLYZ_HEAL", "par"},
    {"LIMBER_BERRY", "par"},
    {"FULL_HEAL", ANY_STATUS},
    {"WONDER_BERRY", ANY_STATUS},
    {"YARROW_DUST", ANY_STATUS, Happiness::BITTERPOWDER},
};

struct Reviver {
  const char* item;
  bool fully;
  const char* bitter = nullptr;
};
inline constexpr Reviver REVIVERS[] = {
    {"REVIVE", false}, {"MAX_REVIVE", true}, {"ROUSE_HERB", true, Happiness::ROUSEHERB}};

// With `each` the amount goes to every move of the monster, otherwise to the one in the chosen
// slot.
struct PpDrink {
  const char* item;
  int amount;
  bool each = false;
};
inline constexpr PpDrink RESTORE_PP[] = {
    {"ETHER", 10}, {"MAX_ETHER", FILLS_PP}, {"ZEST_BERRY", 5}, {"ELIXER", 10, true}, {"MAX_ELIXER", FILLS_PP, true}};

struct Vitamin {
  const char* item;
  Stat stat;
  const char* label;
};
inline constexpr Vitamin VITAMINS[] = {{"HP_UP", Stat::hp, Strings::source("HEALTH")},
                                       {"PROTEIN", Stat::attack, Strings::source("ATTACK")},
                                       {"IRON", Stat::defense, Strings::source("DEFENSE")},
                                       {"CARBOS", Stat::speed, Strings::source("SPEED")},
                                       {"CALCIUM", Stat::special, Strings::source("SPECIAL")}};

// For families whose rows need no figures: the handler holds the whole effect or, for stones,
// looks for an evolution by item.
struct PlainItem {
  const char* item;
};
inline constexpr PlainItem LEVEL_CANDIES[] = {{"RARE_CANDY"}}, PP_RAISERS[] = {{"PP_UP"}};
inline constexpr PlainItem STONES[] = {{"LEAF_STONE"},    {"FIRE_STONE"}, {"WATER_STONE"},
                                       {"THUNDER_STONE"}, {"MOON_STONE"}, {"NOON_STONE"}};

}  // namespace kirvane::gen2::medicine
