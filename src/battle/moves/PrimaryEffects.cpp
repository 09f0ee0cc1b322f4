// The effects that are all there is to a move without power.
#include "battle/moves/MoveEffectContext.h"
#include "battle/moves/MoveEffects.h"
#include "battle/picture/BattlePictures.h"
#include "core/RomText.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace primary {
namespace {

using Use = const MoveEffectContext&;
using Handler = std::function<EffectResult(Use)>;

// The nap is the sleep that REST brings, the longest disable is the upper end of a draw from 1,
// and the borrowed PP goes to each move that a transformed user copies.
constexpr int NAP_LENGTH = 2, LONGEST_DISABLE = 8, BORROWED_PP = 5;

// Aims at the user and passes false for `fromEnemy`, so the user's own mist or substitute does not
// stop the rise.
Handler statUp(BattleStat stat, int delta) {
  return [=](Use use) { return MoveEffects::changeStage(use.basics(), use.user(), stat, delta, false); };
}

// Takes the size of the drop as a positive number and negates it here: statDown(defense, 2) shifts
// the stage by -2 and reads as "greatly fell".
Handler statDown(BattleStat stat, int delta) {
  return [=](Use use) { return MoveEffects::changeStage(use.basics(), use.target(), stat, -delta, true); };
}

Handler statusMove(const char* status) {
  return [=](Use use) {
    const MoveDef move = use.move();
    // TOXIC shares its effect with other poisoning moves, so only the move's id can set the flag
    // that tells it apart.
    const Infliction how =
        Infliction::make({.source = move.id(), .moveType = move.type(), .toxic = move.id() == "TOXIC"});
    const BattleLines lines = Status::inflict(use.basics(), use.target(), status, how);
    // No lines back from inflict() means that nothing was inflicted, and that becomes the move's
    // failure.
    return lines.empty() ? use.failure() : EffectResult{lines};
  };
}

// What the user keeps for as long as it is out, and cannot have twice.
Handler lasting(bool (Battler::*has)() const, void (Battler::*give)(bool), const char* label, const char* fallback) {
  // Getter and setter are overloads of one name on Battler. The two parameter types pick the right
  // one, which is why callers pass the same name twice.
  return [=](Use use) {
    Battler user = use.user();
    if ((user.*has)()) return use.failure();
    (user.*give)(true);
    return EffectResult::saying(use.lineOn(user, label, fallback));
  };
}

// Here a substitute blocks the confusion, whereas the side effect of a damaging move passes true
// and goes through it.
EffectResult muddle(Use use) {
  return MoveEffects::confuse(use, false);
}

EffectResult seed(Use use) {
  Battler target = use.target();
  // Grass types cannot be seeded, and a second seed on the same target fails. A substitute is not
  // asked about.
  if (target.leechSeeded() || target.hasType("GRASS")) return use.failure();
  target.leechSeeded(true);
  return EffectResult::saying(use.lineOn(target, "_GetsSeededText", "%s\nwas seeded!"));
}

EffectResult heal(Use use) {
  Battler user = use.user();
  Monster mon = user.mon();
  // Full health makes the move fail before REST is told apart, so REST at full health brings no
  // sleep and cures nothing.
  if (mon.hp() >= mon.maxHp()) return use.failure();
  if (use.move().id() != "REST") {
    // Half is rounded down: a maximum of 101 gives 50.
    mon.changeHp(mon.maxHp() / 2);
    return EffectResult::saying(use.lineOn(user, "_RecoversText", "%s\nregained health!"));
  }
  mon.hp(mon.maxHp());
  // The old status has to go before the sleep is set, since a cure afterwards would end the nap at
  // once. The turns are set last and give the nap its fixed length.
  Status::cure(user);
  mon.status(Status::SLEEP);
  user.sleepTurns(NAP_LENGTH);
  return EffectResult::saying(use.lineOn(user, "_NapsText", "%s\nstarted sleeping!"));
}

// Clears the volatile state of both sides but cures the lasting status of the target alone, so a
// poisoned user stays poisoned.
EffectResult haze(Use use) {
  for (Battler battler : {use.user(), use.target()}) {
    // Each battler gets a new, empty table of stages, so the two never share one.
    battler.stages(StatStages(Table::make()));
    battler.confusedTurns({});
    battler.leechSeeded(false);
    battler.toxicCounter({});
    battler.reflect(false);
    battler.lightScreen(false);
    battler.mist(false);
    battler.focusEnergy(false);
    battler.disabledSlot({});
    battler.disabledTurns({});
    battler.xAccuracy(false);
    battler.badgeExtraBoosts({});
    battler.hazeStatReset(true);
  }
  Battler target = use.target();
  // The status must be read before the cure below wipes it. A target that was asleep or frozen is
  // freed but marked to skip its move.
  const auto status = target.mon().status();
  if (status == Status::SLEEP || status == Status::FREEZE) target.skipMove(true);
  Status::cure(target);
  return EffectResult::saying(romText(use.data(), "_HazeClearsAllText", "All STATUS changes\nare eliminated!"));
}

EffectResult substitute(Use use) {
  Battler user = use.user();
  if (user.substituteHP())
    return EffectResult::refusal(use.lineOn(user, "_DollStandsAlreadyText", "%s\nhas a SUBSTITUTE!"));
  // The price is a quarter of the maximum, rounded down, and the user must have more than that
  // left. With a maximum of 100, the price is 25: 26 HP is enough and 25 is refused.
  const int cost = user.mon().maxHp() / 4;
  if (user.mon().hp() <= cost)
    return EffectResult::refusal(romText(use.data(), "_TooWeakForDollText", "Too weak to make\na SUBSTITUTE!"));
  user.mon().changeHp(-cost);
  // The extra point keeps the doll's HP above zero even when the price rounds to 0. That matters
  // because a substitute counts as present only while this value is not zero.
  user.substituteHP(cost + 1);
  return EffectResult::saying(romText(use.data(), "_DollAppearsText", "It created a\nSUBSTITUTE!"));
}

void takeOnTypes(Use use) {
  const Table types = use.target().curTypes();
  // Builds a new list from the first two types instead of handing over the target's own, so a
  // later change to one battler's list leaves the other's alone.
  use.user().curTypes(Table::list({types.get(1), types.get(2)}));
}

EffectResult conversion(Use use) {
  // The only way to fail is a target that is out of reach. Otherwise the user takes the target's
  // types, and the line names the target.
  if (use.target().invulnerable()) return use.failure();
  takeOnTypes(use);
  return EffectResult::saying(use.lineOn(use.target(), "_TakesOnTypesText", "Converted type to\n%s's!"));
}

// Copies species, types, four stats, stages and moves from the target into new tables. The user's
// monster itself is not written to, so its HP, status and own moves remain.
EffectResult takeOnShape(Use use) {
  Battler user = use.user();
  const Battler target = use.target();
  const std::string species = target.mon().species();
  if (const Value picture = BattlePictures::speciesSprite(use.data(), species, user.isPlayer()); !picture.absent())
    user.sprite(picture);
  user.transformedSpecies(species);
  takeOnTypes(use);

  StatBlock stats(Table::make());
  for (const Stat stat : {Stat::attack, Stat::defense, Stat::speed, Stat::special})
    stats.put(stat, target.curStats()[stat]);
  // HP is the one stat not borrowed: the block keeps the user's own maximum.
  stats.put(Stat::hp, user.mon().maxHp());
  user.curStats(stats);

  StatStages stages(Table::make());
  for (const auto& [stat, stage] : target.stages().entries()) stages.set(stat, stage);
  user.stages(stages);

  Table moves = Table::make();
  for (const MoveSlot& known : target.curMoves()) {
    // Each copied move starts with the borrowed PP, whatever the target has left, and is marked as
    // mimicked.
    MoveSlot copy = MoveSlot::make(known.id(), BORROWED_PP);
    copy.mimic(true);
    moves.append(copy);
  }
  user.curMoves(moves);
  return EffectResult::saying(
      romText(use.data(), "_TakesOnShapeText", "%s\ntransformed into\n%s!", {user.displayName(), target.name()}));
}

EffectResult disable(Use use) {
  Battler target = use.target();
  const ListOf<MoveSlot> moves = target.curMoves();
  // Holds slot numbers counted from 1, leaving out moves without PP. With PP of 10, 0 and 5 it is
  // {1, 3}, and a draw of 2 below picks slot 3.
  std::vector<int> usable;
  for (int slot = 1; slot <= moves.length(); slot++)
    if (moves.at(slot).pp() > 0) usable.push_back(slot);
  // Fails before anything is drawn, so a failed attempt uses up no random numbers here.
  if (target.disabledSlot() || usable.empty()) return use.failure();
  const int slot = usable[use.rng()(1, std::ssize(usable)) - 1];
  target.disabledSlot(slot);
  target.disabledTurns(use.rng()(1, LONGEST_DISABLE));
  return EffectResult::saying(monsterAndMoveLine(use.data(), "_GetsDisabledText", "%s's\n%s was\ndisabled!", "TARGET",
                                                 target.displayName(),
                                                 MoveDef::nameIn(use.data(), moves.at(slot).id())));
}

EffectResult splash(Use use) {
  // Doing nothing is this move's success, so it returns a line and not a failure.
  return EffectResult::saying(romText(use.data(), "_NothingComesOfItText", "No effect!"));
}

}  // namespace
}  // namespace primary

