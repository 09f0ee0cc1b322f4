/*
 * Collects presses from keys, pads, sticks, hats, touch and headset into one model. Each goes
 * through `sourcePress` or `sourceRelease`, which keep a set of sources per button, the
 * mod-visible `state`, and a queue of new presses; a step then turns the queue into `pressed_`.
 * The plain methods first ask a table that stands in for this object, and the `own` ones answer
 * from our state. Many methods begin with `byMod`: when a mod has taken the call over, the body
 * below does not run.
 */
#include "input/Input.h"

#include "hooks/ReplacedMethod.h"

namespace kirvane {

namespace {

const Name& fieldOf(Button button) {
  static constexpr Name FIELDS[] = {"up"_n, "down"_n, "left"_n, "right"_n, "a"_n, "b"_n, "start"_n, "select"_n};
  return FIELDS[static_cast<int>(button)];
}

std::string touchSource(Button button) {
  return std::string("touch:") + buttonName(button);
}

// Mods name buttons by text. A name that is none does nothing and answers false.
template <class Run>
ObjectClass::Method forButton(Run run) {
  // The signature of `run` picks the shape at compile time: one that answers with a bool, one that
  // takes just the button, and one that also takes a source, which is read from the second
  // argument as text.
  return [run](Object& object, const Values& given) {
    auto button = buttonNamed(given[0].text());
    auto& input = static_cast<Input&>(object);
    if constexpr (std::is_invocable_r_v<bool, Run, Input&, Button>) {
      return Values{button && std::invoke(run, input, *button)};
    } else if constexpr (std::is_invocable_v<Run, Input&, Button>) {
      if (button) std::invoke(run, input, *button);
      return Values{};
    } else {
      if (button) std::invoke(run, input, *button, given[1].shown());
      return Values{};
    }
  };
}

}  // namespace

const ObjectClass& Input::type() {
  static thread_local const ObjectClass shown{{"applyBindings"_n, method(&Input::applyBindings)},
                                              {"reset"_n, method(&Input::ownReset)},
                                              {"reconcile"_n, method(&Input::reconcile)},
                                              {"step"_n, method(&Input::ownStep)},
                                              {"isDown"_n, forButton(&Input::ownIsDown)},
                                              {"wasPressed"_n, forButton(&Input::ownWasPressed)},
                                              {"isTouchDown"_n, forButton(&Input::isTouchDown)},
                                              {"sourcePress"_n, forButton(&Input::sourcePress)},
                                              {"sourceRelease"_n, forButton(&Input::sourceRelease)},
                                              {"overlayPressed"_n, forButton(&Input::overlayPressed)},
                                              {"overlayReleased"_n, forButton(&Input::overlayReleased)},
                                              {"keypressed"_n, method(&Input::keypressed)},
                                              {"keyreleased"_n, method(&Input::keyreleased)},
                                              {"armCapture"_n, method(&Input::armCapture)},
                                              {"disarmCapture"_n, method(&Input::disarmCapture)},
                                              {"takeCaptureEvents"_n, method(&Input::takeCaptureEvents)},
                                              {"softResetHeld"_n, method(&Input::softResetHeld)},
                                              {"softResetStep"_n, method(&Input::ownSoftResetStep)}};
  return shown;
}

Input::Input(GamepadMap pads) : Object(type()), pads_(pads) {
  init();
}

void Input::init() {
  applyBindings({});
  reset();
}

void Input::applyBindings(const Table& overlay) {
  if (byMod("applyBindings"_n, overlay)) return;
  map_ = ButtonMap::of(overlay, pads_);
}

const Table& Input::standIn() const {
  return standIn_.get([&] {
    const Table held = game_.table("input"_n);
    return held.is(face()) ? Table() : held;
  });
}

std::optional<Values> Input::askStandIn(const Name& method, const char* button) const {
  const Table& other = standIn();
  // None tells the caller to answer by itself.
  if (other.absent()) return std::nullopt;
  return callReplaced(other, method, face(), button ? Values{button} : Values{});
}

void Input::reset() {
  askStandIn("reset"_n);
  ownReset();
}

// We are stepped once in any case, or the player's presses would pile up until the stand-in goes.
void Input::step() {
  stepped_ = false;
  askStandIn("step"_n);
  if (!stepped_) ownStep();
}

bool Input::isDown(Button button) const {
  const auto answer = askStandIn("isDown"_n, buttonName(button));
  // An answer counts even when it is false; only a missing one falls back to our state.
  return answer ? (*answer)[0].truthy() : ownIsDown(button);
}

bool Input::wasPressed(Button button) const {
  const auto answer = askStandIn("wasPressed"_n, buttonName(button));
  return answer ? (*answer)[0].truthy() : ownWasPressed(button);
}

bool Input::softResetStep() {
  if (const auto answer = askStandIn("softResetStep"_n)) return (*answer)[0].truthy();
  return standIn().absent() && ownSoftResetStep();
}

void Input::ownReset() {
  if (byMod("reset"_n)) return;
  face().set("state"_n, Table::make());
  // Drops the remembered table, or `ownIsDown` could go on reading the one just replaced.
  state_ = {};
  face().set("pressQueue"_n, Table::make());
  sources_ = {};
  pressed_ = {};
  sticks_.clear();
  hatDirs_.clear();
  showStick({}, 0);
  headset_ = {};
  disarmCapture();
}

void Input::ownStep() {
  // Set before the mod is asked, so a step that a mod replaces counts as done too.
  stepped_ = true;
  if (byMod("step"_n)) return;
  pressed_ = {};
  Table queue = face().table("pressQueue"_n);
  // Taking entries from the end empties the queue without shifting the rest. Two entries for one
  // button set the same flag, and texts that name no button are dropped.
  for (int i = queue.length(); i >= 1; i--) {
    auto button = buttonNamed(queue.remove(i).text());
    if (!button) continue;
    pressed_[static_cast<int>(*button)] = true;
    // Three cases: no set means a script queued the press, which now holds the button; a set with
    // sources means it is still held; an empty set means it was let go before this step. A quick
    // tap of "z" therefore gives `wasPressed` for A but leaves `isDown` false.
    if (!sourcesOf(*button) || !sourcesOf(*button)->empty()) hold(*button, true);
  }
  // Has to follow the loop above, which still needs the emptied sets.
  for (auto& sources : sources_)
    if (sources && sources->empty()) sources.reset();
}

bool Input::ownIsDown(Button button) const {
  if (const auto answer = byMod<bool>("isDown"_n, button)) return *answer;
  // Read from the table and not from `sources_`, so that what a script writes into `state` counts.
  return state_.get([&] { return face().table("state"_n); }).get(fieldOf(button)).truthy();
}

bool Input::ownWasPressed(Button button) const {
  if (const auto answer = byMod<bool>("wasPressed"_n, button)) return *answer;
  return pressed_[static_cast<int>(button)];
}

bool Input::isTouchDown(Button button) const {
  if (const auto answer = byMod<bool>("isTouchDown"_n, button)) return *answer;
  const auto& sources = sources_[static_cast<int>(button)];
  return sources && sources->contains(touchSource(button));
}

void Input::hold(Button button, bool held) {
  face().table("state"_n).set(fieldOf(button), held);
}

void Input::sourcePress(Button button, const std::string& source) {
  if (byMod("sourcePress"_n, button, source)) return;
  auto& sources = sourcesOf(button);
  if (!sources) sources.emplace();
  // A source that is already in the set queues nothing, so key repeat makes no new presses. A
  // second source does: "return" pressed while "z" is held is another press of A.
  if (sources->insert(source).second) face().table("pressQueue"_n).append(buttonName(button));
  hold(button, true);
}

void Input::sourceRelease(Button button, const std::string& source) {
  if (byMod("sourceRelease"_n, button, source)) return;
  auto& sources = sourcesOf(button);
  if (sources) sources->erase(source);
  // Letting go of "z" keeps A down while "return" holds it. With no source at all the button is
  // let go as well, even if a script had set it.
  if (!sources || sources->empty()) hold(button, false);
}

void Input::overlayPressed(Button button) {
  if (byMod("overlayPressed"_n, button)) return;
  sourcePress(button, touchSource(button));
}
void Input::overlayReleased(Button button) {
  if (byMod("overlayReleased"_n, button)) return;
  sourceRelease(button, touchSource(button));
}

// What one pad holds is not what another does. Mods know the tags of the first.
std::string Input::sourceOf(const std::string& trigger, int pad) {
  // Pads 0 and 1 share the plain tag "pad:a"; pad 2 has "pad:a@2".
  return trigger + (pad <= 1 ? "" : "@" + std::to_string(pad));
}

// Listed before it is looked up: the player may rebind to a key that does nothing yet.
template <class Bindings, class Trigger>
void Input::trigger(const char* kind, const Bindings& bindings, const Trigger& which, bool down, int pad) {
  if (captureArmed())
    captureEvents_.append(
        Table::make({{"kind"_n, kind}, {"phase"_n, down ? "pressed" : "released"}, {"value"_n, which}}));
  // Kind and trigger together make the tag, such as "key:z" or "joy:3", so a key and a pad button
  // of the same name stay apart.
  const std::string source = sourceOf(kind + (":" + Value(which).shown()), pad);
  if (const auto bound = bindings.find(which); bound != bindings.end())
    down ? sourcePress(bound->second, source) : sourceRelease(bound->second, source);
  if (down) return;
  // It may have been rebound since it went down, as the key that closes the bindings screen can be.
  for (Button button : BUTTONS)
    if (sourcesOf(button) && sourcesOf(button)->contains(source)) sourceRelease(button, source);
}

void Input::keypressed(const std::string& key) {
  if (byMod("keypressed"_n, key)) return;
  trigger("key", map_.keys, key, true);
}
void Input::keyreleased(const std::string& key) {
  if (byMod("keyreleased"_n, key)) return;
  trigger("key", map_.keys, key, false);
}
void Input::gamepadpressed(const std::string& button, int pad) {
  trigger("pad", map_.pads, button, true, pad);
}
void Input::gamepadreleased(const std::string& button, int pad) {
  trigger("pad", map_.pads, button, false, pad);
}
void Input::rawPressed(int index, int pad) {
  trigger("joy", map_.numbers, index, true, pad);
}
void Input::rawReleased(int index, int pad) {
  trigger("joy", map_.numbers, index, false, pad);
}

void Input::gamepadaxis(std::string_view axis, double value, int pad) {
  // Other axes press nothing and must not create an entry in `sticks_`.
  if (axis != "leftx" && axis != "lefty") return;
  Stick& stick = sticks_[pad];
  // A copy, because `tilt` changes `held` in place.
  const auto before = stick.held;
  stick.tilt(axis, value);
  // A pad takes over the shown stick only by holding a direction. The one in use is shown at rest
  // too, so that its return to the centre is seen.
  if (stick.held || pad == padInUse_) showStick(stick, pad);
  if (stick.held == before) return;
  const std::string source = sourceOf("stick", pad);
  // A swing from left to up lets go of left and then presses up, both under the tag "stick".
  if (before) sourceRelease(*before, source);
  if (stick.held) sourcePress(*stick.held, source);
}

void Input::showStick(const Stick& stick, int pad) {
  padInUse_ = pad;
  face().set("stickAxis"_n, Table::make({{"x"_n, stick.x}, {"y"_n, stick.y}}));
}

void Input::rawAxis(int axis, double value, int pad) {
  gamepadaxis(Stick::axisNumbered(axis), value, pad);
}

void Input::rawHat(int hat, std::string_view direction, int pad) {
  const std::string source = sourceOf("hat:" + std::to_string(hat), pad);
  // The event tells only the new direction, so the old buttons are remembered by pad and hat and
  // let go from here. "c" leaves none held.
  auto& held = hatDirs_[{pad, hat}];
  for (Button button : held) sourceRelease(button, source);
  held = GamepadMap::buttonsOfHat(direction);
  for (Button button : held) sourcePress(button, source);
}

void Input::armCapture() {
  if (byMod("armCapture"_n)) return;
  // An empty table means armed, an absent one not armed. Arming again drops what was listed.
  captureEvents_ = Table::make();
}
void Input::disarmCapture() {
  if (byMod("disarmCapture"_n)) return;
  captureEvents_ = {};
}
Table Input::takeCaptureEvents() {
  if (const auto answer = byMod<Table>("takeCaptureEvents"_n)) return *answer;
  // Hands the list over and puts an empty one in its place, so capturing goes on.
  return captureArmed() ? std::exchange(captureEvents_, Table::make()) : Table();
}

bool Input::softResetHeld() const {
  if (const auto answer = byMod<bool>("softResetHeld"_n)) return *answer;
  return ownIsDown(Button::select) && ownIsDown(Button::start) && ownIsDown(Button::a) && ownIsDown(Button::b) &&
         !ownIsDown(Button::up) && !ownIsDown(Button::down) && !ownIsDown(Button::left) && !ownIsDown(Button::right);
}

bool Input::ownSoftResetStep() {
  if (const auto answer = byMod<bool>("softResetStep"_n)) return *answer;
  const bool held = softResetHeld();
  // Counts down only while the chord is held. Starting at 16, fifteen held steps return false and
  // the sixteenth returns true. Letting go earlier starts the count anew, and so does success: a
  // chord held on fires again after 16 more steps.
  if (held && --softResetFrames_ > 0) return false;
  softResetFrames_ = SOFT_RESET_FRAMES;
  return held;
}

}  // namespace kirvane
