/*
 * Decides which evolution a trigger sets off, changes the monster's record, and plays the scene
 * around it. A trigger is checked against the species' rows in `pendingFor`, using the dataset's
 * methods or else the built-in table, and the row that fires gives the new species and the method
 * passed on as `via`. The scene is a Sequence that waits for each box or screen in turn; with
 * graphics the record is changed inside EvolutionState, without them right here. `onDone` comes
 * after all of it, whether or not anything evolved.
 */
#include "ui/field/growth/Evolution.h"

#include "audio/Music.h"
#include "base/Logger.h"
#include "core/Data.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "core/Strings.h"
#include "hooks/RecordCall.h"
#include "hooks/Runtime.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Save.h"
#include "kirvane/Stats.h"
#include "ui/Screens.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/Lessons.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

// A built-in method as plain functions, which `methods` wraps into records that scripts can call.
// `fits` is asked only after the trigger's kind has matched `triggerKind`, so it needn't look at
// the kind itself.
struct EvolutionMethod {
  const char* id;
  const char* triggerKind;
  bool (*fits)(const Monster&, const EvolutionRow&, const Table& trigger);
  std::string (*describe)(const EvolutionRow&, const Table& data);
  bool consumesItem = false;
};

// LEVEL compares with "at least", so a row for level 16 also fires for a monster that reaches 17
// without having evolved. ITEM needs the very item of the row, and TRADE asks for nothing beyond
// the trigger's kind.
constexpr EvolutionMethod EVOLUTION_METHODS[] = {
    {Evolution::LEVEL, "levelup",
     [](const Monster& monster, const EvolutionRow& row, const Table&) { return monster.level() >= row.level(); },
     [](const EvolutionRow& row, const Table&) { return Strings::get("Level %d", row.level()); }},
    {Evolution::ITEM, "item",
     [](const Monster&, const EvolutionRow& row, const Table& trigger) { return trigger.get("item"_n).is(row.item()); },
     [](const EvolutionRow& row, const Table& data) { return Data(data).itemName(row.item()); }, true},
    {Evolution::TRADE, "trade", [](const Monster&, const EvolutionRow&, const Table&) { return true; },
     [](const EvolutionRow&, const Table&) { return Strings::get("Trade"); }},
};

// A method that fails doesn't fire.
bool methodFires(const Table& method, const std::string& id, const Values& arguments) {
  // The method's own check, which is handed to the hook along with the arguments, or asked
  // directly when nobody wants the hook. A check that gives no result counts as false.
  const auto own = [&](const Values& given) {
    return callField(method, "check"_n, given, "evolution method", id).value_or(Values{false});
  };
  constexpr Name HOOK = "evolution.check"_n;
  return (Runtime::wantsHook(HOOK) ? Runtime::call(HOOK, own, arguments) : own(arguments))[0].truthy();
}

// Logs as it refuses, so it should be asked only about an evolution that would otherwise take
// place.
bool canEvolveInto(const Table& data, const std::string& species) {
  if (!Data(data).species().table(species).absent()) return true;
  Logger::warn("evolution into unknown species %s skipped", species);
  return false;
}

void tellDone(const Value& onDone) {
  if (onDone.kind() == Kind::function) Function{onDone}({});
}

// Draws nothing, and keeps the box beneath it from taking a press.
class EvolvingHold : public Widget {
 public:
  EvolvingHold(Game& game, const Function& onDone) : Widget(game) { set("onDone"_n, onDone); }
  void update(double) override {
    // Counts before it compares: 49 updates pass by, and the 50th ends the hold.
    if (++steps_ < Evolution::EVOLVING_TEXT_FRAMES) return;
    // It must be off the stack before the sequence goes on, since the next step pushes a screen
    // over the announcing box.
    leave();
    call(get("onDone"_n));
  }

 private:
  int steps_ = 0;
};

