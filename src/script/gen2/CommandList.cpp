/*
 * Fills and searches the table that leads from a command's name to its handler. The
 * `add...Commands` functions register through `add`, `pass`, `test` or `ignore`, and all of these
 * end in `put`. A handler made by `pass` or `test` reads its operands and looks up its hook only
 * when a row runs.
 */
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

Values readOperands(const ScriptRow& row, const std::vector<CommandList::Operand>& operands) {
  Values values;
  // `at` moves on even past an operand that has a named field: a word and then a byte take
  // arguments 1 and 2, then 3. A word is never absent, so `otherwise` serves single bytes only.
  for (int at = 1; const auto& [field, otherwise, size] : operands) {
    const Value value = size == 2 ? Value(row.word(field, at)) : row.operand(field, at);
    values.push_back(value.absent() ? Value(otherwise) : value);
    at += size;
  }
  return values;
}

}  // namespace

const CommandList& CommandList::builtIn() {
  static const CommandList all = [] {
    CommandList list;
    for (auto add : {addFlowCommands, addVariableCommands, addTextCommands, addStageCommands, addMapCommands,
                     addItemCommands, addPossessionCommands, addBattleCommands, addPhoneCommands})
      add(list);
    return list;
  }();
  return all;
}

const CommandList::Command* CommandList::find(std::string_view op) const {
  const auto found = commands_.find(op);
  return found == commands_.end() ? nullptr : &found->second;
}

void CommandList::put(Ops ops, const Command& command) {
  // The map keeps only views of the names, so their text must outlive the list, as literals do.
  for (const std::string_view op : ops)
    if (!commands_.emplace(op, command).second) throw Error("gen2 command '" + std::string(op) + "' is defined twice");
}

void CommandList::pass(Ops ops, Name hook, std::vector<Operand> operands) {
  add(ops, [=](Vm& vm, const ScriptRow& row) { vm.hook(hook)(readOperands(row, operands)); });
}

void CommandList::test(Ops ops, Name hook, std::vector<Operand> operands, int yes, int no) {
  add(ops, [=](Vm& vm, const ScriptRow& row) {
    const bool holds = vm.hook(hook)(readOperands(row, operands)).truthy();
    vm.state().scriptVar(holds ? yes : no);
  });
}

void CommandList::ignore(Ops ops) {
  add(ops, [](Vm&, const ScriptRow&) {});
}

}  // namespace kirvane::gen2
