/*
 * Wraps GenSave so that an image becomes a playable save, or a save an image, with errors given as
 * a Failure instead of an exception. An import refuses the wrong generation and the wrong size
 * before it loads any tables, then decodes, mends impossible values and adds what a cartridge does
 * not store. The mending must come before the defaults, which copy the player's position. Both
 * directions take their tables from loadData, which keeps one set for each edition.
 */
#include "save/battery/SaveConvert.h"

#include <algorithm>

#include "base/Merge.h"
#include "base/Tables.h"
#include "base/text/Format.h"
#include "core/GameVersion.h"
#include "inventory/Bag.h"
#include "kirvane/Stats.h"
#include "save/Options.h"
#include "save/battery/Layout.h"

namespace kirvane::battery {

namespace {

// One map for each thread: a set that one thread loads or drops makes no difference to another.
std::map<std::string, std::shared_ptr<const CrosswalkSet>>& keptSets() {
  static thread_local std::map<std::string, std::shared_ptr<const CrosswalkSet>> sets;
  return sets;
}

Result<void> requireFirstGeneration(const std::string& edition, const char* refusal) {
  const EditionRecord* known = GameVersion::info(edition);
  // An edition that GameVersion does not know passes here; loadData is then what may fail.
  return known && known->generation == 2 ? Failure{known->displayName + refusal} : Result<void>();
}

// Removes each id with a count of 0 or less, and every mention of it in the order, which may name
// it more than once.
void dropEmptyStacks(Table counts, const Table& order) {
  for (const auto& [id, count] : counts.entries()) {
    if (count.integer() > 0) continue;
    counts.set(id, {});
    while (removeFrom(order, id)) continue;
  }
}

// What is too much for a stack of the bag lies in the PC.
void splitFullStacks(const Save& save) {
  for (const auto& [id, count] : save.inventory().entries()) {
    // decodeItemList adds up stacks, so a count can exceed one stack. If STACK is 99, then 150
    // leaves 99 in the bag and adds 51 to what the PC already has.
    const int surplus = count.integer() - Bag::STACK;
    if (surplus <= 0) continue;
    save.inventory().set(id, Bag::STACK);
    save.pcItems().set(id, save.pcItems().get(id).integer() + surplus);
  }
}

// Stats at or below the calculated ones are left alone. A single one that is 0 or too high has the
// whole block replaced, so that no mix of old and new remains.
void mendStats(Monster monster, const Species& species) {
  // Clamped for the calculation only; the monster's own level is not changed.
  const int level = std::clamp(monster.level(), 1, Monster::HIGHEST_LEVEL);
  const StatBlock stats = monster.stats(), most = Stats::calc(species, level, monster.dvs(), monster.statExp());
  const auto isImpossible = [&](Stat stat) { return stats[stat] == 0 || stats[stat] > most[stat]; };
  if (std::ranges::any_of(Stats::ORDER, isImpossible)) monster.stats(most);
  // After the stats, so that HP is held to the maximum that the monster now has.
  monster.hp(std::min(monster.hp(), monster.maxHp()));
}

// One file in 256 passes the checksum, whatever it holds. What a continue bounds by itself is left to it.
void mend(const Save& save, const CrosswalkSet& set) {
  Player player = save.player();
  const Spot spot = player.spot();
  const Table map = set.mapDef(spot.map);
  // Two steps go into one unit of width or height: with a width of 10, x may be 0 to 19, and 20 /
  // 2 = 10 is already outside. Map, x and y are cleared together, since none means anything
  // without the others.
  if (spot.x / 2 >= map.get("width"_n).integer() || spot.y / 2 >= map.get("height"_n).integer())
    for (const Name& key : {"map"_n, "x"_n, "y"_n}) player.set(key, {});
  dropEmptyStacks(save.inventory(), save.table("bagOrder"_n));
  dropEmptyStacks(save.pcItems(), save.table("pcOrder"_n));
  splitFullStacks(save);
  for (const Monster& member : save.party()) mendStats(member, set.speciesDef(member.species()));
}

// They are stored with the save, and never take the place of the player's.
Table importOptions() {
  const Options usual = Options::defaults();
  Table stored = Table::make({{"speed"_n, 1}, {"videoMode"_n, "windowed"}, {"mods"_n, Table::make()}});
  for (const Name& key : {"textSpeed"_n, "animations"_n, "battleStyle"_n, "battleLayout"_n, "ruleset"_n, "musicVol"_n,
                          "sfxVol"_n, "bramVol"_n, "musicFilter"_n, "colors"_n, "tilt"_n})
    stored.set(key, usual.get(key));
  return stored;
}

void mergeDefaults(Save save, const std::string& edition) {
  with(save, {{"defeatedTrainers"_n, Table::make()},
              {"repelSteps"_n, 0},
              {"modData"_n, Table::make()},
              {"options"_n, importOptions()}});
  // Without an edition the stamp keeps the version it has.
  if (!edition.empty()) save.stamp().set("version"_n, edition);

  const Player player = save.player();
  // Must come before lastHeal, which takes a copy of it. The copy keeps later changes of
  // lastOutdoor's own entries out of the heal point.
  if (save.lastOutdoor().absent()) save.set("lastOutdoor"_n, Table::make({{"id"_n, player.get("map"_n)}}));
  // After a blackout the door must still lead to where it does now.
  save.set("lastHeal"_n, Table::make({{"map"_n, player.get("map"_n)},
                                      {"x"_n, player.get("x"_n)},
                                      {"y"_n, player.get("y"_n)},
                                      {"outdoor"_n, Merge::shallowCopy(save.lastOutdoor())}}));
}

}  // namespace

Result<Save> SaveConvert::importSav(const std::string& bytes, const std::string& edition) {
  const auto supported =
      requireFirstGeneration(edition, " uses a Gen 2 cart save; importing one is not supported yet.");
  if (!supported) return supported.failure();
  // The size must be exact. SaveFileIO pads or cuts a file of another length before it calls this.
  if (bytes.size() != SAVE_SIZE) return Failure{formatText("save must be %d bytes, got %d", SAVE_SIZE, bytes.size())};
  const auto set = loadData(edition);
  if (!set) return set.failure();
  // Mending and defaults are inside the try as well, since odd data may make them throw just as
  // decoding may.
  try {
    const auto [save, warnings] = GenSave::decode(bytes, **set);
    // Only this warning stops an import; the others are dropped here.
    if (std::ranges::count(warnings, GenSave::CHECKSUM_WARNING) > 0) return Failure{BAD_CHECKSUM};
    mend(save, **set);
    mergeDefaults(save, edition);
    return save;
  } catch (const std::exception& error) {
    return Failure{std::string("decode failed: ") + error.what()};
  }
}

Result<void> SaveConvert::canExport(const std::string& edition) {
  return requireFirstGeneration(edition, " uses a Gen 2 cart save; exporting one is not supported yet.");
}

Result<GenSave::Encoded> SaveConvert::exportSav(const Save& save, const std::string& edition) {
  if (const auto supported = canExport(edition); !supported) return supported.failure();
  const auto set = loadData(edition);
  if (!set) return set.failure();
  try {
    return GenSave::encode(save, **set);
  } catch (const std::exception& error) {
    return Failure{std::string("encode failed: ") + error.what()};
  }
}

// A failure is not kept, so the next call tries to load again.
Result<std::shared_ptr<const CrosswalkSet>> SaveConvert::loadData(const std::string& edition) {
  if (const auto kept = keptSets().find(edition); kept != keptSets().end()) return kept->second;
  auto loaded = CrosswalkSet::load(edition);
  if (!loaded) return loaded.failure();
  return keptSets()[edition] = std::make_shared<const CrosswalkSet>(std::move(*loaded));
}

void SaveConvert::dropData(const std::string& edition) {
  // Whoever still holds the shared pointer keeps the old set alive; the next loadData on this
  // thread reads a new one.
  keptSets().erase(edition);
}

}  // namespace kirvane::battery
