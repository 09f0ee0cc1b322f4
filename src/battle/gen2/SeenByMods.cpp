/*
 * Shows mods a running battle as plain tables and carries out the choices they send back.
 * battleSeenByMods finds the battle screen on the stack and wraps it. From then on record copies
 * out what can be seen, signature boils the changing parts down to a string that can be compared,
 * and carryOut checks an intent against the screen's phase before calling the screen's own
 * operation. The screen, the save and the battle remain the source of every answer, as the wrapper
 * keeps no battle state of its own.
 */
#include "battle/gen2/SeenByMods.h"

#include <sstream>

#include "base/Method.h"
#include "base/Tables.h"
#include "battle/gen2/Battle.h"
#include "battle/gen2/turn/MoveLocks.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/gen2/Data.h"

namespace kirvane::gen2 {

namespace {

// The top of the stack is taken once, at construction, so isOnTop and prompt speak of that moment
// and a changed stack needs a new object. The battle is held by reference and must outlive this
// one.
class SeenGen2Battle : public SeenBattle {
 public:
  SeenGen2Battle(Game& game, const Table& screen, Battle& battle)
      : screen_(screen), top_(game.stack().top()), data_(game.data()), save_(game.save()), battle_(battle) {}

  bool isControllable() const override { return !screen_.get("tutorial"_n).truthy(); }
  bool isOnTop() const override { return top_.is(screen_); }

  Table record() const override {
    // This also decides whether catchChance is asked at all. In trainer battles and in the
    // tutorial the balls are listed without it.
    const bool catchable = battle_.wild() && isControllable();
    Table members = Table::make(), items = Table::make();
    // The active member is found by identity, not by species or name, so two alike monsters are
    // not confused. Slots count from 1.
    for (const Monster& member : party())
      members.append(with(copyOf(member, member.is(battle_.player())), {{"slot"_n, members.length() + 1}}));
    for (Table ball : balls()) {
      // The screen may have no answer, for instance where a mod hooks the catch, so what it gives
      // is passed on as it stands.
      if (const auto chance = catchable ? ask(screen_, "catchChance"_n, {ball.get("id"_n)}) : std::nullopt)
        ball.set("catchChance"_n, (*chance)[0]);
      items.append(ball);
    }
    // The tutorial is tested first because its battle may be wild as well, and it must not be
    // reported as one that can be caught.
    return Table::make({{"kind"_n, !isControllable() ? "oldman"
                                   : battle_.wild()  ? "wild"
                                                     : "trainer"},
                        {"catchable"_n, catchable},
                        {"prompt"_n, prompt()},
                        {"message"_n, messageLines()},
                        {"turn"_n, battle_.fields().turn().value()},
                        {"player"_n, copyOf(battle_.player(), true)},
                        {"enemy"_n, copyOf(battle_.enemy(), true)},
                        {"party"_n, members},
                        {"moves"_n, moves()},
                        {"items"_n, items}});
  }

  std::string signature() const override {
    const BattleFields facts = battle_.fields();
    // The screen and the top of the stack are part of the string, so opening a menu over the
    // battle changes it even when no number in the battle has moved.
    Values parts{screen_, top_, facts.turn().raw(), facts.over().raw(), facts.outcome().raw()};
    for (const Name& field : {"phase"_n, "message"_n, "messageTimer"_n, "menuIndex"_n, "moveIndex"_n})
      parts.push_back(screen_.get(field));
    std::vector<Monster> monsters = recordsOf<Monster>(party());
    // The enemy is not in the party and has to be added for its hit points and status to count.
    // The player's monster may then appear twice, which does no harm in a string that is only
    // compared.
    monsters.insert(monsters.end(), {battle_.player(), battle_.enemy()});
    for (const Monster& monster : monsters)
      parts.insert(parts.end(), {monster, monster.hp(), orAbsent(monster.status())});
    // Counts are included, so using up a ball shows even if nothing else has changed.
    for (const Table& ball : balls()) parts.insert(parts.end(), {ball.get("id"_n), ball.get("count"_n)});
    std::string joined;
    for (const Value& part : parts) joined += part.shown() + "|";
    return joined;
  }

  Result<void> carryOut(const BattleIntent& intent) override {
    // Going back is not tied to a phase here; the screen's cancelMove decides whether it is
    // possible.
    if (intent.kind() == "back") return choose("cancelMove"_n, {});
    if (intent.kind() == "menu") {
      if (phase() != "menu") return Failure{"battle menu is not active"};
      if (!isAmong(intent.choice(), {"fight", "party", "item", "run"})) return Failure{"unknown battle menu choice"};
      return choose("chooseMenu"_n, {intent.choice()});
    }
    if (intent.kind() != "move") return Failure{"unknown battle intent"};
    if (phase() != "moves") return Failure{"move menu is not active"};
    // While moveSwapIndex is set the list is being reordered, so a slot is not taken as a choice
    // of move.
    if (screen_.get("moveSwapIndex"_n).truthy()) return Failure{"move reorder is active"};
    // The slot is the one that moves() reports, and it goes on to chooseMove unchanged, so all
    // three must count alike.
    const MoveEntry move = battle_.player().moves().at(intent.slot());
    // The entry must be known to exist before its PP and its lock are read. The order also settles
    // which reason a mod is given when several apply.
    if (move.absent()) return Failure{"invalid move slot"};
    if (move.pp() <= 0) return Failure{"move has no PP"};
    if (MoveLocks::moveDisabled(battle_.player(), move.id())) return Failure{"move is disabled"};
    return choose("chooseMove"_n, {intent.slot()});
  }

