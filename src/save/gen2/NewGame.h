#pragma once
#include "kirvane/gen2/Save.h"
#include "save/SaveState.h"

namespace kirvane::gen2 {

inline constexpr const char *UNNAMED_RIVAL = "???", *UNNAMED_MOTHER = "MOM", *HOME_SPAWN = "SPAWN_HOME";

// What the opening has asked the player, as far as it has.
struct NewGameOptions {
  std::optional<std::string> playerName{};
  std::string gender = MALE;
  std::optional<int> trainerId{};
  std::string rivalName = UNNAMED_RIVAL, momName = UNNAMED_MOTHER;
};

// Of the active edition, as mods have shaped it through "save.new_game". Nothing is written.
Save newGame(const NewGameOptions& options = {}, SaveState& state = SaveState::shared());
std::string defaultPlayerName(std::string_view edition = "", std::string_view gender = MALE);  // else the active one

}  // namespace kirvane::gen2
