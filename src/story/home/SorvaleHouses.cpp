// The first city's shop, where the professor's parcel waits, and the house with the pet.
#include "story/Talks.h"

namespace kirvane {

namespace {

Table parcelHandOver() {
  return rows({{"give_item", "TOBRINS_PARCEL", 1, "_SorvaleMartParcelText"}, {"set_flag", "EVENT_PARCEL_PICKED_UP"}});
}

// From anywhere but the mat, two up and one to the left may be a wall.
void callTheErrandRunner(Scene& scene) {
  constexpr int MAT = 7;
  if (scene.player().cell().y != MAT) return;
  if (scene.flag("EVENT_PARCEL_DELIVERED") || scene.flag("EVENT_PARCEL_PICKED_UP") || !scene.flag("EVENT_HAS_PARTNER"))
    return;
  scene.queue(
      joined({rows({{"show_text", "_SorvaleMartClerkCallsText"}, {"move_player", "up", 2}, {"move_player", "left", 1}}),
              parcelHandOver()}));
}

Table parcelClerk() {
  return joined({
      rows({{"check_flag", "EVENT_PARCEL_DELIVERED"},
            {"jump_if_true", "shop"},
            {"check_flag", "EVENT_PARCEL_PICKED_UP"},
            {"jump_if_true", "reminder"},
            {"check_flag", "EVENT_HAS_PARTNER"},
            {"jump_if_false", "shop"},
            {"show_text", "_SorvaleMartClerkCallsText"}}),
      parcelHandOver(),
      rows({
          {"jump", "end"},

          {"label", "reminder"},
          {"show_text", "_SorvaleMartReminderText"},
          {"jump", "end"},

          {"label", "shop"},
          {"open_mart", "TEXT_SORVALE_MART_CLERK"},
      }),
  });
}

}  // namespace

void addSorvaleHouses() {
  PlaceScripts("SORVALE_MART").onEnter(callTheErrandRunner).talk("TEXT_SORVALE_MART_CLERK", parcelClerk());
  PlaceScripts("SORVALE_NICKNAME_HOUSE")
      .talk("TEXT_NICKNAME_HOUSE_PET", petCry("PECKIT", "_NicknameHousePetText", Turn::none));
}

}  // namespace kirvane
