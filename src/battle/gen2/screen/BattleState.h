#pragma once
#include <deque>
#include <set>

#include "battle/gen2/Battle.h"
#include "battle/gen2/screen/BattleMenu.h"
#include "battle/gen2/screen/BattleSetting.h"
#include "battle/gen2/screen/BattleStage.h"
#include "ui/gen2/scenes/ScriptedPage.h"

namespace kirvane::gen2 {

// The battle screen. It hands the player's choices to the rules and shows their events, one after the other; what it
// shows of HP, status and pictures is how far those have got. It only orders its parts, which are made on the spot:
// Entrances, EventShow, Commands, Throws and Aftermath. Its options are a BattleSetting.
class BattleState : public ScriptedPage {
 public:
  BattleState(Game& game, const Table& options);
  static const ObjectClass& type();
  void draw() override;
  void exit() override;

  // Mods may call these, and replace them.
  void push(const Table& event);  // to be shown after those that wait
  void openPack();
  void openParty(bool forced);
  void finishBattle();
  void askNickname(const Monster& monster);
  void playCry(const Monster& monster);
  void swapMoves(int one, int other);
  void playVictoryMusic();
  bool lowHealthAlarmActive() const;
  std::string bgMode() const;

  // For its parts.
  using ScriptedPage::beep, ScriptedPage::data;
  using ScriptedPage::context, ScriptedPage::game, ScriptedPage::pressed, ScriptedPage::pressedAOrB;
  BattleSetting setting() const { return BattleSetting(face()); }
  Battle& battle() const { return Battle::of(setting().battle()); }
  void announce(const std::string& text);  // it stays while something else goes on
  void say(const std::string& text);       // and is left to be read
  void hush();
  bool animate(const AnimView::Cue& cue, bool keepSprites = false);  // false when there is none
  void queue(const BattleEvents& more, bool first = false);

  BattleStage stage;
  BattleMenu menu{*this};
  std::deque<BattleEvent> events;
  std::set<int> grown;              // the places in the party of those that have gained a level
  std::optional<StatSet> newStats;  // in their window
  StartedSound cry;
  bool decided = false;  // the player has seen the end: no more alarm
  uint8_t fade = BgState::NORMAL_PAL;

 private:
  Value run() override;
  void advance() override;
  Rgb paper() const override;
  uint8_t shades() const { return stage.view.playing() ? stage.view.bgp() : fade; }
  bool leaving_ = false;
};

// What the parts of the screen derive from. They keep nothing of their own.
class BattleScreenPart {
 public:
  explicit BattleScreenPart(BattleState& of) : screen(of), battle(of.battle()), stage(of.stage) {}

 protected:
  BattleState& screen;
  Battle& battle;
  BattleStage& stage;
};

}  // namespace kirvane::gen2
