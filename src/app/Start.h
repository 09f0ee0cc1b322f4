#pragma once

namespace kirvane {

class Shell;

// Gives a new shell its first mode: the edition that was asked for, or else the first that is imported, or else an
// import. Raises Error when there is nothing to play and nothing to import.
void chooseFirstScreen(Shell& shell);

}  // namespace kirvane
