/*
 * Builds the part of a save that tells of progress: the catalogue, the story flags and the badges.
 * Numbers and names from the profile become tables whose keys are what has been reached, each with
 * `true`, so a missing key means not yet. ProfileViews::of adds the rest of the save to the
 * result.
 */
#include "online/gen2/profile/ProgressView.h"

#include "core/gen2/Data.h"
#include "kirvane/gen2/Badges.h"
#include "online/gen2/profile/SpeciesNumbers.h"
#include "online/gen2/protocol/AgreedNames.h"
#include "online/gen2/protocol/Wording.h"

namespace kirvane::gen2::wire {

namespace {

// A number that the cartridge lacks raises instead of being dropped, so the catalogue is never
// shown short.
Table speciesSet(const std::map<int, std::string>& species, const std::vector<int>& numbers) {
  Table set = Table::make();
  for (const int number : numbers) {
    const auto found = species.find(number);
    require(found != species.end(), "authoritative Orvo Voskdex species is unavailable");
    set.set(Value(found->second), true);
  }
  return set;
}

// Only badges of the given region are taken, which splits the one set in `story` into a table for
// each region.
Table badgesOf(const StoryProgress& story, std::span<const char* const> region) {
  Table badges = Table::make();
  for (const char* badge : region)
    if (story.badges.contains(badge)) badges.set(Value(badge), true);
  return badges;
}

}  // namespace

Save progressView(const Table& cartridge, const Profile& profile) {
  const auto species = speciesByNumber(cartridge);
  const StoryProgress& story = profile.story;
  Table flags = Table::make(), engineFlags = Table::make();
  for (const auto& flag : story.flags) flags.set(Value(flag.first), true);
  // Flags that have an agreed engine number are entered a second time under it; the others are
  // found in `flags` alone.
  for (const agreed::EngineFlag& flag : agreed::ENGINE_FLAGS)
    if (story.flags.contains(std::string(flag.storyFlag))) engineFlags.set(flag.number, true);
  return Save(
      Table::make({{"voskdex"_n, Table::make({{"seen"_n, speciesSet(species, profile.voskdex.seen)},
                                              {"caught"_n, speciesSet(species, profile.voskdex.caught)}})},
                   {"flags"_n, flags},
                   {"engineFlags"_n, engineFlags},
                   {"player"_n, Table::make({{"badges"_n, badgesOf(story, Badges::NEVRA_BADGE_ORDER)},
                                             {"ambrelBadges"_n, badgesOf(story, Badges::AMBREL_BADGE_ORDER)}})}}));
}

}  // namespace kirvane::gen2::wire
