#include "app/RunLoop.h"

#include "app/Shell.h"
#include "display/DisplayOptions.h"
#include "host/Clock.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

constexpr double SLEEP_FLOOR = 0.001;
constexpr int HIDDEN_CAP = 10;

std::optional<event::Quit> takeEvents(Shell& shell) {
  while (const auto event = nextEvent()) {
    const auto* quit = std::get_if<event::Quit>(&*event);
    if (quit && shell.mayQuit(*quit)) return *quit;
    shell.handle(*event);
  }
  return std::nullopt;
}

void show(Shell& shell) {
  Graphics::reset();
  Graphics::clear(BLACK);
  shell.draw();
  Graphics::present();
}

void sleepUntil(double deadline) {
  while (deadline - monotonicSeconds() > SLEEP_FLOOR) sleepSeconds(SLEEP_FLOOR);
}

}  // namespace

double FramePace::nextFrame(double now, bool visible) {
  const double budget = 1.0 / (visible ? FrameCap::current() : HIDDEN_CAP);
  nextFrame_ += budget;
  if (now > nextFrame_ + budget) nextFrame_ = now;
  return nextFrame_;
}

event::Quit runLoop(Shell& shell) {
  double before = monotonicSeconds();
  FramePace pace(before);
  for (;;) {
    if (const auto quit = takeEvents(shell)) return *quit;
    const double now = monotonicSeconds();
    shell.update(now - std::exchange(before, now));
    const bool visible = Window::visible();
    if (visible) show(shell);
    if (shell.configuration().paced())
      sleepUntil(pace.nextFrame(monotonicSeconds(), visible));
    else
      sleepSeconds(SLEEP_FLOOR);
  }
}

}  // namespace kirvane
