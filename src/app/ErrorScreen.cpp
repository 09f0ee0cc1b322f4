#include "app/ErrorScreen.h"

#include <algorithm>

#include "app/Placard.h"
#include "host/Clock.h"
#include "host/Event.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"
#include "input/GamepadMap.h"

namespace kirvane {

namespace {

constexpr double FRAME = 0.1;

// Not A or B: whoever was tapping through a text when it happened should get to read this one.
bool closes(const Event& event) {
  if (const auto* key = std::get_if<event::KeyPressed>(&event)) return key->key == "escape" && !key->repeated;
  if (const auto* pad = std::get_if<event::GamepadPressed>(&event)) return pad->button == "start";
  if (const auto* raw = std::get_if<event::JoystickPressed>(&event))
    return GamepadMap::countsByNumber(raw->joystick) && GamepadMap().mapRawToGamepadButton(raw->button) == "start";
  return std::holds_alternative<event::Quit>(event);
}

// The game may have held the window to the handheld's own size, in which no message has room.
void makeRoom() {
  const Size window = Window::size(), page = Placard::SMALLEST_PAGE;
  if (!Window::fullscreen() && (window.width < page.width || window.height < page.height)) Window::resize(page);
}

}  // namespace

void showErrorScreen(const std::string& message, const std::string& trace) {
  const Placard placard;
  Placard::Words words{.headline = "The game has to stop",
                       .text = message,
                       .smallPrint = trace,
                       .footer = "Press Escape or START to quit."};
  std::ranges::replace(words.smallPrint, '\t', ' ');
  makeRoom();
  Window::setCursor(Window::Cursor::arrow);
  for (;; sleepSeconds(FRAME)) {
    while (const auto event = nextEvent())
      if (closes(*event)) return;
    Graphics::reset();
    placard.draw(words);
    Graphics::present();
  }
}

}  // namespace kirvane
