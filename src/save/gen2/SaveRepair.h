#pragma once
#include "kirvane/gen2/Save.h"

namespace kirvane::gen2 {

// What a load has had to take out of a save: a list for each kind, with an entry for each thing as it was stored.
class LoadReport : public Record {
 public:
  using Record::Record;
  Table lostScriptMem() const { return table("lostScriptMem"_n); }      // addr, value
  Table lostMail() const { return table("lostMail"_n); }                // where, slot, why
  Table lostEvents() const { return table("lostEvents"_n); }            // byte, value
  Table lostMapScenes() const { return table("lostMapScenes"_n); }      // map, scene
  Table lostPlayerState() const { return table("lostPlayerState"_n); }  // state
  bool emptyReport() const;
};

// What keeps a save usable whatever file it came from. A load runs `migrate`, `normalize` and `validate`, a write
// `normalize` alone. All work in place, and carry along every key that they don't know.
struct SaveRepair {
  static void migrate(Save save);         // up to today's format; a later one stays as it is
  static void fillIn(Save save);          // all that every save has, where it is absent or of the wrong kind
  static void normalize(Save save);       // that, and brings counters and lists into their ranges
  static LoadReport validate(Save save);  // takes out what no game could have written
};

}  // namespace kirvane::gen2
