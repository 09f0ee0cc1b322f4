#pragma once
#include "host/Geometry.h"
#include "kirvane/Monster.h"

namespace kirvane {

// What several pages write alike about a monster. `data` is the dataset.

void drawLevel(int level, Point at);  // in three tiles: from 100 on, a digit takes the place of the mark
std::string conditionOf(const Table& data, const Monster& monster);      // "FNT", its status, or empty
std::string catalogueNumber(const Table& data, const Species& species);  // with its leading zeros
std::vector<std::string> typeNamesOf(const Species& species);            // none twice
void drawTrainerId(int id, Point at);                                    // in seven tiles
bool zonesColorBars(const Table& data);                                  // otherwise an HP bar tints itself

}  // namespace kirvane
