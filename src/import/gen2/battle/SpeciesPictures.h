#pragma once
#include "import/gen2/Stages.h"

// The pictures of species and how they move, for the stage that makes their records.
namespace kirvane::gen2::stages {

// Writes them, and sets `spriteFront`, `spriteBack` and `anim` of the record.
void addPictures(const RomExtractorGen2& in, const Order::Entry& species, int side, Table record);
// The same for each of the 26 `letters` of the species that has a form for each.
void addLetterForms(const RomExtractorGen2& in, Table record);

}  // namespace kirvane::gen2::stages
