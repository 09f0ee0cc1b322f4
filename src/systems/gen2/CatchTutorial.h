#pragma once
#include "kirvane/gen2/Save.h"
#include "systems/gen2/AutoInput.h"

namespace kirvane::gen2 {

// The lesson in catching is a real battle that somebody else seems to play: under his name, with his pack and with
// recorded buttons. Whoever calls `begin` calls `finish` on every way out.
struct CatchTutorial {
  static constexpr const char* DEMONSTRATOR_NAME = "GAFFER";
  static constexpr int BATTLETYPE_TUTORIAL = 3;
  static constexpr const char* BALL = "VOSK_BALL";  // thrown whatever the pack answers
  // The first holds the buttons all through the battle; the others answer a text, the battle's menu and the pack.
  static constexpr const char *BATTLE_STREAM = "CATCH_TUTORIAL", *PROMPT_STREAM = "DEMO_A",
                              *MENU_STREAM = "DEMO_DOWN_A", *PACK_STREAM = "DEMO_RIGHT_A";

  // Only while a stream runs: a player who comes to the same prompt is left alone. Menus ask for `skipIdle`.
  static bool rearm(AutoInput& streams, std::string_view stream, bool skipIdle = false);
  static Save demonstratorSave();  // a new one each time, with only what the pack reads

  struct Bracket {
    std::optional<std::string> name{};
    Value textSpeed{};
  };
  static Bracket begin(const Save& save, Table options);
  static void finish(const Save& save, Table options, const Bracket& bracket);
};

}  // namespace kirvane::gen2
