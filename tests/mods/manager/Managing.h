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
    game->onWriteOptions = [this] { static_cast<void>(OptionsFile().save(game->options())); };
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
  void answer(const Value& given) {  // as the naming screen or the quantity box on top would
    const Function onDone(game->stack().top().get("onDone"_n));
    game->stack().pop();
    onDone({given});
  }

  std::string focused() const { return manager().rows().at(manager().place().cursor - 1).label; }
  std::string rows() const {
    return joinedBy("|", manager().rows(), [](const ManagerRow& row) { return row.glyph + row.label; });
  }
  // The mods of the list, or the stored profiles, each with its mark.
  std::string marks() const {
    ManagerRows marked = manager().rows();
    std::erase_if(marked, [](const ManagerRow& row) { return row.header || !row.onSelect; });
    return joinedBy(" ", marked, [](const ManagerRow& row) { return row.glyph + row.label; });
  }
  bool asks() const { return manager().prompts().overlay() && manager().prompts().overlay()->onYes; }
  bool refuses() const { return manager().prompts().overlay() && !asks(); }
  std::string overlay() const {
    const auto& box = manager().prompts().overlay();
    return box ? joinedBy("|", box->lines) : "";
  }
  const std::string& notice() const { return manager().prompts().notice(); }

 private:
  Table face_;
};

}  // namespace kirvane
