#include "ui/gen2/scenes/ScriptedPage.h"

#include "audio/Sound.h"
#include "ui/widgets/TextBox.h"

namespace kirvane::gen2 {

namespace {

// The field through which the page keeps its waiting course alive.
constexpr Name WAKE_FIELD{"resumeCourse"};

}  // namespace

void ScriptedPage::update(double step) {
  const Table kept = face();
  advance();
  if (TextBox* box = objectOf<TextBox>(get("textBox"_n))) box->update(step);
  if (next_) {
    begin(std::exchange(next_, {}));
  } else if (const Value wake = get(WAKE_FIELD); !wake.absent()) {
    call(wake);
  }
  if (result_) tell("onDone"_n, {*std::exchange(result_, std::nullopt)});
}

void ScriptedPage::begin(std::function<Value()> course) {
  abandon();
  const auto body = [this, course = std::move(course)](Sequence& sequence) {
    Dialogue dialogue(sequence, save());
    sequence_ = sequence.weak_from_this();
    then_ = &dialogue;
    result_ = course();
  };
  Sequence::run(game(), body, [alive = std::weak_ptr(alive_)] { return !alive.expired(); });
}

void ScriptedPage::abandon() {
  if (const auto sequence = sequence_.lock()) sequence->end();
  set(WAKE_FIELD, {});
}

void ScriptedPage::exit() {
  next_ = {};
  abandon();
  closeText();
}

void ScriptedPage::runInstead(std::function<Value()> course) {
  next_ = std::move(course);
}

// The course asks for itself: a mod that is asked in there may close the page, and so end the course.
void ScriptedPage::until(const std::function<bool()>& over) {
  then().sequence().awaitUntil([this](const Function& done) { set(WAKE_FIELD, done); }, over);
  set(WAKE_FIELD, {});
}

void ScriptedPage::pause(int steps) {
  if (steps > 0) until([&] { return --steps == 0; });
}

void ScriptedPage::eachStep(int steps, const std::function<void(int)>& show) {
  int done = 0;
  if (steps > 0) until([&] { return show(++done), done == steps; });
}

void ScriptedPage::hearOut(const StartedSound& sound) {
  int patience = 300;  // fast-forward must not wait for real time
  if (sound.isPlaying()) until([&] { return !sound.isPlaying() || --patience == 0; });
}

void ScriptedPage::post(const std::string& text) {
  set("textBox"_n, Held<TextBox>::make(game(), text, Value(), Table::make({{"stay"_n, Table::make()}})).face());
}

void ScriptedPage::print(const std::string& text) {
  post(text);
  until([this] {
    const TextBox* box = objectOf<TextBox>(get("textBox"_n));
    return !box || box->done();
  });
}

StartedSound ScriptedPage::playSound(const std::string& label) const {
  return Sound::play(game().data(), label);
}

bool ScriptedPage::drawText() const {
  const Value text = get("textBox"_n);  // held: a mod that is asked for colors may close it
  TextBox* box = objectOf<TextBox>(text);
  if (box) box->draw();
  return box;
}

}  // namespace kirvane::gen2
