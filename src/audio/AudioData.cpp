/*
 * Answers questions about the dataset's audio table: which record a label has, which song a scene
 * gets, and which songs and effects are treated specially. What the dataset says comes first, and
 * the lists below stand in where it is silent. An empty label means that there is no song.
 */
#include "audio/AudioData.h"

#include <algorithm>
#include <array>
#include <span>

#include "base/Logger.h"
#include "hooks/Runtime.h"

namespace kirvane {
namespace {

struct KindNames {
  Name table;
  const char* inMessages;
};
// In the order of AudioData::Kind, whose values are the indexes here.
constexpr std::array<KindNames, 3> KINDS = {{{"songs"_n, "song"}, {"sfx"_n, "sfx"}, {"cries"_n, "cry"}}};

// What follows holds where the dataset says nothing.
struct Scene {
  // A scene with one label uses it for both generations: "title" is Music_Title in each, while
  // "surf" is Music_Surfing or Music_Surf.
  std::string_view role, gen1, gen2 = gen1;
};
constexpr Scene SCENES[] = {
    {"heal", "Music_Healed"},
    {"title", "Music_Title"},
    {"credits", "Music_Credits"},
    {"hallOfFame", "Music_HallOfFame"},
    {"introBattle", "Music_Opening"},
    {"tobrinRoute", "Music_MeadowRoute"},
    {"bike", "Music_Bicycle", "Music_Bike"},
    {"surf", "Music_Surfing", "Music_Surf"},
    {"evolution", "Music_WildPark", "Music_Evolution"},
};
constexpr std::string_view OUTDOOR_SONGS[] = {
    "Music_WisketTown",    "Music_SorvaleCity", "Music_MerrowCity",      "Music_DunhavenCity",
    "Music_GloamwickTown", "Music_TessochCity", "Music_EmberholmIsland", "Music_CressLane",
    "Music_MeadowRoute",   "Music_CoastRoute",  "Music_EveningRoute",    "Music_ValdraPlateau",
    "Music_WildPark",      "Music_Cave",        "Music_Forest",          "Music_Tower"};
constexpr std::string_view FANFARES[] = {"Level_Up",     "Caught_Mon",      "Get_Item1",      "Get_Item2",
                                         "Get_Keepsake", "Catalogue_Rated", "Catalogue_Page", "Flute_Melody"};

// A set in the dataset replaces the built-in list as a whole. A label that it leaves out is not in
// the set, even when the built-in list has it.
bool inSet(const Table& set, std::span<const std::string_view> otherwise, const std::string& label) {
  return set.absent() ? std::ranges::count(otherwise, label) > 0 : set.get(Value(label)).truthy();
}

}  // namespace

// An entry that is false reads as absent, so has() denies it too.
Value AudioData::definition(Kind kind, const std::string& label) const {
  Value found = audio_.table(KINDS[static_cast<size_t>(kind)].table).get(Value(label));
  return found.truthy() ? found : Value();
}

void AudioData::reportBad(Kind kind, const std::string& label, const std::string& key, const std::string& why) const {
  const auto& [table, word] = KINDS[static_cast<size_t>(kind)];
  // The owner is looked up by label, not by the longer key. A label without an owner counts as
  // "base".
  const std::string owner = audio_.table("_owners"_n).table(table).get(Value(label)).text("base");
  Logger::warn("audio: bad %s def %q (mod %s): %s", word, key, owner, why);
  Runtime::reportError(owner, formatText("audio: bad %s def %q: %s", word, key, why));
}

// A role that neither the dataset nor SCENES knows gives an empty string.
std::string AudioData::sceneSong(const std::string& role) const {
  if (std::string own = labelIn("special"_n, role); !own.empty()) return own;
  const Scene* scene = std::ranges::find(SCENES, role, &Scene::role);
  if (scene == std::end(SCENES)) return "";
  return std::string(secondGeneration() ? scene->gen2 : scene->gen1);
}

// In the second generation every song yields, and the outdoor list is not consulted.
bool AudioData::yieldsToRiding(const std::string& song) const {
  return secondGeneration() || inSet(audio_.table("outdoorSongs"_n), OUTDOOR_SONGS, song);
}

bool AudioData::listsAsFanfare(const std::string& label) const {
  return inSet(audio_.table("fanfares"_n), FANFARES, label);
}

std::string AudioData::labelIn(const Name& table, const std::string& key) const {
  return audio_.table(table).get(Value(key)).text();
}

}  // namespace kirvane
