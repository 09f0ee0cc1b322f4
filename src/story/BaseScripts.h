#pragma once

namespace kirvane {

// Gives the maps the engine's own scripts for the active edition, made afresh and in place of all earlier ones: at each
// boot, before mods load.
void registerBaseScripts();

}  // namespace kirvane
