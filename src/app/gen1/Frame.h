#pragma once
#include <functional>
#include <optional>

#include "core/PaletteZone.h"

namespace kirvane {

class Game;
class Notice;

// Draws one frame of a first-generation game into the window: its screens from the bottom up, their colours, and what
// mods lay over it and over the chat.
void drawFrame(Game& game, const Notice& notice, const std::function<void()>& drawChat = {});

// The zones of a classic screen in the middle of a wider surface. One as wide as the screen runs on into the margins.
PaletteZones centerClassicZones(PaletteZones zones, int offset);

}  // namespace kirvane
