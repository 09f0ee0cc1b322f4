/*
 * Passes web addresses, clipboard text, text input and the pointer between the game and the
 * desktop, for the most part through SDL. What needs the window does nothing, or reports that
 * there is nothing, while none is open.
 */
#include "host/system/Desktop.h"

#include <SDL.h>

#include <memory>

#include "base/text/Ascii.h"
#include "host/Process.h"
#include "host/Window.h"
#include "host/system/Platform.h"

namespace kirvane {

bool openAddress(const std::string& url) {
  if (url.empty() || !isLetter(url[0])) return false;  // the opener would take it for a switch
  // On Linux SDL reports success even where the opener is not installed.
  if (Platform::detect().os == "Linux") return static_cast<bool>(startDetached({"xdg-open", url}));
  return SDL_OpenURL(url.c_str()) == 0;
}

bool setClipboardText(const std::string& text) {
  return Window::isOpen() && SDL_SetClipboardText(text.c_str()) == 0;
}

std::optional<std::string> clipboardText() {
  if (!Window::isOpen()) return std::nullopt;
  // SDL hands over a copy that the caller has to free. It gives an empty text on failure too, so
  // empty counts as none.
  const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
  return text && *text ? std::optional<std::string>(text.get()) : std::nullopt;
}

void setTextInput(bool on, const Rect& beside) {
  if (!Window::isOpen()) return;
  const SDL_Rect place{static_cast<int>(beside.x), static_cast<int>(beside.y), beside.size().width,
                       beside.size().height};
  // The place is set before the input starts, so that a keyboard on the screen can already heed
  // it.
  if (on && !beside.empty()) SDL_SetTextInputRect(&place);
  (on ? SDL_StartTextInput : SDL_StopTextInput)();
}

void movePointer(Point to) {
  // The window is the one whose GL context is current on this thread.
  if (Window::isOpen() && !Window::headless())
    SDL_WarpMouseInWindow(SDL_GL_GetCurrentWindow(), static_cast<int>(to.x), static_cast<int>(to.y));
}

}  // namespace kirvane
