#pragma once
#include "base/Value.h"

namespace kirvane {

// Gives the maps the engine's own scripts, made afresh and in place of all earlier ones: at each boot, before mods
// load.
void registerBaseScripts();

// What each file of this room contributes to its map, in the shape that script/MapScripts.h tells.
Table homeTownScripts();
Table homeScripts();
Table sorvaleVoskcenterScripts();

// A script, as its rows are written: rows({{"face_player"}, {"show_text", "_HelloText"}}).
Table rows(std::initializer_list<std::initializer_list<Value>> all);

}  // namespace kirvane
