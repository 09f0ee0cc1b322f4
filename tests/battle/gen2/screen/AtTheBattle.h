/*
 * Runs a whole battle through its screen and turns it into text that a test can compare. begin or
 * meet fills the options from the game and the save, fixes the dice and opens the screen; play
 * then presses buttons and lets the battle run on until the player has to choose. What the text
 * boxes showed gathers in said_, and the result lands in outcome when the screen calls onDone.
 */
#pragma once
#include "audio/Sound.h"
#include "base/Tables.h"
#include "battle/gen2/screen/BattleState.h"
#include "battle/gen2/screen/Provided.h"
#include "ui/gen2/menus/MenusTest.h"

namespace kirvane::gen2 {

// The battle screen under the hands of a player who reads everything and presses only what is a choice.
class AtTheBattle : public MenusTest {
 protected:
  AtTheBattle() { provideBattleScreens(); }
  // The dice and onDone capture this fixture, so the screens are closed while its members still
  // exist.
  ~AtTheBattle() override { game.stack().clear(); }

  // Middle rolls: everything that is likely happens, and nothing else.
  void begin(BattleOptions options, Table setting = Table::make()) {
    options.data = game.data(), options.party = save().party(), options.save = save();
    // A roll of 256 gives 128 unless byte is set, so a byte of 0 or 255 forces the extremes; a
    // roll of 10 gives 5 either way.
    options.dice = Dice([this](int count) { return count == 256 && byte ? *byte : count / 2; });
    const Function done([this](const Values& given) {
      outcome = given[0].text();
      game.stack().pop();
      return Values{};
    });
    face = open(BattleSetting::SCREEN_ID,
                with(setting, {{"battle"_n, Held<Battle>::make(options).face()}, {"onDone"_n, done}}));
  }
  std::string meet(const Monster& wild, const Table& setting = Table::make()) {
    begin({.wild = wild}, setting);
    return play("");
  }
  Monster knowing(Monster monster, const std::vector<std::string>& moves) {
    monster.set("moves"_n, Table::make());
    for (const std::string& move : moves) monster.moves().push(MoveEntry::fresh(game.data().table("moves"_n), move));
    return monster;
  }

  BattleState& screen() const { return *objectOf<BattleState>(face); }
  const ShownSide& shown(Camp side) const { return screen().stage.sides[side]; }

  // Gives all that was said until the next choice, on one line.
  std::string play(std::string_view buttons) {
    said_.clear();
    settle();
    for (const char button : buttons)
      if (button != ' ') press({&button, 1}), settle();
    return said_;
  }

  Table face;
  std::string outcome;
  std::optional<int> byte;         // what every roll of a byte gives
  std::function<void()> eachStep;  // while it plays by itself

 private:
  bool waitsForAChoice() {
    if (objectOf<TextBox>(top()) || !top().get("pending"_n).absent()) return false;
    return !objectOf<ScriptedPage>(top()) || isAmong(top().get("phase"_n).text(), {"menu", "moves"});
  }
  void settle() {
    // Two idle steps in a row are needed, so a menu that shows for a single step does not end the
    // play.
    for (int idle = 0, steps = 0; idle < 2 && game.stack().count() > 0; steps++) {
      ASSERT_LT(steps, 8000) << "no choice is offered after: " << said_;
      const TextBox* box = objectOf<TextBox>(top());
      if (!box) box = objectOf<TextBox>(top().get("textBox"_n));
      // A finished box is met on several steps, and ends_with keeps its text from being added
      // again.
      if (box && (box->done() || box->waiting()))
        if (std::string text = linesOf(*box); !said_.ends_with(text)) said_ += text;
      if (steps % 16 == 0) Sound::stop();
      if (eachStep) eachStep();
      idle = waitsForAChoice() ? idle + 1 : 0;
      // A is pressed only to move text on; at a choice the test's own buttons decide.
      press(idle == 0 && box && (box->done() || box->waiting()) ? "A" : ".");
    }
  }
  static std::string linesOf(const TextBox& box) {
    std::string text;
    for (const Value& line : ListOf<Value>(box.visibleText()))
      text += line.text() + (line.text().ends_with(' ') ? "" : " ");
    return text;
  }

  std::string said_;
};

}  // namespace kirvane::gen2
