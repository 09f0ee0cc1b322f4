#include "app/aids/Autopilot.h"

#include "input/Input.h"

namespace kirvane {

namespace {

struct AutopilotLeg {
  std::optional<Button> button;
  int steps;
};

// Most legs end against a wall, so that a step more or less does no harm.
constexpr AutopilotLeg ROUTE[] = {{{}, 10},
                                  {Button::left, 80},
                                  {Button::down, 20},
                                  {{}, 90},  // to the stairs
                                  {Button::right, 40},
                                  {Button::down, 80},
                                  {Button::right, 180},
                                  {Button::left, 12},
                                  {{}, 20},  // past the kitchen
                                  {Button::down, 60},
                                  {{}, 120}};  // and out

}  // namespace

bool Autopilot::update(Input& input) {
  if (leg_ == std::size(ROUTE)) return false;
  const auto& [button, steps] = ROUTE[leg_];
  const std::string source = std::string("auto:") + (button ? buttonName(*button) : "");
  if (steps_ == 0 && button) input.sourcePress(*button, source);
  if (steps_++ < steps) return true;
  if (button) input.sourceRelease(*button, source);
  leg_++;
  steps_ = 0;
  return true;
}

}  // namespace kirvane
