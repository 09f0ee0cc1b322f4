/*
 * Turns a kept number of zoom steps into the scale at which the world is drawn. Each use adds the
 * offset to the caller's fit scale after clamping it to offsetRange, which mods, the survey switch
 * and an active shader preset can shift. The options row works on its own stored value and writes
 * the result to both places.
 */
#include "display/Zoom.h"

#include "core/Ladder.h"
#include "core/StateStack.h"
#include "display/DisplayMetrics.h"
#include "display/ShaderFX.h"
#include "hooks/Runtime.h"
#include "host/Window.h"
#include "save/Setting.h"

namespace kirvane {
namespace {

constexpr int ALWAYS_OUT_TO = -3;
constexpr double SMALLEST_SCALE = 0.25;

// The two ends may come back in either order; they are sorted because std::clamp needs low not
// above high.
Zoom::Range rangeByMods(Zoom::Range own, int fitScale) {
  if (!Runtime::wantsHook("zoom.range"_n)) return own;
  const auto unchanged = [](const Values& given) { return Values{given[0], given[1]}; };
  const Values answer = Runtime::call("zoom.range"_n, unchanged, {own.low, own.high, fitScale});
  const int first = wholeNumber(answer[0], own.low), second = wholeNumber(answer[1], own.high);
  return {std::min(first, second), std::max(first, second)};
}

const ActsOnSettings ZOOM{{.keys = {"zoom"_n},
                           .apply = Zoom::applyOptions,
                           .steps = {Zoom::offsetLabel, [](const Value& offset, int direction) {
                                       return Zoom::nudgeOptions(Table::make({{"zoom"_n, offset}}), direction);
                                     }}}};

}  // namespace

// At a fit scale of 4 the range is -3 to 4. At 1 it would be 0 to 1, but surveying widens it to -3
// to 1, and a shader preset then narrows it to -2 to 1.
Zoom::Range Zoom::offsetRange(int fitScale) {
  fitScale = std::max(fitScale, 1);
  Range range = rangeByMods({1 - fitScale, fitScale}, fitScale);
  range.low = allowSurvey ? std::min(range.low, ALWAYS_OUT_TO) : std::max(range.low, 0);
  // The widest step and a shader preset together are more than some devices bear.
  if (ShaderFX::active() && range.low < std::min(2 - fitScale, 0)) range.low++;
  // With surveying off, low is raised to 0, which can pass a high that a mod set below 0.
  range.high = std::max(range.high, range.low);
  return range;
}

// Fit 4 with offset -3 gives 1. Fit 2 with offset -3 gives whole = -1, so 0.5 squared, a quarter;
// whole = 0 gives a half.
double Zoom::scale(int fitScale) {
  const int whole = std::max(fitScale, 1) + clampOffset(offset, fitScale);
  return whole >= 1 ? whole : std::max(std::pow(0.5, 1 - whole), SMALLEST_SCALE);
}

int Zoom::clampOffset(int wanted, int fitScale) {
  const Range range = offsetRange(fitScale);
  return std::clamp(wanted, range.low, range.high);
}

int Zoom::step(int delta, int fitScale) {
  return offset = clampOffset(offset + wholeNumber(delta), fitScale);
}

int Zoom::cycle(int fitScale) {
  const Range range = offsetRange(fitScale);
  return offset = offset < range.high ? offset + 1 : range.low;
}

// Counts from the stored option, not from the offset in use. In a range of -3 to 4, a step up from
// 4 lands on -3 and a step down from -3 lands on 4.
int Zoom::nudgeOptions(Table options, int direction, std::optional<int> fitScale) {
  const Range range = offsetRange(fitScale ? *fitScale : windowFitScale());
  const int next = wholeNumber(options.get("zoom"_n)) + direction;
  offset = next > range.high ? range.low : next < range.low ? range.high : next;
  if (!options.absent()) options.set("zoom"_n, offset);
  return offset;
}

void Zoom::applyOptions(const Table& options) {
  offset = wholeNumber(options.get("zoom"_n));
}

int Zoom::windowFitScale() {
  return Window::isOpen() ? wholeTimes(CLASSIC_SCREEN, Window::size()) : 1;
}

std::string Zoom::offsetLabel(const Value& stored) {
  const int steps = wholeNumber(stored);
  return steps == 0 ? "FIT" : (steps < 0 ? "OUT" : "IN") + std::to_string(std::abs(steps));
}

// A box of 160 by 144 at fit 4 covers 640 by 576 screen pixels; with offset -2 the scale is 2, so
// 320 by 288 world pixels are seen.
Size Zoom::viewSize(int fitScale, Size box) {
  return fillViewSize(scale(fitScale), {box.width * fitScale, box.height * fitScale});
}

// Rounded up, so that a partly visible pixel at the edge is still covered.
Size Zoom::fillViewSize(double scale, Size window) {
  return {static_cast<int>(std::ceil(window.width / scale)), static_cast<int>(std::ceil(window.height / scale))};
}

bool Zoom::gateOK(const Table& top, const Table& overworld) {
  if (top.absent() || !top.is(overworld) || flag(overworld, "transitioning"_n)) return false;
  // A runner that gives no answer counts as not running.
  const auto running = ask(Table(overworld.look("runner"_n)), "isRunning"_n);
  return !(running && (*running)[0].truthy());
}

}  // namespace kirvane
