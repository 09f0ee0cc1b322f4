// The company's tower, which the villains hold until their boss is beaten on its top floor.
#include "base/text/Format.h"
#include "core/Strings.h"
#include "story/Ambush.h"
#include "story/Elevator.h"
#include "story/Gifts.h"
#include "story/Talks.h"
#include "story/corsel/Duo.h"

namespace kirvane {

namespace {

// The code here only reads this flag. Once it is set, the boardroom scene is over and the villains
// are hidden on entry.
constexpr auto TOWER_FREED = "EVENT_COMPANY_MORDECK_BEATEN";
constexpr int TOP_FLOOR = 11;

struct OfficeFloor {
  int number, villains, workers = 0;
  Turn workersTurn = Turn::toPlayer;

  std::string map() const { return formatText("STELLICO_%dF", number); }

  // Floor 3 gives STELLICO_3F_VILLAIN_1 and _2; floor 11 gives the boss first and then its own two
  // villains. The map's objects must be numbered from 1 without gaps to match.
  std::vector<std::string> occupiers() const {
    std::vector<std::string> names;
    if (number == TOP_FLOOR) names.emplace_back("STELLICO_MORDECK");
    for (int at = 1; at <= villains; at++) names.push_back(formatText("%s_VILLAIN_%d", map(), at));
    return names;
  }
};

constexpr OfficeFloor OFFICE_FLOORS[] = {{2, 4},
                                         {3, 2, 1, Turn::none},
                                         {4, 3, 1},
                                         {5, 4, 1},
                                         {6, 3, 5},
                                         {7, 4, 3, Turn::none},
                                         {8, 3, 1, Turn::none},
                                         {9, 3},
                                         {10, 2, 1},
                                         {TOP_FLOOR, 2}};

// The top floor answers for the whole tower.
void villainsLeave(Scene& scene, int number) {
  if (!scene.flag(TOWER_FREED)) return;
  for (const OfficeFloor& floor : OFFICE_FLOORS) {
    // After the victory, entering floor 5 hides just its four villains, while entering floor 11
    // lets every row through, the boss included.
    if (number != TOP_FLOOR && floor.number != number) continue;
    for (const std::string& name : floor.occupiers()) scene.hide(floor.map(), name);
  }
}

// Writes one hide_object row for each of the 31 occupiers in the table, the boss among them. The
// rows stand between the two fades, so nobody is seen to vanish, and a villain added to the table
// is covered without a change here.
Table aftermath() {
  Table script = rows({{"show_text", "_StellicoMordeckLeavesText"}, {"fade", "out"}});
  for (const OfficeFloor& floor : OFFICE_FLOORS) {
    for (const std::string& name : floor.occupiers()) script.append(Table::list({"hide_object", floor.map(), name}));
  }
  return joined({script, rows({{"wait", 3}, {"fade", "in"}})});
}

// True means that the step has been used up by the boss, even if the player lost to him, so the
// caller looks for nothing else on it. False means that nothing was said or moved.
bool enterTheBoardroom(Scene& scene, Cell cell) {
  if (scene.flag(TOWER_FREED) || !inCoords({{6, 13}, {7, 12}}, cell)) return false;
  const Entity boss = scene.npcNamed("STELLICO_MORDECK");
  // The flag alone is not enough: without an entity there is nobody to walk, and a trainer already
  // marked as defeated must not be engaged again.
  if (boss.absent() || scene.world().trainerDefeated(boss)) return false;
  scene.say("_StellicoMordeckText");
  scene.walk(boss, Direction::down, 3);
  scene.facePlayer(boss);
  scene.engage(boss, {.endBattleText = scene.line("_CompanyMordeckWonText"), .skipBattleText = true});
  // The flag was unset on entry, so finding it set here means that this battle set it. After a
  // defeat nothing is queued and the villains stay.
  if (scene.flag(TOWER_FREED)) scene.queue(aftermath());
  return true;
}

Table president() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_PRESIDENTS_BALL_GIVEN"},
      {"jump_if_true", "given"},
      {"show_text", "_StellicoPresidentText"},
      {"give_item", "DIZOZE_VEVE", 1, false},
      {"show_text", "_GiftReceivedText"},
      {"set_flag", "EVENT_PRESIDENTS_BALL_GIVEN"},
      {"jump", "end"},

      {"label", "given"},
      {"show_text", "_StellicoPresidentLaterText"},
  });
}

// The meeting place depends on the player's cell: from (3, 2) TULM goes to (3, 3), one cell below,
// and leaves for (5, 3); from (3, 3) those become (3, 4) and (5, 4). Hence the look upwards.
bool meetOnTheSeventhFloor(Scene& scene, Cell cell) {
  if (!inCoords({{3, 2}, {3, 3}}, cell) || scene.flag("EVENT_STELLICO_DUEL_WON")) return false;
  return runAmbush(scene,
                   {.map = "STELLICO_7F",
                    .object = "STELLICO_7F_TULM",
                    .index = 9,
                    .hail = "_StellicoTulmHailsText",
                    .goesTo = {3, cell.y + 1},
                    .faces = Direction::up,
                    .challenge = "_StellicoTulmText",
                    .oppClass = "OPP_TULM2",
                    .baseParty = 7,
                    .wonFlag = "EVENT_STELLICO_DUEL_WON",
                    .afterwards = {"_StellicoTulmLostText", "_StellicoTulmLeavesText"},
                    .leavesTo = Cell{5, cell.y + 1}},
                   Direction::down);
}

