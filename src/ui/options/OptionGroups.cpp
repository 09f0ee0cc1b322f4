/*
 * Shortens a flat list of option rows to a top level. fold sorts the rows by id into three heaps:
 * members of a group's page, rows that ORDER names, and the others. A group with members gets a
 * row that hands them to the OpenPage callback, and the top level is then laid out by ORDER with
 * the others behind. groupOf decides which page a row belongs to, for fold and for the menu's
 * focusRow alike.
 */
#include "ui/options/OptionGroups.h"

#include <algorithm>
#include <map>

#include "base/Tables.h"
#include "core/Game.h"
#include "core/Strings.h"
#include "save/Setting.h"
#include "ui/widgets/Callback.h"
#include "ui/widgets/OptionRows.h"

namespace kirvane {

namespace {

struct OptionGroup {
  const char *id, *label;
};

// A setting's `page` must be one of these ids, and each id must stand in ORDER too; otherwise fold
// takes the rows off the top level and nothing there leads to them.
const OptionGroup GROUPS[] = {
    {"group.battle", Strings::source("BATTLE OPTIONS")}, {"group.audio", Strings::source("AUDIO")},
    {"group.video", Strings::source("VIDEO")},           {"group.speed", Strings::source("SPEED")},
    {"group.graphics", Strings::source("GRAPHICS")},     {"group.extras", Strings::source("EXTRAS")},
};

// What this doesn't name follows it, as it came.
constexpr std::string_view ORDER[] = {"group.speed", "group.video",  "group.graphics", "group.audio", "performance",
                                      "ruleset",     "group.battle", "group.extras",   "mods"};

// boundTo puts the members before the caller's arguments, so the game comes second. Without a
// game, `activate` does nothing.
Table openerOf(const OptionGroup& group, const Table& members, OptionGroups::OpenPage open) {
  const auto count = [](const Values& given) { return Values{Strings::get("%d OPTIONS", Table(given[0]).length())}; };
  const auto activate = [open](const Values& given) {
    if (Game* game = objectOf<Game>(given[1])) open(*game, Table(given[0]));
    return Values{};
  };
  return Table::make({{"id"_n, group.id},
                      {"label"_n, Strings::get(group.label)},
                      {"group"_n, true},
                      {"value"_n, boundTo(members, count)},
                      {"activate"_n, boundTo(members, activate)}});
}

}  // namespace

std::optional<std::string> OptionGroups::groupOf(const std::string& rowId) {
  for (const Setting& setting : Setting::all())
    if (setting.page && setting.is(rowId)) return setting.page;
  return std::nullopt;
}

Table OptionGroups::fold(const Table& rows, OpenPage open) {
  std::map<std::string, Table> pages;
  std::map<std::string, Table, std::less<>> byId;
  std::vector<Table> others;
  for (const OptionRow& row : recordsOf<OptionRow>(rows)) {
    const std::string id = row.id().value_or("");
    // Members keep the order they came in. Of two rows with the same id from ORDER, the later one
    // replaces the earlier.
    if (const auto group = groupOf(id))
      pages.try_emplace(*group, Table::make()).first->second.append(row);
    else if (std::ranges::count(ORDER, id))
      byId[id] = row;
    else
      others.push_back(row);
  }
  for (const OptionGroup& group : GROUPS)
    if (pages.contains(group.id)) byId[group.id] = openerOf(group, pages[group.id], open);

  Table top = Table::make();
  // Walks ORDER and not the map, which is sorted by id.
  for (const std::string_view id : ORDER)
    if (const auto found = byId.find(id); found != byId.end()) top.append(found->second);
  for (const Table& row : others) top.append(row);
  return top;
}

}  // namespace kirvane
