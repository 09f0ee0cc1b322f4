// Battles: whom they are against, and what comes before and after.
#include "script/gen2/CommandList.h"

namespace kirvane::gen2 {

namespace {

Table wildOf(const Value& species, const Value& level) {
  return Table::make({{"species"_n, species}, {"level"_n, level}});
}

void loadWild(Vm& vm, const Value& wild) {
  // The trainer goes, so that the next battle is against the wild one alone. Called with an empty
  // value, this clears both opponents.
  vm.state().trainer({});
  vm.state().wildMon(wild);
}

// A win is 0, and so is whatever is neither a loss nor a draw.
void fightLoaded(Vm& vm, const ScriptRow&) {
  VmState state = vm.state();
  // Where the world cannot hold battles, the fight counts as won and the script takes its winning
  // path.
  Value outcome = "win";
  if (vm.hook(VmHooks::startBattle))
    outcome =
        vm.ask(VmHooks::startBattle, "battle", {{"trainer"_n, state.trainer()}, {"wild"_n, state.wildMon()}}, "draw");
  // Both opponents are used up by the fight, so a later startbattle does not meet them again.
  loadWild(vm, {});
  state.justBattled(true);
  state.battleOutcome(outcome);
  // A following iftrue therefore jumps after a loss (1) or a draw (2), and iffalse after a win
  // (0).
  state.scriptVar(outcome.text() == "lose" ? 1 : outcome.text() == "draw" ? 2 : 0);
}

// After a loss the player is somewhere else: none of the rows that reward a win may run, in any list.
Next reloadAfterBattle(Vm& vm, const ScriptRow&) {
  // Read before the outcome is cleared below, because the answer at the end still depends on it.
  const bool lost = vm.state().battleOutcome().text() == "lose";
  if (lost) {
    // Ending this list would not be enough: a list that called it would go on with its next row.
    // The mark stops those walks too.
    vm.state().aborted(true);
    vm.state().battleOutcome({});
  }
  vm.hook(VmHooks::reloadMap)(true);
  return lost ? Next::end() : Next{};
}

// The recorded buttons shut out the player's, so they are stopped on every way out.
void showHowToCatch(Vm& vm, const ScriptRow& row) {
  const Value wild = vm.state().wildMon();
  // Taken out of the state at once, so that a later battle does not find the tutorial's opponent.
  vm.state().wildMon({});
  // Arranged before the buttons start, so that they are also stopped if the run ends while it
  // waits below. stopButtons withdraws this first and then stops them itself, which keeps it from
  // happening twice.
  vm.whenRunEnds(vm.hook(VmHooks::stopAutoInput));
  const auto stopButtons = [&vm] {
    vm.whenRunEnds(Service({}));
    vm.hook(VmHooks::stopAutoInput)();
  };
  try {
    vm.hook(VmHooks::autoInputStream)("CATCH_TUTORIAL");
    vm.ask(VmHooks::catchTutorial, "catchtutorial", {{"wild"_n, wild}, {"battleType"_n, row.operand("battleType"_n)}});
  } catch (const std::exception&) {
    stopButtons();  // a mod's link may catch this and let the run go on
    throw;
  }
  stopButtons();
  vm.hook(VmHooks::reloadMap)(true);
}

auto allowWild(bool on) {
  return [on](Vm& vm, const ScriptRow&) {
    vm.state().wildEncounters(on);
    vm.hook(VmHooks::setWildEncounters)(on);
  };
}

// The third edition says first which of its two swarms.
void beginSwarm(Vm& vm, const ScriptRow& row) {
  // Operands 1, 3, 7 become setSwarm(3, 7, 1): the leading one moves to the end. The shorter form
  // has no such operand and passes 0 there.
  if (row.args().length() >= 3)
    vm.hook(VmHooks::setSwarm)(row.byte(2), row.byte(3), row.byte(1));
  else
    vm.hook(VmHooks::setSwarm)(row.number("group"_n), row.number("map"_n, 2), 0);
}

void sayTrainerText(Vm& vm, const ScriptRow& row) {
  const VmState state = vm.state();
  const int which = row.number("index"_n);
  // 1 is the text for a win and 2 the one for a loss; any other index gives what is said on seeing
  // the player.
  vm.showText(which == 1 ? state.winText() : which == 2 ? state.lossText() : state.seenText());
}

void actOnTrainerFlag(Vm& vm, const ScriptRow& row) {
  constexpr int SET = 1, CHECK = 2;
  const Value flag = vm.state().trainerObject().get("event"_n);
  const int action = row.number("action"_n);
  // Action 1 sets the flag, 2 puts its state into scriptVar, and any other clears it. A trainer
  // without a flag answers 0 whatever the action, so nothing is set and a following iftrue does
  // not jump.
  if (flag.absent() || action == CHECK)
    vm.state().scriptVar(!flag.absent() && vm.eventFlag(flag));
  else
    vm.setEventFlag(flag, action == SET);
}

}  // namespace

void addBattleCommands(CommandList& list) {
  list.add({"loadtrainer"}, [](Vm& vm, const ScriptRow& row) {
    vm.state().trainer(vm.lookupTrainer(row.operand("class"_n), row.operand("member"_n, 2)));
  });
  list.add({"loadtemptrainer"}, [](Vm& vm, const ScriptRow&) {
    const Table object = vm.state().trainerObject();
    vm.state().trainer(vm.lookupTrainer(object.get("class"_n), object.get("member"_n)));
  });
  list.add({"loadwildmon"}, [](Vm& vm, const ScriptRow& row) {
    loadWild(vm, wildOf(row.operand("species"_n), row.operand("level"_n, 2)));
  });
  list.add({"randomwildmon"}, [](Vm& vm, const ScriptRow&) { loadWild(vm, vm.hook(VmHooks::rollWild)()); });
  list.add({"loadbramblitdata"}, [](Vm& vm, const ScriptRow&) { vm.state().wildMon(wildOf(25, 5)); });
  list.add({"startbattle"}, fightLoaded);
  list.add({"reloadmapafterbattle"}, reloadAfterBattle);
  list.add({"catchtutorial"}, showHowToCatch);
  list.add({"wildon"}, allowWild(true));
  list.add({"wildoff"}, allowWild(false));
  list.add({"swarm"}, beginSwarm);

  list.add({"encountermusic"}, [](Vm& vm, const ScriptRow&) {
    vm.hook(VmHooks::encounterMusic)(vm.state().trainerObject().get("class"_n));
  });
  list.add({"trainerapproach"}, [](Vm& vm, const ScriptRow&) { vm.ask(VmHooks::trainerApproach, "approach"); });
  list.add({"winlosstext"}, [](Vm& vm, const ScriptRow& row) {
    // Once armed, these replace both of the trainer's own texts, even where the row leaves one of
    // them out.
    vm.state().winLossTexts(true, row.get("winText"_n), row.get("lossText"_n));
  });
  list.add({"trainertext"}, sayTrainerText);
  list.add({"trainerflagaction"}, actOnTrainerFlag);
  // The talk goes on in the script that the trainer's object names, and the rows below this one
  // are left behind.
  list.add({"scripttalkafter"},
           [](Vm& vm, const ScriptRow&) { return Next::jump(vm.state().trainerObject().get("scriptKey"_n)); });
  list.add({"endifjustbattled"},
           [](Vm& vm, const ScriptRow&) { return vm.state().justBattled() ? Next::end() : Next{}; });
  list.add({"checkjustbattled"}, [](Vm& vm, const ScriptRow&) { vm.state().scriptVar(vm.state().justBattled()); });
}

}  // namespace kirvane::gen2
