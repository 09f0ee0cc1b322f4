/*
 * Makes valid values of the stored display settings, steps through them for the options screens
 * and brings them into effect. The table of actions joins each key to its functions. What must be
 * known later is kept in `live`, which the scale, lift and colour calculations read; the window
 * itself is changed only while it is open.
 */
#include "display/DisplayOptions.h"

#include "base/text/Ascii.h"
#include "core/Ladder.h"
#include "core/Strings.h"
#include "display/DisplayMetrics.h"
#include "display/Playfield.h"
#include "display/SafeArea.h"
#include "host/Environment.h"
#include "host/Window.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr int DESKTOP_LEVELS = 4;
constexpr std::array<std::string_view, 2> VIDEO_MODES{"windowed", "borderless"};

// The two names are views, so they must point to text that lasts, such as the entries of MODES,
// and not into a stored value.
struct {
  bool locked = false;
  int frameCap = FrameCap::DEFAULT;
  std::string_view position = ScreenPosition::MODES[0];
  std::string_view letterbox = Letterbox::MODES[0];
} live;

// The smallest size goes first: the two smallest locks lie below the usual one, which would push the window back up.
void lockWindow(Size size) {
  Window::setFullscreen(false);
  Window::setSmallestSize(size);
  Window::setResizable(false);
  Window::resize(size);
}

void unlockWindow() {
  Window::setResizable(true);
  Window::setSmallestSize({FaithfulRes::MIN_W, FaithfulRes::MIN_H});
}

const ActsOnSettings DISPLAY{
    {.keys = {"uiLetterbox"_n},
     .apply = Letterbox::applyOptions,
     .steps = {[](const Value& stored) { return Strings::get(Letterbox::label(stored)); }, Letterbox::cycle}},
    {.keys = {"videoMode"_n}, .apply = VideoMode::applyOptions, .steps = {VideoMode::modeLabel, VideoMode::cycle}},
    {.keys = {"faithfulRes"_n}, .apply = FaithfulRes::applyOptions, .steps = {FaithfulRes::label, FaithfulRes::cycle}},
    {.keys = {"screenPos"_n},
     .apply = ScreenPosition::applyOptions,
     .stepped = [](const Table& options, Game*) { ScreenPosition::applyOptions(options); },
     .steps = {[](const Value& stored) { return Strings::get(ScreenPosition::label(stored)); }, ScreenPosition::cycle}},
    {.keys = {"fpsCap"_n}, .apply = FrameCap::applyOptions, .steps = {FrameCap::label, FrameCap::cycle}}};

}  // namespace

bool FaithfulRes::isMobile() {
  // The switch gives the phone's rules to this setting alone; VideoMode goes by the system and
  // ignores it.
  return environmentSwitch("OSTREVAN_FORCE_MOBILE") || VideoMode::isMobile();
}

int FaithfulRes::maxLevel() {
  return isMobile() ? 1 : DESKTOP_LEVELS;
}

int FaithfulRes::normalize(const Value& stored) {
  // The range depends on the device: a 3 stored on a desktop counts as 1 on a phone, where there
  // is just off and on.
  return std::clamp(wholeNumber(stored), 0, maxLevel());
}

std::string FaithfulRes::label(const Value& stored) {
  const int level = normalize(stored);
  return level == 0 ? "OFF" : isMobile() ? "ON" : std::to_string(level) + "X";
}

int FaithfulRes::cycle(const Value& stored, int direction) {
  return stepAround(normalize(stored), direction, maxLevel() + 1);
}

bool FaithfulRes::apply(const Value& stored) {
  const std::optional<Size> wanted = size(stored);
  // On a phone the lock is no more than a flag that scaleCap() reads, so it needs no window. On a
  // desktop without a window the flag keeps its old value, though the answer is false.
  if (isMobile()) return live.locked = wanted.has_value();
  if (!Window::isOpen()) return false;
  if (wanted)
    lockWindow(*wanted);
  else if (live.locked)  // otherwise the size is the player's own
    unlockWindow();
  return live.locked = wanted.has_value();
}

bool FaithfulRes::locked() {
  return live.locked;
}

std::optional<Size> FaithfulRes::size(const Value& stored) {
  const int level = normalize(stored);
  if (level == 0) return std::nullopt;
  const double density = Window::isOpen() ? pixelsPerUnit(Window::size(), Window::pixelSize()).x : 1;
  // The window is sized in units, the level counts pixels. At level 3 and 1.5 pixels to the unit,
  // 160x144 becomes 320x288 units.
  const auto inUnits = [&](int length) { return static_cast<int>(std::lround(length * level / density)); };
  return Size{inUnits(CLASSIC_SCREEN.width), inUnits(CLASSIC_SCREEN.height)};
}