 private:
  std::string phase() const { return screen_.get("phase"_n).text(); }
  // The save's party is preferred, and the battle's own serves only where the save has none.
  Party party() const { return save_.party().absent() ? battle_.party() : save_.party(); }

  // The operation answers with whether it took the choice and, if not, with the reason, which
  // becomes the failure's text.
  Result<void> choose(const Name& operation, const Values& arguments) const {
    const Values answer = ask(screen_, operation, arguments).value_or(Values{});
    if (answer[0].truthy()) return {};
    return Failure{answer[1].text()};
  }

  // A phase that waits for a choice goes before a message, so text still standing beside an open
  // menu does not read as "advance". When another screen lies on top, only the party menu has a
  // name of its own and the rest are "locked".
  std::string prompt() const {
    if (isOnTop() && isAmong(phase(), {"menu", "moves"})) return phase();
    if (isOnTop() && screen_.get("message"_n).truthy()) return "advance";
    return top_.get("screenId"_n).text() == "Gen2PartyMenu" ? "party" : "locked";
  }

  Table messageLines() const {
    Table lines = Table::make();
    std::istringstream message(screen_.get("message"_n).text());
    for (std::string line; std::getline(message, line);)
      if (!line.empty()) lines.append(line);
    // With no text the result is a default Table and not an empty list, so a reader tests for a
    // missing message and need not count lines.
    return lines.empty() ? Table() : lines;
  }

  Table copyOf(const Monster& monster, bool active) const {
    if (monster.absent()) return {};
    return Table::make({{"species"_n, monster.species()},
                        {"name"_n, monster.nickname().value_or(data_.speciesName(monster.species()))},
                        {"level"_n, monster.level()},
                        {"hp"_n, monster.hp()},
                        {"maxHp"_n, monster.maxHpOr(monster.hp())},
                        {"status"_n, orAbsent(monster.status())},
                        {"active"_n, active}});
  }

  Table moves() const {
    Table copies = Table::make();
    for (const MoveEntry& entry : battle_.player().moves()) {
      const BattleMove move(data_.moves().get(Value(entry.id())));
      copies.append(Table::make({{"slot"_n, copies.length() + 1},
                                 {"id"_n, entry.id()},
                                 {"name"_n, move.nameOr(entry.id())},
                                 {"pp"_n, entry.pp()},
                                 {"maxPp"_n, entry.get("maxPp"_n).integer(move.get("pp"_n).integer(entry.pp()))},
                                 {"type"_n, move.get("type"_n)},
                                 {"power"_n, move.get("power"_n)},
                                 {"accuracy"_n, move.get("accuracy"_n)},
                                 {"disabled"_n, MoveLocks::moveDisabled(battle_.player(), entry.id())}}));
    }
    return copies;
  }

  // Medicine needs a target, and so stays with the screen.
  std::vector<Table> balls() const {
    std::vector<Table> copies;
    for (const auto& [id, count] : sortedEntries(save_.inventory()))
      if (count.number() > 0 && data_.items().table(id).get("pocket"_n).text() == "BALL")
        copies.push_back(Table::make({{"id"_n, id},
                                      {"name"_n, data_.itemName(id.text())},
                                      {"count"_n, count},
                                      {"ball"_n, true},
                                      {"needsTarget"_n, false}}));
    // The sort is stable, so balls that share a name keep the order sortedEntries gave them and
    // the list does not shuffle between calls.
    std::ranges::stable_sort(copies, {}, [](const Table& ball) { return ball.get("name"_n).text(); });
    return copies;
  }

  Table screen_, top_;
  Data data_;
  Save save_;
  Battle& battle_;
};

}  // namespace

std::unique_ptr<SeenBattle> battleSeenByMods(Game& game) {
  // The search goes from the top down, since a menu may lie over the battle. The first battle
  // screen met settles it: if it holds no Battle of this kind the answer is null, and screens
  // below are not tried.
  for (int index = game.stack().count(); index >= 1; index--) {
    const Table screen = game.stack().at(index);
    if (screen.get("screenId"_n).text() != "Gen2BattleState" && !flag(screen, "isGen2BattleState"_n)) continue;
    Battle* battle = objectOf<Battle>(screen.get("battle"_n));
    return battle ? std::make_unique<SeenGen2Battle>(game, screen, *battle) : nullptr;
  }
  return nullptr;
}

}  // namespace kirvane::gen2
