#pragma once
#include "kirvane/Save.h"
#include "save/LoadReport.h"

namespace kirvane {

// Fits a save to the dataset, which may have lost what a mod once added. Unknown monsters and items move into the
// save's `orphaned`, and come back by themselves once they are known again; places on unknown maps move to the heal
// point; values out of range are bounded. A sound save is left exactly as it is.
LoadReport validate(Save save, const Table& data);

}  // namespace kirvane
