/*
 * Turns an escort's stored way into walks for guide and player, and moves the two together.
 * planFrom looks up the preamble of the starting cell, joins it to the player's way and reverses
 * the whole, since both are kept from the end backwards. walkInStep then spends the guide's head
 * start and pairs the remaining steps one by one. The record functions give the same data as
 * tables.
 */
#include "story/home/Escort.h"

#include "base/text/Format.h"
#include "core/Strings.h"
#include "story/PlaceScripts.h"

namespace kirvane {

namespace {

Table movesRecord(const std::vector<Escort::Move>& moves) {
  Table names = Table::make();
  for (const Escort::Move& move : moves) names.append(move ? std::string(directionName(*move)) : Strings::source("NO"));
  return names;
}

}  // namespace

void walkInStep(Scene& scene, Entity guide, const Walk& guideSteps, const Walk& playerSteps, int headStart) {
  const Entity player = scene.player();
  if (guide.absent()) return scene.walk(player, playerSteps);
  const Value pace = player.get("stepFramesCur"_n);
  // The guide borrows the player's current pace, or the usual one where no current pace is set. It
  // is emptied again at the end, so he does not keep it.
  guide.set("stepFrames"_n, pace.absent() ? player.get("stepFrames"_n) : pace);
  // The head start must not exceed the guide's own steps, as nothing here limits it.
  auto next = guideSteps.begin() + headStart;
  scene.walk(guide, Walk(guideSteps.begin(), next));
  for (const Direction step : playerSteps) {
    // The guide is started first without waiting for him, and the player's walk then fills the
    // same time.
    next == guideSteps.end() ? scene.world().marchInPlace(guide) : scene.startWalk(guide, {*next++});
    scene.walk(player, step);
  }
  guide.set("stepFrames"_n, {});
}

std::optional<Escort::Plan> Escort::planFrom(Cell cell) const {
  constexpr int FRAMES_OF_A_CELL = 8;
  const auto found = std::ranges::find(preambles, cell, [](const auto& entry) { return entry.first; });
  if (found == preambles.end()) return std::nullopt;
  // Drops the entry that the preamble replaces; the player's way must not be empty.
  Walk steps(playerWay.begin(), playerWay.end() - 1);
  int waits = 0;
  for (const Move& move : found->second) move ? steps.push_back(*move) : void(waits++);
  std::ranges::reverse(steps);
  // Eight waits give a head start of one cell, and fewer than eight are rounded down to none.
  return Plan{steps, waits / FRAMES_OF_A_CELL};
}

bool Escort::mayBegin(const Scene& scene) {
  return !scene.runnerBusy() && scene.world().scriptMoves().length() == 0;
}

Table Escort::playerWayRecord() const {
  // The record begins with one NO, which playerWay itself leaves out.
  std::vector<Move> moves{std::nullopt};
  moves.insert(moves.end(), playerWay.begin(), playerWay.end());
  return movesRecord(moves);
}

Table Escort::preamblesRecord() const {
  Table byCell = Table::make();
  for (const auto& [cell, moves] : preambles)
    byCell.set(Value(formatText("%d,%d", cell.x, cell.y)), movesRecord(moves));
  return byCell;
}

Function Escort::planFunction() const {
  return Function([escort = *this](const Values& given) {
    const std::optional<Plan> plan = escort.planFrom(Cell::from(given[0], given[1]));
    if (!plan) return Values{};
    return Values{Table::make({{"steps"_n, directions(plan->steps)}, {"guyHeadStart"_n, plan->guyHeadStart}})};
  });
}

}  // namespace kirvane