int FaithfulRes::deviceScale() {
  // Counted in framebuffer pixels: 1170x2532 fits 7 times across and 17 times down, so 7.
  return Window::isOpen() ? wholeTimes(CLASSIC_SCREEN, Window::pixelSize()) : 1;
}

std::optional<int> FaithfulRes::scaleCap() {
  return live.locked && isMobile() ? std::optional(deviceScale()) : std::nullopt;
}

int FrameCap::normalize(const Value& stored) {
  const double wanted = stored.numeric().value_or(DEFAULT);
  // Infinity and NaN must go before the clamp, which cannot bring a NaN into range.
  if (!std::isfinite(wanted)) return DEFAULT;
  const double within = std::clamp<double>(wanted, STEPS.front(), STEPS.back());
  // The nearest step wins, and the lower one on a tie: 55 is 5 away from both 50 and 60 and gives
  // 50. A value of 200 is first clamped to 160.
  return *std::ranges::min_element(STEPS, {}, [&](int step) { return std::abs(step - within); });
}

int FrameCap::cycle(const Value& stored, int direction) {
  // The search cannot miss, since a normalized value is one of the steps.
  const auto place = static_cast<int>(std::ranges::find(STEPS, normalize(stored)) - STEPS.begin());
  return STEPS[stepAround(place, direction, STEPS.size())];
}

int FrameCap::apply(const Value& stored) {
  return live.frameCap = normalize(stored);
}

int FrameCap::current() {
  return live.frameCap;
}

bool VideoMode::isMobile() {
  return isPhoneSystem(operatingSystem());
}

std::string_view VideoMode::normalize(const Value& stored) {
  return nameOn(VIDEO_MODES, stored);
}

std::string VideoMode::modeLabel(const Value& stored) {
  return upperCase(normalize(stored));
}

std::string_view VideoMode::cycle(const Value& stored, int) {
  // With two modes, both directions lead to the other one, so the direction is ignored.
  return nextOn(VIDEO_MODES, stored, 1);
}

void VideoMode::apply(const Value& stored) {
  if (Window::isOpen() && !isMobile()) Window::setFullscreen(normalize(stored) == "borderless");
}

std::string_view ScreenPosition::normalize(const Value& stored) {
  return nameOn(MODES, stored);
}

std::string ScreenPosition::label(const Value& stored) {
  return skinActive() ? "SKIN" : upperCase(normalize(stored));
}

std::string_view ScreenPosition::cycle(const Value& stored, int direction) {
  // While a skin places the picture, a step of 0 keeps the choice for when the skin is gone.
  return nextOn(MODES, stored, skinActive() ? 0 : direction);
}

void ScreenPosition::setMode(const Value& stored) {
  live.position = normalize(stored);
}

std::string_view ScreenPosition::mode() {
  return live.position;
}

bool ScreenPosition::skinActive() {
  return Window::isOpen() && Playfield::skinViewport(Window::size());
}

double ScreenPosition::safeTop() {
  return SafeArea::rect().y;
}

// The clamp yields the gap left above the picture: at least the safe top and the mode's own
// minimum, at most the centred gap. With a view of 2400, a picture of 1008 and a safe top of 100,
// the centred gap is 696. "upper" takes 348 and lifts by 348; "top" takes 100 and lifts by 596.
int ScreenPosition::lift(int viewHeight, int pictureHeight, double safeTop) {
  const int slack = viewHeight - pictureHeight;
  if (mode() == "center" || slack <= 0) return 0;
  const int centred = slack / 2, wanted = mode() == "upper" ? slack / 4 : 0;
  return centred - std::clamp(static_cast<int>(safeTop), wanted, centred);
}

std::string_view Letterbox::normalize(const Value& stored) {
  return nameOn(MODES, stored);
}

std::string Letterbox::label(const Value& stored) {
  return upperCase(normalize(stored));
}

std::string_view Letterbox::cycle(const Value& stored, int direction) {
  return nextOn(MODES, stored, direction);
}

std::string_view Letterbox::setMode(const Value& stored) {
  return live.letterbox = normalize(stored);
}

std::string_view Letterbox::mode() {
  return live.letterbox;
}

Color Letterbox::color(std::string_view mode, const Color& asked, const PaperReader& paper) {
  if (mode == "black") return BLACK;
  if (mode == "white") return WHITE;
  // The paper is read for "palette" alone. Without a reader or a shade, the colour asked for
  // stays, as it does for "auto".
  return mode == "palette" && paper ? paper().value_or(asked) : asked;
}

}  // namespace kirvane
