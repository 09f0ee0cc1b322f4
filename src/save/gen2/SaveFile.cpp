/*
 * Writes a save to the slot in use, reads it back, and keeps the play time. Saving encodes the
 * text first, then finds or makes a slot, then writes, and a failure at each of these steps ends
 * it with a logged message. Loading refuses what is unreadable or of another generation, then
 * migrates, normalizes and validates, and hands back what was lost along with the save. The
 * summary and the clock work on a save already in memory.
 */
#include "save/gen2/SaveFile.h"

#include <algorithm>

#include "base/Logger.h"
#include "core/GameVersion.h"
#include "core/gen2/HostTime.h"
#include "save/ProgressText.h"

namespace kirvane::gen2 {

namespace {

constexpr int MOST_HOURS_PLAYED = 999;

// Unlike the first generation's, any table is a save: what it lacks is repaired.
Result<GuardedFile> anyTableFile(const Slots& slots, const SaveState& state) {
  const auto file = slots.fileInUse();
  if (!file) return file.failure();
  return GuardedFile(state.files(), file->name());
}

Result<GuardedFile> fileOfEdition(const std::string& edition, SaveState& state) {
  return anyTableFile(Slots(SaveScope::inPlay(state, edition), state), state);
}

// An active slot is left as it is. Otherwise one is created and selected, and a failure of either
// step is passed on.
Result<void> ensureSlot(Slots& slots) {
  if (slots.active()) return {};
  const auto made = slots.create();
  return made ? slots.select(*made) : made.failure();
}

Failure notSaved(const std::string& message) {
  Logger::error("orvo save failed: %s", message);
  return {message};
}

// Counts the entries that are truthy, so a badge stored as false is not held.
int countHeld(const Table& set) {
  return static_cast<int>(
      std::ranges::count_if(set.entries(), [](const auto& entry) { return entry.second.truthy(); }));
}

}  // namespace

Result<void> SaveFile::save(Save save) {
  if (save.absent()) return Failure{"no save"};
  save.set("savedAt"_n, HostTime::seconds());
  ProgressText progress(save, state_);
  // Normalizing is handed over as a callback because it is to work on the whole table that gets
  // encoded.
  const auto text =
      progress.encode(ProgressText::WithOptions::yes, [](const Table& whole) { SaveRepair::normalize(Save(whole)); });
  if (!text) return notSaved(text.message());

  // Only after the encoding has succeeded, so that a save that cannot be encoded does not leave a
  // new slot behind.
  Slots slots(SaveScope::inPlay(state_), state_);
  if (const auto ready = ensureSlot(slots); !ready) return notSaved(ready.message());
  const auto file = anyTableFile(slots, state_);
  if (!file) return notSaved(file.message());
  if (const auto fault = progress.write(*text, slots, *file)) return notSaved(fault->message);
  Logger::info("saved orvo game");
  return {};
}

Result<SaveFile::Loaded> SaveFile::load(const std::string& edition) {
  const auto file = fileOfEdition(edition, state_);
  // Without a file the content stays empty, which ends below as "missing".
  const GuardedFile::Content content = file ? file->read() : GuardedFile::Content{};
  if (content.table.absent()) {
    // Asked before the damage, so that a file that could not be read is not reported as corrupt or
    // missing.
    if (content.unread) return Failure{"unreadable"};
    return Failure{content.damage ? "corrupt: " + *content.damage : "missing"};
  }
  if (auto ours = isOfGeneration(2, content.table); !ours) return ours.failure();
  Save save(content.table);
  // Given the content as it was read, before the version and the repairs below change the table.
  ProgressText(save, state_).wasReadFrom(content);
  save.set("version"_n, edition.empty() ? GameVersion::active().id : edition);  // a copy belongs to whoever plays it
  SaveRepair::migrate(save);
  SaveRepair::normalize(save);
  // Last, because it judges the save in the shape that the two steps above have given it.
  const LoadReport report = SaveRepair::validate(save);
  if (!report.emptyReport())
    Logger::warn(
        "orvo load report: %d script memory byte(s), %d MAIL struct(s), %d event byte(s), %d map scene(s) and %d "
        "player state(s) dropped",
        report.lostScriptMem().length(), report.lostMail().length(), report.lostEvents().length(),
        report.lostMapScenes().length(), report.lostPlayerState().length());
  return Loaded{save, content.recovered, report};
}

// Only kinds with a loss are listed, so leftOut is there but empty after a load without any.
kirvane::LoadReport SaveFile::Loaded::forPlayer() const {
  auto told = kirvane::LoadReport::blank();
  if (recovered) told.set("recovered"_n, *recovered);
  Table leftOut = told.ensure("leftOut"_n);
  for (const auto& [what, lost] : {std::pair{"MAIL", report.lostMail()},
                                   {"EVENTS", report.lostEvents()},
                                   {"MAP SCENES", report.lostMapScenes()},
                                   {"SCRIPT MEMORY", report.lostScriptMem()},
                                   {"PLAYER STATE", report.lostPlayerState()}})
    if (lost.length() > 0) leftOut.append(Table::make({{"what"_n, what}, {"count"_n, lost.length()}}));
  return told;
}

bool SaveFile::exists(const std::string& edition) const {
  const auto file = fileOfEdition(edition, state_);
  return file && file->exists();
}

// Empty when no file can be determined, whereas a name does not mean that the file exists.
std::string SaveFile::filename(const std::string& edition) const {
  const auto file = fileOfEdition(edition, state_);
  return file ? file->name() : "";
}

SaveSummary SaveSummary::of(const Save& save) {
  const Save::Player player = save.player();
  // A save without a position shows its spawn point as the map.
  return {.name = player.name().value_or("?"),
          .badges = countHeld(player.badges()) + countHeld(player.ambrelBadges()),
          .caught = countHeld(save.caught()),
          .hours = save.playTime().get("hours"_n).integer(),
          .minutes = save.playTime().get("minutes"_n).integer(),
          .map = save.position().get("map"_n).text(save.get("spawn"_n).text())};
}

// One call counts one frame. At 999 hours and 59 minutes the whole clock stands still, frames and
// seconds included.
void tickPlayTime(const Save& save) {
  Table time = save.playTime();
  const int hours = time.get("hours"_n).integer();
  if (time.absent() || (hours >= MOST_HOURS_PLAYED && time.get("minutes"_n).number() >= 59)) return;
  for (const Name& unit : {"frames"_n, "seconds"_n, "minutes"_n}) {
    const double counted = time.get(unit).finite() + 1;
    // A unit that reaches 60 goes back to 0 and the loop carries on to the next. From 5 hours, 59
    // minutes, 59 seconds and 59 frames, all three become 0 and the hours 6. A stored value above
    // 60 is brought back to 0 in the same way.
    time.set(unit, counted < 60 ? counted : 0);
    if (counted < 60) return;
  }
  // Capped before the addition, so the result is at most 999.
  time.set("hours"_n, std::min(hours, MOST_HOURS_PLAYED - 1) + 1);
}

}  // namespace kirvane::gen2
