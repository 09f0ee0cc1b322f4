/*
 * Gives mods one second display, whichever way the system offers it: the native bridge on Android,
 * or a companion window where a process can be started. Each call goes through onBackend, which
 * picks the way anew and runs one of two functions, the second on the one DesktopScreen that the
 * program keeps. The functions ending in ForMods turn script values into plain arguments and back,
 * and face hands them out as a table.
 */
#include "display/second/SecondScreen.h"

#include "base/HostHandle.h"
#include "base/Logger.h"
#include "base/PlainFunction.h"
#include "display/second/DesktopScreen.h"
#include "host/Environment.h"
#include "host/system/NativeHost.h"
#include "host/system/Platform.h"

namespace kirvane {
namespace {

enum class Backend { none, android, desktop };

Backend backend() {
  const bool android = operatingSystem() == std::string_view("Android");
  const Backend found = android && nativeHost().secondaryReady ? Backend::android
                        : Platform::canSpawnProcess()          ? Backend::desktop
                                                               : Backend::none;
  // Since backend runs on every call, the log gets a line only for the first answer and whenever
  // the answer changes.
  static std::optional<Backend> told;
  if (std::exchange(told, found) != found)
    Logger::info("SecondScreen: %s", found == Backend::android   ? "bridge linked via default Android namespace"
                                     : found == Backend::desktop ? "desktop companion backend ready"
                                                                 : "bridge symbols not found; second display disabled");
  return found;
}

DesktopScreen& companionLink() {
  static DesktopScreen link;
  return link;
}

// push needs one of these and detected the other, so a bridge with only one of them is treated as
// an older one.
bool hasNewerBridge() {
  return nativeHost().secondaryDetected && nativeHost().presentSecondary;
}

// Whatever goes wrong in the system's shell, or is missing there, means no.
template <class OnAndroid, class OnDesktop>
auto onBackend(OnAndroid android, OnDesktop desktop) -> decltype(android(nativeHost())) {
  try {
    const Backend found = backend();
    if (found == Backend::android) return android(nativeHost());
    if (found == Backend::desktop) return desktop(companionLink());
  } catch (const std::exception&) {
  }
  // Also reached without any backend. An empty value of the Android function's type is the "no":
  // false for a bool, no touch for an optional, nothing at all for void.
  return decltype(android(nativeHost()))();
}

int androidTarget(std::string_view preference) {
  // "auto", like any word not known here, gives 0. Whether the picture covers the display is told
  // apart from the target, in push.
  if (preference == "handheld" || preference == "handheld:cover") return 1;
  return preference == "secondary" || preference == "secondary:cover" ? 2 : 0;
}

// (pixels, width, height, background, preference)
bool pushForMods(const Values& given) {
  const PixelData* pixels = HostHandle<PixelData>::in(given[0]);
  // The sizes from the script are only compared; a picture that doesn't have them is refused.
  if (!pixels || given[1].number() != pixels->width() || given[2].number() != pixels->height()) return false;
  // An argument of another kind counts as left out rather than as an error, and with both left out
  // push takes the older call on Android.
  const bool colored = given[3].kind() == Kind::number, placed = given[4].kind() == Kind::text;
  return SecondScreen::push(*pixels, colored ? std::optional<uint32_t>(given[3].integer()) : std::nullopt,
                            placed ? std::optional(given[4].text()) : std::nullopt);
}

Value pollTouchForMods() {
  const auto touch = SecondScreen::pollTouch();
  return touch ? Value(*touch) : Value();
}

void setEnabledForMods(const Value& on) {
  SecondScreen::setEnabled(on.isTrue());
}

}  // namespace

bool SecondScreen::usable() {
  return backend() != Backend::none;
}

bool SecondScreen::available() {
  return onBackend([](NativeHost& host) { return host.secondaryReady(); }, std::mem_fn(&DesktopScreen::available));
}

bool SecondScreen::detected() {
  // An older bridge cannot tell a display that is there from one that is ready, so ready answers
  // for both.
  return onBackend([](NativeHost& host) { return hasNewerBridge() ? host.secondaryDetected() : host.secondaryReady(); },
                   std::mem_fn(&DesktopScreen::available));
}

bool SecondScreen::push(const PixelData& pixels, std::optional<uint32_t> background,
                        const std::optional<std::string>& preference) {
  const std::string mode = preference.value_or("auto");
  const auto onAndroid = [&](NativeHost& host) {
    const void* bytes = pixels.pixels().data();
    // The older call knows neither background nor preference, so both are dropped here, and it
    // reports nothing back: true means only that the picture was handed over.
    if (!hasNewerBridge() || (!background && !preference)) {
      host.pushSecondary(bytes, pixels.width(), pixels.height());
      return true;
    }
    // The target is a separate function that a bridge may lack. "handheld:cover" sets target 1
    // here and passes true for covering below.
    if (host.secondaryTarget) host.secondaryTarget(androidTarget(mode));
    return host.presentSecondary(bytes, pixels.width(), pixels.height(), background.value_or(0),
                                 mode.ends_with(":cover"));
  };
  return onBackend(onAndroid, [&](DesktopScreen& link) { return link.push(pixels, background.value_or(0), mode); });
}

std::optional<std::string> SecondScreen::pollTouch() {
  return onBackend([](NativeHost& host) { return host.pollSecondaryTouch(); }, std::mem_fn(&DesktopScreen::pollTouch));
}

void SecondScreen::setEnabled(bool on) {
  static bool everOn = false;  // a run without such a mod neither looks for a display nor logs
  // Switching off before anything was switched on stops here, before backend is asked. After the
  // first "on", both go through.
  if (!(everOn = everOn || on)) return;
  onBackend([on](NativeHost& host) { host.secondaryEnable(on); }, [on](DesktopScreen& link) { link.setEnabled(on); });
}

Table SecondScreen::face() {
  return Table::make({{"usable"_n, plainFunction(usable)},
                      {"available"_n, plainFunction(available)},
                      {"detected"_n, plainFunction(detected)},
                      {"push"_n, plainFunction(pushForMods)},
                      {"pollTouch"_n, plainFunction(pollTouchForMods)},
                      {"setEnabled"_n, plainFunction(setEnabledForMods)}});
}

}  // namespace kirvane
