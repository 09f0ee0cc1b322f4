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

// Each line of the source begins a page, and is broken into as many as it needs, whatever the names in it: see Pages.h.
// With a "|" its lines are broken there, and all that follow the second scroll in. The species catalogue shows three at
// once.
enum class Layout { box, catalogue };
Dialogue composeDialogue(const std::vector<Line>& pages, const Charmap& charmap, Layout layout = Layout::box);

}  // namespace kirvane::cartridge
