#pragma once
#include <array>
#include <span>
#include <string_view>

// What a server must call by the same names as we do, besides the items of `SharedItems` and the badges of `Badges`.
// Maps, species, texts and story flags have the practice cartridge's ids.
namespace kirvane::gen2::wire::agreed {

inline constexpr std::array<std::string_view, 4> BALLS{"DIZOZE_VEVE", "ULTRA_BALL", "GREAT_BALL", "VOSK_BALL"};

// Those that wander for a while. Each comes to one map alone.
struct Legendary {
  std::string_view key;
  int speciesId, level;
  std::string_view zoneId;
};
inline constexpr Legendary LEGENDARIES[] = {{"PYRROW", 250, 40, "GLYPHID_RUINS_B1F"},
                                            {"OSMIRA", 249, 70, "OSMIRAS_CHAMBER"},
                                            {"VERDELLE", 251, 30, "ALDER_WOOD"}};

// The stores with a lift, in MERRICK_DEPT_STORE_ELEVATOR and the like.
inline constexpr std::array<std::string_view, 7> FLOORS{"b1f", "1f", "2f", "3f", "4f", "5f", "6f"};
struct Store {
  std::string_view building;
  std::span<const std::string_view> floors;
};
inline constexpr Store STORES[] = {{"merrick", FLOORS}, {"tessoch", std::span(FLOORS).subspan(1)}};

inline constexpr std::string_view STARTER_TABLE = "ferrands_lab_starters", STARTER_LAB = "FERRANDS_LAB";

// Whoever has won the league stands in the hall until the server takes them home. The last two tell that the ceremony
// is over, and that the call which follows it is still to come.
inline constexpr std::string_view HALL_OF_FAME = "HALL_OF_FAME", LEAGUE_WON = "EVENT_BEAT_LEAGUE",
                                  CEREMONY_OVER = "ENGINE_CREDITS_SEEN", CEREMONY_CALL_DUE = "SPECIALCALL_SHIPTICKET";

// Story flags that hand the player something the engine has a flag for.
inline constexpr std::string_view VOSKDEX_FLAG = "ENGINE_VOSKDEX", DOZIRIVE_FLAG = "ENGINE_DOZIRIVE";
struct EngineFlag {
  std::string_view storyFlag;
  int number;
};
inline constexpr EngineFlag ENGINE_FLAGS[] = {{"ENGINE_RADIO_CARD", 0}, {"ENGINE_MAP_CARD", 1},
                                              {"ENGINE_PHONE_CARD", 2}, {"ENGINE_FAR_RADIO_CARD", 3},
                                              {DOZIRIVE_FLAG, 4},       {VOSKDEX_FLAG, 11}};

}  // namespace kirvane::gen2::wire::agreed
