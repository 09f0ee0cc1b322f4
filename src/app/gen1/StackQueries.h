#pragma once
#include <optional>
#include <string>

#include "base/Value.h"

namespace kirvane {

// What the screens of a stack ask for together. Each looks at all of them and not just at the top one, so that a menu
// over a battle changes neither its speed nor its picture. They take the stack's face; an absent one is empty.

std::string speedCategoryInStack(const Table& stack);  // "battle", "overworld" or "menu"
bool isFixedSpeedInStack(const Table& stack);
bool battleInStack(const Table& stack);
bool textBoxInStack(const Table& stack);
bool unfinishedInStack(const Table& stack);  // what has begun, and goes on when a screen calls back

std::optional<double> worldBgBattleDim(const Table& stack);  // none without a battle over the live map; 0 is one
bool extendedWorldHUDInStack(const Table& stack);
bool fillScaleInStack(const Table& stack);
bool uiAnchorsHeldInStack(const Table& stack);
Table wideBattleInStack(const Table& stack);     // the topmost, or absent
Table spatialBattleInStack(const Table& stack);  // one that a headset can show in depths
// Where drawing starts: a wide battle, or one over the map, goes on showing round an opaque menu.
int drawBaseInStack(const Table& stack, int visibleBase);

bool isWideBattle(const Table& screen);
bool uiCanvasTransparent(bool worldBelow, bool worldDrawn, const Table& wideBattle);
bool dynamicUI(const Table& save);

Table withStackQueries(Table methods);  // for mods; they need no game, and are called with a dot

}  // namespace kirvane