// Ends without calling `onDone`, which its callers do after it, so that several evolutions can
// follow each other in one sequence.
void playEvolution(Sequence& then, const Monster& monster, const std::string& newSpecies, const std::string& via) {
  Game& game = then.game();
  if (!canEvolveInto(game.data(), newSpecies)) return;
  // Read before the species changes, because the result text names the monster as it was called
  // until now.
  const std::string oldName = monster.displayName(game.data());
  const std::string intro = romText(game.data(), "_EvolvingText", "What?\n%s is\nevolving!", {oldName});
  // Without graphics there is no movie: the record changes at once and one text tells both the
  // start and the result. The moves come after `apply`, so they are looked up for the new species.
  if (!Graphics::ready()) {
    Music::play(game.data(), Music::special(game.data(), "evolution"));
    Evolution::apply(game, monster, newSpecies, via);
    then.sayWithJingle(intro + "\f" + EvolutionState::resultText(game.data(), oldName, newSpecies), "Get_Item2");
    Music::restoreMap(game.data());
    return Lessons::teachLevel(then, monster, monster.level(), Lessons::Occasion::evolution);
  }
  // Goes on as soon as the text is shown. The box stays, so that the movie can begin over it.
  then.await([&](const Function& shown) {
    TextBox::show(game, intro, {}, Table::make({{"stay"_n, Table::make({{"onShown"_n, shown}})}}));
  });
  const Table introBox = game.stack().top();
  introBox.table("stay"_n).set("onShown"_n, {});  // or it and this sequence would keep each other
  then.await([&](const Function& done) { game.stack().push(Held<EvolvingHold>::make(game, done)); });
  // This screen applies the evolution and teaches the moves itself, or does neither when the
  // player stops it, so nothing is left to do here but to clear the box.
  then.await([&](const Function& done) {
    Screens::push(game, "EvolutionState", {monster, newSpecies, done, via.empty() ? Value() : Value(via)});
  });
  // Popped only when it is on top, or another screen would be taken away in its place.
  if (game.stack().top().is(introBox)) game.stack().pop();
}

}  // namespace

bool EvolutionRow::leadsSomewhere(const Table& data) const {
  return canEvolveInto(data, species());
}

Table Evolution::methods() {
  Table records = Table::make();
  for (const EvolutionMethod& method : EVOLUTION_METHODS) {
    // The arguments are those that `pendingFor` gives: the game, the monster, the row and the
    // trigger. Capturing `method` by reference is sound because the table it points into lasts as
    // long as the program.
    const Function check([&method](const Values& given) {
      const Table trigger(given[3]);
      return Values{trigger.get("kind"_n).is(method.triggerKind) &&
                    method.fits(Monster(given[1]), EvolutionRow(given[2]), trigger)};
    });
    const Function describe(
        [&method](const Values& given) { return Values{method.describe(EvolutionRow(given[0]), Table(given[1]))}; });
    records.set(Value(method.id),
                Table::make({{"check"_n, check}, {"describe"_n, describe}, {"consumesItem"_n, method.consumesItem}}));
  }
  return records;
}

// Goes through the rows in the dataset's order and stops at the first that fires. The built-in
// methods stand in only when the dataset has no `evolution_methods` at all; they aren't merged
// into a table that lacks some of them.
EvolutionRow Evolution::pendingFor(Game& game, const Monster& monster, const Table& trigger) {
  const Table data = game.data(), merged = data.table("evolution_methods"_n);
  const Table known = merged.absent() ? methods() : merged;
  // No built-in method answers to "manual", so without a trigger only a method from the dataset or
  // the hook can fire.
  const Table asked = trigger.absent() ? Table::make({{"kind"_n, "manual"}}) : trigger;
  for (const EvolutionRow& row : EvolutionRow::of(monster.speciesIn(data))) {
    const Table method = known.table(row.method());
    if (method.get("check"_n).kind() != Kind::function) continue;
    // The species is checked last, so the log names only rows that would have fired. A row that
    // leads nowhere is passed over and the next one still gets its turn.
    if (methodFires(method, row.method(), {game.face(), monster, row, asked}) && row.leadsSomewhere(data)) return row;
  }
  return {};
}

