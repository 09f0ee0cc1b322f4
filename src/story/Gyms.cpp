// What the eight gyms have in common: a leader, a guide, and the names on the statue.
#include "base/text/Ascii.h"
#include "battle/Victories.h"
#include "core/Data.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

// Map ids, flags and object names are all built from these spellings: Brackwell and Rowden give
// BRACKWELL_GYM, BRACKWELL_GYM_ROWDEN and EVENT_ROWDEN_BEATEN. A changed spelling silently points
// to other ids.
struct Gym {
  std::string town, kind, leader;  // as labels spell them
  int party = 1;

  std::string map() const { return upperCase(town) + "_GYM"; }
  std::string leaderObject() const { return map() + "_" + upperCase(leader); }
  VictoryRecord victory() const { return Victories::find("OPP_" + upperCase(leader), party); }
  std::string beatenFlag() const { return "EVENT_" + upperCase(leader) + "_BEATEN"; }
};

const Gym GYMS[] = {{"Brackwell", "City", "Rowden"},   {"Merrow", "City", "Marisse"},    {"Dunhaven", "City", "Vollen"},
                    {"Tessoch", "City", "Iverne"},     {"Fenmark", "City", "Noxley"},    {"Ostmere", "City", "Sereva"},
                    {"Emberholm", "Island", "Ashgar"}, {"Sorvale", "City", "Mordeck", 3}};

// The badge is handed over on the battle's screen.
Engagement withBadge(const Scene& scene, const VictoryRecord& victory) {
  std::vector<std::string> pages;
  for (const Value& label : victory.dialogue()) {
    // A label whose text comes back empty adds no page to the end of the battle.
    if (!Data(scene.data()).text().get(label).text().empty()) pages.push_back(label.text());
  }
  return {.endBattleText = scene.pages(pages), .endBattleSound = victory.badgeSound().value_or("")};
}

// Where the bag was full at the victory.
bool offersGiftAgain(Scene& scene, const VictoryRecord& victory) {
  // Without a gotFlag there is no gift to keep track of, and with the flag set it has been
  // received. Either way the leader goes on to the advice.
  if (!victory.gotFlag() || scene.flag(*victory.gotFlag())) return false;
  // A player who already has the item counts as having received it, so the flag is caught up and
  // nothing is offered.
  if (scene.has(victory.item().value_or(""))) {
    scene.setFlag(*victory.gotFlag());
    return false;
  }
  // The outcome of the offer is not read: the talk ends here even if the item was refused, and the
  // flag decides next time.
  scene.await([&](const Function& done) { scene.world().offerGymTm(victory, done); });
  return true;
}

// An unbeaten leader only fights, and the result is dropped, so the gift and the advice wait for a
// later talk. Mordeck is hidden after his advice, which the return above it delays for as long as
// his gift is still being offered.
void leaderTalks(Scene& scene, const Gym& gym) {
  if (!scene.flag(gym.beatenFlag())) return void(scene.engage(scene.npc(), withBadge(scene, gym.victory())));
  if (offersGiftAgain(scene, gym.victory())) return;
  scene.say("_" + gym.leader + "AdviceText");
  if (gym.leader == "Mordeck") scene.fadeThrough([&] { scene.hide(gym.map(), gym.leaderObject()); });
}

// Both answers meet at `advice`: yes jumps there over the other line, and no falls through to it.
// The jump before `won` keeps the advice from running on into the congratulations.
Table firstGuide() {
  return rows({
      {"check_flag", "EVENT_ROWDEN_BEATEN"},
      {"jump_if_true", "won"},
      {"ask", "_BrackwellGymGuideText"},
      {"jump_if_false", "unasked"},
      {"show_text", "_BrackwellGymGuideYesText"},
      {"jump", "advice"},

      {"label", "unasked"},
      {"show_text", "_BrackwellGymGuideNoText"},

      {"label", "advice"},
      {"show_text", "_BrackwellGymGuideAdviceText"},
      {"jump", "end"},

      {"label", "won"},
      {"show_text", "_BrackwellGymGuideWonText"},
  });
}

void addGuide(const Gym& gym) {
  const std::string beaten = gym.beatenFlag(), lines = "_" + gym.town + "GymGuide";
  if (gym.town == "Brackwell") {
    PlaceScripts(gym.map()).talk("TEXT_BRACKWELL_GYM_GUIDE", firstGuide());
  } else if (gym.town == "Tessoch") {  // he has strayed to the slot machines
    PlaceScripts("TESSOCH_GAME_HALL")
        .talk("TEXT_GAME_HALL_GUIDE", badgeBranch(beaten, "_GameHallGuideAdviceText", "_GameHallGuideWonText"));
  } else {
    // For Merrow this gives TEXT_MERROW_GYM_GUIDE with _MerrowGymGuideAdviceText and
    // _MerrowGymGuideWonText.
    PlaceScripts(gym.map()).talk("TEXT_" + gym.map() + "_GUIDE",
                                 badgeBranch(beaten, lines + "AdviceText", lines + "WonText"));
  }
}

}  // namespace

void addGyms() {
  // The talk keeps a reference to the entry, which holds because GYMS lives as long as the
  // program. A copy made for the loop would be gone by the time someone talks.
  for (const Gym& gym : GYMS) {
    PlaceScripts(gym.map())
        .set("city"_n, upperCase(gym.town + " " + gym.kind))
        .set("leader"_n, upperCase(gym.leader))
        .set("badge"_n, gym.victory().badge().value_or(""))
        .talk("TEXT_" + gym.leaderObject(), [&gym](Scene& scene) { leaderTalks(scene, gym); });
    addGuide(gym);
  }
}

}  // namespace kirvane
