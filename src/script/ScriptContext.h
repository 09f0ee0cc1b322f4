#pragma once
#include "base/Record.h"
#include "core/Game.h"
#include "map/Entity.h"

namespace kirvane {

class ScriptRunner;

// What every verb of one run is given first: the game, and what earlier rows have left for later ones. Code that calls
// a verb outside a run makes one of its own, with `game`, `save` and perhaps `overworld`.
class ScriptContext : public Record {
 public:
  using Record::Record;

  Game& game() const;  // raises Error where there is none, as do `runner` and `neededOverworld`
  Table data() const { return table("game"_n).table("data"_n); }
  Table save() const { return table("save"_n); }
  Overworld* overworld() const;
  Overworld& neededOverworld() const;
  bool hasRunner() const { return !table("runner"_n).absent(); }
  ScriptRunner& runner() const;

  Entity npc() const { return Entity(get("npc"_n)); }  // whom the run is about; may be absent
  Table source() const { return table("source"_n); }   // {modId, strict, mapId, hook} when the rows are a mod's

  Value take(const Name& field) {  // what an earlier row has left for one use
    Value value = get(field);
    set(field, {});
    return value;
  }
  bool lastCheck() const { return get("lastCheck"_n).isTrue(); }
  void answer(bool yes) { set("lastCheck"_n, yes); }
};

}  // namespace kirvane
