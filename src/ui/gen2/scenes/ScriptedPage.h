#pragma once
#include "audio/StartedSound.h"
#include "ui/gen2/Panel.h"
#include "ui/gen2/talk/Dialogue.h"

namespace kirvane::gen2 {

// A page whose course is written straight down in `run`, with waits between. It begins in its first step, and the step
// after it has ended calls `onDone` with what it gave. Its waits count only the steps in which the page is on top.
class ScriptedPage : public Page {
 public:
  void update(double) override;
  void exit() override;

  // Only from within the course.
  Dialogue& then() const { return *then_; }
  void until(const std::function<bool()>& over);  // it is asked once in every step, from the next one on
  void pause(int steps);
  void eachStep(int steps, const std::function<void(int done)>& show);  // `done` goes from 1 to `steps`
  void hearOut(const StartedSound& sound);
  void print(const std::string& text);  // until it is typed. Its box stays, and takes presses only between pages

  void post(const std::string& text);  // the same without the wait
  void closeText() { set("textBox"_n, {}); }
  StartedSound playSound(const std::string& label) const;

 protected:
  using Page::Page;
  virtual Value run() = 0;
  virtual void advance() {}                        // first in every step
  void runInstead(std::function<Value()> course);  // from the next step on
  bool drawText() const;                           // false when there is none

 private:
  void begin(std::function<Value()> course);
  void abandon();

  std::weak_ptr<Sequence> sequence_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>();
  Dialogue* then_ = nullptr;
  std::function<Value()> next_ = [this] { return run(); };
  std::optional<Value> result_;
};

}  // namespace kirvane::gen2
