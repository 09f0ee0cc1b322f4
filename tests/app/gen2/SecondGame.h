/*
 * Boots the second-generation game for tests and drives it from outside: keys go in through the
 * Lua input object, and the screen stack, the load report and the stored options come back as
 * text. A press needs frames to take effect, so tap runs one after each half, while hold leaves
 * the frames to its caller.
 */
#pragma once
#include "app/Booted.h"
#include "base/text/Format.h"
#include "render/color/GbcPalette.h"
#include "save/gen2/OptionsBlock.h"
#include "support/TempTime.h"

namespace kirvane {

class SecondGame : public Booted {
 protected:
  // Hands GbcPalette empty options, since it is set through a static call and would outlast the
  // fixture.
  ~SecondGame() override { GbcPalette::applyOptions({}); }

  // Stands in the bedroom of a new game.
  void begin(const std::string& edition = "orvo") {
    Configuration configuration;
    configuration.straightIntoWorld = true;
    boot(configuration, edition);
    frames(2);
  }
  std::string screens() {
    return lua(R"(local ids = {}
      for at, screen in ipairs(game.stack.states) do ids[at] = screen.screenId or '?' end
      return table.concat(ids, ' '))")
        .text();
  }
  // The load report, when it is open.
  std::string reported() {
    return lua("return game.stack:top() and table.concat(game.stack:top().lines or {}, '|')").text();
  }
  void hold(const std::string& button, bool down) {
    lua(formatText("game.input:source%s('%s', 'test')", down ? "Press" : "Release", button));
  }
  void tap(const std::string& button) {
    hold(button, true), frames(1);
    hold(button, false), frames(1);
  }
  static Value stored(const Name& option) { return gen2::OptionsBlock::loadOptions().get(option); }

  TempTime time;
};

}  // namespace kirvane
