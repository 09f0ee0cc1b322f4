#pragma once
#include "base/Record.h"
#include "save/SaveState.h"

namespace kirvane::gen2 {

// The settings of the second generation. Some share a name with the first's and mean something else, so in the options
// file they lie in a block of their own. Only those of the device, the headset and the mods are the same for both, and
// lie at its top.
class OptionsBlock : public Record {
 public:
  using Record::Record;
  static constexpr Name OPTIONS_KEY{"orvo"};  // for all three editions

  static constexpr std::array<std::string_view, 4> VOID_FILLS{"fade", "water", "trees", "black"};

  static OptionsBlock defaultOptions();
  static OptionsBlock loadOptions(SaveState& state = SaveState::shared());
  // The block is written anew; nothing else of the file changes but the shared keys. A failure is in the log as well.
  Result<void> saveOptions(SaveState& state = SaveState::shared()) const;

  std::string textSpeed() const { return get("textSpeed"_n).text("MID"); }  // or "FAST", "SLOW"
  bool battleScene() const { return !get("battleScene"_n).isFalse(); }      // battles show their animations
  bool shiftsInBattle() const { return get("battleStyle"_n).text() != "SET"; }
  bool stereo() const { return get("sound"_n).text() == "STEREO"; }
  bool menuAccount() const { return !get("menuAccount"_n).isFalse(); }            // the START menu describes its rows
  int frame() const { return get("frame"_n).integer(1); }                         // of text boxes, from 1 to 8
  std::string voidFill() const { return get("voidFill"_n).text(VOID_FILLS[0]); }  // what lies beyond a map's edge
};

}  // namespace kirvane::gen2
