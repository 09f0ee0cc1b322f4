// The verbs that start a battle and wait for its end.
#include "base/Logger.h"
#include "battle/BattleState.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "core/GameVersion.h"
#include "core/StateStack.h"
#include "map/Overworld.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"
#include "script/verbs/TextVerbs.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// Turns script rows into battles: builds one, puts it on screen, holds the script until it is over
// and leaves the result for later rows. Wild, static and rival fights all pass through
// startBattle, which ends in noteResult; that writes lastBattleResult and the answer that
// conditional rows test. A last line for the opponent has to be saved before the battle row,
// because startBattle takes it while setting the battle up. The demo shares only the waiting and
// leaves no result.
constexpr const char* DEMO_SPECIES = "NIBBIN";
constexpr int DEMO_LEVEL = 5;

// Which party the third edition's rival brings, by the one that the shared scripts name.
struct CorselRival {
  std::string_view oppClass;
  // The script's number is compared with base; party is the one that goes to the battle.
  int base, party;
  bool byStarter;                      // his starter, from 1 to 3, is added to the party
  // Zero in upgradeFrom means that the row changes nothing.
  int upgradeFrom = 0, upgradeTo = 0;  // of that starter, when he is beaten
};
// With byStarter the party is the row's number plus the starter: for the second rival, base 4 and
// starter 3 give 1 + 3 = 4, base 7 gives 4 + 3 = 7, and base 10 gives 7 + 3 = 10.
constexpr CorselRival CORSEL_RIVALS[] = {
    {Trainer::FIRST_RIVAL, 4, 2, false, 2, 1}, {Trainer::FIRST_RIVAL, 7, 3, false},
    {Trainer::SECOND_RIVAL, 1, 1, false},      {Trainer::SECOND_RIVAL, 4, 1, true},
    {Trainer::SECOND_RIVAL, 7, 4, true},       {Trainer::SECOND_RIVAL, 10, 7, true},
    {Trainer::FINAL_RIVAL, 1, 0, true}};

void pushBattle(ScriptContext ctx, Table battle) {
  if (Overworld* overworld = ctx.overworld()) return overworld->pushBattle(battle);
  Logger::warn("pushBattle: no overworld:pushBattle, skipping the transition wipe");
  ctx.game().stack().push(battle);
}

std::string fightOut(const ScriptContext& ctx, const Table& battle) {
  const auto begin = [&](const Function& done) {
    // The finish handler is set before the battle is pushed, so its end cannot be missed.
    Course(battle).onFinish(done);
    pushBattle(ctx, battle);
  };
  return ctx.runner().await(begin)[0].text();
}

// What follows a win on the map waits for the script's own last words.
void noteResult(ScriptContext ctx, const std::string& result, const Table& battle) {
  ctx.set("lastBattleResult"_n, result);
  ctx.answer(result == BattleResult::WIN);
  if (!ctx.overworld()) return;
  // Any result but a win is handled at once, ahead of the script's remaining rows.
  if (result != BattleResult::WIN) return ctx.overworld()->afterBattle(result, battle);
  // The overworld is looked up again when this runs, as it may be gone by then; the bound battle
  // arrives as the first value.
  ctx.ensure("afterScript"_n).append(boundTo(battle, [world = ctx.overworld()->face()](const Values& given) {
    if (auto* overworld = objectOf<Overworld>(world)) overworld->afterBattle(BattleResult::WIN, Table(given[0]));
    return Values{};
  }));
}

void startBattle(ScriptContext ctx, std::string kind, std::string opponent, Value number) {
  // A resumed battle brings its result along, so it is only recorded and no second one is started.
  if (const Table resumed(ctx.take("resumeBattle"_n)); !resumed.absent())
    return noteResult(ctx, resumed.get("result"_n).text(), resumed.table("battle"_n));
  // The number is a level for a wild battle and a party for a trainer; without one it is 1.
  const Held<BattleState> battle = kind == BattleKind::WILD
                                       ? BattleState::newWild(ctx.game(), opponent, number.integer(1))
                                       : BattleState::newTrainer(ctx.game(), opponent, number.integer(1));
  // The closing text and the checkpoint origin must be on the course before fightOut pushes the
  // battle.
  battle->course().endBattleText(ctx.take("endBattleText"_n));
  const Table origin = ctx.runner().battleCheckpointOrigin(battle.face());
  battle->course().checkpointOrigin(origin);
  if (!origin.absent()) ctx.runner().face().set("checkpointBattle"_n, battle.face());
  noteResult(ctx, fightOut(ctx, battle.face()), battle.face());
}

