#pragma once
#include "base/Record.h"

namespace kirvane {

// What belongs to no single playthrough: the player's settings, the lists of slots, which mods are on. Each room reads
// its own keys; those that this build doesn't know are kept. save/OptionsFile.h reads and writes them.
class Options : public Record {
 public:
  using Record::Record;
  static Options of(const Table& save) { return Options(save.get("options"_n)); }  // of the game that is played
  static Options defaults();
  // A new table of the defaults with these laid over them, in today's form and without credentials.
  static Options merged(const Table& loaded);

  int textSpeed() const { return get("textSpeed"_n).integer(3); }  // steps for each letter
  bool animations() const { return !get("animations"_n).isFalse(); }
  bool isSafeMode() const { return get("safeMode"_n).isTrue(); }
  void setSafeMode(bool on) { set("safeMode"_n, on); }
};

}  // namespace kirvane
