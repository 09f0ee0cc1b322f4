/*
 * Carries out the moves that need more than a plain hit: stored and delayed damage, knockouts,
 * blows by the whole party, healing, switching and flight. The table at the end ties each effect's
 * name to its handler, which gets the use of the move and reports through the battle whether it
 * worked. Handlers keep nothing themselves; what has to outlast the turn, as for bide and
 * futureSight, goes into the user's Volatile state. Damage goes through dealWith, and both ways
 * out of a wild battle go through breakOff.
 */
#include "base/Tables.h"
#include "battle/gen2/moves/Handlers.h"
#include "battle/gen2/moves/Transformation.h"
#include "battle/gen2/rules/Effects.h"
#include "battle/gen2/rules/Hits.h"
#include "battle/gen2/rules/Statuses.h"
#include "battle/gen2/turn/Switching.h"
#include "core/Strings.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

// The cap for bide is the largest value that 16 bits hold.
constexpr int MOST_BIDE_DAMAGE = 65535, REST_TURNS = 3;

void dealWith(const HandledMove& use, int damage) {
  Hits(use.battle).dealDamage(use.user, use.target, damage, {use.move, use.id});
}

void bide(const HandledMove& use) {
  const Volatile state = use.own();
  // The first use draws 2 or 3 turns and falls through to the message at the end, as do the later
  // uses until the turns run out.
  if (!state.bideTurns().present()) {
    state.bideTurns() = 2 + use.battle.dice().below(2);
    state.bideStored() = 0;
    state.bideMove() = use.id;
  } else if (state.bideTurns().runsOut()) {
    // The sum is doubled and read before endBide closes the state that holds it. If nothing was
    // stored, the move fails, though the energy has been announced.
    const int damage = std::min(2 * state.bideStored().value(), MOST_BIDE_DAMAGE);
    state.endBide();
    use.battle.sayOf(use.user, " unleashed energy!");
    return damage > 0 ? dealWith(use, damage) : use.battle.fail();
  }
  use.battle.sayOf(use.user, " is storing energy!");
}

void takeShape(const HandledMove& use) {
  if (use.own().transformed() || use.theirs().substitute().positive()) return use.battle.fail();
  // Name and species are copied before the change, since the event has to tell what the user was
  // before.
  const std::string name = Battle::monName(use.user), from = use.user.species(), into = use.target.species();
  Transformation::begin(use.user, use.target, use.battle.typeList(use.target));
  use.battle.say(name + " TRANSFORMED into " + (into.empty() ? "?" : Data(use.battle.data()).speciesName(into)) + "!");
  use.battle.tell(BattleEvent::TRANSFORM, use.user, {{"mon"_n, use.user}, {"species"_n, into}, {"from"_n, from}});
}

void futureSight(const HandledMove& use) {
  const Volatile state = use.own();
  if (state.futureSight().present()) return use.battle.fail();
  // The damage is worked out now, at least 1, and kept until the attack lands. The state records
  // the side it is aimed at, not the monster.
  state.futureSightDamage() =
      std::max(1, Damage::calc(Hits(use.battle).plainOptions(use.user, use.target, use.move)).damage);
  state.futureSight() = Effects::FUTURE_SIGHT_TURNS;
  state.futureSightSide() = wordOf(use.battle.sideOf(use.target));
  use.battle.sayOf(use.user, " foresaw an attack!");
}

void knockOut(const HandledMove& use) {
  // No accuracy at all means that the target can't be affected, which is reported differently from
  // a miss.
  const auto accuracy = Effects::ohkoAccuracy(use.move.accuracy(), use.user.level(), use.target.level());
  if (!accuracy) return use.battle.noEffectOn(use.target);
  if (!use.hits(accuracy)) return use.battle.miss(use.user);
  // The damage is just what the target has left, so no formula is needed.
  dealWith(use, use.target.hpOr(1));
  use.battle.say("It's a one-hit KO!");
}

// Each fit member strikes with its species' attack against the target's species' defence, without types or stages.
void beatUp(const HandledMove& use) {
  Battle& battle = use.battle;
  std::vector<Monster> gang = recordsOf<Monster>(battle.party(use.camp()));
  // Fainted members and those with a status sit out; with none left the move fails.
  std::erase_if(gang, [](const Monster& member) { return member.isFainted() || member.status(); });
  if (gang.empty()) return battle.fail();
  const int defense = battle.speciesDef(use.target).baseStats().defense();
  int landed = 0;
  for (const Monster& member : gang) {
    // Tested before each blow, so the count at the end holds only blows that were dealt.
    if (use.target.isFainted()) break;
    const int attack = battle.speciesDef(member).baseStats().attack();
    const DamageInfo hit = Damage::calc({.level = member.level(),
                                         .power = use.move.power(),
                                         .attacker = {attack, attack},
                                         .defender = {defense, defense},
                                         .dice = battle.dice()});
    battle.sayOf(member, "'s attack!");
    dealWith(use, std::max(hit.damage, 1));
    landed++;
  }
  battle.say(Strings::get("Hit %d times!", landed));
}

