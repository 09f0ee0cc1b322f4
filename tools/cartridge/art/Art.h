// Everything of the practice cartridge that is seen: its pictures, tilesets and maps. README.md tells how they are
// drawn.
#pragma once
#include <map>
#include <string>

#include "MapLayout.h"
#include "Picture.h"
#include "Source.h"
#include "Tileset.h"

namespace kirvane::cartridge {

struct Art {
  Pictures pictures;
  std::map<std::string, Tileset> tilesets;  // by id; only those that are drawn
  std::map<std::string, MapLayout> maps;    // likewise
};

// The pictures of figures/ and pictures/.
Pictures readPictures(const Sources& sources);

// Reads those, tilesets.txt, tilesets/, plans/ and maps/. Raises Error, naming file and line, at the first mistake.
Art readArt(const Sources& sources);

}  // namespace kirvane::cartridge
