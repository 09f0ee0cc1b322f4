#pragma once

namespace kirvane {

// Whether the system has asked the process to end (a signal, a logout) since the last call. That arrives as the same
// event::Quit as the window's close button.
bool takeSystemEnd();

}  // namespace kirvane
