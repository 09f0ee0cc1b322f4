/*
 * Holds what is known of animations and balls by their names alone: a table of roles and a rule
 * for flickering balls.
 */
#include "battle/picture/AnimRoles.h"

#include <utility>

namespace kirvane {
namespace {

constexpr std::pair<std::string_view, AnimRole> ANIMATION_ROLES[] = {
    {"BELLY_FLOP", AnimRole::flash},
    {"LONG_LEAP", AnimRole::flash},
    {"FAIR_SHARE", AnimRole::flash},
    {"HEADLONG", AnimRole::flash},
    {"HUSH", AnimRole::flash},
    {"BUBBLEBEAM", AnimRole::flash},
    {"STONE_FENCE", AnimRole::flash},
    {"SPORE_PUFF", AnimRole::flash},
    {"BLIZZARD", AnimRole::blizzard},
    {"ALL_OUT", AnimRole::every4},
    {"THUNDERBOLT", AnimRole::every8},
    {"GO_TO_BITS", AnimRole::explode},
    {"PEBBLE_SHOT", AnimRole::rockslide},
    {"GROWL", AnimRole::notes},
    {"ROAR", AnimRole::cry},
    {"DIG", AnimRole::hiding},
    {"FLY", AnimRole::hiding},
    {"TOSS_ANIM", AnimRole::toss},
    {"GREATTOSS_ANIM", AnimRole::toss},
    {"ULTRATOSS_ANIM", AnimRole::toss},
};

}  // namespace

// An animation that is not listed has no role, which is the ordinary case. Names must match
// exactly.
AnimRole roleOfAnimation(std::string_view id) {
  for (const auto& [name, role] : ANIMATION_ROLES)
    if (name == id) return role;
  return AnimRole::none;
}

// A fallback by name: any other ball, and an empty name, does not flicker.
bool flickersWhenThrown(std::string_view ball) {
  return ball == "DIZOZE_VEVE" || ball == "ULTRA_BALL";
}

}  // namespace kirvane
