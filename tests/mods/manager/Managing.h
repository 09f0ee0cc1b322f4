#pragma once
#include "base/text/Join.h"
#include "mods/loader/Modded.h"
#include "mods/manager/ManagerState.h"
#include "ui/Screens.h"

namespace kirvane {

// The manager over mods in memory.
class Managing : public Modded {
 protected:
  void open() {
    ManagerState::provide();
    face_ = Screens::push(*game, "ManagerState");
  }
  // Boots anew, with the options as the last game has written them.
  void restart(LoaderOptions options = {}) {
    boot(std::move(options));
    open();
  }
  const ManagerState& manager() const { return *objectOf<ManagerState>(face_); }

  // u, d, l, r, A, B, S for START and s for SELECT.
  void press(std::string_view buttons) {
    using enum Button;
    for (const char letter : buttons) {
      game->press(std::array{up, down, left, right, a, b, start, select}[std::string_view("udlrABSs").find(letter)]);
      game->step();
    }
  }
  void focus(const std::string& label) {
    for (size_t tries = manager().rows().size(); focused() != label; press("d")) ASSERT_GT(tries--, 0u) << label;
  }
  void on(const std::string& label, std::string_view buttons) {
    focus(label);
    press(buttons);
  }
  void spell(std::string_view name) {  // from the first letter of the page on
    LetterPage::Spot at;
    for (const char letter : name) {
      const int place = letter - 'A';
      for (; at.row != place / 9 + 1; at.row += at.row < place / 9 + 1 ? 1 : -1)
        press(at.row < place / 9 + 1 ? "d" : "u");
      for (; at.column != place % 9 + 1; at.column = at.column % 9 + 1) press("r");
      press("A");
    }
    press("S");
  }

  std::string focused() const { return manager().rows().at(manager().place().cursor - 1).label; }
  std::string rows() const {
    return joinedBy("|", manager().rows(),
                    [](const ManagerRow& row) { return row.mark.empty() ? row.label : row.mark + " " + row.label; });
  }
  std::string overlay() const {
    const auto& box = manager().prompts().overlay();
    return box ? joinedBy("|", box->lines) : "";
  }
  const std::string& notice() const { return manager().prompts().notice(); }

 private:
  Table face_;
};

}  // namespace kirvane
