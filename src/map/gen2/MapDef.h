#pragma once
#include "base/Record.h"
#include "core/Cell.h"
#include "core/gen2/WorldNumbers.h"

// Views of a map's record in the dataset, and of the events on it.
namespace kirvane::gen2 {

consteval int movementType(std::string_view name) {
  return numberNamed(MOVEMENT_TYPES, name);
}

class MapEvent : public Record {
 public:
  using Record::Record;
  Cell cell() const { return Cell::of(*this); }
  Value script() const { return get("scriptKey"_n); }  // a key; mods may give rows
};

class WarpDef : public MapEvent {
 public:
  using MapEvent::MapEvent;
  static constexpr int BACK = 0xFF;  // as `destWarp`: wherever the player came in from
  std::string destMap() const { return get("destMap"_n).text(); }
  int destWarp() const { return get("destWarp"_n).integer(); }  // counted from 1
};

class CoordEvent : public MapEvent {
 public:
  using MapEvent::MapEvent;
  static constexpr int ANY_SCENE = 0xFF;
  int sceneId() const { return get("sceneId"_n).integer(ANY_SCENE); }
};

class BgEvent : public MapEvent {
 public:
  using MapEvent::MapEvent;
  int kind() const { return get("kind"_n).integer(); }  // one of BACKGROUND_KINDS
  int event() const { return get("event"_n).integer(-1); }
  Table hiddenItem() const { return table("hiddenItem"_n); }  // {event, item}
};

class ObjectDef : public MapEvent {
 public:
  using MapEvent::MapEvent;
  int index() const { return get("index"_n).integer(); }
  Value sprite() const { return get("sprite"_n); }  // an id, or the number of a variable sprite
  int movement() const { return get("movement"_n).integer(movementType("FACE_DOWN")); }
  Cell radius() const { return Cell::of(table("radius"_n)); }  // how far from its place it may stroll
  Table hours() const { return table("hours"_n); }
  int palette() const { return get("palette"_n).integer(); }
  int sight() const { return get("sight"_n).integer(); }
  std::optional<int> eventFlag() const { return optionalInteger("eventFlag"_n); }  // while it is set, nobody is there
  Table trainer() const { return table("trainer"_n); }
  Table itemball() const { return table("itemball"_n); }
};

class MapDef : public Record {
 public:
  using Record::Record;
  std::string id() const { return get("id"_n).text(); }
  int group() const { return get("group"_n).integer(); }
  int number() const { return get("map"_n).integer(); }
  int width() const { return get("width"_n).integer(); }  // in blocks
  int height() const { return get("height"_n).integer(); }
  Table blocks() const { return table("blocks"_n); }
  int borderBlock() const { return get("borderBlock"_n).integer(); }
  Value tileset() const { return get("tileset"_n); }

  std::string environment() const { return get("environment"_n).text(); }
  bool isOutdoor() const { return environment() == "TOWN" || environment() == "ROUTE"; }
  bool isCave() const { return environment() == "CAVE" || environment() == "DUNGEON"; }
  int landmark() const { return get("landmark"_n).integer(); }
  int music() const { return get("music"_n).integer(); }
  std::string palette() const { return get("palette"_n).text(); }
  bool phoneService() const { return !get("phoneService"_n).isFalse(); }
  Value fishGroup() const { return get("fishGroup"_n); }

  ListOf<WarpDef> warps() const { return ListOf<WarpDef>(get("warps"_n)); }
  ListOf<CoordEvent> coordEvents() const { return ListOf<CoordEvent>(get("coordEvents"_n)); }
  ListOf<BgEvent> bgEvents() const { return ListOf<BgEvent>(get("bgEvents"_n)); }
  ListOf<ObjectDef> objects() const { return ListOf<ObjectDef>(get("objects"_n)); }
  Table sceneScripts() const { return table("sceneScripts"_n); }  // by scene, from 0
  Table callbacks() const { return table("callbacks"_n); }
};

}  // namespace kirvane::gen2
