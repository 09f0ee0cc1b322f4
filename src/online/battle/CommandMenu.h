#pragma once
#include <functional>

#include "online/protocol/BattleBoundary.h"
#include "online/protocol/Outbound.h"

namespace kirvane {
class Game;
}

namespace kirvane::online {

// What the player can answer to the server's last boundary: a list of rows, or a notice in its place. It sends nothing
// itself; A and B give the command that they mean. What a server must not ask raises Error.
class CommandMenu {
 public:
  using Command = outbound::BattleCommand;
  using Step = std::function<std::optional<Command>()>;  // gives nothing when it only leads to another list
  static constexpr size_t LABEL_BYTES = 17;              // that a row has room for
  enum class Mode { waiting, choosing, evolution, complete, rejected, spectating };
  struct Row {
    std::string label;
    Step choose;  // a row without one can't be chosen
  };
  struct Window {
    int first, end;
  };

  explicit CommandMenu(Game& game) : game_(game) {}
  void configureMode(const BattleBoundary& boundary, bool isSpectator);

  std::optional<Command> accept();
  std::optional<Command> back();
  void move(int rows);  // round both ends

  Mode mode() const { return mode_; }
  const std::vector<Row>& rows() const { return rows_; }
  int index() const { return index_; }  // rows count from 0
  void index(int row) { index_ = row; }
  Window visibleRows() const;

 private:
  using Rows = std::vector<Row>;
  enum class Target { none, kirvane, move };
  struct Item {
    std::string key;
    Target target = Target::none;
  };

  void show(Rows rows, Step back = {}, Mode mode = Mode::choosing);
  Step opens(std::function<void()> list);
  void setMainMode();
  void setChoiceMode(std::string_view detail);
  void openMoves();
  void openParty();
  void openItems();
  void openItemParty(const Item& item);
  void openItemMoves(const Item& item, const BattleMon& member);
  Rows healthyParty() const;

  std::string memberLabel(const BattleMon& mon) const;
  std::string moveName(const std::optional<std::string>& key, size_t mostBytes) const;
  static std::optional<Target> targetOf(const std::string& item);

  Game& game_;
  BattleBoundary boundary_;                     // the last one
  std::optional<BattleBoundary> forcedChoice_;  // the one that is still due, for as long as its answers are refused
  Mode mode_ = Mode::waiting;
  Rows rows_;
  Step back_;
  int index_ = 0;
};

}  // namespace kirvane::online
