/*
 * Follows each finger from landing to lifting and turns it into presses of buttons, keys and
 * hotkeys. A finger lands either on the built-in pad, where it keeps its control, or on a skin,
 * where its set of controls is worked out again as it moves. Each touch lists its own presses,
 * while shared counts let several fingers hold one button or hotkey, so outlets hear of only the
 * first press and the last release. Keys aren't counted, and are passed on for each finger.
 */
#include "input/touch/PadFingers.h"

#include <algorithm>

#include "input/skins/SkinBinds.h"

namespace kirvane {

namespace {

template <class List, class Element>
bool isAmong(const List& list, const Element& element) {
  return std::ranges::find(list, element) != list.end();
}

// True when that was the last holder.
template <class Counts, class Key>
bool letGo(Counts& counts, const Key& key) {
  return --counts[key] <= 0 && counts.erase(key);
}

}  // namespace

PadFingers::Touch PadFingers::find(const Value& id) const {
  const auto found = std::ranges::find_if(touches_, [&](const Touch& touch) { return touch->id.is(id); });
  return found == touches_.end() ? nullptr : *found;
}

PadFingers::Touch PadFingers::dpadTouch() const {
  const auto found = std::ranges::find(touches_, std::optional(PadControl::dpad), &PadTouch::control);
  return found == touches_.end() ? nullptr : *found;
}

PadFingers::Touch PadFingers::capture(const Value& id, std::optional<PadControl> control) {
  return touches_.emplace_back(std::make_shared<PadTouch>(PadTouch{id, control}));
}

bool PadFingers::landOnPad(const Value& id, Point point, const PadLayout& layout) {
  const auto control = layout.controlAt(point);
  // The d-pad follows one finger at a time; a second one there isn't captured.
  if (!control || (control == PadControl::dpad && dpadTouch())) return false;
  const Touch touch = capture(id, control);
  steer(*touch, control == PadControl::dpad ? layout.directionAt(point) : buttonOf(*control));
  return true;
}

bool PadFingers::landOnSkin(const Value& id, Point point) {
  const auto set = hitSet(point, {});
  if (set.empty()) return false;
  const Touch touch = capture(id, std::nullopt);
  apply(*touch, set);
  return true;
}

void PadFingers::move(const Value& id, Point point, const PadLayout& layout) {
  const Touch touch = find(id);
  // A finger without a control belongs to a skin. On the built-in pad only the d-pad follows
  // movement, so other buttons stay held when a finger slides off.
  if (touch && !touch->control) return apply(*touch, hitSet(point, touch->set));
  if (touch && touch->control == PadControl::dpad) steer(*touch, layout.directionAt(point));
}

void PadFingers::lift(const Value& id) {
  const Touch touch = find(id);
  if (!touch) return;
  // Taken off the list and marked gone before anything is released, so a callback can't find this
  // finger and `press` adds nothing more to it.
  std::erase(touches_, touch);
  touch->gone = true;
  releaseAllBut(*touch);
}

void PadFingers::reset() {
  // Runs over a copy, as `lift` erases from `touches_`.
  for (const Touch& touch : std::vector(touches_)) lift(touch->id);
}

bool PadFingers::isHeld(const SkinControl& control) const {
  return std::ranges::any_of(
      touches_, [&](const Touch& touch) { return std::ranges::count(touch->set, &control, &Control::get) > 0; });
}

std::optional<Button> PadFingers::dpadDirection() const {
  const Touch touch = dpadTouch();
  return touch && !touch->presses.empty() ? buttonNamed(touch->presses[0].name) : std::nullopt;
}

// A finger on the built-in pad holds one button at most.
void PadFingers::steer(PadTouch& touch, std::optional<Button> direction) {
  if (direction && !touch.presses.empty() && touch.presses[0].name == buttonName(*direction)) return;
  releaseAllBut(touch);
  if (direction) press(touch, {Press::Kind::button, buttonName(*direction)});
}

std::vector<PadFingers::Control> PadFingers::hitSet(Point point, const std::vector<Control>& before) {
  std::vector<Control> set;
  const SkinPage* page = skin_.page();
  if (!page) return set;
  const Rect surface = skin_.surfaceRect();
  for (const SkinControl& each : page->controls) {
    // Shares ownership of the whole skin while pointing at one control, so a finger still holding
    // it keeps the record alive after the skin is changed.
    const Control control(skin_.active(), &each);
    if (!each.decorative() && hits(*page, each, surface, point, isAmong(before, control))) set.push_back(control);
  }
  return set;
}

void PadFingers::apply(PadTouch& touch, const std::vector<Control>& set) {
  const auto before = std::exchange(touch.set, set);
  // Controls that the finger has left are released before new ones are entered; those in both sets
  // keep their presses.
  releaseAllBut(touch, set);
  bool turned = false;
  for (const Control& control : set)
    if (!isAmong(before, control)) turned |= enter(touch, control);
  if (!turned) return;
  // On the new page it holds nothing until it moves.
  touch.set.clear();
  releaseAllBut(touch);
}

bool PadFingers::enter(PadTouch& touch, const Control& control) {
  if (touch.gone) return false;
  // Asked before the presses change the counts. A button not yet held will buzz in `press`, so the
  // buzz at the end is only for keys and hotkeys that would otherwise go unfelt.
  const bool feltAlready = std::ranges::any_of(control->buttons, [&](Button button) { return !isHeld(button); });
  for (Button button : control->buttons) press(touch, {Press::Kind::button, buttonName(button), control});
  for (const std::string& key : control->keys) press(touch, {Press::Kind::key, key, control});
  bool turned = false;
  for (const std::string& action : control->hotkeys) {
    // A page turn is done at once and never listed as a press, so nothing is released for it.
    if (!touch.gone && turnPage(action, *control))
      turned = true;
    else
      press(touch, {Press::Kind::hotkey, action, control});
  }
  if (!feltAlready && !(control->keys.empty() && control->hotkeys.empty())) outlets_.buzz();
  return turned;
}

bool PadFingers::turnPage(const std::string& action, const SkinControl& control) {
  const bool forward = action == skinAction::NEXT_PAGE;
  if (!forward && action != skinAction::PREVIOUS_PAGE) return false;
  forward ? skin_.nextPage(control.nextTarget) : skin_.setPage(skin_.pageIndex() - 1.0);
  return true;
}

void PadFingers::press(PadTouch& touch, const Press& press) {
  if (touch.gone) return;
  // Listed before the outlet is called, so that a lift during the call finds this press and
  // releases it.
  touch.presses.push_back(press);
  if (press.kind == Press::Kind::key) return outlets_.key(press.name, true);
  if (press.kind == Press::Kind::hotkey) {
    if (++hotkeysHeld_[press.name] == 1) outlets_.hotkey(press.name, true);
  } else if (const Button button = *buttonNamed(press.name); ++held_[button] == 1) {
    outlets_.button(button, true);
    outlets_.buzz();
  }
}

void PadFingers::releaseAllBut(PadTouch& touch, const std::vector<Control>& kept) {
  // Searches from the start each time, because releasing calls outlets, which could change the
  // list. The press is copied and erased first, so it can't be released twice.
  for (;;) {
    const auto due =
        std::ranges::find_if(touch.presses, [&](const Press& press) { return !isAmong(kept, press.from); });
    if (due == touch.presses.end()) return;
    const Press press = *due;
    touch.presses.erase(due);
    release(press);
  }
}

void PadFingers::release(const Press& press) {
  if (press.kind == Press::Kind::key) return outlets_.key(press.name, false);
  if (press.kind == Press::Kind::hotkey) {
    if (letGo(hotkeysHeld_, press.name)) outlets_.hotkey(press.name, false);
  } else if (const Button button = *buttonNamed(press.name); letGo(held_, button)) {
    outlets_.button(button, false);
  }
}

}  // namespace kirvane
