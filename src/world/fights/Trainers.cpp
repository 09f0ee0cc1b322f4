/*
 * Finds trainers who see the player, walks them up, and runs their talk, battle and reward.
 * Control goes from checkTrainerSight() through startTrainerApproach() and engageTrainer() to
 * beginBattle(), and ending() takes over when the battle is done; after a win it may look for the
 * next trainer. What is known of a trainer comes from two places: the map's header, found by the
 * object's index, and the victory record, found by class and party number. Defeats go into the
 * save, where trainerDefeated() reads them.
 */
#include "world/fights/Trainers.h"

#include "audio/Music.h"
#include "battle/BattleState.h"
#include "battle/Victories.h"
#include "core/Data.h"
#include "core/FieldDefaults.h"
#include "core/Flags.h"
#include "inventory/Bag.h"
#include "ui/widgets/TextBox.h"
#include "world/CallBack.h"
#include "world/Mark.h"
#include "world/OverworldController.h"
#include "world/fights/VictoryPath.h"

namespace kirvane {

namespace {

// Set on the world's face: by a Mark for the length of a block during approach, talk and reward,
// and directly by beginBattle() for the battle.
constexpr Name ENGAGING = "engaging"_n;

std::string classOf(const Entity& npc) {
  return npc.def().get("trainerClass"_n).text();
}

int partyOf(const Entity& npc) {
  return npc.def().get("trainerParty"_n).integer(1);
}

VictoryRecord victoryOver(const Entity& npc) {
  return Victories::find(classOf(npc), partyOf(npc));
}

}  // namespace

Table Trainers::headerOf(const Entity& npc) const {
  return Data(world_.game().data()).trainerHeader(world_.map().label(), npc.def().get("index"_n).integer());
}

std::string Trainers::lineOf(const Entity& npc, const Name& occasion) const {
  return Data(world_.game().data()).text().get(headerOf(npc).get(occasion)).text();
}

bool Trainers::trainerDefeated(const Entity& npc) const {
  if (const auto answer = world_.byMod<bool>("trainerDefeated"_n, npc)) return *answer;
  // One of three records is enough: the trainer's id in the save, the event of the map's header,
  // or the flag of the victory record.
  const Save save(world_.game().save());
  // A save that came from a cartridge has only the flags.
  return save.defeatedTrainers().get(npc.get("id"_n)).truthy() ||
         Flags::get(save, headerOf(npc).get("event"_n).text()) ||
         Flags::get(save, victoryOver(npc).flag().value_or(""));
}

// Nobody sees through what they could not walk through.
std::optional<int> Trainers::distanceSeen(const Entity& npc) const {
  const Cell from = npc.cell(), player = world_.player().cell();
  const int distance = from.stepsTo(player);
  // A player off the line fails because that many steps straight ahead end on another cell. A
  // range of 4 still sees at distance 4, but not at 5.
  if (distance == 0 || from.toward(npc.facing(), distance) != player || npc.moving() ||
      distance > headerOf(npc).get("range"_n).integer())
    return std::nullopt;
  const Map map = world_.map();
  // Looks at the cells strictly between the two: steps 1 and 2 at distance 3, none at distance 1.
  // Water does not block the view, but anyone standing there does.
  for (int step = 1; step < distance; step++) {
    const Cell between = from.toward(npc.facing(), step);
    if (!map.isWalkableCell(between) && !map.isWaterCell(between)) return std::nullopt;
    if (!Collision::occupied(world_.entities(), between).absent()) return std::nullopt;
  }
  return distance;
}

bool Trainers::checkTrainerSight() {
  if (const auto answer = world_.byMod<bool>("checkTrainerSight"_n)) return *answer;
  for (const Entity& npc : ListOf<Entity>(world_.npcs())) {
    const std::optional<int> distance = isTrainer(npc) ? distanceSeen(npc) : std::nullopt;
    // A beaten trainer, or a player with nobody to send out, does not end the search; the next in
    // the list is tried.
    if (!distance || trainerDefeated(npc) || !world_.fights().canFight()) continue;
    // The first in the list's order comes, and the rest are not looked at. Another who also sees
    // the player gets a turn from the check at the end of ending().
    startTrainerApproach(npc, *distance);
    return true;
  }
  return false;
}

// A gym's leader speaks to the gym's song.
void Trainers::playMeetingSong(const Entity& npc) const {
  // A victory record with a badge marks a leader; the music is then left as it is.
  if (victoryOver(npc).badge()) return;
  const Table data = world_.game().data(), songs(FieldDefaults::field(data, "meetingSongs"_n));
  Music::play(data, songs.get(classOf(npc)).text(songs.get("default"_n).text()));
}

void Trainers::startTrainerApproach(const Entity& npc, int distance) {
  constexpr int BUBBLE_FRAMES = 60;
  if (world_.byMod("startTrainerApproach"_n, npc, distance) || npc.absent()) return;
  world_.play([=, this](Sequence& then) {
    {
      // This mark ends with the block, before engageTrainer() sets one of its own.
      const Mark engaging(world_.face(), ENGAGING);
      playMeetingSong(npc);
      then.await([&](const Function& done) { world_.showBubble(npc, BUBBLE_FRAMES, done); });
      // From distance 4 the trainer walks 3 cells and stops beside the player. At distance 1 there
      // is no way to go.
      if (distance > 1)
        then.await([&](const Function& done) { world_.scriptMove(npc, npc.facing(), distance - 1, done); });
      world_.player().faceToward(npc);
    }
    engageTrainer(npc, {}, {});
  });
}

void Trainers::engageTrainer(const Entity& npc, const Function& onDone, const Engagement& how) {
  // Mods get an absent value in place of an empty text or sound.
  const auto given = [](const std::string& text) { return text.empty() ? Value() : Value(text); };
  if (world_.byMod("engageTrainer"_n, npc, onDone, given(how.endBattleText), how.skipBattleText,
                   given(how.endBattleSound), how.endTextIsDialogue))
    return;
  world_.play([=, this](Sequence& then) {
    // Settled once, before the talk. A trainer still speaks to a player who cannot fight, but
    // there is no song and no battle, and onDone follows at once.
    const bool fights = world_.fights().canFight();
    {
      const Mark engaging(world_.face(), ENGAGING);
      if (!how.skipBattleText) {
        if (fights) playMeetingSong(npc);
        const Data data(then.game().data());
        const std::string line = lineOf(npc, "battle"_n);
        // The header's line goes first; without one, the object's own text is resolved by the
        // map's label.
        then.say(line.empty() ? data.resolveText(world_.map().label(), npc.def().get("text"_n).text()).line.value_or("")
                              : line);
      }
    }
    // Once the battle has begun, onDone belongs to ending(). If it could not be built, the map's
    // music comes back in place of the meeting song before onDone is called.
    if (fights && beginBattle(npc, onDone, how)) return;
    if (fights) Music::restoreMap(then.game().data());
    callBack(onDone);
  });
}

bool Trainers::beginBattle(const Entity& npc, const Function& onDone, const Engagement& how) {
  Game& game = world_.game();
  const auto build = [&] {
    const Held<BattleState> battle = BattleState::newTrainer(game, classOf(npc), partyOf(npc));
    const std::string line = how.endBattleText.empty() ? lineOf(npc, "won"_n) : how.endBattleText;
    if (!line.empty()) battle->course().endBattleText(TextBox::substitute(game, line));
    if (!how.endBattleSound.empty()) battle->course().endBattleSound(how.endBattleSound);
    // Last in the build, so it is not reached when a step above throws.
    world_.face().set(ENGAGING, true);
    return battle;
  };
  // True only for an end text that the caller gave and that counts as dialogue.
  // VictoryPath::announce() then leaves out the record's own lines. It goes into the origin as
  // well, so that a resumed battle ends in the same way.
  const bool dialogueShown = !how.endBattleText.empty() && how.endTextIsDialogue;
  const Table origin = Table::make({{"kind"_n, BattleOrigin::TRAINER},
                                    {"map"_n, world_.map().id()},
                                    {"npcId"_n, npc.id()},
                                    {"trainerClass"_n, classOf(npc)},
                                    {"partyIndex"_n, partyOf(npc)},
                                    {"dialogueShown"_n, dialogueShown ? Value(true) : Value()}});
  return world_.fights().begin(build, origin, ending(npc, onDone, dialogueShown));
}

Function Trainers::ending(const Entity& npc, const Function& onDone, bool dialogueShown) {
  return world_.later([=, this](const Values& end) {
    world_.play([=, this, result = end[0].text(), battle = Table(end[1])](Sequence& then) {
      {
        const Mark engaging(world_.face(), ENGAGING);
        if (result == BattleResult::WIN) {
          // The record first: its flag may be the header's event too, and then it would count as paid.
          const bool due = VictoryPath::grant(world_, victoryOver(npc));
          // Keyed by the npc's id, as trainerDefeated() reads it. This and the event are saved
          // before the announcement, which has to wait for the player.
          then.game().save().ensure("defeatedTrainers"_n).set(npc.get("id"_n), true);
          if (const Value event = headerOf(npc).get("event"_n); event.truthy())
            Flags::set(then.game().save(), event.text());
          if (due) VictoryPath::announce(world_, then, victoryOver(npc), dialogueShown);
        }
      }
      // The hook, afterBattle() and onDone come in this order, after the mark's block has closed.
      // A loss is thus dealt with before the caller goes on.
      if (result == BattleResult::WIN) world_.callHook("onVictory"_n);
      world_.afterBattle(result, battle);
      callBack(onDone);
      // Another may have had the player in sight all along.
      if (result == BattleResult::WIN && world_.isFree()) checkTrainerSight();
    });
  });
}

bool Trainers::offersGiftAgain(const Entity& npc, const Function& onDone) {
  const VictoryRecord record = victoryOver(npc);
  const Table save = world_.game().save();
  // A gift is still owed when the victory's flag is set and the gift's own flag is not. A record
  // that lacks the item or that second flag offers nothing.
  if (!record.item() || !record.gotFlag() || !Flags::get(save, record.flag().value_or("")) ||
      Flags::get(save, *record.gotFlag()))
    return false;
  // A player who already has the item is marked as served, so later talks stop at the test above.
  // On false, onDone has not been called and stays with the caller.
  if (Bag(save, world_.game().data()).has(*record.item())) return Flags::set(save, *record.gotFlag()), false;
  world_.offerGymTm(record, onDone);
  return true;
}

}  // namespace kirvane
