#pragma once
#include <memory>

#include "base/Value.h"

namespace kirvane {

class Fiber;
class Game;

// Texts, questions and screens that follow one another, written straight down:
//
//   Sequence::run(game, [mon](Sequence& then) {
//     if (!then.ask("Look at it?")) return;
//     then.await([&](const Function& done) { then.game().stack().push(Held<StatBox>::make(then.game(), mon, done)); });
//   });
//
// What it waits for keeps it alive: when that screen is thrown away, the sequence never goes on and is collected. So it
// must not hold that screen itself. What it raises reaches whoever began or resumed it.
class Sequence : public std::enable_shared_from_this<Sequence> {
 public:
  using Body = std::function<void(Sequence&)>;
  // Runs until its first wait. It goes on after a wait only while it is `wanted`, and in the same playthrough.
  static void run(Game& game, Body body, std::function<bool()> wanted = {});
  void end();  // where it is, for an owner that does not leave it to the collector

  Sequence(Game& game, Body body, std::function<bool()> wanted);
  ~Sequence();
  Game& game() const { return game_; }

  // Begins something with a callback and gives what that is called with. It counts once, and may come at once.
  using Begin = std::function<void(const Function& done)>;
  Values await(const Begin& begin) { return wait(begin, true); }
  // The same, but `over` is asked each time that the callback is called, and it goes on once that holds.
  void awaitUntil(const Begin& begin, const std::function<bool()>& over) { wait(begin, true, over); }
  Values awaitChoice(const Begin& begin) { return wait(begin, false); }  // nothing has changed yet: one may save
  void say(const std::string& text, const Table& options = {});          // in a TextBox; an empty text shows none
  void sayWithJingle(const std::string& text, const std::string& sound);
  bool ask(const std::string& text, const Table& options = {});

 private:
  Values wait(const Begin& begin, bool isUnfinished, const std::function<bool()>& over = {});
  void answer(unsigned wait, const Values& given);

  Game& game_;
  Table gameFace_;
  Table save_;  // as a screen closes, a mod may begin another game, in which this one must not go on
  std::function<bool()> wanted_;
  unsigned waits_ = 0;
  std::optional<Values> answer_;
  std::unique_ptr<Fiber> fiber_;
};

}  // namespace kirvane
