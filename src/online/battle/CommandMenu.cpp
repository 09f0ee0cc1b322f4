#include "online/battle/CommandMenu.h"

#include "base/Numbers.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "inventory/Bag.h"
#include "kirvane/ItemClass.h"
#include "kirvane/rules/MoveDef.h"
#include "online/wire/PlainText.h"

namespace kirvane::online {

namespace {

using Command = CommandMenu::Command;
using Step = CommandMenu::Step;
using Kind = BattleBoundary::Kind;

constexpr int VISIBLE_ROWS = 4, ROWS_ABOVE_CURSOR = 2;

Step sends(Command command) {
  return [command = std::move(command)] { return std::optional(command); };
}

}  // namespace

void CommandMenu::configureMode(const BattleBoundary& boundary, bool isSpectator) {
  boundary_ = boundary;
  if (boundary.kind == Kind::rejected && !isSpectator) return show({}, {}, Mode::rejected);
  forcedChoice_.reset();
  if (boundary.kind == Kind::complete) return show({}, {}, Mode::complete);
  if (isSpectator) return show({}, {}, Mode::spectating);
  if (boundary.kind == Kind::command) return setMainMode();
  if (boundary.kind == Kind::replacement && !boundary.awaitingReplacement) return show({}, {}, Mode::waiting);
  forcedChoice_ = boundary;
  setChoiceMode(boundary.kind == Kind::replacement ? "replacement" : boundary.detail.value_or(""));
}

std::optional<Command> CommandMenu::accept() {
  if (mode_ == Mode::rejected) return back();
  const Step choose = rows_.empty() ? Step() : rows_[index_].choose;  // a copy: the rows may be others afterwards
  return choose ? choose() : std::nullopt;
}

std::optional<Command> CommandMenu::back() {
  if (mode_ == Mode::rejected) {
    // Whoever was asked is asked again: there is no way round a forced choice.
    if (forcedChoice_)
      configureMode(BattleBoundary(*forcedChoice_), false);
    else
      setMainMode();
    return std::nullopt;
  }
  const Step leave = back_;
  return leave ? leave() : std::nullopt;
}

void CommandMenu::move(int rows) {
  if (!rows_.empty()) index_ = flooredMod(index_ + rows, static_cast<int>(rows_.size()));
}

CommandMenu::Window CommandMenu::visibleRows() const {
  const int count = static_cast<int>(rows_.size());
  const int first = std::max(0, std::min(index_ - ROWS_ABOVE_CURSOR, count - VISIBLE_ROWS));
  return {first, std::min(count, first + VISIBLE_ROWS)};
}

void CommandMenu::show(Rows rows, Step back, Mode mode) {
  mode_ = mode;
  rows_ = std::move(rows);
  back_ = std::move(back);
  index_ = 0;
}

Step CommandMenu::opens(std::function<void()> list) {
  return [list = std::move(list)] {
    list();
    return std::optional<Command>();
  };
}

void CommandMenu::setMainMode() {
  if (const auto balls = boundary_.safariBalls)
    return show({{Strings::get("BALL x%d", *balls), *balls > 0 ? sends({.kind = "safari", .action = "ball"}) : Step()},
                 {Strings::get("BAIT"), sends({.kind = "safari", .action = "bait"})},
                 {Strings::get("THROW ROCK"), sends({.kind = "safari", .action = "rock"})},
                 {Strings::get("RUN"), sends({.kind = "safari", .action = "run"})}});
  Rows rows{{Strings::get("FIGHT"), opens([this] { openMoves(); })},
            {Strings::get("KRVN"), opens([this] { openParty(); })}};
  if (!boundary_.pvp) rows.push_back({Strings::get("ITEM"), opens([this] { openItems(); })});
  rows.push_back({boundary_.pvp ? Strings::get("FORFEIT") : Strings::get("RUN"), sends({.kind = "run"})});
  show(std::move(rows));
}

void CommandMenu::setChoiceMode(std::string_view detail) {
  Rows rows;
  if (detail == "replacement") {
    rows = healthyParty();
    for (const BattleChoice& choice : boundary_.choices)
      if (choice.kind == "run") rows.push_back({Strings::get("RUN"), sends({.kind = "run"})});
  } else if (detail == "mimic") {
    for (const BattleChoice& choice : boundary_.choices)
      rows.push_back(
          {moveName(choice.moveKey, 14), sends({.kind = "mimic", .targetSlot = choice.targetSlot.value_or(0)})});
  } else if (detail == "learn_move") {
    rows.push_back({Strings::get("DO NOT LEARN"), sends({.kind = "learn_move"})});
    for (const BattleChoice& choice : boundary_.choices)
      if (const int slot = choice.forgetSlot.value_or(0); slot > 0)
        rows.push_back({Strings::get("FORGET %s", moveName(choice.moveKey, 10)),
                        sends({.kind = "learn_move", .forgetSlot = slot})});
  } else if (detail == "evolution") {
    for (const bool accept : {true, false})
      if (std::ranges::none_of(boundary_.choices, [accept](const BattleChoice& choice) {
            return choice.kind == "evolution" && choice.accept == accept;
          }))
        throw Error("authority evolution choice omitted ACCEPT or CANCEL");
    return show({{Strings::get("EVOLVE"), sends({.kind = "evolution", .accept = true})}},
                sends({.kind = "evolution", .accept = false}), Mode::evolution);
  } else {
    throw Error("unsupported authority battle choice");
  }
  if (rows.empty()) throw Error("authority battle choice has no legal rows");
  show(std::move(rows));
}

// The server makes any move the last resort of a monster that has none left.
void CommandMenu::openMoves() {
  Rows rows;
  if (boundary_.player)
    for (const BattleMon::Move& move : boundary_.player->moves)
      if (move.moveId && move.pp > 0 && !move.disabled)
        rows.push_back(
            {formatText("%s %dPP", moveName(move.key, 11), move.pp), sends({.kind = "move", .slot = move.slot})});
  if (rows.empty()) rows.push_back({Strings::get("STRUGGLE"), sends({.kind = "move", .slot = 1})});
  show(std::move(rows), opens([this] { setMainMode(); }));
}

void CommandMenu::openParty() {
  Rows rows = healthyParty();
  if (rows.empty()) rows.push_back({Strings::get("NONE"), {}});
  show(std::move(rows), opens([this] { setMainMode(); }));
}

CommandMenu::Rows CommandMenu::healthyParty() const {
  Rows rows;
  for (const BattleMon& member : boundary_.party)
    if (member.hp > 0 && member.partySlot && member.partySlot != boundary_.activePartySlot)
      rows.push_back({memberLabel(member), sends({.kind = "switch", .partySlot = *member.partySlot})});
  return rows;
}

void CommandMenu::openItems() {
  Rows rows;
  const Data data(game_.data());
  Bag bag(game_.save(), data.record());
  for (const Value key : bag.order()) {
    const Item item{key.text(), targetOf(key.text()).value_or(Target::none)};
    if (!targetOf(item.key) || bag.count(item.key) <= 0) continue;
    const Command plain{.kind = ItemClass::of(item.key).kind == ItemClass::ball ? "ball" : "item", .itemKey = item.key};
    rows.push_back({formatText("%s x%d", boxText(data.itemName(item.key), 12), bag.count(item.key)),
                    item.target == Target::none ? sends(plain) : opens([this, item] { openItemParty(item); })});
  }
  if (rows.empty()) rows.push_back({Strings::get("NONE"), {}});
  show(std::move(rows), opens([this] { setMainMode(); }));
}

void CommandMenu::openItemParty(const Item& item) {
  Rows rows;
  for (const BattleMon& member : boundary_.party) {
    const Command use{.kind = "item", .itemKey = item.key, .partySlot = member.partySlot.value_or(0)};
    rows.push_back({memberLabel(member),
                    item.target == Target::kirvane ? sends(use) : opens([=, this] { openItemMoves(item, member); })});
  }
  if (rows.empty()) rows.push_back({Strings::get("NONE"), {}});
  show(std::move(rows), opens([this] { openItems(); }));
}

void CommandMenu::openItemMoves(const Item& item, const BattleMon& member) {
  Rows rows;
  for (const BattleMon::Move& move : member.moves)
    rows.push_back(
        {formatText("%s %dPP", moveName(move.key, 11), move.pp),
         sends(
             {.kind = "item", .itemKey = item.key, .partySlot = member.partySlot.value_or(0), .moveSlot = move.slot})});
  if (rows.empty()) rows.push_back({Strings::get("NONE"), {}});
  show(std::move(rows), opens([=, this] { openItemParty(item); }));
}

// A long name makes room for the HP.
std::string CommandMenu::memberLabel(const BattleMon& mon) const {
  constexpr size_t NAME_BYTES = 12;
  const std::string hp = formatText(" %d/%d", mon.hp, mon.maxHp);
  const std::string name = mon.name.value_or(Data(game_.data()).speciesName(mon.speciesKey.value_or("?")));
  return boxText(name, std::min(NAME_BYTES, LABEL_BYTES - std::min(hp.size(), LABEL_BYTES))) + hp;
}

std::string CommandMenu::moveName(const std::optional<std::string>& key, size_t mostBytes) const {
  return boxText(MoveDef::nameIn(game_.data(), key.value_or("?")), mostBytes);
}

// What each item of the bag is aimed at. The others are of no use in a battle.
std::optional<CommandMenu::Target> CommandMenu::targetOf(const std::string& item) {
  using Is = ItemClass;
  const Is& known = Is::of(item);
  if (known.isMedicine() || known.kind == Is::elixir) return Target::kirvane;
  if (known.kind == Is::ether) return Target::move;
  const bool isThrown = known.kind == Is::ball && item != "SAFARI_BALL";
  if (isThrown || known.isAny({Is::statBoost, Is::aim, Is::nerve, Is::ward, Is::doll, Is::flute})) return Target::none;
  return std::nullopt;
}

}  // namespace kirvane::online
