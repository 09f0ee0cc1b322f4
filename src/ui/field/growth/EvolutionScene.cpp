/*
 * Plays evolutions as Sequences, while Evolution picks the row and changes the record. Each public
 * call either starts one sequence or, with nothing to evolve, calls `onDone` straight away. In the
 * scene an announcing box stays below a short hold and then the EvolutionState, and is removed
 * last.
 */
#include "ui/field/growth/EvolutionScene.h"

#include "audio/Music.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Evolution.h"
#include "kirvane/Save.h"
#include "ui/Screens.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/Lessons.h"
#include "ui/widgets/Sequence.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

namespace {

void tellDone(const Value& onDone) {
  if (onDone.kind() == Kind::function) Function{onDone}({});
}

// Draws nothing, and keeps the box beneath it from taking a press.
class EvolvingHold : public Widget {
 public:
  // The callback is kept as a field of the widget's record, from which `update` reads it when the
  // time is up.
  EvolvingHold(Game& game, const Function& onDone) : Widget(game) { set("onDone"_n, onDone); }
  void update(double) override {
    // With a limit of 50, the first 49 updates return here.
    if (++steps_ < EvolutionScene::EVOLVING_TEXT_FRAMES) return;
    leave();
    call(get("onDone"_n));
  }

 private:
  int steps_ = 0;
};

// An evolution that is impossible or stopped simply returns, and the caller's sequence goes on to
// the next monster or to `onDone`.
void playEvolution(Sequence& then, const Monster& monster, const std::string& newSpecies, const std::string& via) {
  Game& game = then.game();
  if (!Evolution::isPossible(game.data(), newSpecies)) return;
  const std::string oldName = monster.displayName(game.data());
  const std::string intro = romText(game.data(), "_EvolvingText", "What?\n%s is\nevolving!", {oldName});
  // Here `apply` has to come before `teachLevel`, which reads the species from the record and
  // would otherwise teach the old form's moves.
  if (!Graphics::ready()) {
    Music::play(game.data(), Music::special(game.data(), "evolution"));
    Evolution::apply(game, monster, newSpecies, via);
    then.sayWithJingle(intro + "\f" + EvolutionState::resultText(game.data(), oldName, newSpecies), "Get_Item2");
    Music::restoreMap(game.data());
    return Lessons::teachLevel(then, monster, monster.level(), Lessons::Occasion::evolution);
  }
  then.await([&](const Function& shown) {
    TextBox::show(game, intro, {}, Table::make({{"stay"_n, Table::make({{"onShown"_n, shown}})}}));
  });
  // Once its text is shown the box is still the top one. It is remembered, to be recognised when
  // the screens above it have gone.
  const Table introBox = game.stack().top();
  introBox.table("stay"_n).set("onShown"_n, {});  // or it and this sequence would keep each other
  // The hold is pushed above the box, so a press during these frames can't reach it.
  then.await([&](const Function& done) { game.stack().push(Held<EvolvingHold>::make(game, done)); });
  // `done` comes once the movie has left the stack and the new moves are through. An empty `via`
  // is passed as absent.
  then.await([&](const Function& done) {
    Screens::push(game, "EvolutionState", {monster, newSpecies, done, via.empty() ? Value() : Value(via)});
  });
  if (game.stack().top().is(introBox)) game.stack().pop();
}

}  // namespace

void EvolutionScene::learnEvolutionMoves(Game& game, const Monster& monster, const Value& onDone) {
  Sequence::run(game, [=](Sequence& then) {
    Lessons::teachLevel(then, monster, monster.level(), Lessons::Occasion::evolution);
    tellDone(onDone);
  });
}

void EvolutionScene::evolve(Game& game, const Monster& monster, const std::string& newSpecies, const Value& onDone,
                            const std::string& via) {
  Sequence::run(game, [=](Sequence& then) {
    playEvolution(then, monster, newSpecies, via);
    tellDone(onDone);
  });
}

// The returned species is the one whose scene has been started. It doesn't tell that the monster
// has changed already, nor that the player lets it.
std::optional<std::string> EvolutionScene::request(Game& game, const Monster& monster, const Table& trigger,
                                                   const Value& onDone) {
  const EvolutionRow row = Evolution::pendingFor(game, monster, trigger);
  if (row.absent()) return tellDone(onDone), std::nullopt;
  evolve(game, monster, row.species(), onDone, row.method());
  return row.species();
}

int EvolutionScene::checkParty(Game& game, const Value& onDone, const Table& leveledUp) {
  // Monster and row are kept together, since the row holds both the species and the method that
  // the scene needs.
  std::vector<std::pair<Monster, EvolutionRow>> queued;
  for (const Monster& member : Save(game.save()).party()) {
    if (!leveledUp.get(member).truthy()) continue;
    if (EvolutionRow row = Evolution::pendingFor(game, member, Evolution::levelUp()); !row.absent())
      queued.emplace_back(member, row);
  }
  if (queued.empty()) return tellDone(onDone), 0;
  // The queue is captured by copy, because the sequence can go on after this call has returned.
  Sequence::run(game, [=](Sequence& then) {
    for (const auto& [member, row] : queued) playEvolution(then, member, row.species(), row.method());
    tellDone(onDone);
  });
  return static_cast<int>(queued.size());
}

}  // namespace kirvane
