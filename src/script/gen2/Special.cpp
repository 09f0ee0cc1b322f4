/*
 * Gives specials their common dealings with the world and the player: services, screens, sounds,
 * questions and names. Whatever has to wait goes through `vm.block`, which holds the script until
 * `done` is called and returns what `done` was given. When a service is missing or something fails
 * to begin, these methods skip the wait or call `done` themselves, so that the script isn't left
 * hanging.
 */
#include "script/gen2/Special.h"

#include "base/Tables.h"
#include "core/Strings.h"

namespace kirvane::gen2 {

Party Special::party() const {
  const Party party(service(SpecialHooks::party)());
  return party.absent() ? Party(Table::make()) : party;
}

Values Special::await(const Service& service, const Values& arguments) const {
  if (!service) return {};
  return vm.block([&](const Function& done) {
    // `begins` is false for a mod's function that has failed, and nobody else would call `done`
    // then. An error in one of ours is raised instead.
    if (!service.begins(argumentsOf(arguments, done))) done({});
  });
}

std::optional<int> Special::numberOf(const std::string& species) const {
  const Value number = species.empty() ? Value() : service(SpecialHooks::monIndex)(species);
  // An answer that isn't a number counts as none, while 0 is a valid one.
  return number.kind() == Kind::number ? std::optional(number.integer()) : std::nullopt;
}

std::string Special::idWithIndex(const Table& records, int index) {
  // Sorted, so that of two records with the same index the same one is found each time.
  for (const auto& [id, record] : sortedEntries(records))
    if (Table(record).get("index"_n).is(index)) return id.text();
  return "";
}

Value Special::screen(const char* id, Table options, const Name& callback) const {
  return vm.block([&](const Function& done) {
    options.set(callback, done);
    // Without the service the answer is not truthy either, so the script goes on with nothing.
    if (!service(SpecialHooks::pushScreen)(id, options).truthy()) done({});
  })[0];
}

Table Special::menuHeader(const Table& items, int right, int bottom, bool wraps) {
  constexpr int CURSOR = 0x80, WRAPS = 0x20;
  return Table::make({{"items"_n, items},
                      {"left"_n, 0},
                      {"top"_n, 0},
                      {"right"_n, right},
                      {"bottom"_n, bottom},
                      {"dataFlags"_n, wraps ? CURSOR | WRAPS : CURSOR},
                      {"cursor"_n, 1}});
}

void Special::soundAlone(const char* label, int otherwise) const {
  vm.waitForSounds();
  service(SpecialHooks::playSfxNamed)(label, otherwise);
  vm.waitForSounds();
}

void Special::say(std::string_view source) const {
  vm.showRaw(Strings::get(source));
}

void Special::showRawHeld(const std::string& text) const {
  // The text is shown as if a `yesorno` came next, which keeps it up under the question. The
  // destructor restores the real next command even when `showRaw` throws.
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
  // Without a text from the service, the species' own text serves. If the name is empty, the
  // string buffer keeps what it had.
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
  const auto ask = [&](const Function& done) {
    if (!rename.begins(argumentsOf(mon, done, options))) done({});
  };
  const std::string name = vm.block(ask)[0].text();
  // White space alone counts as blank, and so does the empty answer after a failed start. Other
  // names are kept as typed, leading spaces included.
  return name.find_first_not_of(" \t\n\v\f\r") == name.npos ? std::nullopt : std::optional(name);
}

void Special::askNickname(Monster mon) const {
  // The question contains {STRBUF}, so the name has to be in the buffer before it is asked.
  nameMon(mon.species());
  if (!agrees(Strings::source("Give a nickname to\nthe {STRBUF} you\nreceived?"))) return;
  if (const auto name = typedName(mon, Table::make({{"blank"_n, true}}))) mon.nickname(name);
}

}  // namespace kirvane::gen2
