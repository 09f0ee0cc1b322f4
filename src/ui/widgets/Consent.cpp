#include "ui/widgets/Consent.h"

#include "base/ModCode.h"
#include "core/Game.h"
#include "core/StateStack.h"
#include "core/Timing.h"
#include "display/headset/OpenXR.h"
#include "input/Input.h"
#include "ui/widgets/TextBox.h"

namespace kirvane {

static constexpr Name QUESTION{"question"};

void Consent::ask(Game& game, const std::string& text, const Function& answer) {
  const auto consent = Held<Consent>::make(game, answer);
  const Function open = boundTo(consent.face(), [](const Values& given) {
    objectOf<Consent>(given[0])->game().stack().push(Table(given[0]));
    return Values{};
  });
  const Table options = Table::make({{"stay"_n, Table::make({{"onShown"_n, open}})}});
  consent->set(QUESTION, TextBox::show(game, text, {}, options).face());
}

Consent::Consent(Game& game, const Function& answer)
    : ChoiceBox(game, {}, Table::make({{"defaultNo"_n, true}, {"anchor"_n, "bottom"}})), answer_(answer) {}

void Consent::update(double) {
  if (holdFrames_ > 0) {
    if (--holdFrames_ == 0) close();
    return;
  }
  const auto button = game().input().playersPress(face());
  if (button == Button::up || button == Button::down) {
    yes_ = !yes_;
  } else if (button == Button::a || button == Button::b) {
    yes_ &= button == Button::a;
    beep();
    holdFrames_ = Timing::YES_NO_ANSWER;
  }
  set("index"_n, yes_ ? YES : NO);
}

void Consent::close() {
  StateStack& stack = game().stack();
  stack.remove(face());
  stack.remove(Table(get(QUESTION)));
  call(std::exchange(answer_, {}), {yes_});
}

void Consent::pointAt(int row) {
  if (headset().isActive() && ModCode::caller().empty()) yes_ = row == YES;
}

void Consent::draw() {
  game().input().hand.show(face());
  set("index"_n, yes_ ? YES : NO);
  ChoiceBox::draw();
}

}  // namespace kirvane
