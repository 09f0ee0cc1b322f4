#pragma once
#include "core/GameVersion.h"
#include "kirvane/Kirvane.h"
#include "kirvane/Party.h"
#include "mods/content/Builtins.h"
#include "mods/loader/ContentMerge.h"
#include "support/Practice.h"
#include "support/TestGame.h"

namespace kirvane {

// As a boot leaves a dataset: with the engine's own statuses and effects in it.
inline Table withBuiltIns(const Table& data) {
  Registries content(GameVersion::active().generation, data);
  Builtins::install(content, data);
  mergeContent(content, data, [](const std::string&) { return Table::make(); });
  return data;
}

inline Table linkDataset(const std::string& edition = "oxa") {
  return withBuiltIns(practice::dataset(edition));
}

// All that the text box on top says, on one line; empty when there is none.
inline std::string wordsOnTop(TestGame& game) {
  const Value words = game.lua(R"(local words = {}
      for _, page in ipairs(game.stack:top().pages or {}) do words[#words + 1] = table.concat(page, ' ') end
      return (table.concat(words, ' '):gsub(' +', ' ')))");
  return words.text();
}

inline Party partyOf(const Table& data, std::initializer_list<const char*> species) {
  Party party(Table::make());
  for (const char* id : species) party.add(Kirvane::make(data, id, 20, [](int, int highest) { return highest; }));
  return party;
}

}  // namespace kirvane