// Heals by eighths of the full HP. The refusal at full HP comes first, so a monster that needs no
// healing doesn't fall asleep either.
void regain(const HandledMove& use, int eighths, bool resting = false) {
  const int most = amountOf(use.user.maxHpOr(1));
  if (use.user.hp() >= most) return use.battle.refuse(Battle::monName(use.user) + "'s HP is full!");
  if (resting)
    Statuses(use.battle)
        .fallAsleep(use.user, REST_TURNS, use.user.status() ? " fell asleep and became healthy!" : " went to sleep!");
  Hits(use.battle).heal(use.user, Effects::part(most * eighths, 8));
  use.battle.sayOf(use.user, " regained health!");
}

void recover(const HandledMove& use) {
  const bool resting = use.id == knownMoves::REST;
  // Eight eighths restore everything, four restore half.
  regain(use, resting ? 8 : 4, resting);
}

template <int favouredTime>
void bask(const HandledMove& use) {
  const BattleFields facts = use.battle.fields();
  // The three moves that share this differ only in the time of day that favours them; weather
  // counts too.
  regain(use, Effects::timeBasedHealEighths(facts.weather().value(), favouredTime, facts.timeOfDay().raw()));
}

void batonPass(const HandledMove& use) {
  const std::vector<int> bench = use.battle.bench(use.camp());
  // Nobody is asked: the first on the bench comes in.
  bench.empty() ? use.battle.fail() : Switching(use.battle).passBaton(use.camp(), bench.front());
}

bool mustBeFought(const Battle& battle) {
  return battle.battleType() == Battle::BATTLETYPE_FORCESHINY || battle.battleType() == Battle::BATTLETYPE_TRAP;
}

// Ends a wild battle, which the lower level may fail to do.
void breakOff(const HandledMove& use, const Monster& leaver, const char* tail) {
  const int own = amountOf(use.user.level()), other = amountOf(use.target.level());
  // At levels 20 against 40 the roll is below 61 and fails under 10. A user of at least the
  // target's level gets away without a roll, and against a target below level 4 the quotient is 0,
  // so it can't fail.
  if (own < other && use.battle.rollBelow(std::min(256, own + other + 1)) < other / 4) return use.battle.fail();
  use.battle.endBattle(battleOutcome::FLED);
  use.battle.fields().forcedSwitch() = true;
  use.battle.tell(BattleEvent::RUN, leaver, {{"text"_n, Battle::monName(leaver) + tail}});
}

void forceSwitch(const HandledMove& use) {
  Battle& battle = use.battle;
  if (mustBeFought(battle) || !use.hits()) return battle.fail();
  if (battle.wild())
    return breakOff(use, use.target, use.id == knownMoves::ROAR ? " fled in fear!" : " was blown away!");
  const Camp other = battle.sideOf(use.target);
  const std::vector<int> bench = battle.bench(other);
  // Against a trainer it works only for the side that moves second, and only if someone is there
  // to come in; who it is gets drawn by lot.
  if (battle.fields().firstMover().is(wordOf(use.camp())) || bench.empty()) return battle.fail();
  Switching(battle).dragOut(other, bench[battle.dice().below(bench.size())]);
  battle.fields().forcedSwitch() = true;
}

void teleport(const HandledMove& use) {
  // A target that holds the user trapped also prevents this, and outside wild battles it fails
  // outright.
  if (mustBeFought(use.battle) || use.theirs().trapsTarget() || !use.battle.wild()) return use.battle.fail();
  breakOff(use, use.user, " fled from battle!");
}

constexpr EffectHandler ACTION_HANDLERS[] = {{"EFFECT_BIDE", bide},
                                             {"EFFECT_TRANSFORM", takeShape},
                                             {"EFFECT_FUTURE_SIGHT", futureSight},
                                             {"EFFECT_OHKO", knockOut},
                                             {"EFFECT_BEAT_UP", beatUp},
                                             {"EFFECT_HEAL", recover},
                                             {"EFFECT_MORNING_SUN", bask<0>},
                                             {"EFFECT_SYNTHESIS", bask<1>},
                                             {"EFFECT_MOONLIGHT", bask<2>},
                                             {"EFFECT_BATON_PASS", batonPass},
                                             {"EFFECT_FORCE_SWITCH", forceSwitch},
                                             {"EFFECT_TELEPORT", teleport}};

}  // namespace

std::span<const EffectHandler> actionHandlers() {
  return ACTION_HANDLERS;
}

}  // namespace kirvane::gen2
