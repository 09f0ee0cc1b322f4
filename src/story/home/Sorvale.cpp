// The first city's street: the old man across the north road, and the gym that stays shut the longest.
#include "core/GameVersion.h"
#include "kirvane/BramblitFollower.h"
#include "story/Gifts.h"
#include "story/StepGate.h"
#include "story/Talks.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr auto SORVALE = "SORVALE_CITY";
constexpr Cell BESIDE_THE_SLEEPER{19, 9};

// A single missing badge makes this false; the order in which they were won does not matter.
bool hasSevenBadges(const Scene& scene) {
  return std::ranges::all_of(
      std::array{"BOULDERBADGE", "TIDEBADGE", "THUNDERBADGE", "FERNBADGE", "SOULBADGE", "MINDBADGE", "VOLCANOBADGE"},
      [&](const char* badge) { return scene.has(badge); });
}

// Yes means that the player is in a hurry and skips the demonstration; no leads through it to the
// advice.
Table walkingOldMan() {
  return rows({
      {"face_player"},
      {"ask", "_SorvaleOldManText"},
      {"jump_if_true", "in a hurry"},
      {"show_text", "_SorvaleOldManExplainsText"},
      {"old_man_demo"},
      {"show_text", "_SorvaleOldManAdviceText"},
      {"jump", "end"},

      {"label", "in a hurry"},
      {"show_text", "_SorvaleOldManOffYouGoText"},
  });
}

// The third edition's old man gets up where he lay, and shows how it is not done.
Table failedLesson(const Scene& scene, const Entity& oldMan) {
  // Rows address people by number, so the old man's is read from his definition, whether he was
  // spoken to or found by name.
  const Value index = oldMan.def().get("index"_n);
  const Entity follower(BramblitFollower::current(scene.world().face()));
  Table script = rows({{"show_text", "_SorvaleOldManAwakeText"},
                       {"old_man_demo", "fail"},
                       {"set_flag", "EVENT_CATCHING_LESSON_SEEN"},
                       {"show_text", "_SorvaleOldManRustyText"}});
  // The player's column decides the way out. In column 19 the old man walks six cells down;
  // otherwise he takes one step right, and a follower, if there is one, steps right before him.
  // The row must be appended before the script is joined with his walk.
  const bool fromTheGap = scene.player().cell().x == BESIDE_THE_SLEEPER.x;
  if (!fromTheGap && !follower.absent())
    script.append(Table::list({"walk_npc", follower.def().get("index"_n), directions({right})}));
  return joined({script, rows({{"walk_npc", index, directions(fromTheGap ? Walk(6, down) : Walk{right})},
                               {"hide_object", SORVALE, "SORVALE_OLD_MAN_AWAKE"}})});
}

void wakingOldMan(Scene& scene) {
  // The lesson hides him, but wakeTheOldMan shows him again on the next entry, so this flag keeps
  // him from repeating it.
  if (scene.flag("EVENT_CATCHING_LESSON_SEEN")) return scene.say("_SorvaleOldManRustyText");
  scene.runAsTalk(failedLesson(scene, scene.npc()));
}

// Before the catalogue the sleeper turns the player back from (19, 9). In Corsel the same cell
// later starts the lesson once, without a talk; in the other editions the step passes.
bool passTheOldMan(Scene& scene, Cell cell) {
  if (cell != BESIDE_THE_SLEEPER) return false;
  if (!scene.flag("EVENT_HAS_VOSKDEX")) {
    scene.say("_SorvaleOldManAsleepText");
    scene.pushBack(down);
    return true;
  }
  // He may be gone from the map, and the scene needs him to turn and walk, so his absence lets the
  // player through.
  const Entity oldMan = scene.npcNamed("SORVALE_OLD_MAN_AWAKE");
  if (!GameVersion::isCorsel() || scene.flag("EVENT_CATCHING_LESSON_SEEN") || oldMan.absent()) return false;
  scene.face(oldMan, right);
  scene.face(scene.player(), left);
  scene.run(failedLesson(scene, oldMan), oldMan);
  return true;
}

bool stepInSorvale(Scene& scene, Cell cell) {
  // The gate holds while the condition is true, hence the negated badge check: with six badges the
  // door cell (32, 8) sends the player down, with seven it does not.
  const StepGate gymDoor{{{32, 8}}, std::not_fn(hasSevenBadges), "_SorvaleGymLockedText", down};
  return stepGate(gymDoor)(scene, cell) || passTheOldMan(scene, cell);
}

// Runs on each entry and repeats what the parcel delivery did from the lab, so the street agrees
// with EVENT_HAS_VOSKDEX. Exactly one waking old man is shown, the one whose talk suits the
// edition.
void wakeTheOldMan(Scene& scene) {
  if (!scene.flag("EVENT_HAS_VOSKDEX")) return;
  scene.hide(SORVALE, "SORVALE_OLD_MAN_ASLEEP");
  if (!GameVersion::isCorsel()) return scene.show(SORVALE, "SORVALE_OLD_MAN");
  scene.hide(SORVALE, "SORVALE_OLD_MAN");
  scene.show(SORVALE, "SORVALE_OLD_MAN_AWAKE");
}

// The leader is in from the seventh badge until he is beaten; before and after that the usual line
// is heard.
void gymWatcher(Scene& scene) {
  const bool leaderIsIn = hasSevenBadges(scene) && !scene.flag("EVENT_MORDECK_BEATEN");
  scene.say(leaderIsIn ? "_SorvaleGamblerLeaderIsInText" : "_SorvaleGamblerText");
}

void snoreCounter(Scene& scene) {
  scene.say(scene.flag("EVENT_HAS_VOSKDEX") ? "_SorvaleGirlLaterText" : "_SorvaleGirlText");
}

void fountainBoy(Scene& scene) {
  scene.say(scene.ask("_SorvaleBoyText") ? "_SorvaleBoyYesText" : "_SorvaleBoyNoText");
}

}  // namespace

void addSorvale() {
  PlaceScripts city(SORVALE);
  // Talking to the sleeper also moves the player one cell down, much as stepping beside him does.
  city.onEnter(wakeTheOldMan)
      .onStep(stepInSorvale)
      .talk("TEXT_SORVALE_OLD_MAN_ASLEEP",
            rows({{"show_text", "_SorvaleOldManAsleepText"}, {"move_player", "down", 1}}))
      .talk("TEXT_SORVALE_OLD_MAN", walkingOldMan())
      .talk("TEXT_SORVALE_GAMBLER", gymWatcher)
      .talk("TEXT_SORVALE_GIRL", snoreCounter)
      .talk("TEXT_SORVALE_BOY", fountainBoy)
      .talk("TEXT_SORVALE_FISHER", gift({.flag = "EVENT_SORVALE_FISHERS_GIFT_GIVEN",
                                         .item = "TM_DAYDREAM",
                                         .pre = "_SorvaleFisherText",
                                         .received = "_GiftReceivedText",
                                         .explain = "_SorvaleFisherExplainsText",
                                         .noRoom = "_GiftNoRoomText"}));
  // The other editions do not show this old man, so his talk is registered for Corsel alone.
  if (GameVersion::isCorsel()) city.talk("TEXT_SORVALE_OLD_MAN_AWAKE", wakingOldMan);
}

}  // namespace kirvane
