#pragma once
#include "base/Record.h"
#include "ui/gen2/Panel.h"

namespace kirvane::gen2 {

// The menu of the START button. `items` are those of the class's `ITEMS` that the player has earned, as mods have left
// them through "ui.start_menu.items": each {label, id, description}. A row with `onSelect` runs that; one with an id is
// reported to `onChoose`, unless it quits. The cursor is `list.index`, and stays in the class's `lastIndex`. The option
// `onlineProfileReady` is there only in an online game: whether `save` is what the server keeps of the player.
class StartMenu : public Panel {
 public:
  StartMenu(Game& game, const Table& options);
  void update(double) override;
  void draw() override;

  static const ObjectClass& type();
  // The row of `ITEMS` with this id. Its `screen`, where it has one, is all that it opens.
  static Table rowOf(const std::string& id);

 private:
  ListOf<Table> items() const { return ListOf<Table>(get("items"_n)); }
  Table list() const { return Table(get("list"_n)); }
  int index() const;
  void moveTo(int row);
  bool isOnline() const { return !get("onlineProfileReady"_n).absent(); }
  bool isOffered(const Table& row) const;
  bool isEarned(const std::string& id) const;
  void choose(const Table& row);
  void confirm(const std::string& question, void (*yes)(Game&));
  void drawContest() const;

  bool asks_ = false;  // and steps aside for the question
};

}  // namespace kirvane::gen2
