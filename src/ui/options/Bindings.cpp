/*
 * Reads and changes the bindings inside the options table. of() falls back on a default wherever
 * the player's entry says nothing, so a missing entry is a normal state. Changes pass through
 * bind(), which hands the trigger just given up to the button that loses its own. bereaved() tries
 * such a change on a copy first.
 */
#include "ui/options/Bindings.h"

#include "base/Merge.h"
#include "base/text/Ascii.h"
#include "input/OwnBindings.h"

namespace kirvane {

namespace {

using Slot = Bindings::Slot;

// In the order of the buttons.
constexpr const char* DEFAULT_KEYS[] = {"up", "down", "left", "right", "z", "x", "escape", "tab"};
constexpr const char* DEFAULT_PADS[] = {"dpup", "dpdown", "dpleft", "dpright", "a", "b", "start", "back"};

constexpr size_t LONGEST_NAME = 5;
constexpr std::pair<std::string_view, const char*> SHORT_NAMES[] = {
    {"escape", "ESC"},      {"backspace", "BKSP"},   {"return", "ENTER"}, {"kpenter", "ENTER"},
    {"dpup", "D-UP"},       {"dpdown", "D-DN"},      {"dpleft", "D-LT"},  {"dpright", "D-RT"},
    {"leftshoulder", "LB"}, {"rightshoulder", "RB"}, {"leftstick", "LS"}, {"rightstick", "RS"}};

Name fieldOf(Slot slot) {
  return slot == Slot::key ? "key"_n : "pad"_n;
}

std::string shortName(std::string_view trigger) {
  for (const auto& [name, shown] : SHORT_NAMES)
    if (name == trigger) return shown;
  // Names outside the list are cut to five letters: "pageup" becomes "PAGEU".
  return upperCase(trigger.substr(0, LONGEST_NAME));
}

}  // namespace

std::string Bindings::defaultOf(Button button, Slot slot) {
  return (slot == Slot::key ? DEFAULT_KEYS : DEFAULT_PADS)[static_cast<int>(button)];
}

Value Bindings::entry(Button button) const {
  return options_.table("bindings"_n).get(Value(buttonName(button)));
}

std::string Bindings::of(Button button, Slot slot) const {
  const Value stored = entry(button);
  // An entry may be plain text instead of a table, and then it names the key alone.
  if (stored.kind() == Kind::text && slot == Slot::key) return stored.text();
  return Table(stored).get(fieldOf(slot)).text(defaultOf(button, slot));
}

std::string Bindings::shown(Button button) const {
  return shortName(of(button, Slot::key)) + "/" + shortName(of(button, Slot::pad));
}

void Bindings::store(Button button, Slot slot, const std::string& trigger) {
  // Read before ensure() turns the entry into a table, so that a key kept as plain text can be
  // carried over into it.
  const Value stored = entry(button);
  Table record = options_.ensure("bindings"_n).ensure(Value(buttonName(button)));
  if (stored.kind() == Kind::text) record.set("key"_n, stored);
  record.set(fieldOf(slot), trigger);
}

void Bindings::bind(Button button, Slot slot, const std::string& trigger) {
  const std::string before = of(button, slot);
  const auto holderOf = [&](const std::string& wanted) {
    return std::ranges::find_if(BUTTONS, [&](Button each) { return each != button && of(each, slot) == wanted; });
  };
  const auto holder = holderOf(trigger);
  store(button, slot, trigger);
  // Nothing to hand over if the trigger is unchanged or was free.
  if (before == trigger || holder == std::end(BUTTONS)) return;
  // A number is no exchange for a name: on a controller that has names it would be nothing.
  const std::string own = defaultOf(*holder, slot);
  const bool alike = GamepadMap::numberIn(before).has_value() == GamepadMap::numberIn(trigger).has_value();
  // With one button on "z" and another on "x", giving "x" to the first gives "z" to the second. If
  // a number would be traded for a name, the loser gets its default instead, unless that default
  // is the trigger just taken or belongs to a third button.
  store(*holder, slot, alike || own == trigger || holderOf(own) != std::end(BUTTONS) ? before : own);
}

std::optional<Button> Bindings::bereaved(Button button, const std::string& trigger) const {
  if (!GamepadMap::numberIn(trigger)) return std::nullopt;
  // The swap is tried on a deep copy, so the player's options stay as they are.
  Bindings changed(Table::make({{"bindings"_n, Merge::deepCopy(options_.table("bindings"_n))}}));
  changed.bind(button, Slot::pad, trigger);
  RawBindings own;
  for (const Button each : BUTTONS)
    if (const auto number = GamepadMap::numberIn(changed.of(each, Slot::pad))) own[*number] = each;
  const RawBindings laid = laidOver(GamepadMap().rawBindings(), own);
  // If a number ends up with a button other than the one it was bound to, that other button is the
  // answer.
  for (const auto& [number, wanted] : own)
    if (laid.at(number) != wanted) return laid.at(number);
  return std::nullopt;
}

bool Bindings::clear(Button button) {
  if (entry(button).absent()) return false;
  // Another button may hold the defaults by now, and would keep them from this one.
  for (const Slot slot : {Slot::key, Slot::pad}) bind(button, slot, defaultOf(button, slot));
  // Both slots hold their defaults by now, so dropping the entry changes nothing in what of()
  // gives.
  options_.table("bindings"_n).set(Value(buttonName(button)), {});
  return true;
}

}  // namespace kirvane
