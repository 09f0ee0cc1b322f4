#pragma once
#include "Charmap.h"

namespace kirvane::cartridge {

// A text as the cartridge stores it: a stream of commands.
struct Dialogue {
  // Where the game puts a name or a number. The cartridge stores the command, the manifest the token.
  struct Slot {
    uint8_t command;
    std::string token;
  };
  Bytes commands;
  std::vector<Slot> slots;
  std::string words;  // as an import reads them
};

// Each line of the source is a page, broken to fit the box whatever the names in it; a "|" breaks it earlier.
// In the box a page's third and later lines scroll in; the species catalogue shows three at once.
enum class Layout { box, catalogue };
Dialogue composeDialogue(const std::vector<Line>& pages, const Charmap& charmap, Layout layout = Layout::box);

}  // namespace kirvane::cartridge
