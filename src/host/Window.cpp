/*
 * Owns the one window, its OpenGL context and the cursor, all kept in `opened` and reached through
 * static methods. Window::open starts SDL's video, creates window and context, applies the options
 * and opens the input devices; close undoes this in the reverse direction. Most queries and
 * setters go through window(), which raises while nothing is open. Where no display can be had,
 * SDL's offscreen driver takes its place and a pretended density can stand in for that of a
 * screen.
 */
#include "host/Window.h"

#include <SDL.h>

#include "base/SparseLog.h"
#include "base/Value.h"
#include "host/Devices.h"
#include "host/Environment.h"
#include "host/gl/DrawContext.h"
#include "host/gl/Driver.h"

namespace kirvane {
namespace {

// Serves both as the driver to ask SDL for and as the name by which open recognises that it runs
// headless.
constexpr const char* WITHOUT_DISPLAY = "offscreen";

// The three pointers are null while nothing is open, and isOpen goes by `window`. The other values
// outlast a close; `pretended` even carries over to the next window.
struct {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  SDL_Cursor* hand = nullptr;
  bool headless = false;
  Point pretended{1, 1};
  bool resizable = true;
  Size smallest{1, 1};
} opened;

SDL_Window* window() {
  if (!opened.window) throw Error("there is no window");
  return opened.window;
}

// Given several flags, it is true as soon as one of them is set.
bool hasFlag(Uint32 flag) {
  return (SDL_GetWindowFlags(window()) & flag) != 0;
}

// The displays that the machine has come first, unless the environment names a driver.
bool startVideo() {
  // "0" keeps the desktop's compositor running while the window is open.
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
  // The click that brings the window to the front also counts as a click inside it.
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
  // Outside a desktop session the mere question for a Wayland display prints an error.
  if (std::string_view(operatingSystem()) == "Linux" && !environment("XDG_RUNTIME_DIR") &&
      !environment("WAYLAND_DISPLAY"))
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,kmsdrm");
  // When no display driver starts, the second attempt settles for drawing without a display.
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) == 0) return true;
  SDL_SetHint(SDL_HINT_VIDEODRIVER, WITHOUT_DISPLAY);
  return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
}

// A program may close while a file is dragged from it over the window. Our answer then finds nobody, for which Xlib
// would end the process.
void outliveRefusedRequests() {
  using Handler = int (*)(void* display, void* error);
  // The handler is Xlib's own, so under another driver there is nothing to replace.
  if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return;
  static void* const xlib = SDL_LoadObject("libX11.so.6");  // the one that SDL uses
  const auto setHandler = reinterpret_cast<Handler (*)(Handler)>(SDL_LoadFunction(xlib, "XSetErrorHandler"));
  if (setHandler) setHandler([](void*, void*) { return SparseLog::warn("the display has refused a request"), 0; });
}

void destroyWindow() {
  // The drawing state goes first, while its context still exists, and the context goes before its
  // window.
  DrawContext::close();
  if (opened.context) SDL_GL_DeleteContext(std::exchange(opened.context, nullptr));
  if (opened.window) SDL_DestroyWindow(std::exchange(opened.window, nullptr));
}

Result<void> createWindow(const WindowOptions& options, bool embedded) {
  // SDL reads these attributes when it creates window and context, so they come first. They ask
  // for OpenGL ES 2.0 or desktop OpenGL 2.1.
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, embedded ? SDL_GL_CONTEXT_PROFILE_ES : 0);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, embedded ? 0 : 1);
  for (const SDL_GLattr part : {SDL_GL_RED_SIZE, SDL_GL_GREEN_SIZE, SDL_GL_BLUE_SIZE}) SDL_GL_SetAttribute(part, 8);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
  const Uint32 flags = SDL_WINDOW_OPENGL | (options.resizable ? SDL_WINDOW_RESIZABLE : 0) |
                       (options.dense ? SDL_WINDOW_ALLOW_HIGHDPI : 0);
  opened.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                   options.size.width, options.size.height, flags);
  if (opened.window) opened.context = SDL_GL_CreateContext(opened.window);
  keepDriverLoaded();
  Result<void> ready =
      opened.context ? DrawContext::open() : Failure{std::string("The window cannot be opened: ") + SDL_GetError()};
  // Clears a half-made window away, so that open can try again with the other kind of OpenGL.
  if (!ready) destroyWindow();
  return ready;
}

// A fullscreen window doesn't listen to these, so it is told again when it comes back.
void applyLimits() {
  if (hasFlag(SDL_WINDOW_FULLSCREEN)) return;
  SDL_SetWindowResizable(window(), opened.resizable ? SDL_TRUE : SDL_FALSE);
  SDL_SetWindowMinimumSize(window(), opened.smallest.width, opened.smallest.height);
}

Size atLeastOne(Size size) {
  // SDL refuses a minimum size of 0, and callers of size and pixelSize can rely on at least 1.
  return {std::max(size.width, 1), std::max(size.height, 1)};
}

}  // namespace

