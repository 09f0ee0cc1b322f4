#pragma once

namespace kirvane {
class StateStack;
}

namespace kirvane::online {

// Whether the player reads a text, has the YES and NO of its question before them, or is to press the key that CONTROLS
// waits for. What a server has to tell comes afterwards.
bool isReading(const StateStack& stack);

}  // namespace kirvane::online
