// The first step towards the tall grass: the professor comes running, and takes the player to his lab.
#include "battle/BattleState.h"
#include "core/GameVersion.h"
#include "kirvane/BramblitFollower.h"
#include "story/PlaceScripts.h"
#include "story/home/Escort.h"
#include "ui/widgets/Callback.h"

namespace kirvane {

namespace {

using enum Direction;

constexpr int LANE_COLUMN = 10;  // where the walk to the lab begins

// Along the axis with more cells left, and across when both have as many.
Walk slantingPath(Cell from, Cell to) {
  // Each step brings one coordinate nearer, so the loop ends, and equal cells give an empty walk.
  Walk steps;
  while (from != to) {
    const bool across = std::abs(to.x - from.x) >= std::abs(to.y - from.y);
    steps.push_back(across ? (to.x > from.x ? right : left) : (to.y > from.y ? down : up));
    from = from.toward(steps.back());
  }
  return steps;
}

// Callers add one to this for the row where the professor stops, just below the player.
int edgeOfTown() {
  return GameVersion::isCorsel() ? 0 : 1;
}

// Outside Corsel a player in column 10 gives a walk from (8, 5) to (10, 2): up, right, up, right,
// up.
Walk tobrinApproach(int playerX) {
  return slantingPath(GameVersion::isCorsel() ? Cell{10, 4} : Cell{8, 5}, {playerX, edgeOfTown() + 1});
}

// The first stretch makes up for the edition's edge: five steps from row 2 or six from row 1, so
// both reach row 7 and share the rest.
Walk tobrinSteps() {
  return walkOf({{down, 6 - edgeOfTown()}, {left}, {down, 5}, {right, 3}, {up}});
}

// The player stands one row above the professor, so one more step down puts him on the same track.
Walk playerStepsToLab() {
  Walk steps = tobrinSteps();
  steps.insert(steps.begin(), down);
  return steps;
}

// Shares the paths as "escort" in the town's table. findPath expects the start's column and row,
// then the goal's; the approach takes the player's column. The two step lists are fixed here, for
// the edition in force at that time.
Table openingForMods() {
  const Function findPath([](const Values& given) {
    return Values{directions(slantingPath(Cell::from(given[0], given[1]), Cell::from(given[2], given[3])))};
  });
  const Function approach(
      [](const Values& given) { return Values{directions(tobrinApproach(Cell::from(given[0], 0).x))}; });
  return Table::make({{"findPath"_n, findPath},
                      {"tobrinApproach"_n, approach},
                      {"tobrinSteps"_n, directions(tobrinSteps())},
                      {"playerSteps"_n, directions(playerStepsToLab())}});
}

// The name goes first; the number is the fallback when nobody on the map bears it.
Entity namedOrNumbered(const Scene& scene, const std::string& name, int index) {
  const Entity named = scene.npcNamed(name);
  return named.absent() ? scene.world().npcByIndex(index) : named;
}

// The bubble is up while the box still stands, and counts its frames once that has gone.
void hearTheCall(Scene& scene) {
  scene.face(scene.player(), GameVersion::isCorsel() ? up : down);
  scene.music("Music_MeetTobrin");
  // The text calls this while its box is still open. The lambda is mutable because it changes the
  // player and world it has captured.
  const Function startle = action([world = scene.world().face(), player = scene.player()]() mutable {
    player.face(down);
    world.set("emote"_n, Table::make({{"npc"_n, player}, {"frames"_n, 50}}));
  });
  const Table byItself = Table::make({{"delay"_n, 10}, {"overlap"_n, 10}, {"onOverlap"_n, startle}});
  scene.say("_TobrinCallText", Table::make({{"auto"_n, byItself}}));
  // A bubble that has already gone could not call back, so it is waited for only while it is still
  // there.
  if (Table bubble = scene.world().face().table("emote"_n); !bubble.absent())
    scene.await([&](const Function& done) { bubble.set("onDone"_n, done); });
}

void watchHimCatchTheMascot(Scene& scene, const Entity& professor) {
  scene.say("_TobrinRelievedText");
  scene.face(professor, scene.player().cell().x == LANE_COLUMN ? right : left);
  scene.pause(2);
  scene.fight(BattleState::newDemo(scene.game(), BramblitFollower::SPECIES, 5, "PROF.TOBRIN").face());
  scene.face(professor, up);
  scene.say("_TobrinSighsText");
  scene.say("_TobrinComeAlongText");
  scene.music("Music_Escort");
}

void followHimToTheLab(Scene& scene, const Entity& professor) {
  // The walk to the lab starts in LANE_COLUMN. From column 11 both first go one cell left; from
  // column 10 nobody moves.
  if (const int aside = scene.player().cell().x - LANE_COLUMN; aside > 0 && !professor.absent()) {
    scene.walk(professor, left, aside);
    scene.walk(scene.player(), left, aside);
  }
  walkInStep(scene, professor, tobrinSteps(), playerStepsToLab());
  scene.hide("WISKET_TOWN", "WISKET_TOBRIN");
  scene.show("TOBRINS_LAB", "LAB_TOBRIN_AT_DOOR");
  // The outdoor cell has to be noted before the warp, while the player still stands in town.
  scene.world().rememberOutdoor("WISKET_TOWN", scene.player().cell());
  scene.world().face().set("doorWarp"_n, true);
  scene.warp("TOBRINS_LAB", {5, 11}, up, true);
}

void walkUpToTheDesk(Scene& scene) {
  const Entity rival = scene.world().npcByIndex(1);
  scene.walk(namedOrNumbered(scene, "LAB_TOBRIN_AT_DOOR", GameVersion::isCorsel() ? 6 : 8), up, 3);
  scene.hide("TOBRINS_LAB", "LAB_TOBRIN_AT_DOOR");
  scene.show("TOBRINS_LAB", "LAB_TOBRIN");
  scene.pause(3);
  scene.face(rival, down);
  // From the door at (5, 11) eight steps lead to (5, 3), before the desk.
  scene.walk(scene.player(), up, 8);
  // Set after the walk, because headForTheDoor calls back an escorted player without a partner
  // from row 6 down, and the way in crosses those rows.
  scene.setFlag("EVENT_ESCORTED_TO_LAB");
  scene.setFlag("EVENT_LAB_ARRIVAL_SEEN");
  scene.face(rival, up);
  scene.mapMusic();
  const char* invitation = GameVersion::isCorsel() ? "_LabTobrinOneBallText" : "_LabTobrinChooseText";
  for (const char* line : {"_LabTulmFidgetsText", invitation, "_LabTulmProtestText", "_LabTobrinSoothesText"}) {
    scene.pause(3);
    scene.say(line);
  }
  // Comes last, so that the single ball stays a plain reading until the talk is over.
  scene.setFlag("EVENT_STARTERS_OFFERED");
}

bool stopAtTheGrass(Scene& scene, Cell cell) {
  // The whole scene hangs on this row and these flags. Once the escort is over, the way out of
  // town is free.
  if (cell.y != edgeOfTown() || scene.flag("EVENT_ESCORTED_TO_LAB") || scene.flag("EVENT_HAS_PARTNER")) return false;
  hearTheCall(scene);
  scene.show("WISKET_TOWN", "WISKET_TOBRIN");
  // Looked up after show, since he has to be on the map to be found.
  const Entity professor = namedOrNumbered(scene, "WISKET_TOBRIN", 1);
  scene.face(professor, up);
  scene.pause(6);
  scene.walk(professor, tobrinApproach(cell.x));
  GameVersion::isCorsel() ? watchHimCatchTheMascot(scene, professor) : scene.say("_TobrinGrassWarningText");
  followHimToTheLab(scene, professor);
  walkUpToTheDesk(scene);
  return true;
}

void moveTheSister(Scene& scene) {
  // Needs both the map and the visit; the third flag makes the exchange happen once.
  if (!scene.flag("EVENT_MAP_GIVEN") || !scene.flag("EVENT_VISITED_SISTER") || scene.flag("EVENT_SISTER_MOVED")) return;
  scene.setFlag("EVENT_SISTER_MOVED");
  scene.hide("TULMS_HOUSE", "TULMS_HOUSE_SISTER_SITTING");
  scene.show("TULMS_HOUSE", "TULMS_HOUSE_SISTER_WALKING");
}

}  // namespace

void addOpening() {
  PlaceScripts("WISKET_TOWN").set("escort"_n, openingForMods()).onEnter(moveTheSister).onStep(stopAtTheGrass);
}

}  // namespace kirvane
