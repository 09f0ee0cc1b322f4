// What a mod's effect can call on its context, with a dot: ctx.damage(ctx.target, 10).
#include "base/BoundForMods.h"
#include "battle/BattleState.h"
#include "battle/flow/BattleRules.h"
#include "battle/moves/BattleMoves.h"
#include "battle/moves/MoveEffectContext.h"
#include "battle/moves/MoveEffects.h"
#include "battle/queue/BattleQueue.h"
#include "kirvane/rules/Damage.h"
#include "kirvane/rules/Status.h"

namespace kirvane {

namespace {

using Context = const MoveEffectContext&;
using Arguments = const Values&;

// Tells a battler by its having a mon, so that a wrong argument from a mod raises an Error naming
// the value instead of going further into the battle code.
Battler battlerIn(const Value& given) {
  const Battler battler(given);
  if (battler.mon().absent()) throw Error("a battler is expected, not " + given.shown());
  return battler;
}

Values sayForMod(Context context, Arguments given) {
  context.say(given[0].shown());
  return {};
}

Values changeStageForMod(Context context, Arguments given) {
  const auto stat = StatStages::named(given[1].text());
  if (!stat) throw Error("no stage is called " + given[1].shown());
  // Takes the battler, the stage's name, the change and a flag. The answer is an EffectResult's
  // list with its `failed`, so a mod can return it from `run` as it is.
  return {MoveEffects::changeStage(context.basics(), battlerIn(given[0]), *stat, given[2].integer(), given[3].truthy())
              .list()};
}

Values inflictForMod(Context context, Arguments given) {
  if (given[1].kind() != Kind::text) throw Error("a status is expected, not " + given[1].shown());
  const BattleLines lines =
      Status::inflict(context.basics(), battlerIn(given[0]), given[1].text(), Infliction(given[2]));
  // No lines give an empty list, which fromList() counts as failed. With lines, `failed` is set to
  // false, so their wording is not judged.
  return {lines.empty() ? Table::make() : EffectResult{lines}.list()};
}

struct ContextOperation {
  std::string_view name;
  Values (*run)(Context, Arguments);
};

// The arguments here start after the context: given[0] is the first one the mod wrote in the
// brackets. The search is by name, so the order of entries does not matter.
constexpr ContextOperation CONTEXT_OPERATIONS[] = {
    {"displayName", [](Context, Arguments given) { return Values{battlerIn(given[0]).displayName()}; }},
    {"say", sayForMod},
    {"sayNext", sayForMod},
    {"anim",
     [](Context context, Arguments given) {
       // Leaving out the side means the user's; an explicit false means the enemy's.
       const bool isPlayer = given[1].absent() ? context.user().isPlayer() : given[1].truthy();
       return Values{context.queue().animNext(given[0].text(), isPlayer)};
     }},
    {"drain",
     [](Context context, Arguments) {
       context.queue().drainNext();
       return Values{};
     }},
    {"damage",
     [](Context context, Arguments given) {
       // A value from which no Blow can be made falls back to the damage of a default Blow.
       return Values{context.damage(battlerIn(given[0]), Blow::fromAnswer({given[1]}).value_or(Blow{}).damage)};
     }},
    {"inflict", inflictForMod},
    {"cure",
     [](Context, Arguments given) {
       Status::cure(battlerIn(given[0]));
       return Values{};
     }},
    {"changeStage", changeStageForMod},
    {"computeDamage",
     [](Context context, Arguments given) {
       BattleRules& rules = context.battle().rules();
       return rules.computeDamage(context.user(), context.target(), context.move(), DamageOptions(given[0])).answer();
     }},
    {"accuracyRoll", [](Context context, Arguments) { return Values{context.accuracyRoll()}; }},
    {"callMove",
     [](Context context, Arguments given) {
       context.battle().moves().callMove(context.user(), context.target(), given[0].shown());
       return Values{};
     }},
    {"side", [](Context context, Arguments given) { return Values{context.battle().sideOf(Battler(given[0]))}; }},
};

// Each is made when a mod first asks a context for it: our own effects need none.
Values operationNamed(const Values& given) {
  const auto* found = std::ranges::find(CONTEXT_OPERATIONS, given[1].text(), &ContextOperation::name);
  // An unknown name answers nothing, so a mod that reads a field not set gets no error.
  if (found == std::end(CONTEXT_OPERATIONS)) return {};
  // Keeping the pointer is sound because the table of operations lasts as long as the program.
  const Function bound = boundForMods(given[0], [found](const Values& all) {
    return found->run(MoveEffectContext(all[0]), Values(all.begin() + 1, all.end()));
  });
  // Stored in the context under its name, so the next use finds it there and `__index` is not
  // asked again.
  Table(given[0]).set(given[1], bound);
  return {bound};
}

}  // namespace

Table MoveEffectContext::operations() {
  // One lookup table for each thread, shared by the contexts made on it; the operations themselves
  // are stored in each context.
  static thread_local const Table lookup = Table::make({{"__index"_n, Function(operationNamed)}});
  return lookup;
}

}  // namespace kirvane
