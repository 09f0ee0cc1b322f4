/*
 * Turns the sections of the id source into numbered lists, which the assembler asks for numbers
 * and the manifest for names. The constructor sorts each section by its name into map groups,
 * loose values, opcodes or an ordinary list, and the other methods only read what it stored. In a
 * list the place of a name is its number less the first one, so gaps are filled with placeholder
 * names.
 */
#include "gen2/Names.h"

#include <set>

#include "Cartridge.h"
#include "core/gen2/FlyPoints.h"

namespace kirvane::cartridge::gen2 {
namespace {

constexpr int HIGHEST_ID = 2047;
enum Heading { LIST_NAME, FIRST_NUMBER, MANIFEST_KEY, GAP_NAME };

// Calls back with each name of a line and its number, which it counts on.
template <class Take>
void eachNumbered(const Line& line, int& next, Take take) {
  // A word such as "10:" names nothing but moves the count: from 0, "A B 10: C" gives A 0, B 1 and
  // C 10. The count so far is the lower bound, so numbers cannot run backwards.
  for (const std::string& word : line.words) {
    if (word.ends_with(':')) {
      next = line.numberIn(std::string_view(word).substr(0, word.size() - 1), next, HIGHEST_ID);
    } else {
      take(word, next++);
    }
  }
}

IdList readIds(const Section& section, int first, const std::string& gap) {
  std::vector<std::string> names;
  std::set<std::string> seen;
  int next = first;
  for (const Line& line : section.lines) {
    eachNumbered(line, next, [&](const std::string& name, int number) {
      // Only written names are remembered here, so a gap name may fill many places.
      if (!seen.insert(name).second) line.fail(name + " is listed twice");
      // With first = 1 and two names so far, a name numbered 5 first gets fillers for 3 and 4. A
      // gap name "X_*" makes them X_3 and X_4.
      for (int free = first + names.size(); free < number; free++)
        names.push_back(gap.ends_with('*') ? gap.substr(0, gap.size() - 1) + std::to_string(free) : gap);
      names.push_back(name);
    });
  }
  return {section.heading, first, std::move(names)};
}

IdList withFlyPoints(const IdList& flags) {
  std::vector<std::string> names = flags.names();
  for (const kirvane::gen2::FlyPoint& point : kirvane::gen2::FLYPOINTS) {
    const size_t at = point.flag - flags.first();
    // The list grows when a fly point lies behind its end. A point may only take a place that is
    // still unused, or two flags would share a number.
    names.resize(std::max(names.size(), at + 1), UNUSED);
    if (names[at] != UNUSED) flags.heading().fail(names[at] + " has the number of a fly point");
    // The size of the literal counts its closing zero, so 6 characters go, the underscore too:
    // "SPAWN_HOME" gives "ENGINE_FLYPOINT_HOME".
    names[at] = "ENGINE_FLYPOINT_" + std::string(point.spawn).substr(std::size("SPAWN"));
  }
  return {flags.heading(), flags.first(), std::move(names)};
}

}  // namespace

Names::Names(const std::vector<Section>& source) {
  for (const Section& section : source) {
    const Line& heading = section.heading;
    if (section.name() == "group") {
      groups_.push_back(readIds(section, 1, UNUSED));
    } else if (section.name() == "values") {
      for (const Line& line : section.lines) {
        // Each line counts from 0 again. A name that comes twice keeps its last number.
        int next = 0;
        eachNumbered(line, next, [&](const std::string& name, int number) { values_[name] = number; });
      }
    } else if (section.name() == "opcodes") {
      for (const Line& line : section.lines) opcodes_.insert(opcodes_.end(), line.words.begin(), line.words.end());
    } else {
      const std::string gap = heading.size() > GAP_NAME ? heading.word(GAP_NAME) : UNUSED;
      // The heading must give the number of the first name. The name for gaps is optional.
      const IdList list = readIds(section, heading.number(FIRST_NUMBER), gap);
      lists_.emplace(section.name(), section.name() == "flags" ? withFlyPoints(list) : list);
    }
  }
}

Names::MapPlace Names::map(const Line& user, size_t word) const {
  // Groups have no number in the source but their order: the first section [group] is 1.
  for (size_t at = 0; at < groups_.size(); at++) {
    if (groups_[at].has(user.word(word))) return {static_cast<int>(at) + 1, groups_[at].number(user, word)};
  }
  user.fail(user.word(word) + " is in no group of maps");
}

std::optional<int> Names::value(const std::string& name) const {
  const auto found = values_.find(name);
  return found == values_.end() ? std::nullopt : std::optional(found->second);
}

Table Names::orders() const {
  Table orders = Table::make();
  for (const auto& [name, list] : lists_) {
    const std::string& key = list.heading().word(MANIFEST_KEY);
    // A list with "-" for its key stays out of the manifest but can still be looked up.
    if (key != "-") orders.set(Value(key), listOf(list.names()));
  }
  return orders;
}

Table Names::flagNames() const {
  const auto numbersOf = [&](const IdList& list) {
    Table numbers = Table::make();
    for (int at = 0; at < list.size(); at++)
      if (list.names()[at] != UNUSED) numbers.set(Value(list.names()[at]), list.first() + at);
    return numbers;
  };
  return Table::make({{"source"_n, "the lists [events] and [flags] of the practice cartridge"},
                      {"events"_n, numbersOf(lists_.at("events"))},
                      {"engineFlags"_n, numbersOf(lists_.at("flags"))}});
}

Table Names::opcodes() const {
  Table rows = Table::make();
  for (const std::string& word : opcodes_) {
    const size_t equals = word.find('=');
    // "name=3" gives a row with the size 3. Without "=" the whole word is the name and the row has
    // no size.
    Table row = Table::make({{"name"_n, word.substr(0, equals)}});
    if (equals != word.npos) row.set("size"_n, std::stoi(word.substr(equals + 1)));
    rows.append(row);
  }
  return rows;
}

}  // namespace kirvane::cartridge::gen2
