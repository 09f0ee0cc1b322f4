#include "ui/field/growth/EvolutionScene.h"

#include "audio/Music.h"
#include "base/Tables.h"
#include "core/Game.h"
#include "core/RomText.h"
#include "core/StateStack.h"
#include "host/graphics/Graphics.h"
#include "kirvane/Evolution.h"
#include "kirvane/Save.h"
#include "ui/Screens.h"
#include "ui/field/growth/EvolutionState.h"
#include "ui/field/growth/Lessons.h"
#include "ui/widgets/Page.h"
#include "ui/widgets/Portrait.h"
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
  EvolvingHold(Game& game, const Function& onDone) : Widget(game) { set("onDone"_n, onDone); }
  void update(double) override {
    if (++steps_ < EvolutionScene::EVOLVING_TEXT_FRAMES) return;
    leave();
    call(get("onDone"_n));
  }

 private:
  int steps_ = 0;
};

// Who evolves next after a battle, whose picture still shows the one before as they were.
class NextToEvolve : public Page {
 public:
  NextToEvolve(Game& game, const Monster& monster)
      : Page(game),
        species_(monster.species()),
        picture_(Portrait::load(Sprites::path(game.data(), species_, Side::front, "evolution", monster))) {
    with(face(), {{"isOpaque"_n, false}, {"holdsUIAnchors"_n, true}, {"coversBattle"_n, true}});  // as EvolutionState
  }
  void exit() override { picture_ = {}; }
  void draw() override { EvolutionState::drawForm(picture_); }
  std::optional<PaletteZones> sgbPalettes(Game& game) override {
    const auto colors = speciesColors(game, species_);
    return colors ? colors : pageColors(game);
  }

 private:
  std::string species_;
  Portrait picture_;
};

void playEvolution(Sequence& then, const Monster& monster, const std::string& newSpecies, const std::string& via) {
  Game& game = then.game();
  if (!Evolution::isPossible(game.data(), newSpecies)) return;
  const std::string oldName = monster.displayName(game.data());
  const std::string intro = romText(game.data(), "_EvolvingText", "What?\n%s is\nevolving!", {oldName});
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
  const Table introBox = game.stack().top();
  introBox.table("stay"_n).set("onShown"_n, {});  // or it and this sequence would keep each other
  then.await([&](const Function& done) { game.stack().push(Held<EvolvingHold>::make(game, done)); });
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

std::optional<std::string> EvolutionScene::request(Game& game, const Monster& monster, const Table& trigger,
                                                   const Value& onDone) {
  const EvolutionRow row = Evolution::pendingFor(game, monster, trigger);
  if (row.absent()) return tellDone(onDone), std::nullopt;
  evolve(game, monster, row.species(), onDone, row.method());
  return row.species();
}

int EvolutionScene::checkParty(Game& game, const Value& onDone, const Table& leveledUp) {
  std::vector<std::pair<Monster, EvolutionRow>> queued;
  for (const Monster& member : Save(game.save()).party()) {
    if (!leveledUp.get(member).truthy()) continue;
    if (EvolutionRow row = Evolution::pendingFor(game, member, Evolution::levelUp()); !row.absent())
      queued.emplace_back(member, row);
  }
  if (queued.empty()) return tellDone(onDone), 0;
  Sequence::run(game, [=](Sequence& then) {
    for (size_t at = 0; at < queued.size(); at++) {
      const auto& [member, row] = queued[at];
      StateStack& stack = then.game().stack();
      Table page;
      if (at > 0) stack.push(page = Held<NextToEvolve>::make(then.game(), member).face());
      playEvolution(then, member, row.species(), row.method());
      stack.remove(page);
    }
    tellDone(onDone);
  });
  return static_cast<int>(queued.size());
}

}  // namespace kirvane
