#pragma once
#include "script/Scene.h"

namespace kirvane {

// The third edition's two villains, who lie in wait on four maps. For those maps' step hooks, after whatever else they
// look for; in the other editions it takes no step.
bool duoAmbushes(Scene& scene, Cell cell);

// For an entry hook. In older saves they bar the way to those who have lost to them.
void duoMakesWay(Scene& scene);

}  // namespace kirvane
