#pragma once
#include "base/FileStore.h"
#include "base/Record.h"

namespace kirvane::gen2 {

// The numbers of the story's flags ("EVENT_...") and of the engine's ("ENGINE_..."), for code that knows one by its
// name. The cartridge's builder writes the table into the game's package, from its own lists.
class FlagNames : public Record {
 public:
  using Record::Record;
  static constexpr const char* FILE_IN_PACKAGE = "tools/gen2-flag-names.json";
  static Result<FlagNames> read(FileStore& package);

  std::optional<int> event(std::string_view name) const { return numberIn("events"_n, name); }
  std::optional<int> engineFlag(std::string_view name) const { return numberIn("engineFlags"_n, name); }

 private:
  std::optional<int> numberIn(const Name& list, std::string_view name) const;
};

}  // namespace kirvane::gen2
