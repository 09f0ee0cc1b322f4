#include "app/ErrorScreen.h"

#include <algorithm>

#include "app/Placard.h"
#include "host/Clock.h"
#include "host/Event.h"
#include "host/Graphics.h"
#include "host/Window.h"

namespace kirvane {

namespace {

constexpr double FRAME = 0.1;

// Not A or B: whoever was tapping through a text when it happened should get to read this one.
bool closes(const Event& event) {
  if (const auto* key = std::get_if<event::KeyPressed>(&event)) return key->key == "escape" && !key->repeated;
  if (const auto* pad = std::get_if<event::GamepadPressed>(&event)) return pad->button == "start";
  return std::holds_alternative<event::Quit>(event);
}

}  // namespace

void showErrorScreen(const std::string& message, const std::string& trace) {
  const Placard placard;
  Placard::Words words{.headline = "The game has to stop",
                       .text = message,
                       .smallPrint = trace,
                       .footer = "Press Escape or START to quit."};
  std::ranges::replace(words.smallPrint, '\t', ' ');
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
