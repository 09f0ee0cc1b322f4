#include "Build.h"
#include "Generations.h"
#include "core/GameVersion.h"
#include "sound/SoundBanks.h"

namespace kirvane::cartridge {

std::map<std::string, std::string> writeFirstGeneration(const Sources& sources, Cartridge& cartridge) {
  Build work(sources, cartridge);
  for (auto write : {writeTilesets, writeMaps, writeSprites, writeScreenArt, writeMoves, writeAnimations, writeItems,
                     writeTypes, writePalettes, writeSpecies, writeTrainers, writeEncounters, writeTexts, writeField}) {
    write(work);
  }
  writeSound(sources, work.ids, cartridge);
  work.requireEveryPictureUsed();
  // Tiles and sprites have the same numbers in all editions, so the first one's packs serve them all.
  if (sources.edition().id != GameVersion::all().front().id) return {};
  return {{"data/palettes_gbc.lua", advancedPack(work)}, {"data/palettes_corsel.lua", thirdEditionPack(work)}};
}

}  // namespace kirvane::cartridge
