/*
 * Builds the facade through which mods reach the widgets, push screens and edit lists. Its
 * functions stand in the table itself; other names fall to `__index`, which asks the resolver for
 * a widget and stores it. The tables lent from here are made once per thread and remembered with a
 * copy of their first state, to which restore() returns them.
 */
#include "ui/ModUI.h"

#include <algorithm>
#include <map>

#include "base/Merge.h"
#include "base/ModCode.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "ui/Screens.h"
#include "ui/WidgetFaces.h"
#include "ui/field/party/KirvaneIcon.h"

namespace kirvane {

namespace {

constexpr const char* SCREENS_MODULE = "src/ui/Screens";
struct LentModule {
  const char *member, *path;
  Table (*make)();
};
constexpr LentModule LENT_MODULES[] = {
    {"Menu", "src/ui/Menu", WidgetFaces::menu},
    {"ListMenu", "src/ui/ListMenu", WidgetFaces::listMenu},
    {"ChoiceBox", "src/ui/ChoiceBox", WidgetFaces::choiceBox},
    {"QuantityBox", "src/ui/QuantityBox", WidgetFaces::quantityBox},
    {"NamingScreen", "src/ui/NamingScreen", WidgetFaces::namingScreen},
    {"PicBox", "src/ui/PicBox", WidgetFaces::picBox},
    {"KirvaneIcon", "src/ui/KirvaneIcon", KirvaneIcon::face},
    {"TextBox", "src/render/TextBox", WidgetFaces::textBox},
    {"Font", "src/render/Font", WidgetFaces::font},
    {"Theme", "src/ui/Theme", WidgetFaces::theme},
};

// A table that mods have been given, and what it was like then.
struct Loan {
  // The order matters: `table` is given, and the other two are taken from it at that moment,
  // before a mod can have touched it.
  Table table, members = Merge::deepCopy(table), meta = table.meta();
};

std::map<std::string, Loan>& loans() {
  static thread_local std::map<std::string, Loan> byPath;
  return byPath;
}

// `make` runs on the first request alone. Later ones get the same table, so mods share their
// changes and restore() can reach them.
Table lendOnce(const std::string& path, Table (*make)()) {
  if (!loans().contains(path)) loans().emplace(path, Loan{make()});
  return loans().at(path).table;
}

Table listToEdit(const Value& given) {
  if (given.kind() != Kind::table) throw Error(formatText("a list is needed, not %s", kindName(given.kind())));
  return Table(given);
}

// (list, anchor, element). Without the anchor it goes to the end, where the player still finds it.
Function inserter(Name key, int offset) {
  return Function([key, offset](const Values& given) {
    Table list = listToEdit(given[0]);
    int position = 1;
    while (position <= list.length() && !list.table(position).get(key).is(given[1])) position++;
    // A search that fails ends at length + 1, and the cap keeps an offset from going past that. In
    // a list of three, an anchor at 2 gives place 2 or 3, and a missing one gives 4 either way.
    list.insert(std::min(position + offset, list.length() + 1), given[2]);
    return Values{list};
  });
}

Function remover(Name key) {
  return Function([key](const Values& given) {
    Table list = listToEdit(given[0]);
    // Runs from the end, since a removal shifts the later elements, which have been looked at by
    // then. All matches go, not just the first.
    for (int position = list.length(); position >= 1; position--)
      if (list.table(position).get(key).is(given[1])) list.remove(position);
    return Values{list};
  });
}

// A table that can be called is given to its own `__call` first.
Function asResolver(const Value& resolver) {
  // A plain function serves as it is. Anything else needs a `__call`, and a value that is no table
  // has none.
  if (resolver.kind() == Kind::function) return Function(resolver);
  const Function call(resolver.kind() == Kind::table ? Table(resolver).meta().get("__call"_n) : Value());
  if (call.absent()) throw Error("ModUI.newFacade needs an engine resolver");
  return Function([call, resolver](const Values& given) { return ModCode::run(call, {resolver, given[0]}); });
}

Function lender(const Function& resolve) {
  return Function([resolve](const Values& given) {
    for (const auto& [member, path, make] : LENT_MODULES) {
      if (!given[1].is(member)) continue;
      const Value lent = ModCode::run(resolve, {path})[0];
      if (!lent.truthy()) break;
      // Stored in the facade, so the next read finds it there and does not come back to `__index`.
      Table(given[0]).set(given[1], lent);
      return Values{lent};
    }
    return Values{};
  });
}

Function pusher(const Function& resolve) {
  return Function([resolve](const Values& given) {
    // The registry is resolved at the push, not when the facade is made, so a resolver that lacks
    // it fails only here.
    const Function push(Table(ModCode::run(resolve, {SCREENS_MODULE})[0]).get("push"_n));
    if (push.absent()) throw Error("the screen registry cannot be loaded");
    return ModCode::run(push, given);
  });
}

}  // namespace

Table ModUI::newFacade(const Value& resolver) {
  const Function resolve = asResolver(resolver);
  Table facade = Table::make({{"push"_n, pusher(resolve)},
                              {"insertBefore"_n, inserter("label"_n, 0)},
                              {"insertAfter"_n, inserter("label"_n, 1)},
                              {"removeLabel"_n, remover("label"_n)},
                              {"insertStepBefore"_n, inserter("id"_n, 0)},
                              {"insertStepAfter"_n, inserter("id"_n, 1)},
                              {"removeStep"_n, remover("id"_n)}});
  facade.meta(Table::make({{"__index"_n, lender(resolve)}}));
  return facade;
}

Table ModUI::face() {
  return lendOnce("src/ui/ModUI", [] {
    return with(newFacade(Function([](const Values& given) { return Values{module(given[0].text())}; })),
                {{"newFacade"_n, Function([](const Values& given) { return Values{newFacade(given[0])}; })}});
  });
}

Table ModUI::module(const std::string& path) {
  // This one does not pass through lendOnce, so restore() leaves it alone.
  if (path == SCREENS_MODULE) return Screens::face();
  const auto found = std::ranges::find(LENT_MODULES, path, &LentModule::path);
  return found == std::end(LENT_MODULES) ? Table() : lendOnce(path, found->make);
}

// The tables stay the same objects, so those who hold one see it restored. Widgets that the lender
// stored in our own facade go too, and are asked for again.
void ModUI::restore() {
  for (auto& [path, loan] : loans()) {
    for (const auto& [key, member] : loan.table.entries()) loan.table.set(key, {});
    // A fresh copy is laid over, or the next session's changes to nested tables would reach the
    // remembered state.
    Merge::layOver(loan.table, Merge::deepCopy(loan.members));
    loan.table.meta(loan.meta);
  }
}

}  // namespace kirvane
