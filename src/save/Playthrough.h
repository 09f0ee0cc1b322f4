#pragma once
#include <variant>

#include "kirvane/Save.h"
#include "save/Slots.h"

namespace kirvane {

// Why a tool's question has no answer: a code for the tool and a message for the player.
struct Refusal {
  std::string code, message;
};

// One line of progress, from a new game through all its saves. Its lasting name lies in the save's meta before the
// first text is made of it: tools, mods and other devices keep under it what belongs to this game. The options have it
// by slot, too, so it is known of a game that was never saved or can't be read.
class Playthrough {
 public:
  explicit Playthrough(const Table& save, SaveState& state = SaveState::shared());

  static std::string newId();  // 32 hexadecimal digits
  void begin() const;          // a new game is one of its own, whatever it was built from
  // Empty without a save. An early build left it out of the save, which then takes the slot's. A new game never does,
  // nor takes it from the one that is saved there.
  std::string ensureId() const;
  // Another slot has this game's name after "Keep both", or when a deleted one has come back from another device. Sync
  // would take the two for one, so this game goes on under that of its last save, or under a new one.
  void leaveNameToOther() const;
  void bind() const;  // to the slot in use, once it is saved there
  // This save goes on where another ends, as that of a checkpoint does: in the earlier one's place, or in that of what
  // the slot in use holds.
  void takeOverFrom(const Table& earlier) const;
  void takeOverSelected() const;

  // What the slot in use holds, for tools at the title screen.
  struct Stored {
    std::string id;
    std::optional<double> savedAt;
  };
  std::variant<Stored, Refusal> selected() const;

  // What is ours goes by the text that this run has read or written for this save: mods may write any id into it.
  bool isStored() const;  // in that slot, whatever state of it
  // Whether writing it would erase a game that the player has not given up: another playthrough, or what another window
  // or device has made of this one since it was read. A file that cannot be read may be anybody's, and may yet be
  // mended.
  bool endangersOther() const;
  void decideOnOther(bool mayGo) const;  // of what the slot holds now, and for this game alone
  bool sparesOther() const;              // the player has decided so

 private:
  struct Slot {
    bool isUsed = false;
    Save game = {};           // absent when no copy can be read
    std::string text = {};    // of that copy
    bool hidesNewer = false;  // there is a better one, which can't be read now
  };
  Slot slot() const;
  std::string idIn(const Save& stored) const;
  std::string slotKey() const;
  std::string boundId() const;
  std::string lastText() const { return state_.lastTexts.get(save_).text(); }
  bool isOursRenamed(const Slot& found) const;
  bool isDecided(const Slot& other, bool mayGo) const;
  std::string ownId() const { return save_.stamp().get("playthroughId"_n).text(); }
  Save save_;
  SaveState& state_;
  SaveScope scope_;
};

}  // namespace kirvane
