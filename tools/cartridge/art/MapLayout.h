// A map as its source in maps/ lays it out. Sizes and offsets count blocks; every x and y counts cells, two to a block.
#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Piece.h"

namespace kirvane::cartridge {

class TileCutter;

struct Connection {
  std::string direction;  // "north", "south", "west" or "east"
  std::string map;
  int offset = 0;  // of the other map's left (or upper) edge from ours
};

struct Warp {
  int x = 0, y = 0;
  std::string destMap;  // a map's id, or "LAST_MAP"
  int destWarp = 1;     // counted from 1
};

struct Sign {
  int x = 0, y = 0;
  std::string text;  // a text constant
};

struct MapObject {
  std::string name;
  std::string text;  // "TEXT_" and the name
  std::string sprite;
  int x = 0, y = 0;
  std::string movement;  // "STAY" or "WALK"
  std::string range;     // "ANY_DIR", "UP_DOWN", "LEFT_RIGHT", "DOWN", "UP", "LEFT", "RIGHT" or "NONE"
  bool hidden = false;
  std::string item;          // of an item ball, otherwise empty
  std::string trainerClass;  // of a trainer, without "OPP_", otherwise empty
  int trainerParty = 0;      // counted from 1; 0 where the party is written out
  Line party;                // its words are the levels and species of such a party
  std::string species;       // of a monster that stands there to be fought, otherwise empty
  int level = 0;
};

struct HiddenItem {
  int x = 0, y = 0;
  Line item;  // its name is the third word
};

struct Cell {
  int x = 0, y = 0;
};

// An arrow on the floor. It carries the player to the next arrow, to a resting plate, or up to what is in the way.
struct Spinner {
  int x = 0, y = 0;
  std::string direction;
  int cells = 0;
};

struct MapLayout {
  std::string id;
  std::string tileset;
  std::optional<Line> palette;  // its name is the second word
  int width = 0, height = 0;
  std::vector<uint8_t> blocks;  // row by row
  uint8_t borderBlock = 0;
  std::vector<Connection> connections;  // in the order north, south, west, east
  std::vector<Warp> warps;
  std::vector<Sign> signs;
  std::vector<MapObject> objects;
  std::vector<Cell> computers;  // storage computers, used from the cell below
  std::vector<Spinner> spinners;
  std::vector<Cell> statues;  // a gym's, read from there as well
  std::vector<HiddenItem> hiddenItems;
  std::optional<Line> place;  // on the town map: x, y and a name
  std::optional<Cell> landing;
  bool dark = false;
  std::optional<Section> wild;
};

using MapSources = std::map<std::string, std::vector<Section>>;  // by id

// Those of a folder, beside some that are known.
MapSources readMapSources(const Sources& sources, const std::string& folder, MapSources all = {});

// Whole blocks of whole pieces.
Plan readPlan(const Section& section, const TileCutter& cutter);

// The source of a map that is `like` another, as if that one's tileset, border and plan stood in it, and with its
// [changes] made.
std::vector<Section> withPlan(std::vector<Section> source, const MapSources& lenders, int depth = 0);

// The cutter is that of the map's tileset, and gains the blocks that the plan needs.
MapLayout readMapLayout(const std::vector<Section>& source, TileCutter& cutter);

}  // namespace kirvane::cartridge
