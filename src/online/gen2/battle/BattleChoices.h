#pragma once
#include "online/gen2/protocol/BattleState.h"

namespace kirvane::gen2::wire {

// The menus over what a battle's last frame offers: a grid of four groups, each with a list, or one list of all. Where
// a choice is listed is only for show; what is sent is always its own id.
class BattleChoices {
 public:
  enum class Menu { direct, root, list };  // `list`: that of one group
  using Group = BattleChoice::Group;
  static constexpr int GROUPS = 4, VISIBLE = 4;

  void configureMenu(const BattleState& frame);

  Menu menu() const { return menu_; }
  int index() const { return index_; }    // from 0: in the root, a cell of the grid, which is the group there
  int scroll() const { return scroll_; }  // entries above the first in view
  const std::vector<BattleChoice>& shown() const { return shown_; }  // of the list
  bool groupEnabled(Group group) const;

  // Each false when nothing there can be chosen. The cursor only ever rests on what can.
  bool moveCursor(int rows);
  bool moveRootCursor(int columns, int rows);
  bool pointAt(int index);  // the headset's pointer

  // What A means: the choice to send, or nothing when it only opened a list, or could do nothing.
  std::optional<BattleChoice> accept();
  // What B means: the same.
  std::optional<BattleChoice> back();

 private:
  std::vector<BattleChoice> choicesOf(Group group) const;
  Group groupOf(const BattleChoice& choice) const;
  void enterRoot();
  void list(Menu menu, std::vector<BattleChoice> choices);
  void showCursor();

  BattleState::Prompt prompt_ = BattleState::Prompt::wait;
  std::vector<BattleChoice> choices_, shown_;
  Menu menu_ = Menu::direct;
  int index_ = 0, scroll_ = 0;
};

}  // namespace kirvane::gen2::wire
