/*
 * Builds the lookup from keys and controller buttons to the buttons of the handheld. It starts
 * from the default keys, enters the player's bindings button by button, and joins the controller's
 * part with the bindings of the host.
 */
#include "input/ButtonMap.h"

#include "input/OwnBindings.h"

namespace kirvane {

static const NamedBindings DEFAULT_KEYS{
    {"up", Button::up},         {"w", Button::up},          {"down", Button::down},    {"s", Button::down},
    {"left", Button::left},     {"a", Button::left},        {"right", Button::right},  {"d", Button::right},
    {"z", Button::a},           {"return", Button::a},      {"space", Button::a},      {"x", Button::b},
    {"backspace", Button::b},   {"kpenter", Button::start}, {"escape", Button::start}, {"tab", Button::select},
    {"rshift", Button::select}, {"lshift", Button::select}};

ButtonMap ButtonMap::of(const Table& bindings, const GamepadMap& ours) {
  ButtonMap map{.keys = DEFAULT_KEYS};
  for (Button button : BUTTONS) {
    const Value binding = bindings.get(Value(buttonName(button)));
    // A binding is either the key itself or a table with `key` and `pad`.
    const Value key = binding.kind() == Kind::table ? Table(binding).get("key"_n) : binding;
    // A key leads to one button. Binding "z" to B takes it from A, which keeps "return" and
    // "space"; if two buttons claim a key, the later in `BUTTONS` gets it.
    if (key.kind() == Kind::text) map.keys[key.text()] = button;
    const Value pad = Table(binding).get("pad"_n);
    if (pad.kind() != Kind::text) continue;
    // "joy3" goes to `numbers` as 3, "leftshoulder" to `pads`.
    if (const auto number = GamepadMap::numberIn(pad.text()))
      map.numbers[*number] = button;
    else
      map.pads[pad.text()] = button;
  }
  map.pads = laidOver(ours.gamepadBindings(), std::move(map.pads));
  map.numbers = laidOver(ours.rawBindings(), std::move(map.numbers));
  return map;
}

}  // namespace kirvane
