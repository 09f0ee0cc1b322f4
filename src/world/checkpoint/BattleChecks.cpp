/*
 * Decides whether the battle part of a record holds together, and refuses with the first fault
 * found. It compares the record with itself, with the party in its save and with the game's data:
 * the origin must fit the battle, ids must exist, and positions must lie within the list they
 * point into. The origin and ruleset come first, then the battlers and rosters, and after them
 * what refers to these, such as member sets and Mimic slots. Nothing is changed or returned;
 * passing means that no refusal was raised.
 */
#include <algorithm>
#include <set>

#include "battle/records/BattleSide.h"
#include "core/Data.h"
#include "kirvane/rules/Battler.h"
#include "kirvane/rules/Ruleset.h"
#include "script/ScriptRows.h"
#include "world/checkpoint/Checks.h"
#include "world/checkpoint/Plain.h"

namespace kirvane::checkpoints {

namespace {

constexpr const char* BAD_ORIGIN = "battle_origin_unsupported";
// Inclusive bounds. Levels count from 1, the Safari numbers from 0.
constexpr int HIGHEST_LEVEL = 100, MOST_SAFARI_BALLS = 30, HIGHEST_BYTE = 255;

// Gives no value unless the list is dense, within the limit and free of duplicates. With a limit
// of 3, the list 1, 3 passes, while 1, 1 fails for the repeat and 4 for the range.
std::optional<std::set<int>> exactIndexSet(const Value& list, int limit) {
  if (!denseArraySize(list, limit)) return std::nullopt;
  std::set<int> positions;
  for (const Value position : ListOf<Value>(list))
    if (!isWhole(position, 1, limit) || !positions.insert(position.integer()).second) return std::nullopt;
  return positions;
}

// An absent list has nothing to loop over, so it is turned down at the end; an empty one passes.
// `pp` must be a number, but its range isn't checked.
bool validateMoveList(const ListOf<MoveSlot>& moves, const Data& data) {
  for (const MoveSlot slot : moves)
    if (!names(slot.get("id"_n), data.moves()) || !isNumber(slot.get("pp"_n))) return false;
  return !moves.absent();
}

// `hp` needs to be a number and `stats` to be there, without a look at their values. `noEvo` may
// be missing, but must be a boolean if present.
bool validateMon(const Monster& mon, const Data& data) {
  const Value noEvo = mon.get("noEvo"_n);
  return names(mon.get("species"_n), data.species()) && isWhole(mon.get("level"_n), 1, HIGHEST_LEVEL) &&
         isNumber(mon.get("hp"_n)) && !mon.stats().absent() && (noEvo.absent() || noEvo.kind() == Kind::boolean) &&
         validateMoveList(mon.moves(), data);
}

// `limit` is the length of the party or roster that the battler's index points into. The capture
// can be read as a Battler because it keeps the fields under the same names.
bool validateBattler(const BattlerCapture& capture, int limit, const Data& data) {
  const Battler battler(capture);
  const Value shape = capture.get("transformedSpecies"_n), stages = capture.get("stages"_n);
  const auto isStage = [](const auto& entry) { return isWhole(entry.second, -StatStages::MOST, StatStages::MOST); };
  // An absent slot means that there was no such reference. With four moves, slot 4 passes and slot
  // 5 doesn't, so applyBattler won't look beyond the list.
  const auto isSlot = [&](const BattlerCapture::MoveReference& reference) {
    return capture.get(reference.slot).absent() || isWhole(capture.get(reference.slot), 1, battler.curMoves().length());
  };
  return isWhole(capture.get(BattlerCapture::INDEX), 1, limit) && (shape.absent() || names(shape, data.species())) &&
         (stages.absent() || (isTable(stages) && std::ranges::all_of(Table(stages).entries(), isStage))) &&
         std::ranges::all_of(BattlerCapture::MOVE_REFERENCE_FIELDS, isSlot) &&
         validateMoveList(battler.curMoves(), data) && !battler.curStats().absent() && !battler.curTypes().absent();
}

// Compares what the origin says about the opponent with what the model holds: species and level
// for a wild one, class and party index for a trainer. A model without a party index is compared
// as if it had 1.
bool namesTheOpponent(const Origin& origin, const BattleModel& model) {
  const Monster wild = model.enemyMon();
  if (model.isWild())
    return !wild.absent() && origin.wildSpecies().is(wild.get("species"_n)) &&
           origin.wildLevel().is(wild.get("level"_n));
  const Value party = model.get(BattleModel::PARTY_INDEX);
  return origin.trainerClass().is(model.get(BattleModel::OPP_CLASS)) &&
         origin.partyIndex().is(party.absent() ? Value(1) : party);
}

// `pc` is the row of the script that started the battle, and that row must begin with the recorded
// command. With `pc` 4 and the command "static_battle", row 4 has to start with "static_battle".
// The kind of battle and the opponent must agree too, while an NPC id is optional here, unlike for
// a trainer origin.
void checkScriptOrigin(const Origin& origin, const BattleModel& model) {
  const Value verb = origin.command();
  demand(isWhole(origin.pc()) && origin.script().table(origin.pc()).get(1).is(verb) &&
             (verb.is("start_battle") || verb.is("static_battle") || verb.is("rival_battle")) &&
             origin.battleKind().is(model.get(BattleModel::KIND)) && namesTheOpponent(origin, model) &&
             (origin.npcId().absent() || isText(origin.npcId())),
         BAD_ORIGIN, "Script battle continuation data is incomplete or inconsistent.");
  demand(ScriptRows::validate(origin.script()).empty(), BAD_ORIGIN,
         "Script battle continuation commands are unavailable.");
}

// A wild opponent is checked as a roster of one. For a trainer, an empty roster fails, since no
// index from 1 up fits into it, and the members on the bench are checked as well as the active
// one.
void checkOpponent(const BattleModel& model, const Data& data) {
  if (model.isWild())
    return demand(validateMon(model.enemyMon(), data) && validateBattler(model.enemy(), 1, data), BAD_CONTENT,
                  "Wild opponent state is invalid.");
  const ListOf<Monster> roster(model.get(BattleModel::ENEMY_PARTY));
  demand(names(model.get(BattleModel::OPP_CLASS), data.trainers()) && isWhole(model.get(BattleModel::PARTY_INDEX), 1) &&
             isWhole(model.get(BattleModel::ENEMY_INDEX), 1, roster.length()) &&
             validateBattler(model.enemy(), roster.length(), data),
         BAD_CONTENT, "Trainer battle identity or roster is invalid.");
  for (const Monster mon : roster) demand(validateMon(mon, data), BAD_CONTENT, "Trainer opponent state is invalid.");
}

// The list must be there even when no move was copied, as capture writes an empty one then.
void checkMimics(const BattleModel& model, const Data& data) {
  demand(!model.mimics().absent(), CORRUPT, "Mimic restore state is missing.");
  for (const MimicCapture copy : model.mimics()) {
    const bool isPlayer = copy.side().is(BattleSide::word(true));
    // A side word that is neither of the two is measured against the enemy's moves here and turned
    // down just below.
    const int slots = Battler(isPlayer ? model.player() : model.enemy()).curMoves().length();
    demand((isPlayer || copy.side().is(BattleSide::word(false))) && isWhole(copy.slot(), 1, slots) &&
               names(copy.id(), data.moves()),
           BAD_CONTENT, "Mimic restore state is invalid.");
  }
}

// Most battles have no Safari part and pass at once. One that has it must be wild.
void checkSafari(const BattleModel& model) {
  if (model.get(BattleModel::SAFARI).absent()) return;
  const SafariCapture safari = model.safari();
  demand(model.isWild() && isWhole(safari.balls(), 0, MOST_SAFARI_BALLS) &&
             isWhole(safari.catchRate(), 0, HIGHEST_BYTE) && isWhole(safari.baitFactor(), 0, HIGHEST_BYTE) &&
             isWhole(safari.escapeFactor(), 0, HIGHEST_BYTE),
         BAD_CONTENT, "Safari battle state is invalid.");
}

}  // namespace

// `dataset` is the game's data, in which the ids are looked up. The record's own save supplies the
// party.
void validateBattle(const CheckpointRecord& record, const Table& dataset) {
  const Data data(dataset);
  const BattleModel model(record.battle());
  const Origin origin = model.origin();
  demand(!origin.absent() && !record.rng().absent(), CORRUPT, "Battle checkpoint data or RNG is missing.");
  const bool scripted = origin.kind().is(BattleOrigin::SCRIPT);
  // A script may start either kind of battle, so its origin goes with both; otherwise a wild
  // battle needs a wild origin and a trainer battle a trainer's. The origin must also lie on the
  // map where the record places the player, for the battle continues there.
  demand((model.isWild() || model.isTrainer()) &&
             (scripted || origin.kind().is(model.isWild() ? BattleOrigin::WILD : BattleOrigin::TRAINER)) &&
             origin.map().is(record.position().map()),
         BAD_ORIGIN, "Battle continuation data is unsupported or inconsistent.");
  demand(names(model.get(BattleModel::RULESET), Ruleset::allIn(dataset)), BAD_CONTENT,
         "Battle ruleset is unavailable.");
  if (scripted)
    checkScriptOrigin(origin, model);
  else if (model.isTrainer())
    demand(isText(origin.npcId()) && namesTheOpponent(origin, model), BAD_ORIGIN,
           "Trainer continuation data is incomplete or inconsistent.");

  const Party party = record.save().party();
  demand(validateBattler(model.player(), party.length(), data), BAD_CONTENT, "Player battle state is invalid.");
  // The scope limits which party members take part. It may be absent, but if present it belongs to
  // a trainer battle and must include the active battler.
  const auto scope = exactIndexSet(model.get(BattleModel::SCOPE), party.length());
  demand(
      model.get(BattleModel::SCOPE).absent() || (model.isTrainer() && scope && scope->contains(model.player().index())),
      CORRUPT, "Battle party scope is invalid.");
  checkOpponent(model, data);
  for (const Name& field : BattleModel::MEMBER_SETS) {
    const auto members = exactIndexSet(model.get(field), party.length());
    demand(members.has_value(), CORRUPT, "Battle party reference set is missing.");
    // With the scope 1, 3 a member set of 1 passes and one of 1, 2 doesn't. Both are sorted sets,
    // as the comparison requires.
    demand(!scope || std::ranges::includes(*scope, *members), CORRUPT, "Battle party reference is invalid.");
  }
  checkMimics(model, data);
  validateHeadless(model, party, dataset);
  checkSafari(model);
}

}  // namespace kirvane::checkpoints
