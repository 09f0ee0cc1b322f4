#pragma once
#include <string>

namespace kirvane {

class Check;

struct PatchNotes {
  // Those of the newer release that a check has found, or else the package's about this version.
  static PatchNotes body(const Check* check);

  std::string text;  // in markdown, for ModUpdate::cleanBody; it may be empty
  std::string version;
};

}  // namespace kirvane
