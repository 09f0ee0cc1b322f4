#pragma once

namespace kirvane {
class StateStack;
}

namespace kirvane::online {

// Whether the player reads a text, or has the YES and NO of its question before them. What a server has to tell comes
// afterwards.
bool isReading(const StateStack& stack);

}  // namespace kirvane::online
