/*
 * Turns the names that a cartridge's sources use into the numbers stored for them. A list gives a
 * name its position plus the list's first number, so the order of lines in the source decides the
 * numbers. The lists are filled once, when the whole set is built; the lookups for machines and
 * sounds then lay two lists behind one another in one range. A name that is not found is blamed on
 * a line of the source.
 */
#include "Ids.h"

#include <algorithm>

#include "base/text/Ascii.h"

namespace kirvane::cartridge {
namespace {

constexpr int FIRST_HM_ITEM = 0xC4;
constexpr int FIRST_TM_ITEM = 0xC9;

// What a heading says of its list's numbers is no part of the name.
std::string listName(const Line& heading) {
  return std::string(trimmed(std::string_view(heading.text).substr(0, heading.text.find_first_of("0123456789"))));
}

}  // namespace

IdList::IdList(const Section& section, int first) : heading_(section.heading), first_(first) {
  for (const Line& line : section.lines) {
    // A second entry could never be reached, since lookups stop at the first match.
    if (has(line.word(0))) line.fail(line.word(0) + " is listed twice");
    names_.push_back(line.word(0));
  }
}

bool IdList::has(std::string_view id) const {
  return std::ranges::find(names_, id) != names_.end();
}

int IdList::number(std::string_view id, const Line& user) const {
  auto found = std::ranges::find(names_, id);
  if (found == names_.end())
    user.fail(std::string(id) + " is not among the " + listName(heading_) + " of " + heading_.file);
  // In a list that starts at 1, the third name stands at position 2 and gives 3.
  return first_ + (found - names_.begin());
}

std::vector<const Section*> IdList::match(const std::vector<Section>& sections, bool mayLeaveOut) const {
  std::vector<const Section*> matched(names_.size());
  for (const Section& section : sections) {
    // Taking `first_` off again leaves the position. The heading is also passed as the user, so a
    // section with an unknown name is itself blamed.
    const Section*& slot = matched[number(section.heading, 0) - first_];
    if (slot) section.heading.fail(section.name() + " is described twice");
    slot = &section;
  }
  auto missing = std::ranges::find(matched, nullptr);
  if (missing != matched.end() && !mayLeaveOut) heading_.fail(names_[missing - matched.begin()] + " is not described");
  return matched;
}

Ids::Ids(const std::vector<Section>& lists)
    : maps(sectionNamed(lists, "maps"), 0),
      tilesets(sectionNamed(lists, "tilesets"), 0),
      palettes(sectionNamed(lists, "palettes"), 0),
      species(sectionNamed(lists, "species"), 1),
      moves(sectionNamed(lists, "moves"), 1),
      items(sectionNamed(lists, "items"), 1),
      trainers(sectionNamed(lists, "trainers"), 1),
      sprites(sectionNamed(lists, "sprites"), 1),
      songs(sectionNamed(lists, "songs"), 0),
      fieldSounds(sectionNamed(lists, "field sounds"), 0),
      battleSounds(sectionNamed(lists, "battle sounds"), 0),
      flags(sectionNamed(lists, "flags"), 0),
      types(sectionNamed(lists, "types"), 0) {
  // Read from the same lines as `types` and in their order, so that a position there is an index
  // here.
  for (const Line& line : sectionNamed(lists, "types").lines) typeNumbers.push_back(line.number(1));
  for (const Line& line : sectionNamed(lists, "machines").lines) {
    // Called for its check alone: what a machine teaches must be among the moves.
    moves.number(line, 1);
    (line.choice(0, {"HM", "TM"}) == 0 ? hms : tms).push_back(line.word(1));
  }
}

int Ids::itemNumber(std::string_view id, const Line& user) const {
  bool hidden = id.starts_with("HM_");
  if (!hidden && !id.starts_with("TM_")) return items.number(id, user);
  const std::vector<std::string>& taught = hidden ? hms : tms;
  auto found = std::ranges::find(taught, id.substr(3));
  if (found == taught.end()) user.fail(std::string(id) + " is not among the machines");
  // The third TM of the list gives 0xC9 + 2 = 0xCB.
  return (hidden ? FIRST_HM_ITEM : FIRST_TM_ITEM) + (found - taught.begin());
}

int Ids::soundNumber(std::string_view id, const Line& user) const {
  // A name in both lists counts as a field sound. With 10 field sounds, the first battle sound
  // gets 1 + 10 + 0 = 11.
  if (fieldSounds.has(id)) return 1 + fieldSounds.number(id);
  return 1 + fieldSounds.size() + battleSounds.number(id, user);
}

}  // namespace kirvane::cartridge
