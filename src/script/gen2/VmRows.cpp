// The walk through a list of rows, and where mods come into it.
#include "base/Logger.h"
#include "base/Merge.h"
#include "base/ModCode.h"
#include "core/gen2/Opcodes.h"
#include "core/gen2/WorldNumbers.h"
#include "hooks/Runtime.h"
#include "script/ScriptRows.h"
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

// True the first time.
bool tally(Table ledger, const Value& key) {
  // A key that is not in the ledger yet reads as 0, so the first call stores 1 and answers true;
  // the second reads 1, stores 2 and answers false. The count keeps rising, so a ledger also shows
  // how often a thing was met.
  const double before = ledger.get(key).number();
  ledger.set(key, before + 1);
  return before == 0;
}

// Built-in commands are tried first, then the mod command, then the importer's two marks for data.
// Whatever is left is noted and answered with an empty Next, which makes runRows step to the
// following row.
Next runCmd(Vm& vm, const ScriptRow& row, const Value& op) {
  if (const CommandList::Command* command = CommandList::builtIn().find(op.text())) return (*command)(vm, row);
  if (op.text() == Opcodes::MOD_COMMAND) return {vm.runModCommand(row)};
  if (op.text() == "unknown" || op.text() == "truncated") {  // the importer has run into data
    // A row with a code of 0 or more is counted under that code. One without falls to -1 and is
    // counted under its op instead.
    tally(vm.state().badBytes(), row.get("code"_n).finite(-1) < 0 ? op : row.get("code"_n));
    return Next::end();
  }
  vm.noteUnknownOp(op);
  return {};
}

// A jump that was carried out counts, whatever the links make of its answer.
Next runCmdThroughMods(Vm& vm, const ScriptRow& row, const Value& op) {
  // Links get a table even when the row has no operands. dispatch compares against this same table
  // later to see whether a link has passed another one.
  Table operands = op.text() == Opcodes::MOD_COMMAND ? row.modArgs() : row.args();
  if (operands.absent()) operands = Table::make();
  // Only next.result travels back through the links, so dispatch sets the jump's target aside
  // here. If it runs more than once, the last jump stays.
  Value target;
  const auto dispatch = [&](const Values& given) {
    ScriptRow handed = given[3].kind() == Kind::table ? ScriptRow(given[3]) : row;
    // Only a table that is neither the one handed out nor the row's own counts as changed
    // operands. They go into a copy, because writing them into the row would change the script for
    // its later runs too.
    if (const Table others(given[2]); !others.absent() && !others.is(operands) && !others.is(handed.args())) {
      ScriptRow copy(Table::make());
      Merge::layOver(copy, handed);
      copy.set("args"_n, others);
      handed = copy;
    }
    // The link's op comes first, then that of the row it handed on, then the one runRows chose.
    const Next next = runCmd(vm, handed, given[1].truthy() ? given[1] : handed.op().truthy() ? handed.op() : op);
    if (!next.target.absent()) target = next.target;
    return Values{next.result};
  };
  const Value result = Runtime::call("script.command"_n, dispatch, {vm.scriptCtx(), op, operands, row})[0];
  return {result, target};
}

void noteBadJump(VmState state, const Value& label) {
  if (state.badJumps().get(label).truthy()) return;
  state.badJumps().set(label, true);
  Logger::warn("gen2 script: script.command returned label '%s'; this VM has no labels, falling through", label);
}

void noteUnknownVerb(VmState state, const std::string& verb) {
  if (tally(state.unknownVerbs(), verb))
    Logger::warn("gen2 script: no command '%s' in the commands registry; row skipped", verb);
}

void noteFailedVerb(VmState state, const std::string& verb, const std::string& error) {
  // A verb such as "abc:open" is reported under "abc" each time it fails, while the log below gets
  // only its first error. Without a colon, or with one at the very start, there is no owner to
  // report to.
  if (const size_t colon = verb.find(':'); colon != verb.npos && colon > 0)
    Runtime::reportError(verb.substr(0, colon), verb + ": " + error);
  if (!state.failedVerbs().get(Value(verb)).absent()) return;
  state.failedVerbs().set(Value(verb), error);
  Logger::error("gen2 script: command '%s' failed: %s", verb, error);
}

}  // namespace

// Rows count from 1. A target replaces the list and starts it at its first row, a number picks a
// row of the present list, END leaves, and any other answer goes on to the next row.
void Vm::runRows(Table rows) {
  VmState state = this->state();
  for (int at = 1;;) {
    endIfGivenUp();
    const ScriptRow row(rows.get(at));
    // Running past the last row is the normal end. The abort mark is read again before each row,
    // since the row just run may have set it, as reloadmapafterbattle does after a loss.
    if (row.absent() || state.aborted()) return;
    const Value op = row.isVerbFirst() ? Value(Opcodes::MOD_COMMAND) : row.op();
    const ScriptRow following(rows.get(at + 1));
    // Both must be set before the row runs, because textStays reads them while a page is being
    // shown. They describe the row below in this list, even if the present one jumps away.
    state.nextOp(following.op());
    state.nextSpecial(following.op().is("special") ? specialName(following.get("id"_n)) : Value());
    const Next next = (Runtime::wantsHook("script.command"_n) ? runCmdThroughMods : runCmd)(*this, row, op);
    if (!next.target.absent()) {
      rows = listOf(next.target);
      at = 1;
    } else if (next.result.kind() == Kind::number) {
      // The number has to be a whole row of this list: with 10 rows, 3 goes on at row 3, while
      // 2.5, 0 and 11 end the walk.
      at = next.result.integer();
      if (at != next.result.number() || at < 1 || at > rows.length()) return;
    } else if (next.result.text() == Next::END) {
      return;
    } else {
      if (next.result.kind() == Kind::text) noteBadJump(state, next.result);
      at++;
    }
  }
}

