// The verbs that jump, test, remember and wait.
#include <algorithm>

#include "core/Flags.h"
#include "core/ModField.h"
#include "map/Overworld.h"
#include "script/Commands.h"
#include "script/ScriptRunner.h"

namespace kirvane {

namespace {

// Steers a script: jumps, tests, writes to the save, and pauses. Tests leave their answer in the
// context and the conditional jumps read it from there, so a test must run before its jump, with
// no other answering verb in between. A jump hands back its target, or an empty value to go on
// with the next row. Names that denote a mod's field are resolved against the script's own modId,
// and refused when there is none.
std::optional<ModField> modField(const ScriptContext& ctx, const Value& name) {
  const auto field = ModField::named(name, ctx.source().get("modId"_n));
  if (field && !field->mod.truthy()) throw Error("'mod:' fields need a mod-owned script");
  return field;
}

// Gives a test that can be asked again and again, which waitFlag needs. The name is resolved once,
// here, so a refused mod field throws before any waiting starts.
std::function<bool()> flagTest(const ScriptContext& ctx, const Value& name) {
  if (const auto field = modField(ctx, name)) return [save = ctx.save(), field] { return field->get(save).truthy(); };
  return [save = ctx.save(), flag = name.text()] { return Flags::get(save, flag); };
}

void label() {}

Value jump(ScriptContext, Value target) {
  return target;
}

Value jumpIfTrue(ScriptContext ctx, Value target) {
  return ctx.lastCheck() ? target : Value();
}

Value jumpIfFalse(ScriptContext ctx, Value target) {
  return ctx.lastCheck() ? Value() : target;
}

void setFlag(ScriptContext ctx, std::string name) {
  Flags::set(ctx.save(), name);
}

void clearFlag(ScriptContext ctx, std::string name) {
  Flags::clear(ctx.save(), name);
}

void checkFlag(ScriptContext ctx, Value name) {
  ctx.answer(flagTest(ctx, name)());
}

void checkItem(ScriptContext ctx, Value item) {
  ctx.answer(ctx.save().table("inventory"_n).get(item).number() > 0);
}

void checkMoney(ScriptContext ctx, double amount) {
  ctx.answer(ctx.save().get("money"_n).number() >= amount);
}

// Counts the entries that are truthy, not the size of the table, since an entry may be there and
// be false.
void checkDexOwned(ScriptContext ctx, Value wanted) {
  const auto owned = ctx.save().table("voskdex"_n).table("owned"_n).entries();
  ctx.answer(std::ranges::count_if(owned, [](const auto& entry) { return entry.second.truthy(); }) >= wanted.number(1));
}

// The first value is the context and the others are the accepted results, of which one has to
// match. Before any battle the answer is false.
void checkBattleResult(const Values& given) {
  ScriptContext ctx(given[0]);
  const Value last = ctx.get("lastBattleResult"_n);
  ctx.answer(!last.absent() && std::ranges::any_of(given, [&](const Value& result) { return result.is(last); }));
}

void wait(ScriptContext ctx, double frames) {
  ctx.runner().waitFrames(frames);
}

void waitFlag(ScriptContext ctx, Value name, Value timeout) {
  const auto isSet = flagTest(ctx, name);
  // The flag is looked at before the count goes down. A timeout of 3 counts 2, 1, 0 and gives up
  // on the third look.
  ctx.runner().waitUntil([isSet, left = timeout.number(Commands::HALT)]() mutable { return isSet() || --left <= 0; });
  // Asked once more, so that a timeout answers false and a flag answers true.
  ctx.answer(isSet());
}

void setField(ScriptContext ctx, Value key, Value value) {
  if (const auto field = modField(ctx, key))
    field->set(ctx.save(), value);
  else
    ctx.save().set(key, value);
}

void setOption(ScriptContext ctx, Value key, Value value) {
  ctx.save().ensure("options"_n).set(key, value);
}

void runParallel(ScriptContext ctx, Value rowsOrName) {
  // The source goes along because modField reads the modId from it. The calling script does not
  // wait.
  if (Overworld* overworld = ctx.overworld())
    overworld->startParallel(rowsOrName, Table::make({{"source"_n, ctx.source()}}));
}

}  // namespace

void addFlowVerbs(VerbList& verbs) {
  verbs.add("label"_n, label);
  verbs.add("jump"_n, jump);
  verbs.add("jump_if_true"_n, jumpIfTrue);
  verbs.add("jump_if_false"_n, jumpIfFalse);
  verbs.add("set_flag"_n, setFlag);
  verbs.add("clear_flag"_n, clearFlag);
  verbs.add("check_flag"_n, checkFlag);
  verbs.add("check_item"_n, checkItem);
  verbs.add("check_money"_n, checkMoney);
  verbs.add("check_dex_owned"_n, checkDexOwned);
  verbs.add("check_battle_result"_n, checkBattleResult);
  verbs.add("wait"_n, wait, VerbList::blocking);
  verbs.add("wait_flag"_n, waitFlag, VerbList::blocking);
  verbs.add("set_field"_n, setField);
  verbs.add("set_option"_n, setOption);
  verbs.add("run_parallel"_n, runParallel);
}

}  // namespace kirvane
