/*
 * Collects the record descriptions of all subjects into one map per generation and gives each its
 * place in that generation's dataset. The constructor calls the subjects' methods, each of which
 * hands its registries to add(). That looks up the route by name and stores one description for
 * each generation, with its own target.
 */
#include "mods/catalogue/Catalogue.h"

#include "base/text/Format.h"
#include "mods/content/Registry.h"

namespace kirvane::schema {

namespace {

// Where a registry lands in each generation's dataset. One that is not listed lands under its own name in both.
struct Route {
  // A dotted home such as "audio.songs" is a table inside a root: `songs` within `audio`.
  const char *name, *gen1, *gen2;
};
// Marks a generation whose dataset has no place for the registry.
constexpr const char* NO_HOME = "";

constexpr Route ROUTES[] = {
    {"music", "audio.songs", "audio.songs"},
    {"sfx", "audio.sfx", "audio.sfx"},
    {"cries", "audio.cries", "audio.cries"},
    {"map_songs", "audio.mapSongs", "audio.mapSongs"},
    {"migrations", NO_HOME, NO_HOME},

    {"maps", "maps", "gen2Maps"},
    {"tilesets", "tilesets", "gen2Tilesets"},
    {"text", "text", "gen2Text"},
    {"encounters", "encounters", "gen2Encounters"},
    {"trainers", "trainers", "gen2Trainers"},
    {"sprites", "sprites", "gen2Sprites"},
    {"palettes", "palettes.palettes", "gen2Palettes"},
    {"icons", "icons.bySpecies", "gen2Icons"},
    {"battle_anims", "battle_anims", "gen2BattleAnims"},
    {"constants", "constants", "gen2Constants"},
    {"statuses", "statuses", "gen2Statuses"},
    {"move_effects", "move_effects", "gen2MoveEffects"},
    {"item_effects", "item_effects", "gen2ItemEffects"},
    {"balls", "balls", "gen2Balls"},
    {"ai_classes", "ai_classes", "gen2AiClasses"},
    {"evolution_methods", "evolution_methods", "gen2EvolutionMethods"},

    {"held_items", NO_HOME, "gen2HeldItems"},
    {"phone_contacts", NO_HOME, "gen2PhoneContacts"},
    {"decorations", NO_HOME, "gen2Decorations"},
    {"nuttels", NO_HOME, "gen2Nuttels"},
    {"landmarks", NO_HOME, "gen2Landmarks.landmarks"},
    {"radio_channels", NO_HOME, "gen2RadioChannels"},

    // Nothing in the second generation reads these, and an author had better be told so.
    {"transitions", "transitions", NO_HOME},
    {"tokens", "tokens", NO_HOME},
    {"map_scripts", "map_scripts", NO_HOME},
    {"field", "field", NO_HOME},
    {"text_pointers", "text_pointers", NO_HOME},
    {"rulesets", "rulesets", NO_HOME},
    {"link_fields", "link_fields", NO_HOME},
};

Route routeOf(const std::string& name) {
  for (const Route& route : ROUTES)
    if (name == route.name) return route;
  // These pointers lead into `name`, so the route must not outlive it. add() keeps to that:
  // routed() has copied the target before `name` goes.
  return {name.c_str(), name.c_str(), name.c_str()};
}

RegistrySpec routed(RegistrySpec spec, const std::string& name, std::string_view here, std::string_view elsewhere) {
  spec.name = name;
  spec.target = here;
  // Gated means that only the other generation has a home for it. "tokens" is gated in the second
  // generation and "held_items" in the first, while "migrations" has no home in either and is
  // gated in neither.
  spec.gated = here.empty() && !elsewhere.empty();
  return spec;
}

}  // namespace

Catalogue::Catalogue() {
  addMonsters();
  addTrainers();
  addEncounters();
  addMaps();
  addScripts();
  addBattleRules();
  addAnimations();
  addDisplay();
  addColors();
  addFont();
  addAudio();
  addConstants();
  addGen2Systems();
}

void Catalogue::add(const std::string& name, RegistrySpec gen1, RegistrySpec gen2) {
  const Route route = routeOf(name);
  // The two calls swap the homes, as each generation's own one comes first. emplace() keeps an
  // existing entry, so if a name were added twice, the first description would stand.
  gen1_.emplace(name, routed(std::move(gen1), name, route.gen1, route.gen2));
  gen2_.emplace(name, routed(std::move(gen2), name, route.gen2, route.gen1));
}

ContentProblem unplaced(const Registry& registry, const std::string& id) {
  // The problem carries the id of the record's owner, so that it can be laid to the mod that wrote
  // it.
  return {registry.ownerOf(id), formatText("%s.%s: not a record, so it was left out", registry.name(), id)};
}

}  // namespace kirvane::schema
