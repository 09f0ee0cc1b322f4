/*
 * Finds a trainer who sees the player and writes the script that brings the two together, has them
 * fight and lets the trainer talk afterwards. checkTrainerBattle asks each person on the map in
 * turn, and startTrainerScript notes the trainer in the machine's state before it starts the rows.
 * The rows, and trainerApproach with them, then know the trainer only as LAST_TALKED, so that note
 * has to come first.
 */
#include "world/gen2/Trainers.h"

#include "world/gen2/Movements.h"
#include "world/gen2/People.h"
#include "world/gen2/Scripts.h"

namespace kirvane::gen2 {

namespace {

// A trainer who sees the player shows a bubble and walks up; one who is talked to only turns
// round. A beaten one who is talked to gets just two rows, "faceplayer" and "scripttalkafter".
Table trainerRows(bool seen, bool beaten) {
  constexpr int EMOTE_SHOCK = 0, BUBBLE_LENGTH = 20, SEEN_TEXT = 0, SET_FLAG = 1;
  Table rows = Table::make();
  if (!seen) rows.append(scriptRow("faceplayer"));
  if (!beaten) {
    rows.append(scriptRow("encountermusic"));
    if (seen) {
      rows.append(scriptRow("showemote",
                            {{"emote"_n, EMOTE_SHOCK}, {"object"_n, Npc::LAST_TALKED}, {"frames"_n, BUBBLE_LENGTH}}));
      rows.append(scriptRow("trainerapproach"));
      rows.append(scriptRow("faceobject", {{"a"_n, Npc::PLAYER}, {"b"_n, Npc::LAST_TALKED}}));
    }
    rows.append(scriptRow("trainertext", {{"index"_n, SEEN_TEXT}}));
    for (const char* op : {"loadtemptrainer", "startbattle", "reloadmapafterbattle"}) rows.append(scriptRow(op));
    // Stands after the battle's rows, so a script that ends before this point leaves the trainer
    // unbeaten.
    rows.append(scriptRow("trainerflagaction", {{"action"_n, SET_FLAG}}));
  }
  rows.append(scriptRow("scripttalkafter"));
  return rows;
}

}  // namespace

bool Trainers::trainerBeaten(const Table& trainer) const {
  // A trainer without an event number is looked up as -1.
  return world_.events().get(trainer.get("event"_n).integer(-1));
}

// Nothing may stand between the two, as the trainer walks straight there.
bool Trainers::sees(const Npc& trainer, Cell cell) const {
  const Cell from = trainer.cell();
  const int distance = from.stepsTo(cell);
  // Going straight ahead for the whole distance must end on the player. From (2, 5) facing right
  // with a sight of 3, a player at (5, 5) is seen, but one at (4, 6) is not, as that line stays at
  // y = 5.
  if (distance == 0 || distance > trainer.def().sight() || from.toward(trainer.facing(), distance) != cell)
    return false;
  const Map map = world_.map();
  const bool afloat = map.isWaterCell(from);
  // Tests only the cells between the two, as their own cells are taken by themselves. A distance
  // of 3 tests steps 1 and 2; a distance of 1 tests none. A trainer on water needs water all the
  // way, any other needs walkable ground.
  for (int step = 1; step < distance; step++) {
    const Cell between = from.toward(trainer.facing(), step);
    if (!(afloat ? map.isWaterCell(between) : map.isWalkableCell(between)) ||
        !world_.people().blocker(between).absent())
      return false;
  }
  return true;
}

// One without a flag could never be beaten, and so waits to be talked to.
bool Trainers::checkTrainerBattle() {
  const Cell cell = world_.player().cell();
  for (const Npc& npc : world_.npcs()) {
    const Table trainer = npc.def().trainer();
    if (trainer.get("event"_n).absent() || npc.moving() || !sees(npc, cell) || trainerBeaten(trainer)) continue;
    return startTrainerScript(npc, true);
  }
  return false;
}

bool Trainers::startTrainerScript(const Npc& npc, bool seen) {
  Scripts& scripts = world_.scripts();
  // Refused before anything is noted, as the running script may still need its own last talked
  // person.
  if (scripts.running()) return false;
  const Table trainer = npc.def().trainer();
  scripts.state().lastTalked(npc.objectId());
  scripts.state().trainerObject(trainer);
  world_.people().hold(npc);
  return scripts.start(trainerRows(seen, trainerBeaten(trainer)));
}

void Trainers::trainerApproach(const Function& done) {
  Npc trainer = world_.people().objectEntity(Npc::LAST_TALKED);
  const Cell goal = world_.player().cell();
  Movements::Bytes bytes;
  // Stops one cell short of the player: 3 steps away gives two step bytes. A trainer who is
  // already adjacent, or absent, gives no bytes.
  for (Cell at = trainer.cell(); !trainer.absent() && at.stepsTo(goal) > 1; at = at.toward(at.directionTo(goal)))
    bytes.push_back(Movement::stepByte(at.directionTo(goal)));
  world_.movements().begin(trainer, std::move(bytes), done);
}

}  // namespace kirvane::gen2
