// How each kind of battle is built. Nothing here pushes, plays or tells mods anything.
#include "base/Logger.h"
#include "base/Merge.h"
#include "base/Tables.h"
#include "battle/BattleState.h"
#include "battle/TrainerParty.h"
#include "battle/flow/BattleTurn.h"
#include "battle/flow/BattleVoice.h"
#include "battle/flow/Disguise.h"
#include "battle/picture/BattlePictures.h"
#include "core/Data.h"
#include "core/Strings.h"
#include "kirvane/Kirvane.h"

namespace kirvane {

namespace {

// For the Kirvane that makeOldManDemo puts on the player's side when the party has nobody fit.
constexpr int STAND_IN_LEVEL = 5;

// What is wrong with a list of positions in the party, if anything is.
const char* faultOfScope(const Value& positions, const Party& party) {
  const Table scope(positions);
  if (scope.absent()) return "is not a table";
  const int length = scope.length();
  const auto entries = scope.entries();
  // A value that differs from its own integer form, such as 2.5, is not whole.
  const auto isWhole = [](const Value& value) { return value.is(value.integer()); };
  for (const auto& [key, position] : entries)
    if (!isWhole(key) || key.integer() < 1 || key.integer() > length) return "is malformed";
  // The keys are whole and lie from 1 to length by now, so a count equal to length leaves no gap.
  // Keys 1 and 3 with a length of 3 make two entries and are sparse.
  if (length == 0 || std::ssize(entries) != length) return "is empty or sparse";
  // The lookup by position also finds duplicates: in {2, 2} both entries lead to the same key, so
  // one of them does not get its own back.
  for (const auto& [key, position] : entries)
    if (!isWhole(position) || party.at(position.integer()).absent() || positionIn(scope, position) != key.integer())
      return "contains an invalid index";
  return nullptr;
}

// No list means the full party without a word; a faulty one means the full party with a warning.
// Nothing is stored in either case, and playerPartyView then falls back to the save.
void scopeParty(Lineup lineup, const Value& positions, const Party& party) {
  if (positions.absent()) return;
  if (const char* fault = faultOfScope(positions, party))
    return Logger::warn("trainer battle party scope %s; using full party", fault);
  Table members = Table::make();
  // The order of the list becomes the order of battle: {3, 1} puts the third member first.
  for (const Value position : ListOf<Value>(positions)) members.append(party.get(position));
  lineup.playerParty(members);
  // A copy, so that later changes to the caller's list do not reach the battle.
  lineup.playerPartyIndices(Merge::shallowCopy(Table(positions)));
}

// An unknown class throws, as no battle can be built without its trainer. The three rival classes
// take the name kept in the save, or the fallback when that is empty.
Trainer trainerOf(const Table& data, const Save& save, const std::string& oppClass) {
  const Trainer trainer(Data(data).trainers().get(Value(oppClass)));
  if (trainer.absent()) throw Error("unknown trainer class " + oppClass);
  if (oppClass != Trainer::FIRST_RIVAL && oppClass != Trainer::SECOND_RIVAL && oppClass != Trainer::FINAL_RIVAL)
    return trainer;
  const std::string rival = save.player().rival();
  return trainer.named(rival.empty() ? "TULM" : rival);
}

}  // namespace

// Battlers built here get their sprite in the same step. Only takeFirstHealthy hands over the
// save.
Battler BattleState::makeBattler(const Table& data, const Monster& mon, bool isPlayer, const Table& save) {
  Battler battler = Battler::make(data, mon, isPlayer, save);
  battler.sprite(BattlePictures::monsterSprite(data, mon, isPlayer));
  return battler;
}

// Chooses from playerPartyView, so a scoped party must be stored before this runs. With nobody fit
// the battle is marked dead but still returned, and its player side stays empty.
void BattleState::takeFirstHealthy() {
  const Party party = playerPartyView();
  if (const auto position = party.firstHealthy())
    return lineup().player(makeBattler(data(), party.at(*position), true, save()));
  Logger::warn("%s battle with no healthy party; skipping", course().kind());
  course().dead(true);
}

// The kind is set first because the warning in takeFirstHealthy names it.
Held<BattleState> BattleState::newWild(Game& game, const std::string& species, int level, bool hooked) {
  const auto battle = Held<BattleState>::make(game);
  battle->course().kind(BattleKind::WILD);
  battle->takeFirstHealthy();
  battle->meetWild(species, level, hooked);
  return battle;
}

Held<BattleState> BattleState::newDemo(Game& game, const std::string& species, int level,
                                       const std::optional<std::string>& thrower, bool fails) {
  const auto battle = Held<BattleState>::make(game);
  battle->course().kind(BattleKind::WILD);
  // Asked beforehand so that an unfit party neither warns nor marks the demo dead; makeOldManDemo
  // fills the gap.
  if (battle->playerPartyView().firstHealthy()) battle->takeFirstHealthy();
  battle->meetWild(species, level, false);
  battle->makeOldManDemo(thrower, fails);
  return battle;
}

// Puts the enemy in place before its name is read for the intro text.
void BattleState::meetWild(const std::string& species, int level, bool hooked) {
  lineup().enemy(makeBattler(data(), Kirvane::make(data(), species, level), false));
  save().markSeen(species);
  const std::string name = enemy().name();
  course().introText(hooked ? romText("_HookedOneAttacksText", "The hooked\n%s\nattacked!", {name})
                            : voice().appearedText(name));
}

Held<BattleState> BattleState::newTrainer(Game& game, const std::string& oppClass, int partyIndex,
                                          const Value& playerPartyIndices) {
  const auto battle = Held<BattleState>::make(game);
  const Table data = battle->data();
  Save save = battle->save();
  Lineup lineup = battle->lineup();
  battle->course().kind(BattleKind::TRAINER);
  lineup.oppClass(oppClass);
  lineup.partyIndex(partyIndex);
  // Must precede takeFirstHealthy, or the first fighter would come from the full party.
  scopeParty(lineup, playerPartyIndices, save.party());

  const Trainer trainer = trainerOf(data, save, oppClass);
  lineup.trainer(trainer);
  lineup.enemyAIMods(trainer.aiMods());
  lineup.enemyParty(buildTrainerParty(data, trainer, oppClass, partyIndex));
  // Positions count from 1 and must agree with the enemy taken from the party below.
  lineup.enemyIndex(1);
  battle->takeFirstHealthy();
  lineup.enemy(makeBattler(data, lineup.enemyParty().at(1), false));
  lineup.aiUses(battle->turn().aiUsesFor());
  save.markSeen(lineup.enemy().mon().species());
  battle->scenery().trainerPic(BattlePictures::trainerSprite(data, trainer, oppClass, partyIndex));
  battle->course().introText(Strings::get("%s wants\nto fight!", trainer.name()));
  return battle;
}

// Builds no battlers. The flag makes the constructor accept data without a type chart and start in
// the online menu.
Held<BattleState> BattleState::newPresentation(Game& game) {
  return Held<BattleState>::make(game, true);
}

// A mod that takes this over replaces all of it, the variant flag and the disguise alike.
void BattleState::makeGhost() {
  if (byMod("makeGhost"_n)) return;
  variant().ghost(true);
  disguise().putOn();
}

void BattleState::makeUnveiledGhost() {
  if (byMod("makeUnveiledGhost"_n)) return;
  variant().scopeReveal(true);
  disguise().putOn();
}

void BattleState::makeOldManDemo(const std::optional<std::string>& thrower, bool fails) {
  // Without a thrower the old man's name is used. The last argument is true for one thrower alone,
  // and an absent one does not match it.
  variant().demo(thrower.value_or(Strings::get("OLD MAN")), fails, thrower == "PROF.TOBRIN");
  if (!player().absent()) return;
  // The player may own nobody yet. This one is never seen.
  course().dead(false);
  // Borrows the enemy's species, so meetWild must have run before.
  lineup().player(makeBattler(data(), Kirvane::make(data(), enemy().mon().species(), STAND_IN_LEVEL), true));
}

// Needs the enemy in place: the catch rate starts from its species, while both factors start at 0.
void BattleState::makeSafari(const Table& safariGame) {
  if (byMod("makeSafari"_n, safariGame)) return;
  Variant is = variant();
  is.safari(safariGame);
  is.safariCatchRate(enemy().def().catchRate());
  is.baitFactor(0);
  is.escapeFactor(0);
}

}  // namespace kirvane
