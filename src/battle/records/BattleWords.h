// The words that a battle's fields hold. They are texts, since mods and checkpoints read them, and link play adds its
// own.
#pragma once
#include "kirvane/rules/BattleBasics.h"

namespace kirvane {

struct BattleKind {
  static constexpr const char *WILD = BattleBasics::WILD, *TRAINER = BattleBasics::TRAINER, *LINK = BattleBasics::LINK,
                              *ONLINE = BattleBasics::ONLINE;
  // Only `battleKind()` answers these; the field `kind` of such a battle is WILD.
  static constexpr const char *GHOST = "ghost", *SAFARI = "safari", *DEMO = "oldman";
};

struct BattlePhase {
  static constexpr const char *INTRO = "intro", *MESSAGES = "messages", *MENU = "menu", *MOVE_SELECT = "moveSelect",
                              *MIMIC_SELECT = "mimicSelect", *ONLINE_MENU = "onlineMenu";
};

// Where a battle goes once its queue has drained.
struct AfterQueue {
  static constexpr const char *MENU = "menu", *FINISH = "finish";
};

struct BattleResult {
  static constexpr const char *WIN = "win", *LOSE = "lose", *RUN = "run", *CAUGHT = "caught";
};

struct MusicKind {
  static constexpr const char *WILD = "wild", *TRAINER = "trainer", *GYM = "gym", *FINAL = "final";
};

// The `kind` of a battle's `checkpointOrigin`: what goes on once it has ended.
struct BattleOrigin {
  static constexpr const char *WILD = "wild_encounter", *TRAINER = "trainer_encounter", *SCRIPT = "script_battle";
};

// The animations of balls, which play even when the player has turned animations off.
struct BallAnim {
  static constexpr const char *TOSS = "TOSS_ANIM", *GREAT_TOSS = "GREATTOSS_ANIM", *ULTRA_TOSS = "ULTRATOSS_ANIM",
                              *BLOCK = "BLOCKBALL_ANIM", *POOF = "POOF_ANIM", *HIDE_PIC = "HIDEPIC_ANIM",
                              *SHAKE = "SHAKE_ANIM", *SHOW_PIC = "SHOWPIC_ANIM";
  static constexpr const char* ALL[] = {TOSS, GREAT_TOSS, ULTRA_TOSS, BLOCK, POOF, HIDE_PIC, SHAKE, SHOW_PIC};
};

}  // namespace kirvane
