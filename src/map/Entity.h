#pragma once
#include <optional>
#include <string>

#include "base/Record.h"
#include "core/Cell.h"

namespace kirvane {

// Someone or something on a map: the player, a person, an item ball. A view of the record that scripts and mods read
// and write. While it walks its cell stays the one it left, and its target is taken as well.
class Entity : public Record {
 public:
  static constexpr int STRIDE_FRAMES = 16;  // of the walking picture, on one foot

  using Record::Record;

  Cell cell() const { return Cell::from(get("cellX"_n), get("cellY"_n)); }
  std::optional<Cell> target() const;
  Cell destination() const { return target().value_or(cell()); }
  Direction facing() const;
  Cell facingCell() const { return cell().toward(facing()); }
  bool moving() const { return get("moving"_n).truthy(); }
  bool passable() const { return get("passable"_n).truthy(); }
  bool surfing() const { return get("surfing"_n).truthy(); }

  // Of those that a map's objects became.
  std::string id() const { return get("id"_n).text(); }
  Table def() const { return table("def"_n); }
  std::string name() const { return def().get("name"_n).text(); }

  void face(Direction direction) { set("facing"_n, directionName(direction)); }
  void faceToward(const Entity& other) { face(cell().directionTo(other.cell())); }
  void facePlayer(const Entity& player);  // toward them, unless a mod has replaced the method
  void place(Cell cell);                  // at once, standing

  // What its picture needs.
  std::string spriteId() const { return get("spriteId"_n).text(); }
  double px() const { return get("px"_n).number(); }  // the top left corner of its cell, in pixels of the map
  double py() const { return get("py"_n).number(); }
  // On a path that a game server has told of. They are not `moving` then, and `animClock` counts their steps; a hop is
  // what is left of `hopFrames`.
  bool ledByServer() const;
  int strideClock() const;  // from 0 to STRIDE_FRAMES
  bool midStride() const;   // a foot is forward
  bool stepFlip() const { return get("stepFlip"_n).truthy(); }
  // How many pixels above its shadow it is while it hops down a ledge; none otherwise.
  std::optional<int> hopHeight() const;
};

class NPC {
 public:
  static constexpr int STEP_FRAMES = 32;  // people stroll at half the player's pace, unless `stepFrames` says otherwise
  static Entity make(const std::string& mapId, const Table& object);
  // Also the key of the save's `itemsTaken` and `defeatedTrainers`.
  static std::string idOf(const std::string& mapId, const Table& object);
};

Entity makePlayer(const Table& data, Cell cell, Direction facing);

// As a script has spelled it. Raises Error for a word that is none.
Direction neededDirection(const Value& name);

}  // namespace kirvane
