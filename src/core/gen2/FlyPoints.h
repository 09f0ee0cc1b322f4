#pragma once

namespace kirvane::gen2 {

// Where one can fly to, in the order of the region's map. Each is open once its engine flag is set. The practice
// cartridge's sources call the flag of SPAWN_X "ENGINE_FLYPOINT_X".
struct FlyPoint {
  const char *landmark, *spawn;
  int flag;
};

inline constexpr int PLATEAU_FLYPOINT_FLAG = 63;
// clang-format off
inline constexpr FlyPoint FLYPOINTS[] = {
    {"LANDMARK_FERNWICK_TOWN", "SPAWN_FERNWICK", 50},
    {"LANDMARK_ARDMOOR_CITY", "SPAWN_ARDMOOR", 51},
    {"LANDMARK_TUSKWELL_TOWN", "SPAWN_TUSKWELL", 52},
    {"LANDMARK_MERRICK_CITY", "SPAWN_MERRICK", 53},
    {"LANDMARK_SALTREACH_LAKE", "SPAWN_SALTREACH", 54},
    {"LANDMARK_TESSOCH_CITY", "SPAWN_TESSOCH", 60},
    {"LANDMARK_OSTMERE_CITY", "SPAWN_OSTMERE", 59},
    {"LANDMARK_VALDRA_PLATEAU", "SPAWN_VALDRA", PLATEAU_FLYPOINT_FLAG}};
// clang-format on
inline constexpr int AMBREL_FLYPOINT = 6;  // the first of the other region, counted from 1

}  // namespace kirvane::gen2
