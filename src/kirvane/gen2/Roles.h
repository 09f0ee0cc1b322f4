#pragma once
#include <array>

// The species, items, moves and flags that the second generation's rules know by what they are for. The practice
// cartridge has each under this id. An item that is one row of a table of its own stands there alone: medicine in
// ItemEffects.cpp, stationery in Mail.h.
namespace kirvane::gen2::roles {

// Species.
inline constexpr const char* LETTER_SPECIES = "GLYPHID";
inline constexpr const char* SHAPE_SHIFTER = "MIMZEL";
inline constexpr const char* SHELL_SPECIES = "PEBBREL";                       // lent to the player, with a berry
inline constexpr const char *PAIR_FEMALE = "DOELET", *PAIR_MALE = "BUCKLET";  // her egg may be either
inline constexpr const char* MEASURED_FISH = "FINNOCK";
inline constexpr const char *RAINBOW_BIRD = "PYRROW", *GIFT_DRAGON = "WYRMLET";
inline constexpr const char* SURFBOARDER = "BRAMBLIT";  // is seen when it carries the player
inline constexpr const char* STORY_HATCHLING = "ZIPPET";
inline constexpr std::array<const char*, 4> PUZZLE_SPECIES{"SCUTTLOR", "PLUMERON", "NUBBET", "PYRROW"};
inline constexpr std::array<const char*, 3> ROAMERS{"STORMARE", "CINDRAKE", "NYMBREL"};

// Items.
inline constexpr const char* EVOLUTION_STOPPER = "STILLSTONE";
inline constexpr const char *PLAIN_BERRY = "BERRY", *BERRY_JUICE = "BERRY_JUICE";
inline constexpr const char *CHAMBER_STONE = "WATER_STONE", *EGG_TICKET = "EGG_TICKET";
inline constexpr const char* FRIENDSHIP_BALL = "FRIEND_BALL";
inline constexpr const char *EXPERIENCE_SHARER = "EXP_SHARE", *EXPERIENCE_RAISER = "LUCKY_EGG";
inline constexpr const char *PRIZE_DOUBLER = "AMULET_COIN", *FRENZY_ITEM = "BERSERK_GENE";

// Moves.
inline constexpr const char* COPY_FOR_GOOD = "SKETCH";  // becomes the foe's last move

// Maps.
inline constexpr const char* DISGUISED_TREE_ROUTE = "PARK_WAY";

// Engine flags, which the save keeps by number.
inline constexpr int REACHED_BIG_CITY = 21;

}  // namespace kirvane::gen2::roles
