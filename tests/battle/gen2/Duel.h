/*
 * The shared fixture for battles without a screen. A test builds monsters, begins a battle with
 * them and gets the events of each turn back as lines of text. The dice read the rolls anew at
 * every draw, so a test can lay them out before or after the battle begins, and again between
 * turns.
 */
#pragma once
#include <gmock/gmock.h>

#include <deque>

#include "battle/gen2/turn/Turn.h"
#include "core/GameVersion.h"
#include "hooks/Runtime.h"
#include "kirvane/gen2/Mon.h"
#include "support/Logged.h"
#include "support/Lua.h"
#include "support/Practice.h"

namespace kirvane::gen2 {

// Battles on the practice cartridge. Until a test lays out rolls, every draw is the middle one: moves hit, and nothing
// that is rare happens.
class Duel : public testing::Test {
 protected:
  using Lines = std::vector<std::string>;
  // The runtime and the game version outlive a test, so both are put back here. Rolls that nobody
  // drew fail the test.
  void TearDown() override {
    EXPECT_TRUE(!rolls || rolls->empty()) << "rolls were not drawn";
    Runtime::reset();
    GameVersion::set("oxa");
  }

  Monster monster(const std::string& species, int level, const Lines& moves) const {
    MoveList known(Table::make());
    for (const std::string& move : moves) known.push(MoveEntry::fresh(data.table("moves"_n), move));
    // Each byte 0x88 holds two halves of 8, about the middle of 0 to 15, so monsters of one
    // species and level get equal stats.
    return Mon::make(data, species, level, {.dvs = Mon::dvsOfBytes(0x88, 0x88), .moves = known});
  }
  static TrainerRecord trainerWith(const Table& party) { return TrainerRecord(Table::make({{"party"_n, party}})); }

  Battle& begin(const Table& party, const Monster& wild, const TrainerRecord& trainer = {}) {
    const Dice dice([this](int count) {
      if (!rolls) return count / 2;
      // A draw too many throws instead of making up a number, because whatever came after it would
      // be read from the wrong place.
      if (rolls->empty()) throw std::runtime_error("one draw too many, of " + std::to_string(count));
      const auto [roll, of] = rolls->front();
      rolls->pop_front();
      // The range is compared too, so a roll meant for accuracy, of 100, can't quietly serve a
      // step that draws of 256.
      EXPECT_EQ(count, of);
      return roll;
    });
    held = Held<Battle>::make(
               BattleOptions{
                   .data = data, .party = Party(party), .wild = wild, .trainer = trainer, .save = save, .dice = dice})
               .face();
    return battle();
  }
  Battle& battle() const { return Battle::of(held); }

  // Each event by its text, or by its kind.
  static Lines told(const BattleEvents& events) {
    Lines lines;
    for (const BattleEvent& event : events) lines.push_back(event.text().empty() ? event.kind() : event.text());
    return lines;
  }
  Lines turn(const BattleAction& action) { return told(Turn(battle()).takeTurn(action)); }
  Lines attack(const std::string& move) { return turn(BattleAction::attack(move)); }

  Table data = practice::dataset("orvo"), held;
  Save save{literal("{player = {name = 'TOVAL', id = 7, money = 100, badges = {}}}")};
  // Without a list the middle is drawn. An empty list is something else: it allows no draw at all.
  std::optional<std::deque<std::pair<int, int>>> rolls;  // what falls, and of how many
};

}  // namespace kirvane::gen2
