/*
 * Checks how SDL events, system signals and virtual joysticks are turned into the host's own Event
 * values. Tests push raw SDL events or change a virtual device, then drain the queue with
 * `arrived` and pick out the kinds they care about. Since draining empties the queue, a test that
 * needs several kinds from one batch keeps the vector. The fixture opens the queue clean, so a
 * test sees only what it caused itself.
 */
#include "host/Event.h"

#include <SDL.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include <csignal>

#include "host/SystemEnd.h"
#include "host/Window.h"
#include "support/TestWindow.h"

namespace kirvane {
namespace {

using testing::ElementsAre;
using testing::UnorderedElementsAre;

// Picks the events of one kind and keeps their order, so `.at(0)` on the result throws and fails
// the test when none has arrived.
template <class Wanted>
std::vector<Wanted> only(const std::vector<Event>& events) {
  std::vector<Wanted> found;
  for (const Event& one : events)
    if (const auto* wanted = std::get_if<Wanted>(&one)) found.push_back(*wanted);
  return found;
}

// Reads until nextEvent has nothing left, so each call returns what came since the one before.
std::vector<Event> arrived() {
  std::vector<Event> events;
  while (auto next = nextEvent()) events.push_back(*next);
  return events;
}

// Presses and releases as "+a" and "-3".
std::vector<std::string> buttonsOf(const std::vector<Event>& events) {
  // Results are grouped by kind, with gamepad presses first and joystick releases last. They do
  // not show the order in which different kinds arrived.
  std::vector<std::string> buttons;
  for (const auto& one : only<event::GamepadPressed>(events)) buttons.push_back("+" + one.button);
  for (const auto& one : only<event::GamepadReleased>(events)) buttons.push_back("-" + one.button);
  for (const auto& one : only<event::JoystickPressed>(events)) buttons.push_back("+" + std::to_string(one.button));
  for (const auto& one : only<event::JoystickReleased>(events)) buttons.push_back("-" + std::to_string(one.button));
  return buttons;
}

class Events : public testing::Test {
 protected:
  Events() {
    // Resizing may itself cause events, so the queue is emptied after it. The size of 200 by 100
    // is also what the touch positions below are computed from.
    TestWindow::resize({200, 100});
    arrived();
  }
  static void send(SDL_Event event) { SDL_PushEvent(&event); }
  static void sendKey(SDL_Keycode key) { send({.key = {.type = SDL_KEYDOWN, .keysym = {.sym = key}}}); }

  // Attaches a virtual device with 15 buttons and one hat, and returns the Joystick from the event
  // that announces it. This drains the queue, so the announcement does not turn up in later
  // checks.
  Joystick plug(SDL_JoystickType type) {
    index_ = SDL_JoystickAttachVirtual(type, SDL_CONTROLLER_AXIS_MAX, 15, 1);
    const auto added = only<event::JoystickAdded>(arrived());
    device = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index_));
    return added.at(0).joystick;
  }
  std::vector<Event> unplug() {
    SDL_JoystickDetachVirtual(index_);
    return arrived();
  }
  // The raw SDL handle, through which tests move buttons, axes and hats. It belongs to the device
  // that was plugged in last.
  SDL_Joystick* device = nullptr;

 private:
  int index_ = -1;
};

// SDL key codes of printable characters are Unicode code points, so 0xF6 has to come out as the
// UTF-8 text "ö". Keys on the number pad get a "kp" prefix that sets them apart from the main
// ones.
TEST_F(Events, NameKeysByWhatTheyWrite) {
  const std::pair<SDL_Keycode, std::string> cases[] = {{SDLK_a, "a"},
                                                       {SDLK_MINUS, "-"},
                                                       {SDLK_RETURN, "return"},
                                                       {SDLK_SPACE, "space"},
                                                       {SDLK_DELETE, "delete"},
                                                       {SDLK_LEFT, "left"},
                                                       {SDLK_LSHIFT, "lshift"},
                                                       {SDLK_RGUI, "rgui"},
                                                       {SDLK_F10, "f10"},
                                                       {SDLK_KP_PLUS, "kp+"},
                                                       {SDLK_KP_ENTER, "kpenter"},
                                                       {SDLK_PAGEUP, "pageup"},
                                                       {0xF6, "ö"},
                                                       {SDLK_UNKNOWN, "unknown"}};
  for (const auto& [key, name] : cases) {
    sendKey(key);
    EXPECT_EQ(only<event::KeyPressed>(arrived()).at(0).key, name);
  }
}

// Events pushed by the program share one order with those from SDL: the quit arrives between the
// two keys and keeps its status.
TEST_F(Events, OursWaitBehindThoseThatCameEarlier) {
  sendKey(SDLK_a);
  pushEvent(event::Quit{.status = 3});
  sendKey(SDLK_b);
  const auto events = arrived();
  ASSERT_EQ(events.size(), 3u);
  EXPECT_EQ(std::get<event::Quit>(events[1]).status, 3);
  EXPECT_EQ(std::get<event::KeyPressed>(events[2]).key, "b");
}

