/*
 * Answers presses on the fixed things of a map: gym statues, card doors, the trash can puzzle and
 * Tavish's computer. tryAt offers the cell to each in turn, and the one that takes it plays a
 * scene. What a scene changes for good is kept in the save, as event flags or in trashPuzzle, and
 * the loaded map is changed beside it where a door opens. stampClosedDoors goes the other way, and
 * sets a map's card doors from their flags.
 */
#include "world/field/Fixtures.h"

#include "base/Random.h"
#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "script/MapScripts.h"
#include "script/Scene.h"
#include "world/OverworldController.h"
#include "world/field/MapRecords.h"

namespace kirvane {

namespace {

Table hiddenExtras(const OverworldController& world, const Name& kind) {
  return Data(world.game().data()).field().table("hiddenExtras"_n).table(kind);
}

class CardDoor : public Record {
 public:
  using Record::Record;
  Cell block() const { return Cell::from(get("bx"_n), get("by"_n)); }
  std::string flag() const { return get("flag"_n).text(); }
  int blockId(bool open) const { return get(open ? "open"_n : "closed"_n).integer(); }
};

std::vector<CardDoor> cardDoors(const OverworldController& world) {
  return recordsOf<CardDoor>(ofThisMap(world, "cardKeyDoors"_n));
}

// The second switch lies in a can beside the first. A wrong guess shuts the first lock, and hides its switch anew.
void searchCan(Scene& scene, const Table& cans, int can) {
  constexpr const char *FIRST_LOCK = "EVENT_DUNHAVEN_FIRST_LOCK_OPEN", *SECOND_LOCK = "EVENT_DUNHAVEN_SECOND_LOCK_OPEN";
  constexpr int EVEN_CANS = 8;
  Table puzzle = scene.save().ensure("trashPuzzle"_n);
  // Chooses among the cans listed as adjacent to the first, so first must be set by then. With
  // three neighbours the draw gives position 1 to 3, and the max keeps an empty list from asking
  // for a draw out of none.
  const auto hideSecondSwitch = [&] {
    const Table beside = cans.table("adjacent"_n).table(puzzle.get("first"_n).integer());
    puzzle.set("second"_n, beside.get(1 + gameRandom().below(std::max(1, beside.length()))));
  };
  if (scene.flag(SECOND_LOCK)) return scene.say("_TrashCanDoneText");
  if (!scene.flag(FIRST_LOCK)) {
    if (can != puzzle.get("first"_n).integer()) return scene.say("_TrashCanEmptyText");
    scene.setFlag(FIRST_LOCK);
    hideSecondSwitch();
    return scene.sayWithJingle("_TrashCanFirstLockText", "Switch_Click");
  }
  if (puzzle.get("second"_n).absent()) hideSecondSwitch();  // a converted save has the flag alone
  if (!puzzle.get("second"_n).is(can)) {
    scene.clearFlag(FIRST_LOCK);
    // Gives an even number from 0 to 14: a draw of 5 hides the switch in can 10. Cans are counted
    // from 0 here.
    puzzle.set("first"_n, 2 * gameRandom().below(EVEN_CANS));
    // The old choice belonged to the old first can. A new one is made when the first switch is
    // found again.
    puzzle.set("second"_n, {});
    return scene.sayWithJingle("_TrashCanResetText", "Denied");
  }
  scene.setFlag(SECOND_LOCK);
  const CardDoor door(cans.get("door"_n));
  scene.world().replaceBlock(door.block().x, door.block().y, door.blockId(true));
  scene.sayWithJingle("_TrashCanSecondLockText", "Door_In");
}

void runSeparator(Scene& scene) {
  constexpr int BEAT = 32;
  scene.say("_SeparatorStartText");
  scene.verb("stop_music"_n);
  for (const char* noise : {"Switch_Click", "Computer_Wakes", "Arrow_Tiles", "Lift_Chime"}) {
    scene.sound(noise);
    scene.pause(2 * BEAT);
  }
  // Set before the walk below, so that the event counts as done even if there is nobody to walk
  // and the scene ends early.
  for (const char* flag : {"EVENT_SEPARATOR_USED", "EVENT_MET_KEEPER", "EVENT_MET_KEEPER_RESTORED"})
    scene.setFlag(flag);
  scene.show("TAVISHS_HOUSE", "TAVISH_RESTORED");
  scene.mapMusic();
  // His place is where he will stand from now on; this once he comes there from the machine's other booth.
  constexpr Cell BOOTH{2, 2};
  Entity inventor = scene.npcNamed("TAVISH_RESTORED");
  if (inventor.absent()) return;
  const Cell place = inventor.cell();
  // His place has to be read before this line moves him. The walks cover the difference, so a
  // place of (4, 5) means 3 cells down and 2 to the right. They go in those two directions alone,
  // so the place can't lie above the booth or to its left.
  inventor.place(BOOTH);
  scene.pause(BEAT);
  scene.walk(inventor, Direction::down, place.y - BOOTH.y);
  scene.walk(inventor, Direction::right, place.x - BOOTH.x);
  scene.facePlayer(inventor);
}

void browseFavourites(Scene& scene) {
  const Table favourites = Data(scene.data()).field().table("tavishsFavourites"_n);
  std::vector<std::string> names;
  for (const Value& species : ListOf<Value>(favourites))
    names.push_back(Data(scene.data()).speciesName(species.text()));
  scene.say("_TavishsFavouritesText");
  // The names are in the order of the favourites, so one index serves both, but the choice counts
  // from 0 and the table from 1. With no names the loop ends without asking.
  while (const auto chosen = names.empty() ? std::nullopt : scene.choose(names)) {
    scene.save().markSeen(favourites.get(*chosen + 1).text());
    scene.showScreen("DexEntryMenu", {favourites.get(*chosen + 1)});
  }
}

}  // namespace

// Stops at the first that answers true, so one press starts no more than one of these scenes.
bool Fixtures::tryAt(OverworldController& world, Cell cell) {
  return tryGymStatue(world, cell) || tryCardKeyDoor(world, cell) || tryTrashCan(world, cell) ||
         tryTavishsComputer(world, cell);
}

bool Fixtures::tryGymStatue(OverworldController& world, Cell cell) {
  const Table gym = MapScripts::get(world.game().data(), world.map().id());
  if (world.player().facing() != Direction::up || gym.get("leader"_n).absent() ||
      recordAt(hiddenExtras(world, "gymStatues"_n).table(world.map().id()), cell).absent())
    return false;
  // The gym is captured by value, as the scene may outlast this call. The same goes for the door
  // and the cans below.
  Scene::play(world, [gym](Scene& scene) {
    const bool won = scene.has(gym.get("badge"_n).text());
    scene.say(scene.pages({scene.line("_GymStatueText", {gym.get("city"_n), gym.get("leader"_n)}),
                           won ? "_GymStatueWonText" : "_GymStatueNotYetText"}));
  });
  return true;
}

// Doors whose flag is set are stamped open, and the others shut. The picture is rebuilt once at
// the end, and not at all on a map without such doors.
void Fixtures::stampClosedDoors(OverworldController& world) {
  const std::vector<CardDoor> doors = cardDoors(world);
  for (const CardDoor& door : doors)
    world.map().setBlock(door.block().x, door.block().y, door.blockId(Flags::get(world.game().save(), door.flag())));
  if (!doors.empty()) world.map().rebuildPicture();
}

bool Fixtures::tryCardKeyDoor(OverworldController& world, Cell cell) {
  // Doors are listed by block, while the press comes as a cell. Were a block two cells wide, cell
  // (5, 3) would lie in block (2, 1).
  const Cell block{cell.x / Map::BLOCK_CELLS, cell.y / Map::BLOCK_CELLS};
  for (const CardDoor& door : cardDoors(world)) {
    // A door's block may have walkable cells too, and a press on one of those is not meant for the
    // door.
    if (door.block() != block || world.map().isWalkableCell(cell) || Flags::get(world.game().save(), door.flag()))
      continue;
    Scene::play(world, [door](Scene& scene) {
      if (!scene.has("DOOR_CARD")) return scene.say("_CardDoorShutText");
      scene.sayWithJingle("_CardDoorOpensText", "Get_Item1");
      // The flag keeps the door open for the next stamping, and replaceBlock below opens it on the
      // map that is loaded now.
      scene.setFlag(door.flag());
      scene.sound("Door_In");
      scene.world().replaceBlock(door.block().x, door.block().y, door.blockId(true));
    });
    return true;
  }
  return false;
}

bool Fixtures::tryTrashCan(OverworldController& world, Cell cell) {
  const Table cans = hiddenExtras(world, "trashCans"_n);
  // The puzzle belongs to the one map that its data names, so on others no can is found.
  const Table can = cans.get("map"_n).is(world.map().id()) ? recordAt(cans.table("cans"_n), cell) : Table();
  if (can.absent()) return false;
  // positionIn counts from 1, and the puzzle from 0, so the first can listed is number 0.
  Scene::play(world, [cans, number = positionIn(cans.table("cans"_n), can) - 1](Scene& scene) {
    searchCan(scene, cans, number);
  });
  return true;
}

bool Fixtures::tryTavishsComputer(OverworldController& world, Cell cell) {
  if (world.map().id() != "TAVISHS_HOUSE" || cell != Cell{1, 4} || world.player().facing() != Direction::up)
    return false;
  Scene::play(world, [](Scene& scene) {
    // Tested first, so once this flag is set the computer shows the favourites, whether or not the
    // separator was ever used.
    if (scene.flag("EVENT_LEFT_KEEPERS_HOUSE")) return browseFavourites(scene);
    // runSeparator sets the second flag itself, which keeps it from running twice.
    if (scene.flag("EVENT_SEPARATOR_ASKED") && !scene.flag("EVENT_SEPARATOR_USED")) return runSeparator(scene);
    scene.say("_SeparatorIdleText");
  });
  return true;
}

}  // namespace kirvane
