#include "script/gen2/Special.h"

#include "core/Strings.h"

namespace kirvane::gen2 {

Party Special::party() const {
  const Party party(service(SpecialHooks::party)());
  return party.absent() ? Party(Table::make()) : party;
}

Values Special::await(const Service& service, const Values& arguments) const {
  return service ? vm.block([&](const Function& done) { service(arguments, done); }) : Values{};
}

void Special::say(std::string_view source) const {
  vm.showRaw(Strings::get(source));
}

void Special::showRawHeld(const std::string& text) const {
  struct PutBack {
    VmState state;
    Value nextOp;
    ~PutBack() { state.nextOp(nextOp); }
  } before{vm.state(), vm.state().nextOp()};
  before.state.nextOp("yesorno");
  vm.showRaw(text);
}

bool Special::agrees(std::string_view source) const {
  showRawHeld(Strings::get(source));
  return vm.yesOrNo();
}

void Special::nameMon(const Value& species) const {
  const std::string name = service(SpecialHooks::monName)(species).text(species.text());
  if (!name.empty()) vm.setStringBuffer(name);
}

Special::Chosen Special::selectMon() const {
  const Values chosen = await(SpecialHooks::selectPartyMon, {"choose"});
  return {chosen[0].integer(), Monster(chosen[1])};
}

std::optional<std::string> Special::typedName(const Monster& mon, const Table& options) const {
  const Service rename = service(SpecialHooks::renameMon);
  if (!rename) return {};
  const std::string name = vm.block([&](const Function& done) { rename(mon, done, options); })[0].text();
  return name.find_first_not_of(" \t\n\v\f\r") == name.npos ? std::nullopt : std::optional(name);
}

void Special::askNickname(Monster mon) const {
  nameMon(mon.species());
  if (!agrees(Strings::source("Give a nickname to\nthe {STRBUF} you\nreceived?"))) return;
  if (const auto name = typedName(mon, Table::make({{"blank"_n, true}}))) mon.nickname(name);
}

}  // namespace kirvane::gen2
