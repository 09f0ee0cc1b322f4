/*
 * Builds a cartridge of the first generation by running the table writers one after another over a
 * single Build, then the sound, and returns the contents of the data files that go with it, keyed
 * by path. The writers share their results through that Build: the numbers, the lines of text and
 * the record of used pictures. What is read from it as a whole is therefore read after the loop.
 */
#include "Build.h"
#include "Generations.h"
#include "base/text/SaveSerializer.h"
#include "core/GameVersion.h"
#include "sound/SoundBanks.h"

namespace kirvane::cartridge {

std::map<std::string, std::string> writeFirstGeneration(const Sources& sources, Cartridge& cartridge) {
  Build work(sources, cartridge);
  for (auto write :
       {writeTilesets, writeMaps, writeSprites, writeScreenArt, writeThirdEdition, writeMoves, writeAnimations,
        writeItems, writeTypes, writePalettes, writeSpecies, writeTrainers, writeEncounters, writeTexts, writeField}) {
    write(work);
  }
  writeSound(sources, work.ids, cartridge);
  // This must come after the writers, since a picture counts as unused until one of them has asked
  // for it.
  work.requireEveryPictureUsed();
  std::map<std::string, std::string> shipped{
      {"data/lines_" + sources.edition().id + ".lua", SaveSerializer::encode(work.lines)}};
  // A map's merge leaves keys that are already there untouched, so the file of lines set above
  // would win over one of the same path.
  shipped.merge(batteryTables(work, sources.read("ids.txt")));
  // Tiles and sprites have the same numbers in all editions, so the first one's packs serve them all.
  if (sources.edition().id != GameVersion::all().front().id) return shipped;
  shipped["data/palettes_gbc.lua"] = advancedPack(work);
  shipped["data/palettes_corsel.lua"] = thirdEditionPack(work);
  return shipped;
}

}  // namespace kirvane::cartridge
