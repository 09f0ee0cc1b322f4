/*
 * Fills the registries with the engine's own records. One table pairs the name of a registry with
 * a source for each generation, a function that takes the dataset and returns ids with their
 * records. install runs the sources of the current generation and stores copies in the engine's
 * name. registries and namespaceRoots read the same table, so what they report follows what
 * install fills.
 */
#include "mods/content/Builtins.h"

#include "base/Merge.h"
#include "battle/gen2/Catching.h"
#include "battle/gen2/ai/Ai.h"
#include "battle/gen2/moves/MoveEffects.h"
#include "battle/moves/AiClass.h"
#include "battle/moves/MoveEffects.h"
#include "core/Tokens.h"
#include "display/transitions/TransitionStyles.h"
#include "kirvane/Evolution.h"
#include "kirvane/Growth.h"
#include "kirvane/gen2/Evolution.h"
#include "kirvane/gen2/ItemEffects.h"
#include "kirvane/gen2/Mon.h"
#include "kirvane/gen2/Status.h"
#include "kirvane/rules/Catching.h"
#include "kirvane/rules/Ruleset.h"
#include "kirvane/rules/Status.h"
#include "kirvane/rules/TypeChart.h"
#include "mods/content/Schemas.h"
#include "save/gen2/Decorations.h"
#include "script/Commands.h"
#include "systems/gen2/Nuttels.h"
#include "systems/gen2/phone/PhoneContacts.h"
#include "ui/gen2/gear/Radio.h"

namespace kirvane {

namespace {

using Seeds = std::vector<Registry::Entry>;
using SeedSource = Seeds (*)(const Table& data);

// Both calls have to refer to the same container, since the two iterators form one range.
Seeds seedsOf(const BuiltInRecords& records) {
  return {records.inOrder().begin(), records.inOrder().end()};
}

Seeds seedsOf(const Table& byId) {
  Seeds seeds;
  for (const std::string& id : textKeys(byId)) seeds.emplace_back(id, byId.get(Value(id)));
  return seeds;
}

// Asks only once, since some rooms make new functions each time.
template <auto offer>
Seeds offeredBy(const Table&) {
  // Each offer gets its own list, made once per thread. The dataset is ignored, so a source whose
  // records depend on it must not go through here: it would keep returning the first list after
  // the data changed.
  static thread_local const Seeds seeds = seedsOf(offer());
  return seeds;
}

// A dataset that brings type records of its own has the last word on them.
Seeds typesAndMatchups(const Table& data) {
  Seeds seeds = seedsOf(TypeChart::builtIn(data));
  // install stores seeds in order and the later one stands, so a type of the dataset has to come
  // after the built-in one to win.
  for (Registry::Entry& type : seedsOf(data.table("type_chart"_n).table("types"_n))) seeds.push_back(std::move(type));
  return seeds;
}

Seeds scriptVerbs(const Table&) {
  Table verbs = Table::make();
  // The verbs are caught by a small table whose "register" function files the third value it is
  // given under the second. It holds a reference to the local verbs, so it must not be called
  // after this function has returned.
  const Function take([&verbs](const Values& given) {
    verbs.set(given[1], given[2]);
    return Values{};
  });
  Commands::registerInto(Table::make({{"register"_n, take}}), Schemas::ENGINE);
  return seedsOf(verbs);
}

// Where each generation's records come from. The second has its own battles and scripts: the first's records would be
// worse there than none.
struct Registrant {
  const char* registry;
  // A null source means that nothing is seeded. "commands" names only one source and so stays
  // empty of built-in records in the second generation.
  SeedSource gen1, gen2 = nullptr;
  SeedSource of(int generation) const { return generation == 2 ? gen2 : gen1; }
};

// Sources that need the dataset, such as the second generation's growth curves and phone contacts,
// are plain functions or lambdas here, since offeredBy would not pass it on.
constexpr Registrant REGISTRANTS[] = {
    {"type_chart", typesAndMatchups, typesAndMatchups},
    {"statuses", offeredBy<Status::builtIn>, offeredBy<gen2::Status::builtIn>},
    {"move_effects", offeredBy<MoveEffects::builtIn>, offeredBy<gen2::MoveEffects::builtIn>},
    {"balls", offeredBy<Catching::builtIn>, offeredBy<gen2::Catching::builtIn>},
    {"transitions", offeredBy<TransitionStyles::builtIn>, offeredBy<TransitionStyles::builtIn>},
    {"growth_rates", offeredBy<Growth::curves>, [](const Table& data) { return seedsOf(gen2::Mon::curves(data)); }},
    {"evolution_methods", offeredBy<Evolution::methods>, offeredBy<gen2::Evolution::methods>},
    {"commands", scriptVerbs},
    {"tokens", offeredBy<Tokens::builtIn>, offeredBy<Tokens::builtIn>},
    {"rulesets", offeredBy<Ruleset::builtIn>, offeredBy<Ruleset::builtIn>},
    {"ai_classes", offeredBy<AiClass::builtIn>, offeredBy<gen2::Ai::builtIn>},
    {"item_effects", nullptr, offeredBy<gen2::ItemEffects::records>},
    {"phone_contacts", nullptr, [](const Table& data) { return seedsOf(gen2::PhoneContacts::builtIn(data)); }},
    {"decorations", nullptr, offeredBy<gen2::Decorations::builtIn>},
    {"nuttels", nullptr, offeredBy<gen2::Nuttels::builtIn>},
    {"radio_channels", nullptr, offeredBy<gen2::Radio::builtIn>},
};

}  // namespace

void Builtins::install(Registries& content, const Table& data) {
  for (const Registrant& registrant : REGISTRANTS) {
    const SeedSource source = registrant.of(content.generation());
    if (!source) continue;
    // Of two under one id the later stands: a cartridge that lists a matchup twice must still start.
    Registry& registry = content[registrant.registry];
    // The cached seeds are used again by the next install, so each record is copied first.
    // Otherwise a change to a registered record could reach the cache.
    for (const auto& [id, record] : source(data)) registry.override(id, Merge::deepCopy(record), Schemas::ENGINE);
  }
}

// Lists the registries that install fills for this generation, in the order of the table.
std::vector<std::string> Builtins::registries(int generation) {
  std::vector<std::string> names;
  for (const Registrant& registrant : REGISTRANTS)
    if (registrant.of(generation)) names.push_back(registrant.registry);
  return names;
}

// The root is the part of a target before its first dot: in "battle.balls" the dot is at position
// 6, which leaves "battle". A target without a dot is taken whole, since find then returns npos.
// Registries with an empty target add nothing, and the set keeps a root shared by several only
// once.
std::set<std::string> Builtins::namespaceRoots(int generation) {
  std::set<std::string> roots;
  for (const std::string& name : registries(generation))
    if (const std::string& target = Schemas::shapeFor(name, generation).target; !target.empty())
      roots.insert(target.substr(0, target.find('.')));
  return roots;
}

}  // namespace kirvane
