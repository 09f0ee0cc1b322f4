/*
 * Translates between the host's events and the named calls that mods see, in both directions from
 * one description. Each form pairs a name with pointers to the event's members; writing a call
 * reads through these pointers, and reading one back assigns through them. The forms stand in two
 * lists, so that a caller can accept the player's input without the events of the system. Dropped
 * files and folders are in neither list and are translated one way only.
 */
#include "input/EventCalls.h"

#include <algorithm>
#include <tuple>

#include "base/Arguments.h"
#include "input/JoystickHandle.h"

namespace kirvane {

namespace {

// An event's name, and its fields in the order of the call's arguments.
template <class Happened, class... Field>
struct EventForm {
  // Reading back compares with this name, so it must be unique among the forms; the first that
  // fits wins.
  Name name;
  std::tuple<Field...> fields;
};

// `Happened` has to be named by the caller, since an event without fields, such as `LowMemory`,
// gives nothing to deduce it from.
template <class Happened, class... Field>
constexpr EventForm<Happened, Field...> formOf(Name name, Field... fields) {
  return {name, {fields...}};
}

template <class Finger>
constexpr auto touchForm(Name name) {
  return formOf<Finger>(name, &Finger::id, &Finger::x, &Finger::y, &Finger::dx, &Finger::dy, &Finger::pressure);
}

template <class Click>
constexpr auto clickForm(Name name) {
  return formOf<Click>(name, &Click::x, &Click::y, &Click::button, &Click::fromTouch);
}

template <class Press>
constexpr auto buttonForm(Name name) {
  return formOf<Press>(name, &Press::joystick, &Press::button);
}

template <class Move>
constexpr auto axisForm(Name name) {
  return formOf<Move>(name, &Move::joystick, &Move::axis, &Move::value);
}

// The order of the members is the order of the arguments that mods receive and send. Changing it
// changes the calls in both directions. A form with a joystick must have it first, because
// `readBack` looks for the device in the first argument.
constexpr std::tuple INPUT_FORMS{
    formOf<event::KeyPressed>("keypressed"_n, &event::KeyPressed::key, &event::KeyPressed::repeated),
    formOf<event::KeyReleased>("keyreleased"_n, &event::KeyReleased::key),
    formOf<event::TextInput>("textinput"_n, &event::TextInput::text),
    clickForm<event::MousePressed>("mousepressed"_n),
    clickForm<event::MouseReleased>("mousereleased"_n),
    formOf<event::MouseMoved>("mousemoved"_n, &event::MouseMoved::x, &event::MouseMoved::y, &event::MouseMoved::dx,
                              &event::MouseMoved::dy, &event::MouseMoved::fromTouch),
    formOf<event::WheelMoved>("wheelmoved"_n, &event::WheelMoved::x, &event::WheelMoved::y),
    touchForm<event::TouchPressed>("touchpressed"_n),
    touchForm<event::TouchMoved>("touchmoved"_n),
    touchForm<event::TouchReleased>("touchreleased"_n),
    buttonForm<event::GamepadPressed>("gamepadpressed"_n),
    buttonForm<event::GamepadReleased>("gamepadreleased"_n),
    axisForm<event::GamepadAxis>("gamepadaxis"_n),
    buttonForm<event::JoystickPressed>("joystickpressed"_n),
    buttonForm<event::JoystickReleased>("joystickreleased"_n),
    axisForm<event::JoystickAxis>("joystickaxis"_n),
    formOf<event::JoystickHat>("joystickhat"_n, &event::JoystickHat::joystick, &event::JoystickHat::hat,
                               &event::JoystickHat::direction),
};

constexpr std::tuple SYSTEM_FORMS{
    formOf<event::JoystickAdded>("joystickadded"_n, &event::JoystickAdded::joystick),
    formOf<event::JoystickRemoved>("joystickremoved"_n, &event::JoystickRemoved::joystick),
    formOf<event::FocusChanged>("focus"_n, &event::FocusChanged::focused),
    formOf<event::VisibilityChanged>("visible"_n, &event::VisibilityChanged::visible),
    formOf<event::Resized>("resize"_n, &event::Resized::width, &event::Resized::height),
    formOf<event::LowMemory>("lowmemory"_n),
};

// Mods get a controller as a handle object; other fields turn into a `Value` by themselves.
template <class Field>
Value fieldShown(const Field& field) {
  if constexpr (std::is_same_v<Field, Joystick>)
    return JoystickHandle::of(field);
  else
    return field;
}

// A number is read with the field's present value passed along. The limit of 9e18 lies just inside
// the range of int64_t, about 9.22e18; casting a double from beyond that range would be undefined.
// A joystick is left alone, as `readBack` has already set it.
template <class Field>
void takeField(Field& field, const Value& given) {
  if constexpr (std::is_same_v<Field, double>)
    field = given.finite(field);
  else if constexpr (std::is_same_v<Field, int64_t>)
    field = static_cast<int64_t>(std::clamp(given.finite(), -9e18, 9e18));
  else if constexpr (std::is_same_v<Field, int>)
    field = given.integer(field);
  else if constexpr (!std::is_same_v<Field, Joystick>)
    field = fromValue<Field>(given);
}

template <class Happened, class... Field>
std::optional<EventCall> written(const EventForm<Happened, Field...>& form, const Event& event) {
  // None when the event is of another kind, which sends `firstOfForms` on to the next form.
  const auto* happened = std::get_if<Happened>(&event);
  if (!happened) return std::nullopt;
  // Braces evaluate from left to right, so the values keep the order of the form: a `Resized` of
  // 640 by 480 becomes resize(640, 480).
  return EventCall{form.name,
                   std::apply([&](auto... field) { return Values{fieldShown(happened->*field)...}; }, form.fields)};
}

template <class Happened, class... Field>
std::optional<Event> readBack(const EventForm<Happened, Field...>& form, std::string_view name, const Values& given) {
  if (name != form.name.text()) return std::nullopt;
  // Optional, so that an event with a joystick can be built from its device at once and needs no
  // default constructor.
  std::optional<Happened> happened;
  if constexpr (requires { happened->joystick; }) {
    const Joystick* device = JoystickHandle::in(given[0]);
    if (!device) return std::nullopt;
    happened.emplace(*device);
  } else {
    happened.emplace();
  }
  // Stays unused in a form without fields.
  [[maybe_unused]] size_t at = 0;
  // The comma fold runs from left to right and counts the joystick too, although `takeField` skips
  // it. For joystickaxis the device is argument 0, so `axis` takes argument 1 and `value` argument
  // 2.
  std::apply([&](auto... field) { (takeField(*happened.*field, given[at++]), ...); }, form.fields);
  return *happened;
}

// What the first form that fits gives.
template <class Forms, class Try>
auto firstOfForms(const Forms& forms, Try attempt) {
  decltype(attempt(std::get<0>(forms))) found;
  // The fold stops at the first attempt that gives something. If none does, `found` is empty from
  // the last one.
  std::apply([&](const auto&... form) { ((found = attempt(form)) || ...); }, forms);
  return found;
}

Values lastPartOf(const std::string& path) {
  // Without a separator the search gives npos, and npos + 1 wraps to 0, so the whole text stays.
  // "mods/a.zip" gives "a.zip"; a path that ends in a separator gives an empty text.
  return {path.substr(path.find_last_of("/\\") + 1)};
}

}  // namespace

std::optional<EventCall> callFor(const Event& event) {
  if (const auto* file = std::get_if<event::FileDropped>(&event))
    return EventCall{"filedropped"_n, lastPartOf(file->path)};
  if (const auto* folder = std::get_if<event::FolderDropped>(&event))
    return EventCall{"directorydropped"_n, lastPartOf(folder->path)};
  // Events without a form fall through both lists and give none.
  return firstOfForms(std::tuple_cat(INPUT_FORMS, SYSTEM_FORMS),
                      [&](const auto& form) { return written(form, event); });
}

std::optional<Event> inputEventFor(std::string_view name, const Values& arguments) {
  return firstOfForms(INPUT_FORMS, [&](const auto& form) { return readBack(form, name, arguments); });
}

std::optional<Event> eventFor(std::string_view name, const Values& arguments) {
  // The lists share no name, so asking for input first changes no answer.
  if (auto input = inputEventFor(name, arguments)) return input;
  return firstOfForms(SYSTEM_FORMS, [&](const auto& form) { return readBack(form, name, arguments); });
}

}  // namespace kirvane
