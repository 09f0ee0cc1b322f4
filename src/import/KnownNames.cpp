/*
 * Checks a manifest's names against a list of expected ones and against one another, and returns
 * the complaints as readable texts. missingIn goes through the list first and then through
 * REFERENCES, with one lambda gathering what either lacks; repeatedIn looks for doubles within
 * each order.
 */
#include "import/KnownNames.h"

#include <sstream>

#include "base/Record.h"
#include "core/NamesAt.h"

namespace kirvane {

namespace {

// What a manifest names in one place and must have in another, where its names may begin otherwise. An import doesn't
// need these, but the game would look for them in vain.
struct Reference {
  const char *kind, *place;
  std::vector<std::pair<const char*, const char*>> lists;
};
// Both must stand before REFERENCES, which copies them when it is initialised, and that happens in
// the order of declaration.
const std::vector<std::pair<const char*, const char*>> SYMBOLS = {{"", "symbols"}},
                                                       ITEMS = {{"", "items"}, {"TM_", "tms"}, {"HM_", "hms"}};
// Rows of one kind stand together so that their names end up in one text.
const Reference REFERENCES[] = {{"addresses of", "text.labels", SYMBOLS},
                                {"addresses of", "labels.namedTexts", SYMBOLS},
                                {"addresses of", "labels.tradeTexts", SYMBOLS},
                                {"addresses of", "kirvaneAssets.*.dexLabel", SYMBOLS},
                                {"addresses of", "creditsScenes.*.label", SYMBOLS},
                                {"items", "maps.*.objects.*.item", ITEMS},
                                {"items", "text.pointers.*.*.mart", ITEMS},
                                {"trainer classes", "maps.*.objects.*.trainerClass", {{"OPP_", "trainers"}}},
                                {"species", "maps.*.objects.*.kirvane", {{"", "constants.speciesOrder"}}}};

}  // namespace

std::string KnownNames::fileOf(const EditionRecord& edition) {
  return "tools/names/" + edition.id + ".txt";
}

std::vector<std::string> KnownNames::missingIn(const Table& manifest, const std::string& list) {
  std::vector<std::string> missing;
  std::string lastKind;
  std::set<std::pair<std::string, std::string>> seen;
  const auto miss = [&](const std::string& kind, const std::string& name) {
    if (!seen.emplace(kind, name).second) return;
    // Joins only to the text just before: POTION and ETHER, both items, share one, but a species
    // missed between them would make three texts.
    if (std::exchange(lastKind, kind) == kind)
      missing.back() += ", " + name;
    else
      missing.push_back(kind + " " + name);
  };
  std::set<std::string> there;
  std::string kind;
  std::istringstream lines(list);
  for (std::string line; std::getline(lines, line);) {
    // Only the first word of a line is looked up; after a name, the rest is passed over.
    std::istringstream words(line);
    std::string first;
    if (!(words >> first) || first == "#") continue;
    if (first[0] == '[') {  // [constants.itemOrder items]
      there = namesAt(manifest, std::string_view(first).substr(1));
      // Reads up to the bracket and not to the next space, so a kind may have two words, such as
      // trainer classes.
      std::getline(words >> std::ws, kind, ']');
    } else if (!there.contains(first)) {
      miss(kind, first);
    }
  }
  for (const Reference& reference : REFERENCES) {
    there.clear();
    // The prefix goes before the listed name: CUT in hms answers to the item HM_CUT.
    for (const auto& [before, place] : reference.lists)
      for (const std::string& name : namesAt(manifest, place)) there.insert(before + name);
    for (const std::string& name : namesAt(manifest, reference.place))
      if (!there.contains(name)) miss(reference.kind, name);
  }
  return missing;
}

std::vector<std::string> KnownNames::repeatedIn(const Table& manifest) {
  std::vector<std::string> repeated;
  const auto look = [&](const std::string& place, const Table& lists) {
    for (const auto& [key, list] : lists.entries()) {
      // Starts anew for each list, so two orders may share a name. One that stands three times in
      // the same order is reported twice.
      std::set<std::string> seen;
      if (!key.text().ends_with("Order")) continue;
      for (const Value& name : ListOf<Value>(list))
        if (!seen.insert(name.text()).second && !name.text().ends_with("UNUSED"))
          repeated.push_back(name.text() + " in " + place + key.text());
    }
  };
  look("", manifest);
  look("constants.", manifest.table("constants"_n));
  return repeated;
}

}  // namespace kirvane
