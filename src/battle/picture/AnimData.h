/*
 * Gives typed access to the animation data, so that the compiler and the player need not know its
 * keys. An animation's row refers to a subanimation, whose entries refer to a frame block and a
 * base coordinate. Those references stay raw Values and go straight into the lookups at the end of
 * the class, while a tilesheet is asked for by a plain int. Nothing is cached: each accessor reads
 * the record anew.
 */
#pragma once
#include "base/Record.h"

namespace kirvane {

// The dataset's `battle_anims`. An animation's rows play subanimations, which put frame blocks at base coordinates;
// frame blocks are made of a sheet's tiles. All but the animations are numbered from 0.
class AnimData : public Record {
 public:
  using Record::Record;

  struct Sheet : Record {
    using Record::Record;
    // AnimPlayer treats a sheet without a path like one that fails to load: it warns, and draws
    // none of its sprites.
    std::optional<std::string> path() const { return optionalText("path"_n); }
    // In pixels: AnimPlayer divides it by 8 for the tiles in a line, so 128 gives 16 columns.
    int width() const { return get("width"_n).integer(); }
    // AnimPlayer takes a missing count as 0, which leaves every tile number out of range and the
    // sheet undrawn.
    std::optional<int> tiles() const { return optionalInteger("tiles"_n); }
  };
  struct Place : Record {
    using Record::Record;
    // The cast keeps the low eight bits, as AnimSprite's bytes do, so 260 becomes 4.
    uint8_t x() const { return static_cast<uint8_t>(get("x"_n).integer()); }
    uint8_t y() const { return static_cast<uint8_t>(get("y"_n).integer()); }
  };
  struct Tile : Place {
    using Place::Place;
    int tile() const { return get("tile"_n).integer(); }
    bool xFlip() const { return get("xflip"_n).truthy(); }
    bool yFlip() const { return get("yflip"_n).truthy(); }
    bool behind() const { return get("prio"_n).truthy(); }
    bool secondPalette() const { return get("pal1"_n).truthy(); }
  };
  struct Entry : Record {
    using Record::Record;
    Value block() const { return get("block"_n); }
    Value coord() const { return get("coord"_n); }
    int mode() const { return get("mode"_n).integer(); }
  };
  struct Subanimation : Record {
    using Record::Record;
    std::string type() const { return get("type"_n).text(); }
    ListOf<Entry> blocks() const { return ListOf<Entry>(get("blocks"_n)); }
  };
  // Mods write these by hand, so whoever plays one looks at what it holds.
  struct Row : Record {
    using Record::Record;
    Value effect() const { return get("effect"_n); }
    Value subanimation() const { return get("subanim"_n); }
    Value sheet() const { return get("tileset"_n); }
    Value delay() const { return get("delay"_n); }
    Value sound() const { return get("sound"_n); }
  };
  struct Script : Record {
    using Record::Record;
    ListOf<Row> rows() const { return ListOf<Row>(get("seq"_n)); }
  };

  Sheet sheet(int number) const { return Sheet(table("tilesheets"_n).get(number)); }
  Place baseCoord(const Value& index) const { return Place(table("baseCoords"_n).get(index)); }
  ListOf<Tile> frameBlock(const Value& index) const { return ListOf<Tile>(table("frameBlocks"_n).get(index)); }
  Subanimation subanimation(const Value& index) const { return Subanimation(table("subanims"_n).get(index)); }
  Script script(const std::string& id) const { return Script(table("moveAnims"_n).get(Value(id))); }
};

}  // namespace kirvane
