#pragma once
#include "import/gen2/Colors.h"
#include "import/gen2/Sheets.h"

// The records of the module of menu graphics that have a file of their own. Each writes its pictures. Screens are laid
// out in the cartridge's own tile numbers, so a sheet comes with the number that the cartridge gives its first tile.
namespace kirvane::gen2::stages {

Table battleHudGfx(const RomExtractorGen2& in);
Table voskdexGfx(const RomExtractorGen2& in);
Table tavishsPcGfx(const RomExtractorGen2& in);
Table doziriveGfx(const RomExtractorGen2& in);
Table trainerCardGfx(const RomExtractorGen2& in);
Table glyphidPuzzleGfx(const RomExtractorGen2& in);
Table slotsGfx(const RomExtractorGen2& in);
Table cardFlipGfx(const RomExtractorGen2& in);

// Six `palettes`, and `palettesFemale` where the edition colours a screen by who plays.
struct PlayerPalettes {
  const char *shared, *male, *female;
};
void addPlayerPalettes(const RomExtractorGen2& in, Table record, const PlayerPalettes& labels);

}  // namespace kirvane::gen2::stages
