#pragma once
#include <variant>

#include "kirvane/Save.h"
#include "save/SaveScope.h"

namespace kirvane {

// Why a tool's question has no answer: a code for the tool and a message for the player.
struct Refusal {
  std::string code, message;
};

// The lasting name of one line of progress, from a new game through all its saves, under which tools and mods keep
// their own data. It lies in the save's meta once that is written; the options bind it to the slot.
class Playthrough {
 public:
  explicit Playthrough(const Table& save, SaveState& state = SaveState::shared());
  static std::string newId();  // 32 hexadecimal digits

  // Its own, the slot's, or a new one. A new game never takes or displaces the id of the save in its slot.
  std::optional<std::string> ensureId();
  // Of what the selected slot holds, for tools at the title screen. Makes none and changes nothing.
  std::variant<std::string, Refusal> selectedId() const;

  struct NormalSave {
    bool exists = false;
    std::optional<double> savedAt;
  };
  std::variant<NormalSave, Refusal> selectedNormalSave() const;

  // Before progress is written: binds the id to the slot in use, and writes the options that the save carries.
  void remember() const;

 private:
  std::string ownId() const { return save_.stamp().get("playthroughId"_n).text(); }
  std::string slotKey() const;
  Save save_;
  SaveState& state_;
  SaveScope scope_;
};

}  // namespace kirvane
