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
// first text is made of it, and nowhere else: tools, mods and other devices keep under it what belongs to this game.
class Playthrough {
 public:
  explicit Playthrough(const Table& save, SaveState& state = SaveState::shared());

  static std::string newId();    // 32 hexadecimal digits
  static void begin(Save save);  // a new game is one of its own, whatever it was built from
  std::string ensureId() const;  // empty without a save
  // For a save that was read from this text. An early build left the id out: then the text gives it, the same to
  // whoever reads it.
  static void identify(Save save, std::string_view text);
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
    std::optional<Stored> game;  // nothing when no copy can be read
    std::string text = {};       // of that copy
  };
  Slot slot() const;
  std::string lastText() const { return state_.lastTexts.get(save_).text(); }
  bool isDecided(const Slot& other, bool mayGo) const;
  std::string ownId() const { return save_.stamp().get("playthroughId"_n).text(); }
  Save save_;
  SaveState& state_;
};

}  // namespace kirvane