TEST_F(Events, ASignalToEndIsHeardOrElseAnAlarmEndsTheProcess) {
  // The window is closed and opened again so that opening it meets the default SIGHUP action set
  // in between.
  Window::close();
  const auto inherited = std::signal(SIGHUP, SIG_DFL);  // tests that were started with `nohup` ignore it
  TestWindow::open();
  for (const int signal : {SIGTERM, SIGHUP}) {
    std::raise(signal);
    // alarm returns the seconds left on the previous alarm, so a value above 0 proves that the
    // signal handler set one. The new 60 seconds keep it from ending the test.
    EXPECT_GT(alarm(60), 0u) << "nothing would end a frame that hangs";
    EXPECT_EQ(only<event::Quit>(arrived()).size(), 1u);
    // Reading the events has to cancel the alarm. This call would return the seconds left if one
    // were still running.
    EXPECT_EQ(alarm(0), 0u) << "it goes on although the signal was heard";
    EXPECT_TRUE(takeSystemEnd());
  }
  std::signal(SIGHUP, inherited);
}

// SDL counts the right button as 3 and the host as 2. Touch positions come as fractions of the
// window, so 0.25 of 200 and 0.5 of 100 both become 50. The dropped paths are relative and need
// the tests to run from the project folder, where one is a folder and the other a file.
TEST_F(Events, TellPointersDropsAndTheWindowInOurTerms) {
  send({.button = {.type = SDL_MOUSEBUTTONDOWN, .which = SDL_TOUCH_MOUSEID, .button = SDL_BUTTON_RIGHT, .x = 5}});
  send({.tfinger = {.type = SDL_FINGERDOWN, .fingerId = 7, .x = 0.25, .y = 0.5}});
  // SDL's convention is that the receiver of a drop event frees the path, so it has to be
  // allocated by SDL and cannot be a literal.
  for (const char* path : {"tests", "README.md"}) send({.drop = {.type = SDL_DROPFILE, .file = SDL_strdup(path)}});
  const auto events = arrived();
  const auto click = only<event::MousePressed>(events).at(0);
  EXPECT_EQ(std::tuple(click.x, click.button, click.fromTouch), std::tuple(5, 2, true));
  const auto touch = only<event::TouchPressed>(events).at(0);
  EXPECT_EQ(std::tuple(touch.id, touch.x, touch.y), std::tuple(7, 50, 50));
  EXPECT_EQ(only<event::FolderDropped>(events).at(0).path, "tests");
  EXPECT_EQ(only<event::FileDropped>(events).at(0).path, "README.md");
  Window::resize({300, 100});
  EXPECT_EQ(only<event::Resized>(arrived()).at(0).width, 300);
}

// One press is told twice, by name as a gamepad button and by number as a joystick button. Numbers
// start at 1, so SDL's button 1 is reported as 2 and 0 is never down. After unplugging, the
// Joystick value can still be asked and answers with false and 0.
TEST_F(Events, AGamepadComesReportsTwiceAndGoes) {
  const Joystick pad = plug(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  EXPECT_TRUE(pad.isGamepad());
  EXPECT_THAT(Joystick::connected(), testing::Contains(pad));
  SDL_JoystickSetVirtualButton(device, SDL_CONTROLLER_BUTTON_B, 1);
  SDL_JoystickSetVirtualAxis(device, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MIN);
  EXPECT_THAT(buttonsOf(arrived()), UnorderedElementsAre("+b", "+2"));
  EXPECT_TRUE(pad.isDown("b") && pad.isDown(2));
  EXPECT_FALSE(pad.isDown("no such") || pad.isDown(0) || pad.isDown(99));
  EXPECT_EQ(pad.axis("lefty"), -1);

  EXPECT_EQ(only<event::JoystickRemoved>(unplug()).at(0).joystick, pad);
  EXPECT_FALSE(pad.isConnected() || pad.isDown("b") || pad.isDown(2));
  EXPECT_EQ(pad.axis("lefty"), 0);
  EXPECT_THAT(Joystick::connected(), testing::Not(testing::Contains(pad)));
}

// The trigger counts as pressed at 0.55 and is not released by falling to 0.48, only by 0.1. Two
// different limits keep a finger resting near the middle from causing a row of presses and
// releases.
TEST_F(Events, ATriggerIsAButtonThatDoesNotChatter) {
  const Joystick pad = plug(SDL_JOYSTICK_TYPE_GAMECONTROLLER);
  std::vector<std::string> heard;
  for (const double pulled : {0.0, 0.3, 0.55, 0.48, 0.55, 1.0, 0.1}) {
    // Maps 0 to 1 onto the axis's full range, so 0.0 becomes -32767 and 0.55 becomes about 3276.
    SDL_JoystickSetVirtualAxis(device, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, static_cast<Sint16>((2 * pulled - 1) * 32767));
    const auto buttons = buttonsOf(arrived());
    heard.push_back(buttons.empty() ? "" : buttons[0]);
  }
  EXPECT_THAT(heard, ElementsAre("", "", "+righttrigger", "", "", "", "-righttrigger"));
  unplug();
}

// A device without a gamepad layout reports only numbered buttons and hats. The second hat does
// not exist and reads as centred, which puts the "c" after "lu".
TEST_F(Events, AnUnknownDeviceHasOnlyNumbers) {
  const Joystick stick = plug(SDL_JOYSTICK_TYPE_FLIGHT_STICK);
  EXPECT_FALSE(stick.isGamepad());
  SDL_JoystickSetVirtualButton(device, 0, 1);
  SDL_JoystickSetVirtualHat(device, 0, SDL_HAT_LEFTUP);
  const auto events = arrived();
  EXPECT_THAT(buttonsOf(events), ElementsAre("+1"));
  EXPECT_EQ(only<event::JoystickHat>(events).at(0).direction, "lu");
  EXPECT_EQ(stick.hat(1) + stick.hat(2), "luc");
  unplug();
}

}  // namespace
}  // namespace kirvane
