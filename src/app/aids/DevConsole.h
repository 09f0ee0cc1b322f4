#pragma once
#include "core/Screen.h"
#include "host/graphics/TrueTypeFont.h"

namespace kirvane {

// The developer's console: a typed line runs with `game` at hand, and its answer stands under the log's last lines. It
// is a screen, so the game waits meanwhile, but it is drawn over the finished frame. Mods can type too, so a line may
// do what a mod may, and no more.
//
// Its face has `line`, and `answer` with `failed`.
class DevConsole : public Screen {
 public:
  static constexpr const char* KEY = "`";  // opens and closes it
  static void drawIfOpen(const Game& game);

  explicit DevConsole(Game& game);
  void update(double) override;

 private:
  static const ObjectClass& type();
  void onKeyPressed(const std::string& key);
  void onKeyReleased(const std::string& key);
  void onTextInput(const std::string& text);
  void eraseLast();
  void recall(int direction);
  void run();
  void drawOverFrame();

  Game& game_;
  size_t recalled_;                  // the place among the earlier lines
  std::optional<int> erasingSince_;  // logic steps
  TrueTypeFont font_;
};

}  // namespace kirvane
