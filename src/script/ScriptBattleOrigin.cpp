// A run that waits for a battle, told as plain data: a checkpoint of that battle can begin it anew at its row.
#include "base/text/SaveSerializer.h"
#include "battle/records/BattleWords.h"
#include "battle/records/Lineup.h"
#include "kirvane/rules/BattleBasics.h"
#include "script/ScriptRunner.h"

namespace kirvane {

// Gives an absent table unless the run can be told in full: it must be running, on a map with an
// id, and at one of three battle verbs.
Table ScriptRunner::battleCheckpointOrigin(const Table& battle) const {
  if (const auto answer = byMod<Table>("battleCheckpointOrigin"_n, battle)) return *answer;
  const Table self = face(), rows = self.table("script"_n);
  const Value verb = rows.table(self.get("pc"_n)).get(1), mapId = self.table("overworld"_n).table("map"_n).get("id"_n);
  if (!isRunning() || mapId.kind() != Kind::text) return {};
  if (!verb.is("start_battle") && !verb.is("static_battle") && !verb.is("rival_battle")) return {};

  const ScriptContext ctx(self.get("ctx"_n));
  const Value npcId = ctx.npc().get("id"_n);
  // An `onDone` is a function and can't be saved, so it normally rules a checkpoint out. With
  // RELEASE_NPC the npc's id stands in for it and must then be a text: rows run by `runAsTalk` for
  // a sign, which has no npc, give nothing.
  const bool releasesNpc = ctx.get("checkpointOnDone"_n).is(RELEASE_NPC);
  if (releasesNpc ? npcId.kind() != Kind::text : ctx.get("onDone"_n).truthy()) return {};

  const BattleBasics fight(battle);
  const Lineup lineup(battle);
  // Without an opponent class the two trainer fields stay absent, while the enemy's species and
  // level are noted for either kind.
  const bool hasTrainer = !lineup.oppClass().empty();
  const Table origin = Table::make({{"kind"_n, BattleOrigin::SCRIPT},
                                    {"map"_n, mapId},
                                    {"script"_n, rows},
                                    {"pc"_n, self.get("pc"_n)},
                                    {"command"_n, verb},
                                    {"npcId"_n, npcId},
                                    {"source"_n, ctx.source()},
                                    {"battleKind"_n, fight.kind()},
                                    {"trainerClass"_n, hasTrainer ? Value(lineup.oppClass()) : Value()},
                                    {"partyIndex"_n, hasTrainer ? Value(lineup.partyIndex()) : Value()},
                                    {"wildSpecies"_n, fight.enemy().mon().get("species"_n)},
                                    {"wildLevel"_n, fight.enemy().mon().get("level"_n)}});
  try {
    // The round trip proves that the origin can be saved, and detaches it from the live rows and
    // context.
    const Result<Table> copy = SaveSerializer::decode(SaveSerializer::encode(origin));
    return copy ? *copy : Table();
  } catch (const Error&) {
    return {};  // a row holds a callback, or the like
  }
}

bool ScriptRunner::isCheckpointBattle(const Table& battle) const {
  if (const auto answer = byMod<bool>("isCheckpointBattle"_n, battle)) return *answer;
  // Compares by identity. An absent battle is refused first, as it could otherwise match a field
  // that isn't set.
  return isRunning() && !battle.absent() && face().get("checkpointBattle"_n).is(battle);
}

}  // namespace kirvane
