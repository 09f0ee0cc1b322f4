/*
 * Repeats events, update, drawing and waiting until a quit is accepted. A hidden window is still
 * updated but not drawn. The wait depends on who sets the pace: the headset, the frame cap, or
 * nobody, in which case a minimal sleep remains.
 */
#include "app/RunLoop.h"

#include "app/Shell.h"
#include "display/DisplayOptions.h"
#include "display/headset/OpenXR.h"
#include "host/Clock.h"
#include "host/graphics/Graphics.h"

namespace kirvane {

namespace {

constexpr double SLEEP_FLOOR = 0.001;
constexpr int HIDDEN_CAP = 10, IDLE_CAP = 15;
constexpr double IDLE_AFTER = 30;

std::optional<event::Quit> takeEvents(Shell& shell, FramePace& pace) {
  while (const auto event = nextEvent()) {
    const auto* quit = std::get_if<event::Quit>(&*event);
    // A quit that the shell does not allow yet goes on to it as an ordinary event. An accepted one
    // leaves the events behind it unread.
    if (quit && shell.mayQuit(*quit)) return *quit;
    pace.notice(*event, monotonicSeconds());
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

void FramePace::notice(const Event& event, double now) {
  constexpr double PUSHED = 0.5;  // a stick at rest goes on reporting
  if (const auto* focus = std::get_if<event::FocusChanged>(&event)) focused_ = focus->focused;
  const auto* axis = std::get_if<event::JoystickAxis>(&event);
  // Joystick axes wake the loop only when pushed past half way, and gamepad axes do not wake it at
  // all. Other events do, even a loss of focus.
  if (axis ? std::abs(axis->value) > PUSHED : !std::holds_alternative<event::GamepadAxis>(event)) wokenAt_ = now;
}

double FramePace::nextFrame(double now, bool visible, bool mayIdle) {
  const bool idle = mayIdle && (!focused_ || now - wokenAt_ > IDLE_AFTER);
  const double budget = 1.0 / (!visible ? HIDDEN_CAP : idle ? IDLE_CAP : FrameCap::current());
  nextFrame_ += budget;
  // After a delay of more than one further frame the schedule restarts from now instead of
  // catching up in a burst. At 10 frames a second, with 5.1 due next, a time of 5.3 is past 5.2
  // and so becomes the new base.
  if (now > nextFrame_ + budget) nextFrame_ = now;
  return nextFrame_;
}

event::Quit runLoop(Shell& shell) {
  double before = monotonicSeconds();
  FramePace pace(before);
  for (;;) {
    if (const auto quit = takeEvents(shell, pace)) return *quit;
    const double now = monotonicSeconds();
    // The exchange yields the previous time and stores the new one, so an update covers all that
    // passed since the last, waiting included.
    shell.update(now - std::exchange(before, now));
    const bool visible = Window::visible();
    if (visible) show(shell);
    if (headset().ownsPacing())
      pace.startAnew(monotonicSeconds());
    else if (shell.configuration().paced())
      sleepUntil(pace.nextFrame(monotonicSeconds(), visible, shell.mode() && shell.mode()->mayIdle()));
    else
      sleepSeconds(SLEEP_FLOOR);
  }
}

}  // namespace kirvane