// The flag is set after give_kirvane has succeeded. With no room the script jumps away before
// that, so the player can come back for BERGAMUT later.
Table keeperOfTheWaterCooler() {
  return rows({
      {"face_player"},
      {"check_flag", "EVENT_GOT_BERGAMUT"},
      {"jump_if_true", "given"},
      {"show_text", "_Stellico7FKeeperText"},
      {"give_kirvane", "BERGAMUT", 15},
      {"jump_if_false", "no room"},
      {"set_flag", "EVENT_GOT_BERGAMUT"},
      {"text_sound", "Get_Item1"},
      {"show_text", "_MonsterReceivedText", Table::make({{"RAM"_n, true}})},
      {"show_text", "_Stellico7FKeeperDescribesText"},
      {"jump", "end"},

      {"label", "no room"},
      {"show_text", "_NoRoomForMonsterText"},
      {"jump", "end"},

      {"label", "given"},
      {"check_flag", TOWER_FREED},
      {"jump_if_true", "freed"},
      {"show_text", "_Stellico7FKeeperWorriedText"},
      {"jump", "end"},

      {"label", "freed"},
      {"show_text", "_Stellico7FKeeperThanksText"},
  });
}

// No flag is set here, so the healing can be repeated for as long as the tower is held. Once it is
// freed, the branch skips heal_party altogether.
Table companyNurse() {
  return rows({
      {"face_player"},
      {"check_flag", TOWER_FREED},
      {"jump_if_true", "freed"},
      {"show_text", Strings::source("You look worn out.\nHave a lie-down!")},
      {"heal_party"},
      {"fade", "out", "white"},
      {"wait", 3},
      {"fade", "in", "white"},
      {"show_text", Strings::source("There. Now go and\nmake me some more\vpatients.")},
      {"jump", "end"},

      {"label", "freed"},
      {"show_text", Strings::source("Thank you! It's\nback to paperwork\vfor me.")},
  });
}

// Where there are several they are numbered.
void addWorkers(const OfficeFloor& floor) {
  for (int at = 1; at <= floor.workers; at++) {
    // A lone worker gets no number: floor 4 yields TEXT_STELLICO_4F_WORKER and
    // _Stellico4FWorkerText. The first of the five on floor 6 yields TEXT_STELLICO_6F_WORKER_1 and
    // _Stellico6FWorker1Text, with the extra underscore in the talk key alone.
    const std::string number = floor.workers > 1 ? std::to_string(at) : "";
    const std::string lines = formatText("_Stellico%dFWorker%s", floor.number, number);
    PlaceScripts(floor.map())
        .talk(formatText("TEXT_%s_WORKER%s%s", floor.map(), number.empty() ? "" : "_", number),
              flagBranch(TOWER_FREED, lines + "Text", lines + "FreedText", floor.workersTurn));
  }
}

}  // namespace

void addStellico() {
  for (const OfficeFloor& floor : OFFICE_FLOORS) {
    // The hook keeps a reference to the row after this loop has ended, which works because the
    // table has static storage. A local copy of the table would leave it dangling.
    PlaceScripts(floor.map()).onEnter([&floor](Scene& scene) { villainsLeave(scene, floor.number); });
    addWorkers(floor);
  }
  // The row for this floor counts no workers, so addWorkers registers nothing for it. Counting one
  // there would register this same key twice.
  PlaceScripts("STELLICO_2F")
      .talk("TEXT_STELLICO_2F_WORKER", gift({.flag = "EVENT_STELLICO_WORKERS_GIFT_GIVEN",
                                             .item = "TM_SCARECROW",
                                             .pre = "_Stellico2FWorkerText",
                                             .received = "_GiftReceivedText",
                                             .explain = "_Stellico2FWorkerExplainsText",
                                             .noRoom = "_GiftNoRoomText"}));
  PlaceScripts("STELLICO_7F").onStep(meetOnTheSeventhFloor).talk("TEXT_STELLICO_7F_KEEPER", keeperOfTheWaterCooler());
  elevator({"STELLICO_ELEVATOR", "TEXT_STELLICO_ELEVATOR_PANEL"});
  PlaceScripts("STELLICO_9F").talk("TEXT_STELLICO_9F_NURSE", companyNurse());
  // The boss is asked first and the duo only when his scene returns false, so one step cannot
  // start both.
  PlaceScripts("STELLICO_11F")
      .onStep([](Scene& scene, Cell cell) { return enterTheBoardroom(scene, cell) || duoAmbushes(scene, cell); })
      .talk("TEXT_STELLICO_PRESIDENT", president());
}

}  // namespace kirvane
