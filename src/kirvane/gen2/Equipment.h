#pragma once

namespace kirvane::gen2 {

// The engine's flags for what the player carries outside the pack. An online server knows them by the same numbers.
enum Equipment {
  ENGINE_RADIO_CARD = 0,
  ENGINE_MAP_CARD = 1,
  ENGINE_PHONE_CARD = 2,
  ENGINE_FAR_RADIO_CARD = 3,
  ENGINE_DOZIRIVE = 4,
  ENGINE_VOSKDEX = 11
};

}  // namespace kirvane::gen2
