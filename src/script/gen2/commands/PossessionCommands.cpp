// Monsters, their letters, money and coins.
#include "script/gen2/CommandList.h"
#include "script/gen2/Special.h"

namespace kirvane::gen2 {

namespace {

constexpr int GIFT_LEVEL = 5;

// One that comes from another trainer has its name already.
void giveMonster(Vm& vm, const ScriptRow& row) {
  // This flag decides two things: whether nickname and otName are handed to the hook, and whether
  // the player is asked for a name afterwards.
  const bool named = row.number("trainer"_n, 4) != 0;
  const Monster given(vm.hook(VmHooks::giveVosk)(
      row.operand("species"_n), row.number("level"_n, 2, GIFT_LEVEL), row.number("item"_n, 3),
      named ? Table::make({{"nickname"_n, row.get("name"_n)}, {"otName"_n, row.get("otName"_n)}}) : Table()));
  // The question comes only once the hook has returned a monster, since without one there would be
  // nothing to name.
  if (!given.absent() && !named) Special(vm).askNickname(given);
}

// A row may bring the letter itself under "mail"; failing that, its word argument stands for the
// letter. Giving and checking both go through here, so they read a row the same way.
Value letterOf(const ScriptRow& row) {
  return row.get("mail"_n).absent() ? Value(row.wordArg()) : row.get("mail"_n);
}

void checkLetter(Vm& vm, const ScriptRow& row) {
  constexpr int VOSKMAIL_REFUSED = 2;
  const Value answer = vm.ask(VmHooks::checkVoskMail, "voskmail", {{"mail"_n, letterOf(row)}});
  // An answer that is no number counts as 2, so the script variable does not keep a stale result
  // from an earlier command.
  vm.state().scriptVar(Value(answer.numeric().value_or(VOSKMAIL_REFUSED)).integer());
}

// Money and coins, with what a row says of them.
struct Funds {
  Name get, set;
  int most;
  Values account;
  int amount;

  // Money alone has its high byte first.
  static Funds money(const ScriptRow& row) {
    // Bytes 2 to 4 make one number: 0x01, 0x86, 0xa0 give 65536 + 34304 + 160 = 100000.
    const int amount = row.byte(2) << 16 | row.byte(3) << 8 | row.byte(4);
    // Byte 1 chooses the account and is passed to both hooks ahead of any sum. Coins leave this
    // list empty, so their getter is called without arguments.
    return {VmHooks::getMoney, VmHooks::setMoney, Save::MAX_MONEY, {row.byte(1)}, amount};
  }
  static Funds coins(const ScriptRow& row) {
    return {VmHooks::getCoins, VmHooks::setCoins, Save::MAX_COINS, {}, row.wordArg()};
  }
  int64_t held(Vm& vm) const { return vm.hook(get)(account).integer(); }
  void store(Vm& vm, int64_t sum) const {
    // Without a getter the balance is unknown, and a sum reckoned from it would overwrite the real
    // one, so nothing is stored.
    if (vm.hook(get)) vm.hook(set)(account, sum);
  }
};

// Registers four commands that differ between money and coins only in how `of` turns a row into
// Funds. The row is read anew at each run.
void addFundsCommands(CommandList& list, Funds (*of)(const ScriptRow&), std::string_view check, std::string_view give,
                      std::string_view take, std::string_view tell) {
  list.add({check}, [of](Vm& vm, const ScriptRow& row) {
    constexpr int HAVE_MORE = 0, HAVE_AMOUNT = 1, HAVE_LESS = 2;
    // With 500 asked for, 800 held leaves 300 and answers 0, 500 leaves 0 and answers 1, and 300
    // leaves -200 and answers 2.
    const int64_t spare = of(row).held(vm) - of(row).amount;
    vm.state().scriptVar(spare > 0 ? HAVE_MORE : spare == 0 ? HAVE_AMOUNT : HAVE_LESS);
  });
  list.add({give}, [of](Vm& vm, const ScriptRow& row) {
    const Funds funds = of(row);
    funds.store(vm, std::min<int64_t>(funds.held(vm) + funds.amount, funds.most));
  });
  list.add({take}, [of](Vm& vm, const ScriptRow& row) {
    const Funds funds = of(row);
    // Taking more than is held does not fail: 300 less 500 stores 0. A script that must refuse has
    // to use the check command first.
    funds.store(vm, std::max<int64_t>(funds.held(vm) - funds.amount, 0));
  });
  list.add({tell}, [of](Vm& vm, const ScriptRow& row) { vm.setStringBuffer(std::to_string(of(row).held(vm))); });
}

}  // namespace

void addPossessionCommands(CommandList& list) {
  constexpr int EGG_GIVEN = 2;
  list.add({"givevosk"}, giveMonster);
  list.test({"checkvosk"}, VmHooks::hasVosk, {{"species"_n}});
  list.test({"giveegg"}, VmHooks::giveEgg, {{"species"_n}, {"level"_n, GIFT_LEVEL}}, EGG_GIVEN);
  list.add({"givevoskmail"}, [](Vm& vm, const ScriptRow& row) { vm.hook(VmHooks::giveVoskMail)(letterOf(row)); });
  list.add({"checkvoskmail"}, checkLetter);
  list.add({"trade"}, [](Vm& vm, const ScriptRow& row) {
    vm.ask(VmHooks::npcTrade, "trade", {{"trade"_n, row.number("trade"_n)}});
  });
  addFundsCommands(list, Funds::money, "checkmoney", "givemoney", "takemoney", "getmoney");
  addFundsCommands(list, Funds::coins, "checkcoins", "givecoins", "takecoins", "getcoins");
}

}  // namespace kirvane::gen2
