#include "ui/widgets/Sequence.h"

#include "base/Fiber.h"
#include "base/ModCode.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

void Sequence::run(Game& game, Body body, std::function<bool()> wanted) {
  std::make_shared<Sequence>(game, std::move(body), std::move(wanted))->fiber_->resume();
}

Sequence::Sequence(Game& game, Body body, std::function<bool()> wanted)
    : game_(game),
      gameFace_(game.face()),
      save_(game.save()),
      wanted_(std::move(wanted)),
      fiber_(std::make_unique<Fiber>([this, body = std::move(body)] { body(*this); })) {}

Sequence::~Sequence() = default;

void Sequence::end() {
  const auto kept = shared_from_this();
  std::exchange(fiber_, nullptr).reset();
}

Values Sequence::wait(const Begin& begin, bool isUnfinished, const std::function<bool()>& over) {
  answer_.reset();
  const int screens = game_.stack().count();
  if (game_.save().is(save_)) {  // or else nobody holds this run any more, and it ends here
    // Not kept during the wait, or it would hold this sequence for ever.
    const Function done = ModCode::ours([self = shared_from_this(), wait = ++waits_](const Values& given) {
      std::shared_ptr(self)->answer(wait, given);
      return Values{};
    });
    begin(done);
    // It may have opened with a question of its own above it, which is gone before it answers.
    if (!answer_ && game_.stack().count() > screens) game_.stack().at(screens + 1).set("isUnfinished"_n, isUnfinished);
  }
  while (!answer_ || (over && !over())) {
    answer_.reset();
    Fiber::wait();
  }
  waits_++;
  return *std::exchange(answer_, std::nullopt);
}

void Sequence::answer(unsigned wait, const Values& given) {
  if (!fiber_ || wait != waits_ || answer_ || !Object::of(gameFace_)) return;
  if (!game_.save().is(save_) || (wanted_ && !wanted_())) return;
  answer_ = given;
  if (!fiber_->running()) fiber_->resume();
}

void Sequence::say(const std::string& text, const Table& options) {
  if (!text.empty()) await([&](const Function& done) { TextBox::show(game_, text, done, options); });
}

void Sequence::sayWithJingle(const std::string& text, const std::string& sound) {
  say(text, TextBox::soundOpts(game_, sound));
}

bool Sequence::ask(const std::string& text, const Table& options) {
  return await([&](const Function& done) { TextBox::ask(game_, text, done, options); })[0].truthy();
}

}  // namespace kirvane