void MoveEffects::addPrimary(BuiltInRecords& records) {
  using namespace primary;
  using enum BattleStat;
  // Wraps each handler as a primary record. Moves aimed at the target pass MAY_MISS, and the
  // others leave the accuracy value absent.
  const auto add = [&](const char* effect, Handler handler, const Value& accuracyChecked = {}) {
    records.add(effect, EffectRecord::make(EffectRecord::PRIMARY, {{EffectRecord::RUN, asRun(std::move(handler))},
                                                                   {EffectRecord::ACCURACY_CHECKED, accuracyChecked}}));
  };
  constexpr bool MAY_MISS = true;
  add("ATTACK_UP1_EFFECT", statUp(attack, 1));
  add("ATTACK_UP2_EFFECT", statUp(attack, 2));
  add("DEFENSE_UP1_EFFECT", statUp(defense, 1));
  add("DEFENSE_UP2_EFFECT", statUp(defense, 2));
  add("SPEED_UP2_EFFECT", statUp(speed, 2));
  add("SPECIAL_UP1_EFFECT", statUp(special, 1));
  add("SPECIAL_UP2_EFFECT", statUp(special, 2));
  add("EVASION_UP1_EFFECT", statUp(evasion, 1));
  add("ATTACK_DOWN1_EFFECT", statDown(attack, 1), MAY_MISS);
  add("DEFENSE_DOWN1_EFFECT", statDown(defense, 1), MAY_MISS);
  add("DEFENSE_DOWN2_EFFECT", statDown(defense, 2), MAY_MISS);
  add("SPEED_DOWN1_EFFECT", statDown(speed, 1), MAY_MISS);
  add("ACCURACY_DOWN1_EFFECT", statDown(accuracy, 1), MAY_MISS);
  add("SLEEP_EFFECT", statusMove(Status::SLEEP), MAY_MISS);
  add("POISON_EFFECT", statusMove(Status::POISON), MAY_MISS);
  add("PARALYZE_EFFECT", statusMove(Status::PARALYSIS), MAY_MISS);
  add("CONFUSION_EFFECT", muddle, MAY_MISS);
  add("LEECH_SEED_EFFECT", seed, MAY_MISS);
  add("HEAL_EFFECT", heal);
  add("LIGHT_SCREEN_EFFECT", lasting(&Battler::lightScreen, &Battler::lightScreen, "_LightScreenRisesText",
                                     "%s's\nprotected against\nspecial attacks!"));
  add("REFLECT_EFFECT", lasting(&Battler::reflect, &Battler::reflect, "_ReflectRisesText", "%s\ngained armor!"));
  add("MIST_EFFECT", lasting(&Battler::mist, &Battler::mist, "_MistRisesText", "%s's\nshrouded in mist!"));
  add("FOCUS_ENERGY_EFFECT",
      lasting(&Battler::focusEnergy, &Battler::focusEnergy, "_FocusesText", "%s's\ngetting pumped!"));
  add("HAZE_EFFECT", haze);
  add("SUBSTITUTE_EFFECT", substitute);
  add("CONVERSION_EFFECT", conversion);
  add("TRANSFORM_EFFECT", takeOnShape);
  add("DISABLE_EFFECT", disable, MAY_MISS);
  add("SPLASH_EFFECT", splash);
}

}  // namespace kirvane
