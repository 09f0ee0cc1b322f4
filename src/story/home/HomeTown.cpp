/*
 * Registers the talk script of the professor in WISKET_TOWN, a flat list of rows steered by flags
 * and labels. He asks for a battle while the champion flag is set and his own is not; otherwise
 * the talk drops to a plain line, chosen by whether the player has a partner.
 */
#include "core/Strings.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

// The cartridge holds his parties, but no line for a fight.
constexpr const char* CHALLENGE =
    Strings::source("TOBRIN: A champion\nfrom our town!\fHumour an old man.\nOne battle!");
constexpr const char* DEFEAT = Strings::source("TOBRIN: Splendid!\nI must write this\vdown at once.");

// The party number follows the partner: 3 for SPRIGGLE, 2 for RIPPLIN, 1 when neither flag is set.
// A lost battle skips set_flag, so the next talk offers the fight again.
Table professor() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_CHAMPION_TULM_BEATEN"},
      {"jump_if_false", "warn"},
      {"check_flag", "EVENT_TOBRIN_BEATEN"},
      {"jump_if_true", "warn"},
      {"show_text", CHALLENGE},
      {"check_flag", "EVENT_PARTNER_IS_SPRIGGLE"},
      {"jump_if_true", "right ball"},
      {"check_flag", "EVENT_PARTNER_IS_RIPPLIN"},
      {"jump_if_true", "middle ball"},
      {"start_battle", "trainer", "OPP_PROF_TOBRIN", 1},
      {"jump", "fought"},

      {"label", "middle ball"},
      {"start_battle", "trainer", "OPP_PROF_TOBRIN", 2},
      {"jump", "fought"},

      {"label", "right ball"},
      {"start_battle", "trainer", "OPP_PROF_TOBRIN", 3},

      {"label", "fought"},
      {"check_battle_result", "win"},
      {"jump_if_false", "end"},
      {"set_flag", "EVENT_TOBRIN_BEATEN"},
      {"show_text", DEFEAT},
      {"jump", "end"},

      {"label", "warn"},
      {"check_flag", "EVENT_HAS_PARTNER"},
      {"jump_if_true", "has partner"},
      {"show_text", "_TobrinCallText"},
      {"jump", "end"},

      {"label", "has partner"},
      {"show_text", "_WisketTobrinText"},
  });
}

}  // namespace

void addHomeTown() {
  PlaceScripts("WISKET_TOWN").talk("TEXT_WISKET_TOBRIN", professor());
}

}  // namespace kirvane
