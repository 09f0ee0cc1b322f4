/*
 * Translates the server's story into the tables of a save. Object ids are first resolved against
 * the dataset's maps, and only when all are found does the writing begin, so an unknown object
 * leaves the save as it was. Flags are merged from three sources, the visited maps are rebuilt
 * from scratch, and collected objects and badges are marked one at a time. The save is changed in
 * place through the table that is passed in.
 */
#include "online/client/StoryProjection.h"

#include <charconv>

#include "base/Tables.h"
#include "core/Data.h"
#include "core/Flags.h"
#include "online/protocol/AgreedIds.h"

namespace kirvane::online {

namespace {

// An object as the save knows it, by map and name, where the server's id has map and index.
struct StoryObject {
  std::string map, name;
  bool visible;
};

// "MAP_ID_obj_7", where leading zeros change nothing.
StoryObject storyObject(const Data& data, std::string_view id, bool visible) {
  // The last mark in the id splits it, so a map whose own name contains the mark is still read
  // whole.
  constexpr std::string_view MARK = "_obj_";
  const size_t mark = id.rfind(MARK);
  if (mark != id.npos) {
    const std::string map(id.substr(0, mark));
    const char *end = id.data() + id.size(), *digits = id.data() + mark + MARK.size();
    int index = 0;
    const auto [stopped, error] = std::from_chars(digits, end, index);
    // The number must reach to the end of the id: "MAP_obj_7b" and "MAP_obj_" are both refused. An
    // object without a name is passed over too, since the save has no key for it.
    if (error == std::errc() && stopped == end)
      for (const Table& object : recordsOf(data.maps().table(Value(map)).table("objects"_n)))
        if (object.get("index"_n).is(index) && !object.get("name"_n).text().empty())
          return {map, object.get("name"_n).text(), visible};
  }
  refuse("story visibility references an unavailable ROM object");
}

// "HIDDEN_ITEM:MAP_ID:3:14" as the save names the place, or nothing for what lies in sight.
std::string hiddenPlace(std::string_view id) {
  // The example gives "MAP_ID_3_14": the kind is cut off and the remaining colons become
  // underscores. An id without a colon, or of another kind, gives an empty text.
  const size_t map = id.find(':');
  const std::string_view kind = id.substr(0, map);
  if (map == id.npos || (kind != "HIDDEN_ITEM" && kind != "HIDDEN_COINS")) return "";
  std::string place(id.substr(map + 1));
  std::ranges::replace(place, ':', '_');
  return place;
}

// Later sources overrule earlier ones: prologue flags begin as false, the server's flags are laid
// over them, and the starters' come last. At most the chosen species' flags are on, and without a
// chosen species each starter flag is off, whatever the server's list says.
std::map<std::string, bool> flagsAfter(std::optional<int> starterSpeciesId, const StoryState& story) {
  std::map<std::string, bool> flags;
  for (const char* flag : agreed::TOBRIN_PROLOGUE_FLAGS) flags[flag] = false;
  for (const auto& [flag, on] : story.flags) flags[flag] = on;
  for (const agreed::Starter& starter : agreed::AMBREL_STARTER_SPECIES)
    flags[starter.flag] = starter.speciesId == starterSpeciesId;
  return flags;
}

// A flag "VISITED_X" that is on counts as map X. Names that the dataset doesn't have are dropped
// silently, unlike unknown objects, which are refused.
Table visitedMaps(const Data& data, const StoryState::Marks& flags) {
  constexpr std::string_view VISITED = "VISITED_";
  Table visited = Table::make();
  for (const auto& [flag, on] : flags)
    if (on && flag.starts_with(VISITED))
      if (const Value map(flag.substr(VISITED.size())); !data.maps().get(map).absent()) visited.set(map, true);
  return visited;
}

// What is off gets an empty value and not false, so that it reads as absent.
void mark(Table marks, const std::string& name, bool on) {
  marks.set(Value(name), on ? Value(true) : Value());
}

}  // namespace

void projectOnlineStory(const Table& dataset, Table save, std::optional<int> starterSpeciesId,
                        const StoryState& story) {
  const Data data(dataset);
  std::vector<StoryObject> objects;
  // This loop may raise an error, so it must stay ahead of the first write to the save.
  for (const auto& [id, visible] : story.objectVisibility) objects.push_back(storyObject(data, id, visible));

  save.ensure("flags"_n);
  for (const auto& [flag, on] : flagsAfter(starterSpeciesId, story))
    on ? Flags::set(save, flag) : Flags::clear(save, flag);
  // Replaced as a whole, so a town that the server no longer names is gone from it.
  save.set("visited"_n, visitedMaps(data, story.flags));
  Table toggles = save.ensure("objectToggles"_n), taken = save.ensure("itemsTaken"_n);
  Table hiddenTaken = save.ensure("hiddenTaken"_n), inventory = save.ensure("inventory"_n);
  // Visibility is stored as true or false, since a hidden object has to differ from one that was
  // never mentioned.
  for (const StoryObject& object : objects) toggles.ensure(Value(object.map)).set(Value(object.name), object.visible);
  // Each object is marked under its full id; a hidden one also under its place, as the save keeps
  // those in a table of their own.
  for (const auto& [id, collected] : story.collectedObjects) {
    mark(taken, id, collected);
    if (const std::string place = hiddenPlace(id); !place.empty()) mark(hiddenTaken, place, collected);
  }
  for (const auto& [badge, owned] : story.badges) mark(inventory, badge, owned);
}

}  // namespace kirvane::online
