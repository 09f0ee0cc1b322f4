#pragma once
#include <span>

#include "mods/gen2/Facade.h"

namespace kirvane::gen2 {

// A name that is served, how, and what of it can be relied on.
struct ServedName {
  enum Kind { facade, alias };
  struct Note {
    const char *key, *text;
  };

  const char* name;
  Table (*build)(Facade);
  Kind kind;
  const char* target;                    // null where it stands on no single module
  const char *backed, *warned, *absent;  // names with blanks between
  std::vector<Note> notes;
  bool isBareAlias = false;  // mods are told its target in place of a builder

  static std::span<const ServedName> all();
  static const ServedName* named(std::string_view name);  // under any spelling; null for none

  static constexpr const char *BACKED = "backed", *WARNED = "warned", *ABSENT = "absent";
  Table members() const;  // the status of each; one in two lists has the weaker
  Table coverage() const;
};

std::vector<std::string> wordsIn(const char* text);

}  // namespace kirvane::gen2