void Vm::noteUnknownOp(const Value& op) {
  if (byMod("noteUnknownOp"_n, op) || op.absent()) return;
  if (tally(state().unknownOps(), op.shown())) Logger::warn("gen2 script: unimplemented opcode '%s' skipped", op);
}

Values Vm::resolveVerb(const Value& verb) const {
  if (auto found = byMod<Values>("resolveVerb"_n, verb)) return std::move(*found);
  if (verb.kind() != Kind::text) return {};
  // The registry may be a function to ask or a table to look in. Either way the function to run
  // comes first in the answer, which runModCommand relies on; a record that is a table follows as
  // the second value.
  const Value source = state().commands();
  const Value record = source.kind() == Kind::function ? Service(source)(verb) : Table(source).get(verb);
  if (record.kind() == Kind::table) return {Table(record).get("fn"_n), record};
  return {Function(record)};
}

// A verb is one row of somebody else's script: when it fails, that row is all that is lost.
Value Vm::runModCommand(const ScriptRow& row) {
  if (const auto result = byMod<Value>("runModCommand"_n, row)) return *result;
  const Function verb(resolveVerb(row.verb())[0]);
  if (verb.absent()) {
    // A verb without a function may still have rows of its own, which run as a list before the
    // walk goes on. Only when there are none is it noted as unknown.
    const Value rows = hook(VmHooks::rowsOfVerb)(row);
    rows.absent() ? noteUnknownVerb(state(), row.verb().shown()) : runList(rows);
    return {};
  }
  try {
    // The arguments are built inside the try as well, so a failure there also costs just this row.
    // Only a std::exception is caught; anything else thrown passes up through runRows.
    return ModCode::run(verb, argumentsOf(scriptCtx(), ScriptRows::arguments(row.modArgs(), 1)))[0];
  } catch (const std::exception& error) {
    noteFailedVerb(state(), row.verb().shown(), error.what());
    return {};
  }
}

Table Vm::scriptCtx() {
  if (const auto ctx = byMod<Table>("scriptCtx"_n)) return *ctx;
  VmState state = this->state();
  // The context is built once and then shared by the rows and hooks of the run, so the map and
  // object in it stay those of the moment it was first asked for.
  if (!state.ctx().absent()) return state.ctx();
  constexpr int GROUP = numberNamed(SCRIPT_VARIABLES, "VAR_MAPGROUP");
  constexpr int NUMBER = numberNamed(SCRIPT_VARIABLES, "VAR_MAPNUMBER");
  const Value group = hook(VmHooks::readVar)(GROUP), number = hook(VmHooks::readVar)(NUMBER);
  Value mapId = hook(VmHooks::mapId)();
  // The world's own id goes first. Failing that, group 3 and number 7 give "3:7".
  if (!mapId.truthy() && group.truthy()) mapId = formatText("%d:%d", group, number.integer());
  state.ctx(Table::make({{"vm"_n, state},
                         {"generation"_n, 2},
                         {"scriptKey"_n, state.ctxKey()},
                         {"kind"_n, state.ctxKind()},
                         {"mapId"_n, mapId},
                         {"mapGroup"_n, group},
                         {"mapNumber"_n, number},
                         {"object"_n, state.lastTalked()}}));
  return state.ctx();
}

void Vm::emitScriptEnded(bool completed) {
  if (Runtime::wants("script.ended"_n))
    Runtime::emit("script.ended"_n, Table::make({{"ctx"_n, scriptCtx()}, {"completed"_n, completed}}));
  // Cleared only after the event, which still needs it. Left in place, it would give the next run
  // this one's map and object.
  state().ctx({});
}

Value Vm::specialName(const Value& index) const {
  if (const auto name = byMod<Value>("specialName"_n, index)) return *name;
  // Ids count from 0 and the list from 1, so id 4 is entry 5. An index that is not a number has no
  // name.
  return index.kind() == Kind::number ? state().specialOrder().get(Value(index.number() + 1)) : Value();
}

void Vm::runSpecial(const Value& index) {
  if (byMod("runSpecial"_n, index)) return;
  const Value name = specialName(index);
  state().lastSpecial(name.absent() ? index : name);
  Service(state().specialHandlers().get(name))(face());
}

Value Vm::lookupTrainer(const Value& trainerClass, const Value& member) const {
  if (const auto trainer = byMod<Value>("lookupTrainer"_n, trainerClass, member)) return *trainer;
  if (trainerClass.absent() || member.absent()) return {};
  if (const Service lookUp = hook(VmHooks::lookupTrainer)) return lookUp(trainerClass, member);
  return Table::make({{"class"_n, trainerClass}, {"member"_n, member}});
}

}  // namespace kirvane::gen2
