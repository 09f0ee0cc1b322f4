/*
 * Drives the launcher from environment variables to photograph it or to time its drawing. update
 * sets the scene on its first tick, types text and resizes on a schedule, while around wraps each
 * draw, collects its duration and takes the picture once the time has come. Without a picture path
 * update does nothing, so profiling alone sets no scene.
 */
#include "launcher/CaptureRun.h"

#include <numeric>

#include "base/Logger.h"
#include "host/Clock.h"
#include "host/DiskFiles.h"
#include "host/Environment.h"
#include "host/Window.h"
#include "host/graphics/Graphics.h"
#include "launcher/Launcher.h"

namespace kirvane::launcher {

namespace {

constexpr double RESIZE_AT = 0.6, SHOOT_AT = 1.2;
constexpr int WARM_UP_FRAMES = 30, TICKS_PER_BYTE = 3;

void resizeAsIn(const char* variable) {
  Size size;
  // A variable that is missing or not in the form 800x600 leaves the window as it is.
  if (std::sscanf(environment(variable).value_or("").c_str(), "%5dx%5d", &size.width, &size.height) != 2) return;
  Window::setSmallestSize({1, 1});
  Window::resize(size);
}

}  // namespace

CaptureRun::CaptureRun(Launcher& launcher)
    : launcher_(launcher),
      path_(environment("OSTREVAN_LAUNCHER_SHOT").value_or("")),
      profiled_(Value(Value(environment("OSTREVAN_LAUNCHER_PROF").value_or("")).numeric().value_or(0)).integer()) {}

void CaptureRun::setScene() {
  resizeAsIn("OSTREVAN_WIN");
  if (environmentSwitch("OSTREVAN_LAUNCHER_CONFIRM"))
    launcher_.questions.ask(
        {"Install mod",
         {"Lantern Isle v1.0.0", "by the Kirvane team", "Mods are not reviewed - trust the author."},
         "Install",
         {}});
  if (environmentSwitch("OSTREVAN_LAUNCHER_SETTINGS")) launcher_.settings.open();
  launcher_.find.setFindKind(environment("OSTREVAN_LAUNCHER_FIND_KIND") == "carts");
  const std::string query = environment("OSTREVAN_LAUNCHER_QUERY").value_or("");
  toType_ = environment("OSTREVAN_LAUNCHER_TYPE").value_or("");
  if (query.empty() && toType_.empty()) return;
  // The search field needs the focus before anything is typed, both for the query here and for the
  // text that update types later.
  launcher_.text.focus(launcher_.find.searchField());
  launcher_.text.type(query);
}

void CaptureRun::update(double seconds) {
  if (path_.empty()) return;
  if (ticks_++ == 0) setScene();
  // With three ticks to a byte, "abc" is typed at ticks 3, 6 and 9. ticks_ is at least 1 here, so
  // typed - 1 can't fall below zero.
  if (const size_t typed = ticks_ / TICKS_PER_BYTE; ticks_ % TICKS_PER_BYTE == 0 && typed <= toType_.size())
    launcher_.text.type(toType_.substr(typed - 1, 1));
  // True for the one frame that crosses the mark, such as from 0.59 to 0.61.
  if (timer_ <= RESIZE_AT && timer_ + seconds > RESIZE_AT) resizeAsIn("OSTREVAN_WIN2");
  timer_ += seconds;
}

void CaptureRun::around(const Action& draw) {
  const double began = monotonicSeconds();
  draw();
  if (profiled_ > 0) samples_.push_back(1000 * (monotonicSeconds() - began));
  // For 100 frames the report comes after the 130th draw, the first 30 being warm-up.
  if (profiled_ > 0 && std::ssize(samples_) - WARM_UP_FRAMES == profiled_) report();
  if (path_.empty() || timer_ <= SHOOT_AT) return;
  // Emptying path_ ends the run's work in update and keeps a second picture from being taken.
  const auto written = writeMachineFile(std::exchange(path_, ""), Graphics::readWindow().encodePng());
  if (!written) Logger::error("the picture could not be written: %s", written.message());
  pushEvent(event::Quit{written ? 0 : 1});
}

void CaptureRun::report() {
  const std::span<double> timed = std::span(samples_).subspan(WARM_UP_FRAMES);
  std::ranges::sort(timed);
  // Nearest rank in the sorted times: of 50 frames, the median is the 25th and p95 the 48th, as
  // 47.5 rounds up.
  const auto at = [&](double part) { return timed[static_cast<size_t>(std::ceil(timed.size() * part)) - 1]; };
  std::fprintf(stderr, "PROF frames=%d mean=%.2fms median=%.2fms p95=%.2fms worst=%.2fms\n", profiled_,
               std::accumulate(timed.begin(), timed.end(), 0.0) / timed.size(), at(0.5), at(0.95), timed.back());
  pushEvent(event::Quit{});
}

}  // namespace kirvane::launcher