void saveEndBattleText(ScriptContext ctx, Value text) {
  ctx.set("endBattleText"_n, TextBox::substitute(ctx.game(), resolveText(ctx, text)));
}

void staticBattle(ScriptContext ctx, std::string species, Value level, Value beatFlag) {
  startBattle(ctx, BattleKind::WILD, species, level);
  // After a loss the flag stays unset and the object stays on the map, so it can be fought again;
  // every other result removes it.
  if (ctx.get("lastBattleResult"_n).is(BattleResult::LOSE)) return;
  if (beatFlag.truthy()) Flags::set(ctx.save(), beatFlag.text());
  if (const Overworld* overworld = ctx.overworld())
    Commands::hideObject(ctx, overworld->map().id(), ctx.npc().def().get("name"_n));
}

// The first flag found set decides. With the built-in table and EVENT_PARTNER_IS_SPRIGGLE set, a
// base party of 4 becomes 4 + 2 = 6; with no flag set it stays 4.
int counterpickOffset(const ScriptContext& ctx, Table offsets) {
  if (offsets.absent()) offsets = Data(ctx.data()).field().table("starterCounterpicks"_n);
  if (offsets.absent()) offsets = Table::make({{"EVENT_PARTNER_IS_RIPPLIN"_n, 1}, {"EVENT_PARTNER_IS_SPRIGGLE"_n, 2}});
  for (const auto& [flag, offset] : offsets.entries())
    if (Flags::get(ctx.save(), flag.text())) return offset.integer();
  return 0;
}

void rivalBattle(ScriptContext ctx, std::string oppClass, int baseParty, Table offsets) {
  constexpr Name STARTER = "rivalStarter"_n;
  const auto starter = [&] { return ctx.save().get(STARTER).integer(1); };
  for (const CorselRival& row : CORSEL_RIVALS) {
    // In other editions no row matches, and the loop falls through to the counterpick below.
    if (!GameVersion::isCorsel() || row.oppClass != oppClass || row.base != baseParty) continue;
    startBattle(ctx, BattleKind::TRAINER, oppClass, row.party + (row.byStarter ? 1.0 * starter() : 0));
    // The answer was just set by startBattle, so it tells whether this fight was won. The upgrade
    // comes afterwards, so it first counts in the next one.
    if (row.upgradeFrom && ctx.lastCheck() && starter() == row.upgradeFrom) ctx.save().set(STARTER, row.upgradeTo);
    return;
  }
  startBattle(ctx, BattleKind::TRAINER, oppClass, 1.0 * baseParty + counterpickOffset(ctx, offsets));
}

void oldManDemo(ScriptContext ctx, std::string outcome) {
  const Table wild = Data(ctx.data()).field().table("oldManBattle"_n);
  const Held<BattleState> battle =
      BattleState::newDemo(ctx.game(), wild.get("species"_n).text(DEMO_SPECIES),
                           wild.get("level"_n).integer(DEMO_LEVEL), std::nullopt, outcome == "fail");
  fightOut(ctx, battle.face());
}

}  // namespace

void addBattleVerbs(VerbList& verbs) {
  verbs.add("pushBattle"_n, pushBattle);
  verbs.add("start_battle"_n, startBattle, VerbList::foreground);
  verbs.add("save_end_battle_text"_n, saveEndBattleText);
  verbs.add("static_battle"_n, staticBattle, VerbList::foreground);
  verbs.add("rival_battle"_n, rivalBattle, VerbList::foreground);
  verbs.add("old_man_demo"_n, oldManDemo, VerbList::foreground);
}

}  // namespace kirvane
