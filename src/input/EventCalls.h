#pragma once
#include "base/Value.h"
#include "host/Event.h"

namespace kirvane {

// An event of the host as a call in the mod language: keypressed("a", false), wheelmoved(0, 1).
struct EventCall {
  Name name;
  Values arguments;
};

// None for a quit, and for what concerns the sound output. Of a dropped file only the last part of its path is told.
std::optional<EventCall> callFor(const Event& event);

// The way back. None for a name that is no event's, without the controller that it needs, and for a dropped file: no
// mod gets to name a file of the machine.
std::optional<Event> eventFor(std::string_view name, const Values& arguments);
std::optional<Event> inputEventFor(std::string_view name, const Values& arguments);  // only what a player's hands make

}  // namespace kirvane
