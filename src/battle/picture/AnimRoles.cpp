#include "battle/picture/AnimRoles.h"

#include <utility>

namespace kirvane {
namespace {

constexpr std::pair<std::string_view, AnimRole> ANIMATION_ROLES[] = {
    {"BUBBLEBEAM", AnimRole::flash},    {"BLIZZARD", AnimRole::blizzard}, {"THUNDERBOLT", AnimRole::every8},
    {"GROWL", AnimRole::notes},         {"ROAR", AnimRole::cry},          {"DIG", AnimRole::hiding},
    {"FLY", AnimRole::hiding},          {"TOSS_ANIM", AnimRole::toss},    {"GREATTOSS_ANIM", AnimRole::toss},
    {"ULTRATOSS_ANIM", AnimRole::toss},
};

}  // namespace

AnimRole roleOfAnimation(std::string_view id) {
  for (const auto& [name, role] : ANIMATION_ROLES)
    if (name == id) return role;
  return AnimRole::none;
}

bool flickersWhenThrown(std::string_view ball) {
  return ball == "DIZOZE_VEVE" || ball == "ULTRA_BALL";
}

}  // namespace kirvane