// Looks only at rows of the built-in LEVEL method, and gives the species even if the dataset
// doesn't have it.
std::optional<std::string> Evolution::pendingLevelEvo(const Table& data, const Monster& monster) {
  for (const EvolutionRow& row : EvolutionRow::of(monster.speciesIn(data)))
    if (row.method() == LEVEL && monster.level() >= row.level()) return row.species();
  return std::nullopt;
}

void Evolution::apply(Game& game, Monster monster, const std::string& newSpecies, const std::string& via) {
  // Checked before the first change, so a failure leaves the monster as it was.
  const Species species(Data(game.data()).species().get(newSpecies));
  if (species.absent()) throw Error("evolve into unknown species " + newSpecies);
  const std::string fromSpecies = monster.species();
  // The damage is kept, not the share of HP: 30 of 50 has lost 20, and with a new maximum of 70
  // becomes 50. If the new maximum is lower than the damage, the result is held at 1. It must be
  // taken before the stats are replaced.
  const int hpLost = std::max(0, monster.maxHp() - monster.hp());
  monster.set("species"_n, newSpecies);
  monster.set("typeBytes"_n, {});  // an imported monster would be exported with the types that it had before
  monster.stats(Stats::calc(species, monster.level(), monster.dvs(), monster.statExp()));
  monster.hp(std::max(1, monster.maxHp() - hpLost));
  Save(game.save()).markOwned(newSpecies);
  if (!Runtime::wants("kirvane.evolved"_n)) return;
  Runtime::emit("kirvane.evolved"_n, Table::make({{"mon"_n, monster},
                                                  {"fromSpecies"_n, fromSpecies},
                                                  {"toSpecies"_n, newSpecies},
                                                  {"via"_n, via.empty() ? Value() : Value(via)}}));
}

void Evolution::learnEvolutionMoves(Game& game, const Monster& monster, const Value& onDone) {
  Sequence::run(game, [=](Sequence& then) {
    Lessons::teachLevel(then, monster, monster.level(), Lessons::Occasion::evolution);
    tellDone(onDone);
  });
}

void Evolution::evolve(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone,
                       const std::string& via) {
  Sequence::run(game, [=](Sequence& then) {
    playEvolution(then, monster, newSpecies, via);
    tellDone(onDone);
  });
}

std::optional<std::string> Evolution::request(Game& game, const Monster& monster, const Table& trigger,
                                              const Value& onDone) {
  const EvolutionRow row = pendingFor(game, monster, trigger);
  // With nothing to show, `onDone` is called before this returns, so a caller has to be ready for
  // it by then.
  if (row.absent()) return tellDone(onDone), std::nullopt;
  evolve(game, monster, row.species(), onDone, row.method());
  return row.species();
}

int Evolution::checkParty(Game& game, const Value& onDone, const Table& leveledUp) {
  std::vector<std::pair<Monster, EvolutionRow>> queued;
  for (const Monster& member : Save(game.save()).party()) {
    // The table is keyed by the monster's own record, not by its place in the party.
    if (!leveledUp.get(member).truthy()) continue;
    if (EvolutionRow row = pendingFor(game, member, levelUp()); !row.absent()) queued.emplace_back(member, row);
  }
  if (queued.empty()) return tellDone(onDone), 0;
  // Everyone was chosen before the first scene begins, so no scene changes who is in the queue.
  // They play one after the other, and `onDone` comes once, after the last.
  Sequence::run(game, [=](Sequence& then) {
    for (const auto& [member, row] : queued) playEvolution(then, member, row.species(), row.method());
    tellDone(onDone);
  });
  // Counts the scenes queued; B may still stop one of them.
  return static_cast<int>(queued.size());
}

}  // namespace kirvane
