/*
 * Turns a live battle into plain tables and makes a live battle of such tables again. Capturing
 * replaces references by positions counted from 1: party members by their place in the party,
 * chosen moves by their place in the battler's move list, the ruleset by its id. Restoring first
 * constructs a fresh battle, then puts the recorded opponents, battlers, sets, sides and ruleset
 * over it, and looks the positions up in the new tables. The same field lists serve both
 * directions. The order matters on the way back: move lists must be settled before anything that
 * points into them, and the random state comes last.
 */
#include "world/checkpoint/BattleCheckpoint.h"

#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/flow/Mimic.h"
#include "battle/picture/BattlePictures.h"
#include "battle/records/Headless.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "kirvane/rules/Ruleset.h"
#include "map/Overworld.h"
#include "world/checkpoint/Plain.h"

namespace kirvane::checkpoints {

namespace {

using Model = BattleModel;
constexpr const char* STATE_INVALID = "battle_state_invalid";

// What goes into a checkpoint and comes back by value. A rule that keeps a new field from turn to turn adds it here.
// clang-format off
constexpr Name BATTLE_FIELDS[] = {
    Model::OPP_CLASS, Model::PARTY_INDEX, Model::ENEMY_INDEX, Model::SCOPE, "turnCount"_n, "menuIndex"_n, "moveIndex"_n,
    "moveSwapIndex"_n, "aiUses"_n, "runAttempts"_n, "payDay"_n, "sideToxic"_n, "isGymLeader"_n, "musicKind"_n,
    "lastBall"_n, "lockedBall"_n, "lowHealthAlarmDisabled"_n, "lowHealthAlarmOn"_n, "victoryMusicPlayed"_n,
    "endBattleText"_n, "endBattleSound"_n, "lastDamage"_n, "lastSwitchInEnemyHP"_n, "playerMoveListIndex"_n};
// `curStats`, `curTypes` and `curMoves` go in by value, so the OWN_ flags of captureBattler must
// say whether they were shared with the monster or its definition. References to single moves are
// left out here, because a copied entry would no longer be the one in the list; they travel as
// slots.
constexpr Name BATTLER_FIELDS[] = {
    "shownHP"_n, "shownStatus"_n, "stages"_n, "curStats"_n, "curTypes"_n, "curMoves"_n, "sleepTurns"_n,
    "confusedTurns"_n, "disabledSlot"_n, "disabledTurns"_n, "toxicCounter"_n, "substituteHP"_n, "bideDamage"_n,
    "bideTurns"_n, "boundTurns"_n, "chargeReady"_n, "invulnerable"_n, "mustRecharge"_n, "thrashTurns"_n,
    "thrashAnnounced"_n, "focusEnergy"_n, "leechSeeded"_n, "lightScreen"_n, "reflect"_n, "mist"_n, "xAccuracy"_n,
    "lastMove"_n, "flinched"_n, "skipMove"_n, "hazeStatReset"_n, "badgeExtraBoosts"_n, "drainFloor"_n, "drainHold"_n,
    "trappingTurns"_n, "trapMove"_n, "trapDamage"_n, "fainted"_n, "transformedSpecies"_n, "aiLayer2"_n};
// clang-format on

// One that is absent clears its like, so that nothing of a constructor's outlasts the restore.
void carry(std::span<const Name> fields, const Table& from, Table to) {
  for (const Name& field : fields) to.set(field, from.get(field));
}

// Capture calls this from lineup to model and restore from model to lineup, so a field added to
// either list is carried both ways.
void carryBattleFields(const Table& from, const Table& to) {
  carry(BATTLE_FIELDS, from, to);
  carry(Headless::FIELDS, from, to);
}

// `index` is the battler's position in its party or roster, and `otherwise` is the message of the
// refusal when the battler can't be expressed as data.
Table captureBattler(const Battler& battler, int index, const char* otherwise) {
  // These three flags are about identity, not equal content. A battler normally works on its
  // monster's own tables; after a copy that sharing would be lost, and the flags tell applyBattler
  // to tie it again.
  Table capture = Table::make({{BattlerCapture::INDEX, index},
                               {BattlerCapture::OWN_STATS, battler.curStats().is(battler.mon().stats())},
                               {BattlerCapture::OWN_TYPES, battler.curTypes().is(battler.def().types())},
                               {BattlerCapture::OWN_MOVES, battler.curMoves().is(battler.mon().moves())}});
  carry(BATTLER_FIELDS, battler, capture);
  // A reference to the second entry of `curMoves` is stored as slot 2. Position 0 means that the
  // entry isn't in the list, and then the capture is refused rather than stored with a slot that
  // leads nowhere. An absent reference leaves its slot absent.
  for (const auto& [field, slot] : BattlerCapture::MOVE_REFERENCE_FIELDS) {
    if (battler.get(field).absent()) continue;
    const int position = positionIn(battler.curMoves(), battler.get(field));
    demand(position != 0, STATE_INVALID, otherwise);
    capture.set(slot, position);
  }
  // Up to here the capture still holds the battler's live tables; the copy parts them and fails on
  // anything that isn't data.
  const Result<Table> copy = dataCopy(capture);
  demand(static_cast<bool>(copy), STATE_INVALID, otherwise);
  return *copy;
}

// Expects a battler fresh from makeBattler, whose monster is already the right one, and returns it
// with the recorded fields laid over it.
Battler applyBattler(const Table& data, Battler battler, const BattlerCapture& capture) {
  carry(BATTLER_FIELDS, capture, battler);
  const Monster mon = battler.mon();
  // The carried copies give way to the monster's and the definition's own tables where these were
  // shared. Without this, using up a move in battle would no longer show in the monster's list.
  if (capture.get(BattlerCapture::OWN_STATS).truthy()) battler.curStats(mon.stats());
  if (capture.get(BattlerCapture::OWN_TYPES).truthy()) battler.curTypes(battler.def().types());
  if (capture.get(BattlerCapture::OWN_MOVES).truthy()) battler.curMoves(mon.moves());
  // Must follow the choice of `curMoves` above: slot 2 has to give the second entry of the list in
  // use, not that of a copy which was just replaced.
  for (const auto& [field, slot] : BattlerCapture::MOVE_REFERENCE_FIELDS)
    battler.set(field, battler.curMoves().get(capture.get(slot)));

  // A transformed battler was made with the sprite of its own species. If there is none for the
  // recorded shape, that sprite stays.
  if (const auto shape = battler.transformedSpecies())
    if (const Value sprite = BattlePictures::speciesSprite(data, *shape, battler.isPlayer()); !sprite.absent())
      battler.sprite(sprite);
  // The carried shown values are overwritten from the monster, so that the bar starts settled
  // instead of running from an older value. The maximum handed to the bar is at least 1.
  battler.shownHP(mon.hp());
  battler.shownStatus(mon.status());
  battler.shownPx(Timing::hpBarPixels(mon.hp(), std::max(1, mon.maxHp())));
  return battler;
}

// Turns a set keyed by monster into ascending party positions: with the first and third of three
// as members, the result is 1, 3. A member that isn't in the party is dropped without a refusal.
Table indexSet(const Table& members, const Party& party) {
  Table positions = Table::make();
  for (int position = 1; position <= party.length(); position++)
    if (members.get(party.get(position)).truthy()) positions.append(position);
  return positions;
}

// The inverse of indexSet, keyed by the monsters of the party given, so this must be the party
// that the restored battle uses. Positions 1, 3 give two entries that are true; an empty list
// gives a default Table, not a newly made one.
Table memberSet(const Table& positions, const Party& party) {
  if (positions.empty()) return {};
  Table members = Table::make();
  for (const Value position : ListOf<Value>(positions)) members.set(party.get(position), true);
  return members;
}

// Each record names a battler, an entry of its move list and a move id. The battler becomes a side
// word and the entry a slot.
Table captureMimicRestores(const Lineup& lineup, const Table& restores) {
  Table captures = Table::make();
  for (const Mimic::Overwritten copy : ListOf<Mimic::Overwritten>(restores)) {
    const bool isPlayer = copy.battler().is(lineup.player());
    const int slot = positionIn(lineup.battler(isPlayer).curMoves(), copy.entry());
    // A battler that isn't the player's is looked up as the enemy's above, so this also has to
    // make sure that it really is the enemy and not one that has left the field.
    demand((isPlayer || copy.battler().is(lineup.enemy())) && slot != 0 && !copy.id().empty(), STATE_INVALID,
           "Mimic restore state is inconsistent.");
    captures.append(MimicCapture::of(BattleSide::word(isPlayer), slot, copy.id()));
  }
  return captures;
}

// Needs both battlers in the lineup with their final move lists, because the entries are taken
// from there by slot.
Table restoreMimicRestores(const Lineup& lineup, const Model& model) {
  Table restores = Table::make();
  for (const MimicCapture capture : model.mimics()) {
    const Battler battler = lineup.battler(capture.side().is(BattleSide::word(true)));
    restores.append(Mimic::Overwritten::of(battler, battler.curMoves().at(capture.slot().integer()), capture.id()));
  }
  return restores.empty() ? Table() : restores;
}

// What mods have hung on the sides and the field.
void captureExtensions(const Lineup& lineup, Model model) {
  const auto parts = [](const Table& holder, Table kept, std::initializer_list<Name> lists) {
    // A list that is missing is kept as an empty table, so the model has the same shape whether or
    // not anything was hung there.
    for (const Name& list : lists) kept.set(list, holder.get(list).truthy() ? holder.get(list) : Table::make());
    return copyOrRefuse(kept, "battle_extension_unsafe", "Battle extension state is not data-only: ");
  };
  for (const int index : {BattleSide::PLAYER, BattleSide::ENEMY})
    model.ensure(Model::SIDES)
        .append(
            parts(lineup.sides().at(index), Table::make({{"index"_n, index}}), {"screens"_n, "hazards"_n, "tokens"_n}));
  model.set(Model::FIELD, parts(lineup.field(), Table::make({{"weather"_n, lineup.field().weather()}}), {"tokens"_n}));
}

// The battle knows its ruleset as an object, so the id is found by searching the data for that
// same object. One that isn't registered there under a text id can't be named in a record and is
// refused.
Value rulesetId(const BattleState& battle) {
  for (const auto& [id, ruleset] : Ruleset::allIn(battle.data()).entries())
    if (isText(id) && ruleset.is(battle.ruleset())) return id;
  throw Refused({STATE_INVALID, "Battle ruleset identity is unavailable."});
}

// Its opponents are thrown away: the model's take their place.
Held<BattleState> construct(Game& game, const Model& model) {
  if (model.isWild()) return BattleState::newWild(game, model.enemyMon().species(), model.enemyMon().level());
  const auto battle = BattleState::newTrainer(game, model.get(Model::OPP_CLASS).text(),
                                              model.get(Model::PARTY_INDEX).integer(), model.get(Model::SCOPE));
  // Must happen before restore picks the active opponent by its index, or that index would be
  // applied to the newly drawn roster.
  battle->lineup().enemyParty(model.table(Model::ENEMY_PARTY));
  return battle;
}

// The balls live in the save's `safari` table, which is made if missing. The three factors are
// written after makeSafari, so the recorded ones have the last word.
void restoreSafari(BattleState& battle, const SafariCapture& capture) {
  Variant::SafariGame visit(battle.save().ensure("safari"_n));
  visit.balls(capture.balls().integer());
  battle.makeSafari(visit);
  Variant variant = battle.variant();
  variant.safariCatchRate(capture.catchRate().integer());
  variant.baitFactor(capture.baitFactor().integer());
  variant.escapeFactor(capture.escapeFactor().integer());
}

}  // namespace

// The kind goes in first, since isTrainer below reads it from the model.
BattleModel BattleCheckpoint::capture(const BattleState& battle) {
  const Lineup lineup = battle.lineup();
  const Party party = battle.save().party();
  Model model(Table::make({{Model::KIND, battle.course().kind()}}));
  model.set(Model::ORIGIN, copyOrRefuse(battle.course().checkpointOrigin(), "battle_origin_unsupported",
                                        "The battle completion path is not data-only: "));
  captureExtensions(lineup, model);
  // The active battler must hold the very monster that is in the save's party, as restore finds it
  // again by position alone.
  const int active = positionIn(party, lineup.player().mon());
  demand(active != 0, STATE_INVALID, "The active player battler is not in the current party.");

  model.set(Model::RULESET, rulesetId(battle));
  model.set(Model::PLAYER, captureBattler(lineup.player(), active, "Player move references are inconsistent."));
  model.set(Model::MIMICS, captureMimicRestores(lineup, battle.tally().mimicRestores()));
  for (const Name& members : Model::MEMBER_SETS) model.set(members, indexSet(lineup.table(members), party));
  if (const Variant variant = battle.variant(); variant.isSafari())
    model.set(Model::SAFARI, SafariCapture::of(variant.safari().balls(), variant.safariCatchRate(),
                                               variant.baitFactor(), variant.escapeFactor()));
  // A trainer's whole roster is kept with the index of the active one; a wild opponent stands
  // alone and has index 1.
  if (model.isTrainer())
    model.set(Model::ENEMY_PARTY, lineup.enemyParty());
  else
    model.set(Model::ENEMY_MON, lineup.enemy().mon());
  model.set(Model::ENEMY, captureBattler(lineup.enemy(), model.isTrainer() ? lineup.enemyIndex() : 1,
                                         "Enemy move references are inconsistent."));
  carryBattleFields(lineup, model);

  // The roster, the wild monster and the carried fields are still live tables at this point. This
  // copy keeps later turns from changing the record.
  const Result<Table> copy = dataCopy(model);
  demand(static_cast<bool>(copy), STATE_INVALID, "Battle state contains non-serializable runtime data.");
  return Model(*copy);
}

// A battle that was never entered has none of the opening's fields, and an empty queue.
void BattleCheckpoint::restore(Game& game, const CheckpointRecord& record) {
  // The battle is built from a copy, so playing on doesn't alter the record, which can be restored
  // again.
  const Model model(copyOrRaise(record.battle()));
  const Held<BattleState> battle = construct(game, model);
  if (!model.safari().absent()) restoreSafari(*battle.operator->(), model.safari());

  const Table data = game.data();
  const Save save(game.save());
  Lineup lineup = battle->lineup();
  // The player's monster comes from the rebuilt save, not from the battle's part of the record, so
  // battle and party share it.
  const Monster own = save.party().at(model.player().index());
  const Monster other = model.isWild() ? model.enemyMon() : lineup.enemyParty().at(model.enemy().index());
  lineup.player(applyBattler(data, BattleState::makeBattler(data, own, true, save), model.player()));
  lineup.enemy(applyBattler(data, BattleState::makeBattler(data, other, false), model.enemy()));
  battle->tally().mimicRestores(restoreMimicRestores(lineup, model));
  carryBattleFields(model, lineup);
  for (const Name& members : Model::MEMBER_SETS) lineup.set(members, memberSet(model.table(members), save.party()));
  battle->ruleset(Ruleset(Ruleset::allIn(data).get(model.get(Model::RULESET))));
  lineup.sidesAndField(model.table(Model::SIDES), model.table(Model::FIELD));
  battle->syncSides();

  Course course = battle->course();
  course.checkpointOrigin(model.origin());
  course.phase(BattlePhase::MENU);
  course.introText(std::nullopt);
  // What follows the battle can't be stored as data, so the overworld rebuilds it from the origin.
  // The origin is also put back on the course, which lets the restored battle be captured again.
  if (!game.overworld().restoreBattleContinuation(course, model.origin()))
    throw Error("battle continuation reconstruction is unavailable");
  if (!ask(game.face(), "restoreCheckpointBattle"_n, {course}))
    throw Error("game has no battle checkpoint reconstruction path");
  // Last, since the constructors have drawn for their opponents.
  Luck(record.rng()).restoreRng("battle RNG restore is unavailable");
}

}  // namespace kirvane::checkpoints
