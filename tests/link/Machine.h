#pragma once
#include "battle/BattleState.h"
#include "battle/flow/BattleMenus.h"
#include "link/LinkData.h"
#include "support/TestGame.h"

namespace kirvane {

// One of several games in a test. What a battle would only show is taken out of its queue unplayed, unless
// the machine watches.
struct Machine {
  Machine(const Table& data, const char* name) : game(data) {
    Save(game.save()).player().name(name);
    game.stack().push(Table::make());
  }
  ~Machine() { game.stack().clear(); }

  BattleState* battle() const {
    for (const Table screen : ListOf<Table>(game.stack().states()))
      if (auto* found = objectOf<BattleState>(screen)) return found;
    return nullptr;
  }
  Table top() const { return game.stack().top(); }
  std::string phase() const { return top().get("phase"_n).text(); }

  void step() {
    if (BattleState* running = battle()) watches ? watchShow(*running) : skipShow(*running);
    game.step();
  }
  // From the command menu.
  void useMove(int slot) {
    if (battle()->menus().chooseMenu("fight") && phase() == BattlePhase::MOVE_SELECT)
      static_cast<void>(battle()->menus().chooseMove(slot));
  }
  void pickMember(int position) {
    top().set("index"_n, position);
    game.press(Button::a);
  }

  TestGame game;
  std::string said;
  bool watches = false;

 private:
  // A stretch of it, with every animation, and now and then its picture.
  void watchShow(BattleState& running) {
    for (int i = 0; i < 30 && battle() && phase() == BattlePhase::MESSAGES; i++) {
      if (i == 0) running.draw();
      game.press(Button::b);
    }
  }

  void skipShow(BattleState& running) {
    using enum QueueRow::Type;
    QueueState state = running.queueState();
    for (QueueRow row; !(row = state.rows().at(1)).absent() && row.type() != function && row.type() != screen;) {
      if (row.type() == text) said += row.text() + '|';
      state.rows().remove(1);
    }
    running.scenery().introSlide({});
    // One that was queued in the very step in which it began.
    if (!state.current().absent()) said += state.current().text() + '|';
    state.current({});
  }
};

// The search for leaks cannot look into the heap.
inline void collectBattles() {
  for (int round = 0; round < 4; round++) collectAllGarbage();
}

}  // namespace kirvane
