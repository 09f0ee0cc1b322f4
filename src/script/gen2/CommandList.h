#pragma once
#include <unordered_map>

#include "script/gen2/Vm.h"

namespace kirvane::gen2 {

// Where a script goes on after a row. Without anything, at the next.
struct Next {
  static constexpr const char* END = "end";
  static Next end() { return {END}; }  // of this list only: its caller goes on
  static Next jump(const Value& script) { return {END, script}; }
  Value result{};  // as mods see it: END, or a row's number
  Value target{};  // takes the place of this list
};

// The commands of the cartridge's scripts by name. Each file of commands/ brings its own.
class CommandList {
 public:
  using Command = std::function<Next(Vm&, const ScriptRow&)>;
  using Ops = std::initializer_list<std::string_view>;
  static const CommandList& builtIn();
  const Command* find(std::string_view op) const;  // null for none

  // One that returns nothing lets the next row follow.
  template <class Run>
  void add(Ops ops, Run run) {
    if constexpr (std::is_void_v<std::invoke_result_t<Run, Vm&, const ScriptRow&>>) {
      put(ops, [run](Vm& vm, const ScriptRow& row) {
        run(vm, row);
        return Next{};
      });
    } else {
      put(ops, run);
    }
  }

  // A field of the row; without it the bytes in its turn, low one first.
  struct Operand {
    Name field;
    int otherwise = 0;
    int size = 1;
  };
  static constexpr Operand word(Name field) { return {field, 0, 2}; }
  // Commands that only hand their operands to a hook. Of a test, the script variable gets `yes` or `no`.
  void pass(Ops ops, Name hook, std::vector<Operand> operands = {});
  void test(Ops ops, Name hook, std::vector<Operand> operands, int yes = 1, int no = 0);
  void ignore(Ops ops);

 private:
  void put(Ops ops, const Command& command);
  std::unordered_map<std::string_view, Command> commands_;
};

void addFlowCommands(CommandList& list);
void addVariableCommands(CommandList& list);
void addTextCommands(CommandList& list);
void addStageCommands(CommandList& list);
void addMapCommands(CommandList& list);
void addItemCommands(CommandList& list);
void addPossessionCommands(CommandList& list);
void addBattleCommands(CommandList& list);
void addPhoneCommands(CommandList& list);

}  // namespace kirvane::gen2
