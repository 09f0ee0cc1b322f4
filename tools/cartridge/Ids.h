#pragma once
#include "Source.h"

namespace kirvane::cartridge {

// One list of ids.txt: names, and the numbers that the cartridge stores for them.
class IdList {
 public:
  IdList(const Section& section, int first);
  IdList(Line heading, int first, std::vector<std::string> names)
      : heading_(std::move(heading)), first_(first), names_(std::move(names)) {}
  const Line& heading() const { return heading_; }
  int first() const { return first_; }
  const std::vector<std::string>& names() const { return names_; }
  int size() const { return names_.size(); }
  bool has(std::string_view id) const;
  // An unknown id is blamed on the line that uses it.
  int number(std::string_view id, const Line& user) const;
  int number(const Line& user, size_t word) const { return number(user.word(word), user); }
  int number(std::string_view id) const { return number(id, heading_); }
  // The section of each id, in this list's order. Each id needs exactly one, unless it may be left out: null then.
  std::vector<const Section*> match(const std::vector<Section>& sections, bool mayLeaveOut = false) const;

 private:
  Line heading_;
  int first_;
  std::vector<std::string> names_;
};

// The names of the world, from ids.txt.
struct Ids {
  explicit Ids(const std::vector<Section>& lists);
  IdList maps, tilesets, palettes;                  // from 0
  IdList species, moves, items, trainers, sprites;  // from 1
  IdList songs, fieldSounds, battleSounds, flags;   // positions only, from 0
  IdList types;                                     // positions; `typeNumber` is what the cartridge stores
  std::vector<std::string> hms, tms;                // the moves that machines teach

  int typeNumber(const Line& user, size_t word) const { return typeNumbers[types.number(user, word)]; }
  // Machines too, as HM_ or TM_ and their move.
  int itemNumber(std::string_view id, const Line& user) const;
  // The number by which a move names its sound: field sounds from 1, then battle sounds.
  int soundNumber(std::string_view id, const Line& user) const;

  std::vector<int> typeNumbers;
};

}  // namespace kirvane::cartridge
