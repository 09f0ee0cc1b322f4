#pragma once
#include "import/stages/Stages.h"

// The pictures of the stage "Interface artwork", by the screen that shows them.
namespace kirvane::stages {

void extractTitleArt(const RomExtractor& in, Steps& steps);
void extractIntroArt(const RomExtractor& in, Steps& steps);
Table extractTradeArt(const RomExtractor& in);  // gives the paths of what it wrote

// These write nothing for an edition without their tables.
void extractCorselTitleArt(const RomExtractor& in);
void extractSurfingBramblitTitleArt(const RomExtractor& in);
void extractBramblitPortraits(const RomExtractor& in);

// Lays tiles out as the handheld's background does: one for each number, row by row. A cell without a tile is clear.
PixelData composeTilemap(ByteView numbers, int columns, const std::function<const PixelData*(int number)>& tileOf);

}  // namespace kirvane::stages