Result<void> Window::open(const WindowOptions& options) {
  close();
  if (!startVideo()) return Failure{std::string("There is nothing to show the game on: ") + SDL_GetError()};
  opened.headless = std::string_view(SDL_GetCurrentVideoDriver()) == WITHOUT_DISPLAY;
  const bool embeddedFirst = SDL_GetHintBoolean(SDL_HINT_OPENGL_ES_DRIVER, SDL_FALSE);
  // The second kind is tried only if the first fails. If both fail, the message of the preferred
  // one is returned.
  if (auto first = createWindow(options, embeddedFirst); !first && !createWindow(options, !embeddedFirst)) {
    SDL_Quit();
    return first;
  }
  outliveRefusedRequests();
  // Only stored here, because setSmallestSize applies both limits together. That happens before
  // setFullscreen, as a fullscreen window wouldn't take them.
  opened.resizable = options.resizable;
  setSmallestSize(options.smallest);
  setFullscreen(options.fullscreen);
  setVerticalSync(options.verticalSync);
  openDevices();
  return {};
}

void Window::close() {
  // Makes close harmless when nothing is open, as when open calls it the first time.
  if (!isOpen()) return;
  closeDevices();
  // Left null, so that setCursor makes a new one for the next window; SDL_Quit ends the life of
  // the old.
  SDL_FreeCursor(std::exchange(opened.hand, nullptr));
  destroyWindow();
  SDL_Quit();
}

bool Window::isOpen() {
  return opened.window != nullptr;
}

bool Window::headless() {
  return opened.headless;
}

void Window::pretendDensity(Point pixelsPerUnit) {
  // What has been drawn so far is flushed while the old density still holds.
  Graphics::flush();
  opened.pretended = pixelsPerUnit;
}

Size Window::size() {
  Size size;
  SDL_GetWindowSize(window(), &size.width, &size.height);
  return atLeastOne(size);
}

Size Window::pixelSize() {
  Size size;
  SDL_GL_GetDrawableSize(window(), &size.width, &size.height);
  // A window of 1024 by 768 units with a density of 1.5 across and 1.25 down has 1536 by 960
  // pixels.
  if (headless())
    size = {static_cast<int>(std::lround(size.width * opened.pretended.x)),
            static_cast<int>(std::lround(size.height * opened.pretended.y))};
  return atLeastOne(size);
}

Size Window::displaySize() {
  SDL_DisplayMode mode;
  // If the display's mode can't be told, the window's own size is the answer.
  if (SDL_GetDesktopDisplayMode(SDL_GetWindowDisplayIndex(window()), &mode) != 0) return size();
  return {mode.w, mode.h};
}

bool Window::focused() {
  // Without a display nobody could ever give it the focus, so it counts as focused.
  return hasFlag(SDL_WINDOW_INPUT_FOCUS) || headless();
}

bool Window::visible() {
  return !hasFlag(SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED);
}

void Window::setTitle(const std::string& title) {
  SDL_SetWindowTitle(window(), title.c_str());
}

void Window::resize(Size size) {
  // Fullscreen and maximised states are left first, since the system rules the size in both.
  setFullscreen(false);
  Graphics::flush();
  if (hasFlag(SDL_WINDOW_MAXIMIZED)) SDL_RestoreWindow(window());
  SDL_SetWindowSize(window(), size.width, size.height);
}

void Window::setResizable(bool resizable) {
  opened.resizable = resizable;
  applyLimits();
}

bool Window::resizable() {
  return opened.resizable;
}

void Window::setSmallestSize(Size size) {
  opened.smallest = atLeastOne(size);
  applyLimits();
}

void Window::setFullscreen(bool fullscreen) {
  // Without a change nothing is flushed, and SDL isn't asked to switch.
  if (fullscreen == Window::fullscreen()) return;
  Graphics::flush();
  SDL_SetWindowFullscreen(window(), fullscreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
  // On the way out this applies limits that were changed during fullscreen; on the way in it
  // returns at once.
  applyLimits();
}

bool Window::fullscreen() {
  // The desktop kind of fullscreen includes this flag, so one test covers it.
  return hasFlag(SDL_WINDOW_FULLSCREEN);
}

void Window::setVerticalSync(bool on) {
  // Called only to raise when there is no window, as the swap interval belongs to a current
  // context.
  window();
  SDL_GL_SetSwapInterval(on ? 1 : 0);
}

void Window::setCursor(Cursor cursor) {
  window();
  // Made at its first use and kept until close.
  if (cursor == Cursor::hand && !opened.hand) opened.hand = SDL_CreateSystemCursor(SDL_SYSTEM_CURSOR_HAND);
  SDL_SetCursor(cursor == Cursor::hand ? opened.hand : SDL_GetDefaultCursor());
  SDL_ShowCursor(cursor == Cursor::hidden ? SDL_DISABLE : SDL_ENABLE);
}

}  // namespace kirvane
