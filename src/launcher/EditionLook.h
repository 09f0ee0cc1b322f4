#pragma once
#include "core/GameVersion.h"
#include "launcher/kit/Theme.h"

namespace kirvane::launcher {

// An edition's colour marks it wherever a control answers for it: on its tab, its cartridge and its checkboxes.
inline kit::Rgb cartColor(std::string_view id) {
  const EditionRecord* edition = GameVersion::info(id);
  return edition ? kit::PAL::rail[edition - GameVersion::all().data()] : kit::PAL::green;
}

inline std::string_view editionMark(const EditionRecord& edition) {
  return std::string_view("XTCVNM").substr(&edition - GameVersion::all().data(), 1);
}

inline std::string gameLabel(const std::string& id) {
  const EditionRecord* edition = GameVersion::info(id);
  return edition ? edition->launcherName : id;
}

}  // namespace kirvane::launcher
