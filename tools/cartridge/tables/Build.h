#pragma once
#include <algorithm>
#include <set>

#include "Banks.h"
#include "Charmap.h"
#include "Dialogue.h"
#include "Ids.h"
#include "Parties.h"
#include "Spelling.h"
#include "art/Art.h"
#include "base/text/Ascii.h"
#include "import/ManifestTables.h"

namespace kirvane::cartridge {

// What all writers of the first-generation tables work from, and the cartridge that they fill.
class Build {
 public:
  Build(const Sources& from, Cartridge& into);

  const Sources& sources;
  const Ids ids;
  const Charmap charmap;
  const Art art;
  const Parties parties;
  Cartridge& cartridge;
  Table manifest;
  Table lines = Table::make();  // by label, for the engine to say where a dataset lacks one

  bool isThirdEdition() const;

  // Null when nobody has drawn it yet. A size that is given must be the picture's, unless it is drawn as one column
  // of as many tiles.
  const Picture* picture(const std::string& name, int width = 0, int height = 0);
  // Raises when a picture was never asked for: its name is misspelled, most likely.
  void requireEveryPictureUsed() const;

  Bank& pictureBank(size_t size) const;
  // These make a table of the manifest. All that are not drawn share one blank area, or one small compressed picture.
  void putTiles(const std::string& table, const Bytes& tiles);
  void putBlank(const std::string& table);
  int putCompressed(const std::string& table, const std::string& pictureName);  // gives its side in tiles

  void putText(const std::string& label, const std::vector<Line>& pages, Layout layout = Layout::box);

 private:
  std::set<std::string> usedPictures_;
};

// Each fills its tables, and the part of the manifest that tells of them.
void writeTilesets(Build& build);
void writeMaps(Build& build);
void writeSprites(Build& build);
void writeScreenArt(Build& build);
void writeThirdEdition(Build& build);
void writeMoves(Build& build);
void writeAnimations(Build& build);
void writeItems(Build& build);
void writeTypes(Build& build);
void writePalettes(Build& build);
void writeSpecies(Build& build);
void writeTrainers(Build& build);
void writeEncounters(Build& build);
void writeTexts(Build& build);
void writeField(Build& build);

// Data texts for the package, which are no part of the cartridge.
std::string advancedPack(const Build& build);
std::string thirdEditionPack(const Build& build);
// By their paths. Raises where the lists of ids.txt lack what the maps hold, or outgrow a battery save.
std::map<std::string, std::string> batteryTables(const Build& build, const std::vector<Section>& lists);
// For each tile of a tileset its row of data/colors.txt.
std::vector<Line> tileColorRows(const Sources& sources, const Tileset& tileset);

// The tilesets that are drawn, in the order in which the cartridge numbers them. Each must be among the ids.
std::vector<std::string> drawnTilesets(const Build& build);
// The position of a value in a stock, at whose end it is put when it is new.
template <class T>
int numberIn(std::vector<T>& stock, const T& value) {
  int position = std::ranges::find(stock, value) - stock.begin();
  if (position == std::ssize(stock)) stock.push_back(value);
  return position;
}
// Two values of 4 bits to a byte, the first in the high half.
Bytes packNibbles(const std::vector<int>& values);
// The rows of a table as sections without lines, so that IdList::match can put them in order.
std::vector<Section> rowsOf(const Section& table);

}  // namespace kirvane::cartridge
