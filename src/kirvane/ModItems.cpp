// An item that a mod has taken over: what its effect is told, and how its answer is read.
#include "base/Arguments.h"
#include "base/Logger.h"
#include "hooks/RecordCall.h"
#include "kirvane/ItemClass.h"

namespace kirvane {

namespace {

// The words that a mod's effect may answer with. They are compared exactly, so the underscores
// matter: "flute_wake" has one, "learnkept" and "townmap" have none.
constexpr std::pair<std::string_view, ItemResult::Outcome> OUTCOME_WORDS[] = {
    {"consumed", ItemResult::consumed},
    {"consumed_escape", ItemResult::consumedEscape},
    {"kept", ItemResult::kept},
    {"ball", ItemResult::ball},
    {"flute", ItemResult::flute},
    {"flute_field", ItemResult::fluteField},
    {"flute_wake", ItemResult::fluteWake},
    {"flute_wake_bramblit", ItemResult::fluteWakeBramblit},
    {"learn", ItemResult::learn},
    {"learnkept", ItemResult::learnKept},
    {"fish", ItemResult::fish},
    {"bicycle", ItemResult::bicycle},
    {"dozuze_vare", ItemResult::dozuzeVare},
    {"townmap", ItemResult::townMap},
    {"itemfinder", ItemResult::itemFinder}};

std::vector<std::string> pagesIn(const Value& list) {
  std::vector<std::string> pages;
  for (const Value& page : ListOf<Value>(list)) pages.push_back(page.shown());
  return pages;
}

// A value that does not fit an int is treated as not given, so a mod's odd number never reaches
// the result.
std::optional<int> wholeIn(const Value& value) {
  return fitsAs<int>(value) ? std::optional(value.integer()) : std::nullopt;
}

// Reads the answer by place: the outcome's word, then the messages or the move, then a table of
// extras. The second value is read both as a list of pages and as text, because its meaning
// depends on the word. Sound, cry and revived are not read from the answer and keep their
// defaults.
ItemResult resultOf(const Values& answer) {
  const Table extra(answer[2]);
  ItemResult result{.messages = pagesIn(answer[1]),
                    .move = answer[1].text(),
                    .useJingle = extra.get("useJingle"_n).truthy(),
                    .afterMessages = pagesIn(extra.get("afterMessages"_n)),
                    .healedFrom = wholeIn(extra.get("healedFrom"_n)),
                    .leveledTo = wholeIn(extra.get("leveledTo"_n)),
                    .evolveTo = extra.get("evolveTo"_n).text(),
                    .mapId = extra.get("mapId"_n).text(),
                    .npc = extra.table("npc"_n)};
  // A word that is not in the list leaves the outcome at its default, failed.
  for (const auto& [word, outcome] : OUTCOME_WORDS)
    if (answer[0].text() == word) result.outcome = outcome;
  return result;
}

// Whether the bag can carry it out.
bool isPossible(const ItemResult& result, const ItemUse& use) {
  // Asks for a target as well as a known id, since both learning and evolving need a monster to
  // happen to.
  const auto known = [&](const Name& registry, const std::string& id) {
    return !use.target.absent() && !use.data.table(registry).table(id).absent();
  };
  if (result.outcome == ItemResult::learn || result.outcome == ItemResult::learnKept)
    return known("moves"_n, result.move);
  // Any other outcome passes unless it names a species to evolve into, which must then be known.
  return result.evolveTo.empty() || known("kirvane"_n, result.evolveTo);
}

}  // namespace

// Hands the effect one table with all that the use knows; a move index that was not chosen is
// passed as an empty value. An answer counts only once isPossible has accepted it.
ItemResult useByMod(const ItemUse& use, const Table& effect) {
  const Item item = Item::of(use.data, use.item);
  const Table context = Table::make({{"data"_n, use.data},
                                     {"save"_n, use.save},
                                     {"itemId"_n, use.item},
                                     {"item"_n, item},
                                     {"target"_n, use.target},
                                     {"battle"_n, use.battle},
                                     {"moveIndex"_n, use.moveIndex ? Value(*use.moveIndex) : Value()},
                                     {"overworld"_n, use.overworld}});
  if (const auto answer = callField(effect, "use"_n, {context}, "item effect", item.effect().shown())) {
    if (const ItemResult result = resultOf(*answer); isPossible(result, use)) return result;
    Logger::error("item effect %s named no target, or an unknown move or species", item.effect());
  }
  // Reached without an answer as well as with a rejected one, so the caller gets a failed outcome
  // with a line to show in both cases.
  return noEffectOf(use);
}

}  // namespace kirvane
