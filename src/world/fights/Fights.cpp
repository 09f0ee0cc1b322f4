/*
 * Brings a battle from the map to the screen and settles what follows. begin() builds it, ties the
 * origin and the end callback to it, and only then lets pushBattle() play the theme and start the
 * transition that opens it. A battle resumed from a checkpoint needs its callback made anew, which
 * restoreBattleContinuation() does from the origin. afterBattle() acts on a loss alone.
 */
#include "world/fights/Fights.h"

#include "base/Logger.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleVoice.h"
#include "core/FieldDefaults.h"
#include "core/StateStack.h"
#include "display/transitions/BattleTransition.h"
#include "hooks/ModTag.h"
#include "kirvane/Kirvane.h"
#include "kirvane/rules/BattleBasics.h"
#include "world/OverworldController.h"

namespace kirvane {

namespace {

// The battle holds its callback, so that one must not hold the battle.
void tellEnd(const Table& battle, const Function& onEnd) {
  // The finish gives the battle first and the result second. They are swapped here because the
  // endings read end[0] as the result and end[1] as the battle.
  Course(battle).onFinish(boundTo(battle, [onEnd](const Values& given) { return onEnd({given[1], given[0]}); }));
}

}  // namespace

bool Fights::canFight() const {
  return Save(world_.game().save()).party().firstHealthy().has_value();
}

bool Fights::isDungeon() const {
  if (const auto answer = world_.byMod<bool>("isDungeonTransitionMap"_n)) return *answer;
  return world_.map().isDungeon(world_.game().data());
}

void Fights::pushBattle(const Table& battle) {
  constexpr int MUCH_STRONGER = 3;
  if (world_.byMod("pushBattle"_n, battle)) return;
  if (battle.absent()) throw Error("pushBattle needs a battle");
  const BattleBasics fight(battle);
  // Against a player's level 10, an enemy of 13 counts as stronger, since 13 - 3 reaches 10, and
  // one of 12 does not. Without a player's monster the answer is false, and its level is not read.
  const BattleFacts facts{.trainer = fight.isTrainer(),
                          .stronger = !fight.player().absent() &&
                                      fight.enemy().mon().level() - MUCH_STRONGER >= fight.player().mon().level(),
                          .dungeon = isDungeon()};
  Game& game = world_.game();
  // The transition gets this to call, so the battle goes on the stack when the transition asks for
  // it. The battle is captured by value because that comes after this method has returned.
  const Function open = world_.later([&game, battle] { game.stack().push(battle); });
  const Function lead =
      world_.later([=, &game] { game.stack().push(Held<BattleTransition>::make(game, open, facts)); });
  if (BattleState* ours = objectOf<BattleState>(battle)) ours->voice().playBattleTheme();
  lead({});  // unless a mod that has heard the theme plays another game by now
}

bool Fights::begin(const std::function<Held<BattleState>()>& build, const Table& origin, const Function& onEnd) {
  Table battle;
  // Only the build is guarded. What pushBattle() throws goes on to the caller.
  try {
    battle = build().face();
  } catch (const std::exception& failure) {
    Logger::error("%s%s: no battle: %s", ModTag::record(world_.map().id()), world_.map().id(), failure.what());
    return false;
  }
  Course(battle).checkpointOrigin(origin);
  tellEnd(battle, onEnd);
  pushBattle(battle);
  return true;
}

void Fights::afterBattle(const std::string& result, const Table& battle) {
  if (world_.byMod("afterBattle"_n, result, battle) || result != BattleResult::LOSE) return;
  // A loss to this trainer class on this map costs nothing: the party is healed on the spot, with
  // no money taken and no warp.
  if (Lineup(battle).oppClass() != Trainer::FIRST_RIVAL || world_.map().id() != "TOBRINS_LAB") return blackOut();
  Kirvane::heal(world_.game().data(), Save(world_.game().save()).party());
}

void Fights::blackOut() {
  const Table data = world_.game().data();
  Save save(world_.game().save());
  Kirvane::heal(data, save.party());
  // With a divisor of 2, 3000 becomes 1500. A divisor below 1 is taken as 1, so there is no
  // division by zero.
  save.money(save.money() / std::max(1, FieldDefaults::world(data, "blackoutMoneyDivisor"_n).integer()));
  save.set("safari"_n, {});
  save.set("onBike"_n, false);
  world_.warps().toHealPoint({});
}

bool Fights::restoreBattleContinuation(const Table& battle, const Table& origin) {
  if (const auto answer = world_.byMod<bool>("restoreBattleContinuation"_n, battle, origin)) return *answer;
  const std::string kind = origin.get("kind"_n).text();
  const Value npcId = origin.get("npcId"_n);
  const Entity npc(world_.face().table("npcPool"_n).get(npcId));
  // Refuses before anything is tied to the battle: on another map, or when the origin names an npc
  // that the pool does not have. An origin without an npcId passes, as a wild battle from a step
  // has none.
  if (battle.absent() || !origin.get("map"_n).is(world_.map().id()) || (!npcId.absent() && npc.absent())) return false;
  if (kind == BattleOrigin::WILD) {
    tellEnd(battle, world_.encounters().ending(npc, {}));
  } else if (kind == BattleOrigin::TRAINER && !npc.absent()) {
    tellEnd(battle, world_.trainers().ending(npc, {}, origin.get("dialogueShown"_n).truthy()));
  } else if (kind == BattleOrigin::SCRIPT && !origin.table("script"_n).absent()) {
    // The script goes on from its saved pc, and finds the result and the battle under
    // "resumeBattle".
    Course(battle).checkpointScriptContinuation(true);
    tellEnd(battle, world_.later([this, origin, npc](const Values& end) {
      const Table outcome = Table::make({{"result"_n, end[0]}, {"battle"_n, end[1]}});
      world_.runner().run(
          origin.table("script"_n),
          Table::make({{"resumeBattle"_n, outcome}, {"npc"_n, npc}, {"source"_n, origin.get("source"_n)}}),
          origin.get("pc"_n));
    }));
  } else {
    return false;
  }
  return true;
}

}  // namespace kirvane
