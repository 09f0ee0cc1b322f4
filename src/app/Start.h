#pragma once

namespace kirvane {

class Shell;

// Gives a new shell its first mode: the edition that was asked for, or else the launcher. A scripted run gets its
// edition or an import of it, and raises Error when there is nothing to import.
void chooseFirstScreen(Shell& shell);

}  // namespace kirvane
