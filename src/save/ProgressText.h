#pragma once
#include "save/Slots.h"

namespace kirvane {

// Fails for a game of the other generation, which can't be played on: a cart may have been for another edition before.
Result<void> isOfGeneration(int generation, const Table& save);

// The text of a live save of either generation, on its way from its file and back into it.
class ProgressText {
 public:
  ProgressText(Table save, SaveState& state) : save_(std::move(save)), state_(state) {}

  void wasReadFrom(const GuardedFile::Content& file);
  void isAsIn(const std::string& text);  // what the file holds by now

  enum class WithOptions { no, yes };
  // One mod's mistake must not cost the player a save: data of its that cannot be written goes back to what it was.
  // While a cart is played, the save is stamped with it. A `repair` comes after that: it would make a 0 of a number
  // that is none, and that of the last save would be lost.
  using Repair = void (*)(const Table& save);
  Result<std::string> encode(WithOptions options, Repair repair = nullptr);
  // To the file that these slots have in use. Whatever fails, the old or the new game can still be read.
  [[nodiscard]] std::optional<GuardedFile::Fault> write(const std::string& text, Slots& slots, const GuardedFile& file);

 private:
  Table lastTexts();
  Table save_;
  SaveState& state_;
};

}  // namespace kirvane
